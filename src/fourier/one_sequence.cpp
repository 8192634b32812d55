/*
 * Validates the length of a single sequence and runs its transform, through the engine if there is
 * one, else by in-place passes, reordering and scaling. SequenceLength fills the factor lists that
 * OneSequence refers to, so it must be valid and outlive the OneSequence.
 */
#include "fourier/one_sequence.hpp"

namespace xel::fourier {
namespace {

void multiply(Integer n, double* x, double scale)
{
    for (Integer i = 0; i < n; ++i) x[i] *= scale;
}

void put_in_order(Integer n, double* x, double* y, const InPlaceFactors& factors)
{
    reorder(n, x, y, factors.permutation, factors.square_root, factors.free);
}

}  // namespace

// Runs while valid_ is initialised, so n_ and factors_ must stay declared before it.
bool SequenceLength::accept(const Report& report)
{
    if (n_ <= 1) return report.refuse<XE_INT_ARG_LE>("n", "1", "n", n_);
    const Integer code = factors_.find(n_);
    if (code == XE_C06_FACTOR_GT) report.error<XE_C06_FACTOR_GT>();
    if (code == XE_C06_TOO_MANY_FACTORS) report.error<XE_C06_TOO_MANY_FACTORS>(InPlaceFactors::most);
    return code == XE_NOERROR;
}

void OneSequence::complex_to_complex(double* x, double* y, double scale)
{
    if (engine_) return engine_->complex_to_complex(1, {x, y}, scale);
    complex_passes(n_, x, y, factors_.passes);
    put_in_order(n_, x, y, factors_);
    multiply(n_, x, scale);
    multiply(n_, y, scale);
}

void OneSequence::real_to_hermitian(double* x, double scale)
{
    if (engine_) return engine_->real_to_hermitian(1, x, scale);
    // The order comes first here, because real_passes joins ever longer parts, starting from
    // single elements.
    put_in_order(n_, x, nullptr, factors_);
    real_passes(n_, x, factors_.passes);
    multiply(n_, x, scale);
}

void OneSequence::hermitian_to_real(double* x, double scale)
{
    if (engine_) return engine_->hermitian_to_real(1, x, scale);
    hermitian_passes(n_, x, factors_.passes);
    put_in_order(n_, x, nullptr, factors_);
    multiply(n_, x, scale);
}

}  // namespace xel::fourier
