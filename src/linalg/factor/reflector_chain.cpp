#include "linalg/factor/reflector_chain.hpp"

#include <cstdint>

#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/packed_elements.hpp"
#include "linalg/kernels/simd.hpp"

// GCC 12 takes a vector that is put together from single elements for one that has been read before.
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"

namespace xel {
namespace {

// The elements of some columns in one row; the two parts of a complex number lie side by side.
using Pack = double __attribute__((vector_size(32)));
using PackInMemory = double __attribute__((vector_size(32), aligned(8), may_alias));

struct Neighbours {
    using Lanes = Pack;
    template <class T>
    static void read(const T* a, std::ptrdiff_t, Pack& x)
    {
        x = *reinterpret_cast<const PackInMemory*>(a);
    }
    template <class T>
    static void write(const Pack& x, T* a, std::ptrdiff_t)
    {
        *reinterpret_cast<PackInMemory*>(a) = x;
    }
};
struct Apart {
    using Lanes = Pack;
    static void read(const double* a, std::ptrdiff_t across, Pack& x)
    {
        x = Pack{a[0], a[across], a[2 * across], a[3 * across]};
    }
    static void write(const Pack& x, double* a, std::ptrdiff_t across)
    {
        a[0] = x[0];
        a[across] = x[1];
        a[2 * across] = x[2];
        a[3 * across] = x[3];
    }
    static void read(const Complex* a, std::ptrdiff_t across, Pack& x)
    {
        x = Pack{a[0].re, a[0].im, a[across].re, a[across].im};
    }
    static void write(const Pack& x, Complex* a, std::ptrdiff_t across)
    {
        a[0] = {x[0], x[1]};
        a[across] = {x[2], x[3]};
    }
};
template <class T>
struct Single {
    using Lanes = T;
    static void read(const T* a, std::ptrdiff_t, T& x) { x = *a; }
    static void write(const T& x, T* a, std::ptrdiff_t) { *a = x; }
};

// sum += f x
void add(double& sum, double f, double x) { sum += f * x; }
void add(Complex& sum, Complex f, Complex x) { sum += f * x; }
void add(Pack& sum, double f, const Pack& x) { sum += f * x; }
void add(Pack& sum, Complex f, const Pack& x)
{
    using Order = std::int64_t __attribute__((vector_size(32)));
    const Pack imaginary{-f.im, f.im, -f.im, f.im};
    sum += f.re * x + imaginary * __builtin_shuffle(x, Order{1, 0, 3, 2});
}

// One reflector on some groups of columns; rows[k] is the k-th row that it acts on.
template <int order, int groups, class T, class Lanes>
void reflect(const typename ReflectorChain<T>::Reflector& r, Lanes (&rows)[ReflectorChain<T>::order][groups])
{
#pragma GCC unroll 4
    for (int g = 0; g < groups; ++g) {
        Lanes w = rows[0][g];
#pragma GCC unroll 3
        for (int k = 1; k < order; ++k) add(w, conjugate(r.v[k - 1]), rows[k][g]);
#pragma GCC unroll 3
        for (int k = 0; k < order; ++k) add(rows[k][g], r.minus_tau_v[k], w);
    }
}

template <class Access, int groups, class T>
void follow(const ReflectorChain<T>& chain, T* a, std::ptrdiff_t down, std::ptrdiff_t across)
{
    using Lanes = typename Access::Lanes;
    constexpr int order = ReflectorChain<T>::order, width = sizeof(Lanes) / sizeof(T);
    Lanes rows[order][groups];
    const auto read = [&](int k, const T* row) {
#pragma GCC unroll 4
        for (int g = 0; g < groups; ++g) Access::read(row + g * width * across, across, rows[k][g]);
    };
    const auto write = [&](int k, T* row) {
#pragma GCC unroll 4
        for (int g = 0; g < groups; ++g) Access::write(rows[k][g], row + g * width * across, across);
    };

#pragma GCC unroll 3
    for (int k = 0; k < order - 1; ++k) read(k, a + k * down);
    for (int i = 0; i < chain.count; ++i, a += down) {
        read(order - 1, a + (order - 1) * down);
        reflect<order, groups, T>(chain.reflectors[i], rows);
        write(0, a);
#pragma GCC unroll 3
        for (int k = 1; k < order; ++k)
#pragma GCC unroll 4
            for (int g = 0; g < groups; ++g) rows[k - 1][g] = rows[k][g];
    }
    if (chain.ends) reflect<order - 1, groups, T>(chain.reflectors[chain.count], rows);
#pragma GCC unroll 3
    for (int k = 0; k < order - 1; ++k) write(k, a + k * down);
}

template <class Access, class T>
void follow_all(const ReflectorChain<T>& chain, std::ptrdiff_t columns, const MatrixView<T>& a)
{
    constexpr int groups = 4, width = 4 / parts<T>;
    std::ptrdiff_t j = 0;
    for (; j + groups * width <= columns; j += groups * width)
        follow<Access, groups>(chain, &a(0, j), a.down, a.across);
    for (; j + width <= columns; j += width) follow<Access, 1>(chain, &a(0, j), a.down, a.across);
    for (; j < columns; ++j) follow<Single<T>, 1>(chain, &a(0, j), a.down, a.across);
}

}  // namespace

template <class T>
void apply_chain(const ReflectorChain<T>& chain, std::ptrdiff_t columns, const MatrixView<T>& a)
{
    with_wide_vectors(columns >= 4, [&] {
        if (a.across == 1) follow_all<Neighbours>(chain, columns, a);
        else follow_all<Apart>(chain, columns, a);
    });
}

template void apply_chain(const ReflectorChain<double>&, std::ptrdiff_t, const MatrixView<double>&);
template void apply_chain(const ReflectorChain<Complex>&, std::ptrdiff_t, const MatrixView<Complex>&);

}  // namespace xel
