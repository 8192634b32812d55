#include "stats/timeseries/earlier_noise.hpp"

#include <cmath>

#include "frame/simd.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::stats {
namespace {

// Adds to each of the sums the product of y with x, which comes one step later each time.
void add_products(std::ptrdiff_t n, double sign, const double x[], const double y[], std::ptrdiff_t count,
                  double sums[])
{
    // Several sums grow abreast, so that none waits for its last addition.
    constexpr std::ptrdiff_t abreast = 8;
    std::ptrdiff_t j = 0;
    with_wide_vectors(count >= abreast, [&] {
        for (; j + abreast <= std::min(count, n); j += abreast) {
            const std::ptrdiff_t common = n - j - abreast + 1;
            double sum[abreast] = {};
            for (std::ptrdiff_t t = 0; t < common; ++t)
                for (std::ptrdiff_t k = 0; k < abreast; ++k) sum[k] += x[t] * y[t + j + k];
            for (std::ptrdiff_t k = 0; k < abreast; ++k) {
                for (std::ptrdiff_t t = common; t < n - j - k; ++t) sum[k] += x[t] * y[t + j + k];
                sums[j + k] += sign * sum[k];
            }
        }
    });
    for (; j < std::min(count, n); ++j) sums[j] += sign * dot_in_parts(n - j, x, y + j);
}

void add_products(const SeasonalFilter& f, const FilteredSeries& x, const FilteredSeries& y, std::ptrdiff_t count,
                  double products[])
{
    add_products(f.length(), 1.0, x.a, y.a, count, products);
    add_products(f.start_length(), -1.0, x.f, y.f, count, products);
}

// ---- Numbers with a slope ----

SlopedNumber operator+(SlopedNumber x, SlopedNumber y) { return {x.value + y.value, x.slope + y.slope}; }
SlopedNumber operator-(SlopedNumber x, SlopedNumber y) { return {x.value - y.value, x.slope - y.slope}; }
SlopedNumber operator*(SlopedNumber x, SlopedNumber y)
{
    return {x.value * y.value, x.slope * y.value + x.value * y.slope};
}
SlopedNumber operator/(SlopedNumber x, SlopedNumber y)
{
    const double quotient = x.value / y.value;
    return {quotient, (x.slope - quotient * y.slope) / y.value};
}
SlopedNumber root(SlopedNumber x)
{
    const double value = std::sqrt(x.value);
    return {value, 0.5 * x.slope / value};
}
double root(double x) { return std::sqrt(x); }
double value_of(SlopedNumber x) { return x.value; }
double value_of(double x) { return x; }

// ---- The factor ----

// Where G is the matrix of the products and Z moves everything a place down, G - Z G Z' = r r' - s s' + h h' - e e': r
// is the first column of L, s the same without its first element, and h and e come from the ends of the series.
template <class T>
struct Displacement {
    T *r, *s, *h, *e;

    // Of products with the first derivative, whose a and f end at these places.
    template <class Product, class End>
    Displacement(std::ptrdiff_t count, T memory[], const Product& product, std::ptrdiff_t n, const End& a,
                 std::ptrdiff_t start, const End& f)
        : r(memory), s(memory + count), h(memory + 2 * count), e(memory + 3 * count)
    {
        const T diagonal = root(product(0));
        for (std::ptrdiff_t i = 0; i < count; ++i) {
            r[i] = product(i) / diagonal;
            s[i] = i > 0 ? r[i] : T{};
            h[i] = i > 0 && i <= start ? f(start - i) : T{};
            e[i] = i > 0 ? a(n - i) : T{};
        }
    }
};

// Rotates r and x, with r r' + x x' as it is, or r r' - x x', until x begins with 0. False if that can't be.
template <bool adds, class T>
bool clear_first(std::ptrdiff_t n, T r[], T x[])
{
    const T one{1.0}, ratio = x[0] / r[0], rest = adds ? one + ratio * ratio : (one - ratio) * (one + ratio);
    if (!(value_of(rest) > 0.0)) return false;
    const T cosine = root(rest), inverse = one / cosine;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const T turned = ratio * x[i];
        r[i] = (adds ? r[i] + turned : r[i] - turned) * inverse;
        x[i] = cosine * x[i] - ratio * r[i];
    }
    return true;
}

// Schur's algorithm (Kailath, Kung and Morf 1979), as stable as Cholesky's in this form (Bojanczyk, Brent, de Hoog and
// Sweet 1995). Calls take(k, column) with the columns of L from their diagonals on.
template <class T, class Take>
bool factorise_displaced(std::ptrdiff_t count, const Displacement<T>& d, const Take& take)
{
    for (std::ptrdiff_t k = 0; k < count; ++k) {
        if (!(value_of(d.r[0]) > 0.0)) return false;
        take(k, d.r);
        const std::ptrdiff_t next = k + 1, n = count - next;  // from now on r stands one place lower
        if (n == 0) break;
        if (!clear_first<true>(n, d.r, d.h + next) || !clear_first<false>(n, d.r, d.s + next) ||
            !clear_first<false>(n, d.r, d.e + next))
            return false;
    }
    return true;
}

}  // namespace

bool EarlierNoise::factorise(const SeasonalFilter& f, const FilteredSeries& first)
{
    first_ = first;
    std::fill_n(products_, count_, 0.0);
    add_products(f, first, first, count_, products_);
    const auto at = [](const double x[]) { return [x](std::ptrdiff_t i) { return x[i]; }; };
    const Displacement<double> d(count_, generators_, at(products_), f.length(), at(first.a), f.start_length(),
                                 at(first.f));
    return factorise_displaced(count_, d, [&](std::ptrdiff_t k, const double column[]) {
        std::copy_n(column, count_ - k, factor_ + k * (count_ + 1));
    });
}

double EarlierNoise::slope(const SeasonalFilter& f, const FilteredSeries& change) const
{
    std::fill_n(more_products_, count_, 0.0);
    add_products(f, change, first_, count_, more_products_);
    add_products(f, first_, change, count_, more_products_);
    const auto at = [](const double x[], const double slopes[]) {
        return [=](std::ptrdiff_t i) { return SlopedNumber{x[i], slopes[i]}; };
    };
    const Displacement<SlopedNumber> d(count_, sloped_generators_, at(products_, more_products_), f.length(),
                                       at(first_.a, change.a), f.start_length(), at(first_.f, change.f));
    double sum = 0.0;
    factorise_displaced(count_, d,
                        [&](std::ptrdiff_t, const SlopedNumber column[]) { sum += column[0].slope / column[0].value; });
    return sum;
}

double EarlierNoise::log_determinant() const
{
    double sum = 0.0;
    for (std::ptrdiff_t k = 0; k < count_; ++k) sum += std::log(factor_[k * (count_ + 1)]);
    return sum;
}

void EarlierNoise::project(const SeasonalFilter& f, const FilteredSeries& x, double projection[]) const
{
    std::fill_n(projection, count_, 0.0);
    add_products(f, first_, x, count_, projection);
    for (std::ptrdiff_t k = 0; k < count_; ++k) {
        const double* const row = factor_ + k * (count_ + 1);
        projection[k] /= row[0];
        axpy(count_ - k - 1, -projection[k], Strided<const double>(row + 1), Strided<double>(projection + k + 1));
    }
}

void EarlierNoise::solve(double projection[]) const
{
    for (std::ptrdiff_t k = count_; k-- > 0;) {
        const double* const row = factor_ + k * (count_ + 1);
        projection[k] -= dot_in_parts(count_ - k - 1, row + 1, projection + k + 1);
        projection[k] /= row[0];
    }
}

void EarlierNoise::take_out(const SeasonalFilter& f, double projection[], const FilteredSeries& x) const
{
    solve(projection);
    for (std::ptrdiff_t j = 0; j < count_; ++j) {
        const auto subtract = [&](std::ptrdiff_t n, const double first[], double rest[]) {
            if (j < n) axpy(n - j, -projection[j], Strided<const double>(first), Strided<double>(rest + j));
        };
        subtract(f.length(), first_.y, x.y);
        subtract(f.length(), first_.a, x.a);
        subtract(f.start_length(), first_.f, x.f);
    }
}

}  // namespace xel::stats
