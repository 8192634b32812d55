// f01sbt: replaces a column of a matrix factorised by f01say.
#include "linalg/sparse/doors/lu_parameters.hpp"
#include "linalg/sparse/lu_solve.hpp"
#include "xel/internal/f01.h"

void f01sbt(Integer mode1, Integer mode2, Integer m, Integer n, Integer jrep, double v[], double* /*w*/, Integer la,
            Integer iparm[], double rparm[], double val[], Integer rowidx[], Integer colidx[], Integer rowperm[],
            Integer colperm[], const Integer colcount[], Integer rowcount[], Integer colstart[], Integer rowstart[],
            Integer* info, double* diag, double* vnorm)
{
    using namespace xel::sparse;
    const LuParameters parameters{iparm, rparm};
    LuFactors f = factors_in(m, n, la, val, rowidx, colidx, rowperm, colperm, colcount, rowcount, colstart, rowstart);
    parameters.restore(f);

    const bool is_column = jrep >= 1 && jrep <= n;
    // The solve works with subscripts counted from 1, so it has to come before U is renumbered for
    // the replacement.
    if (mode2 == 1 && is_column) solve_l<1>(f, parameters.drop_tolerance(), v);
    // With jrep outside 1 to n this value stands, and neither the factors nor v are touched.
    LuReplacement replacement{LuChange::no_column};
    if (is_column) {
        // The length of L before the replacement tells the old elements, which still count from 1,
        // from those that replace_column adds counting from 0. Only the latter are shifted below;
        // shifting all would spoil the old ones.
        const Integer l = f.l;
        renumber_upper_factor(f, count_from_0);
        // With mode2 = 0 a null pointer goes in place of v, so that v isn't used.
        replacement = replace_column(f, parameters.settings(), jrep - 1, mode1 != 0, {mode2 == 0 ? nullptr : v});
        renumber_upper_factor(f, count_from_1);
        count_new_l_from_1(f, l);
    }
    parameters.store(f);
    ++parameters.replacements();
    *info = parameters.outcome() = static_cast<Integer>(replacement.change);
    *diag = replacement.diagonal;
    *vnorm = replacement.norm;
}
