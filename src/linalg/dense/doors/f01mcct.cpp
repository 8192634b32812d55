// f01mcc: factorises a symmetric positive-definite matrix of variable bandwidth as L D L'.
#include <cmath>

#include "linalg/dense/envelope.hpp"
#include "xel/f01.h"

// Factorises one row after another in packed storage. A zero or non-finite pivot ends the work,
// while a negative one is stored and reported and the loop goes on.
void f01mcc(Integer n, const double a[], Integer lal, const Integer row[], double al[], double d[], XelError* fail)
{
    const xel::Report report("f01mcc", fail);
    if (!xel::accepts_envelope(report, n, lal, row)) return;

    std::ptrdiff_t start = 0;
    // start is the sum of the lengths of the rows before: lengths 1, 2, 1 give 0, 1, 3.
    for (Integer i = 0; i < n; start += row[i++]) {
        const double pivot = xel::factorise_row(i, start, row, a, al, d);
        if (pivot == 0.0 || !std::isfinite(pivot)) return report.error<XE_NOT_POS_DEF>();
        d[i] = pivot;
        if (pivot < 0.0) report.error<XE_NOT_POS_DEF_FACT>();
    }
    report.success();
}
