// What the solvers of linear and quadratic programs trace about changes of their working set.
#pragma once

#include <algorithm>

#include "optim/dense_qp/trace.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

// Constraint j, numbered from 0, is about to enter the set.
inline void trace_addition(const Trace& trace, const WorkingSet& set, std::ptrdiff_t j)
{
    if (!trace.has(1)) return;
    const bool is_bound = j < set.n;
    trace.line(1, "\ne04nfr:\n  %s added\n", is_bound ? "Simple bound" : "General constraint");
    trace.line(1, "  nactiv = %1ld  nrz = %1ld  nz = %1ld  nfree = %1ld", set.nactiv, set.nrz, set.nz(), set.nfree);
    if (is_bound) trace.line(1, "  ifix = %1ld", std::find(set.kx, set.kx + set.nfree, j + 1) - set.kx + 1);
    else trace.line(1, "  iadd = %1ld", j - set.n + 1);
    trace.line(1, "  jadd = %1ld  unitq = %s\n", j + 1, word_for(set.unitq));
}

// A general constraint depends on the set; size is what it has beside it. blank: before each number.
inline void trace_rejection(const Trace& trace, const char* routine, const char* blank, const WorkingSet& set,
                            double size)
{
    trace.line(1, "%s:\n  Dependent constraint rejected.\n  asize = %s%.2e", routine, blank, set.asize);
    if (set.nactiv > 0) trace.line(1, "  dtmax = %s%.2e  dtmin = %s%.2e", blank, set.dtmax, blank, set.dtmin);
    trace.line(1, "  dtnew = %s%.2e\n", blank, size);
}

}  // namespace xel::optim
