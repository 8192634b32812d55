#include "linalg/factor/hessenberg_qr.hpp"

#include <algorithm>
#include <cmath>
#include <type_traits>
#include <utility>

#include "frame/machine.hpp"
#include "frame/real_or_complex.hpp"
#include "linalg/factor/reflector_chain.hpp"
#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/standard_block.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/rotation_sequences.hpp"

namespace xel {
namespace {

constexpr double ulp = 2.0 * precision;

// The two shifts of a sweep are the eigenvalues of the matrix (a b; c d), which are never needed themselves.
template <class T>
struct Shifts {
    T a, b, c, d;
};

// ---- The last blocks ----

// Turns a block of order 2 by G (a b; c d) G^H and returns G: either c is 0 then, or the block is real and has the
// standard form of one with complex eigenvalues.
Rotation<double> solve_block(double& a, double& b, double& c, double& d) { return standardise(a, b, c, d); }
Rotation<Complex> solve_block(Complex& a, Complex& b, Complex& c, Complex& d)
{
    // The eigenvalues are a + shift and d - shift, where shift = u^2 / (x + y) and y^2 = x^2 + u^2.
    const Complex x = 0.5 * (a - d), u = square_root(b) * square_root(c);
    const double size = std::max(rough_size(x), rough_size(u));
    Complex y{};
    if (size >= smallest) {
        const Complex xs = x * (1.0 / size), us = u * (1.0 / size);
        const Complex root = square_root(xs * xs + us * us);
        // The root on the side of x, so that their sum doesn't cancel.
        y = (xs.re * root.re + xs.im * root.im < 0.0 ? -size : size) * root;
    }
    const Complex sum = x + y, shift = b == Complex{} ? Complex{} : u * (u / sum);
    const Complex first = a + shift, second = d - shift;

    // The eigenvector of the first eigenvalue becomes the first axis.
    Complex along = sum, across = c;
    const Rotation<Complex> rotation = annihilate(along, across), adjoint{rotation.c, conjugate(rotation.s)};
    turn(rotation, a, c);
    turn(rotation, b, d);
    turn(adjoint, a, b);
    a = first;
    c = {};
    d = second;
    return rotation;
}

// Does the same as solve_block for a real block, but leaves real eigenvalues in the order of the diagonal elements.
Rotation<double> solve_block_in_order(double& a, double& b, double& c, double& d)
{
    const bool falling = a >= d;
    const Rotation<double> rotation = standardise(a, b, c, d);
    if (c != 0.0 || a == d || (a > d) == falling) return rotation;
    // The eigenvector of the second eigenvalue becomes the first axis.
    const double size = modulus(b, d - a), cs = b / size, sn = (d - a) / size;
    std::swap(a, d);
    return {rotation.c * cs - rotation.s * sn, rotation.c * sn + rotation.s * cs};
}

void store_block(const Eigenvalues& w, std::ptrdiff_t k, double a, double b, double c, double d)
{
    const double imaginary = c == 0.0 ? 0.0 : imaginary_part_of_pair(b, c);
    w.set(k, Complex{a, imaginary});
    w.set(k + 1, Complex{d, c == 0.0 ? 0.0 : -imaginary});
}
void store_block(const Eigenvalues& w, std::ptrdiff_t k, Complex a, Complex, Complex, Complex d)
{
    w.set(k, a);
    w.set(k + 1, d);
}

// ---- The iteration ----

template <class T>
class QrIteration {
public:
    QrIteration(const HessenbergMatrix<T>& matrix, const Eigenvalues& w)
        : matrix_(matrix), h_(matrix.h), w_(w), for_z_(matrix.z_rows, matrix.z.transposed())
    {
        const auto [first, end] = matrix.active;
        negligible_ = smallest * ((end - first) / ulp);
    }

    Integer run()
    {
        const auto [first, end] = matrix_.active;
        const std::ptrdiff_t size = end - first;
        const double norm = norm_of<T>(MaxAbsValue, {h_.from(first, first), size, size, upper_hessenberg});
        // The matrix must have no NaN, and leave room for its norm.
        if (!(norm < largest_double / (16.0 * size))) return static_cast<Integer>(end);

        // What is beside the active block is only turned, whatever its size.
        const double scale = working_scale(norm);
        if (scale == 1.0) return iterate();
        multiply_block(scale);
        const Integer left = iterate();
        multiply_block(1.0 / scale);
        for (std::ptrdiff_t k = left == 0 ? first : left; k < end; ++k) w_.set(k, w_[k] * (1.0 / scale));
        return left;
    }

private:
    static constexpr int order = ReflectorChain<T>::order;

    void multiply_block(double factor)
    {
        const auto [first, end] = matrix_.active;
        scale_matrix(upper_hessenberg, end - first, end - first, factor, h_.from(first, first));
    }

    Integer iterate()
    {
        const auto [first, all_end] = matrix_.active;
        std::ptrdiff_t budget = 30 * (all_end - first);
        for (end_ = all_end; end_ > first; end_ = begin_) {
            begin_ = first;
            std::ptrdiff_t sweeps = 0;
            for (; !splits_off(); ++sweeps) {
                if (sweeps > budget) return static_cast<Integer>(end_);
                sweep(shifts(sweeps % 10 == 9));
            }
            budget -= sweeps;
            if (matrix_.sweeps != nullptr) {
                matrix_.sweeps[end_ - 1] = static_cast<Integer>(end_ - begin_ == 2 ? -sweeps : sweeps);
                matrix_.sweeps[begin_] = static_cast<Integer>(sweeps);
            }
            finish_block();
        }
        return 0;
    }

    // Whether the last rows are a block that needs no further sweeps; this block, or what is left to do, begins at
    // begin_.
    bool splits_off()
    {
        const std::ptrdiff_t size = end_ - begin_;
        double norm = 0.0;  // of the block, formed when it is needed
        std::ptrdiff_t k = end_ - 1;
        for (; k > begin_; --k) {
            double neighbours = rough_size(h_(k - 1, k - 1)) + rough_size(h_(k, k));
            // A diagonal of zeros, or of the rounding errors that take their place, tells no size.
            if (neighbours <= ulp * (size_beneath_diagonal(k - 2) + size_beneath_diagonal(k))) {
                if (norm == 0.0)
                    norm = norm_of<T>(FrobeniusNorm, {h_.from(begin_, begin_), size, size, upper_hessenberg});
                neighbours = norm;
            }
            if (rough_size(h_(k, k - 1)) <= std::max(matrix_.accuracy * neighbours, negligible_)) break;
        }
        if (k > matrix_.active.first) h_(k, k - 1) = T{};
        begin_ = k;
        return end_ - begin_ < order;
    }

    // How large the element beneath the diagonal is in column k; 0 outside of the rows that are worked on.
    double size_beneath_diagonal(std::ptrdiff_t k) const
    {
        return k >= begin_ && k + 1 < end_ ? rough_size(h_(k + 1, k)) : 0.0;
    }

    Shifts<T> shifts(bool exceptional) const
    {
        const std::ptrdiff_t i = end_ - 1;
        if (!exceptional) return {h_(i - 1, i - 1), h_(i - 1, i), h_(i, i - 1), h_(i, i)};
        const double s = rough_size(h_(i, i - 1)) + rough_size(h_(i - 1, i - 2));
        const T centre = h_(i, i) + 0.75 * s * one<T>;
        return {centre, -0.4375 * s * one<T>, s * one<T>, centre};
    }

    // The first column of the product of the two shifted matrices that begin in row m, but for a factor.
    void start_bulge(const Shifts<T>& shifts, std::ptrdiff_t m, T v[order]) const
    {
        const T h11 = h_(m, m), h21 = h_(m + 1, m), a = shifts.a - h11, d = shifts.d - h11;
        // One factor of each product is scaled, since the products themselves may be out of range.
        const double scale = 1.0 / (rough_size(a) + rough_size(shifts.b) + rough_size(h21));
        v[0] = scale * a * d - scale * shifts.b * shifts.c + scale * h21 * h_(m, m + 1);
        v[1] = scale * h21 * (h_(m + 1, m + 1) - h11 - a - d);
        v[2] = scale * h21 * h_(m + 2, m + 1);
        const double size = rough_size(v[0]) + rough_size(v[1]) + rough_size(v[2]);
        if (size > 0.0)
            for (int k = 0; k < order; ++k) v[k] = v[k] * (1.0 / size);
    }

    void sweep(const Shifts<T>& shifts)
    {
        T v[order];
        std::ptrdiff_t m = end_ - order;
        for (;; --m) {
            start_bulge(shifts, m, v);
            if (m == begin_) break;
            // The bulge may begin here when it hardly touches the column to the left.
            const double diagonal = rough_size(h_(m - 1, m - 1)) + rough_size(h_(m, m)) + rough_size(h_(m + 1, m + 1));
            if (rough_size(h_(m, m - 1)) * (rough_size(v[1]) + rough_size(v[2])) <= ulp * rough_size(v[0]) * diagonal)
                break;
        }
        chase_bulge(m, v);
    }

    // Chases the bulge down in steps of some reflectors. Each of these is applied at once to the rows and columns that
    // the next ones depend on, and together with its neighbours to the rest of the matrix.
    void chase_bulge(std::ptrdiff_t m, T v[order])
    {
        const std::ptrdiff_t top = matrix_.wants_schur_form ? 0 : begin_;
        const std::ptrdiff_t right = matrix_.wants_schur_form ? matrix_.n : end_;
        for (std::ptrdiff_t first = m; first < end_ - 1; first += ReflectorChain<T>::most) {
            const std::ptrdiff_t next = std::min(first + ReflectorChain<T>::most, end_ - 1);
            const std::ptrdiff_t near = std::min(next + order - 1, end_);
            ReflectorChain<T> from_left, from_right;
            for (std::ptrdiff_t k = first; k < next; ++k) {
                const std::ptrdiff_t size = std::min<std::ptrdiff_t>(order, end_ - k);
                if (k > m)
                    for (std::ptrdiff_t i = 0; i < size; ++i) v[i] = h_(k + i, k - 1);
                const T tau = make_reflector(size, v[0], Strided<T>(v + 1));
                if (k > m) {
                    for (std::ptrdiff_t i = 0; i < size; ++i) h_(k + i, k - 1) = i == 0 ? v[0] : T{};
                } else if (m > begin_) {
                    h_(m, m - 1) -= conjugate(tau) * h_(m, m - 1);
                }
                v[0] = one<T>;
                from_left.add(size, v, conjugate(tau));
                reflect(from_left, k - first, near - k, h_.from(k, k));
                for (std::ptrdiff_t i = 0; i < size; ++i) v[i] = conjugate(v[i]);
                from_right.add(size, v, tau);
                const std::ptrdiff_t bulge_end = std::min(k + order + 1, end_);
                reflect(from_right, k - first, bulge_end - first, h_.from(first, k).transposed());
            }
            apply_chain(from_left, right - near, h_.from(first, near));
            apply_chain(from_right, first - top, h_.from(top, first).transposed());
            if (matrix_.z_rows > 0) for_z_.add(from_right, first);
        }
    }

    // The reflector that was added to the chain last, on few columns.
    static void reflect(const ReflectorChain<T>& chain, std::ptrdiff_t index, std::ptrdiff_t columns,
                        const MatrixView<T>& a)
    {
        const auto& r = chain.reflectors[index];
        const auto turn_columns = [&r, &a, columns, shorter = chain.ends](auto across) {
            T *const first = a.first, *const second = first + a.down, *const third = second + a.down;
            for (std::ptrdiff_t j = 0; j < columns * across; j += across) {
                T w = first[j] + r.conjugate_v[0] * second[j];
                if (!shorter) w += r.conjugate_v[1] * third[j];
                first[j] += r.minus_tau_v[0] * w;
                second[j] += r.minus_tau_v[1] * w;
                if (!shorter) third[j] += r.minus_tau_v[2] * w;
            }
        };
        if (a.across == 1) turn_columns(UnitStep{});
        else turn_columns(a.across);
    }

    void finish_block()
    {
        const std::ptrdiff_t i = end_ - 1, left = i - 1;
        if (begin_ == i) return w_.set(i, h_(i, i));

        T &a = h_(left, left), &b = h_(left, i), &c = h_(i, left), &d = h_(i, i);
        const Rotation<T> rotation = [&] {
            if constexpr (std::is_same_v<T, double>)
                if (matrix_.sweeps != nullptr) return solve_block_in_order(a, b, c, d);
            return solve_block(a, b, c, d);
        }();
        store_block(w_, left, a, b, c, d);
        const Rotation<T> adjoint{rotation.c, conjugate(rotation.s)};
        if (matrix_.wants_schur_form) {
            for (std::ptrdiff_t j = end_; j < matrix_.n; ++j) turn(rotation, h_(left, j), h_(i, j));
            for (std::ptrdiff_t k = 0; k < left; ++k) turn(adjoint, h_(k, left), h_(k, i));
        }
        for_z_.finish();
        for (std::ptrdiff_t k = 0; k < matrix_.z_rows; ++k) turn(adjoint, matrix_.z(k, left), matrix_.z(k, i));
    }

    const HessenbergMatrix<T>& matrix_;
    const MatrixView<T> h_;
    const Eigenvalues& w_;
    WaitingChains<T> for_z_;
    double negligible_;
    std::ptrdiff_t begin_, end_;  // the rows that are worked on
};

// ---- Normal form ----

void make_positive(double& x) { x = std::fabs(x); }
void make_positive(Complex& z) { z = {modulus(z), 0.0}; }
// The factor of modulus 1 that turns an element to the positive real axis.
double turning(double x) { return x < 0.0 ? -1.0 : 1.0; }
Complex turning(Complex z)
{
    const double size = modulus(z);
    return size > 0.0 ? Complex{z.re / size, -z.im / size} : one<Complex>;
}

}  // namespace

template <class T>
void turn_schur_vectors(std::ptrdiff_t n, const MatrixView<T>& h, const MatrixView<T>& z, T factor[])
{
    // So many columns are turned at a time that their memory stays at hand in either order.
    constexpr std::ptrdiff_t together = 64;
    for (std::ptrdiff_t first = 0; first < n; first += together) {
        const std::ptrdiff_t count = std::min(together, n - first);
        T largest[together] = {};
        for (std::ptrdiff_t i = 0; i < n; ++i)
            for (std::ptrdiff_t j = 0; j < count; ++j)
                if (squared_size(z(i, first + j)) > squared_size(largest[j])) largest[j] = z(i, first + j);
        for (std::ptrdiff_t j = 0; j < count; ++j) factor[first + j] = turning(largest[j]);
        for (std::ptrdiff_t i = 0; i < n; ++i)
            for (std::ptrdiff_t j = 0; j < count; ++j) {
                T& element = z(i, first + j);
                if (element == largest[j]) make_positive(element);
                else element *= factor[first + j];
            }
    }
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = std::max<std::ptrdiff_t>(i - 1, 0); j < n; ++j)
            if (i != j) h(i, j) = conjugate(factor[i]) * h(i, j) * factor[j];
}

template <class T>
Integer iterate_qr(const HessenbergMatrix<T>& matrix, const Eigenvalues& w)
{
    return QrIteration<T>(matrix, w).run();
}

template <class T>
Integer solve_hessenberg(const HessenbergMatrix<T>& matrix, const Eigenvalues& w, T work[])
{
    const auto [first, end] = matrix.active;
    for (std::ptrdiff_t i = 0; i < matrix.n; ++i)
        if (i < first || i >= end) w.set(i, matrix.h(i, i));
    if (end - first == 1) {
        w.set(first, matrix.h(first, first));
        return 0;
    }
    for (std::ptrdiff_t i = first + 2; i < matrix.n; ++i)
        for (std::ptrdiff_t j = first; j < std::min(i - 1, end - 2); ++j) matrix.h(i, j) = T{};
    const Integer failed = iterate_qr(matrix, w);
    if (matrix.z_rows > 0) turn_schur_vectors(matrix.n, matrix.h, matrix.z, work);
    return failed;
}

template void turn_schur_vectors(std::ptrdiff_t, const MatrixView<double>&, const MatrixView<double>&, double[]);
template void turn_schur_vectors(std::ptrdiff_t, const MatrixView<Complex>&, const MatrixView<Complex>&, Complex[]);
template Integer iterate_qr(const HessenbergMatrix<double>&, const Eigenvalues&);
template Integer iterate_qr(const HessenbergMatrix<Complex>&, const Eigenvalues&);
template Integer solve_hessenberg(const HessenbergMatrix<double>&, const Eigenvalues&, double[]);
template Integer solve_hessenberg(const HessenbergMatrix<Complex>&, const Eigenvalues&, Complex[]);

}  // namespace xel
