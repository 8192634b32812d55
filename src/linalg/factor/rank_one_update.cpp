#include "linalg/factor/rank_one_update.hpp"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "frame/machine.hpp"
#include "linalg/kernels/rotation_sequences.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// A rotation in one number: its sine if that is at most 1 in absolute value, else the reciprocal of its cosine.
Rotation<double> decode(double code)
{
    if (std::fabs(code) <= 1.0) return {std::sqrt(1.0 - code * code), code};
    const double c = 1.0 / code;
    return {c, std::sqrt(1.0 - c * c)};
}

struct CodedRotation {
    Rotation<double> rotation;
    double code;
};

// Turns (kept, gone) into (r, 0).
CodedRotation eliminate(double gone, double kept)
{
    const auto from_ratio = [](double ratio) { return 0.5 / std::sqrt(0.25 + 0.25 * (ratio * ratio)); };
    if (std::fabs(kept) >= std::fabs(gone)) {
        const double tangent = gone / kept, c = from_ratio(tangent), s = c * tangent;
        return {{c, s}, s};
    }
    const double cotangent = kept / gone, s = from_ratio(cotangent), c = s * cotangent;
    return {{c, s}, std::fabs(c) * largest_double > 1.0 ? 1.0 / c : 1.0};
}

}  // namespace

bool update_triangle(Integer m, Integer n, double s[], const double u[], double v[], double w[])
{
    const std::ptrdiff_t last = n - 1;
    // Column j of the trapezoid from its diagonal element on, m - j elements.
    const auto column = [=](std::ptrdiff_t j) { return s + (j * m - j * (j - 1) / 2); };

    // v becomes a multiple of the last unit vector, which moves the columns into w.
    std::copy(column(last), column(last) + (m - last), w + last);
    for (std::ptrdiff_t j = last - 1; j >= 0; --j) {
        w[j] = 0.0;
        if (v[j] == 0.0) continue;
        const auto [rotation, code] = eliminate(v[j], v[last]);
        v[last] = rotation.s * v[j] + rotation.c * v[last];
        v[j] = code;
        rotate(m - j, rotation, w + j, column(j));
    }

    // The update is in w now; take its elements off again.
    axpy(m, v[last], u, w);
    bool singular = false;
    for (std::ptrdiff_t j = 0; j < last; ++j) {
        if (w[j] != 0.0) {
            const auto [rotation, code] = eliminate(w[j], *column(j));
            rotate(m - j, rotation, column(j), w + j);
            w[j] = code;
        }
        singular = singular || *column(j) == 0.0;
    }
    std::copy(w + last, w + m, column(last));
    return singular || *column(last) == 0.0;
}

namespace {

// Combines the last element of a row with the one in the given column.
struct ColumnRotation {
    std::ptrdiff_t column;
    Rotation<double> rotation;
};

// Turns several rows abreast, since each last element has to wait for its last rotation.
template <int rows>
void turn_rows(const ColumnRotation* rotations, std::ptrdiff_t count, std::ptrdiff_t last, double* a,
               std::ptrdiff_t stride)
{
    double running[rows];
    for (int r = 0; r < rows; ++r) running[r] = a[r * stride + last];
    for (std::ptrdiff_t k = 0; k < count; ++k)
        for (int r = 0; r < rows; ++r) turn(rotations[k].rotation, running[r], a[r * stride + rotations[k].column]);
    for (int r = 0; r < rows; ++r) a[r * stride + last] = running[r];
}

}  // namespace

void apply_rotations(Integer m, Integer n, double a[], Integer stride, const double v[], const double w[])
{
    // The rotations in v run from the last column down, those in w back up. A part of them at a time goes along each
    // row.
    const std::ptrdiff_t last = n - 1;
    ColumnRotation part[64];
    for (std::ptrdiff_t done = 0; done < 2 * last; done += std::size(part)) {
        const std::ptrdiff_t count = std::min<std::ptrdiff_t>(std::size(part), 2 * last - done);
        for (std::ptrdiff_t k = 0; k < count; ++k) {
            const std::ptrdiff_t step = done + k, back = step - last;
            if (back < 0) {
                part[k] = {-1 - back, decode(v[-1 - back])};
            } else {
                part[k] = {back, decode(w[back])};
                part[k].rotation.s = -part[k].rotation.s;  // here the last column comes second
            }
        }
        constexpr int abreast = 8;
        std::ptrdiff_t i = 0;
        for (; i + abreast <= m; i += abreast) turn_rows<abreast>(part, count, last, a + i * stride, stride);
        for (; i < m; ++i) turn_rows<1>(part, count, last, a + i * stride, stride);
    }
}

}  // namespace xel
