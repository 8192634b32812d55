// Conjugate gradients squared, preconditioned from the left: P. Sonneveld, CGS, a fast Lanczos-type solver for
// nonsymmetric linear systems, 1989. The residual of its recurrences can drift away from the true one, so that it is
// never believed without a look at that.
#pragma once

#include "linalg/sparse/drift.hpp"
#include "linalg/sparse/solver.hpp"

namespace xel::sparse {

struct CgsState {
    enum class Point : Integer {
        first_product,
        first_preconditioning,
        start_preconditioning,
        direction_product,
        direction_preconditioning,
        sum_product,
        sum_preconditioning,
        test_product,
        pause
    } point;
    double rho, alpha;  // of the iteration
    bool restart;       // the next iteration starts the recurrences afresh
    bool passed;        // the recurrences' residual passed the last test
    Integer refuted;    // how often the true one did not, since the last start
    Drift drift;
};

class Cgs : public Solver, public CgsState {
public:
    using State = CgsState;
    static constexpr Kind kind = Kind::general;

    Cgs(const Progress& progress, const State& state, Call& call);
    Request begin();
    Request advance();
    Request abandon(Ending ending) { return end_without_residual(ending, x); }

private:
    double* const r;       // by recurrence
    double* const shadow;  // the residual at the last start
    double *const p, *const q;
    double* const w;  // the preconditioned residual, then what the iterate moves along

    Request take_first_residual();
    Request begin_iteration();
    Request choose_direction();
    Request move();
    Request test_convergence();
    Request test_true_residual();
    Request go_on(const double residual[]);
};

}  // namespace xel::sparse
