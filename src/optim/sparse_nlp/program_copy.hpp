// The rows of a nonlinear program in the form that the pieces for linear programs take. A copy, whose bounds, elements
// and units may change.
#pragma once

#include "frame/workspace.hpp"
#include "optim/sparse_nlp/nonlinear_functions.hpp"
#include "optim/sparse_qp/crash.hpp"

namespace xel::optim::sparse {

class ProgramCopy {
public:
    // Bounds that are none lie at infinity.
    ProgramCopy(const GivenNonlinearProgram& source, double infinity);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // next() gives the elements that stand for derivatives, column by column. Until then they are the caller's.
    template <class Next>
    void set_jacobian(Next&& next)
    {
        for (Integer j = 0; j < source_.njnln; ++j)
            for (Integer k = source_.ka[j]; k < source_.ka[j + 1]; ++k)
                if (source_.is_jacobian(j, k)) program.a.value[k] = next();
    }

    // Takes the program to other units: scale is that of the variables, then of the rows.
    void scale_by(const double scale[]);
    // The elements and bounds are the caller's again.
    void return_to_caller_units();

    Program program{};
    RowKind* kind;

private:
    const GivenNonlinearProgram& source_;
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
