#include "stats/regression/linear_model.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/rank_of_design.hpp"

namespace xel::stats {
namespace {

[[nodiscard]] bool multiply_by_q(const LinearModel& model, TransposeOption trans, const MatrixView<double>& y)
{
    return multiply_by_reflections<double>(trans, {model.n, model.parameters, model.design(), model.scalars}, 1, y);
}

// Q takes back to the observations what the estimates have left of Q' y. turned is U' Q' y if decomposed.
[[nodiscard]] bool find_residuals(const LinearModel& model, bool decomposed, Integer rank, const double turned[],
                                  double res[])
{
    const Integer p = model.parameters;
    std::fill_n(res, p, 0.0);
    if (decomposed)
        for (Integer k = rank; k < p; ++k) axpy(p, turned[k], column(model.left_vectors, 0, k), res);
    copy(model.n - p, column(model.q, p, 0), res + p);
    return multiply_by_q(model, NoTranspose, {res, 1});
}

double root(const double weights[], std::ptrdiff_t i) { return weights == nullptr ? 1.0 : std::sqrt(weights[i]); }
double weighted(double factor, double y) { return factor == 0.0 ? 0.0 : factor * y; }

// What a constant can take out of y before its rounding errors get into the residuals. Where y is constant, these are
// all that there is of the variance, which fits to other responses go on from.
double level_of(const Design& design, const double y[])
{
    Extent extent;
    for (std::ptrdiff_t i = 0; i < design.data.n && design.constant; ++i)
        if (design.data.takes_part(i)) extent.add(y[i]);
    return extent.largest > extent.least ? extent.origin() : 0.0;
}

}  // namespace

LinearFit estimate(const LinearModel& model, double tol)
{
    const Integer p = model.parameters;
    const MatrixView<double> r = model.design();
    const Strided<double> c = column(model.q, 0, 0);
    LinearFit fit{XE_NOERROR, is_nearly_singular(p, r, tol, model.left_vectors.first, model.se), p};
    if (fit.decomposed) {
        for (Integer i = 0; i < p; ++i) copy(p - i, row(r, i, i), row(model.right_vectors, i, i));
        copy(p, c, model.se);
        fit.code = decompose_triangle(p, model.right_vectors, tol, model.se, model.left_vectors.first,
                                      model.singular_values, fit.rank);
        if (fit.code != XE_NOERROR) return fit;
    }
    model.factor(fit.decomposed, fit.rank).solve(fit.decomposed ? Strided<double>(model.se) : c, model.b);
    return fit;
}

void find_errors(const LinearModel& model, const LinearFit& fit, double variance, double unit)
{
    model.factor(fit.decomposed, fit.rank).find_covariances(model.se, model.cov);
    scale_covariances(model.parameters, variance, unit, model.cov, model.se);
}

LinearFit fit_linear_model(const Design& design, const double y[], double tol, const LinearModel& model,
                           const LinearResults& results)
{
    const Integer n = model.n;
    const auto& [rss, df, res, h] = results;
    const double level = level_of(design, y);
    for (Integer i = 0; i < n; ++i) {
        // res holds the roots of the weights until the leverages are found.
        res[i] = root(design.data.weights, i);
        model.q(i, 0) = weighted(res[i], y[i] - level);
        design.copy_row(i, res[i], row(model.q, i, 1));
    }
    factorise_by_reflections<double>(n, model.parameters, model.design(), model.scalars);
    if (!multiply_by_q(model, Transpose, model.q)) return {XE_ALLOC_FAIL, false, model.parameters};
    if (level != 0.0) model.q(0, 0) += level * model.q(0, 1);  // Q' turns the constant into the first column of R

    LinearFit fit = estimate(model, tol);
    if (fit.code != XE_NOERROR) return fit;
    bool has_memory = model.factor(fit.decomposed, fit.rank).find_leverages(design, res, h);
    *df = design.data.effective_n() - fit.rank;
    if (has_memory && *df <= 0.0) {
        *rss = 0.0;
        std::fill_n(res, n, 0.0);
        find_errors(model, fit, 1.0, 1.0);
        fit.code = XE_ZERO_DOF_RESID;
        return fit;
    }
    has_memory = has_memory && find_residuals(model, fit.decomposed, fit.rank, model.se, res);
    if (!has_memory) return {XE_ALLOC_FAIL, fit.decomposed, fit.rank};
    const SquaresInUnit squares = squares_in_unit(n, res);
    *rss = squares.total();
    find_errors(model, fit, squares.sum / *df, squares.unit);
    return fit;
}

bool refit_linear_model(const LinearModel& model, bool decomposed, Integer rank, const double weights[],
                        const double y[], double res[], double& rss)
{
    const Integer p = model.parameters;
    for (Integer i = 0; i < model.n; ++i) model.q(i, 0) = weighted(root(weights, i), y[i]);
    if (!multiply_by_q(model, Transpose, model.q)) return false;

    Strided<double> c = column(model.q, 0, 0);
    if (decomposed) {
        for (Integer k = 0; k < p; ++k) model.se[k] = dot(p, column(model.left_vectors, 0, k), c);
        c = model.se;
    }
    model.factor(decomposed, rank).solve(c, model.b);
    if (!find_residuals(model, decomposed, rank, model.se, res)) return false;
    const double before = rss;
    rss = dot(model.n, res, res);
    std::fill_n(model.se, p, 1.0);
    scale_covariances(p, rss / before, 1.0, model.cov, model.se);
    return true;
}

}  // namespace xel::stats
