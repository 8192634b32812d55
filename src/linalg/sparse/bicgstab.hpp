// Bi-CGSTAB(l), preconditioned from the right: G. L. G. Sleijpen and D. R. Fokkema, BiCGstab(l) for linear equations
// involving unsymmetric matrices with complex spectrum, 1993. Each cycle takes l steps of biconjugate gradients, and
// then the combination of what they have found that leaves the smallest residual.
#pragma once

#include <cstddef>

#include "linalg/sparse/drift.hpp"
#include "linalg/sparse/solver.hpp"

namespace xel::sparse {

struct BicgstabState {
    enum class Point : Integer {
        first_product,
        direction_preconditioning,
        direction_product,
        residual_preconditioning,
        residual_product,
        correction,
        test_product,
        pause
    } point;
    Integer steps;          // done in this cycle
    double rho, alpha;      // of the last one
    double cycle_residual;  // its 2-norm at the start of the cycle
    double least_rho;       // relative to the norm of the residual
    bool restart;           // the next step starts the recurrences afresh
    bool passed;            // the recurrences' residual passed the last test
    Integer refuted;        // how often the true one did not, since the last start
    Integer restarts;       // for that reason
    Integer tests;          // counted for the pauses
    Integer next_update;    // of the iterate, where corrections wait for their preconditioning
    Drift drift;
};

class Bicgstab : public Solver, public BicgstabState {
public:
    using State = BicgstabState;
    static constexpr Kind kind = Kind::general;

    Bicgstab(const Progress& progress, const State& state, Call& call);
    Request begin();
    Request advance();
    Request abandon(Ending ending) { return end(ending, x, r(0)); }

private:
    const bool waits;  // corrections of the iterate are preconditioned together, now and then
    double* shadow;
    double* correction;  // what waits
    double* total;       // of all corrections, for the spectral test
    double *directions, *residuals;
    double* tau;  // the components of the residuals along one another
    double *projections, *squares;

    double* direction(Integer j) const { return directions + std::ptrdiff_t{j} * n; }
    // The last one of a full cycle stays in the caller's v.
    double* r(Integer j) const { return j < m ? residuals + std::ptrdiff_t{j} * n : v; }
    // The vector that the steps move.
    double* moved() const { return waits || test == Test::spectral ? correction : m > 1 ? x : nullptr; }
    Integer update_period() const { return m * ((m + 19) / m); }

    Request apply_operator(const double z[], Point preconditioning, Point product);
    Request begin_step();
    Request step_along_direction();
    Request end_step();
    Request close_cycle();
    Integer orthogonalise_residuals();
    void minimise_residual(Integer used);
    Request test_convergence();
    Request test_iterate();
    Request test_spectrally();
    Request multiply_for_test();
    Request test_true_residual();
    Request go_on(const double residual[]);
};

}  // namespace xel::sparse
