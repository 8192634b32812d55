// Restarted GMRES, preconditioned from the left: Y. Saad and M. H. Schultz, GMRES: a generalized minimal residual
// algorithm for solving nonsymmetric linear systems, 1986.
#pragma once

#include <cstddef>

#include "linalg/kernels/stored_lines.hpp"
#include "linalg/sparse/solver.hpp"

namespace xel::sparse {

struct GmresState {
    enum class Point : Integer {
        first_product,
        first_preconditioning,
        product,
        preconditioning,
        test_product,
        test_preconditioning,
        pause
    } point;
    Integer k;                           // vectors that the basis of this cycle has beside its first one
    Integer tests;                       // counted for the pauses
    double x_size;                       // in the 2-norm
    double first_residual, residual;     // the same, preconditioned
    double triangle_norm, inverse_norm;  // 1-norms of the triangle and of its inverse
    bool estimates_sigmax;
};

class Gmres : public Solver, public GmresState {
public:
    using State = GmresState;
    static constexpr Kind kind = Kind::general;

    Gmres(const Progress& progress, const State& state, Call& call);
    Request begin();
    Request advance();
    Request abandon(Ending ending) { return end(ending, x, r); }

private:
    double* const r;      // the residual at the last test
    double* const basis;  // m vectors
    double* const h;      // m columns of m + 1 elements: the Hessenberg matrix, turned into a triangle
    double *const c, *const s;
    double* const g;  // the right-hand side of the least squares, m + 1 elements

    double* basis_vector(Integer j) const { return basis + std::ptrdiff_t{j} * n; }
    double* column(Integer j) const { return h + std::ptrdiff_t{j} * (m + 1); }
    Triangle<const double> triangle(Integer order) const
    {
        return full_triangle<const double>(LowerTriangle, order, h, m + 1);
    }
    double spectral_bound() const { return tol * (sigmax * x_size + first_residual); }

    Request precondition_residual(Point answer);
    Request begin_cycle();
    Request multiply_last_vector();
    Request extend_basis();
    double orthogonalise(double column[]);
    bool turn_into_triangle(double column[]);
    void update_iterate();
    Request close_cycle();
    Request close_cycle_on_trial();
    Request multiply_for_test();
    Request test_convergence();
    Request give_up();
};

}  // namespace xel::sparse
