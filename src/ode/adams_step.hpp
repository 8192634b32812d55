// One step of the Adams methods of order 1 to 12 in terms of modified divided differences: predict, evaluate, correct,
// evaluate (L. F. Shampine and M. K. Gordon, Computer solution of ordinary differential equations, 1975).
//
//   begin     is_too_short        t + h can't be told from t: crash, h says which step could
//             drowns_in_rounding  the tolerance asks for more than y has digits: crash, eps says which one doesn't
//             the first step comes from AdamsStart
//   attempt   coefficients, prediction
//   judge     lower_order_does    errors of the two lower orders are no larger: the next attempt or step is of
//                                 order k - 1
//             error > eps         reject: half the step; from the third time on at order 1. is_too_short: crash
//   correct   has_finite_slopes   if not, the step is taken back and rejected as well
//   reject    has_finite_slopes   if not, sums carry their rounding errors along from then on
//   finish    choose_order        up, down or neither, whichever has the smallest error; up with every step in the
//                                 start phase, which ends with the first failure or lower order
//             step size           twice as long if the error allows it, shorter if it has to be, else the same: equal
//                                 steps keep their coefficients
#pragma once

#include "ode/adams_start.hpp"

namespace xel::ode {

// What a step changes beyond the vectors.
struct AdamsScalars {
    double &t, &h;  // where the step begins or ends, and its size
    double& eps;    // the tolerance, in units of the weights
    Integer &succeeded, &failed;
    Boolean& crashed;  // the step or the tolerance is too small; h or eps says what would do
};

class AdamsStep {
public:
    AdamsStep(const AdamsVectors& at, const AdamsScalars& now, Xel_Adams_Step& method, Xel_Adams_Trial& trial,
              Xel_Adams_Start& start)
        : at_(at), now_(now), c_(method), trial_(trial), start_(start)
    {
    }

    // Begins a step, or goes on with the answer to a request: what it needs next, at point t. With none the step is
    // complete, or has crashed.
    AdamsRequest begin(double& t);
    AdamsRequest go_on(AdamsRequest answered, double& t);

private:
    struct Next {
        Integer order;
        double error;
    };

    bool is_too_short(double h) const;
    AdamsStart start_estimate() const;
    void start_method();
    AdamsRequest attempt(double& t);
    void choose_coefficients();
    void begin_step_size();
    void raise_order();
    void predict();
    AdamsRequest judge(double& t);
    void correct();
    bool has_finite_slopes() const;
    AdamsRequest take_back(double& t);
    AdamsRequest reject(double& t);
    void finish();
    Next choose_order() const;

    bool lower_order_does(double err_km2) const;
    double norm_of_error(const double v[]) const;
    double* column(Integer j) const { return at_.column(j); }

    const AdamsVectors& at_;   // the vectors of the integration
    const AdamsScalars& now_;  // what the step changes beyond them
    Xel_Adams_Step& c_;        // the coefficients, kept from step to step
    Xel_Adams_Trial& trial_;
    Xel_Adams_Start& start_;
};

}  // namespace xel::ode
