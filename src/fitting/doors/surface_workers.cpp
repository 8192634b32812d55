// e01say, e01sat, e01saz, e01sby, e01sbz, e01sez: steps of the surfaces through scattered points.
#include <algorithm>
#include <cmath>

#include "fitting/local_quadratics.hpp"
#include "fitting/triangle_surface.hpp"
#include "frame/finite.hpp"
#include "xel/internal/e01.h"

// Checks arguments, passes the caller's arrays to the triangulation, the surface and the
// quadratics, and turns the outcomes into small integer codes. The neighbour lists that e01say
// stores in adj and adj_end are what e01saz and e01sbz read, with points numbered from 1. e01saz
// improves the gradients in zxzy in place, and e01sbz evaluates the surface from such gradients.
// e01sby does so for a single triangle given by its corners, without any lists.
void e01say(Integer m, const double x[], const double y[], Integer adj[], Integer adj_end[], Integer* status)
{
    using enum xel::fitting::Triangulated;
    *status = 1;
    // status is set ahead of each test, so that an early return already carries its code.
    if (m < 3) return;
    *status = 5;
    if (!xel::all_finite(m, x) || !xel::all_finite(m, y)) return;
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
    // Points count from 1: point 1 is x[0], y[0].
    const auto at = [=](Integer k) { return xel::fitting::Point{x[k - 1], y[k - 1]}; };
    return xel::fitting::exceed_two_right_angles(at(io1), at(io2), at(in1), at(in2));
}

void e01saz(Integer n, const double x[], const double y[], const double z[], const Integer adj[],
            const Integer adj_end[], double eps, Integer* nit, double zxzy[], Integer* k1, Integer* k2, Integer* status)
{
    *status = 2;
    // nit brings the limit in and takes the number of sweeps out, so the limit is saved before the
    // zero that early returns report.
    const Integer most = *nit;
    *nit = 0;
    if (n < 3 || !(eps >= 0.0) || most < 0) return;

    const xel::fitting::Triangulation all = {n, x, y, adj, adj_end};
    for (Integer k = 1; k <= n; ++k)
        for (const Integer* next = all.begin(k); next < all.end(k) && *next != 0; ++next) {
            // Neighbours at the same place end the work before zxzy is touched; k1 and k2 name the
            // first such pair.
            if (!(all.at(k) == all.at(*next))) continue;
            *k1 = k;
            *k2 = *next;
            *status = 3;
            return;
        }
    double steepest = 0.0;
    for (std::ptrdiff_t i = 0; i < 2 * std::ptrdiff_t{n}; ++i) steepest = std::max(steepest, std::fabs(zxzy[i]));
    // The tolerance grows with the steepest given slope: eps = 0.01 and a largest component of 4
    // give 0.05.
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
    xel::fitting::Point slope;
    const auto found = xel::fitting::surface_value({n, x, y, adj, adj_end}, z, zxzy, {px, py}, *ist, &slope);
    *pz = found.value;
    if (flag == 1) {
        *pzx = slope.x;
        *pzy = slope.y;
    }
    // pz is stored even for status 3, and a missing slope matters only where flag asks for it.
    if (!found.is_found) *status = 2;
    else if (!found.is_inside) *status = 3;
    else *status = flag == 1 && !found.has_slope ? 2 : 0;
}

void e01sby(double px, double py, double x1, double x2, double x3, double y1, double y2, double y3, double z1,
            double z2, double z3, double zx1, double zx2, double zx3, double zy1, double zy2, double zy3, Integer flag,
            double* w, double* wx, double* wy, Integer* status)
{
    const double x[] = {x1, x2, x3}, y[] = {y1, y2, y3}, z[] = {z1, z2, z3};
    const double gradients[] = {zx1, zx2, zx3, zy1, zy2, zy3};
    const bool is_counterclockwise = xel::fitting::orientation({x1, y1}, {x2, y2}, {x3, y3}) > 0;
    // The corners are handed on counterclockwise: (0,0), (0,1), (1,0) run clockwise and are taken
    // as 1, 3, 2.
    const xel::fitting::Place triangle = {1, is_counterclockwise ? 2 : 3, is_counterclockwise ? 3 : 2};
    xel::fitting::Point slope;
    const auto found =
        xel::fitting::value_of_triangle({3, x, y, nullptr, nullptr}, z, gradients, triangle, {px, py}, &slope);
    *w = *wx = *wy = 0.0;
    *status = !found.has_slope;
    if (!found.has_slope) return;
    *w = found.value;
    if (flag != 1) return;
    *wx = slope.x;
    *wy = slope.y;
}

void e01sez(Integer m, const double x[], const double y[], const double f[], double rnq, double coef[], Integer* nq_min,
            double[], double[])
{
    // nq_min carries the fewest neighbours that a node has, or -1 where memory runs out.
    if (m < 1) *nq_min = 0;
    else if (!xel::fitting::fit_quadratics({m, x, y, f}, rnq, coef, *nq_min)) *nq_min = -1;
}
