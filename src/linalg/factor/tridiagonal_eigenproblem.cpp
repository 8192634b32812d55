#include "linalg/factor/tridiagonal_eigenproblem.hpp"

#include <algorithm>
#include <cmath>
#include <functional>

#include "frame/complex.hpp"
#include "frame/machine.hpp"
#include "frame/number_sort.hpp"
#include "linalg/factor/eigenpairs.hpp"
#include "linalg/factor/small_symmetric.hpp"
#include "linalg/factor/tridiagonal_range.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// A block of the matrix that does not split, seen from the end where its eigenvalues are found first: the QL iteration
// begins at the top, and the same steps from the bottom are the QR iteration.
struct Block {
    double *d, *e;  // of the whole matrix
    Integer start, size;
    bool downwards;

    Block(double d[], double e[], Integer first, Integer last)
        : d(d),
          e(e),
          size(last - first + 1),
          // The iteration goes towards the larger elements.
          downwards(!(std::fabs(d[last]) < std::fabs(d[first])))
    {
        start = downwards ? first : last;
    }

    double& diagonal(Integer k) const { return d[downwards ? start + k : start - k]; }
    // The index in e of the element that couples the rows k and k + 1 of the block: that of the upper row of the two.
    Integer upper(Integer k) const { return downwards ? start + k : start - k - 1; }
    double& coupling(Integer k) const { return e[upper(k)]; }
};

// What an element between two on the diagonal may be to count as zero: beside a zero, whatever comes close to vanishing
// when it is squared.
double negligible(double a, double b)
{
    return std::max(std::sqrt(std::fabs(a)) * precision * std::sqrt(std::fabs(b)), 0x1p-450);
}

// The shift is the eigenvalue of (p coupling; coupling next) that is closer to p, the first element of a block. Returns
// how far p lies above it.
double distance_of_shift(double p, double coupling, double next)
{
    const double g = (next - p) / (2.0 * coupling), r = modulus(g, 1.0);
    return coupling / (g + (g > 0.0 ? r : -r));
}

// The implicit iteration, which turns the columns of z as it goes.
struct Implicit {
    ColumnTurns<double>& turns;

    static bool vanishes(double coupling, double a, double b) { return std::fabs(coupling) <= negligible(a, b); }

    void solve_pair(const Block& block, Integer k) const
    {
        const Integer i = block.upper(k);
        double *const d = block.d + i, coupling = block.e[i];
        const Rotation<double> rotation = eigenvectors_of(d[0], coupling, d[1]);
        turns.begin(direction(block), i, i + 1);
        turns.add(i, rotation);
        const auto [larger, smaller] = eigenvalues_of(d[0], coupling, d[1]);
        d[0] = larger;
        d[1] = smaller;
    }

    // One sweep over the rows first, ..., last of the block.
    void sweep(const Block& block, Integer first, Integer last) const
    {
        double p = block.diagonal(first);
        double g = block.diagonal(last) - p + distance_of_shift(p, block.coupling(first), block.diagonal(first + 1));
        const Integer left = std::min(block.upper(first), block.upper(last - 1));
        turns.begin(direction(block), left, left + last - first);
        Rotation<double> rotation{1.0, 1.0};
        p = 0.0;
        for (Integer i = last - 1; i >= first; --i) {
            const double f = rotation.s * block.coupling(i), b = rotation.c * block.coupling(i);
            rotation = turn_onto(g, f);
            if (i != last - 1) block.coupling(i + 1) = g;
            g = block.diagonal(i + 1) - p;
            const double r = (block.diagonal(i) - g) * rotation.s + 2.0 * rotation.c * b;
            p = rotation.s * r;
            block.diagonal(i + 1) = g + p;
            g = rotation.c * r - b;
            turns.add(block.upper(i), {rotation.c, block.downwards ? -rotation.s : rotation.s});
        }
        block.diagonal(first) -= p;
        block.coupling(first) = g;
    }

    static SequenceOption direction(const Block& block) { return block.downwards ? BackwardSequence : ForwardSequence; }
};

// The iteration without square roots, for eigenvalues alone. It works on the squares of the elements beside the
// diagonal.
struct RootFree {
    static bool vanishes(double square, double a, double b) { return std::sqrt(square) <= negligible(a, b); }

    static void solve_pair(const Block& block, Integer k)
    {
        const Integer i = block.upper(k);
        double* const d = block.d + i;
        const auto [larger, smaller] = eigenvalues_of(d[0], std::sqrt(block.e[i]), d[1]);
        d[0] = larger;
        d[1] = smaller;
    }

    static void sweep(const Block& block, Integer first, Integer last)
    {
        const double start = block.diagonal(first);
        const double sigma =
            start - distance_of_shift(start, std::sqrt(block.coupling(first)), block.diagonal(first + 1));
        // A square below the normalised numbers lacks digits, and the next steps would magnify what it has.
        const auto normalised = [](double square) { return square < smallest ? 0.0 : square; };
        double c = 1.0, s = 0.0, gamma = block.diagonal(last) - sigma, p = normalised(gamma * gamma);
        for (Integer i = last - 1; i >= first; --i) {
            const double square = block.coupling(i), r = p + square;
            if (i != last - 1) block.coupling(i + 1) = s * r;
            const double old_c = c, old_gamma = gamma, alpha = block.diagonal(i);
            c = p / r;
            s = square / r;
            gamma = c * (alpha - sigma) - s * old_gamma;
            block.diagonal(i + 1) = old_gamma + (alpha - gamma);
            p = normalised(c != 0.0 ? gamma / c * gamma : old_c * square);
        }
        block.coupling(first) = s * p;
        block.diagonal(first) = sigma + gamma;
    }
};

// Runs the iteration on all blocks. Returns how many elements of e are left when the sweeps are used up, or else 0.
template <class Method>
Integer iterate(Integer n, double d[], double e[], const Method& method)
{
    std::ptrdiff_t sweeps = std::ptrdiff_t{30} * n;
    for (Integer first = 0, last; first < n; first = last + 1) {
        last = first;
        while (last < n - 1 && !method.vanishes(e[last], d[last], d[last + 1])) ++last;
        if (last < n - 1) e[last] = 0.0;

        const Block block(d, e, first, last);
        for (Integer k = 0; k < block.size;) {
            Integer m = k;
            while (m < block.size - 1 && !method.vanishes(block.coupling(m), block.diagonal(m), block.diagonal(m + 1)))
                ++m;
            if (m < block.size - 1) block.coupling(m) = 0.0;

            if (m == k) {
                ++k;
            } else if (m == k + 1) {
                method.solve_pair(block, k);
                block.coupling(k) = 0.0;
                k += 2;
            } else {
                // Nothing converges once there is a NaN.
                if (sweeps-- == 0 || std::isnan(block.diagonal(k)))
                    return n - 1 - static_cast<Integer>(std::count(e, e + n - 1, 0.0));
                method.sweep(block, k, m);
            }
        }
    }
    return 0;
}

}  // namespace

Integer tridiagonal_eigenvalues(Integer n, double d[], double e[])
{
    if (n == 0) return 0;
    const TridiagonalInRange in_range(n, d, e);
    for (Integer i = 0; i < n - 1; ++i) e[i] *= e[i];
    const Integer left = iterate(n, d, e, RootFree());
    if (left == 0) insertion_sort(d, d + n, std::less<>());
    return left;
}

Integer tridiagonal_eigensystem(Integer n, double d[], double e[], const MatrixView<double>& z)
{
    if (n == 0) return 0;
    const TridiagonalInRange in_range(n, d, e);
    ColumnTurns<double> turns(n, z);
    const Integer left = iterate(n, d, e, Implicit{turns});
    turns.flush();
    if (left == 0) {
        sort_eigenpairs(n, d, n, z);
        make_largest_positive(n, z);
    }
    return left;
}

}  // namespace xel
