// Systems of up to four equations, as they arise between the diagonal blocks of a Schur form.
#pragma once

#include <algorithm>
#include <utility>

#include "frame/complex.hpp"
#include "frame/real_or_complex.hpp"
#include "linalg/kernels/product_sums.hpp"

namespace xel {

template <class T>
struct SmallSystem {
    static constexpr int most = 4;
    int order;
    T a[most][most], b[most];

    struct Outcome {
        double scale;
        bool perturbed;
    };

    // Solves A x = scale b, and leaves x in b. Where all that is left of A is smaller than least it counts as least I:
    // then the system is perturbed. scale is 1 unless x would come close to 1 / negligible, and never greater.
    Outcome solve(double least, double negligible)
    {
        int column[most];
        bool perturbed = false;
        for (int i = 0; i < order; ++i) {
            int row = i;
            column[i] = i;
            for (int k = i; k < order; ++k)
                for (int j = i; j < order; ++j)
                    if (rough_size(a[k][j]) > rough_size(a[row][column[i]])) {
                        row = k;
                        column[i] = j;
                    }
            if (rough_size(a[row][column[i]]) < least) {
                perturbed = true;
                for (int k = i; k < order; ++k) {
                    column[k] = k;
                    for (int j = i; j < order; ++j) a[k][j] = (k == j ? least : 0.0) * one<T>;
                }
                break;
            }
            std::swap(a[i], a[row]);
            std::swap(b[i], b[row]);
            for (int k = 0; k < order; ++k) std::swap(a[k][i], a[k][column[i]]);
            for (int k = i + 1; k < order; ++k) {
                const T factor = a[k][i] / a[i][i];
                for (int j = i + 1; j < order; ++j) a[k][j] -= factor * a[i][j];
                b[k] -= factor * b[i];
            }
        }

        double scale = 1.0, largest = 0.0;
        bool in_range = true;
        for (int i = 0; i < order; ++i) {
            largest = std::max(largest, rough_size(b[i]));
            in_range = in_range && !(8.0 * negligible * rough_size(b[i]) > rough_size(a[i][i]));
        }
        if (!in_range) scale = 0.125 / largest;
        for (int i = order - 1; i >= 0; --i) {
            T x = b[i] * scale / a[i][i];
            for (int j = i + 1; j < order; ++j) x -= a[i][j] / a[i][i] * b[j];
            b[i] = x;
        }
        for (int i = order - 1; i >= 0; --i) std::swap(b[i], b[column[i]]);
        return {scale, perturbed};
    }
};

}  // namespace xel
