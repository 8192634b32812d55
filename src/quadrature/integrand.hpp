// The caller's function of one variable, in either of its forms, and the count of its evaluations. Everything behind
// the public functions is written once, for this.
#pragma once

#include <cstdint>

#include "xel/d01.h"

namespace xel {

class Integrand {
public:
    Integrand(Xel_Integrand f) noexcept : plain_(f) {}
    Integrand(Xel_IntegrandWithComm f, Xel_Comm* comm) noexcept : with_comm_(f), comm_(comm) {}

    double operator()(double x)
    {
        evaluations_ += evaluations_ != INT32_MAX;
        return with_comm_ != nullptr ? with_comm_(x, comm_) : plain_(x);
    }

    // Stays at the largest Integer once it is there.
    Integer evaluations() const noexcept { return evaluations_; }

private:
    Xel_Integrand plain_ = nullptr;
    Xel_IntegrandWithComm with_comm_ = nullptr;
    Xel_Comm* comm_ = nullptr;
    Integer evaluations_ = 0;
};

}  // namespace xel
