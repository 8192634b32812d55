// g13exy: the condition of a triangle.
#include "frame/workspace.hpp"
#include "stats/timeseries/square_root_step.hpp"
#include "xel/internal/g13.h"

// Estimates the condition of a triangle, viewing an upper one in reverse so that the same routine
// can serve both kinds. The code is 0 for a positive result, 1 otherwise and 2 without workspace;
// rcond stays 0 unless the code is 0.
void g13exy(MatrixKind kind, Integer n, const double t[], Integer tdt, double* rcond, Integer* code)
{
    *rcond = 0.0;
    *code = 2;
    const xel::Workspace<double> column(n);
    if (!column) return;
    const xel::MatrixView<const double> triangle{t, tdt};
    const double found =
        xel::stats::triangle_condition(n, kind == UpperTriangular ? triangle.reversed(n) : triangle, column);
    *code = found > 0.0 ? 0 : 1;
    if (found > 0.0) *rcond = found;
}
