// Smoothing splines of one variable (P. Dierckx).
#include "fitting/smoothing_spline.hpp"

#include <algorithm>
#include <cmath>

#include "fitting/band_factor.hpp"
#include "fitting/smoothing_parameter.hpp"
#include "frame/workspace.hpp"

namespace xel::fitting {
namespace {

// The data go into the triangle of plain once for each set of knots. smoothed and first_parameter
// start from that triangle, so a new parameter needs no pass over the data to set up its
// equations. least_squares must therefore run first after any change of knots.
struct CurveFit {
    const CurveData& data;
    KnotLine knots;
    BandFactor plain, smooth;  // without and with the jumps
    double* c;

    double least_squares() const;
    double smoothed(double p) const;
    double residuals() const;
    double first_parameter() const;
};

// The squares of the residuals, shared out to the knot intervals.
double CurveFit::residuals() const
{
    double sum = 0.0;
    knots.clear_squares();
    for (std::ptrdiff_t i = 0; i < data.m; ++i) {
        const double* const piece = c + knots.pieces[i];
        const auto& basis = knots.basis[i];
        const double value = basis[0] * piece[0] + basis[1] * piece[1] + basis[2] * piece[2] + basis[3] * piece[3];
        const double residual = data.weights[i] * (value - data.y[i]);
        sum += residual * residual;
        // These shares decide where add_knots puts the next knots.
        knots.add_squares(i, residual * residual);
    }
    return sum;
}

double CurveFit::least_squares() const
{
    knots.evaluate_basis();
    plain.clear();
    for (std::ptrdiff_t i = 0; i < data.m; ++i) {
        const std::ptrdiff_t k = knots.pieces[i];
        // The weight multiplies both sides, so it enters the sum squared: a weight of 2 and an
        // error of 3 add 36.
        for (int q = 0; q < 4; ++q) plain.row[k + q] = data.weights[i] * knots.basis[i][q];
        double right = data.weights[i] * data.y[i];
        plain.add_row(k, k + 4, &right);
    }
    // The copy shares the triangle but solves in c, so plain.z keeps the right-hand side for
    // smoothed.
    BandFactor solver = plain;
    solver.z = c;
    std::copy_n(plain.z, plain.n, c);
    // NAN fails each comparison in the caller, so a fit without a solution is not taken as done.
    return solver.solve() ? residuals() : NAN;
}

// The rows of the plain factor stand for the data. With the rows of the jumps between these, all rows come in order.
double CurveFit::smoothed(double p) const
{
    smooth.clear();
    for (std::ptrdiff_t j = 0; j < smooth.n; ++j) {
        const std::ptrdiff_t end = std::min(j + 4, smooth.n);
        std::copy_n(plain.r + j * plain.width, end - j, smooth.row + j);
        double right = plain.z[j];
        smooth.add_row(j, end, &right);
        // Each interior knot gives one row, and j + 4 is its index: 10 knots make 6 coefficients,
        // so j is 0 and 1, for the knots 4 and 5.
        if (j + 4 >= smooth.n) continue;
        const auto jumps = derivative_jumps(knots.t, knots.n, j + 4);
        // A small p makes the jumps weigh heavily and draws the pieces together into one cubic; a
        // large one approaches the least squares fit.
        for (int q = 0; q < 5; ++q) smooth.row[j + q] = jumps[q] / p;
        right = 0.0;
        smooth.add_row(j, j + 5, &right);
    }
    return smooth.solve() ? residuals() : NAN;
}

double CurveFit::first_parameter() const
{
    double sum = 0.0;
    for (std::ptrdiff_t j = 0; j < plain.n; ++j) sum += plain.r[j * plain.width];
    // The reciprocal of the mean diagonal element: 2, 4, 4 and 6 give 4 / 16 = 0.25. Dividing the
    // jumps by it scales them to the size of the data's rows.
    return static_cast<double>(plain.n) / sum;
}

}  // namespace

Smoothing fit_smoothing_spline(const CurveData& data, double s, std::ptrdiff_t most, double* t, Integer& n, double* c,
                               CurveHistory& history, double& squares)
{
    const std::ptrdiff_t m = data.m;
    most = std::min(most, interpolating_knots(m));
    CurveFit fit = {data,
                    {m, data.x, t, n, nullptr, nullptr, nullptr, nullptr},
                    {0, 4, 1, nullptr, nullptr, nullptr},
                    {0, 5, 1, nullptr, c, nullptr},
                    c};
    KnotLine& knots = fit.knots;
    double* row;
    const WorkArrays memory(array(knots.pieces, m), array(knots.basis, m), array(knots.squares, most),
                            array(knots.inner, most), array(fit.plain.r, most, 4), array(fit.plain.z, most),
                            array(fit.smooth.r, most, 5), array(row, most));
    if (!memory) return Smoothing::no_memory;
    fit.plain.row = fit.smooth.row = row;

    // polynomial_squares stays, so where it is known, a later call with s above 0 can go on from
    // these knots.
    if (s == 0.0) {
        knots.interpolate();
        history.previous_squares = 0.0;
        history.last_added = 0;
    } else {
        if (!(s < history.polynomial_squares && knots.are_usable(most))) {
            knots.n = 8;
            history = {};
        }
        knots.count_inner();
    }

    const double tolerance = 0.001 * s;
    const auto take = [&](Smoothing outcome) {
        n = static_cast<Integer>(knots.n);
        return outcome;
    };
    double excess;
    for (;;) {
        // A fresh start sets only the number 8; this writes those knots, four at each end.
        knots.set_end_knots();
        fit.plain.n = fit.smooth.n = knots.coefficients();
        squares = fit.least_squares();
        excess = squares - s;
        const bool is_polynomial = knots.n == 8;
        if (is_polynomial && s > 0.0) history.polynomial_squares = squares;
        if (std::fabs(excess) < tolerance || (is_polynomial && excess < 0.0)) return take(Smoothing::done);
        if (excess < 0.0) break;
        if (knots.n == interpolating_knots(m))
            return take(std::isfinite(squares) ? Smoothing::done : Smoothing::no_parameter);
        if (knots.n == most) return take(Smoothing::too_many_knots);

        // With sums of 100 and then 60, s = 10 and 2 knots added last, the reduction is 40 and the
        // excess 50: 50 / 40 * 2 = 2.5, cut to 2 new knots.
        const double reduction = history.previous_squares - squares;
        history.last_added = is_polynomial ? 1 : knots_to_add(history.last_added, excess, reduction, tolerance);
        history.previous_squares = squares;
        if (!knots.add_knots(history.last_added, most)) return take(Smoothing::no_parameter);
        if (knots.n == interpolating_knots(m)) knots.interpolate();
    }

    // Each trial leaves its sum in squares and its solution in c, so on success both belong to the
    // accepted parameter.
    bool found = find_smoothing_parameter(history.polynomial_squares - s, excess, fit.first_parameter(), tolerance,
                                          [&](double p) { return (squares = fit.smoothed(p)) - s; });
    // The search fails only where rounding errors hide so small a sum. By least squares these knots have met it.
    if (!found) found = (squares = fit.least_squares()) <= s;
    return take(found ? Smoothing::done : Smoothing::no_parameter);
}

}  // namespace xel::fitting
