/*
 * Copies the caller's rows into arrays of its own, with row numbers from 0, and changes their
 * units there. Each scale_by works on what the last one left, so units multiply, until elements
 * and bounds are read from the source again. The source is only referred to, and must outlive the
 * copy.
 */
#include "optim/sparse_nlp/program_copy.hpp"

#include <algorithm>

namespace xel::optim::sparse {

ProgramCopy::ProgramCopy(const GivenNonlinearProgram& source, double infinity)
    : source_(source),
      memory_(array(program.a.value, source.ka[source.n]), array(program.a.row, source.ka[source.n]),
              array(program.a.start, std::ptrdiff_t{source.n} + 1),
              array(program.lower, std::ptrdiff_t{source.n} + source.m),
              array(program.upper, std::ptrdiff_t{source.n} + source.m),
              array(program.x, std::ptrdiff_t{source.n} + source.m),
              array(program.status, std::ptrdiff_t{source.n} + source.m), array(kind, source.m))
{
    // Without memory nothing is filled in: test the object before use.
    if (!memory_) return;
    const Integer n = source.n, m = source.m;
    program.a.m = m;
    program.a.n = n;
    std::transform(source.ha, source.ha + source.ka[n], program.a.row, [](Integer row) { return row - 1; });
    std::copy_n(source.ka, n + 1, program.a.start);
    program.infinity = infinity;
    // Reads program.infinity, so that is set before.
    return_to_caller_units();
    program.nonlinear = source.nonlinear_variables();
    // Rows count from 1 in iobj and stand behind the variables: with n = 10, row 3 becomes 12.
    if (source.iobj > 0) program.objective = n + source.iobj - 1;
    find_row_kinds(program, kind);
}

// Derivatives from set_jacobian are overwritten too, but program.x stays as it is.
void ProgramCopy::return_to_caller_units()
{
    std::copy_n(source_.a, source_.ka[source_.n], program.a.value);
    for (Integer j = 0; j < source_.n + source_.m; ++j) {
        program.lower[j] = source_.has_lower(j) ? source_.bl[j] : -program.infinity;
        program.upper[j] = source_.has_upper(j) ? source_.bu[j] : program.infinity;
    }
}

void ProgramCopy::scale_by(const double scale[])
{
    const ColumnMatrix& a = program.a;
    // With scales 4 for the column and 2 for the row, an element 3 becomes 6; x = 8 becomes 2, and
    // their product 24 becomes 12, as the row's own value does.
    for (Integer j = 0; j < a.n; ++j)
        for (Integer k = a.start[j]; k < a.start[j + 1]; ++k) a.value[k] *= scale[j] / scale[a.n + a.row[k]];
    for (Integer j = 0; j < a.variables(); ++j) {
        program.x[j] /= scale[j];
        // Divided, a missing bound would no longer lie at infinity.
        if (program.has_lower(j)) program.lower[j] /= scale[j];
        if (program.has_upper(j)) program.upper[j] /= scale[j];
    }
}

}  // namespace xel::optim::sparse
