// The reflectors of a sweep through a Hessenberg matrix: each acts on a few neighbouring rows, and the next one begins
// a row further on. They are collected and then applied together, while a row stays in registers for all that act on
// it.
#pragma once

#include <algorithm>
#include <cstddef>

#include "frame/complex.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel {

template <class T>
struct ReflectorChain {
    static constexpr int order = 3, most = 30, most_rows = most + order - 1;

    // The reflector I - tau v v^H; the first element of v is 1.
    struct Reflector {
        T conjugate_v[order - 1], minus_tau_v[order];
    };
    int count = 0;      // of the reflectors of order 3
    bool ends = false;  // the chain ends with one more reflector, of order 2
    Reflector reflectors[most];

    void add(std::ptrdiff_t size, const T v[], T tau)
    {
        Reflector& r = reflectors[count];
        r.minus_tau_v[0] = -tau;
        for (int k = 1; k < order; ++k) {
            const T element = k < size ? v[k] : T{};
            r.conjugate_v[k - 1] = conjugate(element);
            r.minus_tau_v[k] = -(tau * element);
        }
        if (size == order) ++count;
        else ends = true;
    }
};

// Applies the reflectors in their order to the rows of a from the first one on, in all columns.
template <class T>
void apply_chain(const ReflectorChain<T>& chain, std::ptrdiff_t columns, const MatrixView<T>& a);

// Chains that wait until there are enough of them. Then each part of the matrix is read from memory only once for all
// of them.
template <class T>
class WaitingChains {
public:
    WaitingChains(std::ptrdiff_t columns, const MatrixView<T>& a) : columns_(columns), a_(a) {}
    ~WaitingChains() { finish(); }
    WaitingChains(const WaitingChains&) = delete;
    WaitingChains& operator=(const WaitingChains&) = delete;

    // The chain begins in row first.
    void add(const ReflectorChain<T>& chain, std::ptrdiff_t first)
    {
        chains_[count_] = chain;
        first_[count_] = first;
        if (++count_ == most) finish();
    }
    void finish()
    {
        constexpr std::ptrdiff_t together = 48;
        for (std::ptrdiff_t j = 0; j < columns_; j += together)
            for (int k = 0; k < count_; ++k)
                apply_chain(chains_[k], std::min(together, columns_ - j), a_.from(first_[k], j));
        count_ = 0;
    }

private:
    static constexpr int most = 40000 / sizeof(ReflectorChain<T>);

    std::ptrdiff_t columns_;
    MatrixView<T> a_;
    int count_ = 0;
    ReflectorChain<T> chains_[most];
    std::ptrdiff_t first_[most];
};

}  // namespace xel
