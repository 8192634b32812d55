#include <algorithm>

#include "frame/complex.hpp"
#include "frame/machine.hpp"
#include "frame/real_or_complex.hpp"
#include "frame/simd.hpp"
#include "linalg/dense/qz.hpp"
#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/small_system.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/packed_elements.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// Eigenvectors of the quasi-triangular pencil, some side by side: one row after the other, from the last one on, solves
// (beta A - alpha B) x = 0 for all of them. A row of B is needed once, and then holds the vectors' elements. A
// conjugate pair is one complex vector, whose parts are two columns.
class EigenvectorStrip {
public:
    // For the eigenvectors that belong to the last rows before end, as many as a strip holds.
    // rounding_a and rounding_b: the rounding errors that the matrices may have.
    EigenvectorStrip(const Pencil& pencil, const Complex alpha[], const double beta[], double rounding_a,
                     double rounding_b, std::ptrdiff_t end)
        : p_(pencil),
          first_(std::max<std::ptrdiff_t>(0, end - most)),
          end_(end),
          rounding_a_(rounding_a),
          rounding_b_(rounding_b)
    {
        if (p_.ends_block(first_)) ++first_;
        for (std::ptrdiff_t c = first_; c < end; ++c) {
            // Of an indeterminate eigenvalue, 0/0, both alpha and beta stay zero.
            const double size = std::max(modulus(alpha[c]), beta[c]), scale = size > 0.0 ? size : 1.0;
            alpha_[c - first_] = {alpha[c].re / scale, alpha[c].im / scale};
            beta_[c - first_] = beta[c] / scale;
            begins_pair_[c - first_] = c + 1 < end && p_.ends_block(c + 1);
        }
    }
    std::ptrdiff_t first() const { return first_; }

    void solve()
    {
        for (std::ptrdiff_t i = end_ - 1; i >= 0; --i) {
            const int order = p_.ends_block(i) ? 2 : 1;
            i -= order - 1;
            multiply_rows(i, order);
            for (std::ptrdiff_t c = std::max(i + order, first_); c < end_; ++c) {
                if (begins_pair_[c - first_]) solve_rows<Complex>(i, order, c++);
                else solve_rows<double>(i, order, c);
            }
            if (i >= first_) begin_vectors(i, order);
        }
    }

private:
    static constexpr std::ptrdiff_t most = 64;
    // Quotients from here on make a vector smaller instead; divisors below the other bound are replaced by it.
    static constexpr double least_quotient = 0x1p-300, least_divisor = 0x1p-500;

    // The products of the rows of A and B from row i on with the vectors' known elements.
    void multiply_rows(std::ptrdiff_t i, int order)
    {
        const std::ptrdiff_t known = i + order;
        with_wide_vectors(end_ - known >= 8, [&] {
            for (int row = 0; row < order; ++row) {
                double* const from_a = sums_a_[row];
                double* const from_b = sums_b_[row];
                std::fill_n(from_a, most, 0.0);
                std::fill_n(from_b, most, 0.0);
                for (std::ptrdiff_t k = known; k < end_; ++k) {
                    const double a = p_.a(i + row, k), b = p_.b(i + row, k);
                    const std::ptrdiff_t begin = std::max(k, first_);
                    const double* const x = &p_.b(k, first_);
                    for (std::ptrdiff_t c = begin - first_; c < end_ - first_; ++c) {
                        from_a[c] += a * x[c];
                        from_b[c] += b * x[c];
                    }
                }
            }
        });
    }

    // The elements i, ..., i + order - 1 of the vector that begins in column c.
    template <class T>
    void solve_rows(std::ptrdiff_t i, int order, std::ptrdiff_t c)
    {
        const std::ptrdiff_t at = c - first_;
        SmallSystem<T> system{order, {}, {}};
        for (int row = 0; row < order; ++row) {
            for (int k = 0; k < order; ++k)
                system.a[row][k] = combine<T>(at, one<T> * p_.a(i + row, i + k), one<T> * p_.b(i + row, i + k));
            T from_a, from_b;
            join(from_a, sums_a_[row] + at, 1);
            join(from_b, sums_b_[row] + at, 1);
            system.b[row] = -combine<T>(at, from_a, from_b);
        }
        // Rounding errors over smaller ones may be a large quotient, the same for each vector of a repeated eigenvalue.
        // In small units exact terms are as small, but seldom so far apart.
        constexpr double large = 16.0;
        if (order == 1 && large * rough_size(system.a[0][0]) < rough_size(system.b[0]) &&
            is_rounding_error(c + parts<T> - 1, rough_size(system.b[0])))
            system.b[0] = T{};
        const double shrinking = system.solve(least_divisor, least_quotient).scale;
        for (int part = 0; part < parts<T>; ++part)
            scale(end_ - i - order, shrinking, column(p_.b, i + order, c + part));
        for (int row = 0; row < order; ++row) split(system.b[row], &p_.b(i + row, c), 1);
    }

    // Whether a row's sum is within the rounding errors of the stages before, for the vector whose last element is in
    // column c.
    bool is_rounding_error(std::ptrdiff_t c, double sum) const
    {
        const std::ptrdiff_t at = c - first_;
        const double last = p_.b(c, c);  // began as 1
        return sum <= last * std::max(beta_[at] * rounding_a_, rough_size(alpha_[at]) * rounding_b_);
    }

    // beta a - alpha b
    template <class T>
    T combine(std::ptrdiff_t at, T a, T b) const
    {
        if constexpr (parts<T> == 2) return beta_[at] * a - alpha_[at] * b;
        else return beta_[at] * a - alpha_[at].re * b;
    }

    // The last elements of the vectors that belong to the rows i, ..., i + order - 1 themselves. Those of a pair are
    // (x, i); x follows from the equation with the larger coefficients.
    void begin_vectors(std::ptrdiff_t i, int order)
    {
        const std::ptrdiff_t j = i + order - 1;
        if (order == 2) {
            const auto coefficient = [&](std::ptrdiff_t row, std::ptrdiff_t k) {
                return combine(i - first_, Complex{p_.a(row, k), 0.0}, Complex{row <= k ? p_.b(row, k) : 0.0, 0.0});
            };
            const Complex a11 = coefficient(i, i), a12 = coefficient(i, j);
            const Complex a21 = coefficient(j, i), a22 = coefficient(j, j);
            const bool upper = rough_size(a11) + rough_size(a12) >= rough_size(a21) + rough_size(a22);
            split((upper ? a12 / a11 : a22 / a21) * Complex{0.0, -1.0}, &p_.b(i, i), 1);
            p_.b(j, i) = 0.0;
        }
        p_.b(j, j) = 1.0;
    }

    const Pencil& p_;
    std::ptrdiff_t first_, end_;
    double rounding_a_, rounding_b_;
    Complex alpha_[most];
    double beta_[most];
    bool begins_pair_[most];
    double sums_a_[2][most], sums_b_[2][most];
};

bool is_diagonal(std::ptrdiff_t n, const MatrixView<double>& v)
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = 0; j < n; ++j)
            if (i != j && v(i, j) != 0.0) return false;
    return true;
}

// Divides column j of v, or both columns of a pair, by the vector's length. Of a pair the first element of largest
// modulus becomes real and positive.
void normalise(std::ptrdiff_t n, const MatrixView<double>& v, std::ptrdiff_t j, bool pair)
{
    const Strided<double> re = column(v, 0, j);
    const double length = norm(n, re);
    if (!pair) return divide(n, length, re);

    const Strided<double> im = column(v, 0, j + 1);
    std::ptrdiff_t place = 0;
    double largest = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (const double size = modulus(re[i], im[i]); size > largest) {
            largest = size;
            place = i;
        }
    const double both = modulus(length, norm(n, im));
    const Complex phase{re[place] / largest, -im[place] / largest};
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const Complex z = Complex{re[i] / both, im[i] / both} * phase;
        re[i] = z.re;
        im[i] = z.im;
    }
    im[place] = 0.0;
}

}  // namespace

void find_eigenvectors(const Pencil& p, const Complex alpha[], const double beta[])
{
    // A pencil that was triangular from the start is exact.
    const double unit = is_diagonal(p.n, p.v) ? 0.0 : 2.0 * precision * p.n;
    const double rounding_a = unit * norm_of<double>(MaxAbsValue, {p.a, p.n, p.n, upper_hessenberg});
    const double rounding_b = unit * norm_of<double>(MaxAbsValue, {p.b, p.n, p.n, upper_triangle});
    for (std::ptrdiff_t end = p.n; end > 0;) {
        EigenvectorStrip strip(p, alpha, beta, rounding_a, rounding_b, end);
        strip.solve();
        end = strip.first();
    }
    const Integer n = static_cast<Integer>(p.n);
    triangular_matrix_product<double>(RightSide, {p.b, UpperTriangle, NoTranspose, NotUnitTriangular}, n, n, 1.0, p.v);
    for (std::ptrdiff_t j = 0; j < p.n; ++j) {
        const bool pair = j + 1 < p.n && p.ends_block(j + 1);
        normalise(p.n, p.v, j, pair);
        j += pair;
    }
}

}  // namespace xel
