// Whether derivatives belong to their functions, whatever the units: along a step, each function must change as its
// derivatives at both ends promise.
//
//     PromisedChanges changes({n, x}, m);
//     const DifferentiatedFunctions here{m, n, f, jacobian}, there{m, n, f_there, jacobian_there};
//     changes.measure(here);
//     changes.follow_both(here, there, [&](const double point[]) { ... return goes_on; });
//
// Variables move by parts of their own size, and errors are judged beside the terms that make up the promise. The step
// comes in up to four lengths, and each function has to agree with one of them:
//   1. the shortest leaves curvature no room: the change lies between the two promises. It tells nothing where these
//      are within the errors of the values, as with derivatives that vanish at x;
//   2. a thousandth and a hundredth are for such functions, and for values with larger errors than expected: the change
//      is the mean of both promises. Where errors of the values show, as the discrepancy falls with longer steps, more
//      of it is allowed;
//   3. the tiniest is for variables that count from far away, as seconds since 1970, of which a small part is a long
//      time. It tells only what errors of the values leave without doubt.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "optim/smooth/sizes.hpp"
#include "xel/frame.h"

namespace xel::optim {

// Two orthogonal directions, the same at each call: b without a zero element, a zero for n = 1.
void test_directions(Integer n, double a[], double b[]);

// Functions at a point. Others may stand in for these if they have count, values and each_derivative.
struct DifferentiatedFunctions {
    Integer count, n;
    const double* values;
    MatrixView<const double> jacobian;

    // use(i, j, derivative of function i by variable j)
    template <class Use>
    void each_derivative(Use use) const
    {
        for (std::ptrdiff_t i = 0; i < count; ++i)
            for (std::ptrdiff_t j = 0; j < n; ++j) use(i, j, jacobian(i, j));
    }
};

// What derivatives say of a step.
struct Promise {
    double change = 0.0;
    double terms = 0.0;  // the sum of their absolute values

    void add(double term)
    {
        change += term;
        terms += std::fabs(term);
    }
};

struct StepLength {
    double part;  // of the variables' sizes
    bool is_shortest = false, is_longest = false, is_tiniest = false;
};

// How well one function has kept its promises along a direction.
struct KeptPromise {
    bool agrees = false;
    bool has_told = false;  // a step has told anything
    // By how much the change has missed the promise of the first step, and the length of that.
    double first_missed = 0.0, first_part = 0.0;

    // here, there: what the derivatives at either end promise. noise: what may be wrong with the change.
    void judge(double change, const Promise& here, const Promise& there, double noise, double margin,
               const StepLength& length);

private:
    // Whether errors of the values explain by how much a longer step has missed the promise.
    bool is_noise(double missed, double terms, const StepLength& length) const;
};

// Where derivatives are tested, and how strictly.
struct TestedPoint {
    Integer n;
    const double* x;
    const double *bl = nullptr, *bu = nullptr;  // NULL: there are none
    double f_prec = 5.0 * precision;            // the relative error of the functions
    // Derivatives may be wrong by that part of all terms. A smaller one refuses functions with errors of 1e-10.
    double margin = 1e-4;
};

class PromisedChanges {
public:
    enum class Outcome { agree, disagree, stopped };
    // What a check reports that ends so.
    static Integer code_of(Outcome outcome)
    {
        return outcome == Outcome::agree ? XE_NOERROR : outcome == Outcome::stopped ? XE_USER_STOP : XE_DERIV_ERRORS;
    }

    // Has room for so many functions at most.
    PromisedChanges(const TestedPoint& at, Integer functions);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // Finds the size of each variable. Where it may be zero, the functions tell, and the least of their answers counts.
    template <class Functions>
    void measure(const Functions& here)
    {
        const double largest = largest_size(at_.n, at_.x);
        for (std::ptrdiff_t j = 0; j < at_.n; ++j) {
            step_[j] = may_be_zero(at_.x[j], largest) ? 0.0 : at_.x[j];
            sizes_[j] = step_[j] != 0.0 ? std::fabs(step_[j]) : 1.0;
        }
        promise(here, here_);
        bool tells = false;
        here.each_derivative([&](std::ptrdiff_t i, std::ptrdiff_t j, double derivative) {
            tells = tells || here.values[i] != 0.0 || derivative != 0.0;
            if (step_[j] != 0.0) return;
            // What shows beside the others is a size: it is only small by its unit, as a capacity in F.
            const double f = here.values[i], others = here_[i].terms, own = std::fabs(at_.x[j] * derivative);
            const bool shows = others > 0.0 && own > zero_by_chance * (others + std::fabs(f));
            sizes_[j] = std::min(sizes_[j], shows ? std::fabs(at_.x[j]) : own_size(0.0, f, derivative));
        });
        // Where all is 0, as a sum of squares and its slopes at a perfect fit, any number may be a size.
        for (std::ptrdiff_t j = 0; j < at_.n && !tells; ++j)
            if (at_.x[j] != 0.0) sizes_[j] = std::fabs(at_.x[j]);
    }
    // From now on, variables stay where they are unless v moves them.
    void keep_to(const double v[])
    {
        for (std::ptrdiff_t j = 0; j < at_.n; ++j)
            if (v[j] == 0.0) sizes_[j] = 0.0;
    }

    // Whether the values at x + h v confirm all derivatives, where v takes no notice of units. They don't where a wrong
    // sign could hide behind terms that cancel each other, errors of the values, or an element that matters less: one
    // by which the function would change less if all variables went as far as the weights say, relative to their sizes.
    template <class Functions>
    bool confirm(const Functions& here, const double values[], const double v[], double h, const double weights[])
    {
        std::transform(v, v + at_.n, step_, [h](double element) { return h * element; });
        promise(here, here_);
        for (std::ptrdiff_t i = 0; i < here.count; ++i) {
            const double promised = here_[i].change, change = values[i] - here.values[i];
            const double errors = noise(here.values[i], values[i]), allowed = errors + sure() * std::fabs(promised);
            if (!(std::fabs(promised) > errors && std::fabs(change - promised) <= allowed)) return false;
        }
        return shows_what_matters(here, weights);
    }

    // Along v, relative to the sizes of the variables. evaluate(point) finds what stands there, and returns false
    // to stop. Functions that aren't wanted aren't judged.
    template <class Here, class There, class Evaluate, class IsWanted>
    Outcome follow(const double v[], const Here& here, const There& there, Evaluate evaluate, IsWanted is_wanted)
    {
        for (std::ptrdiff_t i = 0; i < here.count; ++i) kept_[i] = {.agrees = !is_wanted(i)};
        const StepLength lengths[] = {{.part = std::pow(at_.f_prec, 0.4), .is_shortest = true},
                                      {.part = 1e-3},
                                      {.part = 1e-2, .is_longest = true},
                                      {.part = 1e-12, .is_tiniest = true}};
        for (const StepLength& length : lengths) {
            if (!take_step(v, length)) return Outcome::agree;
            if (!evaluate(point_)) return Outcome::stopped;
            promise(here, here_);
            promise(there, there_);
            bool all = true;
            for (std::ptrdiff_t i = 0; i < here.count; ++i) {
                const double f = here.values[i], f_there = there.values[i];
                if (!kept_[i].agrees)
                    kept_[i].judge(f_there - f, here_[i], there_[i], noise(f, f_there), at_.margin, length);
                all = all && kept_[i].agrees;
            }
            if (all) return Outcome::agree;
        }
        return Outcome::disagree;
    }
    // Whether function i agrees with its promise; call follow() first.
    bool agrees(std::ptrdiff_t i) const { return kept_[i].agrees; }

    // Follows the functions along both test directions.
    template <class Here, class There, class Evaluate>
    Outcome follow_both(const Here& here, const There& there, Evaluate evaluate)
    {
        test_directions(at_.n, first_, second_);
        const auto all = [](std::ptrdiff_t) { return true; };
        const Outcome outcome = follow(first_, here, there, evaluate, all);
        return outcome == Outcome::agree ? follow(second_, here, there, evaluate, all) : outcome;
    }

private:
    static bool may_be_zero(double x, double largest);
    double within_bounds(std::ptrdiff_t j, double step) const;
    bool take_step(const double v[], const StepLength& length);
    // What errors of two values may do to their difference.
    double noise(double a, double b) const { return 2.0 * at_.f_prec * std::max(std::fabs(a), std::fabs(b)); }

    template <class Functions>
    void promise(const Functions& functions, Promise promises[]) const
    {
        std::fill_n(promises, functions.count, Promise{});
        functions.each_derivative([&](std::ptrdiff_t i, std::ptrdiff_t j, double derivative) {
            if (step_[j] != 0.0) promises[i].add(step_[j] * derivative);
        });
    }

    template <class Functions>
    bool shows_what_matters(const Functions& here, const double weights[])
    {
        const auto by_size = [&](std::ptrdiff_t j, double derivative) { return weights[j] * sizes_[j] * derivative; };
        std::fill_n(there_, here.count, Promise{});
        here.each_derivative(
            [&](std::ptrdiff_t i, std::ptrdiff_t j, double derivative) { there_[i].add(by_size(j, derivative)); });
        bool shows = true;
        here.each_derivative([&](std::ptrdiff_t i, std::ptrdiff_t j, double derivative) {
            const bool matters = std::fabs(by_size(j, derivative)) > main_part * there_[i].terms;
            if (matters && std::fabs(step_[j] * derivative) < sure() * here_[i].terms) shows = false;
        });
        return shows;
    }

    static constexpr double main_part = 0.03;                   // of a function's change
    double sure() const { return std::min(0.01, at_.margin); }  // one value confirms no derivative that is further off

    const TestedPoint at_;
    double *sizes_ = nullptr, *point_ = nullptr, *step_ = nullptr, *first_ = nullptr, *second_ = nullptr;
    Promise *here_ = nullptr, *there_ = nullptr;
    KeptPromise* kept_ = nullptr;
    const WorkArrays memory_;
};

}  // namespace xel::optim
