// Nonlinear programs whose variables come in very different units, as moles beside pascals, or lie far from the origin,
// as seconds since 1970. They are solved in units that suit each variable, and from where it is. F and the constraints
// keep theirs.
//
//     Units units(n);
//     if (!units || !choose_units(program, units)) ... no memory ...
//     if (units.are_callers()) ... solve the program as it is ...
//     const RescaledProgram rescaled(program, units, h);
//     if (!rescaled) ... no memory ...
//     ... solve that, with the same functions; reports go through rescaled.callers ...
#pragma once

#include "optim/dense_nlp/differences.hpp"
#include "optim/dense_nlp/smooth_program.hpp"

namespace xel::optim {

// Chooses units where the sizes of the variables differ enough, or where some lie far from the origin. Returns false
// without memory.
bool choose_units(const SmoothProgram& program, Units& units);

// The program in other units. As long as it lives, its functions take points in these, and h, the factor of a Hessian
// in the natural order, has them; then x and h go back to the caller.
class RescaledProgram {
public:
    RescaledProgram(const SmoothProgram& program, const Units& units, const MatrixView<double>& h);
    ~RescaledProgram();
    RescaledProgram(const RescaledProgram&) = delete;
    RescaledProgram& operator=(const RescaledProgram&) = delete;
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // The caller's difference intervals are relative to 1 + |x_j| in the caller's units.
    void take_intervals(Differences& differences) const;

    const CallersView callers;
    // Its variables, linear constraints and bounds, with rows of n elements.
    double *x = nullptr, *a = nullptr, *bl = nullptr, *bu = nullptr;

private:
    const MatrixView<double> h_;
    FunctionGroup &objective_, &constraints_;
    double* point_ = nullptr;
    const WorkArrays memory_;
};

}  // namespace xel::optim
