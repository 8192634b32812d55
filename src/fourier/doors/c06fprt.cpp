// c06fpw, c06fpv, c06fpu, c06fpt, c06fps, c06fpr and c06fqw, c06fqv, c06fqu, c06fqt, c06fqs, c06fqr: single passes of
// many real and of many Hermitian transforms.
#include "fourier/half_complex.hpp"
#include "xel/internal/c06.h"

using namespace xel::fourier;

namespace {

// What a pass of radix p finds in its table block of l twiddle factors for each result.
struct Block {
    // Length of each of the p short transforms, and of each row of twiddle factors.
    std::ptrdiff_t l;
    ConstParts table;
    // Result 0 has no row in the block, hence j - 1: with l = 4, twiddle(2, 3) reads element 7.
    Root twiddle(Integer j, std::ptrdiff_t i) const { return load_pair<double>(table + ((j - 1) * l + i)); }
    // The returned function keeps a pointer to this block, so the block must outlive it.
    auto twiddles() const
    {
        return [this](Integer j, std::ptrdiff_t i) { return twiddle(j, i); };
    }
    // Root r is the first entry of row r, so r must be at least 1; r = 0 would index before the
    // block.
    auto roots() const
    {
        return [this](Integer r) { return twiddle(r, 0); };
    }
};

// Joins p transforms of length l into one of length p * l, separately for each lane. The parts lie
// interleaved in x, while the result runs through y with stride lanes. x and y must be different
// arrays.
void real_pass(const double* x, double* y, std::ptrdiff_t lanes, Integer p, std::ptrdiff_t l, ConstParts table)
{
    const Block block{l, table};
    for (std::ptrdiff_t k = 0; k < lanes; ++k) {
        // With lanes = 2, p = 3 and l = 4, part 1 of lane 0 starts at x[2] and steps by 6; its
        // result takes every second element of y.
        const auto part = [&](Integer j) { return HalfComplex<const double>{x + (j * lanes + k), p * lanes, l}; };
        join(p, l, block.roots(), block.twiddles(), part, HalfComplex<double>{y + k, lanes, p * l});
    }
}

// Runs the other way from real_pass: one half-complex sequence of length p * l in x is split into
// p interleaved ones of length l in y.
void hermitian_pass(const double* x, double* y, std::ptrdiff_t lanes, Integer p, std::ptrdiff_t l, ConstParts table)
{
    const Block block{l, table};
    for (std::ptrdiff_t k = 0; k < lanes; ++k) {
        // The parts are written with the wide stride p * lanes, the layout that real_pass reads.
        const auto part = [&](Integer j) { return HalfComplex<double>{y + (j * lanes + k), p * lanes, l, 0.5}; };
        split(p, l, block.roots(), block.twiddles(), part, HalfComplex<const double>{x + k, lanes, p * l, 0.5});
    }
}

}  // namespace

// The entry points with a fixed radix, 2 to 6, differ only in the p they pass on; wr and wi must
// point at the block of this pass, not at the start of the whole table.
void c06fpw(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[])
{
    real_pass(x, y, lanes, 2, l, {wr, wi});
}
void c06fpv(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[])
{
    real_pass(x, y, lanes, 3, l, {wr, wi});
}
void c06fpu(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[])
{
    real_pass(x, y, lanes, 4, l, {wr, wi});
}
void c06fpt(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[])
{
    real_pass(x, y, lanes, 5, l, {wr, wi});
}
void c06fps(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[])
{
    real_pass(x, y, lanes, 6, l, {wr, wi});
}
// Takes the radix from the caller, for factors without an entry point of their own.
void c06fpr(const double x[], double y[], Integer lanes, Integer p, Integer l, const double wr[], const double wi[])
{
    real_pass(x, y, lanes, p, l, {wr, wi});
}

void c06fqw(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[])
{
    hermitian_pass(x, y, lanes, 2, l, {wr, wi});
}
void c06fqv(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[])
{
    hermitian_pass(x, y, lanes, 3, l, {wr, wi});
}
void c06fqu(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[])
{
    hermitian_pass(x, y, lanes, 4, l, {wr, wi});
}
void c06fqt(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[])
{
    hermitian_pass(x, y, lanes, 5, l, {wr, wi});
}
void c06fqs(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[])
{
    hermitian_pass(x, y, lanes, 6, l, {wr, wi});
}
void c06fqr(const double x[], double y[], Integer lanes, Integer p, Integer l, const double wr[], const double wi[])
{
    hermitian_pass(x, y, lanes, p, l, {wr, wi});
}
