// f04afc: solves A X = B with the factor of f03aec and iterative refinement.
#include "frame/report.hpp"
#include "linalg/dense/linear_equations.hpp"
#include "xel/f04.h"

void f04afc(Integer n, Integer nrhs, const double a[], Integer tda, const double diag_inv[], const double b[],
            Integer tdb, double x[], Integer tdx, double r[], Integer tdr, Integer* its, XelError* fail)
{
    xel::Report("f04afc", fail)
        .conclude(xel::refine_definite({n, nrhs, {{a, tda}, true}, {b, tdb}, {x, tdx}, {r, tdr}}, diag_inv, *its));
}
