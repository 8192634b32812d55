// f01aec: reduces a symmetric-definite eigenproblem to a standard one.
#include "frame/report.hpp"
#include "linalg/dense/definite_pencil.hpp"
#include "xel/internal/f01.h"

void f01aec(Integer n, double a[], Integer tda, double b[], Integer tdb, double dl[], XelError* fail)
{
    const xel::Report report("f01aec", fail);
    if (!xel::reduce_to_standard_problem(n, a, tda, b, tdb, dl)) return report.error<XE_NOT_POS_DEF>();
    report.success();
}
