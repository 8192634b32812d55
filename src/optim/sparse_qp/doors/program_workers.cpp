// e04nlu, e04nmk, e04nms, e04nmt, e04nmy, e04nmz, e04nkk, e04nkn: the variables of sparse programs, their states,
// violations and names, and columns of the matrix.
#include <algorithm>
#include <cstring>

#include "optim/sparse_qp/pivot_order.hpp"
#include "optim/sparse_qp/printed_words.hpp"
#include "optim/sparse_qp/program_summary.hpp"
#include "xel/internal/e04.h"

using namespace xel::optim::sparse;

// With Xel_StatesInternal, states below superbasic are worked out afresh from the bounds and x,
// while superbasic and higher ones stay. Any other job turns the states into the caller's codes,
// without reading bl, bu or x.
void e04nlu(Integer job, Integer nb, const double bl[], const double bu[], Integer vstate[], const double x[])
{
    for (Integer j = 0; j < nb; ++j) {
        const Status now = static_cast<Status>(vstate[j]);
        if (job != Xel_StatesInternal) vstate[j] = static_cast<Integer>(as_callers_see(now));
        else if (now < Status::superbasic) vstate[j] = static_cast<Integer>(nonbasic_status(bl[j], bu[j], x[j]));
    }
}

void e04nmk(Integer nv, const double bl[], const double bu[], const double x[], double* viol, Integer* jviol)
{
    const Violation worst = worst_bound(nv, x, bl, bu);
    *viol = worst.size;
    *jviol = worst.variable;
}

void e04nms(Integer nv, Integer jobj, const double bl[], const double bu[], const double rc[], const double x[],
            double* dinf, Integer* jdinf)
{
    // jobj counts from 1 and worst_reduced_cost from 0, so 5 is passed as 4. The variable it
    // returns is handed on without such a shift.
    const Violation worst = worst_reduced_cost(nv, jobj - 1, x, bl, bu, rc);
    *dinf = worst.size;
    *jdinf = worst.variable;
}

void e04nmt(Integer nbs, Integer m, Integer /*nb*/, Integer vstate[], const Integer perm[], Integer bslist[],
            Integer /*ssave*/[], Integer bswork[], Integer* nswap)
{
    *nswap = take_pivot_order<1>(m, nbs, perm, bslist, vstate, bswork);
}

void e04nmy(Integer j, Integer m, Integer n, Integer /*ne*/, Integer /*nka*/, const double a[], const Integer ha[],
            const Integer ka[], double y[])
{
    // Only the column's own elements are visited below, so the other places must be zeroed first.
    // Values are assigned, not added.
    std::fill_n(y, m, 0.0);
    columns_in(m, n, a, ha, ka).each(j - 1, [&](Integer i, double value) { y[i] = value; });
}

// list counts from 1. With list {3, 1} and packed {7, 9}, scattering sets full[2] to 7 and full[0]
// to 9, and places not listed keep their values. Gathering reads those same places into packed.
void e04nmz(Boolean scatter, Integer k, Integer /*nfull*/, const Integer list[], double packed[], double full[])
{
    for (Integer i = 0; i < k; ++i)
        if (scatter) full[list[i] - 1] = packed[i];
        else packed[i] = full[list[i] - 1];
}

void e04nkk(Integer j, Integer iobj, Integer n, char* const crnames[], char name[9])
{
    name_variable(j - 1, n, iobj, crnames, name);
}

// The name has to fit in 12 characters and the final null, as strcpy checks no length.
void e04nkn(Integer kind, Integer k, char text[13]) { std::strcpy(text, name_of_status(k, kind == Xel_SparseFP)); }
