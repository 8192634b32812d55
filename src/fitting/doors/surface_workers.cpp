// e01say, e01sat, e01saz, e01sby, e01sbz, e01sez: steps of the surfaces through scattered points.
#include <algorithm>
#include <cmath>

#include "fitting/local_quadratics.hpp"
#include "fitting/triangle_surface.hpp"
#include "xel/internal/e01.h"

namespace {

// The value, and with the flag the derivatives.
xel::fitting::SurfaceValue evaluate(const xel::fitting::Triangulation& all, const double f[], const double gradients[],
                                    xel::fitting::Point at, Integer& start, Integer flag, double* w, double* wx,
                                    double* wy)
{
    xel::fitting::Point slope = {0.0, 0.0};
    const auto found = xel::fitting::surface_value(all, f, gradients, at, start, flag == 1 ? &slope : nullptr);
    *w = found.value;
    *wx = slope.x;
    *wy = slope.y;
    return found;
}

}  // namespace

void e01say(Integer m, const double x[], const double y[], Integer adj[], Integer adj_end[], Integer* status)
{
    using enum xel::fitting::Triangulated;
    *status = 1;
    if (m < 3) return;
    switch (xel::fitting::triangulate(m, x, y, adj, adj_end).code) {
        case done:
            *status = 0;
            break;
        case collinear:
            *status = 2;
            break;
        case not_unique:
            *status = 3;
            break;
        case no_memory:
            *status = 4;
            break;
    }
}

Boolean e01sat(Integer in1, Integer in2, Integer io1, Integer io2, const double x[], const double y[])
{
    const auto at = [=](Integer k) { return xel::fitting::Point{x[k - 1], y[k - 1]}; };
    return xel::fitting::exceed_two_right_angles(at(io1), at(io2), at(in1), at(in2));
}

void e01saz(Integer n, const double x[], const double y[], const double z[], const Integer adj[],
            const Integer adj_end[], double eps, Integer* nit, double zxzy[], Integer* k1, Integer* k2, Integer* status)
{
    *status = 2;
    const Integer most = *nit;
    *nit = 0;
    if (n < 3 || !(eps >= 0.0) || most < 0) return;

    const xel::fitting::Triangulation all = {n, x, y, adj, adj_end};
    for (Integer k = 1; k <= n; ++k)
        for (const Integer* next = all.begin(k); next < all.end(k) && *next != 0; ++next) {
            if (!(all.at(k) == all.at(*next))) continue;
            *k1 = k;
            *k2 = *next;
            *status = 3;
            return;
        }
    double steepest = 0.0;
    for (std::ptrdiff_t i = 0; i < 2 * std::ptrdiff_t{n}; ++i) steepest = std::max(steepest, std::fabs(zxzy[i]));
    const std::ptrdiff_t sweeps =
        xel::fitting::improve_gradients(all, z, eps * (1.0 + steepest), std::ptrdiff_t{most} + 1, zxzy);
    *nit = static_cast<Integer>(sweeps);
    *status = 0;
}

void e01sbz(Integer n, double px, double py, const double x[], const double y[], const double z[], const Integer adj[],
            const Integer adj_end[], const double zxzy[], Integer* ist, Integer flag, double* pz, double* pzx,
            double* pzy, Integer* status)
{
    *pz = *pzx = *pzy = 0.0;
    *status = 1;
    if (n < 3) return;
    if (*ist < 1 || *ist > n) *ist = 1;
    const auto found = evaluate({n, x, y, adj, adj_end}, z, zxzy, {px, py}, *ist, flag, pz, pzx, pzy);
    *status = !found.is_found ? 2 : found.is_inside ? 0 : 3;
}

void e01sby(double px, double py, double x1, double x2, double x3, double y1, double y2, double y3, double z1,
            double z2, double z3, double zx1, double zx2, double zx3, double zy1, double zy2, double zy3, Integer flag,
            double* w, double* wx, double* wy, Integer* status)
{
    const double x[] = {x1, x2, x3}, y[] = {y1, y2, y3}, z[] = {z1, z2, z3};
    const double gradients[] = {zx1, zx2, zx3, zy1, zy2, zy3};
    const int turn = xel::fitting::orientation({x1, y1}, {x2, y2}, {x3, y3});
    *w = *wx = *wy = 0.0;
    *status = turn == 0;
    if (turn == 0) return;
    // A triangulation of these three alone, in either order.
    constexpr Integer left[] = {2, 3, 0, 3, 1, 0, 1, 2, 0}, right[] = {3, 2, 0, 1, 3, 0, 2, 1, 0}, ends[] = {3, 6, 9};
    Integer start = 1;
    evaluate({3, x, y, turn > 0 ? left : right, ends}, z, gradients, {px, py}, start, flag, w, wx, wy);
}

void e01sez(Integer m, const double x[], const double y[], const double f[], double rnq, double coef[], Integer* nq_min,
            double[], double[])
{
    if (!xel::fitting::fit_quadratics({m, x, y, f}, rnq, coef, *nq_min)) *nq_min = -1;
}
