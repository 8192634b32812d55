/*
 * Keeps the factorisation W Q = (0 T) up to date while constraints enter and leave, and takes
 * vectors into and out of the frame of Q. Once Q is stored, adding or removing a member finds
 * plane rotations in c_ and s_, which turn_columns applies to Q, the vectors that follow it and
 * the Hessian's factor, so that all stay in one frame with T. Until the first general constraint
 * is added, Q is the identity and kx alone tells the order. turned_ and work_ are scratch, shared
 * by the methods.
 */
#include "optim/dense_qp/working_set.hpp"

#include <algorithm>
#include <utility>

#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/rotation_sequences.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/length.hpp"

namespace xel::optim {
namespace {

struct Range {
    std::ptrdiff_t first, end;
};
// Half-open, counted from 0. With nfree = 5 and nz = 3, z gives 0 to 3, y gives 3 to 5 and all
// gives 0 to 5.
Range range_of(Columns columns, const Frame& frame)
{
    return {columns == Columns::y ? frame.nz : 0, columns == Columns::z ? frame.nz : frame.nfree};
}

// y := A x or A'x, where A are these columns of Q.
void multiply(const Frame& frame, Range columns, TransposeOption trans, const double x[], double y[])
{
    const auto [first, end] = columns;
    // Without columns y stays as it is: enter then has no coordinates to write, and leave has
    // filled work with zeros before.
    if (first >= end) return;
    const std::ptrdiff_t count = end - first, nfree = frame.nfree;
    // Q kept by columns, when read by rows, is its transpose, hence the exchanged sizes and the
    // opposite trans below.
    if (frame.by_rows)
        general_product<double>(trans, {frame.q + first, frame.pitch, nfree, count, nfree, count}, 1.0, x, 0.0, y);
    else
        general_product<double>(other_transpose(trans),
                                {frame.q + first * frame.pitch, frame.pitch, count, nfree, count, nfree}, 1.0, x, 0.0,
                                y);
}

double quotient(double a, double b)
{
    const auto [value, failed] = safe_quotient(a, b);
    return failed ? out_of_range : value;
}

}  // namespace

// kx is not filled here and must hold the numbers 1 to n before a call reads it. memory_ is
// declared after the pointers it fills, so their NULL initialisers have run by then.
WorkingSet::WorkingSet(Integer n, Integer nclin, MatrixView<const double> a, Integer state[], Integer kx[])
    : n(n),
      nclin(nclin),
      a(a),
      state(state),
      kx(kx),
      nfree(n),
      memory_(array(kactiv, std::min(n, nclin)), array(c_, n), array(s_, n), array(turned_, n), array(work_, n))
{
}

WorkingSet::~WorkingSet()
{
    release(q_);
    release(t_);
}

// ---- The frame ----

void Frame::enter(Columns columns, double v[]) const
{
    const auto [first, end] = range_of(columns, *this);
    // v is source and target, so the reordering goes through work, which must be another array: kx
    // = {3, 1, 2} gives work = {v[2], v[0], v[1]}.
    for (std::ptrdiff_t i = 0; i < n; ++i) work[i] = v[kx[i] - 1];
    if (q == nullptr) std::copy(work + first, work + end, v + first);
    else multiply(*this, {first, end}, Transpose, work, v + first);
    if (columns != Columns::z) std::copy(work + nfree, work + n, v + nfree);
}

void Frame::leave(Columns columns, double v[]) const
{
    const auto [first, end] = range_of(columns, *this);
    std::fill_n(work, n, 0.0);
    if (q == nullptr) std::copy(v + first, v + end, work + first);
    else multiply(*this, {first, end}, NoTranspose, v + first, work);
    if (columns != Columns::z) std::copy(v + nfree, v + n, work + nfree);
    for (std::ptrdiff_t i = 0; i < n; ++i) v[kx[i] - 1] = work[i];
}

void WorkingSet::enter_normal(Columns columns, std::ptrdiff_t j, double v[]) const
{
    // Numbers below n are bounds, whose normal is a unit vector; with n = 3, j = 4 is row 1 of a.
    if (j < n) {
        std::fill_n(v, n, 0.0);
        v[j] = 1.0;
    } else {
        std::copy_n(&a(j - n, 0), n, v);
    }
    enter_frame(columns, v);
}

void WorkingSet::null_column(std::ptrdiff_t j, double z[]) const
{
    std::fill_n(z, n, 0.0);
    if (unitq) z[kx[j] - 1] = 1.0;
    else
        for (std::ptrdiff_t i = 0; i < nfree; ++i) z[kx[i] - 1] = q_column(j)[i];
}

// ---- T ----

void solve_reverse_triangle(TransposeOption trans, const MatrixView<const double>& u, std::ptrdiff_t n, double x[])
{
    if (n == 0) return;
    // With P the reversal, M = P u. So M z = x becomes u z = P x, reversed before the solve, and
    // M' z = x becomes u' (P z) = x, reversed after it. T is M' here, which is why solve passes
    // Transpose.
    if (trans == NoTranspose) std::reverse(x, x + n);
    triangular_solve<double>(trans, NotUnitTriangular, {u.first, u.down + 1, 0, 1, n, n, true}, x);
    if (trans == Transpose) std::reverse(x, x + n);
}

// The columns of T lie in one piece each: what is at hand by rows is its transpose.
void WorkingSet::solve(double x[]) const { solve_reverse_triangle(Transpose, upper_t(), nactiv, x); }
void WorkingSet::solve_transposed(double x[]) const { solve_reverse_triangle(NoTranspose, upper_t(), nactiv, x); }

void WorkingSet::measure_t()
{
    const Extremes sizes = nactiv > 0 ? extremes(nactiv, diagonal_of_t()) : Extremes{1.0, 1.0};
    dtmax = sizes.largest;
    dtmin = sizes.smallest;
}

// ---- Rotations ----

// Finds those that leave only the last of the first elements of turned_.
RotationSweep WorkingSet::reduce_onto_last(std::ptrdiff_t count)
{
    // Rotation k turns elements k and k + 1 and carries the length onwards: 3, 4, 12 becomes 0, 5,
    // 12 and then 0, 0, 13, up to sign. s changes its sign because turn_onto is given the later
    // element first.
    for (std::ptrdiff_t k = 0; k < count - 1; ++k) {
        const Rotation<double> rotation = turn_onto(turned_[k + 1], turned_[k]);
        c_[k] = rotation.c;
        s_[k] = -rotation.s;
    }
    return {c_, s_, 0, std::max<std::ptrdiff_t>(count - 1, 0), true};
}

// Rotates the columns of Q, of which the first rows count, and what follows them.
void WorkingSet::turn_columns(const RotationSweep& sweep, std::ptrdiff_t rows)
{
    if (sweep.first >= sweep.end) return;
    // Rotation k acts on columns k and k + 1, so the last one, end - 1, reaches column end. The
    // sequence numbers columns from 1.
    const RotationSequence<double> sequence{VariablePivot,
                                            sweep.ascending ? ForwardSequence : BackwardSequence,
                                            static_cast<Integer>(sweep.first + 1),
                                            static_cast<Integer>(sweep.end + 1),
                                            sweep.c,
                                            sweep.s,
                                            true};
    rotate_rows(sequence, nfree, rows, q_, room_);
    for (double* const v : vectors)
        if (v != nullptr) rotate_rows(sequence, nfree, 1, v, 1);
    if (hessian != nullptr) hessian->turn_columns(sweep);
}

// From the given row on, the rows of T hold one element too many, left of the diagonal one.
void WorkingSet::restore_t(std::ptrdiff_t row)
{
    // The spare element of row k is turned onto its right neighbour, the diagonal place. Rows
    // above have no elements in these two columns, so going down spoils nothing. With nfree = 5,
    // nactiv = 2 and row = 0, columns 3 and 4 are turned, then 2 and 3, and column 2 belongs to Z.
    for (std::ptrdiff_t k = row; k < nactiv; ++k) {
        const std::ptrdiff_t j = nfree - 2 - k;
        double *const left = t_column(j), *const right = t_column(j + 1);
        const Rotation<double> rotation = turn_onto(right[k], left[k]);
        c_[j] = rotation.c;
        s_[j] = -rotation.s;
        rotate(nactiv - 1 - k, {c_[j], s_[j]}, left + k + 1, right + k + 1);
    }
    turn_columns({c_, s_, nz() - std::ptrdiff_t{1}, nfree - 1 - row, false}, nfree);
    measure_t();
}

// ---- Additions ----

// Q and T get room for that many free variables. Most problems need it once.
bool WorkingSet::make_room(std::ptrdiff_t variables)
{
    if (variables <= room_) return true;
    // Doubling keeps growth rare, and n is enough for all variables. With n = 100, a first need of
    // 10 gives 11 and a later one of 12 gives 22.
    const std::ptrdiff_t room = std::min<std::ptrdiff_t>(n, std::max(variables + 1, 2 * room_));
    const std::ptrdiff_t t_room = std::min<std::ptrdiff_t>(room, nclin);
    double *q = allocate<double>(room, room), *t = allocate<double>(room, t_room);
    // Both arrays are at hand before the old ones go, so a failure leaves the factors whole.
    if (q == nullptr || t == nullptr) {
        release(q);
        release(t);
        return false;
    }
    if (!unitq)
        for (std::ptrdiff_t j = 0; j < nfree; ++j) {
            std::copy_n(q_column(j), nfree, q + j * room);
            if (j >= nz()) std::copy_n(t_column(j), nactiv, t + j * t_room);
        }
    release(q_);
    release(t_);
    q_ = q;
    t_ = t;
    room_ = room;
    t_room_ = t_room;
    return true;
}

WorkingSet::Addition WorkingSet::add_constraint(std::ptrdiff_t i, double condition_limit, double least)
{
    copy(n, {&a(i, 0), a.across}, turned_);
    enter_frame(Columns::all, turned_);
    // This length of the part in Z becomes the size of the new diagonal element of T, so the
    // condition is known before anything changes: dtmax = 4, dtmin = 2 and size = 0.5 give 8. The
    // first constraint is measured against asize instead.
    const double size = length(nz(), turned_);
    const double largest = nactiv == 0 ? size : std::max(dtmax, size),
                 smallest = std::min(nactiv == 0 ? size : dtmin, size);
    const double condition = nactiv == 0 ? quotient(asize, size) : quotient(largest, smallest);
    // A NaN is refused as well.
    if (nz() == 0 || size < least || !(condition <= condition_limit && condition < out_of_range))
        return {Outcome::dependent, condition, size};

    if (unitq) {
        if (!make_room(nfree)) return {Outcome::out_of_memory, condition, size};
        for (std::ptrdiff_t j = 0; j < nfree; ++j) {
            std::fill_n(q_column(j), nfree, 0.0);
            q_column(j)[j] = 1.0;
        }
        unitq = false;
    }
    // The rotations mix columns of Z alone, where T is zero, so T just gains a row. With nfree = 5
    // and nactiv = 1, row 1 gets its elements in columns 3 and 4.
    const std::ptrdiff_t last = nz() - 1;
    turn_columns(reduce_onto_last(nz()), nfree);
    for (std::ptrdiff_t j = last; j < nfree; ++j) t_column(j)[nactiv] = turned_[j];
    kactiv[nactiv++] = static_cast<Integer>(i + 1);
    nrz = std::max(nrz - 1, 0);
    dtmax = largest;
    dtmin = smallest;
    return {Outcome::done, condition, size};
}

WorkingSet::Addition WorkingSet::fix_variable(std::ptrdiff_t j)
{
    // j must be free, and once Q is stored nz() must be at least 1, as the loop over T starts at
    // column nz() - 1.
    const std::ptrdiff_t place = std::find(kx, kx + nfree, j + 1) - kx, last = nfree - 1;
    if (unitq) {
        std::rotate(kx + place, kx + place + 1, kx + nfree);
        for (double* const v : vectors)
            if (v != nullptr) std::rotate(v + place, v + place + 1, v + nfree);
        if (hessian != nullptr) hessian->move_column(place, last);
    } else {
        // The variable's row of Q becomes the last one, and then a unit vector.
        std::swap(kx[place], kx[last]);
        // turned_ takes the variable's row, and the last row moves to its place. The last row
        // itself is not rewritten, since it leaves Q.
        for (std::ptrdiff_t k = 0; k < nfree; ++k) turned_[k] = std::exchange(q_column(k)[place], q_column(k)[last]);
        const RotationSweep sweep = reduce_onto_last(nfree);
        // T loses column last, so the diagonal element of row r moves from column last - r to last
        // - 1 - r. The rotations fill just that place, and restore_t is not needed.
        for (std::ptrdiff_t k = nz() - std::ptrdiff_t{1}; k < last; ++k) {
            // The rows of T that column k + 1 takes part in; column k is new to the first of them.
            const std::ptrdiff_t row = last - 1 - k;
            t_column(k)[row] = 0.0;
            rotate(nactiv - row, {c_[k], s_[k]}, t_column(k) + row, t_column(k + 1) + row);
        }
        // Row last is left out, as turned_ stands for it; nfree must still count the leaving
        // column.
        turn_columns(sweep, last);
        // Column last of Q is now a unit vector or its negative. In the second case its
        // coordinates change sign, as a fixed variable counts in its own direction.
        if (turned_[last] < 0.0) {
            for (double* const v : vectors)
                if (v != nullptr) v[last] = -v[last];
            if (hessian != nullptr) hessian->negate_column(last);
        }
    }
    --nfree;
    nrz = std::max(nrz - 1, 0);
    measure_t();
    return {Outcome::done, nactiv > 0 ? quotient(dtmax, dtmin) : 1.0, 1.0};
}

// ---- Removals ----

void WorkingSet::remove_constraint(std::ptrdiff_t k)
{
    // Column j has elements from row nfree - 1 - j on; those below row k move up by one. Each
    // moved row then reaches one column too far to the left, which restore_t mends once nactiv is
    // lowered. nrz stays as it is.
    for (std::ptrdiff_t j = nz(); j < nfree; ++j) {
        double* const column = t_column(j);
        const std::ptrdiff_t first = std::max<std::ptrdiff_t>(k + 1, nfree - 1 - j);
        if (first < nactiv) std::copy(column + first, column + nactiv, column + first - 1);
    }
    std::copy(kactiv + k + 1, kactiv + nactiv, kactiv + k);
    --nactiv;
    restore_t(k);
}

bool WorkingSet::free_variable(std::ptrdiff_t k)
{
    if (!unitq && !make_room(nfree + 1)) return false;
    const std::ptrdiff_t last = nfree;
    exchange_variables(last, k);
    ++nfree;
    if (unitq) return true;

    // Q grows by a unit row and column, T by the variable's coefficients in the active rows. That
    // leaves one element too many in every row of T, hence restore_t(0).
    for (std::ptrdiff_t j = 0; j < last; ++j) q_column(j)[last] = 0.0;
    std::fill_n(q_column(last), last, 0.0);
    q_column(last)[last] = 1.0;
    for (std::ptrdiff_t i = 0; i < nactiv; ++i) t_column(last)[i] = a(kactiv[i] - 1, kx[last] - 1);
    restore_t(0);
    return true;
}

bool WorkingSet::remove(std::ptrdiff_t k)
{
    // Member k = nactiv is kx[nfree], the first fixed variable.
    if (k >= nactiv) return free_variable(nz() + k);
    remove_constraint(k);
    return true;
}

// Needs nz() > nrz, and the gradient in vectors[0] as coordinates in the frame.
void WorkingSet::extend_reduced_space() { extend_reduced_space(nrz + index_of_largest(nz() - nrz, vectors[0] + nrz)); }

void WorkingSet::extend_reduced_space(std::ptrdiff_t k)
{
    // The column comes to place nrz before the count takes it in; k lies from nrz to nz() - 1.
    exchange_null_columns(nrz, k);
    ++nrz;
}

void WorkingSet::exchange_null_columns(std::ptrdiff_t i, std::ptrdiff_t j)
{
    if (i == j) return;
    // Exchanging columns of the identity amounts to exchanging the variables. Otherwise Q's
    // columns move and T does not, being zero in those of Z.
    if (unitq) return exchange_variables(i, j);
    std::swap_ranges(q_column(j), q_column(j) + nfree, q_column(i));
    exchange_coordinates(i, j);
}

void WorkingSet::exchange_variables(std::ptrdiff_t i, std::ptrdiff_t j)
{
    if (i == j) return;
    std::swap(kx[i], kx[j]);
    exchange_coordinates(i, j);
}

void WorkingSet::exchange_coordinates(std::ptrdiff_t i, std::ptrdiff_t j)
{
    for (double* const v : vectors)
        if (v != nullptr) std::swap(v[i], v[j]);
    if (hessian != nullptr) hessian->exchange_columns(i, j);
}

Integer WorkingSet::most_free_variable() const
{
    // With this choice fix_variable has nothing to move.
    if (unitq) return kx[nfree - 1] - 1;
    std::fill_n(work_, nfree, 0.0);
    // The sum for row i of Z is the squared length of that variable's unit vector when projected
    // onto the span of Z.
    for (std::ptrdiff_t j = 0; j < nz(); ++j)
        for (std::ptrdiff_t i = 0; i < nfree; ++i) work_[i] += q_column(j)[i] * q_column(j)[i];
    return kx[index_of_largest(nfree, work_)] - 1;
}

}  // namespace xel::optim
