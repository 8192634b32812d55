// The program and its functions in the units in which the solver works: those of the caller, or others in which the
// elements of the rows are near 1. Variables that begin far out are counted in larger units in any case:
// tolerances, steps and the first model of the Hessian are made for values near 1.
#pragma once

#include <algorithm>
#include <cmath>
#include <optional>

#include "linalg/kernels/vectors.hpp"
#include "optim/sparse_nlp/program_scales.hpp"

namespace xel::optim::sparse {

// The measure of vectors here: their elements' sizes together, over the root of their number.
inline double mean_size(std::ptrdiff_t n, const double x[])
{
    return n == 0 ? 0.0 : absolute_sum(n, x) / std::sqrt(1.0 * n);
}

// Whether a function gave the same value again at the same point, but for the digits that a caller's own iterations may
// leave open. precision: of the digits that the caller vouches for.
inline bool is_repeated(double first, double second, double precision)
{
    return std::fabs(second - first) <= std::sqrt(precision) * (1.0 + std::fabs(first));
}

class WorkingProblem {
public:
    WorkingProblem(const GivenNonlinearProgram& given, NonlinearFunctions& functions);
    explicit operator bool() const { return memory_ && copy_; }

    // Chooses units by the start and the derivatives there, which may be estimated again for this. scales: by the
    // elements of the rows, too. Nothing: there is no memory.
    std::optional<Evaluation> choose_units(const StartingPoint& start, FunctionValues& at, bool scales,
                                           const ScalingRules& rules, SimplexMonitor& monitor);
    // The units of the variables, the rows and the objective.
    void copy_units(double unit[]) const { std::copy_n(scale_, count_of_units(), unit); }
    bool has_other_units(const double unit[]) const;  // by a thousand and more
    double objective_unit() const { return scale_[p.n + p.m]; }
    double of_objective_row() const { return p.iobj > 0 ? scale_[p.n + p.iobj - 1] / objective_unit() : 1.0; }

    // Values of the variables and rows, and what the functions are there.
    void from_caller(double x[], FunctionValues& at) const;
    void to_caller(double x[], FunctionValues& at) const;
    void multipliers_to_caller(double multipliers[], double gradient[]) const;

    Evaluation evaluate(const double x[], FunctionValues& at);
    Evaluation evaluate_all(const double x[], FunctionValues& at);
    // The derivatives that the caller leaves out, by other differences than before.
    Evaluation estimate_again(const double x[], FunctionValues& at);

    // row := the nonlinear rows.
    void find_rows(const double x[], const FunctionValues& at, double row[]) const;
    // row := row + factor J v, and v := v + factor J'row.
    void add_jacobian_product(const FunctionValues& at, const double v[], double factor, double row[]) const;
    void add_transposed_product(const FunctionValues& at, const double row[], double factor, double v[]) const;

    void copy(const FunctionValues& from, FunctionValues& to) const;

    GivenNonlinearProgram p;
    NonlinearFunctions& functions;

private:
    std::ptrdiff_t count_of_units() const { return std::ptrdiff_t{p.n} + p.m + 1; }
    const double* caller_x(const double x[]);
    void convert(FunctionValues& at, bool derivatives, bool to_caller) const;

    const GivenNonlinearProgram& given_;
    bool scales_ = false;
    ProgramCopy copy_;
    double* scale_;  // the units of the variables, of the rows, and of the objective
    double* x_;
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
