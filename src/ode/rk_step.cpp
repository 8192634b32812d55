/*
 * Computes one trial step: the slopes of the stages, the new solution in y_new, and the size of
 * the local error, which the caller compares with tol. TrialStep::run repeats run_stages as long
 * as the search for a first step shortens h, and calls finish once all stages stand. Main
 * integration and assessment share this code; a null main switches off the search and the forming
 * of weights, and has the evaluations counted apart.
 */
#include "ode/rk_step.hpp"

#include "ode/stage_sum.hpp"

namespace xel::ode {
namespace {

class TrialStep {
public:
    TrialStep(System& f, Xel_RK_State& s, double t, const RkTrial& at, double tol, double& h, const RkMainStep* main)
        : f_(f), s_(s), pair_(s.pair), n_(s.problem.neq), t_(t), at_(at), tol_(tol), h_(h), main_(main)
    {
    }

    double run()
    {
        for (;;) {
            switch (run_stages()) {
                case Stages::complete:
                    return finish();
                case Stages::hopeless:
                    return early_error_;
                case Stages::shortened:
                    break;
            }
        }
    }

private:
    enum class Stages { complete, hopeless, shortened };

    Stages run_stages();
    double finish();

    bool searching() const { return main_ != nullptr && *main_->searching; }
    // Slots count from one, and stage 0 has no column because its slopes are yp.
    double* column(Integer stage) const { return at_.stages + (pair_.stage_slot[stage] - 1) * n_; }
    const double* slopes(Integer stage) const { return stage == 0 ? at_.yp : column(stage); }
    double time_of(Integer stage) const
    {
        // The sum t + h may miss tend by a rounding error, and f need not be defined beyond it.
        const bool at_end = main_ != nullptr && s_.progress.last && pair_.c[stage] == 1.0;
        return at_end ? s_.problem.tend : t_ + pair_.c[stage] * h_;
    }
    // y_new := y + h * the weighted slopes of the first stages
    void advance(const double weights[], Integer stages)
    {
        StageSum slope;
        for (Integer j = 0; j < stages; ++j) slope.add(weights[j], slopes(j));
        slope.with([n = n_, h = h_, y = at_.y, y_new = at_.y_new](auto sum) {
#pragma GCC ivdep
            for (std::ptrdiff_t k = 0; k < n; ++k) y_new[k] = y[k] + h * sum(k);
        });
    }

    System& f_;
    Xel_RK_State& s_;
    const Xel_RK_Pair& pair_;
    const std::ptrdiff_t n_;
    const double t_;
    const RkTrial& at_;
    const double tol_;
    // The caller's own step: shortening it here also changes the h with which the caller goes on.
    double& h_;
    const RkMainStep* const main_;
    double early_error_ = 0.0;
};

TrialStep::Stages TrialStep::run_stages()
{
    // Formed afresh at each round, because shorten_first_step enlarges them with values from a
    // step that was then too long.
    if (searching())
        for (std::ptrdiff_t k = 0; k < n_; ++k) main_->weights[k] = std::max(std::fabs(at_.y[k]), main_->thres[k]);

    Integer& evaluations = main_ != nullptr ? s_.progress.n_evals : s_.assessment.n_evals_sec;
    for (Integer i = 1; i < pair_.n_stages; ++i) {
        advance(pair_.a[i], i);
        if (pair_.method_no == 2 && i == 6) {
            early_error_ = early_error(pair_, s_.problem.neq, h_, at_, main_ != nullptr ? main_->thres : nullptr);
            // Written as a negation so that an error that is no number also ends the step. The
            // caller then sees a value that fails its own test against tol, and the remaining
            // stages are saved.
            if (!(early_error_ <= tol_)) return Stages::hopeless;
        }
        const double t_stage = time_of(i);
        f_(s_.problem.neq, t_stage, at_.y_new, column(i));
        count(evaluations);

        // The first two stages are enough to tell whether the step is too long.
        const bool may_be_too_long = i <= 2 && searching() && std::fabs(h_) > main_->shortest;
        if (!may_be_too_long) continue;
        if (!shorten_first_step(s_, {t_, at_.y, at_.yp}, {t_stage, at_.y_new, column(i)}, main_->weights, h_)) continue;
        // The shorter step no longer reaches tend; if the mark stayed, time_of would still put
        // stages there.
        s_.progress.last = FALSE;
        // At the shortest step the search ends, so the next round can't shorten h again and the
        // loop in run comes to an end. The sign of h, its direction, is kept.
        if (!(std::fabs(h_) > main_->shortest)) {
            h_ = std::copysign(main_->shortest, h_);
            *main_->searching = FALSE;
        }
        // All slopes found so far belong to the old h, so the stages begin again.
        return Stages::shortened;
    }
    return Stages::complete;
}

double TrialStep::finish()
{
    // The last argument of a pair whose last stage lies at the new point is the new solution.
    const Integer stages = pair_.n_stages;
    // With fsal the last round of run_stages has already left the new solution in y_new, and its
    // row of a holds the weights that made it.
    const double* const advancing = s_.constants.fsal ? pair_.a[stages - 1] : pair_.bhat;
    if (!s_.constants.fsal) advance(advancing, stages);

    StageSum difference;  // of the two formulas
    // Subtracting the weights first gives the error without ever forming the second solution.
    for (Integer j = 0; j < stages; ++j) difference.add(advancing[j] - pair_.b[j], slopes(j));
    difference.with([n = n_, h = h_, error = at_.error](auto sum) {
#pragma GCC ivdep
        for (std::ptrdiff_t k = 0; k < n; ++k) error[k] = h * sum(k);
    });
    if (main_ != nullptr) {
        const double *const y = at_.y, *const y_new = at_.y_new, *const thres = main_->thres;
        double* const weights = main_->weights;
#pragma GCC ivdep
        // This has to precede the quotient below, which in the main integration reads the same
        // array. With y = 2, y_new = 4 and a threshold of 0.1 the weight is 3; the threshold keeps
        // it from vanishing where the solution does.
        for (std::ptrdiff_t k = 0; k < n_; ++k)
            weights[k] = std::max(0.5 * (std::fabs(y_new[k]) + std::fabs(y[k])), thres[k]);
    }
    return largest_of(n_, [this](std::ptrdiff_t k) { return at_.error[k] / at_.weights[k]; });
}

}  // namespace

double try_step(System& f, Xel_RK_State& s, double t, const RkTrial& at, double tol, double& h, const RkMainStep* main)
{
    return TrialStep(f, s, t, at, tol, h, main).run();
}

// With thres the weights are computed in passing, by the rule of finish, because those of this
// step don't exist yet; the argument of the seventh stage stands for the new solution.
double early_error(const Xel_RK_Pair& pair, Integer neq, double h, const RkTrial& at, const double* thres)
{
    StageSum error;
    error.add(pair.e_early[0], at.yp);
    for (Integer j = 1; j < 7; ++j)
        error.add(pair.e_early[j], at.stages + (pair.stage_slot[j] - 1) * std::ptrdiff_t{neq});
    const double relative = error.with([&](auto sum) {
        return largest_of(neq, [&](std::ptrdiff_t k) {
            const double mean = 0.5 * (std::fabs(at.y_new[k]) + std::fabs(at.y[k]));
            return sum(k) / (thres != nullptr ? std::max(mean, thres[k]) : at.weights[k]);
        });
    });
    return std::fabs(h) * relative;
}

bool shorten_first_step(const Xel_RK_State& s, const RkPoint& start, const RkPoint& stage, double weights[], double& h)
{
    const std::ptrdiff_t n = s.problem.neq;
    // A component that starts near zero and grows would otherwise look like a huge change. The
    // larger weights stay for the second stage.
    for (std::ptrdiff_t k = 0; k < n; ++k) weights[k] = std::max(weights[k], std::fabs(stage.y[k]));

    // The independent variable counts as one more component.
    const double range = std::fabs(s.problem.tend - start.t);
    const auto weighted = [=](auto value) {
        return largest_of(n, [=](std::ptrdiff_t k) { return value(k) / weights[k]; });
    };
    const double size = std::max({weighted([&](std::ptrdiff_t k) { return start.y[k]; }),
                                  weighted([&](std::ptrdiff_t k) { return stage.y[k]; }), std::fabs(start.t) / range,
                                  std::fabs(stage.t) / range});
    const double change = std::max(weighted([&](std::ptrdiff_t k) { return stage.y[k] - start.y[k]; }),
                                   std::fabs(stage.t - start.t) / range);
    // A change this small consists of rounding errors, and a quotient formed with it would say
    // nothing about f.
    const bool is_lost_in_rounding = !(change > s.machine.round_off * size);
    if (is_lost_in_rounding) return false;

    // The quotient of both changes is about the size of the Jacobian, and h times that should lie in the region of
    // stability.
    const double change_of_slopes = weighted([&](std::ptrdiff_t k) { return stage.yp[k] - start.yp[k]; });
    const double allowed = s.constants.stab_radius * change, found = std::fabs(h) * change_of_slopes;
    if (!(allowed < found)) return false;
    // With allowed = 0.4 and found = 1.0, h is multiplied by 0.4 if that lies between the bounds.
    // The upper bound makes each shortening a marked one; the lower keeps a single wild slope from
    // shrinking h to almost nothing, and holds even if found is infinite.
    h *= std::clamp(allowed / found, s.constants.ratio_inv_cube, s.constants.ratio_inv);
    return true;
}

}  // namespace xel::ode
