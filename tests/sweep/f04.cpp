/*
 * Calls the f04 solvers on systems whose sizes derive from order(). Some take the plain matrix,
 * while others need it factorised, so Factors runs an f03 function beforehand and keeps what it
 * leaves. The last calls take systems with more rows than columns or the reverse.
 */
#include "xel/f04.h"

#include "sweep/sweep.hpp"
#include "xel/f01.h"
#include "xel/f03.h"

namespace {

// A matrix with its factors from the third chapter.
template <class T, class Second>
struct Factors {
    std::vector<T> a;
    std::vector<Second> second;  // the pivots, or the reciprocals of the diagonal

    // The factorisation overwrites a in place and fills second, so both get their full size before
    // the body runs. The null pointer stands in the place of the error record.
    template <class Factorise>
    Factors(Integer n, const xel::sweep::Values& values, Factorise factorise)
        : a(xel::sweep::converted<T>(values.elements)), second(n)
    {
        // These two only give the factorisation somewhere to write; the solvers are not passed
        // them.
        T mantissa;
        Integer exponent;
        factorise(n, a.data(), n, second.data(), &mantissa, &exponent, nullptr);
    }
};

}  // namespace

SWEEP("f04")
{
    const Integer n = order(), m = n + 2, columns = 3;
    const Values a = general(n, n), b = general(n, columns), tall = general(m, n), wide = general(n, m);

    CALL(f04arc, n, a, extent(n), numbers(n), out(n));
    CALL(f04aac, a, extent(n), b, extent(columns), n, columns, out(n * columns), extent(columns));
    CALL(f04adc, n, columns, a, extent(n), b, extent(columns), out(n * columns), extent(columns));
    CALL(f04aec, n, columns, a, extent(n), b, extent(columns), out(n * columns), extent(columns), out(n * n), extent(n),
         work(n * columns), extent(columns));
    CALL(f04asc, definite(n), extent(n), numbers(n), n, out(n), work(n), work(n));

    const Factors<double, Integer> lu(n, a, f03afc);
    const Factors<Complex, Integer> complex_lu(n, a, f03ahc);
    const Factors<double, double> cholesky(n, definite(n), f03aec);
    // Both the matrix and its factors go in, and they must come from the same a. The f04afc call
    // below passes a single array for both.
    CALL(f04ahc, extent(n), extent(columns), a, trusted(n), lu.a, trusted(n), lu.second, b, trusted(columns),
         out(n * columns), trusted(columns), work(n * columns), trusted(columns), work());
    CALL(f04afc, extent(n), extent(columns), cholesky.a, trusted(n), cholesky.second, b, trusted(columns),
         out(n * columns), trusted(columns), work(n * columns), trusted(columns), work());
    CALL(f04ajc, n, columns, lu.a, extent(n), lu.second, b, extent(columns));
    CALL(f04akc, n, columns, complex_lu.a, extent(n), complex_lu.second, b, extent(columns));
    CALL(f04agc, n, columns, cholesky.a, extent(n), cholesky.second, b, extent(columns), out(n * columns),
         extent(columns));
    CALL(f04awc, n, columns, a, extent(n), numbers(n), b, extent(columns), out(n * columns), extent(columns));
    // The row widths 1, 2 and 2 add up to the 5 stored elements. Cut that way, the list reads 1,
    // then 2 1, then 3 1, so each row ends with the unit diagonal.
    CALL(f04mcc, Xel_LDLTX, extent(3), columns, list(1, 2, 1, 3, 1), 5, list(1, 2, 3), list(1, 2, 2),
         general(3, columns), extent(columns), out(3 * columns), extent(columns));

    CALL(f04jac, extent(m), n, tall, extent(n), numbers(m), 1e-6, out(), out());
    // This system has n equations in m unknowns, so the vector is given the longer length, m.
    CALL(f04jdc, n, m, wide, extent(m), numbers(m), 1e-6, out(), out());
    // The length of the workspace is passed again as a number, so change both together.
    CALL(f04jgc, extent(m), n, tall, extent(n), numbers(m), 1e-6, out(), out(), out(), work(4 * n), 4 * n);
    CALL(f04yac, 0, n, 0.5, triangle(n), extent(n), FALSE, n, numbers(n), out(n));
}
