/*
 * Measures how sensitive an eigenvalue is by the cosine between its left and right eigenvectors,
 * and estimates how far it lies from the rest of the spectrum. For the latter, its block is moved
 * to the front of T and what remains is shifted by the eigenvalue. A norm estimator then asks for
 * products with the inverse, each of which is answered by solving a system in place. A real
 * eigenvalue takes the plain solver, a complex pair the bordered one. Both return a scale that
 * comes with the solution, and the last one enters the result.
 */
#include "linalg/factor/schur_conditions.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/factor/norm_estimator.hpp"
#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/schur_equations.hpp"
#include "linalg/factor/schur_reordering.hpp"
#include "linalg/factor/small_system.hpp"
#include "linalg/factor/standard_block.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// A fraction ulp of negligible is smallest, and 1 / negligible serves below as the upper limit for
// sums.
constexpr double ulp = 2.0 * precision, negligible = smallest / ulp;

// The transposed system as one with a Schur form, which it is when all rows and columns are reversed.
template <class E>
SchurSolution solve(bool transposed, std::ptrdiff_t n, const MatrixView<const double>& t, E w, double least,
                    double bound, E x[])
{
    // The bordered solver has no other rows left when its n is 1.
    if (n == 0) return {1.0, 0};
    if (!transposed) return solve_schur_equations(n, t, w, least, bound, x);
    // Row i of the reversed system is row n - 1 - i of the transposed one, so the right-hand side
    // is turned around before and the solution after.
    std::reverse(x, x + n);
    const SchurSolution solution = solve_schur_equations(n, reversed_transpose(t, n), w, least, bound, x);
    std::reverse(x, x + n);
    return solution;
}

}  // namespace

double solve_schur_equations(bool transposed, std::ptrdiff_t n, const MatrixView<const double>& t, double x[],
                             int& perturbed)
{
    const double bound = largest_element(n, t);
    const SchurSolution solution = solve(transposed, n, t, 0.0, std::max(ulp * bound, negligible), bound, x);
    perturbed = solution.perturbed;
    return solution.scale;
}

double solve_bordered_schur_equations(bool transposed, std::ptrdiff_t n, const MatrixView<const double>& t,
                                      const double b[], double w, Complex x[], int& perturbed)
{
    // The real and imaginary parts are bounded separately, so the size of a complex element may
    // reach 2 bound.
    double bound = std::max(largest_element(n, t), std::fabs(w));
    for (std::ptrdiff_t j = 0; j < n; ++j) bound = std::max(bound, std::fabs(b[j]));
    const double least = std::max(ulp * bound, negligible);

    // The first row and the others are solved one after the other; the others are scaled along each time.
    double scale = 1.0;
    perturbed = 0;
    const auto rescale = [&](std::ptrdiff_t first, std::ptrdiff_t end, double factor) {
        for (std::ptrdiff_t k = first; k < end; ++k) x[k] *= factor;
    };
    const auto solve_first = [&] {
        SmallSystem<Complex> system{1, {{{t(0, 0), transposed ? -b[0] : b[0]}}}, {x[0]}};
        const auto outcome = system.solve(least, negligible);
        x[0] = system.b[0];
        // Leaves out x[0], which comes from the small system with its scale applied.
        rescale(1, n, outcome.scale);
        scale *= outcome.scale;
        if (outcome.perturbed) perturbed = 1;
    };
    const auto solve_others = [&] {
        // The solver subtracts its shift, so adding i w takes -i w; the conjugate transpose turns
        // the sign around.
        const Complex shift{0.0, transposed ? w : -w};
        const SchurSolution solution = solve(transposed, n - 1, t.from(1, 1), shift, least, 2.0 * bound, x + 1);
        rescale(0, 1, solution.scale);
        scale *= solution.scale;
        if (solution.perturbed != 0) perturbed = solution.perturbed;
    };
    // Makes x so small that the products of the first row stay in range.
    const auto keep_small = [&] {
        double largest = 0.0;
        for (std::ptrdiff_t k = 0; k < n; ++k) largest = std::max(largest, rough_size(x[k]));
        // A sum has one element of x and fewer than n products, each at most 2 bound times the
        // largest. With n = 3 and bound = 1, x is left alone up to a seventh of 1 / negligible.
        if (!(largest * (2.0 * n * bound + 1.0) > 1.0 / negligible)) return;
        rescale(0, n, 1.0 / largest);
        scale /= largest;
    };

    keep_small();
    // Transposed, the first unknown occurs in the other equations and has to be found before them.
    // Otherwise the others don't contain it, and only the first row waits for them.
    if (transposed) {
        solve_first();
        keep_small();
        for (std::ptrdiff_t j = 1; j < n; ++j) x[j] -= Complex{t(0, j), -b[j]} * x[0];
        solve_others();
    } else {
        solve_others();
        keep_small();
        for (std::ptrdiff_t j = 1; j < n; ++j) x[0] -= Complex{t(0, j), b[j]} * x[j];
        solve_first();
    }
    return scale;
}

double eigenvalue_condition(std::ptrdiff_t n, int order, const MatrixView<const double>& left,
                            const MatrixView<const double>& right)
{
    const auto product = [&](int i, int j) { return dot(n, column(left, 0, i), column(right, 0, j)); };
    const auto length = [&](const MatrixView<const double>& v) {
        return modulus(norm(n, column(v, 0, 0)), order == 2 ? norm(n, column(v, 0, 1)) : 0.0);
    };
    // For order 2 this is the modulus of the conjugated left vector times the right one: products
    // of equal parts add up to the real part, the mixed ones are subtracted for the imaginary
    // part.
    const double cosine =
        order == 1 ? std::fabs(product(0, 0)) : modulus(product(0, 0) + product(1, 1), product(0, 1) - product(1, 0));
    return cosine / (length(right) * length(left));
}

double eigenvector_separation(std::ptrdiff_t n, const MatrixView<double>& t, std::ptrdiff_t k, double work[],
                              Integer sign[])
{
    // Without a complete move the block can't be split off, and the tiny result stands for next to
    // no separation.
    if (!move_block({n, t, false, {nullptr, 0}}, k, 0).complete) return negligible;
    const double unit = working_scale(largest_element(n, t));
    scale_matrix(whole_matrix, n, n, unit, t);

    // The block leads T now. The separation is the smallest singular value of what is left, shifted by its eigenvalue;
    // a pair leaves the second row of its block, rotated so that one row of imaginary elements is all that is added.
    const bool pair = t(1, 0) != 0.0;
    const std::ptrdiff_t rest = n - 1;
    const double eigenvalue = t(0, 0);
    double imaginary = 0.0;
    double* const border = work;
    if (pair) {
        imaginary = imaginary_part_of_pair(t(0, 1), t(1, 0));
        // With imaginary = 3 and t(1, 0) = 4, size is 5, cs 0.6 and sn -0.8: the second row keeps
        // 0.6 of its elements, and the border gets -0.8 times those of the first.
        const double size = modulus(imaginary, t(1, 0)), cs = imaginary / size, sn = -t(1, 0) / size;
        border[0] = 2.0 * imaginary;
        for (std::ptrdiff_t j = 1; j < rest; ++j) {
            border[j] = sn * t(0, j + 1);
            t(1, j + 1) *= cs;
            t(j + 1, j + 1) -= eigenvalue;
        }
        // The diagonal elements of a pair are equal, so the shift leaves zero here, and the
        // border's 2 imaginary alone is the divisor of this row.
        t(1, 1) = 0.0;
    } else {
        for (std::ptrdiff_t i = 1; i < n; ++i) t(i, i) -= eigenvalue;
    }

    double estimate = 0.0, scale = 1.0;
    int perturbed;
    double *const x = work + n, *const v = x + 2 * rest;
    // For a pair, the estimator sees the complex vector as twice as many real numbers. The border,
    // x and v together take n + 4 (n - 1) numbers of work at most.
    const NormEstimator estimator{static_cast<Integer>(pair ? 2 * rest : rest), x, v, &estimate, sign};
    EstimateState state{};
    for (Product wanted = estimator.start(state); wanted != Product::none; wanted = estimator.step(state)) {
        // A plain product is answered with the transposed system, so the matrix whose norm is
        // estimated is the inverse of the transpose.
        const bool transposed = wanted == Product::plain;
        if (pair)
            scale = solve_bordered_schur_equations(transposed, rest, t.from(1, 1), border, imaginary,
                                                   reinterpret_cast<Complex*>(x), perturbed);
        else scale = solve_schur_equations(transposed, rest, t.from(1, 1), x, perturbed);
    }
    // The solutions are scale times the products, and T was multiplied by unit; both are undone
    // here. An estimate of 8 with scale = 1 and unit = 2 gives 1/16.
    return scale / std::max(estimate, negligible) / unit;
}

}  // namespace xel
