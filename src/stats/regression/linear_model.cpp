#include "stats/regression/linear_model.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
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

// Finds the residuals: Q takes back to the observations what the estimates have left of Q' y. turned is U' Q' y if
// decomposed.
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

// The estimates b from c = Q' y. If decomposed, se receives U' c.
void find_estimates(const LinearModel& model, bool decomposed, Integer rank, Strided<double> c, double b[])
{
    if (decomposed) {
        for (Integer k = 0; k < model.parameters; ++k)
            model.se[k] = dot(model.parameters, column(model.left_vectors, 0, k), c);
        c = model.se;
    }
    model.factor(decomposed, rank).solve(c, b);
}

// Responses that lie far from 0 are seen from there. Where the model can follow that, as with a constant or with all
// levels of a factor, their level is fitted apart, so that its rounding errors don't get into the residuals.
class ResponseLevel {
public:
    ResponseLevel(Integer n, const double weights[], const double y[])
        : height_(height_of(n, weights, y)), constant_(height_ == 0.0 ? 0 : 2 * std::ptrdiff_t{n})
    {
    }

    double height() const { return height_; }

    // What Q' makes of the constant. Unless the model leaves no more than rounding errors of it, q gets the level back
    // at once. False: no memory.
    [[nodiscard]] bool turn(const LinearModel& model, const double weights[])
    {
        if (height_ == 0.0) return true;
        if (!constant_) return false;
        const Integer n = model.n, p = model.parameters;
        for (Integer i = 0; i < n; ++i) constant_[i] = root(weights, i);
        const double rounding = default_rank_tolerance(n) * norm(n, constant_.data());
        if (!multiply_by_q(model, Transpose, {constant_, 1})) return false;
        if (!(norm(n - p, constant_ + p) <= rounding)) {
            axpy(n, height_, constant_.data(), column(model.q, 0, 0));
            height_ = 0.0;
            return true;
        }
        for (Integer k = 0; k < p; ++k)
            if (std::fabs(constant_[k]) <= rounding) constant_[k] = 0.0;
        // The first column may be the constant itself, which then keeps all digits of the level.
        const double first = model.q(0, 1);
        if (std::fabs(constant_[0] - first) <= rounding) constant_[0] = first;
        return true;
    }

    // Makes q and the estimates those of the responses themselves.
    void restore(const LinearModel& model, bool decomposed, Integer rank) const
    {
        if (height_ == 0.0) return;
        const Integer p = model.parameters;
        double *const left = constant_, *const correction = constant_ + model.n;
        axpy(p, height_, left, column(model.q, 0, 0));
        // The level may be large beside the errors of its estimates, which fall with each correction.
        for (int time = 0; time < 3; ++time) {
            find_estimates(model, decomposed, rank, left, correction);
            axpy(p, height_, correction, model.b);
            for (Integer j = 0; j < p; ++j) axpy(j + 1, -correction[j], column(model.q, 0, j + 1), left);
        }
    }

private:
    // Where y is constant, rounding errors are all that there is of the variance, which fits to other responses go on
    // from.
    static double height_of(Integer n, const double weights[], const double y[])
    {
        Extent extent;
        for (Integer i = 0; i < n; ++i) {
            if (weights != nullptr && !(weights[i] > 0.0)) continue;
            extent.add(y[i]);
            if (extent.is_wide()) return 0.0;
        }
        return extent.largest > extent.least ? extent.origin() : 0.0;
    }

    double height_;
    const Workspace<double> constant_;  // and room for estimates
};

}  // namespace

LinearFit estimate(const LinearModel& model, bool constant, double tol)
{
    const Integer p = model.parameters;
    const MatrixView<double> r = model.design();
    const Strided<double> c = column(model.q, 0, 0);
    LinearFit fit{XE_NOERROR, is_nearly_singular(p, r, tol, model.left_vectors.first, model.se), p};
    if (fit.decomposed) {
        for (Integer i = 0; i < p; ++i) copy(p - i, row(r, i, i), row(model.right_vectors, i, i));
        copy(p, c, model.se);
        fit.code = decompose_triangle(p, model.right_vectors, constant, tol, model.se, model.left_vectors.first,
                                      model.singular_values, fit.rank);
        if (fit.code != XE_NOERROR) return fit;
    }
    model.factor(fit.decomposed, fit.rank).solve(fit.decomposed ? Strided<double>(model.se) : c, model.b);
    return fit;
}

void find_errors(const LinearModel& model, const LinearFit& fit, double variance, double unit)
{
    model.factor(fit.decomposed, fit.rank).find_covariances(variance, unit, model.cov, model.se);
}

LinearFit fit_linear_model(const Design& design, const double y[], double tol, const LinearModel& model,
                           const LinearResults& results)
{
    const Integer n = model.n;
    const double* const weights = design.data.weights;
    const auto& [rss, df, res, h] = results;
    ResponseLevel level(n, weights, y);
    Design seen = design;
    double* const origins = model.left_vectors.first;  // free until there are any
    seen.origins = design.find_origins(origins, model.se) ? origins : nullptr;
    for (Integer i = 0; i < n; ++i) {
        // res holds the roots of the weights until the leverages are found.
        res[i] = root(weights, i);
        model.q(i, 0) = weighted(res[i], y[i] - level.height());
        seen.copy_row(i, res[i], row(model.q, i, 1));
    }
    factorise_by_reflections<double>(n, model.parameters, model.design(), model.scalars);
    seen.leave_origins(model.design());
    if (!multiply_by_q(model, Transpose, model.q) || !level.turn(model, weights))
        return {XE_ALLOC_FAIL, false, model.parameters};

    LinearFit fit = estimate(model, design.constant, tol);
    if (fit.code != XE_NOERROR) return fit;
    if (!model.factor(fit.decomposed, fit.rank).find_leverages(design, res, h) ||
        !find_residuals(model, fit.decomposed, fit.rank, model.se, res))
        return {XE_ALLOC_FAIL, fit.decomposed, fit.rank};
    level.restore(model, fit.decomposed, fit.rank);
    *df = design.data.effective_n() - fit.rank;
    if (*df <= 0.0) {
        *rss = 0.0;
        std::fill_n(res, n, 0.0);
        find_errors(model, fit, 1.0, 1.0);
        fit.code = XE_ZERO_DOF_RESID;
        return fit;
    }
    const SquaresInUnit squares = squares_in_unit(n, res);
    *rss = squares.total();
    find_errors(model, fit, squares.sum / *df, squares.unit);
    return fit;
}

bool refit_linear_model(const LinearModel& model, bool decomposed, Integer rank, const double weights[],
                        const double y[], double res[], double& rss)
{
    ResponseLevel level(model.n, weights, y);
    for (Integer i = 0; i < model.n; ++i) model.q(i, 0) = weighted(root(weights, i), y[i] - level.height());
    if (!multiply_by_q(model, Transpose, model.q) || !level.turn(model, weights)) return false;
    find_estimates(model, decomposed, rank, column(model.q, 0, 0), model.b);
    if (!find_residuals(model, decomposed, rank, model.se, res)) return false;
    level.restore(model, decomposed, rank);
    const double before = rss;
    rss = dot(model.n, res, res);
    std::fill_n(model.se, model.parameters, 1.0);
    scale_covariances(model.parameters, rss / before, 1.0, model.cov, model.se);
    return true;
}

}  // namespace xel::stats
