#include "linalg/factor/schur_eigenvectors.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/schur_equations.hpp"
#include "linalg/factor/small_system.hpp"
#include "linalg/factor/standard_block.hpp"
#include "linalg/factor/view_products.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/packed_elements.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

constexpr double ulp = 2.0 * precision;

// Finds right eigenvectors of T, each for the block that ends at end.
class EigenvectorSearch {
public:
    EigenvectorSearch(std::ptrdiff_t n, const MatrixView<const double>& t, double largest, std::ptrdiff_t rounded = 0)
        : t_(t),
          negligible_(smallest * (n / ulp)),
          unit_(working_scale(largest)),
          bound_(largest * unit_),
          rounded_(rounded)
    {
    }

    void solve_real(std::ptrdiff_t end, double x[]) const
    {
        const std::ptrdiff_t k = end - 1;
        for (std::ptrdiff_t i = 0; i < k; ++i) x[i] = -t_(i, k) * unit_;
        x[k] = solve(k, t_(k, k) * unit_, x);
    }
    // Finds the vector for the eigenvalue with an imaginary part of the given sign. The elements of the block are
    // multiples of 1 and i, or of i and 1 with real_last.
    void solve_complex(std::ptrdiff_t end, double sign, bool real_last, Complex x[]) const
    {
        const std::ptrdiff_t k = end - 2;
        const double b = t_(k, k + 1) * unit_, c = t_(k + 1, k) * unit_, imaginary = imaginary_part_of_pair(b, c);
        const double size = std::fabs(b) >= std::fabs(c) ? 1.0 : -imaginary / c;
        const double last_size = std::fabs(b) >= std::fabs(c) ? imaginary / b : 1.0;
        const Complex first = real_last ? Complex{0.0, size} : Complex{size, 0.0};
        const Complex last = real_last ? Complex{last_size, 0.0} : Complex{0.0, last_size};
        for (std::ptrdiff_t i = 0; i < k; ++i) x[i] = -(t_(i, k) * unit_ * first + t_(i, k + 1) * unit_ * last);
        const double scale = solve(k, Complex{t_(k, k) * unit_, sign * imaginary}, x);
        x[k] = scale * first;
        x[k + 1] = scale * last;
    }

private:
    template <class E>
    double solve(std::ptrdiff_t n, E w, E x[]) const
    {
        const double least = std::max(ulp * rough_size(w), negligible_);
        return solve_schur_equations(n, t_, w, least, bound_, x, unit_, rounded_).scale;
    }

    MatrixView<const double> t_;
    double negligible_;
    double unit_;             // the factor by which T is multiplied
    double bound_;            // no element of the scaled T is larger
    std::ptrdiff_t rounded_;  // how many rows have rounding errors
};

// Where the result goes. For left vectors x runs against the rows of v and, where it is multiplied, its columns.
struct Target {
    std::ptrdiff_t n;
    MatrixView<double> v;
    bool reversed, multiplies;

    // Puts the parts of x, whose elements beyond end are zero, into neighbouring columns from first on.
    template <class E>
    void store(std::ptrdiff_t end, const E x[], std::ptrdiff_t first) const
    {
        constexpr int count = parts<E>;
        const MatrixView<double> rows = reversed ? v.upside_down(n) : v;
        const MatrixView<double> factor = reversed ? v.transposed().upside_down(n).transposed() : v;
        for (int part = 0; part < count; ++part) {
            const std::ptrdiff_t c = first + part;
            const Strided<const double> from(reinterpret_cast<const double*>(x) + part, count);
            if (!multiplies) {
                copy(end, from, column(rows, 0, c));
                fill(n - end, 0.0, column(rows, end, c));
                continue;
            }
            // Of the last elements, which belong to the eigenvalue's own block, each part has one that is not zero: it
            // belongs to the column that is replaced.
            const double own = from[reversed ? n - 1 - c : c];
            if (end == count) scale(n, own, column(v, 0, c));
            else multiply<double>(NoTranspose, n, end - count, 1.0, factor, from, own, column(v, 0, c));
        }

        double largest = 0.0;
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            const double size = std::fabs(v(i, first)) + (count == 2 ? std::fabs(v(i, first + 1)) : 0.0);
            if (!(size <= largest)) largest = size;
        }
        for (int part = 0; part < count; ++part) divide(n, largest, column(v, 0, first + part));
    }
};

}  // namespace

void find_schur_eigenvectors(SideOption side, const SchurEigenvectors& problem, const MatrixView<double>& v,
                             double work[])
{
    const std::ptrdiff_t n = problem.n;
    // Left vectors are right ones of the transpose; in reverse that is a Schur form as well.
    const bool left = side == LeftSide;
    const MatrixView<const double> t = left ? reversed_transpose(problem.t, n) : problem.t;
    const EigenvectorSearch search(n, t, largest_element(n, problem.t));
    const Target target{n, v, left, problem.multiplies};
    Complex* const complex = reinterpret_cast<Complex*>(work);

    // A vector that multiplies v needs the columns of the blocks before its own, so these come later.
    std::ptrdiff_t done = 0, order;
    for (std::ptrdiff_t end = n; end > 0; end -= order) {
        order = block_before(t, end);
        const std::ptrdiff_t row = left ? n - end : end - order;
        if (problem.select != nullptr && !problem.select[row]) continue;
        const std::ptrdiff_t first = left ? done : problem.columns - done - order;
        done += order;
        if (order == 1) {
            search.solve_real(end, work);
            target.store(end, work, first);
        } else {
            search.solve_complex(end, left ? -1.0 : 1.0, left, complex);
            target.store(end, complex, first);
        }
    }
}

void replace_by_eigenvectors(std::ptrdiff_t n, const MatrixView<double>& t, std::ptrdiff_t rounded, double work[])
{
    const EigenvectorSearch search(n, t, largest_element(n, t), rounded);
    const Target target{n, t, false, false};
    // The vector of a block needs only the columns before the block's own.
    std::ptrdiff_t order;
    for (std::ptrdiff_t end = n; end > 0; end -= order) {
        order = block_before(t, end);
        if (order == 1) {
            search.solve_real(end, work);
            target.store(end, work, end - 1);
        } else {
            Complex* const x = reinterpret_cast<Complex*>(work);
            search.solve_complex(end, 1.0, false, x);
            target.store(end, x, end - 2);
        }
    }
}

}  // namespace xel
