#include "linalg/factor/scaled_triangular_solve.hpp"

#include <algorithm>

#include "frame/machine.hpp"
#include "frame/real_or_complex.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

constexpr double small_number = smallest / precision, big_number = 1.0 / small_number;

// The parts of a complex number may each be as large as a real one, so its limits are half as high.
template <class T>
constexpr double share = std::is_same_v<T, double> ? 1.0 : 0.5;

// The largest size times the share, which stays in range; NaNs don't count.
template <class T>
double largest_share(std::ptrdiff_t n, const T x[])
{
    double largest = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) largest = std::max(largest, rough_size(x[i] * share<T>));
    return largest;
}

template <class T>
class ScaledSolve {
public:
    ScaledSolve(const TriangularMatrix<T>& a, Integer n, T x[], double column_sums[])
        : a_(a),
          n_(n),
          x_(x),
          column_sums_(column_sums),
          upper_(a.uplo == UpperTriangle),
          plain_(a.trans == NoTranspose),
          unit_(a.diag == UnitTriangular),
          largest_(largest_share(n, x))
    {
    }

    double run()
    {
        const double largest_sum = column_sums_[index_of_largest(n_, Strided<const double>(column_sums_))];
        if (!(largest_sum <= big_number * share<T>)) a_scale_ = share<T> / (small_number * largest_sum);
        if (a_scale_ != 1.0) xel::scale(n_, a_scale_, column_sums_);

        if (growth_bound() * a_scale_ > small_number) {
            triangular_solve<T>(a_.trans, a_.diag, full_triangle(a_.uplo, n_, a_.at.first, a_.at.down), x_);
        } else {
            solve_carefully();
        }
        if (a_scale_ != 1.0) xel::scale(n_, 1.0 / a_scale_, column_sums_);
        return scale_;
    }

private:
    // Calls body for the unknowns in the order in which they are found.
    template <class Body>
    void for_each_unknown(Body body) const
    {
        const bool ascending = upper_ != plain_;
        for (Integer step = 0; step < n_; ++step)
            if (!body(ascending ? step : n_ - 1 - step)) return;
    }

    // The reciprocal of how large a value can become on the way, 0 if unknown.
    double growth_bound() const
    {
        if (a_scale_ != 1.0) return 0.0;
        double grow = share<T> / std::max(largest_, small_number);
        if (unit_) {
            grow = std::min(1.0, grow);
            for_each_unknown([&](Integer j) {
                if (grow <= small_number) return false;
                grow /= 1.0 + column_sums_[j];
                return true;
            });
            return grow;
        }
        double bound = grow;
        for_each_unknown([&](Integer j) {
            if (grow <= small_number) {
                bound = 0.0;  // what comes may grow further
                return false;
            }
            const double diagonal = rough_size(a_.at(j, j)), sum = column_sums_[j];
            if (plain_) {
                bound = std::min(bound, std::min(1.0, diagonal) * grow);
                grow = diagonal + sum >= small_number ? grow * (diagonal / (diagonal + sum)) : 0.0;
            } else {
                grow = std::min(grow, bound / (1.0 + sum));
                if (1.0 + sum > diagonal) bound *= diagonal / (1.0 + sum);
            }
            return true;
        });
        return plain_ ? bound : std::min(grow, bound);
    }

    void shrink(double factor)
    {
        xel::scale(n_, factor, x_);
        scale_ *= factor;
        largest_ *= factor;
    }

    // The scaled diagonal element by which x_j is divided.
    T divisor(Integer j) const
    {
        if (unit_) return one<T> * a_scale_;
        const T element = a_.at(j, j) * a_scale_;
        return a_.trans == ConjugateTranspose ? conjugate(element) : element;
    }
    void divide_by_diagonal(Integer j)
    {
        if (unit_ && a_scale_ == 1.0) return;
        const T by = divisor(j);
        const double size = rough_size(by), x_size = rough_size(x_[j]);
        if (size == 0.0) {
            std::fill_n(x_, n_, T{});
            x_[j] = one<T>;
            scale_ = largest_ = 0.0;
            return;
        }
        if (x_size > size * big_number) {
            // The products with column j must stay in range as well.
            if (size > small_number) shrink(1.0 / x_size);
            else shrink(size * big_number / x_size / (plain_ ? std::max(1.0, column_sums_[j]) : 1.0));
        }
        x_[j] /= by;
    }

    void solve_carefully()
    {
        if (largest_ > big_number * share<T>) {
            shrink(big_number * share<T> / largest_);
            largest_ = big_number;
        } else {
            largest_ /= share<T>;
        }
        for_each_unknown([&](Integer j) {
            plain_ ? eliminate(j) : substitute(j);
            return true;
        });
        scale_ /= a_scale_;
        if (scale_ > 1.0) shrink(1.0 / scale_);
    }

    // Finds x_j and subtracts its products with column j of A.
    void eliminate(Integer j)
    {
        divide_by_diagonal(j);
        const double size = rough_size(x_[j]), sum = column_sums_[j];
        if (size > 1.0) {
            if (sum > (big_number - largest_) / size) shrink(0.5 / size);
        } else if (size * sum > big_number - largest_) {
            shrink(0.5);
        }
        const Integer first = upper_ ? 0 : j + 1, count = upper_ ? j : n_ - 1 - j;
        axpy(count, -(x_[j] * a_scale_), Strided<const T>(&a_.at(first, j), a_.at.down), x_ + first);
        largest_ = largest_share(count, x_ + first) / share<T>;
    }

    // Subtracts the products of column j of A with what is known, and finds x_j.
    void substitute(Integer j)
    {
        const T by = divisor(j);
        T factor = one<T> * a_scale_;
        double shrinking = 1.0 / std::max(largest_, 1.0);
        bool divided = false;
        if (column_sums_[j] > (big_number - rough_size(x_[j])) * shrinking) {
            shrinking *= 0.5;
            if (rough_size(by) > 1.0) {
                // Dividing before the sum leaves less to be shrunk.
                shrinking = std::min(1.0, shrinking * rough_size(by));
                factor /= by;
                divided = true;
            }
            if (shrinking < 1.0) shrink(shrinking);
        }
        const Integer first = upper_ ? 0 : j + 1, count = upper_ ? j : n_ - 1 - j;
        T sum{};
        with_conjugation<T>(a_.trans, [&](auto op) {
            for (Integer i = first; i < first + count; ++i) sum += op(a_.at(i, j)) * factor * x_[i];
        });
        if (divided) {
            x_[j] = x_[j] / by - sum;
        } else {
            x_[j] -= sum;
            divide_by_diagonal(j);
        }
        largest_ = std::max(largest_, rough_size(x_[j]));
    }

    const TriangularMatrix<T>& a_;
    Integer n_;
    T* x_;
    double* column_sums_;
    bool upper_, plain_, unit_;
    double largest_;        // no element of x is larger
    double a_scale_ = 1.0;  // the factor that brings A into range
    double scale_ = 1.0;
};

}  // namespace

template <class T>
void measure_columns(const TriangularMatrix<T>& a, Integer n, double column_sums[])
{
    std::fill_n(column_sums, n, 0.0);
    for (Integer i = 0; i < n; ++i) {
        const bool upper = a.uplo == UpperTriangle;
        for (Integer j = upper ? i + 1 : 0; j < (upper ? n : i); ++j) column_sums[j] += rough_size(a.at(i, j));
    }
    // The scaling has room enough for what is cut off here.
    for (Integer j = 0; j < n; ++j) column_sums[j] = std::min(column_sums[j], largest_double);
}

template <class T>
double solve_scaled(const TriangularMatrix<T>& a, Integer n, T x[], double column_sums[])
{
    return ScaledSolve<T>(a, n, x, column_sums).run();
}

template void measure_columns(const TriangularMatrix<double>&, Integer, double[]);
template void measure_columns(const TriangularMatrix<Complex>&, Integer, double[]);
template double solve_scaled(const TriangularMatrix<double>&, Integer, double[], double[]);
template double solve_scaled(const TriangularMatrix<Complex>&, Integer, Complex[], double[]);

}  // namespace xel
