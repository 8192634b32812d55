// g03fcc: points whose distances come in a given order.
#include <algorithm>
#include <cmath>
#include <limits>

#include "optim/options/solvers.hpp"
#include "optim/small/callers_derivatives.hpp"
#include "optim/small/conclusion.hpp"
#include "optim/small/conjugate_gradients.hpp"
#include "optim/small/gradient_check.hpp"
#include "stats/basic/units.hpp"
#include "stats/multivariate/ordinal_scaling.hpp"
#include "stats/multivariate/packed_distances.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// The points about their centroid, in a unit that makes their length about 1: what is too small or too far for the
// solver then doesn't depend on the caller's units. A power of 2 changes no digits.
class PointsForSolver {
public:
    PointsForSolver(Integer n, Integer dimensions, const xel::MatrixView<double>& points, double x[], double centroid[])
        : n_(n), dimensions_(dimensions), points_(points), x_(x), centroid_(centroid)
    {
        double largest = 0.0;
        for (std::ptrdiff_t l = 0; l < dimensions; ++l) {
            centroid[l] = 0.0;
            // Dividing before adding keeps the sum from overflowing when the coordinates are huge.
            for (std::ptrdiff_t i = 0; i < n; ++i) centroid[l] += points(i, l) / n;
            for (std::ptrdiff_t i = 0; i < n; ++i) {
                // The solver's vector holds one dimension after another, while the caller's points
                // are read by point and dimension.
                x[l * n + i] = points(i, l) - centroid[l];
                largest = std::max(largest, std::fabs(x[l * n + i]));
            }
        }
        // No coordinate exceeds largest, so the length of the whole vector is at most largest
        // times the root of the number of coordinates.
        unit = power_of_two_below(largest * std::sqrt(static_cast<double>(n) * dimensions));
        for (std::ptrdiff_t i = 0; i < static_cast<std::ptrdiff_t>(n) * dimensions; ++i) x[i] /= unit;
    }
    // Undoes the shift and the scaling for both the caller's points and the solver's vector. The
    // vector changes in place, so this may run only once.
    void restore() const
    {
        for (std::ptrdiff_t l = 0; l < dimensions_; ++l)
            for (std::ptrdiff_t i = 0; i < n_; ++i) {
                double& x = x_[l * n_ + i];
                points_(i, l) = x = centroid_[l] + unit * x;
            }
    }

    double unit = 1.0;

private:
    const std::ptrdiff_t n_, dimensions_;
    const xel::MatrixView<double> points_;
    double *const x_, *const centroid_;
};

// The problem as the arrays of g03fcz_ hold it.
OrdinalScaling scaling_of(const Integer idata[], double fit[])
{
    // idata starts with the number of points, the dimensions, the number of missing distances and
    // a flag for squares; the ranks follow. fit is four stretches of one value for each pair: 4
    // points have 6 pairs, so it needs 24 values.
    const std::ptrdiff_t pairs = pairs_of(idata[0]);
    return {idata[0], idata[1], idata[2], idata[3] != 0, idata + 4, fit, fit + pairs, fit + 2 * pairs, fit + 3 * pairs};
}

// What the caller left open differs from the solver's own defaults.
void settle_options(const Xel_Optim_Options* callers, Xel_Optim_Options& in_force)
{
    // Each test asks the caller's structure, not the one in force, whether a value was left open.
    // Whatever the caller did set stays.
    if (callers == nullptr) in_force.list = FALSE;
    if (callers == nullptr || callers->print_level == Xel_PrintNotSet) in_force.print_level = Xel_NoPrint;
    if (callers == nullptr || callers->optim_tol == xel::optim::unset_number) in_force.optim_tol = 1e-5;
    if (callers == nullptr || callers->verify_grad == Xel_ChkNotSet) in_force.verify_grad = Xel_NoCheck;
}

void scale_points(const xel::Report& report, Xel_StressKind type, Integer n, Integer ndim, const double d[], double x[],
                  Integer tdx, double* stress, double fit[], Xel_Optim_Options* options)
{
    if (!report.at_least("ndim", ndim, 1)) return;
    if (n <= ndim) return report.error<XE_2_INT_ARG_LE>("n", n, "ndim", ndim, "n", "ndim");
    if (!report.spans("tdx", tdx, "ndim", ndim) || !report.one_of("type", type, {Xel_Stress, Xel_SStress})) return;
    const std::ptrdiff_t pairs = pairs_of(n);
    // Both counts are passed on as Integer, so they are compared in the wider type before anything
    // is narrowed.
    if (std::max(pairs, std::ptrdiff_t{n} * ndim) > std::numeric_limits<Integer>::max()) return report.out_of_memory();
    // A NaN has no place in a ranking. Negative distances are let through, as they mark missing
    // pairs and are counted below.
    const double* const unordered = std::find_if(d, d + pairs, [](double value) { return std::isnan(value); });
    if (unordered < d + pairs) return report.error<XE_REALARR>("d", unordered - d, *unordered, "d[i] is a number");
    // Zeros and missing pairs alone give nothing to fit to.
    if (std::none_of(d, d + pairs, [](double value) { return value > 0.0; }))
        return report.error<XE_NEG_OR_ZERO_ARRAY>("d", "d");

    // Carries the problem to g03fcw, which gets nothing else but the point: int_data holds sizes
    // and ranks, and real_data is the caller's fit, overwritten at each evaluation.
    Xel_Comm comm{};
    double *variables, *gradient, *centroid;
    Integer* order;
    const xel::WorkArrays memory(xel::array(variables, n, ndim), xel::array(gradient, n, ndim),
                                 xel::array(centroid, ndim), xel::array(order, pairs),
                                 xel::array(comm.int_data, pairs + 4));
    if (!memory) return report.out_of_memory();
    const auto missing = std::count_if(d, d + pairs, [](double value) { return value < 0.0; });
    const Integer sizes[] = {n, ndim, static_cast<Integer>(missing), type == Xel_SStress};
    std::copy_n(sizes, 4, comm.int_data);
    comm.real_data = fit;
    rank_dissimilarities(pairs, d, order, comm.int_data + 4);

    xel::optim::SolverCall call(xel::optim::conjugate_gradients, {.n = n * ndim}, options, &comm, report);
    if (!call.take_options()) return;
    // The settled values have to be in place before begin, and take_options would come too late
    // after them.
    settle_options(options, call.options);
    if (!call.begin()) return;
    // From here the work is done on variables; the caller's x keeps its start values until
    // restore.
    const PointsForSolver points(n, ndim, {x, tdx}, variables, centroid);
    if (call.options.verify_grad != Xel_NoCheck) {
        // The check is made at the start point and leaves its results in stress and gradient,
        // which are written again later.
        const Integer code = xel::optim::verify_gradient(g03fcw, n * ndim, variables, stress, gradient, call);
        if (!xel::optim::passes(report, code, comm)) return;
    }
    // The solution is printed when the points are the caller's again.
    const Xel_PrintLevel level = call.options.print_level;
    const bool prints_solution = level == Xel_Soln || level == Xel_Soln_Iter;
    xel::optim::Monitor monitor{&call.output, call.options.print_level, call.options.print_fun, &comm, report};
    // During the run only the part about iterations is left: Xel_Soln becomes silence and
    // Xel_Soln_Iter becomes Xel_Iter. The full level returns for the report at the end.
    if (prints_solution) monitor.print_level = level == Xel_Soln ? Xel_NoPrint : Xel_Iter;
    xel::optim::ScaledProblem problem({g03fcw, n * ndim, &comm}, {variables, stress, gradient});
    if (!problem) return report.out_of_memory();
    problem.keeps_units = true;
    problem.longest_step = call.options.max_line_step;
    xel::optim::ConjugateGradients solver(problem, call.options, monitor);
    if (!solver) return report.out_of_memory();
    const Integer code = solver.run();

    // The last points tried needn't be the best ones.
    const OrdinalScaling scaling = scaling_of(comm.int_data, fit);
    *stress = scaling.find_stress(variables, nullptr);
    // Has to follow find_stress. That call fills fit in the solver's unit, which the scaling of
    // fit below relies on.
    points.restore();
    // Squared distances grow with the square of the unit: with a unit of 4, distances are
    // multiplied by 4 and squares by 16.
    const double unit = scaling.of_squares ? points.unit * points.unit : points.unit;
    for (std::ptrdiff_t i = 0; i < 4 * pairs; ++i) fit[i] *= unit;
    if (prints_solution && code != XE_USER_STOP) {
        // The caller's coordinates are unit times the solver's plus a shift, so by the chain rule
        // derivatives with respect to them are smaller by unit.
        for (std::ptrdiff_t i = 0; i < std::ptrdiff_t{n} * ndim; ++i) gradient[i] /= points.unit;
        monitor.print_level = level;
        solver.report_solution(code);
    }
    conclude(call, code, report);
}

}  // namespace

void g03fcc(Xel_StressKind type, Integer n, Integer ndim, const double d[], double x[], Integer tdx, double* stress,
            double fit[], Xel_Optim_Options* options, XelError* fail)
{
    scale_points(xel::Report("g03fcc", fail), type, n, ndim, d, x, tdx, stress, fit, options);
}

void g03fcf(const char* type, Integer n, Integer ndim, const double d[], double x[], Integer ldx, double* stress,
            double fit[], double /*wk*/[], Integer /*iwk*/[], Xel_Optim_Options* options, XelError* err, Integer* ifail)
{
    const WorkerResult outcome("g03fcf");
    scale_points(outcome.report(), static_cast<Xel_StressKind>(option_of_letter(type, "ts", Xel_Stress)), n, ndim, d, x,
                 ldx, stress, fit, options);
    // Gives the caller the full error as well as the number that ifail gets.
    outcome.copy_to(*err);
    *ifail = outcome.number({{XE_NEG_OR_ZERO_ARRAY},
                             {XW_TOO_MANY_ITER},
                             {},
                             {XE_GRAD_TOO_SMALL},
                             {XE_DERIV_ERRORS, XE_USER_STOP, XW_NO_IMPROVEMENT, XW_STEP_BOUND_TOO_SMALL},
                             {XE_ALLOC_FAIL}});
}

// The objective in the form that the solver and the gradient check call. Mode 2 asks for the
// gradient along with the stress; in any other mode g03fcz_ leaves g alone.
void g03fcw(Integer nvar, const double xv[], double* objf, double g[], Xel_Comm* comm)
{
    g03fcz_(2, nvar, xv, objf, g, 0, comm->int_data, comm->real_data, nullptr);
}

void g03fcz_(Integer mode, Integer /*nvar*/, const double xv[], double* objf, double g[], Integer /*first*/,
             const Integer idata[], double fit[], Integer /*rank*/[])
{
    *objf = scaling_of(idata, fit).find_stress(xv, mode == 2 ? g : nullptr);
}

void g03fcx_(Integer n, Integer ndim, const double xv[], double dist[], Integer root)
{
    // The flag is turned round: find_distances is told whether squares are wanted, root whether
    // they are to be avoided.
    find_distances(n, ndim, xv, root == FALSE, dist);
}

void g03fcy_(Integer m, const double y[], double f[], double /*eps*/, double w[]) { fit_ascending(m, y, f, w); }
