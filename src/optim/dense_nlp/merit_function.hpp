// What says whether a step is a good one when nonlinear constraints count as well: the augmented Lagrangian
//
//     M = F(x) - u'e + scale / 2 * sum of rho_i e_i^2,    e = c(x) - s,
//
// of x, of estimates u of the multipliers and of slacks s within the bounds of c (P. E. Gill, W. Murray, M. A. Saunders
// and M. H. Wright, Some theoretical properties of an augmented Lagrangian merit function, 1986). Without nonlinear
// constraints it is the objective. A constraint that held before the step may have no part in M (u_i and rho_i are 0).
// Where the step violates it out of all proportion, M is infinite: a section next to nothing costs next to nothing,
// whatever its stress. After such a trial shorter steps may violate no constraint of this kind by much more than the
// room that it had.
//
// begin() prepares it for a step dx, in this order:
//     usual_penalty       the first one of a constraint that is violated: with the least that will do, a small step
//                         back to it may raise M
//     best_slack          s_i makes M least, as far as the bounds allow
//     choose_multiplier   u_i becomes the subproblem's multiplier at once where that lowers M, and else on the way. A
//                         step that was cut may have left one that is far too large, which would ask for penalties that
//                         keep x from following a curved constraint: a smaller one takes its place at once,
//                         unless the constraint would count no more
//     raise_penalties     half more than the least rho with which the slope of M is at most -dx'H dx / 2, shared by how
//                         far x is from each constraint. They fall again, but slowly, and not far below the usual ones
// Where the linearised constraints can't be met, multipliers and the slacks of violated constraints stay, and penalties
// outweigh everything else.
#pragma once

#include "optim/dense_nlp/smooth_program.hpp"
#include "optim/dense_qp/trace.hpp"

namespace xel::optim {

class MeritFunction {
public:
    explicit MeritFunction(const SmoothProgram& program);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    const Integer ncnlin;
    double *u = nullptr, *s = nullptr, *e = nullptr;
    double *u_start = nullptr, *s_start = nullptr, *e_start = nullptr;  // where the step began
    double *du = nullptr, *ds = nullptr;                                // along a step of length 1
    double penalty() const { return scale_ * norm_of_rho_; }
    // How much the violation of a constraint counts.
    double weight(std::ptrdiff_t i, double violation) const
    {
        return violation * (rho_[i] > 0.0 ? rho_[i] : program_.usual_penalty(i));
    }

    struct Value {
        double f, slope;
    };
    // Chooses slacks, multipliers and penalties for a step, so that M falls along it. state: of all constraints.
    // was_cut: the step before was longer than steps may be.
    Value begin(const Step& step, const Integer state[], bool was_cut, const Trace& trace);

    // Moves to the step alfa, where the constraints have the values c. The multipliers go no further than their
    // estimates.
    void move(double alfa, const double c[]);
    // M, given the objective; and its slope, given that of the objective and the change of c.
    double value(double f);
    double slope(double alfa, double g, const double change[]) const;

    // The limit for all penalties.
    static constexpr double limit = 1.0 / precision;

private:
    double best_slack(std::ptrdiff_t i) const;
    bool overlooks(std::ptrdiff_t i) const;
    void choose_multiplier(std::ptrdiff_t i, double lambda, bool was_cut);
    bool raise_penalties(double slope, double curvature);
    void trace_slacks(const Trace& trace) const;

    const SmoothProgram& program_;
    double *rho_ = nullptr, *needed_ = nullptr;  // penalties, and those that a step asks for
    double scale_ = 1.0, norm_of_rho_ = 0.0;
    // The penalties fall slowly, and the more so the more often they went up and down.
    double damping_ = 1.0;
    bool rising_ = true;
    bool went_too_far_ = false;  // a trial of this step, so that M was infinite
    const WorkArrays memory_;
};

}  // namespace xel::optim
