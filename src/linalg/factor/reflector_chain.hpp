// The reflectors of a sweep through a Hessenberg matrix: each acts on a few neighbouring rows, and the next one begins
// a row further on. They are collected and then applied together, while a row stays in registers for all that act on
// it.
#pragma once

#include <cstddef>

#include "frame/complex.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel {

template <class T>
struct ReflectorChain {
    static constexpr int order = 3, most = 32;

    // I - tau v v^H; the first element of v is 1.
    struct Reflector {
        T v[order - 1], minus_tau_v[order];
    };
    int count = 0;      // of order 3
    bool ends = false;  // with one more, of order 2
    Reflector reflectors[most];

    void add(std::ptrdiff_t size, const T v[], T tau)
    {
        Reflector& r = reflectors[count];
        r.minus_tau_v[0] = -tau;
        for (int k = 1; k < order; ++k) {
            r.v[k - 1] = k < size ? v[k] : T{};
            r.minus_tau_v[k] = -(tau * r.v[k - 1]);
        }
        if (size == order) ++count;
        else ends = true;
    }
};

// Applies the reflectors in their order to the rows of a from the first one on, in all columns.
template <class T>
void apply_chain(const ReflectorChain<T>& chain, std::ptrdiff_t columns, const MatrixView<T>& a);

}  // namespace xel
