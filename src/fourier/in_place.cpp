/*
 * Transforms one sequence inside its own array, with one pass of butterflies for each small factor
 * of the length. InPlaceFactors::find must succeed first, since its lists steer the passes and the
 * reordering. Complex and Hermitian input go through passes of shrinking span and need reorder
 * afterwards; real input needs it before its passes of growing span. Each butterfly writes to the
 * places it has read, which works because any_butterfly buffers radices up to 19.
 */
#include "fourier/in_place.hpp"

#include <algorithm>
#include <utility>

#include "fourier/half_complex.hpp"

namespace xel::fourier {
namespace {

constexpr Integer largest = InPlaceFactors::largest;

void exchange(double* x, double* y, std::ptrdiff_t i, std::ptrdiff_t j)
{
    std::swap(x[i], x[j]);
    if (y != nullptr) std::swap(y[i], y[j]);
}

// Where an index comes from when the digits to the given bases (the first the fastest) are reversed.
std::ptrdiff_t reversed(std::ptrdiff_t index, const Integer* bases)
{
    // The first digit taken ends up as the slowest: with bases 2 and 3, index 1 gives 1, then 1 *
    // 3 + 0 = 3.
    std::ptrdiff_t result = 0;
    for (; *bases != 0; ++bases) {
        result = result * *bases + index % *bases;
        index /= *bases;
    }
    return result;
}

// The factors 2 that a radix 4 or 8 contains remain digits of their own: their results go to reversed places.
Integer slot(Integer radix, Integer r)
{
    // Reverses the bits of r: result 1 of radix 4 goes to place 2, result 3 of radix 8 to place 6.
    if (radix == 4) return (r & 1) << 1 | r >> 1;
    if (radix == 8) return (r & 1) << 2 | (r & 2) | r >> 2;
    return r;
}

// What the butterflies of one pass need: the roots of the radix and the twiddle factors of one offset.
class PassRoots {
public:
    PassRoots(Integer radix, Integer span) : radix_(radix), span_(span)
    {
        for (Integer r = 0; r < radix; ++r) of_radix_[r] = root_of_unity(r, radix);
    }
    void go_to(Integer offset)
    {
        twiddles_[1] = root_of_unity(offset, std::int64_t{radix_} * span_);
        // Factor 5 is factor 2 times factor 3: halving q keeps the chains of products short and
        // the rounding errors small. Factor 0 stays unset and must not be asked for.
        for (Integer q = 2; q < radix_; ++q) twiddles_[q] = twiddles_[q / 2] * twiddles_[q - q / 2];
    }
    auto roots() const
    {
        return [this](Integer r) { return of_radix_[r]; };
    }
    const Root& twiddle(Integer q) const { return twiddles_[q]; }

private:
    Integer radix_, span_;
    Root of_radix_[largest], twiddles_[largest];
};

template <class Pass>
void shrinking_passes(Integer n, const Integer* passes, const Pass& pass)
{
    // Entries of 1 are skipped: for n = 48 and the list 1, 4, 3, 1, 4 the spans are 12, 4 and 1.
    for (Integer span = n; *passes != 0; ++passes)
        if (*passes != 1) pass(span /= *passes, *passes);
}

// Runs join or split, whichever `step` is, on each block.
template <class Step>
void half_complex_pass(Integer n, double* x, Integer span, Integer radix, const Step& step)
{
    PassRoots roots(radix, span);
    const std::ptrdiff_t block = std::ptrdiff_t{radix} * span;
    for (std::ptrdiff_t start = 0; start < n; start += block) {
        const auto part = [&](Integer j) {
            return HalfComplex<double>{x + start + std::ptrdiff_t{slot(radix, j)} * span, 1, span};
        };
        Integer offset = 0;
        // Both join and split skip the twiddle factor when i or j is 0, so the factors left unset
        // at offset 0 are never read.
        const auto twiddle = [&](Integer j, std::ptrdiff_t i) {
            if (i != offset) roots.go_to(offset = static_cast<Integer>(i));
            return roots.twiddle(j);
        };
        step(roots.roots(), twiddle, part, HalfComplex<double>{x + start, 1, block});
    }
}

}  // namespace

Integer InPlaceFactors::find(Integer n, Integer largest_prime, Integer merged_power)
{
    Integer pairs[most / 2], singles[most];
    Integer pair_count = 0, single_count = 0;
    square_root = 1;
    Integer rest = n;
    for (Integer p = 2; rest > 1;) {
        while (p <= largest_prime && rest % p != 0) ++p;
        if (p > largest_prime) return XE_C06_FACTOR_GT;
        rest /= p;
        const bool pair = rest % p == 0;
        // Comes before anything is stored, so that neither array can overflow.
        if (2 * pair_count + single_count + (pair ? 2 : 1) > most) return XE_C06_TOO_MANY_FACTORS;
        if (pair) {
            rest /= p;
            square_root *= p;
            pairs[pair_count++] = p;
        } else {
            singles[single_count++] = p;
        }
    }

    // The outer primes mirror each other: n = 60 gives passes 2, 3, 5, 2, permutation 2, 15, 2 and
    // free 3, 5.
    Integer* end = std::reverse_copy(pairs, pairs + pair_count, passes);
    end = std::copy(singles, singles + single_count, end);
    *std::copy(pairs, pairs + pair_count, end) = 0;

    end = std::reverse_copy(pairs, pairs + pair_count, permutation);
    if (pair_count > 0 && single_count > 0) *end++ = n / square_root / square_root;
    *std::copy(pairs, pairs + pair_count, end) = 0;

    *std::copy(singles, singles + (single_count > 1 ? single_count : 0), free) = 0;

    // Neighbouring factors 2 merge into the last of them: 2, 2, 3, 2, 2 becomes 1, 4, 3, 1, 4.
    Integer power = 1;
    for (Integer* factor = passes; *factor != 0; ++factor) {
        if (*factor != 2) continue;
        power *= 2;
        const bool complete = power >= merged_power || factor[1] != 2;
        *factor = complete ? std::exchange(power, 1) : 1;
    }
    return XE_NOERROR;
}

void reverse_digits(Integer n, double* x, double* y, const Integer* permutation)
{
    if (*permutation == 0) return;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const std::ptrdiff_t j = reversed(i, permutation);
        // As the list is the same both ways, i is also the reversal of j; without this test each
        // pair would be exchanged twice, and so not at all.
        if (i < j) exchange(x, y, i, j);
    }
}

void reorder(Integer n, double* x, double* y, const Integer* permutation, Integer square_root, const Integer* free)
{
    reverse_digits(n, x, y, permutation);
    if (*free == 0) return;

    // The square-free part is one digit so far, in the middle; its own digits are reversed now. That is no exchange of
    // pairs, so each element is followed to where the exchanges made so far have put it.
    const std::ptrdiff_t stretch = square_root, digit = n / stretch / stretch;
    for (std::ptrdiff_t i = 1; i < digit; ++i) {
        // For bases 2 and 3, position 2 wants element 1, which the exchange at position 1 has
        // moved to 3, so the search goes on there.
        std::ptrdiff_t j = reversed(i, free);
        while (j < i) j = reversed(j, free);
        if (j == i) continue;
        for (std::ptrdiff_t start = 0; start < n; start += digit * stretch)
            for (std::ptrdiff_t a = start; a < start + stretch; ++a) exchange(x, y, a + i * stretch, a + j * stretch);
    }
}

void complex_pass(Integer n, double* x, double* y, Integer span, Integer radix)
{
    PassRoots roots(radix, span);
    const std::ptrdiff_t block = std::ptrdiff_t{radix} * span;
    // The offset is the outer loop so that its twiddle factors are computed once for all blocks.
    for (Integer offset = 0; offset < span; ++offset) {
        roots.go_to(offset);
        for (std::ptrdiff_t start = offset; start < n; start += block) {
            const Parts data{x + start, y + start};
            any_butterfly(
                radix, roots.roots(), [&](Integer q) { return load_pair<double>(data + std::ptrdiff_t{q} * span); },
                [&](Integer r, const Root& value) {
                    store_pair(data + std::ptrdiff_t{slot(radix, r)} * span,
                               offset == 0 || r == 0 ? value : value * roots.twiddle(r));
                });
        }
    }
}

void real_pass(Integer n, double* x, Integer span, Integer radix)
{
    half_complex_pass(n, x, span, radix,
                      [&](const auto& root, const auto& twiddle, const auto& part, const auto& whole) {
                          join(radix, span, root, twiddle, part, whole);
                      });
}

void hermitian_pass(Integer n, double* x, Integer span, Integer radix)
{
    half_complex_pass(n, x, span, radix,
                      [&](const auto& root, const auto& twiddle, const auto& part, const auto& whole) {
                          split(radix, span, root, twiddle, part, whole);
                      });
}

void complex_passes(Integer n, double* x, double* y, const Integer* passes)
{
    shrinking_passes(n, passes, [&](Integer span, Integer radix) { complex_pass(n, x, y, span, radix); });
}

void hermitian_passes(Integer n, double* x, const Integer* passes)
{
    shrinking_passes(n, passes, [&](Integer span, Integer radix) { hermitian_pass(n, x, span, radix); });
}

void real_passes(Integer n, double* x, const Integer* passes)
{
    // Spans are the products of the radices already done: 1, 4 and 12 for the list 1, 4, 3, 1, 4.
    for (Integer span = 1; *passes != 0; span *= *passes++)
        if (*passes != 1) real_pass(n, x, span, *passes);
}

}  // namespace xel::fourier
