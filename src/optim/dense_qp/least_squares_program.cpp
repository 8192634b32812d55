#include "optim/dense_qp/least_squares_program.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>

#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/iteration_report.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/dense_qp/set_changes.hpp"
#include "optim/dense_qp/solution_report.hpp"
#include "optim/dense_qp/tolerances.hpp"
#include "optim/dense_qp/violations.hpp"

namespace xel::optim {
namespace {

// Steps that leave x where it is, in succession. Hardly any run that gets away from there needs as many.
constexpr int most_idle_steps = 200;
// Steps back into the feasible side. Between nearly parallel constraints more could undo for ever what others gain.
constexpr int most_steps_back = 5;

class Solver {
public:
    Solver(LeastSquaresProgram& program, const IterationRules& rules, const Monitor& monitor)
        : program_(program), set_(program.set), rules_(rules), callers_monitor_(monitor), monitor_(monitor)
    {
        if (program.cq() != nullptr) c_size_ = length(set_.n, program.cq());
        r_size_ = program_.r().size();
        if (program_.nrank() > 0) b_size_ = length(program_.nrank(), program_.res0()) + program_.ssq1;
    }
    Ending run();

private:
    // Why there are no more steps from here; without a value there may be.
    using Stop = std::optional<Ending>;
    Ending ending(bool weak) const;

    // Where the point stands
    void evaluate();
    void look_for_violations();
    void start_objective();
    void measure();
    bool is_singular() const;
    void report();
    bool reports_late() const { return monitor_.debug_iter > 0 && monitor_.debug_iter <= limit_; }
    bool infeasible() const { return program_.numinf > 0; }
    bool is_stationary() const;

    // Steps
    Stop step();
    void choose_direction();
    void find_null_direction();
    bool has_no_slope() const;
    bool is_flat() const;
    void move(double alfa);
    Stop add(const NearestConstraint& nearest);

    // Multipliers
    Candidates find_candidates();
    Candidates judge_multipliers() const;
    bool may_release(const Candidates& candidates) const;
    bool release(const Candidates& candidates);

    // Rounding errors
    bool is_off_set();
    bool has_strayed();
    Stop put_on_set();

    LeastSquaresProgram& program_;
    WorkingSet& set_;
    const IterationRules& rules_;
    const Monitor& callers_monitor_;
    Monitor monitor_;  // as it is at this iteration
    IterationRecord record_;

    Integer limit_ = 0;  // of the iterations so far
    bool was_feasible_ = false;
    bool gradient_is_old_ = true, report_is_due_ = true;
    int steps_on_set_ = 0;  // since the working set changed
    int idle_steps_ = 0;    // in succession, that left x where it is
    int steps_back_ = 0;
    bool stops_at_first_violated_ = false;
    bool carries_ax_ = false;  // A x was changed by increments since it was computed

    double terms_ = 0.0;         // the size of the gradient's terms
    double negligible_ = 0.0;    // what counts as zero in the gradient and the multipliers
    bool singular_ = false;      // the Hessian in the space of the steps, or there is none
    bool full_step_ = false;     // the last step went to the minimum in that space,
    bool lone_gradient_ = true;  // whose gradient has one nonzero element at most, the last
    // Of the direction p: how fast the linear term changes along it, and F where p has no curvature; its length.
    double ctp_ = 0.0, slope_ = 0.0, pnorm_ = 0.0;
    double c_size_ = 0.0, r_size_ = 0.0, b_size_ = 0.0;  // of c, R and the residual of x = 0, the same in every frame
};

Ending Solver::run()
{
    set_.nrz = 0;
    program_.iterations = 0;
    program_.numinf = -1;  // not known yet
    limit_ = program_.seeks_feasible_point() ? rules_.max_iter : rules_.fmax_iter;
    if (reports_late()) monitor_.print_level = Xel_NoPrint;

    for (;;) {
        if (gradient_is_old_) evaluate();
        measure();
        report();
        Stop stop;
        if (!is_stationary()) {
            stop = step();
            if (!stop) continue;
        }

        const Candidates candidates = find_candidates();
        if (!stop && may_release(candidates)) {
            if (!release(candidates)) return Ending::out_of_memory;
            continue;
        }
        if (stop && stop != Ending::weak_minimum) return *stop;
        if (!has_strayed()) return ending(candidates.tiny >= 0 || singular_);
        stop = put_on_set();
        if (stop) return *stop;
    }
}

Ending Solver::ending(bool weak) const
{
    if (infeasible()) return Ending::infeasible;
    if (!std::isfinite(program_.value())) return Ending::unbounded;
    return weak && !program_.seeks_feasible_point() ? Ending::weak_minimum : Ending::optimal;
}

// ---- Where the point stands ----

void Solver::evaluate()
{
    const double size = length(program_.nrank(), program_.res());
    program_.objf = 0.5 * (size * size + program_.ssq1 * program_.ssq1);
    if (program_.numinf != 0) {
        look_for_violations();
        if (infeasible() || program_.seeks_feasible_point()) return;
        start_objective();
    }

    // Anew at each point: carried along, the gradient would keep the rounding errors of large residuals, and where
    // columns of R depend on each other, these seem to lead down for ever.
    double* const gradient = program_.gq();
    if (program_.cq() != nullptr) std::copy_n(program_.cq(), set_.n, gradient);
    else std::fill_n(gradient, set_.n, 0.0);
    const HessianFactor& r = program_.r();
    if (r.rows > 0) general_product<double>(Transpose, r.leading_rows(r.rows), -1.0, program_.res(), 1.0, gradient);
}

// Looks for violated constraints: their weighted sum is what is to be minimised until there are none.
void Solver::look_for_violations()
{
    const Violations found = find_violations(program_.constraints, program_.wtinf, program_.x, program_.ax, set_.state,
                                             program_.gq(), stops_at_first_violated_);
    if (found.count > 0) set_.enter_frame(Columns::all, program_.gq());
    program_.numinf = found.count;
    program_.suminf = found.sum;
    set_.nrz = 0;
    lone_gradient_ = true;
}

// Steps begin in the space where the Hessian is clearly not singular.
void Solver::start_objective()
{
    if (!was_feasible_) {
        was_feasible_ = true;
        limit_ = static_cast<Integer>(
            std::min<std::int64_t>(std::int64_t{rules_.max_iter} + program_.iterations, INT32_MAX));
    }
    const HessianFactor& r = program_.r();
    if (r.rows == 0) return;
    lone_gradient_ = false;
    set_.nrz = r.count_independent(std::min(set_.nz(), program_.nrank()), rules_.rank_tol, r_size_);
}

void Solver::measure()
{
    const Integer nrz = set_.nrz;
    record_.grznrm = length(nrz, program_.gq());
    record_.gfnorm = length(set_.nactiv > 0 ? set_.nfree : set_.nz(), program_.gq());
    record_.cond_t = set_.condition_of_t();
    record_.cond_rz = 1.0;
    if (nrz > 0 && nrz <= program_.nrank() && !infeasible()) {
        const Extremes sizes = extremes(nrz, program_.r().diagonal());
        record_.cond_rz = bounded_quotient(sizes.largest, sizes.smallest);
    }
    singular_ = is_singular();

    terms_ = c_size_ + r_size_ * (b_size_ + std::sqrt(2.0 * program_.objf));
    const double size =
        size_beside_gradient(program_.objf + program_.objlin, set_.nactiv > 0 ? set_.dtmax : 0.0, terms_);
    // Rounding errors in the multipliers of violations would make endless pairs of changes.
    negligible_ = infeasible() ? eps_09 * record_.gfnorm : eps_08 * std::max(size, record_.gfnorm);
    if (full_step_) lone_gradient_ = record_.grznrm <= negligible_;
}

// In the space of the steps. Violations have no Hessian.
bool Solver::is_singular() const
{
    const Integer nrz = set_.nrz;
    if (nrz == 0) return false;
    return infeasible() || nrz > program_.nrank() ||
           program_.r().count_independent(nrz, rules_.rank_tol, r_size_) < nrz;
}

void Solver::report()
{
    if (!report_is_due_) return;
    report_iteration(program_, record_, monitor_);
    record_.jadd = record_.jdel = 0;
    record_.alfa = 0.0;
}

// In the space of the steps. Two steps on the same set should have led there; rounding errors keep the gradient up.
bool Solver::is_stationary() const
{
    constexpr int enough_steps = 2;
    // Without a direction to go in, not even a gradient that is no number matters.
    return set_.nrz == 0 || (record_.grznrm <= negligible_ && !singular_) || steps_on_set_ >= enough_steps;
}

// ---- Steps ----

Solver::Stop Solver::step()
{
    if (program_.iterations >= limit_) return Ending::too_many_iterations;
    ++program_.iterations;
    ++steps_on_set_;
    report_is_due_ = true;
    if (program_.iterations == callers_monitor_.debug_iter) {
        monitor_.print_level = callers_monitor_.print_level;
        monitor_.trace.on = true;
    }

    choose_direction();
    const double longest = bounded_quotient(rules_.inf_step, pnorm_);
    const NearestConstraint nearest = find_nearest(
        program_.constraints, set_, {program_.x, program_.ax, program_.p, program_.ap, pnorm_, program_.work}, longest,
        infeasible(), stops_at_first_violated_);
    // Along a direction without curvature only a constraint ends the step.
    full_step_ = !singular_ && !(nearest.longest <= 1.0);
    double alfa = full_step_ ? 1.0 : nearest.step;
    if (alfa < 0.0) monitor_.trace.line(1, "Negative step\n");
    if (alfa < 0.0 && ++steps_back_ > most_steps_back) alfa = 0.0;
    const bool is_endless = !(alfa < longest);
    if ((is_endless || has_no_slope()) && is_flat()) return Ending::weak_minimum;
    if (is_endless) {
        monitor_.trace.line(1, "Unbounded step.\n");
        return infeasible() ? Ending::infeasible : Ending::unbounded;
    }
    idle_steps_ = std::fabs(alfa * pnorm_) <= eps_09 * program_.xnorm ? idle_steps_ + 1 : 0;
    if (idle_steps_ > most_idle_steps) return Ending::cycling;

    record_.alfa = alfa;
    // Where x stays, a constraint may still have joined the violations or left them.
    gradient_is_old_ = infeasible() || alfa != 0.0;
    if (alfa != 0.0) move(alfa);
    if (!full_step_) {
        const Stop stop = add(nearest);
        if (stop) return stop;
    }
    return is_off_set() ? put_on_set() : Stop();
}

// p: to the minimum in the space of the steps, or along a direction without curvature.
void Solver::choose_direction()
{
    const Integer nrz = set_.nrz;
    double *const p = program_.p, *const hz = program_.hz;
    std::fill_n(p, set_.n, 0.0);
    std::fill_n(hz, set_.n, 0.0);
    if (singular_) {
        find_null_direction();
    } else {
        const Triangle<const double> r = program_.r().leading_triangle(nrz);
        if (program_.cq() == nullptr) {
            std::copy_n(program_.res(), nrz, hz);
        } else if (lone_gradient_) {
            hz[nrz - 1] = -program_.gq()[nrz - 1] / *r.diagonal(nrz - 1);
        } else {
            copy_scaled(nrz, -1.0, program_.gq(), hz);
            triangular_solve<double>(Transpose, NotUnitTriangular, r, hz);
        }
        std::copy_n(hz, nrz, p);
        triangular_solve<double>(NoTranspose, NotUnitTriangular, r, p);
    }
    ctp_ = program_.cq() != nullptr ? dot(nrz, program_.cq(), p) : 0.0;
    pnorm_ = length(nrz, p);
    set_.leave_frame(Columns::z, p);
    program_.constraints.multiply(p, program_.ap);
    monitor_.trace.vector(2, "E04NCQ\n   P ... \n", set_.n, p, "%15.5e");
    if (program_.constraints.nclin > 0)
        monitor_.trace.vector(2, "E04NCQ\n   AP ... \n", program_.constraints.nclin, program_.ap, "%15.5e");
}

// Downhill, with R p = 0 but for the element that is nearly zero itself.
void Solver::find_null_direction()
{
    const HessianFactor& r = program_.r();
    const Integer nrank = program_.nrank();
    const Integer regular = r.count_independent(std::min(set_.nrz, nrank), rules_.rank_tol, r_size_);
    const std::ptrdiff_t last = infeasible() ? 0 : std::min(regular, set_.nrz - 1);
    double* const p = program_.p;
    for (std::ptrdiff_t i = 0; i < last; ++i) p[i] = r.r(i, last);
    if (last > 0) triangular_solve<double>(NoTranspose, NotUnitTriangular, r.leading_triangle(last), p);
    p[last] = -1.0;
    slope_ = dot(last + 1, program_.gq(), p);
    if (slope_ > 0.0) {
        negate(last + 1, p);
        slope_ = -slope_;
    }
    if (last < nrank) program_.hz[last] = r.r(last, last) * p[last];
}

// Whether all that leads along a direction without curvature are rounding errors: to a constraint that may be anywhere,
// or back to the one that was released, without end.
bool Solver::has_no_slope() const
{
    if (!singular_ || !(std::fabs(slope_) <= error_of_sum * terms_ * pnorm_)) return false;
    if (program_.cq() == nullptr) return true;
    // Where prices cancel, they do so in the caller's variables.
    double* const c = program_.work;
    std::copy_n(program_.cq(), set_.n, c);
    set_.leave_frame(Columns::all, c);
    const SlopeAlong slope = slope_along(set_.n, c, program_.p, pnorm_);
    return std::fabs(slope.sum) <= cancelled * slope.terms + error_of_sum * c_size_ * pnorm_;
}

// Whether the objective stays the same along p for ever. Without curvature only its linear term leads down; what is
// left of the other terms' gradient are rounding errors.
bool Solver::is_flat() const { return !infeasible() && std::fabs(ctp_) <= cancelled * c_size_ * pnorm_; }

void Solver::move(double alfa)
{
    axpy(set_.n, alfa, program_.p, program_.x);
    program_.xnorm = length(set_.n, program_.x);
    axpy(program_.constraints.nclin, alfa, program_.ap, program_.ax);
    carries_ax_ = true;
    program_.objlin += alfa * ctp_;

    axpy(std::min(set_.nrz, program_.nrank()), -alfa, program_.hz, program_.res());
}

Solver::Stop Solver::add(const NearestConstraint& nearest)
{
    const std::ptrdiff_t j = nearest.constraint;
    const LinearConstraints& constraints = program_.constraints;
    const bool is_bound = j < set_.n;
    if (is_bound && nearest.step >= 0.0) program_.x[j] = nearest.at_lower ? constraints.bl[j] : constraints.bu[j];
    const WorkingSet::Addition addition = add_met(nearest, constraints, set_, record_, monitor_.warnings);
    if (addition.outcome == WorkingSet::Outcome::out_of_memory) return Ending::out_of_memory;
    // A dependent constraint stays outside; steps that it stops are idle ones, and these are counted.
    if (addition.outcome == WorkingSet::Outcome::dependent) {
        monitor_.trace.line(1, "Dependent constraint rejected. %11.2e %11.2e\n", set_.asize, addition.size);
        return Stop();
    }
    monitor_.trace.line(1, is_bound ? "Simple bound added.\n" : "General constraint added.\n");
    steps_on_set_ = 0;
    return Stop();
}

// ---- Multipliers ----

// A feasible point needs none.
Candidates Solver::find_candidates()
{
    if (program_.seeks_feasible_point() && program_.numinf == 0) {
        std::fill_n(program_.rlam, set_.n - set_.nz(), 0.0);
        return Candidates();
    }
    estimate_multipliers(set_, program_.gq(), program_.rlam, program_.work);
    const Candidates candidates = judge_multipliers();
    report_multipliers(program_, record_, monitor_);
    return candidates;
}

Candidates Solver::judge_multipliers() const
{
    Candidates found({.least = -negligible_,
                      .negligible = negligible_,
                      .weight = infeasible() ? program_.wtinf : nullptr,
                      .never_violated = rules_.never_violated});
    found.look_at_columns(set_, program_.gq());
    found.look_at_constraints(set_, program_.constraints, program_.rlam);
    const Trace& trace = monitor_.trace;
    trace.line(1, "E04NCK\n  JSMLST     SMLLST     KSMLST (Scaled)\n%1ld %11.2e %1ld\n", found.constraint + 1,
               found.smallest, found.place + 1);
    trace.line(1, "E04NCK\n  JBIGST     BIGGST     KBIGST (Scaled)\n%1ld %11.2e %1ld\n", found.violable + 1,
               found.biggest, found.violable_place + 1);
    trace.line(1, "E04NCK\n  JTINY     TINYLM\n%1ld %11.2e\n", found.tiny + 1, found.tiniest);
    return found;
}

// Beside a direction without curvature there is no place for another one. While there are violations, a constraint may
// even get violated when that makes up for itself.
bool Solver::may_release(const Candidates& candidates) const
{
    return !singular_ && (!candidates.none() || candidates.violable >= 0);
}

// False: no memory.
bool Solver::release(const Candidates& candidates)
{
    if (!take_out(candidates, program_.rlam, program_.numinf, set_, record_)) return false;
    if (record_.jdel > 0)
        monitor_.trace.line(1, record_.jdel <= set_.n ? "Simple bound deleted.\n" : "General constraint deleted.\n");
    stops_at_first_violated_ = stops_at_first_violated_ || candidates.none();
    steps_on_set_ = 0;
    full_step_ = gradient_is_old_ = report_is_due_ = false;
    return true;
}

// ---- Rounding errors ----

// Whether rounding errors have taken x off the working set. They do so in the course of time.
bool Solver::is_off_set()
{
    const WorstError worst = find_worst_error(program_.constraints, set_.state, program_.x, program_.ax);
    monitor_.trace.line(1, "E04NCR\n The maximum violation is %14.2e in constraint %1ld\n", worst.size,
                        worst.constraint + 1);
    return !worst.tolerable;
}

// Whether x violates a constraint after all. The products with A have been carried along from step to step, and where
// its elements differ much, so do errors.
bool Solver::has_strayed()
{
    if (!carries_ax_) return false;
    carries_ax_ = false;
    program_.constraints.multiply(program_.x, program_.ax);
    return !find_worst_error(program_.constraints, set_.state, program_.x, program_.ax).tolerable;
}

Solver::Stop Solver::put_on_set()
{
    carries_ax_ = false;
    record_.misplaced = !place(program_).satisfied;
    monitor_.trace.vector(1, "Variables after refinement ... \n", set_.n, program_.x, "%12.5e");
    program_.numinf = record_.misplaced ? 1 : -1;
    gradient_is_old_ = true;
    full_step_ = false;
    steps_on_set_ = idle_steps_ = 0;
    return record_.misplaced ? Stop(Ending::infeasible) : Stop();
}

}  // namespace

Xel_EndState end_state(Ending ending, bool seeks_feasible_point)
{
    switch (ending) {
        case Ending::weak_minimum:
            return Xel_Weakmin;
        case Ending::unbounded:
            return Xel_Unbounded;
        case Ending::infeasible:
            return Xel_Infeasible;
        case Ending::too_many_iterations:
            return Xel_Too_Many_Iter;
        case Ending::cycling:
            return Xel_Cycling;
        default:
            return seeks_feasible_point ? Xel_Feasible : Xel_Optimal;
    }
}

Placement place(LeastSquaresProgram& program)
{
    const WorkingSet& set = program.set;
    constexpr int most_passes = 5;  // few sets need more than three
    const Placement placement =
        place_on_set(set, program.constraints, most_passes, program.x, program.ax, program.p, program.work);
    program.xnorm = placement.xnorm;

    const HessianFactor& r = program.r();
    program.objlin = 0.0;
    if (r.rows == 0 && program.cq() == nullptr) return placement;
    std::copy_n(program.x, set.n, program.p);
    set.enter_frame(Columns::all, program.p);
    if (program.cq() != nullptr) program.objlin = dot(set.n, program.cq(), program.p);
    if (r.rows > 0) {
        std::copy_n(program.res0(), r.rows, program.res());
        general_product<double>(NoTranspose, r.leading_rows(r.rows), -1.0, program.p, 1.0, program.res());
    }
    return placement;
}

Ending solve(LeastSquaresProgram& program, const IterationRules& rules, const Monitor& monitor)
{
    const Ending ending = Solver(program, rules, monitor).run();
    if (ending == Ending::out_of_memory) return ending;
    report_solution({.name = program.name,
                     .major_iterations = 0,
                     .iterations = program.iterations,
                     .endstate = end_state(ending, program.seeks_feasible_point()),
                     .feasible = program.numinf == 0,
                     .objective = program.value(),
                     .set = program.set,
                     .constraints = program.constraints,
                     .ncnlin = 0,
                     .conf = nullptr,
                     .x = program.x,
                     .ax = program.ax},
                    program.rlam, program.lambda, monitor);
    return ending;
}

}  // namespace xel::optim
