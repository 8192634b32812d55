#include "optim/small/free_hessian.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/simd.hpp"
#include "linalg/dense/modified_cholesky.hpp"
#include "linalg/kernels/four_rows.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

// ---- That of all variables ----

double WholeHessian::element(std::ptrdiff_t i, std::ptrdiff_t j) const
{
    return i == j ? diagonal[i] : lower[std::max(i, j) * (std::max(i, j) - 1) / 2 + std::min(i, j)];
}

void WholeHessian::gather_row(const FreeSet& set, std::ptrdiff_t i, double free[]) const
{
    for (std::ptrdiff_t j = 0; j < set.n; ++j)
        if (set.is_free(j)) free[set.state[j] - 1] = element(i, j);
}

double WholeHessian::multiply_row(const FreeSet& set, std::ptrdiff_t i, const double v[]) const
{
    double sum = 0.0;
    for (std::ptrdiff_t j = 0; j < set.n; ++j)
        if (set.is_free(j)) sum += element(i, j) * v[j];
    return sum;
}

// ---- The whole matrix ----

double FreeHessian::bound_for(Integer order) { return order == 0 ? 0.0 : widest_range(order); }

void FreeHessian::become_identity()
{
    is_identity_ = true;
    bound = 1.0;
    std::fill_n(d_, order, 1.0);
    std::fill(d_ + order, d_ + n_, 0.0);
    std::fill_n(l_, n_ * (n_ - 1) / 2, 0.0);
}

void FreeHessian::become_diagonal(const double d[])
{
    become_identity();
    is_identity_ = false;
    std::copy_n(d, order, d_);
    bound = bound_for(order);
}

void FreeHessian::take(FreeSet& set, const WholeHessian& whole)
{
    set.number();
    order = set.count;
    // What is read is never behind what is written, so that the matrix may be compressed in its place.
    double* next = l_;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        if (!set.is_free(i)) continue;
        d_[set.state[i] - 1] = whole.diagonal[i];
        const double* const row = whole.lower + i * (i - 1) / 2;
        for (std::ptrdiff_t j = 0; j < i; ++j)
            if (set.is_free(j)) *next++ = row[j];
    }
}

Integer FreeHessian::factorise(double& tolerance) { return factorise_modified(order, tolerance, l_, d_); }

void FreeHessian::scale(double factor)
{
    for (std::ptrdiff_t j = 0; j < order; ++j) d_[j] *= factor;
}

void FreeHessian::change_units(const double units[], double factor)
{
    for (std::ptrdiff_t i = 0; i < order; ++i) {
        d_[i] *= units[i] * factor * units[i];
        for (std::ptrdiff_t j = 0; j < i; ++j) row(i)[j] *= units[i] / units[j];
    }
}

Integer FreeHessian::extend(const double beside[], double diagonal, double& tolerance)
{
    double* const l = row(order);
    for (std::ptrdiff_t j = 0; j < order; ++j) tolerance = std::max(tolerance, precision * std::fabs(beside[j]));
    solve_lower(order, l_, beside, l);
    for (std::ptrdiff_t j = 0; j < order; ++j) {
        const double product = l[j];
        l[j] /= d_[j];
        diagonal -= product * l[j];
    }
    d_[order++] = std::max(std::fabs(diagonal), tolerance);
    bound = bound_for(order);
    return diagonal > tolerance ? 0 : order;
}

void FreeHessian::find_descent(Integer place, double z[]) const
{
    std::fill_n(z, order, 0.0);
    z[place - 1] = 1.0;
    for (std::ptrdiff_t j = place - 1; j > 0; --j) axpy(j, -z[j], row(j), z);
}

void FreeHessian::solve(const double b[], double x[]) const { solve_modified(order, l_, d_, b, x); }

void FreeHessian::solve(const double b[], double x[], double half[]) const
{
    solve_lower(order, l_, b, half);
    for (std::ptrdiff_t i = 0; i < order; ++i) x[i] = half[i] / d_[i];
    solve_upper(order, l_, x);
}

void FreeHessian::multiply_halfway(const double x[], double half[]) const
{
    std::copy_n(x, order, half);
    for (std::ptrdiff_t i = 1; i < order; ++i) axpy(i, x[i], row(i), half);
    for (std::ptrdiff_t i = 0; i < order; ++i) half[i] *= d_[i];
}

double FreeHessian::curvature(const double half[]) const
{
    double sum = 0.0;
    for (std::ptrdiff_t j = 0; j < order; ++j) sum += half[j] * (half[j] / d_[j]);
    return sum;
}

// ---- Changes ----

// Both updates of rank one run along the rows of L, as these are stored. Each element needs what the one before has
// left over; so four rows abreast take as long as one.

namespace {

struct Columns {
    std::ptrdiff_t first, end;
};
constexpr int rows_abreast = FourRows::lanes;
constexpr std::ptrdiff_t worth_wide_vectors = 24;

// change(l, rest, j) changes a row's element in column j, and what is left over for the next one.
template <bool backwards, int rows, class Change>
void change_rows(double* const l[], double rest[], Columns columns, const Change& change)
{
    double left[rows];
    std::copy_n(rest, rows, left);
    for (std::ptrdiff_t k = columns.first; k < columns.end; ++k) {
        const std::ptrdiff_t j = backwards ? columns.first + columns.end - 1 - k : k;
        for (int r = 0; r < rows; ++r) change(l[r][j], left[r], j);
    }
    std::copy_n(left, rows, rest);
}

struct PlainRows {
    template <bool backwards, class Change>
    static void change(double* const l[], double rest[], Columns columns, const Change& change)
    {
        change_rows<backwards, rows_abreast>(l, rest, columns, change);
    }
};

// Four rows in one vector, for code under with_wide_vectors.
struct PackedRows {
    template <bool backwards, class Change>
    static void change(double* const l[], double rest[], Columns columns, const Change& change)
    {
        using Pack = FourRows::Pack;
        using InMemory = FourRows::InMemory;
        constexpr int width = rows_abreast;
        const std::ptrdiff_t odd = (columns.end - columns.first) % width;
        const Columns singly =
            backwards ? Columns{columns.end - odd, columns.end} : Columns{columns.first, columns.first + odd};
        PlainRows::change<backwards>(l, rest, singly, change);

        Pack left = *reinterpret_cast<const InMemory*>(rest);
        for (std::ptrdiff_t k = columns.first; k + odd < columns.end; k += width) {
            const std::ptrdiff_t j = backwards ? columns.first + columns.end - odd - width - k : k + odd;
            Pack x[width];
            for (int r = 0; r < width; ++r) x[r] = *reinterpret_cast<const InMemory*>(l[r] + j);
            FourRows::transpose(x);
            for (int c = 0; c < width; ++c) {
                const int column = backwards ? width - 1 - c : c;
                change(x[column], left, j + column);
            }
            FourRows::transpose(x);
            for (int r = 0; r < width; ++r) *reinterpret_cast<InMemory*>(l[r] + j) = x[r];
        }
        *reinterpret_cast<InMemory*>(rest) = left;
    }
};

}  // namespace

// H := H + factor * z z', factor > 0. z has zeros before its element first. work has room for 2 n elements.
template <class Rows>
bool FreeHessian::add_along(double factor, double z[], std::ptrdiff_t first, double work[])
{
    double *const shares = work, *const betas = work + n_;
    // The first form below takes all but this share from an old element: down to a quarter, the difference loses two
    // bits at most.
    constexpr double small_share = 0.25;
    const auto change = [=](auto& l, auto& z_i, std::ptrdiff_t j) {
        const auto old_l = l, old_z = z_i;
        z_i -= z[j] * old_l;
        // Either way the new element isn't a small difference.
        l = shares[j] >= small_share ? old_l + betas[j] * z_i : shares[j] * old_l + betas[j] * old_z;
    };
    double left = 1.0 / factor;   // so that no row waits for the quotients of the one above
    std::ptrdiff_t done = first;  // columns of the rows at work
    for (std::ptrdiff_t i = first; i < order; ++i) {
        if ((i - first) % rows_abreast == 0) {
            done = first;
            if (i + rows_abreast <= order) {
                double* const l[] = {row(i), row(i + 1), row(i + 2), row(i + 3)};
                Rows::template change<false>(l, z + i, {first, i}, change);
                done = i;
            }
        }
        double* const l = row(i);
        change_rows<false, 1>(&l, z + i, {done, i}, change);
        const double old_d = d_[i], share = z[i] / old_d, next = left + z[i] * share, new_d = old_d * (next * factor);
        if (!(new_d > 0.0) || !std::isfinite(new_d) || (new_d < 1.0 && largest_double * new_d < old_d)) return false;
        d_[i] = new_d;
        factor = 1.0 / next;
        shares[i] = left * factor;
        betas[i] = share * factor;
        left = next;
    }
    return true;
}

bool FreeHessian::add(double factor, double z[], std::ptrdiff_t first, double work[])
{
    bool in_range = false;
    with_wide_vectors(
        order - first >= worth_wide_vectors, [&] { in_range = add_along<PackedRows>(factor, z, first, work); },
        [&] { in_range = add_along<PlainRows>(factor, z, first, work); });
    return in_range;
}

// H := H - (L z)(L z)', or something near it that is still positive-definite. work has room for 2 n elements.
void FreeHessian::subtract(const double z[], double work[])
{
    double left = 1.0;
    for (std::ptrdiff_t j = 0; j < order; ++j) left -= z[j] * z[j] / d_[j];
    left = std::max(std::fabs(left), precision);
    double *const factors = work, *const sums = work + n_;
    for (std::ptrdiff_t j = order - 1; j >= 0; --j) {
        const double share = z[j] / d_[j], next = left + z[j] * share;
        factors[j] = share / left;
        d_[j] *= left / next;
        left = next;
    }
    std::copy_n(z, order, sums);
    with_wide_vectors(
        order >= worth_wide_vectors, [&] { subtract_along<PackedRows>(z, factors, sums); },
        [&] { subtract_along<PlainRows>(z, factors, sums); });
}

template <class Rows>
void FreeHessian::subtract_along(const double z[], const double factors[], double sums[])
{
    const auto change = [=](auto& l, auto& sum, std::ptrdiff_t j) {
        const auto old_l = l;
        l = old_l - factors[j] * sum;
        sum += z[j] * old_l;
    };
    for (std::ptrdiff_t i = 0; i < order; i += rows_abreast) {
        const std::ptrdiff_t end = std::min<std::ptrdiff_t>(i + rows_abreast, order);
        const bool abreast = end == i + rows_abreast;
        for (std::ptrdiff_t k = i; k < end; ++k) {
            double* const l = row(k);
            change_rows<true, 1>(&l, sums + k, {abreast ? i : 0, k}, change);
        }
        if (!abreast) continue;
        double* const l[] = {row(i), row(i + 1), row(i + 2), row(i + 3)};
        Rows::template change<true>(l, sums + i, {0, i}, change);
    }
}

// The update of Broyden, Fletcher, Goldfarb and Shanno.
bool FreeHessian::learn(const double y[], double gained, const double half[], double work[])
{
    const auto has_reciprocal = [](double x) { return x >= 1.0 || largest_double * x > 1.0; };
    if (!(gained > 0.0)) return true;
    double lost = curvature(half);  // s'H s
    if (!has_reciprocal(gained) || !has_reciprocal(lost)) return false;
    if (is_identity_) {
        // The first step tells how large the elements of the Hessian are, unless it is an odd one.
        constexpr double least = 1e-10, most = 1e10;
        const double size = std::clamp(dot(order, y, y) / gained, least, most);
        std::fill_n(d_, order, size);
        lost /= size;
        is_identity_ = false;
    }
    double *const z = work, *const rest = work + n_;
    const double root_gained = std::sqrt(gained), root_lost = std::sqrt(lost);
    for (std::ptrdiff_t j = 0; j < order; ++j) z[j] = y[j] / root_gained;
    if (!add(1.0, z, 0, rest)) return false;
    // The sum's L is the old one times a unit triangle of the elements z_i beta_j, by which half has to be divided.
    const double* const betas = rest + n_;
    double sum = 0.0;
    for (std::ptrdiff_t j = 0; j < order; ++j) {
        z[j] = half[j] / root_lost - z[j] * sum;
        sum += betas[j] * z[j];
    }
    subtract(z, rest);
    return true;
}

// What the deleted column had contributed to the rows below joins the rest as a matrix of rank one.
bool FreeHessian::remove(Integer place, double work[])
{
    --order;
    bool in_range = true;
    const std::ptrdiff_t k = place - 1;
    if (k < order) {
        const double weight = d_[k];
        for (std::ptrdiff_t i = k; i < order; ++i) {
            d_[i] = d_[i + 1];
            const double* const old_row = row(i + 1);
            work[i] = old_row[k];
            double* const new_row = row(i);
            std::copy_n(old_row, k, new_row);
            std::copy_n(old_row + k + 1, i - k, new_row + k);
        }
        in_range = add(weight, work, k, work + n_);
    }
    d_[order] = 0.0;
    std::fill_n(row(order), order, 0.0);
    bound = bound_for(order);
    return in_range;
}

void FreeHessian::append()
{
    std::fill_n(row(order), order, 0.0);
    d_[order++] = 1.0;
    bound = bound_for(order);
}

// ---- Its condition ----

FreeHessian::Condition FreeHessian::condition(double limit) const
{
    const auto [least, most] = std::minmax_element(d_, d_ + order);
    for (std::ptrdiff_t j = 0; j < order; ++j)
        if (!(d_[j] >= precision)) return {.usable = false};
    if (order < 2) return {};
    if (*least > 1.0) return {*most / *least};
    if (!(*least * limit >= *most)) return {.usable = false};
    return {*most / *least};
}

double FreeHessian::reported_condition() const
{
    if (order == 0) return 0.0;
    const Condition found = condition(largest_double);
    return found.usable ? found.ratio : largest_double;
}

double FreeHessian::limit_condition()
{
    const auto [least, most] = std::minmax_element(d_, d_ + order);
    const double ratio = *most / *least;
    if (ratio > bound) {
        const double power = std::log(bound) / std::log(ratio);
        for (std::ptrdiff_t j = 0; j < order; ++j) d_[j] = std::pow(d_[j], power);
    }
    return ratio;
}

void FreeHessian::draw_together()
{
    bound = std::sqrt(bound);
    for (std::ptrdiff_t j = 0; j < order; ++j) d_[j] = std::sqrt(d_[j]);
}

}  // namespace xel::optim
