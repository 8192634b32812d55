#include "optim/small/residual_model.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

// ---- The curvature that steps show ----

void project_curvature(Integer n, const double t[], const CurvatureRequest& request, double work[])
{
    const auto& [x, f, sum, q, v, p, matrix, product] = request;
    double* element = matrix.lower;
    for (std::ptrdiff_t k = 0; k < q; ++k) {
        symmetric_product<double>(packed_triangle<const double>(UpperTriangle, n, t), 1.0, column(v, 0, k), 0.0, work);
        product[k] = p != nullptr ? dot(n, work, p) : 0.0;
        for (std::ptrdiff_t j = 0; j < k; ++j) *element++ = dot(n, work, column(v, 0, j));
        matrix.diagonal[k] = dot(n, work, column(v, 0, k));
    }
}

// J'J + T becomes what an update of Broyden, Fletcher, Goldfarb and Shanno makes of it. Since J'J changes as well, that
// matrix needn't be positive-definite; where it isn't, the update is what puts it right.
void learn_curvature(Integer m, Integer n, double t[], const TakenStep& step, double work[])
{
    double *const image = work, *const change = image + m, *const product = change + n;
    for (std::ptrdiff_t j = 0; j < n; ++j) change[j] = step.g[j] - step.old_g[j];
    const auto jacobian =
        full_matrix<const double>(m, n, step.jacobian.first, static_cast<Integer>(step.jacobian.down));
    general_product<double>(NoTranspose, jacobian, 1.0, step.p, 0.0, image);
    symmetric_product<double>(packed_triangle<const double>(UpperTriangle, n, t), 1.0, step.p, 0.0, product);
    general_product<double>(Transpose, jacobian, 1.0, image, 1.0, product);

    const double gained = 2.0 * step.length * dot(n, change, step.p), lost = dot(n, step.p, product);
    if (gained == 0.0 || lost == 0.0) return;
    symmetric_rank_one_update<double>(packed_triangle(UpperTriangle, n, t), 1.0 / gained, change);
    symmetric_rank_one_update<double>(packed_triangle(UpperTriangle, n, t), -1.0 / lost, product);
}

ResidualModel::ResidualModel(Integer m, Integer n, Xel_Comm* comm)
    : m(m),
      n(n),
      units(n),
      comm_(comm),
      curvature_memory_(array(t_, std::ptrdiff_t{n} * (std::ptrdiff_t{n} + 1) / 2),
                        array(work_, m + 2 * std::ptrdiff_t{n}))
{
}

bool ResidualModel::find_curvature(const CurvatureRequest& request)
{
    project_curvature(n, t_, request, work_);
    return true;
}

bool ResidualModel::begin(bool, double[], double[], const MatrixView<double>&)
{
    std::fill_n(t_, std::ptrdiff_t{n} * (std::ptrdiff_t{n} + 1) / 2, 0.0);
    return true;
}

double ResidualModel::errors_by_dates(const MatrixView<const double>& jacobian) const
{
    double errors = 0.0;
    for (std::ptrdiff_t j = 0; j < n; ++j)
        if (const double digit = units.last_digit(j); digit > 0.0) errors += digit * norm(m, column(jacobian, 0, j));
    return errors;
}

// ---- Values alone ----

bool DifferencedResiduals::call(const double x[], double f[])
{
    ++comm_->nfun;
    ++evaluations;
    function_(m, n, units.callers(x), f, comm_);
    comm_->first = FALSE;
    units.take_values(m, f, f);
    return comm_->flag >= 0;
}

// What is added to a number far from the origin, as seconds to a date, loses as many digits.
double DifferencedResiduals::root_of_errors() const
{
    double errors = errors_;
    for (std::ptrdiff_t j = 0; j < n; ++j) errors = std::max(errors, units.last_digit(j));
    return std::sqrt(errors);
}

bool DifferencedResiduals::evaluate(Request request, double x[], double f[], const MatrixView<double>& jacobian)
{
    comm_->flag = request == Request::values ? values : both;  // an lsqfun without a Jacobian knows no others
    if (request != Request::jacobian && !call(x, f)) return false;
    if (request == Request::values) return true;
    // What a variable changes must show beside the last digits of dates. The Jacobian so far tells how far it has to be
    // displaced for that, and it needn't be farther than for second differences.
    const double errors = errors_by_dates(jacobian), longest = std::sqrt(root_of_errors());
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double size = size_from_one(x[j]);
        const auto effect = [&] { return size * norm(m, column(jacobian, 0, j)); };
        const double hidden = errors > 0.0 ? errors / effect() : 0.0;
        if (!displace(j, std::min(longest, std::sqrt(errors_ + hidden)) * size, x, f, jacobian)) return false;
        if (effect() != 0.0) continue;
        // It still seems to change nothing. Beside dates its whole size is worth a try. Else a small part of that is:
        // where the residuals change over it by more than a bend, they have few digits.
        if (errors > 0.0) {
            if (!displace(j, size, x, f, jacobian)) return false;
            if (effect() <= norm(m, f)) continue;
        } else {
            const double part = std::sqrt(few_digits), bend = 10.0 * few_digits;
            if (!displace(j, part * size, x, f, jacobian)) return false;
            if (part * effect() > bend * norm(m, f) && expect_few_digits())
                return evaluate(Request::jacobian, x, f, jacobian);
        }
        for (std::ptrdiff_t i = 0; i < m; ++i) jacobian(i, j) = 0.0;  // so much is no slope here
    }
    return true;
}

bool DifferencedResiduals::displace(std::ptrdiff_t j, double h, double x[], const double f[],
                                    const MatrixView<double>& jacobian)
{
    const double x_j = x[j], reciprocal = 1.0 / h;
    x[j] = x_j + h;
    const bool go_on = call(x, displaced_f_);
    x[j] = x_j;
    if (!go_on) return false;
    for (std::ptrdiff_t i = 0; i < m; ++i) jacobian(i, j) = (displaced_f_[i] - f[i]) * reciprocal;
    return true;
}

// Second differences of f' f(y) for points y around x: q (q + 5) / 2 calls. Where that is much beside the n calls of a
// step, the steps so far have to do.
bool DifferencedResiduals::find_curvature(const CurvatureRequest& request)
{
    constexpr Integer most_differenced = 20;
    const auto& [x, f, sum, q, v, p, matrix, product] = request;
    if (q > most_differenced) return ResidualModel::find_curvature(request);
    const double square = root_of_errors(), h = std::sqrt(square);
    const double p_norm = p != nullptr ? norm(n, p) : 0.0, along_p = p_norm > 0.0 ? h / p_norm : 0.0;

    comm_->flag = values;
    bool go_on = true;
    // The product at x + h (first + second + share * p); a direction of -1 is none.
    const auto product_at = [&](std::ptrdiff_t first, std::ptrdiff_t second, bool with_p) {
        if (!go_on) return 0.0;
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            double displacement = first >= 0 ? h * v(i, first) : 0.0;
            if (second >= 0) displacement += h * v(i, second);
            if (with_p) displacement += along_p * p[i];
            point_[i] = x[i] + displacement;
        }
        go_on = call(point_, displaced_f_);
        return dot(m, f, displaced_f_);
    };

    const auto lower = [&](std::ptrdiff_t i, std::ptrdiff_t j) -> double& { return matrix.lower[i * (i - 1) / 2 + j]; };
    const double only_p = p_norm > 0.0 ? product_at(-1, -1, true) : 0.0;
    for (std::ptrdiff_t k = 0; k < q; ++k) {
        const double once = product_at(k, -1, false), twice = product_at(k, k, false);
        matrix.diagonal[k] = (twice - once - once + sum) / square;
        product[k] = p_norm > 0.0 ? (product_at(k, -1, true) - once - only_p + sum) / square * p_norm : 0.0;
        for (std::ptrdiff_t j = 0; j < k; ++j) lower(k, j) = (lower(k, j) - once + product_at(k, j, false)) / square;
        for (std::ptrdiff_t i = k + 1; i < q; ++i) lower(i, k) = sum - once;
    }
    return go_on;
}

// ---- With derivatives ----

bool DifferentiableResiduals::evaluate(Request request, double x[], double f[], const MatrixView<double>& jacobian)
{
    if (request == Request::jacobian) units.return_values(m, f, f);
    else ++evaluations;
    comm_->flag = request;
    ++comm_->nfun;
    function_(m, n, units.callers(x), f, jacobian.first, static_cast<Integer>(jacobian.down), comm_);
    comm_->first = FALSE;
    units.take_values(m, f, f);
    if (request != Request::values) units.take_jacobian(m, jacobian, jacobian);
    return comm_->flag >= 0;
}

}  // namespace xel::optim
