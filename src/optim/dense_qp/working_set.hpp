// The working set of the dense active-set methods: the constraints that a step keeps as they are, and their
// factorisation
//
//     W Q = (0 T),
//
// where W holds the general constraints of the set, restricted to the free variables, Q is orthogonal and T reverse
// triangular (P. E. Gill, W. Murray, M. A. Saunders and M. H. Wright, Procedures for optimization problems with a
// mixture of bounds and general linear constraints, ACM Trans. Math. Softw. 10, 1984). Q = (Z Y): a step along the
// columns of Z changes no constraint of the set. Whatever is kept in the frame of Q, as coordinates that belong to its
// columns, follows each change of the set by plane rotations.
#pragma once

#include <cstddef>

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/strided.hpp"
#include "optim/dense_qp/hessian_factor.hpp"

namespace xel::optim {

// What the state of a variable or of a general constraint tells.
namespace state {
inline constexpr Integer below = -2, above = -1;              // violated
inline constexpr Integer free = 0;                            // not in the working set
inline constexpr Integer lower = 1, upper = 2, equality = 3;  // in it, at that bound
inline constexpr Integer temporary = 4;                       // a variable held where it is, for want of constraints
}  // namespace state

// Columns of Q, and so the coordinates that belong to them: those of Z, which come first, those of Y, or all.
enum class Columns { z, y, all };

// The order of n variables, kx, numbered from 1, whose first nfree are free; and Q for these, whose rows are in that
// order and whose first nz columns are Z. work has n elements.
struct Frame {
    std::ptrdiff_t n, nfree, nz;
    const Integer* kx;
    const double* q;       // NULL: the identity
    std::ptrdiff_t pitch;  // from one line of Q to the next
    bool by_rows;          // whether the lines are its rows
    double* work;

    // v, in the natural order of the variables, becomes its coordinates in the frame. With Columns::y and all, those of
    // the fixed variables follow, in the order of kx. The other elements stay.
    void enter(Columns columns, double v[]) const;
    // The way back, where the other coordinates count as 0.
    void leave(Columns columns, double v[]) const;
};

// Solves M z = x or M' z = x, where u is the upper triangle of order n that M is when its rows are taken in reverse.
void solve_reverse_triangle(TransposeOption trans, const MatrixView<const double>& u, std::ptrdiff_t n, double x[]);

class WorkingSet {
public:
    // A working set for n variables, all of them free, and the rows of a, nclin by n. The caller's arrays: state, of n
    // + nclin elements, and kx, of n.
    WorkingSet(Integer n, Integer nclin, MatrixView<const double> a, Integer state[], Integer kx[]);
    ~WorkingSet();
    WorkingSet(const WorkingSet&) = delete;
    WorkingSet& operator=(const WorkingSet&) = delete;
    explicit operator bool() const { return static_cast<bool>(memory_); }

    const Integer n, nclin;
    const MatrixView<const double> a;
    Integer* const state;

    // The order of the variables, numbered from 1: the free ones come first, and row i of Q belongs to kx[i]. The fixed
    // ones have no part in Q.
    Integer* const kx;
    Integer nfree;
    // The rows of a in the set, numbered from 1; row k of T belongs to kactiv[k].
    Integer* kactiv = nullptr;
    Integer nactiv = 0;
    Integer nz() const { return nfree - nactiv; }
    // The members of the set, numbered from 0: those of kactiv, then the fixed variables in the order of kx.
    std::ptrdiff_t member(std::ptrdiff_t k) const
    {
        return (k < nactiv ? n + std::ptrdiff_t{kactiv[k]} : kx[nz() + k]) - 1;
    }
    // Steps go along the first nrz columns of Z alone. The others count as temporary constraints.
    Integer nrz = 0;

    bool unitq = true;                // Q is the identity, and not stored
    double asize = 0.0;               // the largest norm of a row of a, which the owner sets
    double dtmax = 1.0, dtmin = 1.0;  // the largest and the smallest size of a diagonal element of T
    double condition_of_t() const { return nactiv > 0 ? bounded_quotient(dtmax, dtmin) : 1.0; }  // as far as these tell
    // The upper triangle of order nactiv that T is when it is transposed and its rows are taken in reverse.
    MatrixView<const double> upper_t() const { return {t_column(nfree - 1), -t_room_}; }
    Strided<const double> diagonal_of_t() const { return {upper_t().first, upper_t().down + 1}; }

    // What follows Q: vectors of n elements, the first of them the gradient, and a Hessian's factor. NULL: none.
    double* vectors[2] = {};
    HessianFactor* hessian = nullptr;

    Frame frame() const { return {n, nfree, nz(), kx, unitq ? nullptr : q_, room_, false, work_}; }
    void enter_frame(Columns columns, double v[]) const { frame().enter(columns, v); }
    void leave_frame(Columns columns, double v[]) const { frame().leave(columns, v); }

    // v := coordinates of a constraint's normal, whose number is that of its state.
    void enter_normal(Columns columns, std::ptrdiff_t j, double v[]) const;
    // z := column j of Z, in the natural order.
    void null_column(std::ptrdiff_t j, double z[]) const;

    // Solve T z = x and T' z = x.
    void solve(double x[]) const;
    void solve_transposed(double x[]) const;

    // ---- Changes ----

    enum class Outcome { done, dependent, out_of_memory };
    struct Addition {
        Outcome outcome;
        double condition;  // of T, as estimated from its diagonal
        double size;       // of a constraint's part in the span of Z
    };
    // Adds row i of a; one that would take the condition above the limit, or whose part in the span of Z is less than
    // the least, depends on the others, and nothing changes.
    Addition add_constraint(std::ptrdiff_t i, double condition_limit, double least = 0.0);
    // Fixes variable j where it is.
    Addition fix_variable(std::ptrdiff_t j);

    // Takes out the constraint kactiv[k].
    void remove_constraint(std::ptrdiff_t k);
    // Frees the variable kx[k]; false when there is no memory, and nothing changed.
    [[nodiscard]] bool free_variable(std::ptrdiff_t k);
    // Takes out member k in one of these two ways.
    [[nodiscard]] bool remove(std::ptrdiff_t k);

    // Lets steps go along column k of Z, too; or along the one with the largest gradient.
    void extend_reduced_space(std::ptrdiff_t k);
    void extend_reduced_space();

    // Two columns of Z change places.
    void exchange_null_columns(std::ptrdiff_t i, std::ptrdiff_t j);
    // Two variables change places in kx while Q is the identity, or while both are fixed ones.
    void exchange_variables(std::ptrdiff_t i, std::ptrdiff_t j);
    // The free variable that Z moves most; the last one while Q is the identity.
    Integer most_free_variable() const;

private:
    double* q_column(std::ptrdiff_t j) const { return q_ + j * room_; }
    double* t_column(std::ptrdiff_t j) const { return t_ + j * t_room_; }

    RotationSweep reduce_onto_last(std::ptrdiff_t count);
    void turn_columns(const RotationSweep& sweep, std::ptrdiff_t rows);
    void exchange_coordinates(std::ptrdiff_t i, std::ptrdiff_t j);
    void restore_t(std::ptrdiff_t row);
    void measure_t();
    bool make_room(std::ptrdiff_t variables);

    double *c_ = nullptr, *s_ = nullptr, *turned_ = nullptr, *work_ = nullptr;
    WorkArrays memory_;
    // The columns of Q and of T lie in one piece each, as those are what rotations combine.
    double *q_ = nullptr, *t_ = nullptr;
    std::ptrdiff_t room_ = 0, t_room_ = 0;  // elements in a column
};

}  // namespace xel::optim
