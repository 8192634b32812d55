/*
 * Finds out now and then whether stiffness is what makes the steps fail, and prices the rest of
 * the range if it is. cost_if_stiff counts steps and failures, builds the weights and lends
 * look_for_stiffness the first three stages and the error vector, whose contents may be lost.
 * There a power iteration, in which differences of f replace the Jacobian, feeds has_single_root
 * and fit_quadratic until an eigenvalue settles, and judge compares it with the region of
 * stability. Norms are weighted, and they travel as squares.
 */
#include "ode/rk_stiffness.hpp"

#include <utility>

namespace xel::ode {
namespace {

constexpr double settled = 0.001;  // relative change of an eigenvalue: three digits tell enough
constexpr double at_border = 0.9;  // of the region of stability, and of the size of the dominant eigenvalue
constexpr Integer steps_between_looks = 40, first_look = 10, many_failures = 10;

constexpr StiffnessVerdict unsure{false, false}, not_stiff{true, false};

// The eigenvalues are already multiplied by the step, so they compare directly with the constants
// of the method. The second one counts as growing only if it is nearly as large as the first: with
// sizes 10 and 9.5 it does, with 10 and 5 it doesn't. For a single eigenvalue the caller passes
// zero as the second, which never counts as growing.
StiffnessVerdict judge(const EigenvaluePair& z, double size, const Xel_RK_Constants& constants)
{
    const bool grows = z.first.re > 0.0 || (z.second.size() >= at_border * size && z.second.re > 0.0);
    if (grows) return not_stiff;
    const bool is_outside_sector = std::fabs(z.first.im) > constants.stab_tan * std::fabs(z.first.re);
    if (is_outside_sector) return unsure;
    return {true, size >= at_border * constants.stab_radius};
}

bool is_typical(double h, double h_avg)
{
    // With h_avg = 0.1 steps from 0.02 to 0.5 are typical, in either direction.
    const double ratio = std::fabs(h / h_avg);
    return !(ratio > 5.0 || ratio < 0.2);
}

bool rest_is_cheap(const StiffnessQuestion& q, double step_cost)
{
    return step_cost * std::fabs((q.tend - q.t) / q.h_avg) <= q.budget;
}

// z^2 + alpha z + beta, where c + alpha b + beta a is as small as it can be for three successive vectors a, b, c.
struct Quadratic {
    double alpha, beta;
};
Quadratic fit_quadratic(double aa, double bb, double ab, double ac, double bc)
{
    // These are the normal equations of the least squares problem, solved by Cramer's rule. For a
    // = (1, 0), b = (0, 1), c = (-1, 0) the determinant is 1, alpha 0 and beta 1, so the roots are
    // i and -i: a rotation by a right angle.
    const double determinant = aa * bb - ab * ab;
    return {(ab * ac - aa * bc) / determinant, (ab * bc - bb * ac) / determinant};
}

// Whether one of the former eigenvalues is the dominant one now.
bool has_settled(const EigenvaluePair& before, const EigenvaluePair& now)
{
    const auto distance = [&](const Eigenvalue& r) { return std::hypot(now.first.re - r.re, now.first.im - r.im); };
    return std::min(distance(before.first), distance(before.second)) <= settled * now.first.size();
}

}  // namespace

double weighted_dot(std::ptrdiff_t n, const double u[], const double v[], const double weights[])
{
    double sum = 0.0;
    for (std::ptrdiff_t k = 0; k < n; ++k) sum += (u[k] / weights[k]) * (v[k] / weights[k]);
    return sum;
}

double multiply_by_jacobian(System& f, Integer neq, Integer& evaluations, const StiffnessQuestion& q, double scale,
                            const double v[], double v_squared, double image[])
{
    const std::ptrdiff_t n = neq;
    // Dividing by the length of v gives the displacement of y the norm scale, however long v is.
    // The factor h_avg / step below takes that out again.
    const double step = scale / std::sqrt(v_squared);
    for (std::ptrdiff_t k = 0; k < n; ++k) q.scratch[k] = q.y[k] + step * v[k];
    f(neq, q.t, q.scratch, image);
    count(evaluations);
    for (std::ptrdiff_t k = 0; k < n; ++k) image[k] = q.h_avg / step * (image[k] - q.yp[k]);
    return weighted_dot(n, image, image, q.weights);
}

EigenvaluePair quadratic_roots(double alpha, double beta)
{
    const double half = 0.5 * alpha, discriminant = half * half - beta;
    if (discriminant == 0.0) return {{-half, 0.0}, {-half, 0.0}};
    const double root = std::sqrt(std::fabs(discriminant));
    if (discriminant < 0.0) return {{-half, root}, {-half, -root}};
    // Adding numbers of the same sign avoids cancellation, and the product of the roots gives the
    // other one. For alpha = 5, beta = 4 half is 2.5 and root 1.5, so larger is -4 and the other 4
    // / -4 = -1. As root is positive here, larger can't be zero.
    const double larger = half > 0.0 ? -half - root : -half + root;
    return {{larger, 0.0}, {beta / larger, 0.0}};
}

bool has_single_root(double newer_squared, double product, double older_squared, double& quotient)
{
    // The determinant divided by older_squared is newer_squared times the squared sine of the
    // angle between the vectors, hence the square of settled. For (1, 0) and (-3, 0.002) it is
    // 4e-6, below the limit of 9e-6, and r is -3; a former quotient of -3.002 is near enough.
    const double r = product / older_squared, determinant = older_squared * newer_squared - product * product;
    const bool parallel =
        determinant == 0.0 || std::fabs(determinant / older_squared) <= newer_squared * settled * settled;
    const bool found = parallel && std::fabs(r - quotient) <= settled * std::fabs(r);
    // Stored even if the test fails, as the next test needs it for comparison.
    quotient = r;
    return found;
}

StiffnessVerdict look_for_stiffness(System& f, Xel_RK_State& s, const StiffnessQuestion& q)
{
    if (!is_typical(q.h, q.h_avg) || rest_is_cheap(q, s.constants.step_cost)) return not_stiff;

    const std::ptrdiff_t n = s.problem.neq;
    double* const u0 = q.start;
    double *const u1 = q.images[0], *const u2 = q.images[1], *const u3 = q.images[2];
    const auto product = [&](const double u[], const double v[]) { return weighted_dot(n, u, v, q.weights); };

    double uu0 = product(u0, u0);
    const double y_squared = product(q.y, q.y);
    // The displacement has to be small beside y, but large enough for the difference to survive
    // rounding. Where y is zero the start vector sets the scale.
    const double scale = std::sqrt(y_squared != 0.0 ? y_squared : uu0) * s.machine.sqrt_eps;
    if (scale == 0.0) return unsure;
    if (uu0 == 0.0) {
        std::fill_n(u0, n, 1.0);
        uu0 = product(u0, u0);
    }
    const auto normalise = [&](const double u[], double squared) {
        const double length = std::sqrt(squared);
        for (std::ptrdiff_t k = 0; k < n; ++k) u0[k] = u[k] / length;
        uu0 = 1.0;
    };
    normalise(u0, uu0);

    const auto multiply = [&](const double v[], double v_squared, double image[]) {
        return multiply_by_jacobian(f, s.problem.neq, s.progress.n_evals, q, scale, v, v_squared, image);
    };
    double quotient = 0.0;
    const auto judge_single = [&] { return judge({{quotient, 0.0}, {0.0, 0.0}}, std::fabs(quotient), s.constants); };
    for (Integer iteration = 1;; ++iteration) {
        const double uu1 = multiply(u0, uu0, u1);
        // Negated so that a NaN from f ends the analysis too.
        const bool explodes = !(std::sqrt(uu1) <= 1e10 * std::sqrt(uu0));
        if (explodes) return unsure;
        const double g01 = product(u0, u1);
        // There is no former quotient to compare with yet, so the first round only sets one.
        if (iteration == 1) {
            quotient = g01 / uu0;
            const bool hardly_depends_on_y = std::fabs(quotient) < s.machine.cbrt_eps;
            if (hardly_depends_on_y) return not_stiff;
        } else if (has_single_root(uu1, g01, uu0, quotient)) {
            return judge_single();
        }

        const double uu2 = multiply(u1, uu1, u2);
        const double g02 = product(u0, u2), g12 = product(u1, u2);
        if (has_single_root(uu2, g12, uu1, quotient)) return judge_single();
        // This fit uses u0 to u2 and the next one u1 to u3. Their roots are one multiplication
        // apart, which is what has_settled compares.
        const Quadratic before = fit_quadratic(uu0, uu1, g01, g02, g12);

        const double uu3 = multiply(u2, uu2, u3);
        const double g13 = product(u1, u3), g23 = product(u2, u3);
        if (has_single_root(uu3, g23, uu2, quotient)) return judge_single();
        const auto [alpha, beta] = fit_quadratic(uu1, uu2, g12, g13, g23);
        // The squared norm of u3 + alpha u2 + beta u1, multiplied out into products that are known
        // already. Rounding can make it slightly negative, hence the absolute value.
        const double residual = std::fabs(uu3 + alpha * alpha * uu2 + beta * beta * uu1 + 2.0 * alpha * g23 +
                                          2.0 * beta * g13 + 2.0 * alpha * beta * g12);
        const bool is_combination = residual <= uu3 * settled * settled;
        if (is_combination) {
            const EigenvaluePair now = quadratic_roots(alpha, beta);
            if (has_settled(quadratic_roots(before.alpha, before.beta), now))
                return judge(now, now.first.size(), s.constants);
        }
        if (iteration >= s.constants.max_power_iter) return unsure;
        // The last image becomes the next start, at length 1, so that the vectors neither overflow
        // nor vanish over many rounds.
        normalise(u3, uu3);
    }
}

double cost_if_stiff(System& f, Xel_RK_State& s, double h_avg, Integer& recent_failures, Integer budget,
                     const RkVectors& at)
{
    // True at 10, 50, 90 successful steps and so on.
    if ((s.progress.n_ok - first_look) % steps_between_looks != 0) return 0.0;
    // The count goes back to zero at each look, even if it is too low to go on; the failures must
    // gather within one interval.
    if (std::exchange(recent_failures, 0) < many_failures) return 0.0;

    const std::ptrdiff_t n = s.problem.neq;
    for (std::ptrdiff_t k = 0; k < n; ++k)
        at.weights[k] = std::max(0.5 * (std::fabs(at.y[k]) + std::fabs(at.y_old[k])), at.thres[k]);
    const StiffnessVerdict verdict = look_for_stiffness(f, s,
                                                        {s.progress.t,
                                                         s.progress.h,
                                                         h_avg,
                                                         s.problem.tend,
                                                         budget,
                                                         at.y,
                                                         at.weights,
                                                         at.yp,
                                                         at.error,
                                                         {at.stages, at.stages + n, at.stages + 2 * n},
                                                         at.scratch});
    if (!verdict.sure || !verdict.stiff) return 0.0;
    // Includes the evaluations that the look itself has just made. With 6 evaluations a step, 5000
    // steps to go and 10000 spent, the result is 3.
    const double spent = static_cast<double>(s.progress.n_evals_saved) + s.progress.n_evals;
    return s.constants.step_cost * std::fabs((s.problem.tend - s.progress.t) / h_avg) / spent;
}

}  // namespace xel::ode
