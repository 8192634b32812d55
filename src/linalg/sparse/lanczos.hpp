// The preconditioned Lanczos process with an LQ factorisation of its tridiagonal matrix, known as SYMMLQ: C. C. Paige
// and M. A. Saunders, Solution of sparse indefinite systems of linear equations, 1975. A symmetric matrix may be
// indefinite. Each step brings two iterates: one of the LQ factorisation, which always exists, and that of conjugate
// gradients.
#pragma once

#include "linalg/sparse/symmetric_solver.hpp"

namespace xel::sparse {

struct LanczosState : SymmetricState {
    enum class Point : Integer {
        first_product,
        first_preconditioning,
        start_product,
        start_preconditioning,
        step_product,
        step_preconditioning,
        test_product,
        pause
    } point;
    // The tridiagonal matrix: its last diagonal element, the ones beside it, and the first residual's length.
    double alpha, beta, last_beta, first_beta;
    // The factorisation of the tridiagonal matrix: the last row, and the product of the sines.
    double gamma_bar, delta_bar, sines;
    // The solution of the triangular system: its last element, the next one without a further step, and what the next
    // two rows have on their right-hand side, the second one divided by beta.
    double zeta, zeta_bar, right1, right2;
    double lq_size;  // the length of the LQ iterate's correction

    bool takes_cg;   // the iterate of conjugate gradients is the better one
    bool exhausted;  // there is no direction left
    double scale;    // of the tolerance in the spectral test
};

class Lanczos : public SymmetricSolver<LanczosState> {
public:
    using State = LanczosState;

    Lanczos(const Progress& progress, const State& state, Call& call);
    Request begin();
    Request advance();
    Request abandon(Ending ending) { return end_without_residual(ending, x); }

private:
    double *const r1, *const r2;  // the last two residuals of the process
    double* const w;              // what the iterate of conjugate gradients adds to x
    double* const next;           // the last vector of the process
    double* const tridiagonal;

    // What M makes of z; it is there at the point named answer.
    Request ask_for_solution(const double z[], Point answer);
    const double* solution(const double z[]) const { return preconditioned ? v : z; }
    Ending find_length(double square, const double z[], double& length) const;

    Request start_process();
    Request make_first_step();
    Request end_first_step();
    Request begin_step();
    Request make_step();
    Request end_step();

    Request test_convergence();
    Request go_on(bool shown);
    void form_iterate();
    void form_residual();
};

}  // namespace xel::sparse
