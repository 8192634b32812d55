// The function of a problem with simple bounds, and how its gradient becomes known: from the caller, or by differences.
#pragma once

#include "frame/workspace.hpp"
#include "optim/small/bounded_progress.hpp"
#include "optim/small/scaled_problem.hpp"

namespace xel::optim {

// A point with its value and gradient, and a direction p to search along. Both ways there is room for steps.
struct ExploredLine {
    double *x, *g, *p;
    double f;
    double room, room_behind;
    double slope = 0.0;
};

class BoundedFunction {
public:
    const std::ptrdiff_t n;
    bool is_stopped() const { return problem_.comm->flag < 0; }  // by the caller's function

    virtual explicit operator bool() const { return static_cast<bool>(memory_); }

    // The functions of this group return false when the caller's function asks for an end. x may be displaced for a
    // while.

    bool value(const double x[], double& f) { return problem_.value(x, f, trial_g_); }
    // Evaluates the function at a new point: the value, and what else the same call tells.
    virtual bool evaluate(const double x[], double& f, double g[]) = 0;
    // What isn't known yet of the gradient over the free variables, those held at bounds, or the constant ones.
    enum class Part { free, held, constant };
    virtual bool complete_gradient(Part part, const FreeSet& set, double x[], double& f, double g[]) = 0;

    // Moves x to a lower point, and g as far as it becomes known on the way.
    LineOutcome search(const DescentLine& line, LineLimits limits, double first_step, double x[], const double p[],
                       double g[]);

    // After a search that failed: whether it pays to complete the gradient anew.
    virtual bool refine() { return false; }
    // In new units, at the problem's x. False when the caller's function asks for an end.
    virtual bool begin_anew() { return true; }
    // Whether it is time for that, since F has_collapsed. New intervals can't wait; H serves while F still falls fast.
    virtual bool needs_new_start(const BoundedProgress& now) const { return now.has_collapsed() && !now.falls_fast(); }
    virtual void note_step(double /*length*/) {}
    virtual void note_hold() {}  // before a step

    // The error of a multiplier.
    virtual double multiplier_error() const { return std::sqrt(precision); }

    // ---- For a search around a point that may be no minimum ----

    virtual double first_distance() const { return std::sqrt(precision); }
    // Brings the line into a form in which the function doesn't rise from x along p. False: it doesn't change at all,
    // or the caller's function asks for an end.
    virtual bool find_descent(ExploredLine& line, double first_step) = 0;

protected:
    BoundedFunction(ScaledProblem& problem, bool searches_with_slopes)
        : n(problem.n),
          problem_(problem),
          searches_with_slopes_(searches_with_slopes),
          memory_(array(trial_x_, n), array(trial_g_, n), array(best_g_, n))
    {
    }
    ~BoundedFunction() = default;
    void point_at(const double x[], double step, const double p[], double there[]) const;
    // Along a direction of this length, shorter ones are of no interest.
    virtual double shortest_step(double /*p_norm*/) const { return LineLimits{}.floor; }

    ScaledProblem& problem_;
    const bool searches_with_slopes_;
    bool is_complete_ = true;  // the gradient at the last point
    double *trial_x_ = nullptr, *trial_g_ = nullptr, *best_g_ = nullptr;
    const WorkArrays memory_;
};

// The caller supplies the gradient.
class GradientFunction final : public BoundedFunction {
public:
    GradientFunction(ScaledProblem& problem, bool searches_with_slopes) : BoundedFunction(problem, searches_with_slopes)
    {
    }
    bool evaluate(const double x[], double& f, double g[]) override;
    bool complete_gradient(Part part, const FreeSet& set, double x[], double& f, double g[]) override;
    bool find_descent(ExploredLine& line, double first_step) override;
};

// A function whose gradient is estimated by differences.
class DifferencedFunction final : public BoundedFunction {
public:
    // The intervals are in the caller's units. at_once: one call gives the values at all points of a difference.
    // intervals_are_callers: the caller has chosen them, so that they stay.
    DifferencedFunction(ScaledProblem& problem, double intervals[], bool at_once, bool intervals_are_callers);

    explicit operator bool() const override { return BoundedFunction::operator bool() && values_; }

    // The first variable, from 1 on, whose interval is too short for x, or 0.
    Integer find_bad_interval(const double x[]) const;
    void use_central_differences() { mode_ = Mode::central; }

    bool evaluate(const double x[], double& f, double g[]) override;
    bool complete_gradient(Part part, const FreeSet& set, double x[], double& f, double g[]) override;
    bool refine() override;
    bool begin_anew() override;
    bool needs_new_start(const BoundedProgress& now) const override { return now.has_collapsed(); }
    void note_step(double length) override;
    void note_hold() override { mode_ = Mode::forward_unjudged; }
    double multiplier_error() const override { return 10.0 * std::sqrt(precision); }
    double first_distance() const override { return std::cbrt(shortest_interval()); }
    bool find_descent(ExploredLine& line, double first_step) override;

private:
    enum class Mode {
        forward,           // as long as these are accurate enough
        forward_unjudged,  // for now
        central,
        backward,  // central ones, for which the forward half is known
    };
    bool displace(double sign, Part part, const FreeSet& set, double x[], double values[]);
    bool is_accurate(Part part, const FreeSet& set, double f, const double g[]) const;

    double interval(std::ptrdiff_t i) const;
    double displacement(std::ptrdiff_t i) const;
    double shortest_interval() const;
    double shortest_step(double p_norm) const override;
    // Steps of such a length say nothing, when the gradient comes from forward differences.
    double floor() const { return central_interval(shortest_interval()); }

    double* const intervals_;
    const bool at_once_, intervals_are_callers_;
    Mode mode_ = Mode::forward;
    double *ahead_ = nullptr, *behind_ = nullptr;  // values
    const WorkArrays values_;
};

}  // namespace xel::optim
