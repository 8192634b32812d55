// The engine under every matrix-matrix kernel: adds sums of products to a matrix, many elements at a time.
//
// Each element gets its products one after the other in the order of l, each product and each sum rounded to a double,
// so that the result has the same bits as three plain loops, whatever the width of the vector unit. What makes it fast:
// tiles of sums stay in registers, and blocks of both factors are packed in the order in which the tiles read them.
#pragma once

#include <cstddef>

#include "frame/real_or_complex.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/region.hpp"
#include "xel/types.h"

namespace xel {

// One of the two matrices that are multiplied. An element is conjugated, then scaled, then multiplied.
template <class T>
struct Factor {
    enum Scaling { unscaled, by_scale, by_real_part };

    MatrixView<const T> at;
    bool conjugated = false;
    bool skips_zeros = false;  // an element that is exactly zero adds nothing, not even to an infinity or to -0
    Scaling scaling = unscaled;
    T scale{};

    T turned(T x) const
    {
        if constexpr (std::is_same_v<T, Complex>)
            if (conjugated) return conjugate(x);
        return x;
    }
    T prepared(T x) const
    {
        x = turned(x);
        if constexpr (std::is_same_v<T, Complex>)
            if (scaling == by_real_part) return x * scale.re;
        return scaling == unscaled ? x : scale * x;
    }
};

// Up to this many products, a matrix isn't worth the preparations of the engine.
inline constexpr std::ptrdiff_t small_product = 12 * 12 * 12;

// c(i, j) += p(i, l) q(l, j) for l = 0, ..., depth - 1.
template <class T>
struct ProductSums {
    MatrixView<T> c;
    std::ptrdiff_t rows, columns, depth;
    Factor<T> p, q;
    Region c_region = whole_matrix;  // the elements of c that are read and written
    Region p_region = whole_matrix;  // the elements of p that are read and take part
};

template <class T>
void add_products(const ProductSums<T>& sums);
template <class T>
void subtract_products(const ProductSums<T>& sums);

// c(i, j) += p(i, l) q(l, j), then p2(i, l) q2(l, j), for each l in turn; complex products are added up before they are
// added to c. Zeros are skipped where both p(i, l) and p2(i, l) are zero.
template <class T>
void add_two_products(const ProductSums<T>& sums, const Factor<T>& p2, const Factor<T>& q2);

}  // namespace xel
