// The caller's system of equations, in any of its four forms. Everything behind the public functions is written once,
// for this.
#pragma once

#include "xel/c05.h"

namespace xel {

// What is wanted of the caller's function; it may store a negative value in its place, to stop the solver.
namespace want {
inline constexpr Integer monitoring = 0, values = 1, derivatives = 2;
}

class CallersSystem {
public:
    CallersSystem(Xel_Equations f) noexcept : plain_(f) {}
    CallersSystem(Xel_EquationsWithComm f, Xel_Comm* comm) noexcept : with_comm_(f), comm_(comm) {}
    CallersSystem(Xel_EquationsJacobian f) noexcept : jacobian_(f) {}
    CallersSystem(Xel_EquationsJacobianWithComm f, Xel_Comm* comm) noexcept : jacobian_with_comm_(f), comm_(comm) {}

    bool has_jacobian() const noexcept { return jacobian_ != nullptr || jacobian_with_comm_ != nullptr; }

    // The Jacobian's place is passed on only to the forms that have one.
    void operator()(Integer n, const double x[], double f[], double jacobian[], Integer stride, Integer* flag) const
    {
        if (plain_ != nullptr) plain_(n, x, f, flag);
        else if (with_comm_ != nullptr) with_comm_(n, x, f, flag, comm_);
        else if (jacobian_ != nullptr) jacobian_(n, x, f, jacobian, stride, flag);
        else jacobian_with_comm_(n, x, f, jacobian, stride, flag, comm_);
    }

private:
    Xel_Equations plain_ = nullptr;
    Xel_EquationsWithComm with_comm_ = nullptr;
    Xel_EquationsJacobian jacobian_ = nullptr;
    Xel_EquationsJacobianWithComm jacobian_with_comm_ = nullptr;
    Xel_Comm* comm_ = nullptr;
};

}  // namespace xel
