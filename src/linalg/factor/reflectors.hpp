// Elementary reflectors H = I - tau v v^H with v = (1, ...), alone and in blocks I - V T V^H, for double and Complex.
// The reflections I - u u' of linalg/kernels/reflections.hpp are scaled otherwise; the two don't mix.
#pragma once

#include <cstddef>
#include <utility>

#include "frame/complex.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "linalg/kernels/strided.hpp"
#include "xel/types.h"

namespace xel {

// ---- One reflector ----

// Finds the H of order n with H^H (alpha, x) = (beta, 0), where beta is real. beta takes the place of alpha and the
// rest of v that of x. Returns tau, which is 0 for H = I. A complex alpha alone (n = 1) is made real, a real one is
// left.
double make_reflector(std::ptrdiff_t n, double& alpha, Strided<double> x);
Complex make_reflector(std::ptrdiff_t n, Complex& alpha, Strided<Complex> x);

// C := H C, or C H for the RightSide, where C has m rows and n columns. v is read with its first element (see
// UnitElement). H^H has the conjugate of tau. With tau = 0 nothing is touched.
template <class T>
void apply_reflector(SideOption side, std::ptrdiff_t m, std::ptrdiff_t n, Strided<const T> v, T tau,
                     const MatrixView<T>& c);

// While it lives, an element of the matrix is 1: that in whose place the first element of v belongs.
template <class T>
class UnitElement {
public:
    explicit UnitElement(T& element) : element_(element), kept_(std::exchange(element, one<T>)) {}
    ~UnitElement() { element_ = kept_; }
    UnitElement(const UnitElement&) = delete;
    UnitElement& operator=(const UnitElement&) = delete;

private:
    T& element_;
    const T kept_;
};

// ---- Blocks ----

// The vectors of H(1) H(2) ... H(count), of the given order, as the columns of a unit lower trapezoidal matrix whose
// ones and zeros are not read. The product is I - V T V^H with an upper triangular T, of which only that triangle is
// read or written.
//
// The product in the opposite order, whose vectors end in their ones, is the same with all rows, columns, scalars and T
// reversed.
template <class T>
struct ReflectorBlock {
    std::ptrdiff_t order, count;
    MatrixView<const T> v;
    bool conjugated = false;  // the array holds the conjugates of the vectors

    ReflectorBlock from(std::ptrdiff_t i, std::ptrdiff_t some) const
    {
        return {order - i, some, v.from(i, i), conjugated};
    }
};

// Finds T of such a block. tau holds the scalars.
template <class T>
void form_block_factor(const ReflectorBlock<T>& block, Strided<const T> tau, const MatrixView<T>& t);

// C := op(H) C, or C op(H) for the RightSide, where C has m rows and n columns, and trans is NoTranspose or not.
template <class T>
void apply_reflector_block(SideOption side, TransposeOption trans, const ReflectorBlock<T>& block,
                           const MatrixView<const T>& t, std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<T>& c);

}  // namespace xel
