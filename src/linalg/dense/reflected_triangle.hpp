// The lower triangle of a symmetric or Hermitian A, row-major, that reflections are applied to from both sides.
#pragma once

#include <algorithm>
#include <cstddef>
#include <type_traits>

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

inline double real_dot(std::ptrdiff_t n, const double* x, const double* y) { return dot(n, x, y); }
inline double real_dot(std::ptrdiff_t n, const Complex* x, const Complex* y) { return conjugate_dot(n, x, y).re; }

// A := A - u q' - q u', y := A x for the leading n rows of a real matrix.
void update_and_multiply(std::ptrdiff_t n, double* a, std::ptrdiff_t tda, const double* u, const double* q,
                         const double* x, double* y);

template <class T>
class ReflectedTriangle {
public:
    ReflectedTriangle(Integer n, T* a, Integer tda) : a_(a), tda_(tda), memory_(is_real ? n : 0, 2)
    {
        // In a real matrix each reflection waits for the next one, so that one walk over the memory serves both. That
        // needs room for its vectors.
        if (!is_real || !memory_) return;
        u_ = memory_;
        q_ = u_ + n;
        std::fill_n(u_, 2 * std::ptrdiff_t{n}, 0.0);
    }

    // Row i with all reflections applied. It must not be read before; reflections of fewer rows follow.
    T* complete_row(Integer i) const
    {
        T* const row = a_ + i * tda_;
        if constexpr (is_real)
            if (u_ != nullptr)
                for (Integer k = 0; k <= i; ++k) row[k] -= u_[i] * q_[k] + q_[i] * u_[k];
        return row;
    }

    // A := P A P with P = I - u u' / h for the leading n rows and columns. q is scratch for n elements.
    void reflect(Integer n, const T* u, double h, T* q) const
    {
        const auto subtract_projection = [&] { axpy(n, one<T> * (-0.5 * real_dot(n, q, u) / h), u, q); };
        if constexpr (is_real)
            if (u_ != nullptr) {
                update_and_multiply(n, a_, tda_, u_, q_, u, q);
                scale(n, 1.0 / h, q);
                subtract_projection();
                std::copy_n(u, n, u_);
                std::copy_n(q, n, q_);
                return;
            }
        const Integer stride = static_cast<Integer>(tda_);
        symmetric_product<T>(full_triangle<const T>(LowerTriangle, n, a_, stride), one<T> * (1.0 / h), u, T{}, q);
        subtract_projection();
        symmetric_rank_two_update<T>(full_triangle(LowerTriangle, n, a_, stride), -one<T>, u, q);
    }

private:
    static constexpr bool is_real = std::is_same_v<T, double>;

    T* a_;
    std::ptrdiff_t tda_;
    Workspace<double> memory_;
    double *u_ = nullptr, *q_ = nullptr;  // of the reflection that waits
};

}  // namespace xel
