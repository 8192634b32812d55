// Smooth surfaces on triangulations.
#include "fitting/triangle_surface.hpp"

#include <algorithm>
#include <cmath>

namespace xel::fitting {
namespace {

Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
double dot(Point a, Point b) { return a.x * b.x + a.y * b.y; }

// A node with what the surface is to have there.
struct Corner {
    Point at;
    double value;
    Point gradient;

    // The value at p of the tangent plane at this corner.
    double extended_to(Point p) const { return value + dot(gradient, p - at); }
    // The second of the four coefficients of a cubic from here to p, in Bernstein's form.
    double towards(Point p) const { return value + dot(gradient, p - at) / 3.0; }
};

struct Surface {
    const Triangulation& triangulation;
    const double *f, *gradients;
};

// Coordinates about one node in a unit near the distance to another one, whose squares neither over- nor underflow.
class Frame {
public:
    Frame(const Surface& surface, Integer origin, Integer other)
        : surface_(surface), origin_(surface.triangulation.at(origin))
    {
        const Point edge = surface.triangulation.at(other) - origin_;
        unit_ = std::scalbn(1.0, std::clamp(std::ilogb(std::max(std::fabs(edge.x), std::fabs(edge.y))), -1000, 1000));
    }
    double unit() const { return unit_; }
    Point place(Point p) const { return {(p.x - origin_.x) / unit_, (p.y - origin_.y) / unit_}; }
    Corner corner(Integer k) const
    {
        const double* const slope = surface_.gradients + k - 1;
        return {place(surface_.triangulation.at(k)),
                surface_.f[k - 1],
                {slope[0] * unit_, slope[surface_.triangulation.m] * unit_}};
    }

private:
    const Surface& surface_;
    Point origin_;
    double unit_;
};

// The value at p beyond the edge from u to v, or on it: the cubic along the edge, extended by the gradient at the foot
// of p, a share b away from u.
double beyond_edge(const Corner& u, const Corner& v, Point p, double b)
{
    const double a = 1.0 - b;
    const Point edge = v.at - u.at, foot = {a * u.at.x + b * v.at.x, a * u.at.y + b * v.at.y};
    const double on_edge = a * a * (1.0 + 2.0 * b) * u.value + b * b * (1.0 + 2.0 * a) * v.value +
                           a * b * (a * dot(edge, u.gradient) - b * dot(edge, v.gradient));
    return on_edge + a * dot(p - foot, u.gradient) + b * dot(p - foot, v.gradient);
}

// The middle coefficient of the cubic on the part of a triangle between an edge and the centre. It makes the derivative
// across the edge linear along it, so that the neighbour's agrees.
double middle(const Corner& u, const Corner& v, Point centre)
{
    const Point edge = v.at - u.at;
    const double share = dot(centre - u.at, edge) / dot(edge, edge);  // of the foot of the centre
    const double after_u = u.towards(v.at), before_v = v.towards(u.at);
    const double start = u.towards(centre) - (1.0 - share) * u.value - share * after_u;
    const double end = v.towards(centre) - (1.0 - share) * before_v - share * v.value;
    return 0.5 * (start + end) + (1.0 - share) * after_u + share * before_v;
}

// Whether a triangle has no area, but for rounding.
bool is_flat(const Corner (&corners)[3])
{
    const Point u = corners[1].at - corners[0].at, v = corners[2].at - corners[0].at;
    constexpr double rounding = 1e-15;   // of both products, beside their sizes
    constexpr double smallest = 1e-150;  // in the square of the unit of the frame that the corners are seen in
    return !(u.x * v.y - u.y * v.x > rounding * (std::fabs(u.x * v.y) + std::fabs(u.y * v.x)) + smallest);
}

// The value in a triangle without an area: that on one of the two edges that are as long as the third.
double on_flat_triangle(const Corner (&corners)[3], Point p)
{
    const auto square = [&](int i) {  // of the edge opposite to corner i
        const Point edge = corners[(i + 2) % 3].at - corners[(i + 1) % 3].at;
        return dot(edge, edge);
    };
    const int k = square(0) >= square(1) && square(0) >= square(2) ? 0 : square(1) >= square(2) ? 1 : 2;
    const Corner &middle = corners[k], &left = corners[(k + 1) % 3], &right = corners[(k + 2) % 3];
    const Corner& end = dot(p - middle.at, right.at - left.at) < 0.0 ? left : right;
    const Point edge = end.at - middle.at;
    if (dot(edge, edge) == 0.0) return middle.extended_to(p);
    return beyond_edge(middle, end, p, dot(p - middle.at, edge) / dot(edge, edge));
}

// The cubic of R. W. Clough and J. L. Tocher. slope receives its derivatives, if there is one.
double in_triangle(const Corner (&corners)[3], Point p, Point* slope)
{
    const Point u = corners[1].at - corners[0].at, v = corners[2].at - corners[0].at, w = p - corners[0].at;
    const double area = u.x * v.y - u.y * v.x;
    double share[3];
    share[1] = (w.x * v.y - w.y * v.x) / area;
    share[2] = (u.x * w.y - u.y * w.x) / area;
    share[0] = 1.0 - share[1] - share[2];

    const Point centre = {corners[0].at.x + (u.x + v.x) / 3.0, corners[0].at.y + (u.y + v.y) / 3.0};
    double middles[3], near_centre[3];  // opposite to each corner, and from each corner to the centre
    for (int i = 0; i < 3; ++i) middles[i] = middle(corners[(i + 1) % 3], corners[(i + 2) % 3], centre);
    for (int i = 0; i < 3; ++i)
        near_centre[i] = (corners[i].towards(centre) + middles[(i + 1) % 3] + middles[(i + 2) % 3]) / 3.0;
    const double at_centre = (near_centre[0] + near_centre[1] + near_centre[2]) / 3.0;

    // Of the three parts of the triangle, p lies in the one opposite to the corner that counts least.
    const int k = static_cast<int>(std::min_element(share, share + 3) - share), i = (k + 1) % 3, j = (k + 2) % 3;
    const Corner &first = corners[i], &second = corners[j];
    const double a = share[i] - share[k], b = share[j] - share[k], c = 3.0 * share[k];
    // A third of the derivatives with respect to a, b and c.
    const auto quadratic = [=](double aa, double ab, double ac, double bb, double bc, double cc) {
        return a * (a * aa + 2.0 * (b * ab + c * ac)) + b * (b * bb + 2.0 * c * bc) + c * c * cc;
    };
    const double after_first = first.towards(second.at), before_second = second.towards(first.at);
    const double first_inwards = first.towards(centre), second_inwards = second.towards(centre);
    const double by_a = quadratic(first.value, after_first, first_inwards, before_second, middles[k], near_centre[i]);
    const double by_b = quadratic(after_first, before_second, middles[k], second.value, second_inwards, near_centre[j]);
    const double by_c = quadratic(first_inwards, middles[k], near_centre[i], second_inwards, near_centre[j], at_centre);

    if (slope != nullptr) {
        const Point share_slopes[] = {{u.y - v.y, v.x - u.x}, {v.y, -v.x}, {-u.y, u.x}};  // times the area
        const Point of_i = share_slopes[i], of_j = share_slopes[j], of_k = share_slopes[k];
        const double rest = 3.0 * by_c - by_a - by_b, factor = 3.0 / area;
        *slope = {factor * (by_a * of_i.x + by_b * of_j.x + rest * of_k.x),
                  factor * (by_a * of_i.y + by_b * of_j.y + rest * of_k.y)};
    }
    return a * by_a + b * by_b + c * by_c;
}

// The value at p outside the triangulation, from the point of the border that is nearest. p lies beyond the edge from u
// to v.
double outside_value(const Surface& surface, Integer u, Integer v, Point place)
{
    const Triangulation& all = surface.triangulation;
    int last_move = 0;
    for (std::ptrdiff_t step = 0; step < all.m; ++step) {
        const Frame frame(surface, u, v);
        const Corner from = frame.corner(u), to = frame.corner(v);
        const Point p = frame.place(place);
        const Point edge = to.at - from.at;
        const double share = dot(p - from.at, edge) / dot(edge, edge);
        if (0.0 < share && share < 1.0) return beyond_edge(from, to, p, share);
        const int move = share <= 0.0 ? -1 : 1;
        if (last_move == -move) return (move < 0 ? from : to).extended_to(p);  // between the normals of two edges
        last_move = move;
        if (move < 0) {
            v = u;
            u = all.end(u)[-2];
        } else {
            u = v;
            v = all.begin(v)[0];
        }
    }
    return NAN;
}

// The power of 2 below the distance of node k from the nearest one of its neighbours.
double shortest_edge(const Triangulation& all, Integer k)
{
    double least = HUGE_VAL;
    for (const Integer* next = all.begin(k); next < all.end(k) && *next != 0; ++next) {
        const Point edge = all.at(*next) - all.at(k);
        least = std::min(least, std::max(std::fabs(edge.x), std::fabs(edge.y)));
    }
    return std::scalbn(1.0, std::ilogb(least));
}

}  // namespace

std::ptrdiff_t improve_gradients(const Triangulation& all, const double* f, double tolerance,
                                 std::ptrdiff_t most_sweeps, double* gradients)
{
    const std::ptrdiff_t m = all.m;
    double change = HUGE_VAL, steepest = HUGE_VAL;
    // Small slopes, as of a gentle hill or in large units of x and y, need a tolerance that shrinks with them.
    const auto are_moving = [&] { return change > (steepest < 10.0 * tolerance ? 0.01 * steepest : tolerance); };
    std::ptrdiff_t sweep = 0;
    for (; sweep < most_sweeps && are_moving(); ++sweep) {
        change = steepest = 0.0;
        for (Integer k = 1; k <= m; ++k) {
            double &gx = gradients[k - 1], &gy = gradients[m + k - 1];
            double a11 = 0.0, a12 = 0.0, a22 = 0.0, r1 = 0.0, r2 = 0.0;
            const double unit = shortest_edge(all, k);  // so that the products below neither over- nor underflow
            for (const Integer* next = all.begin(k); next < all.end(k) && *next != 0; ++next) {
                const Integer j = *next;
                const Point edge = all.at(j) - all.at(k);
                const double inverse = 1.0 / std::hypot(edge.x, edge.y);
                const double x = edge.x * inverse, y = edge.y * inverse;
                const double weight = unit * inverse;
                a11 += x * x * weight;
                a12 += x * y * weight;
                a22 += y * y * weight;
                const double slope = 1.5 * (f[j - 1] - f[k - 1]) * inverse -
                                     ((0.5 * gradients[j - 1] + gx) * x + (0.5 * gradients[m + j - 1] + gy) * y);
                r1 += slope * weight * x;
                r2 += slope * weight * y;
            }
            const double determinant = a11 * a22 - a12 * a12;
            double dx, dy;
            if (determinant > 1e-15 * a11 * a22) {
                dy = (a11 * r2 - a12 * r1) / determinant;
                dx = (r1 - a12 * dy) / a11;
            } else {  // all neighbours in one line, but for rounding: nothing is known about the slope across it
                dx = r1 / (a11 + a22);
                dy = r2 / (a11 + a22);
            }
            gx += dx;
            gy += dy;
            change = std::max({change, std::fabs(dx), std::fabs(dy)});
            steepest = std::max({steepest, std::fabs(gx), std::fabs(gy)});
        }
    }
    return sweep;
}

void estimate_gradients(const Triangulation& all, const double* f, double* gradients)
{
    std::fill_n(gradients, 2 * all.m, 0.0);
    improve_gradients(all, f, 0.01, 7, gradients);
}

SurfaceValue surface_value(const Triangulation& all, const double* f, const double* gradients, Point p, Integer& start,
                           Point* slope)
{
    if (slope != nullptr) *slope = {0.0, 0.0};
    const Place place = locate(all, p, start);
    if (place.a == 0) return {0.0, false, false, false};
    start = place.a;
    if (place.c == 0) return {outside_value({all, f, gradients}, place.a, place.b, p), false, true, false};
    for (const Integer k : {place.a, place.b, place.c}) {
        if (!(all.at(k) == p)) continue;
        if (slope != nullptr) *slope = {gradients[k - 1], gradients[all.m + k - 1]};
        return {f[k - 1], true, true, true};
    }
    return value_of_triangle(all, f, gradients, place, p, slope);
}

SurfaceValue value_of_triangle(const Triangulation& all, const double* f, const double* gradients, const Place& place,
                               Point p, Point* slope)
{
    const Surface surface = {all, f, gradients};
    const auto distance = [&](Integer k) {
        const Point edge = all.at(k) - all.at(place.a);
        return std::max(std::fabs(edge.x), std::fabs(edge.y));
    };
    const Frame frame(surface, place.a, distance(place.b) < distance(place.c) ? place.c : place.b);
    const Corner corners[] = {frame.corner(place.a), frame.corner(place.b), frame.corner(place.c)};
    if (is_flat(corners)) return {on_flat_triangle(corners, frame.place(p)), true, true, false};
    const double value = in_triangle(corners, frame.place(p), slope);
    if (slope != nullptr) *slope = {slope->x / frame.unit(), slope->y / frame.unit()};
    return {value, true, true, true};
}

}  // namespace xel::fitting
