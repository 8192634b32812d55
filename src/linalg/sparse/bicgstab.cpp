/*
 * Solves a system by handing control back with a Request whenever it needs a product or a
 * preconditioning; advance() then resumes at the stored point, with the result in v. A cycle runs
 * begin_step, step_along_direction and end_step up to m times, and close_cycle minimises the
 * residual over what they found and tests it. Since r(0) is kept by recurrence, a test passed
 * after any step leads to a computation of b - A x.
 */
#include "linalg/sparse/bicgstab.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "linalg/kernels/vectors.hpp"
#include "linalg/sparse/vector_steps.hpp"

namespace xel::sparse {

// The state holds no pointers, so the workspace is divided here again. The order and lengths must
// depend only on what stays fixed during a solve, or the vectors would lose their contents.
Bicgstab::Bicgstab(const Progress& progress, const State& state, Call& call)
    : Solver(progress, call), BicgstabState(state), waits(preconditioned && m > 1)
{
    // Only some solves have a correction and a total of them.
    double* next = rest;
    // A vector that isn't wanted takes no room and becomes null, which begin() checks before
    // filling it.
    const auto take = [&](bool wanted, std::ptrdiff_t length) {
        return wanted ? std::exchange(next, next + length) : nullptr;
    };
    const bool spectral = test == Test::spectral;
    shadow = take(true, n);
    correction = take(waits || spectral, n);
    total = take(spectral && m > 1, n);
    directions = take(true, std::ptrdiff_t{n} * (m + 1));
    residuals = take(true, std::ptrdiff_t{n} * m);
    tau = take(true, std::ptrdiff_t{m} * m);
    projections = take(true, m);
    squares = take(true, m);
}

Request Bicgstab::begin()
{
    if (correction != nullptr) fill(n, 0.0, correction);
    if (total != nullptr) fill(n, 0.0, total);
    // The first full cycle ends at itn = m, so x is brought up to date then, and later at the
    // intervals of update_period().
    next_update = m;
    drift.has_guess = xnorm != 0.0;
    if (drift.has_guess) {
        point = Point::first_product;
        return multiply(x);
    }
    // With x zero, b is the residual already, which saves a product.
    copy(n, b, r(0));
    return begin_step();
}

Request Bicgstab::advance()
{
    switch (point) {
        case Point::first_product:
            subtract_from_b(v, r(0));
            return test_convergence();

        case Point::direction_preconditioning:
            point = Point::direction_product;
            return multiply(v);

        case Point::direction_product:
            return step_along_direction();

        case Point::residual_preconditioning:
            point = Point::residual_product;
            return multiply(v);

        case Point::residual_product:
            return end_step();

        // Once x has taken the preconditioned correction, it must be zeroed, or the next update
        // would add it again.
        case Point::correction:
            elementwise(n, v, correction, x)([](double z, double& e, double& x) {
                x += z;
                e = 0.0;
            });
            return test_iterate();

        case Point::test_product:
            subtract_from_b(v, v);
            return test_true_residual();

        case Point::pause:
            break;
    }
    return begin_step();
}

Request Bicgstab::apply_operator(const double z[], Point preconditioning, Point product)
{
    point = preconditioned ? preconditioning : product;
    return preconditioned ? precondition(z) : multiply(z);
}

Request Bicgstab::begin_step()
{
    const bool afresh = restart || itn == 0;
    const double root = std::sqrt(precision), order = std::sqrt(double(n));
    const double size = two_norm(n, r(steps));
    if (afresh) {
        copy(n, r(0), shadow);
        // Bounds the cosine between shadow and residual from below: with precision 1e-16 and n =
        // 10000, it is 1e-8 * 100 = 1e-6.
        least_rho = root * std::min(order, 100.0) * size;
    }
    if (steps == 0) cycle_residual = size;
    const double product = dot(n, shadow, r(steps));
    // In a fresh start beta isn't used for the directions; 1.0 just passes the test below.
    const double beta = afresh ? 1.0 : alpha * product / rho;

    // A step from here would lose more to rounding errors than it gains.
    const double negligible = std::min(root, order * precision);
    if (std::fabs(product) < size * least_rho || size < negligible * cycle_residual || std::fabs(beta) < negligible)
        return close_cycle();
    // The cycle has found the solution before its last step, as for small systems and with nearly exact factors. What
    // is left are rounding errors, which further steps would blow up. So x is wanted now.
    if (steps > 0 && two_norm(n, r(0)) < root * cycle_residual) {
        // Makes the update due in test_convergence(), even if it was planned for a later step.
        next_update = itn;
        return close_cycle();
    }

    ++itn;
    rho = product;
    // The same recurrence for every i keeps direction(i + 1) the operator's product with
    // direction(i).
    if (afresh) copy(n, r(0), direction(0));
    else
        for (Integer i = 0; i <= steps; ++i)
            elementwise(n, r(i), direction(i))([=](double r, double& d) { d = r - beta * d; });
    restart = false;
    return apply_operator(direction(steps), Point::direction_preconditioning, Point::direction_product);
}

// v is the operator's product with the last direction, whose preconditioned form is still in u.
Request Bicgstab::step_along_direction()
{
    const double gamma = dot(n, shadow, v);
    if (!is_usable(gamma)) return end(Ending::breakdown, x, r(0));
    alpha = rho / gamma;
    copy(n, v, direction(steps + 1));
    // With m == 1, x moves at once by the preconditioned direction, before the next request
    // replaces u.
    if (m == 1) axpy(n, alpha, u, x);
    for (Integer i = 0; i <= steps; ++i) axpy(n, -alpha, direction(i + 1), r(i));
    return apply_operator(r(steps), Point::residual_preconditioning, Point::residual_product);
}

// v is its product with the last residual.
Request Bicgstab::end_step()
{
    if (double* const iterate = moved()) axpy(n, alpha, direction(0), iterate);
    ++steps;
    // r(m) is v itself, so the last residual needs no copy.
    if (steps == m) return close_cycle();
    copy(n, v, r(steps));
    // When iterations run out or a stop is asked for, the cycle closes early, so that the steps
    // done still reach x.
    return itn < maxitn && !call.stop ? begin_step() : close_cycle();
}

// The order of the conditions for a restart matters: projections[used - 1] is read only when used
// equals steps and is at least 1. The product with the last projection also prepares rho for the
// next beta.
Request Bicgstab::close_cycle()
{
    const Integer used = orthogonalise_residuals();
    if (used > 0) minimise_residual(used);
    // The next step divides by rho.
    restart = used < steps || steps == 0 || !is_usable(rho *= -projections[used - 1]);
    steps = 0;
    ++tests;
    return test_convergence();
}

// Returns how many residuals of the cycle are independent, and so of use.
Integer Bicgstab::orthogonalise_residuals()
{
    // Gram-Schmidt in place: r(k) loses its components along the earlier residuals one by one, and
    // tau keeps them for minimise_residual().
    for (Integer k = 1; k <= steps; ++k) {
        double* const column = tau + std::ptrdiff_t{k - 1} * m;
        for (Integer i = 1; i < k; ++i) {
            column[i - 1] = dot(n, r(i), r(k)) / squares[i - 1];
            axpy(n, -column[i - 1], r(i), r(k));
        }
        squares[k - 1] = dot(n, r(k), r(k));
        // Written as a negation so that a NaN ends the loop too, before anything is divided by it.
        if (!(squares[k - 1] > 0.0)) return k - 1;
        projections[k - 1] = dot(n, r(0), r(k)) / squares[k - 1];
    }
    return steps;
}

void Bicgstab::minimise_residual(Integer used)
{
    // The projections belong to the orthogonal residuals; these factors to the original ones.
    double* const factors = squares;
    // Back substitution through tau. With used = 2, factors[1] = projections[1] and factors[0] =
    // projections[0] - tau[m] * factors[1]. The squares aren't needed any more, so their room is
    // reused.
    for (Integer k = used; k >= 1; --k) {
        factors[k - 1] = projections[k - 1];
        for (Integer i = k + 1; i <= used; ++i)
            factors[k - 1] -= tau[std::ptrdiff_t{i - 1} * m + k - 1] * factors[i - 1];
    }
    if (m == 1) axpy(n, factors[0], u, x);
    // This must come before the loop that changes r(0), as the iterate moves along the old one.
    if (double* const iterate = moved()) {
        axpy(n, factors[0], r(0), iterate);
        // r(k) is orthogonalised by now, so its factor also gathers the shares that later original
        // residuals had along it.
        for (Integer k = 1; k < used; ++k) {
            double factor = factors[k];
            for (Integer i = k + 1; i < used; ++i) factor += tau[std::ptrdiff_t{i - 1} * m + k - 1] * factors[i];
            axpy(n, factor, r(k), iterate);
        }
    }
    for (Integer k = 1; k <= used; ++k) {
        axpy(n, -factors[k - 1], direction(k), direction(0));
        axpy(n, -projections[k - 1], r(k), r(0));
    }
}

// While corrections wait, x and xnorm are those of the last update, so a pass here is provisional:
// it only causes the update, after which test_iterate() decides with the new norm.
Request Bicgstab::test_convergence()
{
    if (test == Test::spectral) return test_spectrally();
    stplhs = measure(n, r(0));
    drift.largest_residual = std::max(drift.largest_residual, stplhs);
    if (!waits || itn == 0) return test_iterate();

    stprhs = right_side(tol);
    const bool is_due = itn >= next_update || itn >= maxitn || call.stop || monit > 0;
    if (!is_due && !restart && !is_met(stprhs) && !drift.has_shrunk(stplhs)) return go_on(r(0));
    // The period is the smallest multiple of m that is at least 20: for m = 3 it is 3 * (22 / 3) =
    // 21.
    next_update = itn + update_period();
    point = Point::correction;
    return precondition(correction);
}

// x is up to date.
Request Bicgstab::test_iterate()
{
    if (test == Test::spectral) return passed ? multiply_for_test() : go_on(r(0));
    if (itn > 0) xnorm = measure(n, x);
    stprhs = right_side(tol);
    passed = is_met(stprhs);
    // Before the first step r(0) is the true residual, so no product is needed to confirm it.
    if (passed && itn == 0) return end(Ending::converged, x, r(0));
    drift.see(xnorm, stprhs);
    restart = restart || drift.is_suspected(xnorm, stplhs);
    return passed || restart || call.stop || itn >= maxitn ? multiply_for_test() : go_on(r(0));
}

Request Bicgstab::test_spectrally()
{
    stplhs = two_norm(n, r(0));
    // With m == 1 the correction is never cleared and is itself the total. Otherwise each cycle's
    // share is added to total before x takes it.
    if (m == 1) {
        stprhs = tol * sigmax * two_norm(n, correction);
    } else {
        elementwise(n, correction, total)([](double e, double& w) { w += e; });
        stprhs = tol * sigmax * two_norm(n, total);
    }
    passed = is_met(stprhs);
    if (m == 1) return test_iterate();
    // Without preconditioning the correction goes to v unchanged, and advance() is called directly
    // as if a request had been answered.
    if (!waits) copy(n, correction, v);
    point = Point::correction;
    return waits ? precondition(correction) : advance();
}

Request Bicgstab::multiply_for_test()
{
    point = Point::test_product;
    return multiply(x);
}

// v is the residual of x.
Request Bicgstab::test_true_residual()
{
    if (test == Test::spectral) return end(Ending::converged, x, v);
    stplhs = measure(n, v);
    if (is_met(stprhs)) return end(Ending::converged, x, v);
    // The first two refutations each cause a restart. After those, one more is let pass and the
    // next ends the solve, unless a restart has set the count back.
    if (passed) {
        ++refuted;
        if (restarts < 2) {
            ++restarts;
            restart = true;
        } else if (refuted > 1) {
            return end(Ending::limit_of_accuracy, x, v);
        }
    }
    // The true residual replaces the drifted one, and begin_step() makes it the new shadow.
    if (restart && !call.stop) {
        copy(n, v, r(0));
        drift.start(xnorm, stplhs, stprhs);
        passed = false;
        refuted = 0;
    }
    return go_on(v);
}

Request Bicgstab::go_on(const double residual[])
{
    if (const auto reason = reason_to_end(passed)) return end(*reason, x, residual);
    // Pauses count closed cycles, not steps: with m = 4 and monit = 2, full cycles pause every 8
    // steps.
    if (itn == 0 || monit <= 0 || tests % monit != 0) return begin_step();
    point = Point::pause;
    return show(Request::pause, x, residual);
}

}  // namespace xel::sparse
