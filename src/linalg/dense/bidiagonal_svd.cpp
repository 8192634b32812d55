#include "linalg/dense/bidiagonal_svd.hpp"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <utility>

#include "frame/complex.hpp"
#include "linalg/dense/bidiagonal_steps.hpp"
#include "linalg/kernels/gathered_rotations.hpp"

namespace xel {
namespace {

// What an element above the diagonal may be, relative to what it could change, to count as zero.
constexpr double tolerance = 4.0 * precision;
// Elements that are no normalised numbers count as zero as well, since rounding may keep these from getting smaller.
constexpr double vanishing = smallest;

// The rotations of one sweep.
struct SweepRotations {
    KeptRotations of_rows, of_columns;
};

// Stands for the matrices where only singular values are wanted.
struct NoMatrices {
    void face(bool, std::ptrdiff_t) {}
    SweepRotations next(std::ptrdiff_t, std::ptrdiff_t) { return {}; }
};

// The matrices that the rotations are applied to, and the rotations that still wait for it.
template <class T>
class Matrices {
public:
    Matrices(Integer n, const TurnedMatrices<T>& turned) : n_(n), turned_(turned)
    {
        if (turned.columns_of_b > 0 || turned.rows_of_y > 0) left_.emplace(n);
        if (turned.columns_of_z > 0) right_.emplace(n);
    }
    explicit operator bool() const { return (!left_ || *left_) && (!right_ || *right_); }

    // The next sweeps belong to the matrix as it is, or to its transpose with rows and columns reversed, whose position
    // 0 is the position `offset` from the end.
    void face(bool reversed, std::ptrdiff_t offset)
    {
        if (reversed != reversed_) flush();
        reversed_ = reversed;
        offset_ = offset;
    }
    SweepRotations next(std::ptrdiff_t first, std::ptrdiff_t count)
    {
        const auto is_full = [&](const std::optional<GatheredRotations>& side) {
            return side && !side->has_room_for(count);
        };
        if (is_full(left_) || is_full(right_)) flush();
        const auto arrays = [&](std::optional<GatheredRotations>& side) {
            if (!side) return KeptRotations{};
            const auto sweep = side->add(first + offset_, count);
            return KeptRotations{sweep.c, sweep.s};
        };
        const KeptRotations left = arrays(left_), right = arrays(right_);
        return reversed_ ? SweepRotations{right, left} : SweepRotations{left, right};
    }
    void flush()
    {
        const auto apply = [this](const GatheredRotations& side, Integer columns, const MatrixView<T>& a) {
            if (columns > 0) side.turn_rows(columns, reversed_ ? a.upside_down(n_) : a);
        };
        if (left_) {
            apply(*left_, turned_.columns_of_b, turned_.b);
            apply(*left_, turned_.rows_of_y, turned_.y.transposed());
            left_->clear();
        }
        if (right_) {
            apply(*right_, turned_.columns_of_z, turned_.z);
            right_->clear();
        }
    }

private:
    Integer n_;
    TurnedMatrices<T> turned_;
    std::optional<GatheredRotations> left_, right_;
    bool reversed_ = false;
    std::ptrdiff_t offset_ = 0;
};

// Holds a matrix away from both ends of the range, where squares of its elements are lost, while it lives. Powers of
// two change no digits.
class InRange {
public:
    InRange(Integer n, double d[], double e[], double norm) : n_(n), d_(d), e_(e)
    {
        if (norm > 0.0 && !(norm > 0x1p-100 && norm < 0x1p100)) exponent_ = std::ilogb(norm);
        multiply(-exponent_);
    }
    ~InRange() { multiply(exponent_); }
    InRange(const InRange&) = delete;
    InRange& operator=(const InRange&) = delete;

private:
    void multiply(int exponent) const
    {
        if (exponent == 0) return;
        for (Integer i = 0; i < n_; ++i) d_[i] = std::ldexp(d_[i], exponent);
        for (Integer i = 0; i < n_ - 1; ++i) e_[i] = std::ldexp(e_[i], exponent);
    }
    Integer n_;
    double *d_, *e_;
    int exponent_ = 0;
};

// The largest |element| of a bidiagonal matrix; a NaN comes through.
double largest_element(Integer n, const double d[], const double e[])
{
    double norm = std::fabs(d[0]);
    for (Integer i = 0; i < n - 1; ++i)
        for (const double x : {d[i + 1], e[i]})
            if (!(std::fabs(x) <= norm)) norm = std::isnan(norm) ? norm : std::fabs(x);
    return norm;
}

struct Extent {
    double largest, smallest;
};

// Sets the elements of e that count as zero to zero. If there are none, the answer says between which bounds the
// singular values of the block of order last + 1 lie, up to factors of its order.
std::optional<Extent> drop_negligible(std::ptrdiff_t last, const double d[], double e[])
{
    if (std::fabs(e[last - 1]) <= std::max(tolerance * std::fabs(d[last]), vanishing)) {
        e[last - 1] = 0.0;
        return {};
    }
    // The largest column sum of the inverse so far. Demmel and Kahan (1990) show that an element which is small beside
    // its reciprocal changes no singular value by more than that fraction.
    double inverse = 1.0 / std::fabs(d[0]), most = inverse, largest = std::fabs(d[0]);
    bool dropped = false;
    for (std::ptrdiff_t i = 0; i < last; ++i) {
        const double next = std::fabs(d[i + 1]), beside = std::fabs(e[i]), weight = beside * inverse;
        if (weight <= tolerance || beside <= vanishing) {
            e[i] = 0.0;
            dropped = true;
        }
        inverse = (1.0 + weight) * (1.0 / next);
        most = std::max(most, inverse);
        largest = std::max({largest, next, beside});
    }
    if (dropped) return {};
    return Extent{largest, 1.0 / most};
}

// Finds the singular values by the algorithm of Demmel and Kahan.
template <class Vectors>
class Iteration {
public:
    Iteration(Integer n, double d[], double e[], Vectors& vectors)
        : n_(n), d_(d), e_(e), vectors_(vectors), sweeps_left_(std::ptrdiff_t{50} * n)
    {
    }

    BidiagonalOutcome run()
    {
        BidiagonalOutcome outcome;
        for (std::ptrdiff_t last = n_ - 1, first; last >= 0 && outcome.left == 0; last = first - 1) {
            first = start_of_block(0, last);
            // Sweeps go from the larger end to the smaller one, where the smallest values are found first.
            const bool reversed = std::fabs(d_[first]) < std::fabs(d_[last]);
            const auto turn_round = [&] {
                if (!reversed) return;
                std::reverse(d_ + first, d_ + last + 1);
                std::reverse(e_ + first, e_ + last);
            };
            turn_round();
            vectors_.face(reversed, reversed ? n_ - 1 - first - last : 0);
            if (!diagonalise(first, last)) outcome.left = static_cast<Integer>(last) + 1;
            turn_round();
        }
        outcome.iterations = static_cast<Integer>(std::ptrdiff_t{50} * n_ - sweeps_left_ + 1);
        return outcome;
    }

private:
    std::ptrdiff_t start_of_block(std::ptrdiff_t lowest, std::ptrdiff_t last) const
    {
        while (last > lowest && e_[last - 1] != 0.0) --last;
        return last;
    }

    bool diagonalise(std::ptrdiff_t lowest, std::ptrdiff_t last)
    {
        while (last > lowest) {
            const std::ptrdiff_t first = start_of_block(lowest, last);
            if (first == last) {
                --last;
            } else if (const auto extent = drop_negligible(last - first, d_ + first, e_ + first)) {
                if (sweeps_left_ == 0) return false;
                --sweeps_left_;
                sweep(first, last - first, *extent);
            }
        }
        return true;
    }

    void sweep(std::ptrdiff_t first, std::ptrdiff_t last, const Extent& extent)
    {
        const auto [of_rows, of_columns] = vectors_.next(first, last);
        double *const d = d_ + first, *const e = e_ + first;
        // A shift costs the smallest values as many digits as they are smaller than the largest one.
        if (extent.smallest * (64.0 * n_) >= extent.largest) {
            const double top = d[0], bottom = d[last];
            double x = shifted_start(top, bottom, distance_of_shift(d[last - 1], e[last - 1], bottom));
            if (std::fabs(top - x) > precision * std::fabs(top))
                return shifted_sweep(last, d, e, turn_onto(x, e[0]), of_rows, of_columns);
        }
        unshifted_sweep(last, d, e, of_rows, of_columns);
    }

    Integer n_;
    double *d_, *e_;
    Vectors& vectors_;
    std::ptrdiff_t sweeps_left_;
};

// Calls action(i, j) for the elements of the rows first, ..., n - 1, along the memory.
template <class T, class Action>
void for_each_row(Integer first, Integer n, std::ptrdiff_t columns, const MatrixView<T>& a, Action action)
{
    if (a.across == 1) {
        for (Integer i = first; i < n; ++i)
            for (std::ptrdiff_t j = 0; j < columns; ++j) action(i, j);
    } else {
        for (std::ptrdiff_t j = 0; j < columns; ++j)
            for (Integer i = first; i < n; ++i) action(i, j);
    }
}

// What became of the values from position `first` on, for the matrices to follow.
struct Arrangement {
    Integer first, n;
    const Workspace<Integer>& partner;  // the values i and partner[i] were exchanged, beginning with the first
    const Workspace<bool>& negative;    // the signs that went to the left vectors before that

    // Makes the values positive and brings them into descending order.
    void arrange(double d[]) const
    {
        for (Integer i = first; i < n; ++i) {
            negative[i] = d[i] < 0.0;
            d[i] = std::fabs(d[i]);
        }
        for (Integer i = first; i < n; ++i) {
            partner[i] = static_cast<Integer>(std::max_element(d + i, d + n) - d);
            std::swap(d[i], d[partner[i]]);
        }
    }
    template <class T>
    void turn_signs(std::ptrdiff_t columns, const MatrixView<T>& a) const
    {
        for_each_row(first, n, columns, a, [&](Integer i, std::ptrdiff_t j) {
            if (negative[i]) a(i, j) = -a(i, j);
        });
    }
    template <class T>
    void exchange_rows(std::ptrdiff_t columns, const MatrixView<T>& a) const
    {
        for_each_row(first, n, columns, a, [&](Integer i, std::ptrdiff_t j) {
            if (partner[i] != i) std::swap(a(i, j), a(partner[i], j));
        });
    }
};

BidiagonalOutcome values_alone(Integer n, double d[], double e[], double norm)
{
    const InRange in_range(n, d, e, norm);
    NoMatrices none;
    const BidiagonalOutcome outcome = Iteration<NoMatrices>(n, d, e, none).run();
    const Integer first = std::max(outcome.left - 1, 0);
    for (Integer i = first; i < n; ++i) d[i] = std::fabs(d[i]);
    std::sort(d + first, d + n, std::greater<>());
    return outcome;
}

}  // namespace

template <class T>
BidiagonalOutcome bidiagonal_svd(Integer n, double d[], double e[], const TurnedMatrices<T>& turned)
{
    if (n == 0) return {};
    const double norm = largest_element(n, d, e);
    if (!std::isfinite(norm)) return {.left = n};
    const auto& [columns_of_b, b, rows_of_y, y, columns_of_z, z] = turned;
    if (columns_of_b == 0 && rows_of_y == 0 && columns_of_z == 0) return values_alone(n, d, e, norm);

    const Workspace<Integer> partner(n);
    const Workspace<bool> negative(n);
    Matrices<T> matrices(n, turned);
    if (!partner || !negative || !matrices) return {.out_of_memory = true};

    BidiagonalOutcome outcome;
    {
        const InRange in_range(n, d, e, norm);
        outcome = Iteration<Matrices<T>>(n, d, e, matrices).run();
    }
    matrices.flush();

    const Arrangement arrangement{std::max(outcome.left - 1, 0), n, partner, negative};
    arrangement.arrange(d);
    arrangement.turn_signs(columns_of_b, b);
    arrangement.turn_signs(rows_of_y, y.transposed());
    arrangement.exchange_rows(columns_of_b, b);
    arrangement.exchange_rows(rows_of_y, y.transposed());
    arrangement.exchange_rows(columns_of_z, z);
    return outcome;
}

template BidiagonalOutcome bidiagonal_svd(Integer, double[], double[], const TurnedMatrices<double>&);
template BidiagonalOutcome bidiagonal_svd(Integer, double[], double[], const TurnedMatrices<Complex>&);

}  // namespace xel
