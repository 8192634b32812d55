#include "quadrature/chebyshev.hpp"

#include <array>

namespace xel::quadrature {
namespace {

// cos(k pi / 24) for any k >= 0.
constexpr double cosine(int k)
{
    k %= 48;
    if (k > 24) k = 48 - k;
    return k <= 12 ? cosines[k] : -cosines[24 - k];
}

// cos(k j pi / n) for the columns k = first, first + step, ... up to n, row by row.
template <int n, int first, int step, int rows>
struct Cosines {
    static constexpr int columns = (n - first) / step + 1;
    static constexpr auto table = [] {
        std::array<std::array<double, columns>, rows> result{};
        for (int j = 0; j < rows; ++j)
            for (int i = 0; i < columns; ++i) result[j][i] = cosine(24 / n * j * (first + i * step));
        return result;
    }();
};

// sum[k stride] = the sum of value[j] cos(k j pi / n) over j = 0 .. n, for k = first, first + step, ... .
template <int n, int first, int step, int rows>
void add_up(const double value[], double sum[], int stride)
{
    using Table = Cosines<n, first, step, rows>;
    double total[Table::columns] = {};
    for (int j = 0; j < rows; ++j)
        for (int i = 0; i < Table::columns; ++i) total[i] += value[j] * Table::table[j][i];
    for (int i = 0; i < Table::columns; ++i) sum[(first + i * step) * stride] = total[i];
}

// The cosine sums for all k = 0 .. n. The odd ones see only the differences of the values on both sides of the middle,
// the even ones only their sums, which is a problem of half the size.
template <int n>
void cosine_sums(const double value[], double sum[], int stride = 1)
{
    if constexpr (n % 2 != 0) {
        add_up<n, 0, 1, n + 1>(value, sum, stride);
    } else {
        double difference[n / 2], folded[n / 2 + 1];
        for (int j = 0; j < n / 2; ++j) {
            difference[j] = value[j] - value[n - j];
            folded[j] = value[j] + value[n - j];
        }
        folded[n / 2] = value[n / 2];
        add_up<n, 1, 2, n / 2>(difference, sum, stride);
        cosine_sums<n / 2>(folded, sum, 2 * stride);
    }
}

template <int n>
void scale(double (&coefficient)[n + 1])
{
    for (double& c : coefficient) c *= 2.0 / n;
    coefficient[0] *= 0.5;
    coefficient[n] *= 0.5;
}

}  // namespace

ChebyshevSeries interpolate(const double value[25])
{
    double every_second[13];
    for (int k = 0; k <= 12; ++k) every_second[k] = value[2 * k];

    ChebyshevSeries series;
    cosine_sums<24>(value, series.degree_24);
    cosine_sums<12>(every_second, series.degree_12);
    scale<24>(series.degree_24);
    scale<12>(series.degree_12);
    // The coefficients of degree 12 are the same alternating sum in both series.
    series.degree_12[12] = series.degree_24[12];
    return series;
}

}  // namespace xel::quadrature
