// The Hessian over the free variables, or what is known of it, as L D L' with a unit lower triangle L and a diagonal D.
//
// The factors follow each change of the matrix: an update (learn), a variable that is free no more (remove) or from now
// on (append, extend). P. E. Gill, G. H. Golub, W. Murray and M. A. Saunders, Methods for modifying matrix
// factorizations, Math. Comp. 28, 1974.
//
// D's elements tell its condition, but differ by the squares of the variables' units as well. That costs no digits, and
// a matrix that is learnt keeps it. Only where steps fail, draw_together() and become_identity() put an end to it. What
// a run begins with, or leaves behind for a later one, is within the bound: limit_condition().
#pragma once

#include "optim/small/free_set.hpp"

namespace xel::optim {

// The Hessian of all variables: what is beneath its diagonal, row by row, and the diagonal. Row i, as far as free
// variables are concerned:
struct WholeHessian {
    const double *lower, *diagonal;

    void gather_row(const FreeSet& set, std::ptrdiff_t i, double free[]) const;
    double multiply_row(const FreeSet& set, std::ptrdiff_t i, const double v[]) const;

private:
    double element(std::ptrdiff_t i, std::ptrdiff_t j) const;
};

class FreeHessian {
public:
    // l has the elements beneath L's diagonal, row by row, d those of D. There is room for n variables.
    FreeHessian(std::ptrdiff_t n, double l[], double d[]) : n_(n), l_(l), d_(d) {}

    Integer order = 0;
    double bound = 0.0;  // the largest ratio of D's elements that limit_condition() lets stand

    double* row(std::ptrdiff_t i) const { return l_ + i * (i - 1) / 2; }

    // ---- The whole matrix ----

    void become_identity();                            // the bound is 1 then
    bool is_identity() const { return is_identity_; }  // for want of anything better
    void become_diagonal(const double d[]);
    // The Hessian of all variables, stored alike, without those that aren't free. These are numbered anew.
    void take(FreeSet& set, const WholeHessian& whole);
    // Factorises what was taken, with as much added to the diagonal as makes it positive-definite. Returns the place,
    // from 1 on, where that was most, or 0.
    Integer factorise(double& tolerance);

    void scale(double factor);  // H := factor * H
    // H := factor * U H U, where U has these units on its diagonal.
    void change_units(const double units[], double factor);

    // One more variable joins the free ones, with its elements of the Hessian: beside the others', in their order, and
    // its own. Returns its place if that had to be increased, or 0.
    Integer extend(const double beside[], double diagonal, double& tolerance);
    // z := a direction along which the Hessian curves downwards, if it had to be increased at this place: L'z is a unit
    // vector.
    void find_descent(Integer place, double z[]) const;

    // x := the solution of H x = b
    void solve(const double b[], double x[]) const;
    // and half := that of L half = b, which is D L'x.
    void solve(const double b[], double x[], double half[]) const;
    void multiply_halfway(const double x[], double half[]) const;
    // x'H x, from half = D L'x
    double curvature(const double half[]) const;

    // ---- Changes; false: the matrix is too large or too small for its numbers ----

    // Learns from a step s: H s becomes y, the change of the gradient, where gained = y's. half is D L's, or a multiple
    // of it. Leaves H as it is where the function doesn't curve upwards. work has room for 3 n elements.
    [[nodiscard]] bool learn(const double y[], double gained, const double half[], double work[]);
    // The variable at this place is free no more. work has room for 3 n elements.
    [[nodiscard]] bool remove(Integer place, double work[]);
    // One more variable is free, of which nothing is known.
    void append();

    // ---- Its condition ----

    // The ratio of D's elements, or none when some of them is hardly positive, or when it is beyond the limit.
    struct Condition {
        double ratio = 1.0;
        bool usable = true;
    };
    Condition condition(double limit) const;
    double reported_condition() const;
    // Draws D's elements together until they are within the bound. Returns the ratio that they had.
    double limit_condition();
    void draw_together();  // by square roots

    static double bound_for(Integer order);

private:
    bool add(double factor, double z[], std::ptrdiff_t first, double work[]);
    void subtract(const double z[], double work[]);
    template <class Rows>
    bool add_along(double factor, double z[], std::ptrdiff_t first, double work[]);
    template <class Rows>
    void subtract_along(const double z[], const double factors[], double sums[]);

    const std::ptrdiff_t n_;
    bool is_identity_ = false;
    double *const l_, *const d_;
};

}  // namespace xel::optim
