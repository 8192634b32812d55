// What a step tells of the Lagrangian's curvature, for the model of its Hessian. Along the step the Lagrangian may bend
// down, which a positive definite model can't follow; then other points, or a penalty on the nonlinear rows, may tell
// more.
#pragma once

#include <optional>

#include "optim/sparse_nlp/hessian_model.hpp"
#include "optim/sparse_nlp/working_problem.hpp"

namespace xel::optim::sparse {

class LagrangianCurvature {
public:
    // sign: -1 where the objective is maximised.
    LagrangianCurvature(WorkingProblem& problem, HessianModel& hessian, double sign);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // The curvature of the model along this direction, of which the next step takes a part.
    double along(const double direction[]);

    struct Step {
        const double* x;
        double length;           // the part of the direction
        const double* feasible;  // where the linearised rows were met first
        const FunctionValues &from, &to;
        const double* y;  // multipliers of the nonlinear rows
    };
    // M: told by a step from a point nearer to the rows, m: the change was made convex, or the model flatter, n: no
    // change was learnt. None if the caller stopped the run.
    std::optional<char> teach(const Step& step);

    HessianModel::Update update;  // of the model, by the last step
    double *change, *product;     // of the gradient, and the model times the direction, for that update

private:
    bool is_good() const { return slope_ >= least_ && curvature_ > 0.0; }
    void compare(const Step& step, const FunctionValues& from);
    Evaluation begin_nearer(const Step& step);
    void make_convex(const Step& step, const FunctionValues& from);

    WorkingProblem& problem_;
    const GivenNonlinearProgram& p_;
    HessianModel& hessian_;
    const double sign_;
    const Integer n_;
    double curvature_ = 0.0;            // of the model along the direction
    double slope_ = 0.0, least_ = 0.0;  // the change times the direction, and what it must reach
    FunctionValues nearer_;
    double *direction_, *x_, *row_, *bend_;
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
