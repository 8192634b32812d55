// What the solver of sparse nonlinear programs tells while it works, beside what its simplex iterations tell.
#pragma once

#include "optim/sparse_qp/monitor.hpp"

namespace xel::optim::sparse {

enum class StartPhase { equalities, linear_rows, nearest_point };

// How a step came about, and what the model of the Lagrangian learnt from it.
struct MajorFlags {
    // M: from a step that began nearer to the rows, m: from a change made convex, or that there is no curvature, n:
    // nothing, s, S: for the first time
    char learnt = ' ';
    char hessian = ' ';      // R: it was reset, r, f: all but its diagonal
    char limit = ' ';        // l: on changes of x, d: on violations
    char differences = ' ';  // c: central
    char subproblem = ' ';   // t, u, w: not solved to the end, unbounded, without a definite minimum
    char feasibility = ' ';  // i: the rows can't be met together
};

struct MajorNote {
    Integer major, minors;
    double step;
    double merit, violation, optimality, penalty;
    Integer superbasics;
    double condition;  // of the reduced Hessian
    bool feasible, optimal;
    MajorFlags flags;
};

class NonlinearMonitor : public SimplexMonitor {
public:
    // The way to the linear rows. after_equalities: the rows of a phase before this one are satisfied.
    virtual void phase_begins(StartPhase, bool /*after_equalities*/) {}
    virtual void phase_ended(StartPhase, ProgramEnding) {}
    virtual void bounds_stretch(StartPhase) {}  // since not all of them can be met
    virtual void nearest_point_found(double /*moved*/) {}

    virtual void major_begins(Integer /*major*/) {}
    virtual void major(const MajorNote&) {}
    virtual void central_differences(bool /*small_step*/) {}
    virtual void elastic_weight_rises(double) {}
    virtual void feasibility_begins() {}  // the objective counts no more
    virtual void pass_ended(bool /*only_feasible*/, Integer /*majors*/, Integer /*iterations*/) {}

    // The quadratic program of a major iteration, and its search.
    virtual void slacks_chosen() {}  // as the first basis
    virtual void subproblem_feasible(bool /*elastic*/) {}
    virtual void rows_conflict() {}  // those that can't be stretched are met next
    virtual void elastic_begins(bool /*infeasible*/, double /*weight*/) {}
    virtual void hessian_reset() {}
    virtual void search_restarts() {}
    virtual void search_gives_up(Integer /*values*/) {}

protected:
    ~NonlinearMonitor() = default;
};

}  // namespace xel::optim::sparse
