// A caller's function in either of its forms: with the caller's record as its last argument, or without. What calls it
// is written once, for this.
//
//     using Integrand = CallersFunction<double(double)>;
//     integrate(f, a, b);           from a public function that takes double (*f)(double x)
//     integrate({f, comm}, a, b);   from one that takes double (*f)(double x, Xel_Comm* comm) and the record
#pragma once

#include <cstdint>

#include "xel/types.h"

namespace xel {

template <class Signature>
class CallersFunction;

template <class Result, class... Arguments>
class CallersFunction<Result(Arguments...)> {
public:
    using Plain = Result (*)(Arguments...);
    using WithComm = Result (*)(Arguments..., Xel_Comm*);

    CallersFunction() noexcept = default;  // none
    CallersFunction(Plain f) noexcept : plain_(f) {}
    CallersFunction(WithComm f, Xel_Comm* comm) noexcept : with_comm_(f), comm_(comm) {}

    explicit operator bool() const noexcept { return plain_ != nullptr || with_comm_ != nullptr; }

    Result operator()(Arguments... arguments)
    {
        evaluations_ += evaluations_ != INT32_MAX;
        return with_comm_ != nullptr ? with_comm_(arguments..., comm_) : plain_(arguments...);
    }

    // How often the function was called. The count stays at the largest Integer once it is there.
    Integer evaluations() const noexcept { return evaluations_; }

private:
    Plain plain_ = nullptr;
    WithComm with_comm_ = nullptr;
    Xel_Comm* comm_ = nullptr;
    Integer evaluations_ = 0;
};

}  // namespace xel
