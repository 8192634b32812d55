#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/complex.hpp"
#include "frame/machine.hpp"
#include "frame/real_or_complex.hpp"
#include "linalg/dense/qz.hpp"
#include "linalg/dense/turn_chain.hpp"

namespace xel {
namespace {

// A diagonal block of order 2, whose parts are scaled to have sizes about 1.
struct Block {
    double a11, a12, a21, a22, a_scale;
    double b11, b12, b22, b_scale;
};
Block block_of(const Pencil& p, std::ptrdiff_t i)
{
    const std::ptrdiff_t j = i + 1;
    const double a = std::fabs(p.a(i, i)) + std::fabs(p.a(i, j)) + std::fabs(p.a(j, i)) + std::fabs(p.a(j, j));
    const double b = std::fabs(p.b(i, i)) + std::fabs(p.b(i, j)) + std::fabs(p.b(j, j));
    return {
        p.a(i, i) / a, p.a(i, j) / a, p.a(j, i) / a, p.a(j, j) / a, a, p.b(i, i) / b, p.b(i, j) / b, p.b(j, j) / b, b};
}

// The eigenvalues of a block are centre +- sqrt(square). The block must have no infinite eigenvalue.
struct Quadratic {
    double centre, half_width, square;

    explicit Quadratic(const Block& k)
    {
        const double first = k.a11 / k.b11, second = k.a22 / k.b22, s = k.a21 / (k.b11 * k.b22);
        // The eigenvalues are measured from the smaller diagonal quotient, which keeps its digits.
        const bool from_first = !(std::fabs(first) > std::fabs(second));
        const double e = from_first ? first : second;
        const double t = from_first ? (k.a22 - e * k.b22) / k.b22 : (k.a11 - e * k.b11) / k.b11;
        half_width = 0.5 * (t - s * k.b12);
        square = half_width * half_width + s * (k.a12 - e * k.b12);
        centre = e + half_width;
    }
};

// A vector of length 1 with a real first element that is not negative.
struct UnitVector {
    double first;
    Complex second;

    UnitVector(Complex x, Complex y)
    {
        const double size = modulus(x);
        first = size;
        second = size == 0.0 ? Complex{1.0, 0.0} : conjugate(x) * y * (1.0 / size);
        const double length = std::hypot(first, modulus(second));
        first /= length;
        second *= 1.0 / length;
    }
};

class EigenvalueSearch {
public:
    EigenvalueSearch(const Pencil& pencil, double negligible_b, Complex alpha[], double beta[])
        : p_(pencil), negligible_b_(negligible_b), alpha_(alpha), beta_(beta)
    {
    }

    void take_row(std::ptrdiff_t i) const
    {
        const double a = p_.a(i, i), b = p_.b(i, i);
        alpha_[i] = {b < 0.0 ? -a : a, 0.0};
        beta_[i] = std::fabs(b);
    }

    // The block of the rows i and i + 1.
    void take_block(std::ptrdiff_t i) const
    {
        const std::ptrdiff_t j = i + 1;
        if (std::fabs(p_.b(i, i)) <= negligible_b_) {
            turn_block_rows(i, p_.a);
        } else if (std::fabs(p_.b(j, j)) <= negligible_b_) {
            turn_block_columns(i, p_.a(j, j), p_.a(j, i));
        } else {
            const Block block = block_of(p_, i);
            const Quadratic roots(block);
            if (roots.square < 0.0) return take_pair(i, block, {roots.centre, std::sqrt(-roots.square)});
            // The larger root has no cancellation.
            const double root = roots.centre + std::copysign(std::sqrt(roots.square), roots.half_width);
            separate(i, block, root);
        }
        p_.a(j, i) = p_.b(j, i) = 0.0;
        take_row(i);
        take_row(j);
    }

private:
    // Makes a block with the real eigenvalue root triangular: its eigenvector becomes the first axis.
    void separate(std::ptrdiff_t i, const Block& k, double root) const
    {
        const double a11 = k.a11 - root * k.b11, a12 = k.a12 - root * k.b12, a22 = k.a22 - root * k.b22;
        if (std::fabs(a11) + std::fabs(a12) >= std::fabs(k.a21) + std::fabs(a22)) turn_block_columns(i, a12, a11);
        else turn_block_columns(i, a22, k.a21);
        // The first axis has an image by A and one by B; the larger of them, relative to the block, shows its direction
        // best.
        turn_block_rows(i, std::fabs(root) > 1.0 ? p_.a : p_.b);
    }

    // Turns the columns by the reflection that clears the first element of a row (first, last).
    void turn_block_columns(std::ptrdiff_t i, double last, double first) const
    {
        const Turn<2> turn = reflection_of({last, first});
        turn_rows(turn, i + 2, columns_back_from(p_.a, 0, i + 1));
        turn_rows(turn, i + 2, columns_back_from(p_.b, 0, i + 1));
        turn_rows(turn, p_.v_rows(), columns_back_from(p_.v, 0, i + 1));
    }
    // Turns the rows so that the first column of the block of m becomes triangular.
    void turn_block_rows(std::ptrdiff_t i, const MatrixView<double>& m) const
    {
        const Turn<2> turn = reflection_of({m(i, i), m(i + 1, i)});
        turn_rows(turn, p_.n - i, p_.a.from(i, i));
        turn_rows(turn, p_.n - i, p_.b.from(i, i));
    }

    // A conjugate pair leaves the matrices as they are. Unitary matrices whose first columns are an eigenvector z and
    // its image q would make the block triangular, with the other eigenvalue, the root, in the last row.
    void take_pair(std::ptrdiff_t i, const Block& k, Complex root) const
    {
        const auto shifted = [&](double a, double b) { return Complex{a - root.re * b, root.im * b}; };
        const Complex a11 = shifted(k.a11, k.b11), a12 = shifted(k.a12, k.b12);
        const Complex a21 = shifted(k.a21, 0.0), a22 = shifted(k.a22, k.b22);
        const bool first_row = rough_size(a11) + rough_size(a12) >= rough_size(a21) + rough_size(a22);
        const UnitVector z = first_row ? UnitVector(a12, -a11) : UnitVector(a22, -a21);
        const auto image = [&](double m11, double m12, double m21, double m22) {
            return UnitVector(Complex{z.first * m11, 0.0} + z.second * m12,
                              Complex{z.first * m21, 0.0} + z.second * m22);
        };
        const UnitVector q =
            rough_size(root) > 1.0 ? image(k.a11, k.a12, k.a21, k.a22) : image(k.b11, k.b12, 0.0, k.b22);

        const auto last_element = [&](double m11, double m12, double m21, double m22) {
            return q.second * (conjugate(z.second) * m11 - Complex{z.first * m12, 0.0}) +
                   q.first * (Complex{z.first * m22, 0.0} - conjugate(z.second) * m21);
        };
        const Complex a = last_element(k.a11, k.a12, k.a21, k.a22), b = last_element(k.b11, k.b12, 0.0, k.b22);
        const double size = modulus(b);
        Complex alpha = a * conjugate(b) * (1.0 / size);
        // Rounding must not make the pair look real.
        alpha.im = std::max(std::fabs(alpha.im), precision * precision);
        alpha *= k.a_scale;
        alpha_[i] = alpha;
        alpha_[i + 1] = conjugate(alpha);
        beta_[i] = beta_[i + 1] = k.b_scale * size;
    }

    const Pencil& p_;
    const double negligible_b_;
    Complex* const alpha_;
    double* const beta_;
};

}  // namespace

void find_eigenvalues(const Pencil& pencil, Complex alpha[], double beta[])
{
    // With n = 2 the element that holds this size belongs to the block, and must not take part in it.
    const double negligible_b = pencil.n > 1 ? std::exchange(pencil.negligible_b(), 0.0) : 0.0;
    const EigenvalueSearch search(pencil, negligible_b, alpha, beta);
    for (std::ptrdiff_t i = pencil.n - 1; i >= 0; --i) {
        if (pencil.ends_block(i)) search.take_block(--i);
        else search.take_row(i);
    }
    if (pencil.n > 1) pencil.negligible_b() = negligible_b;
}

}  // namespace xel
