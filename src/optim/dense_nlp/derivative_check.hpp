// The check of the derivatives that a caller supplies, and the search for those left unset. Of each group of
// functions, as far as spec asks for it:
//
//     compare_along_direction   one more value confirms the derivatives, or a second one, for which each variable moves
//                               by a part of its size; or promised_changes.hpp decides
//     compare_elements          each is compared with a difference (difference_interval.hpp). Where they disagree by
//                               far, or the difference is a sure one, or the check along the direction has failed,
//                               promised_changes.hpp decides again
//
// Both leave out what isn't finite where some derivatives may be unset, and by variables that can't move. The record
// tells as well by how much differences and derivatives disagree. That alone is no mistake: it depends on units. After
// that find_intervals() looks for the intervals of what is unset.
//
//     SmoothFunction objective(objfun, n, g, comm);
//     NonlinearConstraints none(nullptr, 0, n, nullptr, comm);
//     DerivativeRecord record(1, n, 0);                  its results
//     Differences differences;                           unused, as all derivatives are supplied
//     DerivativeCheck check{{&none, &objective}, {n, x}, differences, record, comm, {verify_grad, 1, n, 1, n}, f_prec};
//     switch (check.run()) ...                           objective.values and objective.jacobian are those at x
//     report_check(...)                                  check_report.hpp
#pragma once

#include "optim/dense_nlp/differences.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

// Xel_Deriv_Check with its arrays: the elements of the objective's gradient, or of the Jacobian of m residuals, and of
// the constraints' one.
bool initialise(Xel_Deriv_Check& record, std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t ncnlin);
void release_arrays(Xel_Deriv_Check& record);

struct DerivativeRecord : Xel_Deriv_Check {
    DerivativeRecord(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t ncnlin)
        : Xel_Deriv_Check{}, complete_(initialise(*this, m, n, ncnlin))
    {
    }
    ~DerivativeRecord() { release_arrays(*this); }
    DerivativeRecord(const DerivativeRecord&) = delete;
    DerivativeRecord& operator=(const DerivativeRecord&) = delete;
    explicit operator bool() const { return complete_; }

private:
    bool complete_;
};

// Derivative levels, by what the caller may leave unset.
inline Xel_DerivLevel derivative_level(bool some_gradient, bool some_jacobian)
{
    return Xel_SomeG_SomeJ + (some_gradient ? 0 : 1) + (some_jacobian ? 0 : 2);
}
inline bool has_some_gradient(Xel_DerivLevel level) { return level == Xel_SomeG_SomeJ || level == Xel_SomeG_AllJ; }
inline bool has_some_jacobian(Xel_DerivLevel level) { return level == Xel_SomeG_SomeJ || level == Xel_AllG_SomeJ; }

// What the option verify_grad asks for.
struct WantedChecks {
    bool at_start;  // where the caller starts, not at the first point within bounds and linear constraints
    bool objective, constraints;
    bool each_element;  // besides the check along a direction

    explicit WantedChecks(Xel_GradCheck kind) : at_start(kind >= Xel_XSimpleCheck)
    {
        const Integer here = at_start ? kind - (Xel_XSimpleCheck - Xel_SimpleCheck) : kind;
        objective = here != Xel_NoCheck && here != Xel_CheckCon;
        constraints = here != Xel_NoCheck && here != Xel_CheckObj;
        each_element = here > Xel_SimpleCheck;
    }
};

struct DerivativeCheck {
    enum class Outcome { right, wrong, stopped, out_of_memory };

    FunctionGroup* groups[2];  // the constraints, which may have no rows, and the objective
    Surroundings at;
    Differences& differences;  // its intervals are found here
    Xel_Deriv_Check& record;   // the level in it tells what the caller may leave unset
    Xel_Comm* comm;
    Xel_CheckSpec spec;
    double f_prec;                        // the relative error of the functions
    double interval = std::sqrt(f_prec);  // of the check along a direction, relative
    // A derivative may be wrong by that much, relatively. Those of residuals are judged by the stricter one.
    double tolerance = eps_03;
    static constexpr double tolerance_of_residuals = eps_033;

    // Evaluates everything at the point, checks what spec asks for and estimates what is missing.
    Outcome run() { return evaluate() ? verify() : Outcome::stopped; }
    // The same in two steps: the values may show that the point is of no use. False when the caller wants to stop.
    [[nodiscard]] bool evaluate();
    Outcome verify();

    // Finds the intervals anew, unless they are the caller's, at a point where the functions are known.
    Outcome find_intervals();
};

}  // namespace xel::optim
