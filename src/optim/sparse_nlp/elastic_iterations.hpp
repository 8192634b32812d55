// Iterations for quadratic programs whose leading rows may miss their bounds, at a price for each unit: an elastic
// variable beyond a bound keeps the way back to it, and the price joins its costs.
#pragma once

#include "optim/sparse_qp/quadratic_iterations.hpp"

namespace xel::optim::sparse {

class ElasticIterations final : public QuadraticIterations {
public:
    // The slacks of the first rows are elastic.
    ElasticIterations(Program& program, Basis& basis, const SimplexRules& rules, Integer most_superbasics,
                      Quadratic& quadratic, Integer elastic_rows, SimplexMonitor& monitor);
    bool has_memory() const { return QuadraticIterations::has_memory() && arrays_; }

    // From this call on bounds can be exceeded. Until the others are met, that costs nothing.
    void stretch(double weight) { weight_ = weight; }
    bool is_elastic() const { return weight_ > 0.0; }
    // Puts all bounds in force again.
    void restore_bounds();

private:
    enum class Side : signed char { within, below, above };

    void relax_bounds() override;
    void add_excess(IterationNote&) const override;
    void add_costs() override;
    Price choose_variable() override;
    Status stopped_at(Integer j, bool lower) override;
    // The next program's rows will have other terms, where they are nonlinear.
    bool gives_way_to_rounding() override { return elastic_rows_ == 0 && QuadraticIterations::gives_way_to_rounding(); }

    void relax(Integer i, Side side);
    void restore(Integer i);

    const Integer elastic_rows_;
    double weight_ = 0.0;
    Side* side_;
    double *lower_, *upper_;  // of the elastic variables, where side_ says that they aren't in force
    WorkArrays arrays_;
};

}  // namespace xel::optim::sparse
