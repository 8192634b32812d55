// f01sbt: replaces a column of a matrix factorised by f01say.
#include "optim/sparse_qp/doors/lu_parameters.hpp"
#include "optim/sparse_qp/lu_solve.hpp"
#include "xel/internal/f01.h"

using namespace xel::optim::sparse;

void f01sbt(Integer mode1, Integer mode2, Integer m, Integer n, Integer jrep, double v[], double* /*w*/, Integer la,
            Integer iparm[], double rparm[], double val[], Integer rowidx[], Integer colidx[], Integer rowperm[],
            Integer colperm[], const Integer colcount[], Integer rowcount[], Integer colstart[], Integer rowstart[],
            Integer* info, double* diag, double* vnorm)
{
    const LuParameters parameters(iparm, rparm);
    LuFactors f = factors_in(m, n, la, val, rowidx, colidx, rowperm, colperm, colcount, rowcount, colstart, rowstart);
    // The state that the previous call left in the parameters has to be in f before it is solved
    // with or changed.
    parameters.restore(f);

    // With mode2 = 1 the column comes in v as it is in the matrix and is solved with L in place.
    // With 0 no column is passed on, and with other values v goes on unchanged.
    if (mode2 == 1 && jrep >= 1 && jrep <= n) solve_l(f, rparm[2], Numbered(v));
    const LuReplacement replacement =
        replace_column(f, parameters.settings(), jrep, mode1 != 0, {Numbered<const double>(mode2 == 0 ? nullptr : v)});
    parameters.store(f);
    // Counted whatever the outcome of the replacement.
    ++parameters.replacements();
    *info = parameters.outcome() = static_cast<Integer>(replacement.change);
    *diag = replacement.diagonal;
    *vnorm = replacement.norm;
}
