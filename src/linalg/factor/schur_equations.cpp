/*
 * Solves (unit T - w) x = scale b by back substitution, where T is upper triangular but for
 * diagonal blocks of order 2, and small Sylvester equations written out as one linear system. Both
 * leave the elimination to SmallSystem, which reports a scale and whether it had to perturb. The
 * first solver goes from the last block to the first; when values grow too large, it shrinks all
 * of x and the scale together, so that the equation still holds.
 */
#include "linalg/factor/schur_equations.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/factor/small_system.hpp"
#include "linalg/kernels/norms.hpp"

namespace xel {
namespace {

constexpr double ulp = 2.0 * precision;

}  // namespace

double largest_element(std::ptrdiff_t n, const MatrixView<const double>& t)
{
    // The subdiagonal counts as well, since blocks of order 2 have elements there.
    return norm_of<double>(MaxAbsValue, {t, n, n, upper_hessenberg});
}

template <class E>
SchurSolution solve_schur_equations(std::ptrdiff_t n, const MatrixView<const double>& t, E w, double least,
                                    double bound, E x[], double unit, std::ptrdiff_t rounded)
{
    // With n = 4 and bound = 2, safe is a ninth of range: an element and four products of twice
    // that size add up to range at most.
    const double negligible = smallest * (n / ulp), range = 1.0 / negligible;
    // Sums of products with elements up to this size stay in range.
    const double safe = range / (n * bound + 1.0);
    // Sums run along the memory: each element at once, or all of them block by block.
    const bool by_rows = t.across == 1 || t.across == -1;
    SchurSolution solution{1.0, 0};
    // Starts at infinity so that the first check measures the right-hand side.
    double largest = HUGE_VAL;  // no element of the solution so far is larger
    const auto rescale = [&](double factor) {
        for (std::ptrdiff_t k = 0; k < n; ++k) x[k] = x[k] * factor;
        solution.scale *= factor;
    };
    const auto keep_in_range = [&] {
        if (largest <= safe) return;
        // The tracked value may be too high, so the true maximum is taken before anything is
        // shrunk.
        largest = 0.0;
        for (std::ptrdiff_t k = 0; k < n; ++k) largest = std::max(largest, rough_size(x[k]));
        if (!(largest > safe)) return;
        rescale(1.0 / largest);
        largest = 1.0;
    };

    keep_in_range();
    for (std::ptrdiff_t end = n; end > 0;) {
        const int order = block_before(t, end);
        const std::ptrdiff_t first = end - order;
        SmallSystem<E> system{order, {}, {}};
        for (int r = 0; r < order; ++r) {
            E sum = x[first + r];
            // From end on, x holds the solution. By columns, these products have already been
            // subtracted from x.
            if (by_rows)
                for (std::ptrdiff_t k = end; k < n; ++k) sum -= t(first + r, k) * unit * x[k];
            system.b[r] = sum;
            for (int c = 0; c < order; ++c) system.a[r][c] = t(first + r, first + c) * unit * one<E>;
            system.a[r][r] -= w;
        }
        // A repeated eigenvalue has a zero as divisor, and rounding errors over that would make its vectors the same.
        if (order == 1 && first < rounded && rough_size(system.a[0][0]) < least &&
            rough_size(system.b[0]) < n * ulp * bound * solution.scale)
            system.b[0] = E{};
        const auto [scale, perturbed] = system.solve(least, negligible);
        if (perturbed) solution.perturbed = order;
        // Comes before the block's results are stored, as these have the scale applied already and
        // would get it twice.
        if (scale != 1.0) rescale(scale);
        for (int r = 0; r < order; ++r) {
            x[first + r] = system.b[r];
            largest = std::max(largest, rough_size(system.b[r]));
        }
        // The column updates below multiply by these elements and need them within the safe size.
        keep_in_range();
        if (!by_rows)
            for (std::ptrdiff_t c = first; c < end; ++c) {
                const E factor = x[c];  // times the unit it might overflow
                for (std::ptrdiff_t k = 0; k < first; ++k) x[k] -= t(k, c) * unit * factor;
                // No element above can have grown by more than this, so largest remains a bound
                // without another pass over x.
                largest += bound * rough_size(x[c]);
            }
        end = first;
    }
    return solution;
}

template SchurSolution solve_schur_equations(std::ptrdiff_t, const MatrixView<const double>&, double, double, double,
                                             double[], double, std::ptrdiff_t);
template SchurSolution solve_schur_equations(std::ptrdiff_t, const MatrixView<const double>&, Complex, double, double,
                                             Complex[], double, std::ptrdiff_t);

SylvesterSolution solve_sylvester(const SylvesterEquation& equation)
{
    const auto& [rows, columns, a, b, c, sign] = equation;
    const auto place = [rows = rows](int i, int j) { return i + j * rows; };
    SmallSystem<double> system{rows * columns, {}, {}};
    double largest = 0.0;
    for (int i = 0; i < rows; ++i)
        for (int j = 0; j < columns; ++j) {
            // Both loops reach the diagonal element, so they add. With 2 rows and 2 columns,
            // equation (1, 0) is row 1: a(1, 0) goes to column 0, a(1, 1) + sign b(0, 0) to column
            // 1 and sign b(1, 0) to column 3.
            double* const row = system.a[place(i, j)];
            for (int k = 0; k < rows; ++k) {
                row[place(k, j)] += a(i, k);
                largest = std::max(largest, std::fabs(a(i, k)));
            }
            for (int k = 0; k < columns; ++k) {
                row[place(i, k)] += sign * b(k, j);
                largest = std::max(largest, std::fabs(b(k, j)));
            }
            system.b[place(i, j)] = c(i, j);
        }
    constexpr double negligible = smallest / ulp;
    // A single unknown has only the absolute limit; larger systems also have one relative to their
    // largest coefficient.
    const double least = system.order == 1 ? negligible : std::max(ulp * largest, negligible);
    const auto [scale, perturbed] = system.solve(least, negligible);
    // x belongs to c times scale, so a caller has to apply the scale to whatever it combines with
    // x.
    SylvesterSolution solution{{}, scale, perturbed};
    for (int i = 0; i < rows; ++i)
        for (int j = 0; j < columns; ++j) solution.x[i][j] = system.b[place(i, j)];
    return solution;
}

}  // namespace xel
