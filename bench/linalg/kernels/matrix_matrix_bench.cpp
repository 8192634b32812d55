// Matrix-matrix kernels against the plain loops of their definitions, on square matrices.
#include <benchmark/benchmark.h>

#include <string>
#include <type_traits>
#include <vector>

#include "frame/complex.hpp"
#include "xel/f06.h"

namespace {

// Three square matrices. a has well-conditioned triangles, so that no value leaves the range however often a kernel
// runs.
template <class T>
class Operands {
public:
    // The members are set in the order of their declarations, whatever the order here: first n,
    // then elements_, whose size needs n, then a, b and c, which point into elements_. The cast
    // makes the product a std::size_t before it is formed.
    explicit Operands(Integer order) : n(order), elements_(3 * std::size_t(n) * n)
    {
        // Off the diagonal a value of a is at most 5.5 / (10 n) in size, so a row adds up to less
        // than 0.55 beside its diagonal of 1. For n = 4, a[0, 1] is (3 - 5.5) / 40 = -0.0625. The
        // 5.5 also keeps these values from being zero, so the plain loops never skip a term of a.
        // c stays as the vector made it.
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < n; ++j) {
                set(a[i * n + j], i == j ? 1.0 : ((i * 7 + j * 3) % 11 - 5.5) / (10.0 * n));
                set(b[i * n + j], 1.0 + (i + j) % 5);
            }
    }

    const Integer n;

private:
    // The overloads let one constructor fill both element types. A complex element gets an
    // imaginary part of half the real one, so that both parts take part in the products.
    static void set(double& x, double value) { x = value; }
    static void set(Complex& x, double value) { x = {value, 0.5 * value}; }

    std::vector<T> elements_;

public:
    // The three arrays lie one behind another, row by row without gaps. Pass Operands by
    // reference: a copy would take over these pointers and still work on the elements of its
    // source. As only the pointers are const, a kernel can write through a const Operands.
    T* const a = elements_.data();
    T* const b = a + std::size_t(n) * n;
    T* const c = b + std::size_t(n) * n;
};

// The plain loops, as a compiler meets them: it can't know that the arrays are apart.

template <class T>
void add_multiple(std::ptrdiff_t count, T s, const T* x, T* y)
{
    // The basic step of the row-oriented loops below. Both vectors are pieces of rows, so the step
    // through memory is one element.
    for (std::ptrdiff_t j = 0; j < count; ++j) y[j] += s * x[j];
}
double dot(std::ptrdiff_t count, const double* x, const double* y)
{
    // Unless the compiler may reorder floating-point sums, it has to add these terms one after
    // another, which makes this form slower than add_multiple for the same number of products.
    double sum = 0.0;
    for (std::ptrdiff_t l = 0; l < count; ++l) sum += x[l] * y[l];
    return sum;
}

// Builds row i of c as a sum of rows of b, each scaled by an element of row i of a, so that the
// inner loop runs along rows only. c must be apart from a and b, because its row is cleared before
// they are read.
template <class T>
void plain_product(std::ptrdiff_t n, T alpha, const T* a, const T* b, T* c)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        for (std::ptrdiff_t j = 0; j < n; ++j) c[i * n + j] = T{};
        for (std::ptrdiff_t l = 0; l < n; ++l)
            if (a[i * n + l] != T{}) add_multiple(n, alpha * a[i * n + l], b + l * n, c + i * n);
    }
}
// Here c[i, j] is the product of row i of a and row j of b, so both factors are read along rows
// and no element of c has to be cleared first.
void plain_product_with_transpose(std::ptrdiff_t n, const double* a, const double* b, double* c)
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = 0; j < n; ++j) c[i * n + j] = dot(n, a + i * n, b + j * n);
}
// Reads only the upper triangle of a: for l < i the element a[i, l] is taken from its mirror place
// a[l, i]. The stored matrix isn't symmetric, so reading the other triangle would give another
// result.
void plain_symmetric_product(std::ptrdiff_t n, const double* a, const double* b, double* c)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        for (std::ptrdiff_t j = 0; j < n; ++j) c[i * n + j] = a[i * n + i] * b[i * n + j];
        for (std::ptrdiff_t l = 0; l < n; ++l)
            if (l != i) add_multiple(n, l < i ? a[l * n + i] : a[i * n + l], b + l * n, c + i * n);
    }
}
// Reads only the lower triangle of a and uses each element below the diagonal twice, once for its
// own place and once for the mirrored one.
void plain_symmetric_product_from_right(std::ptrdiff_t n, const double* a, const double* b, double* c)
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = 0; j < n; ++j) {
            // Column j of c is assigned at step j, and only later steps add to it, so c needs no
            // clearing. For n = 2, step 0 sets c0 = b0 a00; step 1 adds b1 a10 to it and sets c1 =
            // b1 a11 + b0 a10.
            const double own = b[i * n + j];
            double sum = 0.0;
            for (std::ptrdiff_t l = 0; l < j; ++l) {
                c[i * n + l] += own * a[j * n + l];
                sum += b[i * n + l] * a[j * n + l];
            }
            c[i * n + j] = own * a[j * n + j] + sum;
        }
}
// Overwrites b by the upper triangle of a times b. Row i needs the rows below it in their old
// state, so the rows must be done from the top down.
void plain_upper_product(std::ptrdiff_t n, const double* a, double* b)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        for (std::ptrdiff_t j = 0; j < n; ++j) b[i * n + j] *= a[i * n + i];
        for (std::ptrdiff_t l = i + 1; l < n; ++l)
            if (a[i * n + l] != 0.0) add_multiple(n, a[i * n + l], b + l * n, b + i * n);
    }
}
// The mirror image of the upper product: row i needs the old rows above it, so the work goes from
// the bottom up. The signed index lets the loop end at -1.
void plain_lower_product(std::ptrdiff_t n, const double* a, double* b)
{
    for (std::ptrdiff_t i = n - 1; i >= 0; --i) {
        for (std::ptrdiff_t j = 0; j < n; ++j) b[i * n + j] *= a[i * n + i];
        for (std::ptrdiff_t l = 0; l < i; ++l)
            if (a[i * n + l] != 0.0) add_multiple(n, a[i * n + l], b + l * n, b + i * n);
    }
}
// Overwrites b by b times the upper triangle of a. Element j of a row adds to the places right of
// it, so going from right to left means that it is still the old value when it is read.
void plain_upper_product_from_right(std::ptrdiff_t n, const double* a, double* b)
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = n - 1; j >= 0; --j) {
            const double s = b[i * n + j];
            if (s == 0.0) continue;
            b[i * n + j] = s * a[j * n + j];
            add_multiple(n - j - 1, s, a + j * n + j + 1, b + i * n + j + 1);
        }
}
// Forward substitution for all right-hand sides at once: the rows above i already hold the
// solution when their multiples are taken from row i. The diagonal of a must not be zero.
void plain_lower_solve(std::ptrdiff_t n, const double* a, double* b)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        for (std::ptrdiff_t l = 0; l < i; ++l)
            if (a[i * n + l] != 0.0) add_multiple(n, -a[i * n + l], b + l * n, b + i * n);
        for (std::ptrdiff_t j = 0; j < n; ++j) b[i * n + j] *= 1.0 / a[i * n + i];
    }
}
// Back substitution, from the last row up, because row i depends on the solved rows below it.
void plain_upper_solve(std::ptrdiff_t n, const double* a, double* b)
{
    for (std::ptrdiff_t i = n - 1; i >= 0; --i) {
        for (std::ptrdiff_t l = i + 1; l < n; ++l)
            if (a[i * n + l] != 0.0) add_multiple(n, -a[i * n + l], b + l * n, b + i * n);
        for (std::ptrdiff_t j = 0; j < n; ++j) b[i * n + j] *= 1.0 / a[i * n + i];
    }
}
// Solves x times the upper triangle of a = b, row by row of b. Once element j is divided by the
// diagonal it is final, and its share is taken from the places to its right before they are
// divided in turn.
void plain_upper_solve_from_right(std::ptrdiff_t n, const double* a, double* b)
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = 0; j < n; ++j) {
            if (b[i * n + j] == 0.0) continue;
            b[i * n + j] /= a[j * n + j];
            add_multiple(n - j - 1, -b[i * n + j], a + j * n + j + 1, b + i * n + j + 1);
        }
}
// With the triangle transposed, unknown j depends on those to its right, so j runs downwards. Row
// j of a holds just the coefficients needed, which allows a product along rows.
void plain_transposed_upper_solve_from_right(std::ptrdiff_t n, const double* a, double* b)
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = n - 1; j >= 0; --j) {
            double rest = b[i * n + j];
            for (std::ptrdiff_t l = j + 1; l < n; ++l) rest -= b[i * n + l] * a[j * n + l];
            b[i * n + j] = rest / a[j * n + j];
        }
}
// Forms a times its transpose, but only the upper triangle with the diagonal; the elements of c
// below it aren't touched.
void plain_update(std::ptrdiff_t n, const double* a, double* c)
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = i; j < n; ++j) c[i * n + j] = dot(n, a + i * n, a + j * n);
}
// Forms the transpose of a times a, upper triangle only. Each row l of a adds its part from column
// i on, hence the length n - i, and columns of a are never walked down in the inner loop.
void plain_transposed_update(std::ptrdiff_t n, const double* a, double* c)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        for (std::ptrdiff_t j = i; j < n; ++j) c[i * n + j] = 0.0;
        for (std::ptrdiff_t l = 0; l < n; ++l)
            if (a[l * n + i] != 0.0) add_multiple(n - i, a[l * n + i], a + l * n + i, c + i * n + i);
    }
}
// The upper triangle of a times b transposed plus b times a transposed. The two sums are kept
// apart until the end, and one pass over l serves both.
void plain_double_update(std::ptrdiff_t n, const double* a, const double* b, double* c)
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = i; j < n; ++j) {
            double first = 0.0, second = 0.0;
            for (std::ptrdiff_t l = 0; l < n; ++l) {
                first += a[j * n + l] * b[i * n + l];
                second += b[j * n + l] * a[i * n + l];
            }
            c[i * n + j] = first + second;
        }
}
// The same sum of two products with the transposes in front. A row l is skipped only if its
// elements in column i are zero in both matrices, since either one alone still adds a term.
void plain_transposed_double_update(std::ptrdiff_t n, const double* a, const double* b, double* c)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        for (std::ptrdiff_t j = i; j < n; ++j) c[i * n + j] = 0.0;
        for (std::ptrdiff_t l = 0; l < n; ++l) {
            if (a[l * n + i] == 0.0 && b[l * n + i] == 0.0) continue;
            const double s = b[l * n + i], t = a[l * n + i];
            for (std::ptrdiff_t j = i; j < n; ++j) c[i * n + j] = c[i * n + j] + a[l * n + j] * s + b[l * n + j] * t;
        }
    }
}

// type_identity_t keeps the parameters of compare out of template deduction. T then comes from its
// default or from the call, and the lambdas can convert to function pointers.
template <class T>
using Run = std::type_identity_t<void(const Operands<T>&)>;

// Registers a kernel beside its plain loops, so that a disturbance meets both.
template <class T = double>
void compare(const std::string& name, const std::vector<int>& sizes, Run<T>* kernel, Run<T>* plain)
{
    // Makes a benchmark body from a function pointer. The inner lambda holds run by value because
    // it is called long after compare has returned. The operands are built before the timed loop
    // and anew for each run.
    const auto measure = [](Run<T>* run) {
        return [run](benchmark::State& state) {
            const Operands<T> operands(static_cast<Integer>(state.range(0)));
            for (auto _ : state) {
                // Kernels that work in place start from the b that the iteration before has left.
                // ClobberMemory makes the compiler treat the results as read, so that it can't
                // drop the stores.
                run(operands);
                benchmark::ClobberMemory();
            }
        };
    };
    for (const int n : sizes) {
        benchmark::RegisterBenchmark((name + "/plain").c_str(), measure(plain))->Arg(n);
        benchmark::RegisterBenchmark((name + "/kernel").c_str(), measure(kernel))->Arg(n);
    }
}

// clang-format off
const bool registered = [] {
    using Real = const Operands<double>&;
    // The plain product overwrites c, and so the kernel gets 0.0 as the factor before c. The
    // leading dimension is o.n throughout, as the rows have no gaps.
    compare("f06yac", {4, 8, 32, 100, 1000, 2000},
        [](Real o) { f06yac(NoTranspose, NoTranspose, o.n, o.n, o.n, 1.0, o.a, o.n, o.b, o.n, 0.0, o.c, o.n); },
        [](Real o) { plain_product(o.n, 1.0, o.a, o.b, o.c); });
    compare("f06yac, B transposed", {4, 8, 1000},
        [](Real o) { f06yac(NoTranspose, Transpose, o.n, o.n, o.n, 1.0, o.a, o.n, o.b, o.n, 0.0, o.c, o.n); },
        [](Real o) { plain_product_with_transpose(o.n, o.a, o.b, o.c); });
    // The triangle named here has to be the one that the plain loops read, or the two would
    // compute different products. The same holds for the entries below.
    compare("f06ycc, left", {1000},
        [](Real o) { f06ycc(LeftSide, UpperTriangle, o.n, o.n, 1.0, o.a, o.n, o.b, o.n, 0.0, o.c, o.n); },
        [](Real o) { plain_symmetric_product(o.n, o.a, o.b, o.c); });
    compare("f06ycc, right", {1000},
        [](Real o) { f06ycc(RightSide, LowerTriangle, o.n, o.n, 1.0, o.a, o.n, o.b, o.n, 0.0, o.c, o.n); },
        [](Real o) { plain_symmetric_product_from_right(o.n, o.a, o.b, o.c); });
    compare("f06yfc, upper", {8, 1000},
        [](Real o) { f06yfc(LeftSide, UpperTriangle, NoTranspose, NotUnitTriangular, o.n, o.n, 1.0, o.a, o.n, o.b, o.n); },
        [](Real o) { plain_upper_product(o.n, o.a, o.b); });
    compare("f06yfc, lower", {1000},
        [](Real o) { f06yfc(LeftSide, LowerTriangle, NoTranspose, NotUnitTriangular, o.n, o.n, 1.0, o.a, o.n, o.b, o.n); },
        [](Real o) { plain_lower_product(o.n, o.a, o.b); });
    compare("f06yfc, upper, right", {1000},
        [](Real o) { f06yfc(RightSide, UpperTriangle, NoTranspose, NotUnitTriangular, o.n, o.n, 1.0, o.a, o.n, o.b, o.n); },
        [](Real o) { plain_upper_product_from_right(o.n, o.a, o.b); });
    compare("f06yjc, lower", {8, 1000},
        [](Real o) { f06yjc(LeftSide, LowerTriangle, NoTranspose, NotUnitTriangular, o.n, o.n, 1.0, o.a, o.n, o.b, o.n); },
        [](Real o) { plain_lower_solve(o.n, o.a, o.b); });
    compare("f06yjc, upper", {8, 1000, 2000},
        [](Real o) { f06yjc(LeftSide, UpperTriangle, NoTranspose, NotUnitTriangular, o.n, o.n, 1.0, o.a, o.n, o.b, o.n); },
        [](Real o) { plain_upper_solve(o.n, o.a, o.b); });
    compare("f06yjc, upper, right", {1000},
        [](Real o) { f06yjc(RightSide, UpperTriangle, NoTranspose, NotUnitTriangular, o.n, o.n, 1.0, o.a, o.n, o.b, o.n); },
        [](Real o) { plain_upper_solve_from_right(o.n, o.a, o.b); });
    compare("f06yjc, upper transposed, right", {1000},
        [](Real o) { f06yjc(RightSide, UpperTriangle, Transpose, NotUnitTriangular, o.n, o.n, 1.0, o.a, o.n, o.b, o.n); },
        [](Real o) { plain_transposed_upper_solve_from_right(o.n, o.a, o.b); });
    compare("f06ypc", {8, 1000},
        [](Real o) { f06ypc(UpperTriangle, NoTranspose, o.n, o.n, 1.0, o.a, o.n, 0.0, o.c, o.n); },
        [](Real o) { plain_update(o.n, o.a, o.c); });
    compare("f06ypc, transposed", {1000},
        [](Real o) { f06ypc(UpperTriangle, Transpose, o.n, o.n, 1.0, o.a, o.n, 0.0, o.c, o.n); },
        [](Real o) { plain_transposed_update(o.n, o.a, o.c); });
    compare("f06yrc", {1000},
        [](Real o) { f06yrc(UpperTriangle, NoTranspose, o.n, o.n, 1.0, o.a, o.n, o.b, o.n, 0.0, o.c, o.n); },
        [](Real o) { plain_double_update(o.n, o.a, o.b, o.c); });
    compare("f06yrc, transposed", {1000},
        [](Real o) { f06yrc(UpperTriangle, Transpose, o.n, o.n, 1.0, o.a, o.n, o.b, o.n, 0.0, o.c, o.n); },
        [](Real o) { plain_transposed_double_update(o.n, o.a, o.b, o.c); });
    // T can't be deduced, so it is given. With auto& the lambdas take the const Operands<Complex>&
    // that the conversion to a function pointer asks for.
    compare<Complex>("f06zac", {4, 8, 1000},
        [](auto& o) { f06zac(NoTranspose, NoTranspose, o.n, o.n, o.n, {1.0, 0.0}, o.a, o.n, o.b, o.n, {}, o.c, o.n); },
        [](auto& o) { plain_product(o.n, Complex{1.0, 0.0}, o.a, o.b, o.c); });
    return true;
}();
// clang-format on

}  // namespace
