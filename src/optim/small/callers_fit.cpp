/*
 * Chooses the units in which a least-squares solver sees its caller's point, and converts the
 * point both ways. measure() comes first; when it returns true, numbers taken before are in
 * outdated units.
 */
#include "optim/small/callers_fit.hpp"

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

double size_of_terms(std::ptrdiff_t m, std::ptrdiff_t n, const SquaresPoint& at)
{
    double size = norm(m, at.f);
    for (std::ptrdiff_t j = 0; j < n; ++j) size += std::fabs(at.x[j]) * norm(m, column(at.jacobian, 0, j));
    return size;
}

bool CallersFit::measure(bool has_values)
{
    const double residuals = has_values ? norm(m_, at_.f) : 0.0;
    bool has_changed = false;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        const double slope = has_values ? norm(m_, column(at_.jacobian, 0, j)) : 0.0;
        const double size = own_size(at_.x[j], residuals, slope);
        if (Units::is_ordinary(size / units_[j])) continue;
        units_[j] = Units::of_size(size);
        has_changed = true;
    }
    // A change of this unit isn't part of the result. For the one residual 2x - 6 at x = 3 the
    // size is 0 + 3 * 2 = 6, although the residual vanishes.
    if (has_values) units_.function = Units::at_most_1(size_of_terms(m_, n_, at_));
    return has_changed;
}

void CallersFit::take(const SquaresPoint& own) const
{
    units_.take_variables(at_.x, own.x);
    units_.take_values(m_, at_.f, own.f);
    units_.take_jacobian(m_, at_.jacobian, own.jacobian);
}

void CallersFit::give_back(const SquaresPoint& own) const
{
    units_.return_variables(own.x, at_.x);
    units_.return_values(m_, own.f, at_.f);
    units_.return_jacobian(m_, own.jacobian, at_.jacobian);
}

void CallersFit::keep_covariances(const double s[], const MatrixView<const double>& v, Xel_Optim_Options& options) const
{
    const double largest = options.s[0], half_the_digits = std::sqrt(precision);
    if (options.s[n_ - 1] >= half_the_digits * largest) return;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        // The factor largest / s[0] is in s and v alike, so it cancels in the covariances, and
        // options.s[0] stays the same.
        options.s[j] = largest / s[0] * s[j];
        for (std::ptrdiff_t i = 0; i < n_; ++i)
            options.v[j * options.tdv + i] = largest / s[0] / units_.function * units_[j] * v(i, j);
    }
}

}  // namespace xel::optim
