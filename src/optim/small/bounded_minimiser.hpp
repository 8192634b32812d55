// What the solvers for simple bounds have in common: where they are, searches along a direction, and reports.
//
// A run goes on from one stage to the next: an iteration, or a look at the bounds, where it may end.
#pragma once

#include <optional>

#include "optim/dense_qp/monitor.hpp"
#include "optim/small/bounded_function.hpp"
#include "optim/small/free_hessian.hpp"

namespace xel::optim {

class BoundedMinimiser {
public:
    explicit operator bool() const { return static_cast<bool>(vectors_); }

protected:
    // The options are those in force; counts, states and the factors of the Hessian are put into them.
    // earlier_calls: of the caller's function, which don't count for this run.
    BoundedMinimiser(BoundedFunction& function, ScaledProblem& problem, Xel_Optim_Options& options,
                     const Monitor& monitor, Integer earlier_calls);
    ~BoundedMinimiser() = default;

    enum class Next { iterate, look_at_bounds, end };
    virtual Next iterate() = 0;
    virtual Next look_at_bounds() = 0;
    void go_on(Next next);
    Next end(Integer code)
    {
        code_ = code;
        return Next::end;
    }
    Next stop() { return end(XE_USER_STOP); }
    // Hands the solution back, and returns how the run ended.
    Integer finish();

    // At x, where it has been moved. False when the caller's function asks for an end.
    bool evaluate();
    // The same where x has been moved onto bounds. If F has no value there, x goes back to where it came from, and the
    // variables are held beside their bounds.
    bool evaluate_on_bounds(const double from[]);
    // The start has been evaluated: measures it, in units that suit it.
    void measure_start();
    void gather();  // the gradient of the free variables
    // Searches along d, which is p or -p, within the bounds, and not far at first unless F is known to bend upwards.
    // Elements below negligible don't count for the bounds.
    LineOutcome take_step(double negligible, bool bends_upwards);
    void report(bool is_last);
    // Solvers with a Hessian of the caller's tell whether it was positive-definite.
    virtual std::optional<bool> reported_definite() const { return std::nullopt; }

    const std::ptrdiff_t n_;
    BoundedFunction& function_;
    ScaledProblem& problem_;
    Xel_Optim_Options& options_;

    Integer code_ = XE_NOERROR;
    BoundedProgress now_;
    double slope_ = 0.0;             // along d
    bool searched_locally_ = false;  // since the last step
    bool reports_end_ = true;

    FreeSet free_;
    FreeHessian hessian_;
    double *z_ = nullptr, *p_ = nullptr;            // the gradient, and a direction, of the free variables
    double* d_ = nullptr;                           // that direction for all
    double *near_x_ = nullptr, *near_g_ = nullptr;  // a point tried

private:
    // Whether F has a value and slopes at x. Without, as x log x at 0, not even a bound makes a minimum; nor where F
    // falls from it without limit, as -sqrt(x) does.
    bool is_defined() const;
    void hand_over() const;
    void print_iteration() const;
    void print_variables() const;

    const Monitor& monitor_;
    const Integer earlier_calls_;
    const WorkArrays vectors_;
};

}  // namespace xel::optim
