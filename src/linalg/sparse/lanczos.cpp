/*
 * Runs the iteration as a state machine: each method works up to the next product or
 * preconditioner solve, notes in point where to go on, and returns a request. The answer arrives
 * in v, and advance takes it to the method that waits for it. One step goes through begin_step,
 * make_step and end_step, after which test_convergence picks an iterate and go_on decides whether
 * to end, pause or continue. Meanwhile x holds the LQ iterate, while u and v receive the chosen
 * iterate and its residual only when these are needed.
 */
#include "linalg/sparse/lanczos.hpp"

#include <cmath>

#include "linalg/kernels/rotations.hpp"
#include "linalg/kernels/vectors.hpp"
#include "linalg/sparse/vector_steps.hpp"

namespace xel::sparse {

// The work space rest is cut into four vectors of n elements each; tridiagonal begins behind them,
// at rest + 4n.
Lanczos::Lanczos(const Progress& progress, const State& state, Call& call)
    : SymmetricSolver(progress, state, call), r1(rest), r2(r1 + n), w(r2 + n), next(w + n), tridiagonal(next + n)
{
}

Request Lanczos::begin()
{
    point = Point::first_product;
    return multiply(x);
}

Request Lanczos::advance()
{
    switch (point) {
        case Point::first_product:
            subtract_from_b(v, r1);
            return ask_for_solution(r1, Point::first_preconditioning);

        case Point::first_preconditioning:
            return start_process();

        case Point::start_product:
            return make_first_step();

        case Point::start_preconditioning:
            return end_first_step();

        case Point::step_product:
            return make_step();

        case Point::step_preconditioning:
            return end_step();

        case Point::test_product:
            subtract_from_b(v, v);
            if (test == Test::spectral) return end(Ending::converged, u, v);
            if (const auto ending = test_true_residual()) return end(*ending, u, v);
            // Without a direction left, the process can only start again, unless it has just done so.
            restart = restart || (exhausted && !afresh);
            if (restart) {
                // The next process starts from this iterate and its residual b - Au, so
                // start_process needs no further product and the drift of the recurrences is left
                // behind.
                copy(n, u, x);
                copy(n, v, r1);
            }
            return go_on(true);

        case Point::pause:
            break;
    }
    return restart ? ask_for_solution(r1, Point::first_preconditioning) : begin_step();
}

Request Lanczos::ask_for_solution(const double z[], Point answer)
{
    // This must be set first: without a preconditioner, advance is called at once and goes by it.
    point = answer;
    return preconditioned ? precondition(z) : advance();
}

// r1 is the residual of x.
Request Lanczos::start_process()
{
    const double* const y = solution(r1);
    start_afresh();
    sines = 1.0;
    zeta = right2 = lq_size = 0.0;
    stplhs = measure(n, r1);
    stprhs = test == Test::spectral ? tol * sigmax * xnorm : right_side(tol);
    // Set while itn is zero and kept by later restarts: a bnorm of 10 and a residual of 2 give 5.
    if (itn == 0) scale = bnorm > 0.0 && stplhs > 0.0 ? bnorm / stplhs : 1.0;

    const double square = dot(n, r1, y);
    if (const Ending trouble = find_length(square, r1, first_beta); trouble != Ending::converged)
        return end_without_residual(trouble, x);
    // x leaves no residual here, and going on would divide by zero.
    if (first_beta == 0.0) return end_without_residual(Ending::converged, x);
    right1 = last_beta = first_beta;
    copy_divided(n, y, first_beta, w);
    point = Point::start_product;
    return multiply(w);
}

// The length in the norm of the preconditioner, whose square is given; zero for no other vector than z = 0.
Ending Lanczos::find_length(double square, const double z[], double& length) const
{
    // This test comes first, since a NaN would fail both comparisons below and pass as a length.
    if (!std::isfinite(square)) return Ending::not_converged;
    if (square < 0.0 || (square == 0.0 && largest_magnitude(n, z) > 0.0)) return Ending::preconditioner_not_definite;
    length = std::sqrt(square);
    return Ending::converged;
}

// v is the product of w, the first vector of the process.
Request Lanczos::make_first_step()
{
    alpha = dot(n, v, w);
    const double overlap = subtract_and_multiply(n, alpha / first_beta, r1, v, w);
    const double rest_of_it = overlap / dot(n, w, w);
    elementwise(n, w, v, r2)([=](double w, double v, double& r2) { r2 = v - rest_of_it * w; });
    return ask_for_solution(r2, Point::start_preconditioning);
}

Request Lanczos::end_first_step()
{
    const double* const y = solution(r2);
    if (const Ending trouble = find_length(dot(n, r2, y), r2, beta); trouble != Ending::converged)
        return end_without_residual(trouble, x);
    exhausted = beta == 0.0;
    if (!exhausted) copy_divided(n, y, beta, next);
    gamma_bar = alpha;
    delta_bar = beta;
    start_estimate(alpha, tridiagonal);
    return test_convergence();
}

Request Lanczos::begin_step()
{
    ++itn;
    afresh = false;
    point = Point::step_product;
    return multiply(next);
}

// v is the product of the last vector.
Request Lanczos::make_step()
{
    // beta is not zero here, since an exhausted process either ends in go_on or starts again. r1
    // and r2 are kept undivided, with the lengths last_beta and beta, hence the quotients as
    // factors.
    alpha = subtract_and_multiply(n, beta / last_beta, r1, v, next);
    elementwise(n, v, r1, r2)([factor = alpha / beta](double v, double& r1, double& r2) {
        r1 = r2;
        r2 = v - factor * r2;
    });
    return ask_for_solution(r2, Point::step_preconditioning);
}

Request Lanczos::end_step()
{
    const double* const y = solution(r2);
    double gamma = gamma_bar;
    const auto [c, s] = turn_onto(gamma, beta);
    // The order matters: right1 needs the old right2, beta and delta_bar. With gamma_bar 3, beta
    // 4, delta_bar 4, alpha 2, right1 10 and right2 0, the rotation has c = 0.6 and s = 0.8, and
    // gamma becomes 5. Then gamma_bar is 3.2 - 1.2 = 2, zeta 2, right1 -(2.4 + 1.6) * 2 = -8 and
    // right2 -1.6.
    gamma_bar = s * delta_bar - c * alpha;
    zeta = right1 / gamma;
    right1 = right2 * beta - (c * delta_bar + s * alpha) * zeta;
    right2 = -s * zeta;
    sines *= s;
    last_beta = beta;
    if (const Ending trouble = find_length(dot(n, r2, y), r2, beta); trouble != Ending::converged)
        return end_without_residual(trouble, x);
    exhausted = beta == 0.0;
    delta_bar = -c * beta;

    // Avoids a division by zero; an exhausted process takes no further step with next.
    const double length = exhausted ? 1.0 : beta;
    elementwise(n, y, next, w, x)([=, c = c, s = s, zeta = zeta](double y, double& next, double& w, double& x) {
        x += zeta * (c * w + s * next);
        w = s * w - c * next;
        next = y / length;
    });
    update_estimate(alpha, last_beta, tridiagonal);
    return test_convergence();
}

// Chooses the iterate with the smaller residual for its size, as the factorisation tells them.
Request Lanczos::test_convergence()
{
    // Where the last element of the triangle is zero, there is but one iterate.
    const bool has_cg = gamma_bar != 0.0;
    zeta_bar = has_cg ? right1 / gamma_bar : 0.0;
    lq_size = std::hypot(lq_size, zeta);
    const double cg_bound = first_beta + sigmax * std::hypot(lq_size, zeta_bar);
    const double lq_bound = first_beta + sigmax * lq_size;
    // Without has_cg this divides by zero, but takes_cg is then false and the value goes unused.
    const double cg_residual = first_beta * beta * std::fabs(sines / gamma_bar);
    const double lq_residual = std::hypot(right1, right2 * beta);
    takes_cg = has_cg && cg_residual / cg_bound <= lq_residual / lq_bound;

    if (test == Test::spectral) {
        stplhs = takes_cg ? cg_residual : lq_residual;
        stprhs = scale * attainable_tolerance() * (takes_cg ? cg_bound : lq_bound);
        passed = is_met(stprhs);
        if (!passed) return go_on(false);
        form_iterate();
    } else {
        form_iterate();
        form_residual();
        xnorm = measure(n, u);
        stplhs = measure(n, v);
        if (!wants_true_residual()) return go_on(true);
    }
    point = Point::test_product;
    return multiply(u);
}

// shown: u and v are the iterate and its residual.
Request Lanczos::go_on(bool shown)
{
    auto reason = reason_to_end(passed);
    // An exhausted process cannot take another step, so it ends here unless a restart is due.
    if (!reason && exhausted && !restart) reason = passed ? Ending::limit_of_accuracy : Ending::not_converged;
    if ((reason || is_pause_due()) && !shown) {
        form_iterate();
        form_residual();
    }
    if (reason) return end(*reason, u, v);
    point = Point::pause;
    // Where no pause is due, advance goes on at once from the same point at which a caller resumes
    // after one.
    return is_pause_due() ? Request::pause : advance();
}

// The iterate of conjugate gradients lies zeta_bar times w beyond x, which itself stays unchanged
// for the next step.
void Lanczos::form_iterate()
{
    if (!takes_cg) return copy(n, x, u);
    elementwise(n, x, w, u)([factor = zeta_bar](double x, double w, double& u) { u = x + factor * w; });
}

void Lanczos::form_residual()
{
    // right2 is kept without the factor beta, the length of r2, so it applies to r2 directly,
    // while right1 is divided by last_beta, the length of r1. Before the first full step this
    // gives 1 * r1 + 0 * r2, the residual at the start.
    const double factor1 = takes_cg ? 0.0 : right1 / last_beta;
    const double factor2 = takes_cg ? -first_beta * sines / gamma_bar : right2;
    elementwise(n, r1, r2, v)([=](double r1, double r2, double& v) { v = factor1 * r1 + factor2 * r2; });
}

}  // namespace xel::sparse
