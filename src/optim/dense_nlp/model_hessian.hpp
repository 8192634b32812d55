// The state of the model's Hessian R'R, seen from its factor.
#pragma once

#include "optim/dense_nlp/smooth_program.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

struct FactorSize {
    double largest, smallest;  // sizes on the diagonal
    // The largest ratio of a column's length to its element on the diagonal, which no unit changes; and the largest one
    // that is let stand.
    double condition, limit;

    // Whether R is so near to a singular matrix that steps go astray.
    bool is_ill_conditioned() const { return !(condition <= limit); }
    // Whether a variable's part is next to nothing beside that of others. restart leaves it at that limit, but for
    // rounding errors: hence the 2.
    bool lacks_effects() const { return smallest * limit <= 2.0 * largest; }
};
FactorSize measure(const HessianFactor& r);

// What the model's Hessian is at first. Given: by the caller, or by an objective that has a model of its own.
enum class FirstHessian { given, identity, guess };

// What can be said before any step: R'R := diag(c / max(1, |x_j|)^2), by which a step moves each variable by a part of
// its size. c is that for which the least value of the model would lie below F by the size of F; but no variable moves
// by more than its size then, nor does F curve less than in its unit.
void guess_hessian(const SmoothProgram& program, const WorkingSet& set, HessianFactor& r);
// Takes that where R'R, which is the identity, isn't near enough to it.
FirstHessian start_hessian(const SmoothProgram& program, const WorkingSet& set, HessianFactor& r);

// Keeps of R what it says about the null space of the working set, as far as that is clear, and takes a multiple of the
// identity for the rest. Without a null space that is the identity itself, but for a sum of squares it is as large as
// R: J'J may be singular at one vertex after the other, beside curvatures of any size. There a parameter without an
// effect gets the least part, so that it moves until it has one, and one that does what others do the largest. What
// couples it with these stays: steps would creep without it. But at the start, such as zeros or ones, parameters may
// only seem to depend on each other, and the couplings go. One at a bound gets no less than its effect. The columns of
// the null space change their order.
void restart(HessianFactor& r, WorkingSet& set, bool is_of_squares, bool is_at_start);

// The condition of the leading block of R'R.
double condition(const HessianFactor& r, std::ptrdiff_t order);

}  // namespace xel::optim
