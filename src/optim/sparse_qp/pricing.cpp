#include "optim/sparse_qp/pricing.hpp"

#include <algorithm>
#include <cmath>

namespace xel::optim::sparse {
namespace {

constexpr double next_share = 0.2;  // of the best gain in all sections: one that reaches it ends the next search

}  // namespace

Price Pricing::choose(const Program& p, bool feasible, const double duals[], const double gradient[],
                      Integer gradient_length, double tolerance, double reduced_costs[])
{
    const Integer n = p.a.n, m = p.a.m;
    const Integer sections = std::max(n / sections_, m / sections_) > 0 ? sections_ : 1;
    double& threshold = threshold_[feasible];
    // The tolerance may have grown beyond the threshold. A gain between the two would end the search, but not pay.
    const double wanted = sections == 1 ? tolerance : std::max(threshold, tolerance);

    double best = -p.infinity;
    Integer best_section = 0;
    bool found = false;
    Price price;
    constexpr double cost_rounding = 1e-10;  // of a reduced cost relative to its terms, which come from long solves
    // No more than what may be left where the terms of a reduced cost cancel.
    const auto is_rounding = [&](Integer j) {
        const double terms = p.a.size_of_terms(j, duals, j < gradient_length ? std::fabs(gradient[j]) : 0.0);
        return std::fabs(reduced_costs[j]) <= cost_rounding * terms;
    };
    const auto look_at = [&](Integer j) {
        const double d = reduced_costs[j];
        const double gain = p.status[j] == Status::at_lower ? -d : p.status[j] == Status::at_upper ? d : std::fabs(d);
        if (doubts && (gain > wanted || gain > best) && is_rounding(j)) return;
        found = found || gain > wanted;
        if (!(gain > best)) return;
        best = gain;
        best_section = section_;
        price = {j, d, d < 0.0};
    };
    for (Integer k = 0; k < sections && !found; ++k) {
        section_ = section_ < sections ? section_ + 1 : 1;
        const bool last = section_ == sections;
        const Integer columns_end = last ? n : section_ * (n / sections);
        for (Integer j = (section_ - 1) * (n / sections); j < columns_end; ++j) {
            if (!is_candidate(p, j)) continue;
            reduced_costs[j] = -p.a.times(j, duals) + (j < gradient_length ? p.sign * gradient[j] : 0.0);
            look_at(j);
        }
        const Integer slacks_end = last ? m : section_ * (m / sections);
        for (Integer i = (section_ - 1) * (m / sections); i < slacks_end; ++i) {
            reduced_costs[n + i] = duals[i];
            if (is_candidate(p, n + i)) look_at(n + i);
        }
    }
    price.pays = best > tolerance;
    if (found || !price.pays) return price;
    section_ = best_section;
    threshold = std::max(next_share * best, tolerance);
    return price;
}

Price Pricing::choose_between(const Program& p, const double reduced_costs[]) const
{
    for (Integer j = 0; j < p.a.variables(); ++j)
        if (p.status[j] == Status::between && is_candidate(p, j) && (p.has_lower(j) || p.has_upper(j)))
            return {j, reduced_costs[j], std::fabs(p.upper[j]) <= std::fabs(p.lower[j]), true};
    return {};
}

}  // namespace xel::optim::sparse
