#include "linalg/dense/bidiagonal_form.hpp"

#include <algorithm>
#include <cmath>

#include "frame/vector_unit.hpp"
#include "frame/workspace.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/packed_elements.hpp"

namespace xel {
namespace {

// ---- Products with some columns of a matrix whose rows are contiguous ----

// The sum along a row is kept in as many parts as the widest vectors have lanes.
constexpr std::ptrdiff_t sums_of_row = 8;

#define VECTOR_CODE "linalg/dense/row_sums.inc"
#include "frame/each_vector_unit.inc"

struct RowSums {
    decltype(&narrow::add_weighted_rows) add_weighted_rows;
    decltype(&narrow::add_row_products) add_row_products;
};
RowSums row_sums()
{
    switch (vector_width()) {
        case 8:
            return {widest::add_weighted_rows, widest::add_row_products};
        case 4:
            return {wide::add_weighted_rows, wide::add_row_products};
        default:
            return {narrow::add_weighted_rows, narrow::add_row_products};
    }
}

// Complex rows are multiplied by the real and by the imaginary parts of the other factor, which vectors can do without
// sorting anything; then the two sums are joined.
double joined(double sum, double) { return sum; }
Complex joined(Complex by_real, Complex by_imaginary)
{
    return {by_real.re - by_imaginary.im, by_real.im + by_imaginary.re};
}

// ---- The reduction ----

// Steps whose effect on the rest of the matrix is held back, to be applied by a matrix product.
constexpr std::ptrdiff_t panel = 16, width = 2 * panel;

// Columns that are read twice in a step, and stay in the nearer caches for that.
constexpr std::ptrdiff_t widest_block = 256;

// The steps of a panel turn A into A - L R, with two columns v, x in L and two rows y^H, u^H in R for each of them:
// from the left, A loses v y^H, and then from the right x u^H. Columns of L that are yet to come are zero.
template <class T>
class Reduction {
public:
    // How many rows of sums there must be: the rows of R have sums as well as those of A.
    static std::ptrdiff_t summed_rows(std::ptrdiff_t n) { return std::max(n, width); }
    static std::ptrdiff_t memory(std::ptrdiff_t n) { return n * (2 * width + 3) + summed_rows(n) * sums_of_row; }

    Reduction(std::ptrdiff_t n, T* memory) : n_(n), l_(memory) {}

    // Takes the first steps of the reduction of a, which has the given order.
    void reduce_panel(std::ptrdiff_t order, std::ptrdiff_t steps, const MatrixView<T>& a, double d[], double e[],
                      T left[], T right[])
    {
        order_ = order;
        a_ = a;
        std::fill_n(l_, width * order, T{});
        for (std::ptrdiff_t i = 0; i < steps; ++i) {
            reduce_column(i, d[i], left[i]);
            if (i + 1 < order) reduce_row(i, left[i], e[i], right[i]);
            else right[i] = T{};
        }
        if (const std::ptrdiff_t rest = order - steps; rest > 0)
            subtract_products<T>({a.from(steps, steps),
                                  rest,
                                  rest,
                                  2 * steps,
                                  {MatrixView<T>{l(steps), width}},
                                  {MatrixView<T>{r_ + steps, n_}}});
    }

private:
    T* l(std::ptrdiff_t row) const { return l_ + row * width; }
    T* r(std::ptrdiff_t row) const { return r_ + row * n_; }

    // sums_j += the sum of w_i a_ij over the rows, for the columns of a block at most.
    void add_weighted_rows(std::ptrdiff_t rows, std::ptrdiff_t columns, const T* a, std::ptrdiff_t stride,
                           const T weights[], T sums[]) const
    {
        if constexpr (parts<T> == 1) {
            row_sums_.add_weighted_rows(rows, columns, a, stride, weights, 1, sums);
        } else {
            Complex by[2][widest_block] = {};
            for (int part = 0; part < 2; ++part)
                row_sums_.add_weighted_rows(rows, 2 * columns, &a->re, 2 * stride, &weights->re + part, 2,
                                            &by[part]->re);
            for (std::ptrdiff_t j = 0; j < columns; ++j) sums[j] += joined(by[0][j], by[1][j]);
        }
    }

    // Adds the sum of a_ij x_j, for the columns of a block at most, to the sum of every row.
    void add_row_products(std::ptrdiff_t rows, std::ptrdiff_t columns, const T* a, std::ptrdiff_t stride, const T x[])
    {
        if constexpr (parts<T> == 1) {
            row_sums_.add_row_products(rows, columns, a, stride, x, sums_);
        } else {
            Complex both[widest_block];
            for (int part = 0; part < 2; ++part) {
                for (std::ptrdiff_t j = 0; j < columns; ++j) both[j].re = both[j].im = part == 0 ? x[j].re : x[j].im;
                row_sums_.add_row_products(rows, 2 * columns, &a->re, 2 * stride, &both->re,
                                           &sums_->re + part * summed_rows(n_) * sums_of_row);
            }
        }
    }
    void clear_sums(std::ptrdiff_t rows)
    {
        constexpr std::ptrdiff_t count = sums_of_row / parts<T>;
        for (int part = 0; part < parts<T>; ++part)
            std::fill_n(sums_ + part * summed_rows(n_) * count, rows * count, T{});
    }
    T sum(std::ptrdiff_t row) const
    {
        constexpr std::ptrdiff_t count = sums_of_row / parts<T>;
        const T* const first = sums_ + row * count;
        const T* const second = parts<T> == 1 ? first : first + summed_rows(n_) * count;
        T total{};
        for (std::ptrdiff_t k = 0; k < count; ++k) total += joined(first[k], second[k]);
        return total;
    }

    void reduce_column(std::ptrdiff_t i, double& diagonal, T& scalar)
    {
        const std::ptrdiff_t size = order_ - i;
        T lost[width] = {};
        for (std::ptrdiff_t k = 0; k < 2 * i; ++k) lost[k] = r(k)[i];
        clear_sums(size);
        add_row_products(size, used(i), l(i), width, lost);
        for (std::ptrdiff_t k = 0; k < size; ++k) v_[k] = a_(i + k, i) - sum(k);

        scalar = make_reflector(size, v_[0], v_ + 1);
        diagonal = real_part(v_[0]);
        v_[0] = one<T>;
        for (std::ptrdiff_t k = 0; k < size; ++k) a_(i + k, i) = l(i + k)[2 * i] = v_[k];
    }

    // Columns of L that the first steps have filled, in full vectors.
    static std::ptrdiff_t used(std::ptrdiff_t steps) { return (2 * steps + 7) / 8 * 8; }

    void reduce_row(std::ptrdiff_t i, T left, double& beside_diagonal, T& scalar)
    {
        const std::ptrdiff_t next = i + 1, size = order_ - next;
        T* const y = r(2 * i);
        T* const u = r(2 * i + 1);

        for (std::ptrdiff_t k = 0; k <= size; ++k) v_[k] = conjugate(v_[k]);
        T in_l[width] = {};
        add_weighted_rows(size + 1, used(i), l(i), width, v_, in_l);

        // The row is finished block by block, and A row^H along with it, so that A is read from memory once.
        clear_sums(size);
        const std::ptrdiff_t columns_at_hand =
            std::clamp<std::ptrdiff_t>(65536 / parts<T> / order_ / 64 * 64, 64, widest_block);
        for (std::ptrdiff_t j = next; j < order_; j += columns_at_hand) {
            const std::ptrdiff_t columns = std::min(columns_at_hand, order_ - j);
            T sums[widest_block] = {}, lost[widest_block] = {};
            add_weighted_rows(size + 1, columns, &a_(i, j), a_.down, v_, sums);
            add_weighted_rows(2 * i, columns, r(0) + j, n_, in_l, lost);
            for (std::ptrdiff_t k = 0; k < columns; ++k) y[j + k] = conjugate(left) * (sums[k] - lost[k]);

            std::fill_n(lost, columns, T{});
            add_weighted_rows(2 * i + 1, columns, r(0) + j, n_, l(i), lost);
            for (std::ptrdiff_t k = 0; k < columns; ++k) u_[j + k] = conjugate(a_(i, j + k) - lost[k]);
            add_row_products(size, columns, &a_(next, j), a_.down, u_ + j);
        }

        // u has to take row^H to beta e; then tau u = e - row^H / beta.
        const T tau = make_reflector(size, u_[next], u_ + next + 1);
        const double beta = real_part(u_[next]);
        beside_diagonal = beta;
        scalar = conjugate(tau);
        u_[next] = one<T>;
        for (std::ptrdiff_t j = next; j < order_; ++j) {
            a_(i, j) = u[j] = conjugate(u_[j]);
            u_[j] = tau * u_[j];
        }
        store_product(i, beta);
    }

    // x := (A - L R) tau u, where A row^H is in the sums.
    void store_product(std::ptrdiff_t i, double beta)
    {
        const std::ptrdiff_t next = i + 1, size = order_ - next;
        if (std::fabs(beta) >= 0x1p-600) {
            for (std::ptrdiff_t k = 0; k < size; ++k) z_[k] = a_(next + k, next) - sum(k) * (1.0 / beta);
        } else {
            // The products with so small a row may have lost digits that count beside the largest element of A.
            clear_sums(size);
            for (std::ptrdiff_t j = next; j < order_; j += widest_block)
                add_row_products(size, std::min(widest_block, order_ - j), &a_(next, j), a_.down, u_ + j);
            for (std::ptrdiff_t k = 0; k < size; ++k) z_[k] = sum(k);
        }

        T in_r[width] = {};
        clear_sums(2 * i + 1);
        for (std::ptrdiff_t j = next; j < order_; j += widest_block)
            add_row_products(2 * i + 1, std::min(widest_block, order_ - j), r(0) + j, n_, u_ + j);
        for (std::ptrdiff_t k = 0; k < 2 * i + 1; ++k) in_r[k] = sum(k);
        clear_sums(size);
        add_row_products(size, used(next), l(next), width, in_r);
        for (std::ptrdiff_t k = 0; k < size; ++k) l(next + k)[2 * i + 1] = z_[k] - sum(k);
    }

    const RowSums row_sums_ = row_sums();
    const std::ptrdiff_t n_;
    std::ptrdiff_t order_ = 0;
    MatrixView<T> a_{};
    T* const l_;
    T* const r_ = l_ + width * n_;
    T* const v_ = r_ + width * n_;
    T* const u_ = v_ + n_;
    T* const z_ = u_ + n_;
    T* const sums_ = z_ + n_;
};

}  // namespace

template <class T>
bool reduce_to_bidiagonal(const BidiagonalFactors<T>& factors, double d[], double e[])
{
    const std::ptrdiff_t n = factors.n;
    const Workspace<T> memory(Reduction<T>::memory(n));
    if (!memory) return false;
    Reduction<T> reduction(n, memory);
    for (std::ptrdiff_t k = 0; k < n; k += panel)
        reduction.reduce_panel(n - k, std::min(panel, n - k), factors.a.from(k, k), d + k, e + k, factors.left + k,
                               factors.right + k);
    return true;
}

template <class T>
void multiply_by_left_factor(const BidiagonalFactors<T>& factors, std::ptrdiff_t columns, const MatrixView<T>& b)
{
    const std::ptrdiff_t n = factors.n;
    multiply_by_orthogonal_factor<T>(LeftSide, ConjugateTranspose, n, columns, n, factors.a, factors.left, b);
}

template <class T>
void form_left_factor(const BidiagonalFactors<T>& factors, const MatrixView<T>& q)
{
    const std::ptrdiff_t n = factors.n;
    if (q.first != factors.a.first)
        for (std::ptrdiff_t i = 1; i < n; ++i)
            for (std::ptrdiff_t j = 0; j < i; ++j) q(i, j) = factors.a(i, j);
    form_orthogonal_factor<T>(n, n, n, q, factors.left);
}

template <class T>
void form_right_factor(const BidiagonalFactors<T>& factors, const MatrixView<T>& p)
{
    // The first row and column are those of the unit matrix; the vectors move one row down.
    const std::ptrdiff_t n = factors.n;
    for (std::ptrdiff_t i = n - 1; i > 0; --i)
        for (std::ptrdiff_t j = i + 1; j < n; ++j) p(i, j) = factors.a(i - 1, j);
    for (std::ptrdiff_t i = 0; i < n; ++i) p(i, 0) = p(0, i) = T{};
    p(0, 0) = one<T>;
    if (n > 1) form_orthogonal_factor<T>(n - 1, n - 1, n - 1, p.from(1, 1).transposed(), factors.right);
}

template bool reduce_to_bidiagonal(const BidiagonalFactors<double>&, double[], double[]);
template bool reduce_to_bidiagonal(const BidiagonalFactors<Complex>&, double[], double[]);
template void multiply_by_left_factor(const BidiagonalFactors<double>&, std::ptrdiff_t, const MatrixView<double>&);
template void multiply_by_left_factor(const BidiagonalFactors<Complex>&, std::ptrdiff_t, const MatrixView<Complex>&);
template void form_left_factor(const BidiagonalFactors<double>&, const MatrixView<double>&);
template void form_left_factor(const BidiagonalFactors<Complex>&, const MatrixView<Complex>&);
template void form_right_factor(const BidiagonalFactors<double>&, const MatrixView<double>&);
template void form_right_factor(const BidiagonalFactors<Complex>&, const MatrixView<Complex>&);

}  // namespace xel
