// Preconditioned conjugate gradients: M. R. Hestenes and E. Stiefel, Methods of conjugate gradients for solving linear
// systems, 1952. The product with the direction comes from a recurrence, so that an iteration costs one product of the
// preconditioned residual.
#pragma once

#include "linalg/sparse/symmetric_solver.hpp"

namespace xel::sparse {

struct ConjugateGradientsState : SymmetricState {
    enum class Point : Integer { first_product, preconditioning, product, test_product, pause } point;
    double rho, pi;  // r . M^-1 r and p . A p
    Ending trouble;  // that shows as soon as the iteration has to go on, or Ending::converged
};

class ConjugateGradients : public SymmetricSolver<ConjugateGradientsState> {
public:
    using State = ConjugateGradientsState;

    ConjugateGradients(const Progress& progress, const State& state, Call& call);
    Request begin();
    Request advance();
    Request abandon(Ending ending) { return end(ending, x, r); }

private:
    double* const r;
    double *const p, *const q;  // the direction and its product
    double* const tridiagonal;

    Request precondition_residual();
    Request start_directions();
    Request move();
    Request choose_direction();
    Ending find_trouble(double rho, double pi) const;
    Request test_convergence();
    Request go_on(const double residual[]);
};

}  // namespace xel::sparse
