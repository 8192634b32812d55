// The caller's system of equations, in any of its four forms. Everything behind the public functions is written once,
// for this.
#pragma once

#include "frame/callers_function.hpp"
#include "frame/difference_jacobian.hpp"
#include "xel/c05.h"

namespace xel::roots {

// What is wanted of the caller's function; it may store a negative value in its place, to stop the solver.
namespace want {
inline constexpr Integer monitoring = 0, values = 1, derivatives = 2;
}

class CallersSystem {
public:
    CallersSystem(Xel_Equations f) noexcept : values_(f) {}
    CallersSystem(Xel_EquationsWithComm f, Xel_Comm* comm) noexcept : values_(f, comm) {}
    CallersSystem(Xel_EquationsJacobian f) noexcept : with_jacobian_(f) {}
    CallersSystem(Xel_EquationsJacobianWithComm f, Xel_Comm* comm) noexcept : with_jacobian_(f, comm) {}

    bool has_jacobian() const noexcept { return static_cast<bool>(with_jacobian_); }

    // The Jacobian's place is passed on only to the forms that have one.
    void operator()(Integer n, const double x[], double f[], double jacobian[], Integer stride, Integer* flag)
    {
        if (values_) values_(n, x, f, flag);
        else with_jacobian_(n, x, f, jacobian, stride, flag);
    }

    // The Jacobian by differences, for the forms that have none. Returns how many evaluations it took.
    Integer find_jacobian(const Differences& differences, Integer n, double x[], const double f[], double jacobian[],
                          Integer stride, Integer* flag, double displaced_f[], double kept_x[])
    {
        Integer evaluations = 0;
        const auto evaluate = [&](const double at[], double values[]) {
            ++evaluations;
            values_(n, at, values, flag);
            return *flag >= 0;
        };
        difference_jacobian(evaluate, differences, n, x, f, jacobian, stride, displaced_f, kept_x);
        return evaluations;
    }

private:
    CallersFunction<void(Integer, const double*, double*, Integer*)> values_;
    CallersFunction<void(Integer, const double*, double*, double*, Integer, Integer*)> with_jacobian_;
};

}  // namespace xel::roots
