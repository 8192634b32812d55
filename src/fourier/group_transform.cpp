#include "fourier/group_transform.hpp"

#include <algorithm>
#include <utility>

#include "fourier/butterflies.hpp"

namespace xel::fourier {
namespace {

constexpr Integer largest_direct_factor = 100;
constexpr Integer longest_convolution = Integer{1} << 30;

// The shortest power of 2 that holds a sequence of length n and its chirp on both sides; -1 if there is none.
Integer convolution_length(Integer n)
{
    if (n > longest_convolution / 2) return -1;
    Integer length = 2;
    while (length < 2 * n) length *= 2;
    return length;
}

// Multiplies row j by root j, for all sequences. The result is in data, what was there in spare.
void turn_rows(std::ptrdiff_t rows, std::ptrdiff_t lanes, const Root* roots, Parts& data, Parts& spare)
{
    on_widest_unit([&]<int Width>() XEL_INLINE_LAMBDA {
        for (std::ptrdiff_t j = 0; j < rows; ++j) {
            const Root root = roots[j];
            sweep<Width>(lanes, [&]<class V>(std::ptrdiff_t k, Of<V>) XEL_INLINE_LAMBDA {
                store_pair(spare + (j * lanes + k), load_pair<V>(data + (j * lanes + k)) * root);
            });
        }
    });
    std::swap(data, spare);
}

}  // namespace

GroupTransform::GroupTransform(Integer n, const double* table)
    : n_(n), length_(n), factors_(table != nullptr ? table_factors(n) : factorise(n, {8, 4, 2, 3, 5})), table_(table)
{
    if (factors_.largest() <= largest_direct_factor) return;
    length_ = convolution_length(n);
    if (length_ > 0) factors_ = factorise(length_, {8, 4, 2});
    table_ = nullptr;
}

void GroupTransform::lay_out(Arena& arena)
{
    if (table_ == nullptr) own_table_ = arena.take(2 * std::int64_t{length_});
    if (length_ == n_) return;
    chirp_ = arena.take_roots(n_);
    response_ = arena.take_roots(length_);
}

void GroupTransform::make_chirp(Parts data, Parts spare)
{
    fill_table(length_, factors_, own_table_, [&](std::int64_t e) { return root_of_unity(e, length_); });
    const std::int64_t period = 2 * std::int64_t{n_};
    std::fill_n(data.re, length_, 0.0);
    std::fill_n(data.im, length_, 0.0);
    for (std::int64_t j = 0; j < n_; ++j) {
        chirp_[j] = root_of_unity(j * j % period, period);
        const Root response = (1.0 / length_) * conjugate(chirp_[j]);
        store_pair(data + j, response);
        if (j > 0) store_pair(data + (length_ - j), response);
    }
    run_passes(data, spare, 1);
    for (std::ptrdiff_t j = 0; j < length_; ++j) response_[j] = {data.re[j], data.im[j]};
}

void GroupTransform::run_passes(Parts& data, Parts& spare, std::ptrdiff_t lanes) const
{
    if (length_ == 1) return;
    const double* const table = table_ != nullptr ? table_ : own_table_;
    std::ptrdiff_t before = 1, l = length_;
    for (Integer f = 0; f < factors_.count; ++f) {
        const Integer p = factors_.radix[f];
        l /= p;
        run_pass(p, data, spare, lanes * before, l, ConstParts{table, table + length_} + (length_ - length_ / before));
        std::swap(data, spare);
        before *= p;
    }
}

void GroupTransform::run(Parts& data, Parts& spare, std::ptrdiff_t lanes) const
{
    if (chirp_ == nullptr) return run_passes(data, spare, lanes);

    turn_rows(n_, lanes, chirp_, data, spare);
    std::fill_n(data.re + n_ * lanes, (length_ - n_) * lanes, 0.0);
    std::fill_n(data.im + n_ * lanes, (length_ - n_) * lanes, 0.0);
    run_passes(data, spare, lanes);
    turn_rows(length_, lanes, response_, data, spare);
    // With real and imaginary parts exchanged, the same passes make the inverse transform.
    Parts exchanged{data.im, data.re}, exchanged_spare{spare.im, spare.re};
    run_passes(exchanged, exchanged_spare, lanes);
    data = {exchanged.im, exchanged.re};
    spare = {exchanged_spare.im, exchanged_spare.re};
    turn_rows(n_, lanes, chirp_, data, spare);
}

}  // namespace xel::fourier
