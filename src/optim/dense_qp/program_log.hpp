// What the solver of linear and quadratic programs reports.
#pragma once

#include "optim/dense_qp/quadratic_program.hpp"
#include "optim/dense_qp/set_changes.hpp"

namespace xel::optim {

// What an iteration did, and how things stand after it.
struct StepRecord : SetChange {
    Integer notopt = 0;  // how many multipliers had the wrong sign
    double alfa = 0.0, grznrm = 0.0;

    // Told once.
    bool feasible = false;    // a feasible point was found
    bool misplaced = false;   // x could not be put on the working set as accurately as asked for
    Integer refined_con = 0;  // x was put back there, since this constraint had the largest error
    double refined_error = 0.0;
};

class ProgramLog {
public:
    // solver: its name.
    ProgramLog(const QuadraticProgram& program, const char* solver, const Monitor& monitor)
        : program_(program), set_(program.set), solver_(solver), monitor_(monitor)
    {
    }

    void iteration(StepRecord& record);
    void multipliers(StepRecord& record);

private:
    void events(StepRecord& record);
    void heading() const;
    void long_line(const StepRecord& record) const;
    template <Integer Format, class... Further>
    void line(const StepRecord& record, Further... further) const;
    void point() const;
    void multiplier_table() const;
    void hand_over(StepRecord& record, Boolean Xel_Comm::*kind);
    bool is_quiet() const { return !monitor_.prints_iterations(); }

    const QuadraticProgram& program_;
    const WorkingSet& set_;
    const char* const solver_;
    const Monitor& monitor_;
    bool title_is_due_ = true, heading_is_due_ = true;
};

// lambda: the multipliers of all constraints.
void report_solution(const QuadraticProgram& program, Xel_EndState endstate, double lambda[], const Monitor& monitor);

}  // namespace xel::optim
