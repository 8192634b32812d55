// f02wec: the singular value decomposition of a real matrix.
#include "linalg/dense/singular_value_doors.hpp"
#include "xel/f02.h"

// Hands everything to general_svd, which f02xec shares; the text "tdpt" goes along with the value
// because the complex door calls the same argument "tdph".
void f02wec(Integer m, Integer n, double a[], Integer tda, Integer ncolb, double b[], Integer tdb, Boolean wantq,
            double q[], Integer tdq, double sv[], Boolean wantp, double pt[], Integer tdpt, Integer* iter, double e[],
            Integer* failinfo, XelError* fail)
{
    xel::general_svd(xel::Report("f02wec", fail), m, n, a, tda, ncolb, b, tdb, wantq, q, tdq, sv, wantp, "tdpt", pt,
                     tdpt, iter, e, failinfo);
}
