// The quadratic program that gives each step: a model of the Lagrangian subject to the linearised rows, in the
// variables of the problem itself. Rows that can't be met together, or only with huge multipliers, get a price for what
// they miss.
#pragma once

#include "optim/sparse_nlp/elastic_iterations.hpp"
#include "optim/sparse_nlp/hessian_model.hpp"
#include "optim/sparse_nlp/nonlinear_monitor.hpp"
#include "optim/sparse_nlp/working_problem.hpp"
#include "optim/sparse_qp/program_solver.hpp"

namespace xel::optim::sparse {

class LinearisedProgram final : private Quadratic {
public:
    LinearisedProgram(const WorkingProblem& problem, double sign, HessianModel& hessian, const SolverRules& rules,
                      NonlinearMonitor& monitor);
    bool has_memory() const;

    // Where the iterations begin: values and states of all variables and rows.
    ProgramEnding begin(const double x[], const Integer state[]);
    // The program at x, where the functions are known.
    void linearise(const FunctionValues& at, const double x[]);
    // choose: the best basis among the superbasic variables, too.
    ProgramEnding factorise(bool choose);

    // most_minors: once the rows are met; most: in all. hurries: may end earlier, as if there were no more.
    ProgramEnding solve(Integer most_minors, Integer most, bool hurries = false);

    // What solve tells.
    enum class Mark : char { solved = ' ', too_long = 't', unbounded = 'u', weak = 'w' };
    Mark mark = Mark::solved;
    // Whether only linear variables move along the ray that has no end: then it is one of the functions, too, not only
    // of their model.
    bool has_linear_ray() const { return mark == Mark::unbounded && !iterations_.ray_moves_columns; }
    Integer minors = 0;
    RowViolations violations;
    const double* x() const { return program_.x; }
    const double* multipliers() const { return multipliers_; }  // of the rows
    double multiplier_norm() const { return iterations_.dual_norm; }
    double condition() const { return iterations_.condition(); }
    Integer superbasics() const { return program_.superbasics; }
    void copy_states(Integer state[]) const;

    // In elastic mode, which lasts.
    bool is_elastic = false;
    double weight = 1.0;                                        // the price
    double price() const { return is_elastic ? weight : 0.0; }  // of a unit beyond the rows' bounds

    // The bounds of all variables and rows; far away where there is none.
    const double* lower() const { return program_.lower; }
    const double* upper() const { return program_.upper; }
    double largest_violation(const double row[]) const;  // of the nonlinear rows
    // size := the sum of the sizes of each row's linearised terms.
    void measure_rows(const double x[], double size[]) const;
    double* gradient;  // of the whole objective, with the sign for minimising, at the last linearisation
    const double* start() const { return start_; }  // the feasible point from which the last solve set out
    double reduced_cost(Integer j) const;           // of a variable
    double size_of_costs(Integer j) const;          // 1 and the terms of its reduced cost, without their signs
    // Corrects a change of all variables and rows by its basic variables, until it satisfies the rows: as the
    // difference of values that may be far larger, it misses them by rounding errors that a long step would magnify.
    void bring_onto_rows(double change[]);

    void reset_hessian();
    // Updates the factor of the reduced Hessian, or forgets it, after an update of the Hessian, where all rows are
    // linear.
    void follow_update(const HessianModel::Update& update, const double y[], const double product[]);

private:
    Integer columns() const override { return hessian_.columns(); }
    double evaluate(const double x[], double slope[]) override;
    void multiply(const double v[], double hv[]) override;
    void divide(double v[], const double free[], double x[]) override { hessian_.divide(v, free, x); }

    void place_variables(const Integer state[]);
    bool has_many_equations_open() const;
    void collect_superbasics();
    ProgramEnding run(Aim aim, Integer most);
    ProgramEnding find_feasible_point(Integer most);
    ProgramEnding minimise(Integer most_minors, Integer most);
    void begin_elastic(bool infeasible);
    bool has_large_multiplier() const;
    void clamp_multipliers();

    const GivenNonlinearProgram& p_;
    const double sign_;
    HessianModel& hessian_;
    SolverRules rules_;
    NonlinearMonitor& monitor_;

    ProgramCopy copy_;
    Program& program_;
    double value_at_origin_ = 0.0;
    Integer extra_minors_ = 0;  // for the first program, when it begins with the slacks
    double *right_side_, *multipliers_, *start_, *origin_, *slope_, *work_, *row_work_;
    const WorkArrays memory_;
    Basis basis_;
    ElasticIterations iterations_;

    // About the last basis that was chosen among the superbasic variables, too: its smallest pivot, and the bases
    // since.
    double chosen_pivot_ = 0.0;
    Integer bases_since_ = 0;
};

}  // namespace xel::optim::sparse
