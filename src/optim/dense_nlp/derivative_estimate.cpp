/*
 * Estimates a function's gradient and Hessian by differences, moving one or two variables at a
 * time. evaluate() has to come first, as f and, where the caller supplies gradients, g are the
 * base of the differences. estimate() then finds an interval for each variable, and complete()
 * relies on these intervals for the elements off the diagonal. doubt_infinite() reads the finished
 * results, so it comes last. The displacements are made in x itself and undone before a return,
 * also when the caller stops. work is overwritten by the evaluations, so what is needed from it is
 * taken out before the next one.
 */
#include "optim/dense_nlp/derivative_estimate.hpp"

#include <cmath>

#include "frame/finite.hpp"
#include "frame/output.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {
namespace {

// The texts stand in the order of Course, whose value is the index: a new course needs its text at
// the same place.
const char* describe(Course course)
{
    constexpr const char* texts[] = {"OK", "Constant?", "Linear or odd?", "Large 2nd deriv?", "Small 1st deriv?"};
    return texts[static_cast<Integer>(course)];
}

}  // namespace

bool DerivativeEstimator::evaluate(double& result, double gradient[])
{
    // The flag tells the function what is wanted, 2 with gradients and 0 for the value alone. It
    // is set anew for each call, as the function may have left a negative one there to ask for a
    // stop.
    comm->flag = uses_gradients() ? 2 : 0;
    ++comm->nfun;
    function(n, x, &result, gradient, comm);
    comm->first = FALSE;
    return comm->flag >= 0;
}

// A positive forward[j] is the caller's guess and is taken as it is. Otherwise, with f_prec =
// 1e-12 and x_j = 3, the guess is 2 * 4 * 1e-6 = 8e-6, or 8e-3 for Xel_Grad_HessFull. For the
// diagonal alone the first trial is ten times the guess, while the guess itself stays in best,
// which a constant function gets back.
DifferenceInterval DerivativeEstimator::first_interval(Integer j) const
{
    const bool only_diagonal = wanted == Xel_Grad_HessDiag;
    // Second differences of values need longer intervals.
    const double exponent = wanted == Xel_Grad_HessFull ? 0.25 : 0.5;
    const double first = forward[j] > 0.0 ? forward[j] : 2.0 * size_from_one(x[j]) * std::pow(f_prec, exponent);
    return {uses_gradients() ? g[j] : f, f_prec, first, only_diagonal ? 10.0 * first : first};
}

// With the caller's gradients the function under study is g_j along x_j, so that its slope is
// already the second derivative. With values it is f, and both slope and curvature are used. When
// the caller stops, the variables before j have their results and the others don't.
bool DerivativeEstimator::estimate(Xel_OutFile* output, bool traces)
{
    const bool from_gradients = uses_gradients();
    for (Integer j = 0; j < n; ++j) {
        if (traces) x04aaz(Text("\ne04xac: Variable %1ld  = %-14.6e\n", j + 1, x[j]));
        const double x_j = x[j];
        const Integer calls = comm->nfun;
        DifferenceInterval interval = first_interval(j);
        interval.traces = traces;
        while (!interval.done) {
            double f1, f2;
            x[j] = x_j + interval.h;
            bool goes_on = evaluate(f1, work);
            if (from_gradients) f1 = work[j];
            x[j] = x_j + 2.0 * interval.h;
            goes_on = goes_on && evaluate(f2, work);
            if (from_gradients) f2 = work[j];
            // Restored from the copy and not by subtraction, which could leave a rounding error,
            // and before the stop is looked at.
            x[j] = x_j;
            if (!goes_on) return false;
            interval.take(f1, f2);
        }

        info[j] = Xel_Deriv_OK + static_cast<Integer>(interval.course);
        forward[j] = interval.best;
        central[j] = interval.central;
        // A slope of g_j is the diagonal element; the curvature of g_j would be a third
        // derivative.
        const double curvature = from_gradients ? interval.central_slope : interval.curvature;
        if (wanted == Xel_Grad_HessDiag) hessian(0, j) = curvature;
        // The caller's own gradient must stay: it is the base of later differences.
        if (!from_gradients) g[j] = interval.central_slope;
        if (output == nullptr) continue;

        const char* const verdict = describe(interval.course);
        if (from_gradients) {
            if (j == 0) print<e04_formats, XM_HESS_DERIV_HEAD>(output, nullptr);
            print<e04_formats, XM_HESS_DERIV_RES>(output, nullptr, j + 1, x_j, forward[j], central[j],
                                                  interval.error_bound, curvature, comm->nfun - calls, verdict);
        } else {
            if (j == 0) print<e04_formats, XM_GRAD_HESS_DERIV_HEAD>(output, nullptr);
            print<e04_formats, XM_GRAD_HESS_DERIV_RES>(output, nullptr, j + 1, x_j, forward[j], central[j],
                                                       interval.error_bound, g[j], curvature, comm->nfun - calls,
                                                       verdict);
        }
    }
    return true;
}

bool DerivativeEstimator::complete()
{
    // estimate() has stored the diagonal already.
    if (wanted == Xel_Grad_HessDiag) return true;
    return uses_gradients() ? complete_from_gradients() : complete_from_values();
}

// Only a verdict of OK is replaced, so that a more telling one survives. For a full Hessian one
// bad element (i, j) marks both variables, since it stands in both rows.
void DerivativeEstimator::doubt_infinite() const
{
    const bool is_diagonal = wanted == Xel_Grad_HessDiag;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const bool is_sure = is_diagonal ? is_finite(hessian(0, j)) : all_finite(n, &hessian(j, 0));
        if (info[j] == Xel_Deriv_OK && !(is_sure && is_finite(g[j]))) info[j] = Xel_2ndDeriv_Large;
    }
}

bool DerivativeEstimator::complete_from_gradients()
{
    // The first n elements of work take each displaced gradient, the n by n behind them the
    // differences: row j belongs to the displacement of variable j.
    const MatrixView<double> rows{work + n, n};
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double x_j = x[j];
        double value;
        x[j] = x_j + forward[j];
        const bool goes_on = evaluate(value, work);
        x[j] = x_j;
        if (!goes_on) return false;
        for (std::ptrdiff_t i = 0; i < n; ++i) rows(j, i) = (work[i] - g[i]) / forward[j];
    }
    // Both estimates of an element are averaged, which makes the result symmetric: 2.0 and 2.2
    // give 2.1 in both places. Each is halved before the sum, so that two huge ones don't
    // overflow.
    for (std::ptrdiff_t j = 0; j < n; ++j)
        for (std::ptrdiff_t i = j; i < n; ++i) hessian(i, j) = hessian(j, i) = 0.5 * rows(i, j) + 0.5 * rows(j, i);
    return true;
}

// Takes n values with one variable displaced and n(n+1)/2 with two, 9 calls for n = 3. The
// diagonal is computed anew here, from x + 2c_j, and replaces what estimate() found.
bool DerivativeEstimator::complete_from_values()
{
    // f(x + c_j e_j), and no gradients to store.
    double *const displaced = work, *const unused = work + n;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double x_j = x[j];
        x[j] = x_j + central[j];
        const bool goes_on = evaluate(displaced[j], unused);
        x[j] = x_j;
        if (!goes_on) return false;
    }
    for (std::ptrdiff_t j = 0; j < n; ++j)
        for (std::ptrdiff_t i = j; i < n; ++i) {
            // Both are saved before either moves. For i = j the two additions displace the same
            // variable twice, and both copies hold its old value.
            const double x_j = x[j], x_i = x[i];
            double both;
            x[j] += central[j];
            x[i] += central[i];
            const bool goes_on = evaluate(both, unused);
            x[i] = x_i;
            x[j] = x_j;
            if (!goes_on) return false;
            // For f = x*y at (1, 1) with intervals of 0.1 this is 1.21 - 1.1 - 1.1 + 1 = 0.01, and
            // the two divisions give 1. Their divisors are never multiplied, as the product of
            // small intervals could underflow.
            const double second = both - displaced[i] - displaced[j] + f;
            hessian(i, j) = hessian(j, i) = bounded_quotient(bounded_quotient(second, central[j]), central[i]);
        }
    return true;
}

}  // namespace xel::optim
