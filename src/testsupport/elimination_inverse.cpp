/*
 * Starts from the identity and applies the inverse of each recorded step to its rows, so no matrix
 * is inverted as such. Balancing is undone first and the eliminations after it, because in
 * inverse(V) inverse(D) inverse(P) the rightmost factor meets the rows first.
 */
#include "testsupport/elimination_inverse.hpp"

#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::testsupport {

void form_elimination_inverse(Integer n, ActiveRange active, const double scale[], const Integer partner[],
                              const MatrixView<double>& multipliers, const MatrixView<double>& inverse)
{
    for_each_element(n, n, inverse, [](double& x) { x = 0.0; });
    for (std::ptrdiff_t i = 0; i < n; ++i) inverse(i, i) = 1.0;

    // What balancing exchanged last comes first.
    const auto exchange_with = [&](std::ptrdiff_t i, std::ptrdiff_t other) {
        if (other != i) exchange(n, row(inverse, i, 0), row(inverse, other, 0));
    };
    // Outside the active range scale holds a one-based row number: 3.0 gives floor(3.5) - 1 = 2.
    const auto place = [&](std::ptrdiff_t i) { return static_cast<std::ptrdiff_t>(std::floor(scale[i] + 0.5)) - 1; };
    for (std::ptrdiff_t i = n - 1; i >= active.end; --i) exchange_with(i, place(i));
    for (std::ptrdiff_t i = 0; i < active.first; ++i) exchange_with(i, place(i));
    for (std::ptrdiff_t i = active.first; i < active.end; ++i) xel::scale(n, 1.0 / scale[i], row(inverse, i, 0));

    // Later steps of the reduction exchanged the multipliers of earlier ones as well.
    for (std::ptrdiff_t i = active.end - 2; i > active.first + 1; --i)
        exchange(i - 1, row(multipliers, i, 0), row(multipliers, partner[i] - 1, 0));
    for (std::ptrdiff_t i = active.first + 1; i + 1 < active.end; ++i) {
        // The rows change places before multiples of row i are subtracted, because the multipliers
        // belong to the exchanged order.
        exchange_with(i, partner[i] - 1);
        for (std::ptrdiff_t k = i + 1; k < active.end; ++k)
            axpy(n, -multipliers(k, i - 1), row(inverse, i, 0), row(inverse, k, 0));
    }
}

}  // namespace xel::testsupport
