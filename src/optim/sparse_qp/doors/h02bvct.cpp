// h02bvc: frees the arrays that h02buc returned.
#include "optim/sparse_qp/mps_call.hpp"

void h02bvc(double** a, double** bl, double** bu, Boolean** intvar, double** cvec, double** x)
{
    xel::optim::free_given(a, bl, bu, intvar, cvec, x);
}
