#include "stats/regression/reweighted_fit.hpp"

#include <cmath>
#include <utility>

#include "frame/inner_product.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/regression/rank_of_design.hpp"

namespace xel::stats {

ReweightedFit::ReweightedFit(const Design& design, const double y[], const double offset[],
                             ObservationFunctions& functions, const ReweightedArrays& arrays,
                             const ReweightedLimits& limits)
    : rank(static_cast<Integer>(design.parameters())),
      memory_(2, rank),
      design_(design),
      constant_row_(memory_ + rank),
      y_(y),
      offset_(offset),
      functions_(functions),
      arrays_(arrays),
      limits_(limits),
      n_(design.data.n),
      parameters_(rank)
{
    if (memory_ && design.find_origins(memory_, constant_row_)) design_.origins = memory_;
}

bool ReweightedFit::end_with(Outcome how)
{
    outcome = how;
    return false;
}

// Row factors from the present fit; and in the place of the fitted values what the next one is made of.
void ReweightedFit::weight_rows(bool last)
{
    const auto& [b, fv, eta, variance_factors, row_factors, q, work] = arrays_;
    functions_.find_derivatives(eta, row_factors);
    functions_.find_variance_factors(fv, variance_factors);
    for (Integer i = 0; i < n_; ++i) {
        const double root = std::sqrt(design_.data.weight(i)), offset = offset_ == nullptr ? 0.0 : offset_[i];
        const double derivative = row_factors[i];
        // An observation without weight must not spoil the rest.
        row_factors[i] =
            design_.data.takes_part(i) && derivative != 0.0 ? derivative * variance_factors[i] * root : 0.0;
        if (!last)
            fv[i] = row_factors[i] == 0.0
                      ? 0.0
                      : ((eta[i] - offset) * derivative + y_[i] - fv[i]) * variance_factors[i] * root;
        design_.copy_row(i, row_factors[i], row(q, i, 0));
    }
}

bool ReweightedFit::factorise(bool last)
{
    const Integer p = parameters_;
    const MatrixView<double>& q = arrays_.q;
    double *const scalars = arrays_.work, *const rest = arrays_.work + p;
    ++passes;
    weight_rows(last);
    factorise_by_reflections<double>(n_, p, q, scalars);
    if (!last && !multiply_by_reflections<double>(Transpose, {n_, p, q, scalars}, 1, {arrays_.fv, 1}))
        return end_with(no_memory);
    if (design_.origins != nullptr) {
        copy(p, row(q, 0, 0), constant_row_);
        constant_response_ = arrays_.fv[0];
        design_.leave_origins(q);
    }

    rank = p;
    decomposed = is_nearly_singular(p, q, limits_.rank_tolerance, rest, rest + p);
    if (!decomposed) return true;
    // The singular values take the place of the scalars.
    const Integer code = decompose_triangle(p, q, design_.constant, limits_.rank_tolerance, last ? nullptr : arrays_.fv,
                                            nullptr, scalars, rank);
    if (code != XE_NOERROR) return end_with(code == XE_ALLOC_FAIL ? no_memory : no_singular_values);
    for (Integer k = 0; k < rank; ++k) scalars[k] = 1.0 / scalars[k];
    return true;
}

// The constant of the model for the design as it is seen. The caller's constant has lost its last digits where
// variables are far from 0.
double ReweightedFit::seen_constant() const
{
    const double* const b = arrays_.b;
    if (design_.origins == nullptr) return b[0];
    return (constant_response_ - dot(parameters_ - 1, constant_row_ + 1, b + 1)) / constant_row_[0];
}

// Predictors, fitted values and the deviance from the estimates.
bool ReweightedFit::fit_means()
{
    const double constant = std::exchange(arrays_.b[0], seen_constant());
    for (Integer i = 0; i < n_; ++i)
        arrays_.eta[i] = design_.data.takes_part(i)
                           ? design_.row_product(i, arrays_.b) + (offset_ == nullptr ? 0.0 : offset_[i])
                           : 0.0;
    arrays_.b[0] = constant;
    if (!functions_.find_means(arrays_.eta, arrays_.fv)) return false;
    // The sum has twice the precision: over many observations the rounding errors of a plain sum hide that nothing
    // changes.
    PairSum sum(0.0);
    for (Integer i = 0; i < n_; ++i) {
        if (!design_.data.takes_part(i)) continue;
        double own = 0.0;
        if (!functions_.find_deviance(i, arrays_.fv[i], own)) return false;
        sum.add_product(design_.data.weight(i), own);
    }
    deviance = sum.value();
    return true;
}

// A deviance may be negative where terms are left out that don't depend on the fit. Near the end it falls with each
// pass; where it rises by next to nothing, only rounding errors are left, which may be beyond the tolerance.
bool ReweightedFit::has_settled(double change) const
{
    constexpr double next_to_nothing = 1e-10;
    const double size = std::fabs(deviance) + functions_.least_deviance();
    return std::fabs(change) < limits_.tolerance * size || std::fabs(change) < functions_.rounding_error(deviance) ||
           (change >= 0.0 && change < next_to_nothing * size);
}

bool ReweightedFit::pass()
{
    if (!memory_) return end_with(no_memory);
    if (!ended_) {
        if (!factorise(false)) return false;
        if (passes == 1) first_rank_ = rank;
        if (rank == first_rank_) {
            factor().solve(arrays_.fv, arrays_.b);
            if (!fit_means()) return end_with(at_boundary);
            ended_ = deviance == 0.0 || (passes > 1 && has_settled(deviance - last_deviance_));
            if (!ended_ && passes >= limits_.most_passes) {
                outcome = not_converged;
                ended_ = true;
            }
            last_deviance_ = deviance;
            return true;
        }
        outcome = rank_changed;
        if (!functions_.find_means(arrays_.eta, arrays_.fv)) return end_with(at_boundary);
    }
    if (!functions_.may_end_with(arrays_.eta)) return end_with(at_boundary);
    if (factorise(true) && rank != first_rank_ && outcome == fitted) outcome = rank_changed;
    return false;
}

}  // namespace xel::stats
