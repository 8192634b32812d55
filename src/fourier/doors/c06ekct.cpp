// c06ekc: the circular convolution or correlation of two real sequences.
#include "fourier/one_sequence.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

namespace {

// x and y hold transforms in half-complex storage. y becomes their product, with x conjugated for the correlation, and
// x the conjugate of that product.
void multiply_transforms(bool conjugate_x, Integer n, double* x, double* y)
{
    x[0] = y[0] *= x[0];
    if (n % 2 == 0) x[n / 2] = y[n / 2] *= x[n / 2];
    for (Integer k = 1; k < (n + 1) / 2; ++k) {
        const Root a{x[k], conjugate_x ? -x[n - k] : x[n - k]};
        const Root product = Root{y[k], y[n - k]} * a;
        x[k] = y[k] = product.re;
        y[n - k] = product.im;
        x[n - k] = -product.im;
    }
}

}  // namespace

void c06ekc(Xel_ConvolutionOperation job, Integer n, double x[], double y[], XelError* fail)
{
    const xel::Report report("c06ekc", fail);
    if (!report.one_of("Operation", job, {Xel_Convolution, Xel_Correlation})) return;
    const SequenceLength length(report, n);
    if (!length) return;

    const double scale = unitary_scale(n);
    OneSequence sequence(Values::real, length);
    sequence.real_to_hermitian(x, 1.0);
    sequence.real_to_hermitian(y, scale);
    multiply_transforms(job == Xel_Correlation, n, x, y);
    sequence.hermitian_to_real(x, scale);
    report.success();
}
