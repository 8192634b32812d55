// The caller's function, in either of its forms, and the count of its evaluations. Everything behind the public
// functions is written once, for this.
#pragma once

#include <cstdint>

#include "xel/d01.h"

namespace xel {

// Point: the arguments that say where the function is wanted.
template <class... Point>
class CallersFunction {
public:
    using Plain = double (*)(Point...);
    using WithComm = double (*)(Point..., Xel_Comm*);

    CallersFunction(Plain f) noexcept : plain_(f) {}
    CallersFunction(WithComm f, Xel_Comm* comm) noexcept : with_comm_(f), comm_(comm) {}

    double operator()(Point... point)
    {
        evaluations_ += evaluations_ != INT32_MAX;
        return with_comm_ != nullptr ? with_comm_(point..., comm_) : plain_(point...);
    }

    // Stays at the largest Integer once it is there.
    Integer evaluations() const noexcept { return evaluations_; }

private:
    Plain plain_ = nullptr;
    WithComm with_comm_ = nullptr;
    Xel_Comm* comm_ = nullptr;
    Integer evaluations_ = 0;
};

using Integrand = CallersFunction<double>;
using PointIntegrand = CallersFunction<Integer, const double*>;  // the number of coordinates, and these

}  // namespace xel
