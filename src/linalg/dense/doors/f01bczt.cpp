// f01bcz: the product of a Hermitian matrix with a vector given by its parts.
#include "frame/complex.hpp"
#include "xel/internal/f01.h"

void f01bcz(Integer l, const Complex a[], Integer tda, const double ur[], const double ui[], double pr[], double pi[])
{
    for (Integer i = 0; i < l; ++i) {
        const Complex* const row = a + std::ptrdiff_t{i} * tda;
        const Complex u{ur[i], ui[i]};
        Complex sum = row[i] * u;
        for (Integer j = 0; j < i; ++j) {
            sum += row[j] * Complex{ur[j], ui[j]};
            const Complex mirrored = xel::conjugate(row[j]) * u;
            pr[j] += mirrored.re;
            pi[j] += mirrored.im;
        }
        pr[i] = sum.re;
        pi[i] = sum.im;
    }
}
