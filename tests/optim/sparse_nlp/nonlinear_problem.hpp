// Sparse nonlinear programs for tests, written by rows, and the proof of their solutions by multipliers.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

#include "support/error_record.hpp"
#include "xel/e04.h"

namespace xel::test {

using Vector = std::vector<double>;
inline constexpr double none = 1e20;

// A test describes the program with bound(), bound_row() and add(), sets the functions and calls
// solve(); the result is then in x, f, ninf, sinf and the options. It may change something and
// solve again, which begins from the x and the options of the last run.
class NonlinearProblem {
public:
    // Rows count from 0 here; solve() adds the 1 that the library expects.
    struct Element {
        Integer row;
        double value;
    };
    // Sets the derivative of a row by a variable.
    using Derivative = std::function<void(Integer i, Integer j, double value)>;
    using Objective = std::function<double(const double x[], double g[])>;
    using Rows = std::function<void(const double x[], double c[], const Derivative& set)>;

    // Unless told otherwise, nothing is bounded, x begins at 0 and all variables count as
    // nonlinear in both functions.
    NonlinearProblem(Integer n, Integer nonlinear, Integer linear)
        : n(n),
          ncnln(nonlinear),
          m(nonlinear + linear),
          bl(n + m, -none),
          bu(n + m, none),
          x(n + m, 0.0),
          columns(n),
          nonlinear_columns(n),
          objective_columns(n)
    {
        e04xxc(&options);
        options.list = FALSE;
        options.print_level = Xel_NoPrint;
        options.print_deriv = Xel_D_NoPrint;
    }
    ~NonlinearProblem() { e04xzc(&options, "all", nullptr); }
    // The options own memory that the destructor frees, so a copy would free it a second time.
    NonlinearProblem(const NonlinearProblem&) = delete;
    NonlinearProblem& operator=(const NonlinearProblem&) = delete;

    void bound(Integer j, double low, double high)
    {
        bl[j] = low;
        bu[j] = high;
    }
    // Rows follow the variables in bl, bu and x: with n = 2, row 1 is at place 3.
    void bound_row(Integer i, double low, double high) { bound(n + i, low, high); }
    void add(Integer row, Integer column, double value = 0.0) { columns[column].push_back({row, value}); }

    Integer solve()
    {
        Vector a;
        std::vector<Integer> ha, ka{0};
        // Where the nonlinear elements of each column begin in the packed Jacobian: columns with 2
        // and 1 of them give 0, 2, 3. call_rows() depends on it.
        starts = {0};
        for (Integer j = 0; j < n; ++j) {
            // Sorting puts the nonlinear rows first in a column, so that an element's place there
            // is also its offset in the Jacobian. It is done in columns itself, where call_rows()
            // looks it up.
            if (!keeps_order)
                std::stable_sort(columns[j].begin(), columns[j].end(),
                                 [](const Element& p, const Element& q) { return p.row < q.row; });
            for (const Element& e : columns[j]) {
                a.push_back(e.value);
                ha.push_back(e.row + 1);
            }
            ka.push_back(static_cast<Integer>(a.size()));
            const auto count =
                std::count_if(columns[j].begin(), columns[j].end(), [&](const Element& e) { return e.row < ncnln; });
            starts.push_back(starts.back() + static_cast<Integer>(count));
        }
        Xel_Comm comm{};
        // The way by which the static functions below find this object again.
        comm.user_data = this;
        ErrorRecord fail;
        e04ugc(rows ? call_rows : nullptr, objective && !lacks_objfun ? call_objective : nullptr, n, m, ncnln,
               objective ? objective_columns : 0, ncnln > 0 ? nonlinear_columns : 0, iobj,
               static_cast<Integer>(a.size()), a.data(), ha.data(), ka.data(), bl.data(), bu.data(), x.data(), &ninf,
               &sinf, &f, &comm, &options, &fail);
        message = fail.message;
        errnum = fail.errnum;
        return fail.code;
    }

    // The largest error in the conditions of optimality, relative to the multipliers.
    double optimality_error() const
    {
        Vector g(n, 0.0), c(m, 0.0), slope(n, 0.0), nonlinear(ncnln);
        const double* const lambda = options.lambda;
        double size = 1.0, error = 0.0;
        for (Integer i = 0; i < m; ++i) size = std::max(size, std::fabs(lambda[n + i]));
        if (objective) objective(x.data(), g.data());
        for (Integer j = 0; j < n; ++j)
            for (const Element& e : columns[j]) {
                // The function supplies these elements, and what add() stored for them must not
                // count. In a nonlinear row, the elements of linear columns do count.
                if (e.row < ncnln && j < nonlinear_columns) continue;
                c[e.row] += e.value * x[j];
                // The row of the costs is part of the objective, so it goes into the gradient and
                // has no multiplier here.
                if (e.row + 1 == iobj) g[j] += e.value;
                else slope[j] += lambda[n + e.row] * e.value;
            }
        if (rows)
            rows(x.data(), nonlinear.data(), [&](Integer i, Integer j, double v) { slope[j] += lambda[n + i] * v; });
        for (Integer i = 0; i < ncnln; ++i) c[i] += nonlinear[i];
        const double sign = options.direction == Xel_Maximize ? -1.0 : 1.0;
        const auto meet = [&](double value, double multiplier, double low, double high) {
            error = std::max({error, (low - value) / (1 + std::fabs(low)), (value - high) / (1 + std::fabs(high))});
            // The sign of a multiplier tells which bound should hold. When minimising, 2 on a
            // value of 3 above a lower bound of 1 leaves room 2, cut to 1, and gives an error of 2
            // / size. Equations may have either sign.
            const double room = sign * multiplier > 0 ? value - low : high - value;
            if (low < high) error = std::max(error, std::fabs(multiplier) / size * std::min(1.0, std::max(room, 0.0)));
        };
        for (Integer j = 0; j < n; ++j) {
            // At an optimum the gradient is the rows' derivatives times their multipliers plus the
            // multiplier of the variable's own bound.
            error = std::max(error, std::fabs(g[j] - slope[j] - lambda[j]) / size);
            meet(x[j], lambda[j], bl[j], bu[j]);
        }
        for (Integer i = 0; i < m; ++i)
            if (i + 1 != iobj) meet(c[i], lambda[n + i], bl[n + i], bu[n + i]);
        return error;
    }

    // iobj counts from 1, and 0 means that there is no row of costs.
    Integer n, ncnln, m, iobj = 0;
    Vector bl, bu, x;
    std::vector<std::vector<Element>> columns;
    Integer nonlinear_columns, objective_columns;  // that the functions concern
    Objective objective;
    Rows rows;
    Xel_Optim_Options options;
    // Which derivatives the functions leave unset.
    std::function<bool(Integer j)> leaves_gradient = [](Integer) { return false; };
    std::function<bool(Integer i, Integer j)> leaves_jacobian = [](Integer, Integer) { return false; };
    // A negative result is handed on as comm->flag; others are ignored.
    std::function<Integer(const double x[])> answer, rows_answer;  // the flags

    bool lacks_objfun = false;
    bool keeps_order = false;  // of the elements in a column
    Integer ninf = -1, errnum = 0;
    Integer first_calls = 0;  // that call themselves so
    double sinf = -1.0, f = 0.0;
    std::string message;
    std::vector<Integer> starts;

private:
    static void call_objective(Integer n, const double x[], double* f, double g[], Xel_Comm* comm)
    {
        auto& p = *static_cast<NonlinearProblem*>(comm->user_data);
        p.first_calls += comm->first != FALSE;
        // The objective may write its whole gradient here; what the solver didn't ask for, or the
        // test leaves unset, never reaches g.
        Vector all(n);
        *f = p.objective(x, all.data());
        for (Integer j = 0; j < n; ++j)
            if (comm->flag > 0 && !p.leaves_gradient(j)) g[j] = all[j];
        if (p.answer)
            if (const Integer flag = p.answer(x); flag < 0) comm->flag = flag;
    }
    static void call_rows(Integer, Integer, Integer, const double x[], double c[], double jacobian[], Xel_Comm* comm)
    {
        auto& p = *static_cast<NonlinearProblem*>(comm->user_data);
        p.first_calls += comm->first != FALSE;
        // Asked before the rows are calculated: with a negative flag c and the Jacobian stay
        // untouched.
        if (p.rows_answer)
            if (const Integer flag = p.rows_answer(x); flag < 0) {
                comm->flag = flag;
                return;
            }
        p.rows(x, c, [&](Integer i, Integer j, double value) {
            // Derivatives are stored just when the flag is positive; otherwise the call is for
            // values alone.
            if (comm->flag <= 0 || p.leaves_jacobian(i, j)) return;
            // A derivative for an element that add() didn't announce finds no place and is
            // dropped.
            for (std::size_t k = 0; k < p.columns[j].size(); ++k)
                if (p.columns[j][k].row == i) jacobian[p.starts[j] + k] = value;
        });
    }
};

}  // namespace xel::test
