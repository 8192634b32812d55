// Nonlinear programs whose variables come in very different units, as moles beside pascals. They are solved in units that
// suit each variable. F and the constraints keep theirs.
//
//     Units units(n);
//     if (!units || !choose_units(program, units)) ... no memory ...
//     if (units.are_callers()) ... solve the program as it is ...
//     const RescaledProgram rescaled(program, units);
//     if (!rescaled) ... no memory ...
//     ... solve rescaled.arguments, with the same functions; reports go through rescaled.callers ...
#pragma once

#include "optim/dense_nlp/smooth_program.hpp"

namespace xel::optim {

// Chooses units where the sizes of the variables differ enough. False: no memory.
[[nodiscard]] bool choose_units(const SmoothProgram& program, Units& units);

// The program in other units. As long as it lives, its functions take points in these; then x goes back to the caller.
class RescaledProgram {
public:
    RescaledProgram(const SmoothProgram& program, const Units& units);
    ~RescaledProgram();
    RescaledProgram(const RescaledProgram&) = delete;
    RescaledProgram& operator=(const RescaledProgram&) = delete;
    explicit operator bool() const { return static_cast<bool>(memory_); }

    const CallersView callers;
    // Its variables, linear constraints and bounds, with rows of n elements.
    double *x = nullptr, *a = nullptr, *bl = nullptr, *bu = nullptr;

private:
    FunctionGroup &objective_, &constraints_;
    double *slopes_ = nullptr, *jacobian_ = nullptr, *point_ = nullptr;
    const WorkArrays memory_;
};

}  // namespace xel::optim
