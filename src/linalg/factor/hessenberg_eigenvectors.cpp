#include "linalg/factor/hessenberg_eigenvectors.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/real_or_complex.hpp"
#include "frame/simd.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/packed_elements.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

constexpr double ulp = 2.0 * precision;

// Some numbers, real or with their imaginary parts in an array of their own.
template <bool complex>
struct Numbers {
    double *re, *im;

    Complex operator[](std::ptrdiff_t k) const { return {re[k], complex ? im[k] : 0.0}; }
    void set(std::ptrdiff_t k, Complex z) const
    {
        re[k] = z.re;
        if (complex) im[k] = z.im;
    }
    Numbers operator+(std::ptrdiff_t k) const { return {re + k, complex ? im + k : nullptr}; }
    void scale(std::ptrdiff_t n, double factor) const
    {
        for (std::ptrdiff_t k = 0; k < n; ++k) re[k] *= factor;
        if (complex)
            for (std::ptrdiff_t k = 0; k < n; ++k) im[k] *= factor;
    }
    void fill(std::ptrdiff_t n, double value) const
    {
        std::fill_n(re, n, value);
        if (complex) std::fill_n(im, n, 0.0);
    }
    double largest(std::ptrdiff_t n) const
    {
        double found = 0.0;
        for (std::ptrdiff_t k = 0; k < n; ++k) found = std::max(found, rough_size((*this)[k]));
        return found;
    }
    double absolute_sum(std::ptrdiff_t n) const
    {
        return xel::absolute_sum(n, re) + (complex ? xel::absolute_sum(n, im) : 0.0);
    }
    // The inner product with x, in several sums, so that an addition needn't wait for the one before.
    Complex dot(std::ptrdiff_t n, const Numbers& x) const
    {
        constexpr int lanes = 8;
        double real[lanes] = {}, imaginary[lanes] = {};
        const auto add = [&](int lane, std::ptrdiff_t k) {
            if constexpr (complex) {
                real[lane] += re[k] * x.re[k] - im[k] * x.im[k];
                imaginary[lane] += re[k] * x.im[k] + im[k] * x.re[k];
            } else {
                real[lane] += re[k] * x.re[k];
            }
        };
        std::ptrdiff_t k = 0;
        for (; k + lanes <= n; k += lanes)
            for (int lane = 0; lane < lanes; ++lane) add(lane, k + lane);
        for (; k < n; ++k) add(0, k);
        Complex sum{real[0], imaginary[0]};
        for (int lane = 1; lane < lanes; ++lane) sum += Complex{real[lane], imaginary[lane]};
        return sum;
    }
};

Complex quotient(Complex a, Complex b) { return b.im == 0.0 ? Complex{a.re / b.re, a.im / b.re} : a / b; }

// The triangular factor of H - w I, whose elimination may interchange neighbouring rows, and its equations.
template <class T, bool complex>
class ShiftedHessenberg {
public:
    // H and w are multiplied by a scale, which the limits have been already.
    ShiftedHessenberg(std::ptrdiff_t n, const MatrixView<const T>& h, Complex w, double scale,
                      const InverseIterationLimits& limits, double triangle[])
        : n_(n), h_(h), w_(w * scale), scale_(scale), limits_(limits), triangle_(triangle)
    {
        // A bound on the sums of the factor's rows, which grow by the number of eliminations at most.
        row_bound_ = 2.0 * n * n * (limits.norm + rough_size(w_));
    }

    void factorise() const
    {
        load(0);
        for (std::ptrdiff_t i = 0; i < n_ - 1; ++i) {
            load(i + 1);
            const Numbers<complex> upper = row(i), rest = upper + 1, lower = row(i + 1);
            const Complex below = as_complex(h_(i + 1, i)) * scale_, pivot = upper[0];
            // By their moduli: a factor beyond 1, if only a little, makes the rows grow along a chain.
            if (modulus(pivot) < modulus(below)) {
                upper.set(0, below);
                interchange(n_ - i - 1, quotient(pivot, below), rest, lower);
            } else {
                if (pivot == Complex{}) upper.set(0, {limits_.perturbation, 0.0});
                const Complex factor = quotient(below, upper[0]);
                if (!(factor == Complex{})) eliminate(n_ - i - 1, factor, rest, lower);
            }
        }
        const Numbers<complex> last = row(n_ - 1);
        if (last[0] == Complex{}) last.set(0, {limits_.perturbation, 0.0});
    }

    // Solves U y = scale x, or with the transpose of U, where scale is as small as it must be to keep y in range, and
    // returns it.
    double solve(const Numbers<complex>& x, bool transposed = false) const
    {
        const double range = (1.0 - ulp) / limits_.negligible;
        double scale = 1.0, largest = x.largest(n_);  // or an upper bound for it
        const auto rescale = [&](double factor) {
            x.scale(n_, factor);
            scale *= factor;
            largest *= factor;
        };
        for (std::ptrdiff_t step = 0; step < n_; ++step) {
            const std::ptrdiff_t i = transposed ? step : n_ - 1 - step;
            if (row_bound_ > range / largest) {
                largest = x.largest(n_);
                if (row_bound_ > range / largest) rescale(1.0 / largest);
            }
            const Numbers<complex> u = row(i), others = x + (i + 1);
            Complex y = x[i];
            if (!transposed) y -= (u + 1).dot(n_ - i - 1, others);
            const double pivot = rough_size(u[0]), size = rough_size(y);
            // A perturbation may be as small as that, and has to count.
            if (pivot < limits_.negligible) {
                // Any multiple of the solution of the homogeneous equations will do.
                x.fill(n_, 0.0);
                y = {1.0, 0.0};
                scale = 0.0;
                largest = 1.0;
            } else {
                if (pivot < 1.0 && size > pivot * range) {
                    rescale(1.0 / size);
                    y *= 1.0 / size;
                }
                y = quotient(y, u[0]);
            }
            x.set(i, y);
            largest = std::max(largest, rough_size(y));
            if (transposed) {
                eliminate(n_ - i - 1, y, u + 1, others);
                largest *= 1.0 + row_bound_;
            }
        }
        return scale;
    }

private:
    // The elements from the diagonal on.
    Numbers<complex> row(std::ptrdiff_t i) const
    {
        const std::ptrdiff_t before = i * n_ - i * (i - 1) / 2;
        double* const first = triangle_ + (complex ? 2 : 1) * before;
        return {first, complex ? first + (n_ - i) : nullptr};
    }
    void load(std::ptrdiff_t i) const
    {
        const Numbers<complex> to = row(i);
        const Strided<const T> from(&h_(i, i), h_.across);
        from.visit([&](auto at) {
            for (std::ptrdiff_t k = 0; k < n_ - i; ++k) to.set(k, as_complex(at(k)) * scale_);
        });
        to.set(0, to[0] - w_);
    }
    // lower -= factor upper
    static void eliminate(std::ptrdiff_t n, Complex factor, const Numbers<complex>& upper,
                          const Numbers<complex>& lower)
    {
        for (std::ptrdiff_t k = 0; k < n; ++k) {
            if constexpr (complex) {
                lower.re[k] -= factor.re * upper.re[k] - factor.im * upper.im[k];
                lower.im[k] -= factor.re * upper.im[k] + factor.im * upper.re[k];
            } else {
                lower.re[k] -= factor.re * upper.re[k];
            }
        }
    }
    // Exchanges lower and upper, then lower -= factor upper
    static void interchange(std::ptrdiff_t n, Complex factor, const Numbers<complex>& upper,
                            const Numbers<complex>& lower)
    {
        std::swap_ranges(upper.re, upper.re + n, lower.re);
        if (complex) std::swap_ranges(upper.im, upper.im + n, lower.im);
        eliminate(n, factor, upper, lower);
    }

    std::ptrdiff_t n_;
    MatrixView<const T> h_;
    Complex w_;
    double scale_;
    InverseIterationLimits limits_;
    double* triangle_;
    double row_bound_;
};

template <class T, bool complex>
bool iterate(std::ptrdiff_t n, const MatrixView<const T>& h, Complex w, InverseIterationLimits limits, bool has_start,
             const Numbers<complex>& x, double triangle[])
{
    limits.norm = std::max(limits.norm, limits.perturbation / ulp);
    const double scale = working_scale(limits.norm);
    const double root = std::sqrt(double(n)), perturbation = limits.perturbation *= scale;
    limits.norm *= scale;
    const ShiftedHessenberg<T, complex> shifted(n, h, w, scale, limits, triangle);
    shifted.factorise();

    // How much the solution has grown against a vector of this size; its residual is the inverse of that.
    const double size = n * perturbation;
    const auto solve = [&] {
        const double solution_scale = shifted.solve(x);
        return x.absolute_sum(n) / solution_scale;
    };
    // Vectors of a repeated eigenvalue would end alike if they began alike, and ones alone may be orthogonal to what is
    // sought, as on a ring. With larger differences those of many equal blocks would nearly depend on each other.
    const auto begin = [&] {
        constexpr double difference = 0.1;
        for (std::ptrdiff_t k = 0; k < n; ++k) {
            const double angle = (k + 1.0) * (limits.number + 1.0);
            x.set(k, Complex{1.0 + difference * std::sin(angle), difference * std::cos(angle)} * perturbation);
        }
    };
    const auto resize = [&] { x.scale(n, size / std::max(x.absolute_sum(n), limits.negligible)); };
    const double enough = 0.1 / root, plenty = root;

    if (has_start) resize();
    else begin();
    if (solve() >= (has_start ? enough : plenty)) return true;

    // The solution of the adjoint equations, for nearly any right-hand side, is the vector that grows most.
    begin();
    shifted.solve(x, true);
    if (complex) negate(n, x.im);
    resize();
    double growth = solve();
    for (std::ptrdiff_t attempt = 1; attempt < n && growth < enough; ++attempt) {
        // The next starts are orthogonal to each other.
        x.fill(n, perturbation / (root + 1.0));
        x.re[0] = perturbation;
        x.re[n - attempt] -= perturbation * root;
        growth = solve();
    }
    return growth >= enough;
}

void normalise(std::ptrdiff_t n, const Numbers<false>& x)
{
    const double largest = x.re[index_of_largest(n, x.re)];
    walk(n, Strided<double>(x.re), [=](double& a) { a /= largest; });
}
void normalise(std::ptrdiff_t n, const Numbers<true>& x)
{
    std::ptrdiff_t first = 0;
    double longest = 0.0, largest = 0.0;
    for (std::ptrdiff_t k = 0; k < n; ++k) {
        const double size = modulus(x[k]);
        if (size > longest) {
            longest = size;
            first = k;
        }
    }
    if (longest == 0.0) return;
    const Complex turn{x.re[first] / longest, -x.im[first] / longest};
    for (std::ptrdiff_t k = 0; k < n; ++k) {
        x.set(k, x[k] * turn);
        largest = std::max(largest, rough_size(x[k]));
    }
    x.im[first] = 0.0;
    x.scale(n, 1.0 / largest);
}

}  // namespace

template <class T>
bool iterate_inversely(SideOption side, std::ptrdiff_t n, const MatrixView<const T>& h, Complex w,
                       const InverseIterationLimits& limits, bool has_start, double re[], double im[],
                       double triangle[])
{
    // A left vector is a right one of the transpose, but for its conjugation. With rows and columns in reverse that is
    // a Hessenberg matrix as well.
    const bool left = side == LeftSide;
    const MatrixView<const T> matrix = left ? h.reversed(n).transposed() : h;
    const auto mirror = [&] {
        if (!left) return;
        std::reverse(re, re + n);
        if (im == nullptr) return;
        std::reverse(im, im + n);
        negate(n, im);
    };
    bool converged = false;
    const auto run = [&](auto x) {
        mirror();
        with_wide_vectors(n >= 8, [&] { converged = iterate(n, matrix, w, limits, has_start, x, triangle); });
        mirror();
        normalise(n, x);
    };
    if (im != nullptr) run(Numbers<true>{re, im});
    else if constexpr (parts<T> == 1) run(Numbers<false>{re, nullptr});
    return converged;
}

namespace {

template <class T>
class EigenvectorSearch {
public:
    EigenvectorSearch(const EigenvectorSelection<T>& selection, Integer n, const MatrixView<const T>& h,
                      const Eigenvalues& w, double vector[], double triangle[])
        : selection_(selection), n_(n), h_(h), w_(w), vector_(vector), triangle_(triangle)
    {
        limits_.negligible = smallest * (n / ulp);
        limits_.norm = norm_of<T>(InfinityNorm, {h, n, n, upper_hessenberg});
        end_ = selection.from_qr ? 0 : n;
    }

    // Finds all wanted vectors. Returns how many columns did not converge.
    Integer run()
    {
        Integer failed = 0, column = 0;
        for (Integer k = 0; k < n_; ++k) {
            if (!selection_.select[k]) continue;
            find_block(k);
            limits_.number = k;
            const Complex value = separate(k);
            const Integer columns = parts<T> == 1 && value.im != 0.0 ? 2 : 1;
            for (const SideOption side : {LeftSide, RightSide}) {
                const EigenvectorColumns<T>& result = side == LeftSide ? selection_.left : selection_.right;
                if (!result.wanted) continue;
                const bool converged = find_vector(side, value, result, column);
                std::fill_n(result.failures + column, columns, converged ? 0 : k + 1);
                if (!converged) failed += columns;
            }
            column += columns;
        }
        return failed;
    }

private:
    // The diagonal block of eigenvalue k, and what rounding does to it.
    void find_block(Integer k)
    {
        if (selection_.from_qr) {
            std::ptrdiff_t i = k;
            while (i > first_ && !(h_(i, i - 1) == T{})) --i;
            first_ = i;
            if (k >= end_)
                for (end_ = k + 1; end_ < n_ && !(h_(end_, end_ - 1) == T{});) ++end_;
        }
        if (first_ == measured_) return;
        measured_ = first_;
        const std::ptrdiff_t size = end_ - first_;
        const double norm = norm_of<T>(InfinityNorm, {h_.from(first_, first_), size, size, upper_hessenberg});
        limits_.perturbation = norm == 0.0 ? limits_.negligible : norm * ulp;
    }

    // Moves eigenvalue k away from those that were selected before it.
    Complex separate(Integer k) const
    {
        Complex value = w_[k];
        for (std::ptrdiff_t i = k - 1; i >= first_; --i)
            if (selection_.select[i] && rough_size(w_[i] - value) < limits_.perturbation) {
                const double before = value.re;
                value.re += limits_.perturbation;
                // Numbers far beyond the norm of the matrix are no eigenvalues, and stay as they are.
                if (value.re == before) break;
                i = k;
            }
        w_.re[k * w_.step] = value.re;
        return value;
    }

    bool find_vector(SideOption side, Complex value, const EigenvectorColumns<T>& result, Integer column) const
    {
        // Left vectors are zero before the block, right ones after it.
        const std::ptrdiff_t begin = side == LeftSide ? first_ : 0, size = (side == LeftSide ? n_ : end_) - begin;
        const bool complex = parts<T> == 2 || value.im != 0.0;
        double *const re = vector_, *const im = complex ? re + n_ : nullptr;
        // The parts of a complex number are neighbours, whether it is one element or two.
        double* const v = reinterpret_cast<double*>(result.v + column);
        const Strided<double> real(v, result.down * parts<T>), imaginary(v + 1, result.down * parts<T>);
        if (selection_.has_start) {
            copy(size, real + begin, re);
            if (complex) copy(size, imaginary + begin, im);
        }
        const bool converged = iterate_inversely(side, size, h_.from(begin, begin), value, limits_,
                                                 selection_.has_start, re, im, triangle_);
        const auto store = [&](const double* x, const Strided<double>& to) {
            fill(begin, 0.0, to);
            copy(size, x, to + begin);
            fill(n_ - begin - size, 0.0, to + (begin + size));
        };
        store(re, real);
        if (complex) store(im, imaginary);
        return converged;
    }

    const EigenvectorSelection<T>& selection_;
    const Integer n_;
    const MatrixView<const T>& h_;
    const Eigenvalues& w_;
    double *const vector_, *const triangle_;

    std::ptrdiff_t first_ = 0, end_, measured_ = -1;
    InverseIterationLimits limits_{};
};

}  // namespace

template <class T>
Integer find_eigenvectors(const EigenvectorSelection<T>& selection, Integer n, const MatrixView<const T>& h,
                          const Eigenvalues& w, double vector[], double triangle[])
{
    return EigenvectorSearch<T>(selection, n, h, w, vector, triangle).run();
}

template bool iterate_inversely(SideOption, std::ptrdiff_t, const MatrixView<const double>&, Complex,
                                const InverseIterationLimits&, bool, double[], double[], double[]);
template bool iterate_inversely(SideOption, std::ptrdiff_t, const MatrixView<const Complex>&, Complex,
                                const InverseIterationLimits&, bool, double[], double[], double[]);
template Integer find_eigenvectors(const EigenvectorSelection<double>&, Integer, const MatrixView<const double>&,
                                   const Eigenvalues&, double[], double[]);
template Integer find_eigenvectors(const EigenvectorSelection<Complex>&, Integer, const MatrixView<const Complex>&,
                                   const Eigenvalues&, double[], double[]);

}  // namespace xel
