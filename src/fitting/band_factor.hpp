// The triangular factor of a least-squares problem whose rows have their elements close together. It is built row by
// row with plane rotations, so that the rows need not be kept.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace xel::fitting {

struct BandFactor {
    // The plane rotation that takes (d, h) to (length, 0).
    struct Rotation {
        double length, cosine, sine;

        Rotation(double d, double h)
        {
            // This way without overflow, and quicker than std::hypot.
            const double large = std::max(std::fabs(d), std::fabs(h)), small = std::min(std::fabs(d), std::fabs(h));
            const double ratio = small / large;
            length = large * std::sqrt(1.0 + ratio * ratio);
            cosine = d / length;
            sine = h / length;
        }
        void apply(double& upper, double& lower) const
        {
            const double u = upper, v = lower;
            upper = cosine * u + sine * v;
            lower = cosine * v - sine * u;
        }
        void apply(double* upper, double* lower, std::ptrdiff_t count) const
        {
            for (std::ptrdiff_t l = 0; l < count; ++l) apply(upper[l], lower[l]);
        }
    };

    std::ptrdiff_t n, width;  // unknowns, and elements in a row from the diagonal on
    std::ptrdiff_t sides;     // right-hand sides
    double* r;                // n rows of width elements
    double* z;                // n rows of sides elements: the rotated right-hand sides
    double* row;              // n elements, zero between the calls: the row to be added

    void clear() const
    {
        std::fill_n(r, n * width, 0.0);
        std::fill_n(z, n * sides, 0.0);
        std::fill_n(row, n, 0.0);
    }

    // Adds the equation whose elements stand in row[first] .. row[end-1]. Its right-hand sides turn into what no
    // solution can remove. Added in the order of their first elements, the rows don't spread, and each takes no more
    // than a few rotations.
    void add_row(std::ptrdiff_t first, std::ptrdiff_t end, double* right) const
    {
        for (std::ptrdiff_t j = first; j < end; ++j) {
            const double h = row[j];
            if (h == 0.0) continue;
            double* const diagonal = r + j * width;
            const Rotation rotation(diagonal[0], h);
            diagonal[0] = rotation.length;
            row[j] = 0.0;
            const std::ptrdiff_t reach = std::min(width, n - j);
            rotation.apply(diagonal + 1, row + j + 1, reach - 1);
            rotation.apply(z + j * sides, right, sides);
            for (std::ptrdiff_t last = j + reach; last > end; --last)
                if (row[last - 1] != 0.0) end = last;
        }
    }

    // The solution takes the place of z. Returns false where a diagonal element is zero.
    bool solve() const
    {
        for (std::ptrdiff_t p = n - 1; p >= 0; --p) {
            const double* const diagonal = r + p * width;
            if (diagonal[0] == 0.0) return false;
            double* const solution = z + p * sides;
            for (std::ptrdiff_t l = 1; l < std::min(width, n - p); ++l)
                for (std::ptrdiff_t s = 0; s < sides; ++s) solution[s] -= diagonal[l] * solution[l * sides + s];
            for (std::ptrdiff_t s = 0; s < sides; ++s) solution[s] /= diagonal[0];
        }
        return true;
    }
};

}  // namespace xel::fitting
