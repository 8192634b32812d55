// The program and its functions in the units in which the solver works: those of the caller, or others in which the
// elements of the rows are near 1. Nonlinear variables that begin far out are counted in larger units in any case:
// tolerances, steps and the first model of the Hessian are made for values near 1.
#pragma once

#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "optim/sparse_nlp/program_scales.hpp"

namespace xel::optim::sparse {

// The measure of vectors here: their elements' sizes together, over the root of their number.
inline double mean_size(std::ptrdiff_t n, const double x[])
{
    return n == 0 ? 0.0 : absolute_sum(n, x) / std::sqrt(1.0 * n);
}

// Whether a function gave the same value again at the same point, but for the digits that a caller's own iterations may
// leave open. precision: of the digits that he vouches for.
inline bool is_repeated(double first, double second, double precision)
{
    return std::fabs(second - first) <= std::sqrt(precision) * (1.0 + std::fabs(first));
}

class WorkingProblem {
public:
    WorkingProblem(const GivenNonlinearProgram& given, NonlinearFunctions& functions);
    explicit operator bool() const { return memory_ && copy_; }

    // Chooses units by the start and the derivatives there. scales: by the elements of the rows, too. False: there is
    // no memory.
    bool choose_units(const StartingPoint& start, const FunctionValues& at, bool scales, const ScalingRules& rules,
                      SimplexMonitor& monitor);
    double of_objective_row() const { return p.iobj > 0 ? scale_[p.n + p.iobj - 1] / objective_unit : 1.0; }
    double objective_unit = 1.0;  // in which its values are counted here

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
    const double* caller_x(const double x[]);
    void convert(FunctionValues& at, bool derivatives, bool to_caller) const;

    const GivenNonlinearProgram& given_;
    bool scales_ = false;
    ProgramCopy copy_;
    double *scale_, *x_;
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
