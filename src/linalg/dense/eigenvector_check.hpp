// Eigenvectors lose accuracy when a balancing is undone whose factors are very different. Mostly that is little; where
// it isn't, the problem must be solved without them.
#pragma once

#include <algorithm>
#include <cstddef>

#include "linalg/factor/balancing.hpp"
#include "linalg/factor/hessenberg_qr.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel {

// Whether factors are so close to each other that a check isn't needed.
inline bool is_harmless(ActiveRange active, const double scale[])
{
    const auto [lowest, highest] = std::minmax_element(scale + active.first, scale + active.end);
    return *highest <= 16.0 * *lowest;
}

// Whether the m columns of V fulfil A v = w v as well as rounding allows. A real V has the real and the imaginary part
// for a conjugate pair. The columns are scaled; product is room for as many.
template <class T>
bool are_eigenvectors(std::ptrdiff_t n, std::ptrdiff_t m, const MatrixView<const T>& a, const MatrixView<T>& v,
                      const Eigenvalues& w, const MatrixView<T>& product);

}  // namespace xel
