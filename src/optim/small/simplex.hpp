// A minimum of any function of a few variables, from its values alone: J. A. Nelder and R. Mead, A simplex method for
// function minimization, Comput. J. 7, 1965.
//
// The first simplex has an edge along each variable, found by a coarse search (find_edge). After that the first of
// these applies, over and over:
//     look_again          the values at the vertices are as good as equal (spread). So the best one is the minimum,
//                         unless there is a lower one where a variable has moved by a part of its size, or less: then a
//                         simplex as large as that goes on
//     XW_TOO_MANY_ITER    no more evaluations are allowed
//     replace_worst       the worst vertex gives way to its reflection, or to a point beyond or before that, or the
//                         whole simplex shrinks
//
//     SimplexMethod solver(objfun, n, x, options, monitor);
//     if (!solver) return report.out_of_memory();
//     const Integer code = solver.run();      and solver.f is the function's value
#pragma once

#include "frame/workspace.hpp"
#include "optim/dense_qp/monitor.hpp"
#include "xel/e04.h"

namespace xel::optim {

class SimplexMethod {
public:
    // The options are those in force; iter and nf are put into them.
    SimplexMethod(Xel_ObjectiveValue function, Integer n, double x[], Xel_Optim_Options& options,
                  const Monitor& monitor);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // Returns XE_NOERROR, XE_USER_STOP or XW_TOO_MANY_ITER.
    Integer run();
    double f = 0.0;

private:
    Integer iterate();
    Integer start();
    Integer find_edge(std::ptrdiff_t i, double& edge);
    bool evaluate(const double at[], double& value);
    bool evaluate_vertices();
    bool build(const double corner[]);
    bool look_again(double part, bool& finds_lower);
    void rank_vertices();
    bool replace_worst();
    double spread() const;
    double* vertex(std::ptrdiff_t k) const { return vertices_ + k * n_; }
    // at := a + weight * (b - a)
    void mix(const double a[], const double b[], double weight, double at[]) const
    {
        for (std::ptrdiff_t i = 0; i < n_; ++i) at[i] = (1.0 - weight) * a[i] + weight * b[i];
    }
    void report(bool is_last);
    void print_simplex() const;

    const Xel_ObjectiveValue function_;
    const std::ptrdiff_t n_;
    double* const x_;
    Xel_Optim_Options& options_;
    const Monitor& monitor_;

    std::ptrdiff_t best_ = 0, worst_ = 0;  // vertices
    std::ptrdiff_t stuck_at_ = -1;         // the vertex that has been the worst,
    Integer stuck_for_ = 0;                // for so many iterations after the first
    double f_worst_ = 0.0;
    double *vertices_ = nullptr, *values_ = nullptr;  // n + 1 of them
    double *centre_ = nullptr, *reflected_ = nullptr, *trial_ = nullptr, *edges_ = nullptr;
    const WorkArrays memory_;
};

}  // namespace xel::optim
