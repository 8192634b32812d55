// e04myc: frees the arrays that e04mzc returned.
#include "optim/sparse_qp/mps_call.hpp"

void e04myc(double** a, Integer** ha, Integer** ka, double** bl, double** bu, double** xs)
{
    xel::optim::free_given(a, ha, ka, bl, bu, xs);
}
