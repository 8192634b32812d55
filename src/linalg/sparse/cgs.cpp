/*
 * Solves a system with short recurrences, returning a Request for each product or preconditioning
 * and resuming in advance() at the stored point, with the result in v. An iteration goes through
 * choose_direction, move and test_convergence, and needs two products, with p and with w. The
 * residual r stays unpreconditioned, while shadow, p, q and w belong to the preconditioned system.
 * A passed test after an iteration leads to a computation of b - A x.
 */
#include "linalg/sparse/cgs.hpp"

#include "linalg/kernels/vectors.hpp"
#include "linalg/sparse/vector_steps.hpp"

namespace xel::sparse {

// Five vectors of length n lie one after another in the workspace. Their contents must last from
// call to call, so this layout must stay the same during a solve.
Cgs::Cgs(const Progress& progress, const State& state, Call& call)
    : Solver(progress, call), CgsState(state), r(rest), shadow(r + n), p(shadow + n), q(p + n), w(q + n)
{
}

Request Cgs::begin()
{
    // The first iteration has no earlier rho or directions, so it takes the branch that sets them.
    restart = true;
    drift.has_guess = xnorm != 0.0;
    if (drift.has_guess) {
        point = Point::first_product;
        return multiply(x);
    }
    copy(n, b, r);
    return take_first_residual();
}

Request Cgs::advance()
{
    switch (point) {
        case Point::first_product:
            subtract_from_b(v, r);
            return take_first_residual();

        case Point::first_preconditioning:
            copy(n, v, w);
            return drift.has_guess ? test_convergence() : begin_iteration();

        case Point::start_preconditioning:
            copy(n, v, w);
            return choose_direction();

        case Point::direction_product:
            // The recurrences need the preconditioned product of p, so a second request follows
            // before move().
            if (!preconditioned) return move();
            point = Point::direction_preconditioning;
            return precondition(v);

        case Point::direction_preconditioning:
            return move();

        case Point::sum_product:
            axpy(n, -alpha, v, r);
            // For the residual test, preconditioning r is left to begin_iteration(), which saves
            // it if the solve ends here.
            if (!preconditioned || test == Test::residual) return test_convergence();
            point = Point::sum_preconditioning;
            return precondition(r);

        case Point::sum_preconditioning:
            copy(n, v, w);
            return test_convergence();

        case Point::test_product:
            subtract_from_b(v, v);
            return test_true_residual();

        case Point::pause:
            break;
    }
    return begin_iteration();
}

Request Cgs::take_first_residual()
{
    // The spectral test looks at the preconditioned residual, which the next iteration then starts from.
    if (preconditioned && test == Test::spectral) {
        point = Point::first_preconditioning;
        return precondition(r);
    }
    return drift.has_guess ? test_convergence() : begin_iteration();
}

Request Cgs::begin_iteration()
{
    ++itn;
    if (preconditioned && test == Test::residual) {
        point = Point::start_preconditioning;
        return precondition(r);
    }
    if (!preconditioned) copy(n, r, w);
    return choose_direction();
}

Request Cgs::choose_direction()
{
    // q isn't set here, because move() writes it before anything reads it.
    if (restart) {
        restart = false;
        copy(n, w, shadow);
        copy(n, w, p);
        rho = dot(n, shadow, w);
    } else {
        const double before = rho;
        rho = dot(n, shadow, w);
        const double beta = rho / before;
        // The order matters, as each line uses what the one before has left. With beta = 0.5 and
        // w, q, p = 1, 2, 3, they become 2, 3.5 and 3.75.
        elementwise(n, w, q, p)([=](double& w, double& q, double& p) {
            w += beta * q;
            q += beta * p;
            p = w + beta * q;
        });
    }
    // rho is the divisor of the next beta, and zero here would also make alpha zero.
    if (!is_usable(rho)) return end_without_residual(Ending::breakdown, x);
    point = Point::direction_product;
    return multiply(p);
}

// v is the preconditioned product of p.
Request Cgs::move()
{
    const double sigma = dot(n, shadow, v);
    if (!is_usable(sigma)) return end_without_residual(Ending::breakdown, x);
    alpha = rho / sigma;
    // w turns into the sum of the old w and the new q. x moves along it by alpha, and its product
    // later takes the same multiple off r, which is why alpha is in the state.
    elementwise(n, v, w, q, x)([alpha = alpha](double v, double& w, double& q, double& x) {
        q = w - alpha * v;
        w += q;
        x += alpha * w;
    });
    point = Point::sum_product;
    return multiply(w);
}

Request Cgs::test_convergence()
{
    if (itn > 0) xnorm = measure(n, x);
    stplhs = preconditioned && test == Test::spectral ? two_norm(n, w) : measure(n, r);
    stprhs = test == Test::spectral ? tol * sigmax * xnorm : right_side(tol);
    passed = is_met(stprhs);
    // Only a solve with a guess gets here before the first iteration. Its r is the true residual,
    // so a pass needs no further product.
    if (itn == 0) {
        if (passed) return end(Ending::converged, x, r);
        drift.start(xnorm, stplhs, stprhs);
        return go_on(r);
    }
    if (test == Test::residual) {
        drift.see(xnorm, stprhs);
        restart = drift.is_suspected(xnorm, stplhs);
    }
    // The true residual costs a product, so it is computed only on a pass, a suspected drift, a
    // stop or the last iteration.
    if (!passed && !restart && !call.stop && itn < maxitn) return go_on(r);
    point = Point::test_product;
    return multiply(x);
}

// v is the residual of x.
Request Cgs::test_true_residual()
{
    if (test == Test::spectral) return passed ? end(Ending::converged, x, v) : go_on(v);
    stplhs = measure(n, v);
    stprhs = right_side(attainable_tolerance());
    if (is_met(stprhs)) return end(Ending::converged, x, v);
    // refuted grows only after a pass, so the second refutation since the last start ends the
    // solve.
    if (passed && ++refuted > 1) return end(Ending::limit_of_accuracy, x, v);
    // With tol = 8 * precision, the largest x must exceed 16 times the present norm for a restart.
    if (passed && drift.largest_x > 2.0 * xnorm * std::max(1.0, tol / precision)) {
        restart = true;
        passed = false;
        refuted = 0;
    }
    if (restart) {
        // Replacing r is enough: restarts occur only with the residual test, where
        // begin_iteration() derives w from r again.
        copy(n, v, r);
        drift.start(xnorm, stplhs, stprhs);
    }
    return go_on(v);
}

Request Cgs::go_on(const double residual[])
{
    if (const auto reason = reason_to_end(passed)) return end(*reason, x, residual);
    if (itn == 0 || monit <= 0 || itn % monit != 0) return begin_iteration();
    point = Point::pause;
    return show(Request::pause, x, residual);
}

}  // namespace xel::sparse
