// Placing the knots of a smoothing fit (P. Dierckx, Curve and Surface Fitting with Splines, 1993).
#include "fitting/smoothing_knots.hpp"

#include <algorithm>

#include "fitting/cubic_spline.hpp"
#include "frame/workspace.hpp"

namespace xel::fitting {

void KnotLine::set_end_knots()
{
    std::fill_n(t, 4, x[0]);
    std::fill_n(t + n - 4, 4, x[m - 1]);
}

void KnotLine::interpolate()
{
    n = interpolating_knots(m);
    std::copy(x + 2, x + m - 2, t + 4);
    set_end_knots();
    count_inner();
}

void KnotLine::count_inner()
{
    std::fill_n(inner, intervals(), 0);
    std::ptrdiff_t k = 0;
    for (std::ptrdiff_t i = 1; i < m - 1; ++i) {
        if (k < n - 8 && x[i] >= t[k + 4]) ++k;
        else ++inner[k];
    }
}

bool KnotLine::are_usable(std::ptrdiff_t most) const
{
    if (n > most || t[3] != x[0] || t[n - 4] != x[m - 1]) return false;
    const double *next = x + 2, *const last = x + m - 2;
    for (std::ptrdiff_t q = 4; q < n - 4; ++q, ++next) {
        next = std::lower_bound(next, last, t[q]);
        if (next == last || *next != t[q]) return false;
    }
    return true;
}

void KnotLine::evaluate_basis() const
{
    std::ptrdiff_t k = 0;
    for (std::ptrdiff_t i = 0; i < m; ++i) {
        while (k < n - 8 && x[i] >= t[k + 4]) ++k;
        pieces[i] = static_cast<Integer>(k);
        basis[i] = cubic_basis(t + k, x[i]);
    }
}

void KnotLine::clear_squares() const { std::fill_n(squares, intervals(), 0.0); }

namespace {

// Which of the points inside an interval the next knot goes on: the middle one, or 0 where there is none. Beside the
// first and the last abscissa, half as many as the degree get none, like in interpolation: there a piece of the spline
// would have hardly anything to hold it, and could run off anywhere.
std::ptrdiff_t place_for_knot(std::ptrdiff_t count, int degree, bool is_first, bool is_last)
{
    const std::ptrdiff_t least = is_first ? 1 + degree / 2 : 1, most = is_last ? count - degree / 2 : count;
    return least <= most ? std::clamp(count / 2 + 1, least, most) : 0;
}

}  // namespace

bool insert_knot(const double* x, int degree, double* t, std::ptrdiff_t n, double* squares, Integer* inner,
                 std::ptrdiff_t intervals)
{
    std::ptrdiff_t chosen = -1, left = 0, left_of_chosen = 0;  // left: the abscissa at the interval's left end
    for (std::ptrdiff_t j = 0; j < intervals; left += inner[j++] + 1) {
        if (!(squares[j] > (chosen < 0 ? 0.0 : squares[chosen]))) continue;
        if (place_for_knot(inner[j], degree, j == 0, j == intervals - 1) == 0) continue;
        chosen = j;
        left_of_chosen = left;
    }
    if (chosen < 0) return false;

    const std::ptrdiff_t count = inner[chosen], next = chosen + degree + 1;
    const std::ptrdiff_t place = place_for_knot(count, degree, chosen == 0, chosen == intervals - 1);
    std::copy_backward(squares + chosen + 1, squares + intervals, squares + intervals + 1);
    std::copy_backward(inner + chosen + 1, inner + intervals, inner + intervals + 1);
    std::copy_backward(t + next, t + n, t + n + 1);
    t[next] = x[left_of_chosen + place];
    const double share = squares[chosen] / static_cast<double>(count);
    inner[chosen] = static_cast<Integer>(place - 1);
    inner[chosen + 1] = static_cast<Integer>(count - place);
    squares[chosen] = share * inner[chosen];
    squares[chosen + 1] = share * inner[chosen + 1];
    return true;
}

namespace {

// An interval between two knots, the first of which lies on the abscissa `left`.
struct Interval {
    double squares;
    Integer left, inner;

    // Of equal intervals the first one is divided first.
    bool operator<(const Interval& other) const
    {
        return squares != other.squares ? squares < other.squares : left > other.left;
    }
};

// Leaves the left part and returns the right one, whose first abscissa is that of the knot; or that of the first point,
// where no knot has a place. For insert_knot the interval stands alone, between empty ones where it has neighbours.
Interval divide(Interval& interval, const double* x, std::ptrdiff_t m)
{
    const std::ptrdiff_t before = interval.left > 0, after = interval.left + interval.inner + 2 < m;
    const std::ptrdiff_t intervals = before + 1 + after;
    double knots[12] = {}, squares[4] = {};
    Integer inner[4] = {};
    squares[before] = interval.squares;
    inner[before] = interval.inner;
    if (!insert_knot(x + interval.left - before, 3, knots, intervals + 7, squares, inner, intervals)) return {};
    interval = {squares[before], interval.left, inner[before]};
    return {squares[before + 1], interval.left + interval.inner + 1, inner[before + 1]};
}

}  // namespace

// Adds the same knots as insert_knot does one after the other, but without a look at all intervals each time.
bool KnotLine::add_knots(std::ptrdiff_t count, std::ptrdiff_t most)
{
    const std::ptrdiff_t before = n, end = std::min(n + count, most);
    const Workspace<Interval> heap(intervals() + end - n);
    if (!heap) {
        while (n < end && insert_knot(x, 3, t, n, squares, inner, intervals())) ++n;
        return n > before;
    }
    std::ptrdiff_t length = 0;
    const auto add = [&](const Interval& interval) {
        if (!(interval.squares > 0.0)) return;
        heap[length++] = interval;
        std::push_heap(heap.data(), heap + length);
    };
    for (std::ptrdiff_t j = 0, left = 0; j < intervals(); left += inner[j++] + 1)
        add({squares[j], static_cast<Integer>(left), inner[j]});
    while (n < end && length > 0) {
        std::pop_heap(heap.data(), heap + length);
        Interval worst = heap[--length];
        const Interval right = divide(worst, x, m);
        if (right.left == 0) continue;
        // The new knots take the places of the last ones, which are known.
        t[n++ - 4] = x[right.left];
        add(worst);
        add(right);
    }
    std::sort(t + 4, t + n - 4);
    set_end_knots();
    count_inner();
    return n > before;
}

std::ptrdiff_t knots_to_add(std::ptrdiff_t last_added, double excess, double reduction, double tolerance)
{
    const std::ptrdiff_t most = 2 * last_added;
    double guess = static_cast<double>(most);
    if (reduction > tolerance) guess = std::min(guess, excess / reduction * static_cast<double>(last_added));
    return std::min(most, std::max({static_cast<std::ptrdiff_t>(guess), last_added / 2, std::ptrdiff_t{1}}));
}

}  // namespace xel::fitting
