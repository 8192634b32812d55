/*
 * Solves a symmetric system by conjugate gradients, returning a Request for each product or
 * preconditioning and resuming in advance() with the result in v. The product is taken with the
 * preconditioned residual, not with the direction, whose product q follows by recurrence. So
 * convergence is tested after the next direction has been prepared, and move() then applies it.
 * Along the way the coefficients feed an estimate kept in tridiagonal.
 */
#include "linalg/sparse/conjugate_gradients.hpp"

#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "linalg/sparse/vector_steps.hpp"

namespace xel::sparse {

ConjugateGradients::ConjugateGradients(const Progress& progress, const State& state, Call& call)
    : SymmetricSolver(progress, state, call), r(rest), p(r + n), q(p + n), tridiagonal(q + n)
{
}

Request ConjugateGradients::begin()
{
    fill(n, 0.0, r);
    point = Point::first_product;
    return multiply(x);
}

Request ConjugateGradients::advance()
{
    switch (point) {
        case Point::first_product:
            subtract_from_b(v, r);
            start_afresh();
            return precondition_residual();

        case Point::preconditioning:
            point = Point::product;
            return multiply(v);

        case Point::product:
            return afresh ? start_directions() : choose_direction();

        case Point::test_product:
            subtract_from_b(v, v);
            if (const auto ending = test_true_residual()) return end(*ending, x, v);
            // move() will start afresh from r, so it must hold the true residual by then.
            if (restart) copy(n, v, r);
            return go_on(v);

        case Point::pause:
            break;
    }
    return move();
}

Request ConjugateGradients::precondition_residual()
{
    point = preconditioned ? Point::preconditioning : Point::product;
    return preconditioned ? precondition(r) : multiply(r);
}

// u is the preconditioned residual, and v its product.
Request ConjugateGradients::start_directions()
{
    copy(n, u, p);
    copy(n, v, q);
    rho = dot(n, r, p);
    pi = dot(n, p, q);
    stplhs = measure(n, r);
    // stplhs has to be set first, because find_trouble() reads it.
    trouble = find_trouble(rho, pi);
    if (trouble == Ending::converged) start_estimate(pi / rho, tridiagonal);
    return test_convergence();
}

Request ConjugateGradients::move()
{
    // A restart rebuilds the directions from r without moving x or counting an iteration.
    if (restart) {
        start_afresh();
        return precondition_residual();
    }
    ++itn;
    afresh = false;
    const double alpha = rho / pi;
    elementwise(n, p, q, x, r)([=](double p, double q, double& x, double& r) {
        x += alpha * p;
        r -= alpha * q;
    });
    return precondition_residual();
}

// u is the preconditioned residual, and v its product.
Request ConjugateGradients::choose_direction()
{
    const auto [next_rho, zeta] = multiply_both(n, u, r, v);
    stplhs = measure(n, r);
    xnorm = measure(n, x);
    // next_pi is p . A p for the new direction, found without another product. With rho = 4, pi =
    // 2, next_rho = 1 and zeta = 3, beta is 0.25 and next_pi is 3 - 0.125 = 2.875.
    const double beta = next_rho / rho, next_pi = zeta - beta * beta * pi;
    trouble = find_trouble(next_rho, next_pi);
    if (trouble == Ending::converged) {
        // The divisor equals sqrt(rho * next_rho) without forming that product. The old rho and pi
        // are needed here, so they are replaced only afterwards.
        update_estimate(zeta / next_rho, -(beta * pi) / (std::sqrt(rho / next_rho) * next_rho), tridiagonal);
        elementwise(n, u, v, p, q)([=](double z, double az, double& p, double& q) {
            p = z + beta * p;
            q = az + beta * q;
        });
        rho = next_rho;
        pi = next_pi;
    }
    return test_convergence();
}

// Tells what is wrong with r . M^-1 r and p . A p, if anything.
Ending ConjugateGradients::find_trouble(double rho, double pi) const
{
    // Ending::converged stands for no trouble here. A zero rho with a zero residual must be sorted
    // out first, or the preconditioner would be blamed for it.
    if (rho == 0.0 && stplhs == 0.0) return Ending::limit_of_accuracy;
    if (rho <= 0.0) return Ending::preconditioner_not_definite;
    if (pi == 0.0) return Ending::matrix_not_definite;
    return is_usable(rho) && is_usable(pi) ? Ending::converged : Ending::not_converged;
}

Request ConjugateGradients::test_convergence()
{
    if (!wants_true_residual()) return go_on(r);
    // Before the first move r is still b - A x as computed, so it needs no confirmation.
    if (itn == 0) return end(Ending::converged, x, r);
    point = Point::test_product;
    return multiply(x);
}

Request ConjugateGradients::go_on(const double residual[])
{
    // Trouble is reported only now, so that a true residual that passes its test can end the solve
    // first.
    if (trouble != Ending::converged) return end(trouble, x, residual);
    if (const auto reason = reason_to_end(passed)) return end(*reason, x, residual);
    if (!is_pause_due()) return move();
    point = Point::pause;
    return show(Request::pause, x, residual);
}

}  // namespace xel::sparse
