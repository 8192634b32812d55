// Weighted means of local quadratics.
#include "fitting/local_quadratics.hpp"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "frame/machine.hpp"
#include "frame/number_sort.hpp"
#include "linalg/dense/least_squares.hpp"
#include "linalg/dense/numerical_rank.hpp"

namespace xel::fitting {
namespace {

double distance(Point a, Point b) { return std::hypot(a.x - b.x, a.y - b.y); }

constexpr double weak = 0.03;  // a singular value, beside the largest one

// Drops the terms that the neighbours hardly determine, since they lie nearly on a line or on another conic, unless
// they stand out from what the quadratic misses: beyond the neighbours, such a term would grow to a multiple of all
// values. Noise makes some stand out as well, and so those that would grow by far too much have to be beyond doubt.
// c: their values in terms of the singular vectors, from the strongest one on. Returns how many of these count.
Integer drop_doubtful_terms(std::ptrdiff_t count, Integer terms, const double singular_values[],
                            double widest_difference, double c[])
{
    constexpr double significant = 4.0, certain = 1e6;  // in standard errors; with 10 for 4, smooth data lose a digit
    constexpr double excessive = 20.0;                  // beside the widest difference from a neighbour
    const Integer rank = numerical_rank(terms, singular_values, std::sqrt(precision));
    const double error = standard_error(count, rank, c);
    const bool can_be_certain = count >= terms + 2;  // a single neighbour too many may agree by chance
    for (Integer k = numerical_rank(terms, singular_values, weak); k < rank; ++k) {
        const double size = std::fabs(c[k]);
        const bool is_excessive = size > excessive * widest_difference * singular_values[k];
        const bool is_certain = can_be_certain && size > certain * error;
        if (size <= significant * error || (is_excessive && !is_certain)) c[k] = 0.0;
    }
    return rank;
}

// The coefficients of one quadratic from count rows of equations, of as many terms as these determine. Without squares,
// the quadratic is a plane. Returns false without memory.
bool solve_quadratic(std::ptrdiff_t count, bool has_squares, double widest_difference, double* rows, double* right,
                     double* c)
{
    if (count == 1) {
        const double length = std::hypot(rows[0], rows[1]);
        c[0] = rows[0] / length * (right[0] / length);
        c[1] = rows[1] / length * (right[0] / length);
        return true;
    }
    const Integer terms = count < 5 || !has_squares ? 2 : 5;
    const MatrixView<double> a{rows, 5, 1};
    double singular_values[5], work[5];
    const FactorisedByNeed equations{.m = static_cast<Integer>(count),
                                     .n = terms,
                                     .a = a,
                                     .scalars = singular_values,
                                     .b = right,
                                     .tolerance = weak,
                                     .sv = singular_values,
                                     .u = {},
                                     .p_adjoint = {true, a.first, a.down},
                                     .work = work};
    const FactorOutcome factors = factorise_by_need(equations, false);
    if (!factors.success()) return !factors.out_of_memory;
    if (factors.decomposed) {
        const Integer rank = drop_doubtful_terms(count, terms, singular_values, widest_difference, right);
        solve_by_singular_values(terms, rank, singular_values, right, a.first, a.down, c, work);
    } else if (!solve_factorised(terms, factors, a, singular_values, right, c, work)) {
        std::fill_n(c, 5, 0.0);
    }
    return true;
}

// The cell that a coordinate lies in; beyond the cells, that at the end.
std::ptrdiff_t cell_along(double offset, double length, std::ptrdiff_t count)
{
    const double cell = length > 0.0 ? offset / length : 0.0;
    if (!(cell < static_cast<double>(count))) return count - 1;
    return cell > 0.0 ? static_cast<std::ptrdiff_t>(cell) : 0;
}

// The longest distance between two of h corners of a convex polygon, which come counterclockwise: that of two corners
// with parallel lines through them that the polygon lies between.
double diameter_of(const Nodes& nodes, const Integer* corners, std::ptrdiff_t h)
{
    const auto corner = [&](std::ptrdiff_t i) { return nodes.at(corners[i % h]); };
    double longest = distance(corner(0), corner(1));
    for (std::ptrdiff_t i = 0, j = 1; i < h; ++i) {
        j = std::max(j, i + 1);  // it may stay behind on a side that is straight but for rounding
        const auto turns_away = [&] {
            const Point a = corner(i), b = corner(i + 1), c = corner(j), d = corner(j + 1);
            return (b.x - a.x) * (d.y - c.y) - (b.y - a.y) * (d.x - c.x) > 0.0;
        };
        for (; j < i + h && turns_away(); ++j) longest = std::max(longest, distance(corner(i), corner(j)));
        longest = std::max({longest, distance(corner(i), corner(j)), distance(corner(i + 1), corner(j))});
    }
    return longest;
}

}  // namespace

Spread spread_of(const Nodes& nodes)
{
    const std::ptrdiff_t m = nodes.m;
    Workspace<Integer> order(m), hull(m + 1);
    if (!order || !hull) return {Spread::no_memory, 0, 0, 0.0};
    for (std::ptrdiff_t k = 0; k < m; ++k) order[k] = static_cast<Integer>(k);
    std::sort(order.data(), order + m, [&](Integer i, Integer j) {
        const Point a = nodes.at(i), b = nodes.at(j);
        return a.x != b.x ? a.x < b.x : a.y != b.y ? a.y < b.y : i < j;
    });
    // Equal points stand together, the first one of the data in front.
    Spread spread = {Spread::distinct, 0, 0, 0.0};
    for (std::ptrdiff_t k = 1, first = 0; k < m; ++k) {
        if (!(nodes.at(order[k]) == nodes.at(order[first]))) first = k;
        else if (spread.code == Spread::distinct || order[k] < spread.i)
            spread = {Spread::not_unique, order[k], order[first], 0.0};
    }
    if (spread.code != Spread::distinct) return spread;

    // The convex hull, its lower and then its upper side (A. M. Andrew, 1979).
    std::ptrdiff_t h = 0;
    for (const bool upper : {false, true}) {
        const std::ptrdiff_t start = h;
        for (std::ptrdiff_t step = 0; step < m; ++step) {
            const Integer k = order[upper ? m - 1 - step : step];
            while (h >= start + 2 && orientation(nodes.at(hull[h - 2]), nodes.at(hull[h - 1]), nodes.at(k)) <= 0) --h;
            hull[h++] = k;
        }
        --h;  // the last point begins the other side
    }
    spread.diameter = diameter_of(nodes, hull, h);
    return spread;
}

Cells::Cells(const Nodes& nodes, const Integer array[])
    : columns_(array[columns]),
      rows_(array[rows]),
      left_(nodes.x[array[leftmost]]),
      bottom_(nodes.y[array[lowest]]),
      width_((nodes.x[array[rightmost]] - left_) / static_cast<double>(columns_)),
      height_((nodes.y[array[highest]] - bottom_) / static_cast<double>(rows_)),
      starts_(array + starts),
      order_(starts_ + nodes.m + 2)
{
}

void Cells::sort(const Nodes& nodes, double radius, Integer array[])
{
    const double most = std::floor(std::sqrt(static_cast<double>(nodes.m)));
    const auto divide = [&](const double along[], Integer& first, Integer& last, Integer& count) {
        const auto [least, greatest] = std::minmax_element(along, along + nodes.m);
        first = static_cast<Integer>(least - along);
        last = static_cast<Integer>(greatest - along);
        const double number = std::min(most, std::floor((*greatest - *least) / radius));
        count = number >= 1.0 ? static_cast<Integer>(number) : 1;
    };
    divide(nodes.x, array[leftmost], array[rightmost], array[columns]);
    divide(nodes.y, array[lowest], array[highest], array[rows]);

    const Cells cells(nodes, array);
    const auto cell = [&](std::ptrdiff_t k) {
        return cells.row(nodes.y[k]) * cells.columns_ + cells.column(nodes.x[k]);
    };
    const std::ptrdiff_t count = cells.columns_ * cells.rows_;
    Integer *const start = array + starts, *const order = start + nodes.m + 2;
    std::fill_n(start, count + 2, 0);
    for (std::ptrdiff_t k = 0; k < nodes.m; ++k) ++start[cell(k) + 2];
    for (std::ptrdiff_t i = 2; i < count + 2; ++i) start[i] += start[i - 1];
    for (std::ptrdiff_t k = 0; k < nodes.m; ++k) order[start[cell(k) + 1]++] = static_cast<Integer>(k);
}

std::ptrdiff_t Cells::column(double x) const { return cell_along(x - left_, width_, columns_); }
std::ptrdiff_t Cells::row(double y) const { return cell_along(y - bottom_, height_, rows_); }

std::ptrdiff_t Neighbourhood::collect(Point p)
{
    const std::ptrdiff_t first = cells_.column(p.x - radius_), last = cells_.column(p.x + radius_);
    std::ptrdiff_t count = 0;
    for (std::ptrdiff_t r = cells_.row(p.y - radius_); r <= cells_.row(p.y + radius_); ++r)
        for (const Integer k : cells_.points(r, first, last)) {  // most are too far away, and needn't be sorted
            const Point node = nodes_.at(k);
            found_[count] = k;
            count += (std::fabs(node.x - p.x) <= radius_) & (std::fabs(node.y - p.y) <= radius_);
        }
    sort_numbers(found_.data(), found_ + count);  // sums are taken in the order of the data
    return count;
}

bool fit_quadratics(const Nodes& nodes, double radius, double* coefficients, Integer& fewest)
{
    const Workspace<Integer> cells(Cells::length(nodes.m));
    const Workspace<double> rows(nodes.m, 5), right(nodes.m);
    if (!cells || !rows || !right) return false;
    Cells::sort(nodes, radius, cells);
    Neighbourhood near(nodes, radius, cells);
    if (!near) return false;
    fewest = static_cast<Integer>(nodes.m);
    const bool has_squares = 1e-100 < near.reach() && near.reach() < 1e100;  // else their coefficients could overflow
    // Neighbours on two parallel lines can't tell a slope across these from a curvature. The solution of least norm
    // takes it for a slope where squares of lengths are small beside these; but not so small that they count as
    // nothing.
    const double unit = 3.0 * near.reach();
    // With this factor, the norm of the quadratic terms is that of a matrix, whichever way the axes point.
    constexpr double mixed = std::numbers::sqrt2;
    for (std::ptrdiff_t k = 0; k < nodes.m; ++k) {
        const std::ptrdiff_t candidates = near.collect(nodes.at(k));
        std::ptrdiff_t count = 0;
        double widest_difference = 0.0;
        for (std::ptrdiff_t i = 0; i < candidates; ++i) {
            const std::ptrdiff_t j = near.found()[i];
            const double d = distance(nodes.at(j), nodes.at(k));
            if (!(0.0 < d && d < radius)) continue;
            const double weight = (1.0 - d / radius) * (unit / d);
            const double dx = (nodes.x[j] - nodes.x[k]) / unit, dy = (nodes.y[j] - nodes.y[k]) / unit;
            const double terms[] = {dx, dy, dx * dx, mixed * dx * dy, dy * dy};
            for (int q = 0; q < 5; ++q) rows[5 * count + q] = weight * terms[q];
            const double difference = nodes.f[j] - nodes.f[k];
            right[count++] = weight * difference;
            widest_difference = std::max(widest_difference, std::fabs(difference));
        }
        fewest = std::min(fewest, static_cast<Integer>(count));
        double* const c = coefficients + 5 * k;
        std::fill_n(c, 5, 0.0);
        if (count == 0) continue;
        if (!solve_quadratic(count, has_squares, widest_difference, rows, right, c)) return false;
        for (int q = 0; q < 5; ++q) c[q] /= unit;
        for (int q = 2; q < 5; ++q) c[q] /= unit;
        c[3] *= mixed;
    }
    return true;
}

bool mean_of_quadratics(const Nodes& nodes, const double* coefficients, double radius, Neighbourhood& near, Point p,
                        double& value)
{
    const std::ptrdiff_t candidates = near.collect(p);
    double weights = 0.0, sum = 0.0;
    for (std::ptrdiff_t i = 0; i < candidates; ++i) {
        const std::ptrdiff_t k = near.found()[i];
        const double d = distance(p, nodes.at(k));
        if (!(d < radius)) continue;
        const double root = (1.0 - d / radius) * (near.reach() / d), weight = root * root;
        if (!(weight < 1e200)) {  // on the point, or so near that nothing else counts
            value = nodes.f[k];
            return true;
        }
        const double* const c = coefficients + 5 * k;
        const double dx = p.x - nodes.x[k], dy = p.y - nodes.y[k];
        weights += weight;
        sum += weight * (nodes.f[k] + dx * (c[0] + c[2] * dx + c[3] * dy) + dy * (c[1] + c[4] * dy));
    }
    value = weights > 0.0 ? sum / weights : 0.0;
    return weights > 0.0;
}

}  // namespace xel::fitting
