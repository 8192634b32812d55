// Bicubic smoothing splines for scattered points (P. Dierckx).
#include "fitting/smoothing_surface.hpp"

#include <algorithm>
#include <cmath>

#include "fitting/bicubic_spline.hpp"
#include "fitting/minimum_norm.hpp"
#include "fitting/smoothing_parameter.hpp"
#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "linalg/factor/orthogonal_factor.hpp"

namespace xel::fitting {
namespace {

// Fits a bicubic spline to scattered weighted points, adding knots until the squared residuals
// fall to s or below, then smoothing back up to s. Each round reduces the points to a banded
// triangular factor, solves it and evaluates the residuals. These are also summed per knot
// interval of each axis, and those sums decide where the next knot goes. Once the sum is below s,
// the knots stay and only the smoothing parameter varies, working from the kept factor without
// reducing the points again. The axes write their knots straight into the caller's record, whose
// counts and coefficients are set only at the end.
struct Axis {
    const double* at;        // the points' coordinates
    double* t;               // the knots
    std::ptrdiff_t n, most;  // how many there are, and may be
    double first, last;

    // Work arrays.
    Integer* pieces;               // the piece that each point belongs to
    std::array<double, 4>* basis;  // the values of its B-splines at the point
    double *squares, *moments;     // in each knot interval, the squared residuals, and these times the coordinate

    // With n = 8, the fewest knots, there are 4 coefficients, no interior knots and n - 7 = 1
    // interval. Interval k runs from t[k + 3] to t[k + 4].
    std::ptrdiff_t coefficients() const { return n - 4; }
    std::ptrdiff_t interior() const { return n - 8; }
    // Has to run again whenever n is set back to 8, as t[4] to t[7] then still hold former
    // interior knots. That is why first and last are kept apart from t.
    void set_end_knots()
    {
        std::fill_n(t, 4, first);
        std::fill_n(t + n - 4, 4, last);
    }
    void clear_squares() const
    {
        std::fill_n(squares, n - 7, 0.0);
        std::fill_n(moments, n - 7, 0.0);
    }
    // Adds a knot where the residuals of the interval weigh most, unless that is too near to one of its ends.
    bool add_knot(std::ptrdiff_t interval)
    {
        // The mean coordinate of the interval's points, weighted by their squared residuals.
        // squares[interval] must not be 0, which the caller ensures by choosing only intervals
        // with positive squares.
        const double knot = moments[interval] / squares[interval];
        const double left = knot - t[interval + 3], right = t[interval + 4] - knot;
        // Neither part may be more than 10 times as long as the other. In an interval from 0 to 11
        // a knot at 1 is accepted (parts 1 and 10), but one at 0.9 is refused (10.1 > 9). The
        // negated form also refuses a knot that is NaN.
        if (!(left > 0.0 && right > 0.0 && right <= 10.0 * left && left <= 10.0 * right)) return false;
        // Moves the upper knots by one place, from the last one down since the ranges overlap.
        // There must be room for one more, so n < most on entry.
        std::copy_backward(t + interval + 4, t + n, t + n + 1);
        t[interval + 4] = knot;
        ++n;
        return true;
    }
};

class SurfaceFit {
public:
    Axis x, y;

    SurfaceFit(const ScatteredData& data, std::ptrdiff_t most_x, std::ptrdiff_t most_y, Xel_2dSpline& spline);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    std::ptrdiff_t coefficients() const { return x.coefficients() * y.coefficients(); }
    std::ptrdiff_t rank() const { return rank_; }

    // least_squares and smoothed return the sum of squared residuals.
    double least_squares();
    double smoothed(double p);
    double first_parameter() const;

    Smoothing add_knot();
    void store_coefficients(double* c) const;

private:
    void reduce_points();
    void add_panel(std::ptrdiff_t panel);
    void add_equations(std::ptrdiff_t first, std::ptrdiff_t count);
    void solve(const BandFactor& factor);
    double residuals() const;

    const ScatteredData& data_;
    // Coefficients are numbered with those along fast side by side. With the shorter direction there, the band is
    // narrow.
    Axis *slow_, *fast_;
    // plain_ holds the reduced equations of the points and must outlive the solving, since
    // smoothed() and first_parameter() read it. smooth_ is the copy that solve() may use up, and
    // reduced_ serves the case of deficient rank.
    BandFactor plain_, smooth_, reduced_;
    static constexpr std::ptrdiff_t most_equations = 256;
    MatrixView<double> equations_ = {nullptr, 1, most_equations};  // of a panel, with their right-hand sides
    double* solution_;
    // In point_, the first m elements link each point to the next one of its panel, and the
    // elements from m on hold the first point of each panel. Points are numbered from 1, and 0
    // ends a chain.
    Integer *point_, *tail_, *place_;
    std::ptrdiff_t rank_ = 0;
    std::ptrdiff_t room_, band_;  // coefficients, and elements in a row of the widest band
    // Stays the last member: its initialiser uses room_ and band_, and sets pointers in members
    // that are initialised before it.
    WorkArrays memory_;
};

// A fit ends when there are more coefficients than points, and the last knot adds no more than one row of them.
std::ptrdiff_t most_coefficients(const ScatteredData& data, std::ptrdiff_t u, std::ptrdiff_t v,
                                 const Xel_2dSpline& spline)
{
    // A continued fit can start with more coefficients than points, so those present count as
    // well. For m = 100, 16 present and u = v = 20 the room is min(400, 100 + 20) = 120.
    const std::ptrdiff_t present = (std::ptrdiff_t{spline.nx} - 4) * (std::ptrdiff_t{spline.ny} - 4);
    return std::min(u * v, std::max({data.m, present, std::ptrdiff_t{16}}) + std::max(u, v));
}

SurfaceFit::SurfaceFit(const ScatteredData& data, std::ptrdiff_t most_x, std::ptrdiff_t most_y, Xel_2dSpline& spline)
    : x{data.x, spline.lamda, spline.nx, most_x, spline.lamda[3], spline.lamda[spline.nx - 4], {}, {}, {}, {}},
      y{data.y, spline.mu, spline.ny, most_y, spline.mu[3], spline.mu[spline.ny - 4], {}, {}, {}, {}},
      data_(data),
      slow_(&x),
      fast_(&y),
      plain_{},
      smooth_{},
      reduced_{},
      room_(most_coefficients(data, most_x - 4, most_y - 4, spline)),
      band_(4 * std::min({most_x - 4, most_y - 4, static_cast<std::ptrdiff_t>(std::sqrt(room_)) + 1}) + 1),
      memory_(array(x.pieces, data.m), array(x.basis, data.m), array(x.squares, most_x), array(x.moments, most_x),
              array(y.pieces, data.m), array(y.basis, data.m), array(y.squares, most_y), array(y.moments, most_y),
              array(plain_.r, room_, band_), array(plain_.z, room_), array(plain_.row, room_),
              array(smooth_.r, room_, band_), array(smooth_.z, room_), array(reduced_.r, room_, band_),
              array(reduced_.z, room_), array(reduced_.row, room_), array(equations_.first, most_equations, 17),
              array(solution_, room_), array(point_, data.m + room_), array(tail_, room_), array(place_, room_))
{
    // Both factors share one scratch row. This works because rows are added to plain_ only in
    // reduce_points(), and to smooth_ only after that.
    smooth_.row = plain_.row;
    plain_.sides = smooth_.sides = 1;
}

// The equations of a panel's points have the same 16 unknowns. Many at a time, they are first reduced among themselves.
void SurfaceFit::add_panel(std::ptrdiff_t panel)
{
    std::ptrdiff_t count = 0, i = point_[data_.m + panel];
    if (i == 0) return;
    // A point in pieces k and l along slow and fast involves the coefficients (k + a) * columns +
    // l + b, with a and b from 0 to 3. This is the one for a = b = 0.
    const std::ptrdiff_t first = slow_->pieces[i - 1] * fast_->coefficients() + fast_->pieces[i - 1];
    for (; i != 0; i = point_[i - 1]) {
        const double weight = data_.weights[i - 1];
        if (weight == 0.0) continue;
        const auto &along_slow = slow_->basis[i - 1], &along_fast = fast_->basis[i - 1];
        for (int a = 0; a < 4; ++a)
            for (int b = 0; b < 4; ++b) equations_(count, 4 * a + b) = weight * along_slow[a] * along_fast[b];
        equations_(count, 16) = weight * data_.f[i - 1];
        // A full batch is reduced at once and the array is filled anew: 400 points of a panel go
        // as 256 and 144. The rest may be empty, which add_equations() takes as nothing to do.
        if (++count < most_equations) continue;
        add_equations(first, count);
        count = 0;
    }
    add_equations(first, count);
}

// first is the number of the first one of the 16 unknowns.
void SurfaceFit::add_equations(std::ptrdiff_t first, std::ptrdiff_t count)
{
    // The first 16 rows of the triangle replace all the equations. The 17th has only a right-hand
    // side, which has no influence on the solution, and residuals() finds the sum from the points
    // themselves.
    if (count > 16) {
        double scalars[17];
        factorise_qr<double>(count, 17, equations_, static_cast<double*>(scalars));
        // The factorisation leaves its own data below the diagonal, but the loop further down
        // copies whole rows of 16.
        for (std::ptrdiff_t i = 1; i < 16; ++i)
            for (std::ptrdiff_t j = 0; j < i; ++j) equations_(i, j) = 0.0;
    }
    const std::ptrdiff_t columns = fast_->coefficients();
    for (std::ptrdiff_t i = 0; i < std::min<std::ptrdiff_t>(count, 16); ++i) {
        // Spreads the 16 unknowns as four groups of 4, columns apart. With columns = 6 and first =
        // 7 they go to 7 to 10, 13 to 16, 19 to 22 and 25 to 28. The gaps are not written, so the
        // row must be zero there beforehand.
        for (std::ptrdiff_t j = 0; j < 16; ++j) plain_.row[first + j / 4 * columns + j % 4] = equations_(i, j);
        double right = equations_(i, 16);
        plain_.add_row(first, first + 3 * columns + 4, &right);
    }
}

void SurfaceFit::reduce_points()
{
    // Chosen anew in each round, as a new knot can change which direction is shorter. The
    // numbering of the coefficients changes with it.
    slow_ = x.n < y.n ? &y : &x;
    fast_ = x.n < y.n ? &x : &y;
    for (Axis* const axis : {&x, &y}) {
        axis->set_end_knots();
        std::ptrdiff_t k = 0;
        for (std::ptrdiff_t i = 0; i < data_.m; ++i) {
            // The search starts from the piece of the previous point.
            k = piece_near(axis->t, axis->n, axis->at[i], k);
            axis->pieces[i] = static_cast<Integer>(k);
            axis->basis[i] = cubic_basis(axis->t + k, axis->at[i]);
        }
    }
    sort_into_panels(slow_->n, fast_->n, slow_->t, fast_->t, data_.m, slow_->at, fast_->at, point_, tail_);
    plain_.n = smooth_.n = coefficients();
    // From the first to the last of a point's 16 unknowns; with 4 columns that is 16. smoothed()
    // needs 4 * columns + 1, which is no less, so band_ is made for that.
    plain_.width = 3 * fast_->coefficients() + 4;
    plain_.clear();
    const std::ptrdiff_t panels = (slow_->n - 7) * (fast_->n - 7);
    for (std::ptrdiff_t p = 0; p < panels; ++p) add_panel(p);
}

// Solves the equations of a factor, and uses it up where it is short of rank.
void SurfaceFit::solve(const BandFactor& factor)
{
    double largest = 0.0, smallest = HUGE_VAL;
    // The first element of each stored row is the diagonal one. They are compared without their
    // absolute values, so they have to be nonnegative.
    for (std::ptrdiff_t j = 0; j < factor.n; ++j) {
        largest = std::max(largest, factor.r[j * factor.width]);
        smallest = std::min(smallest, factor.r[j * factor.width]);
    }
    const double threshold = std::sqrt(precision) * largest;
    // A factor of zeros gives 0 > 0, which is false, and so goes to the minimum norm solution too.
    if (smallest > threshold) {
        rank_ = factor.n;
        factor.solve();
        std::copy_n(factor.z, factor.n, solution_);
    } else rank_ = solve_minimum_norm(factor, threshold, reduced_, place_, solution_);
}

double SurfaceFit::residuals() const
{
    x.clear_squares();
    y.clear_squares();
    const std::ptrdiff_t columns = fast_->coefficients();
    double sum = 0.0;
    for (std::ptrdiff_t i = 0; i < data_.m; ++i) {
        if (data_.weights[i] == 0.0) continue;
        const double* const c = solution_ + slow_->pieces[i] * columns + fast_->pieces[i];
        const auto &along_slow = slow_->basis[i], &along_fast = fast_->basis[i];
        double value = 0.0;
        for (int b = 0; b < 4; ++b)
            value += along_fast[b] * (along_slow[0] * c[b] + along_slow[1] * c[columns + b] +
                                      along_slow[2] * c[2 * columns + b] + along_slow[3] * c[3 * columns + b]);
        const double residual = data_.weights[i] * (data_.f[i] - value), square = residual * residual;
        sum += square;
        // Each square counts once in x and once in y, so that add_knot() can compare intervals of
        // both directions.
        for (const Axis* const axis : {&x, &y}) {
            axis->squares[axis->pieces[i]] += square;
            axis->moments[axis->pieces[i]] += square * axis->at[i];
        }
    }
    return sum;
}

double SurfaceFit::least_squares()
{
    reduce_points();
    smooth_.width = plain_.width;  // a copy to be solved
    std::copy_n(plain_.r, plain_.n * plain_.width, smooth_.r);
    std::copy_n(plain_.z, plain_.n, smooth_.z);
    solve(smooth_);
    return residuals();
}

// All rows come in the order of their first elements: those of the plain factor, and the jumps along both directions.
double SurfaceFit::smoothed(double p)
{
    const std::ptrdiff_t columns = fast_->coefficients();
    smooth_.width = 4 * columns + 1;
    smooth_.clear();
    for (std::ptrdiff_t j = 0; j < smooth_.n; ++j) {
        const std::ptrdiff_t reach = std::min(plain_.width, smooth_.n - j);
        std::copy_n(plain_.r + j * plain_.width, reach, smooth_.row + j);
        double right = plain_.z[j];
        smooth_.add_row(j, j + reach, &right);
        const auto add_jumps = [&](const Axis& axis, std::ptrdiff_t knot, std::ptrdiff_t stride) {
            // A jump involves 5 successive coefficients, so the last 4 along an axis start none.
            // With 7 coefficients there are 3 interior knots, and rows start at 0, 1 and 2.
            if (knot >= axis.interior()) return;
            const auto jumps = derivative_jumps(axis.t, axis.n, knot + 4);
            // A large p makes these rows light and the result close to the least squares spline; a
            // small p presses the jumps towards 0.
            for (int q = 0; q < 5; ++q) smooth_.row[j + q * stride] = jumps[q] / p;
            right = 0.0;
            smooth_.add_row(j, j + 4 * stride + 1, &right);
        };
        add_jumps(*fast_, j % columns, 1);
        add_jumps(*slow_, j / columns, columns);
    }
    solve(smooth_);
    return residuals();
}

double SurfaceFit::first_parameter() const
{
    // The result is the reciprocal of the mean diagonal element: 2 and 4 would give 2 / 6.
    double sum = 0.0;
    for (std::ptrdiff_t j = 0; j < plain_.n; ++j) sum += plain_.r[j * plain_.width];
    return static_cast<double>(plain_.n) / sum;
}

// Adds a knot in the interval of x or y with the largest squares among those that can take one.
Smoothing SurfaceFit::add_knot()
{
    if (x.n == x.most && y.n == y.most) return Smoothing::too_many_knots;
    for (;;) {
        Axis* chosen = nullptr;
        std::ptrdiff_t interval = 0;
        double largest = 0.0;
        for (Axis* const axis : {&x, &y}) {
            for (std::ptrdiff_t j = 0; axis->n < axis->most && j < axis->n - 7; ++j) {
                // Strict, so the first of equal intervals wins, x before y, and intervals without
                // residuals are never chosen.
                if (!(axis->squares[j] > largest)) continue;
                largest = axis->squares[j];
                chosen = axis;
                interval = j;
            }
        }
        if (chosen == nullptr) return Smoothing::no_further_knot;
        if (chosen->add_knot(interval)) return Smoothing::done;
        // Rules the refused interval out of the next search. As each pass clears one positive
        // square, the loop ends, and residuals() builds the sums anew after the next fit.
        chosen->squares[interval] = 0.0;
    }
}

void SurfaceFit::store_coefficients(double* c) const
{
    const std::ptrdiff_t rows = x.coefficients(), columns = y.coefficients();
    // The record has the coefficients along y side by side, so they are transposed where fast_ is
    // x.
    for (std::ptrdiff_t i = 0; i < rows; ++i)
        for (std::ptrdiff_t j = 0; j < columns; ++j)
            c[i * columns + j] = solution_[fast_ == &y ? i * columns + j : j * rows + i];
}

}  // namespace

Smoothing fit_smoothing_surface(const ScatteredData& data, double s, std::ptrdiff_t most_x, std::ptrdiff_t most_y,
                                Xel_2dSpline& spline, double& polynomial_squares, double& squares, Integer& rank)
{
    SurfaceFit fit(data, most_x, most_y, spline);
    if (!fit) return Smoothing::no_memory;
    // Knots are kept only if s is below the sum for the polynomial and they fit the room;
    // otherwise the fit starts without interior knots.
    if (!(s < polynomial_squares && fit.x.n <= most_x && fit.y.n <= most_y)) fit.x.n = fit.y.n = 8;

    const double tolerance = 0.001 * s;
    const auto take = [&](Smoothing outcome) {
        spline.nx = static_cast<Integer>(fit.x.n);
        spline.ny = static_cast<Integer>(fit.y.n);
        rank = static_cast<Integer>(fit.rank());
        fit.store_coefficients(spline.c);
        return outcome;
    };
    double excess;
    for (;;) {
        squares = fit.least_squares();
        excess = squares - s;
        const bool is_polynomial = fit.x.n == 8 && fit.y.n == 8;
        if (is_polynomial) polynomial_squares = squares;
        // For s = 100 a sum of 99.95 is accepted, 101 asks for another knot, and 99 leads to
        // smoothing. A polynomial with 99 is accepted, as smoothing has no jumps to reduce there.
        if (std::fabs(excess) <= tolerance || (is_polynomial && excess < 0.0)) return take(Smoothing::done);
        if (excess < 0.0) break;
        if (fit.coefficients() > data.m) return take(Smoothing::too_many_coefficients);
        // A NaN fails all the comparisons of excess above and would otherwise go on adding knots.
        if (std::isnan(excess)) return take(Smoothing::no_parameter);
        const Smoothing outcome = fit.add_knot();
        if (outcome != Smoothing::done) return take(outcome);
    }
    // The search gets a positive excess for the polynomial and a negative one for the least
    // squares spline, so s lies between them. Each trial overwrites squares and the solution, and
    // take() stores those of the last one, even if the search fails.
    const bool found = find_smoothing_parameter(polynomial_squares - s, excess, fit.first_parameter(), tolerance,
                                                [&](double p) { return (squares = fit.smoothed(p)) - s; });
    return take(found ? Smoothing::done : Smoothing::no_parameter);
}

}  // namespace xel::fitting
