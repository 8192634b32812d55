// One problem for every solver of the folder: each gets of its function what it asks for.
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>
#include <vector>

#include "support/dual.hpp"
#include "support/error_record.hpp"
#include "xel/e04.h"

namespace xel::test {

// x, each by itself.
inline std::vector<Dual> variables(const double x[], std::size_t n)
{
    // Each Dual starts as a plain number.
    std::vector<Dual> all(x, x + n);
    // The derivative of x_j by itself is 1, so whatever is calculated from these carries its
    // gradient in slope.
    for (std::size_t j = 0; j < n; ++j) all[j].slope[j] = 1;
    return all;
}

// The tests fill this by position, as in {{-1.2, 1}, valley, nullptr, {}, {}, call}, so the order
// of the fields matters. Solvers get its address in comm->user_data, and the functions in callers
// find it there.
struct SmoothProblem {
    std::vector<double> start;
    std::function<std::vector<Dual>(const double x[])> residuals;  // F is the sum of their squares,
    std::function<Dual(const double x[])> function = nullptr;      // or this
    std::vector<double> lower = {}, upper = {};                    // none: no bounds
    // With 0 no call asks for an end, since calls is already 1 at the first comparison.
    int stop_at = 0;                                               // this call asks for an end
    // This is mutable because the solvers run on a const problem. It goes on counting over several
    // runs unless a test resets it.
    mutable int calls = 0;

    Dual at(const double x[]) const
    {
        // The function takes precedence, and residuals may then be empty.
        if (function) return function(x);
        Dual sum;
        for (const Dual& r : residuals(x)) sum = sum + r * r;
        return sum;
    }
    // It goes straight to at(), so looking at a result doesn't add to calls.
    double steepness(const double x[]) const  // the largest element of the gradient
    {
        double largest = 0;
        for (const double g : at(x).slope) largest = std::fmax(largest, std::fabs(g));
        return largest;
    }
    // Each counted call passes through here. It may overwrite comm->flag, so a caller's function
    // has to read what is wanted before it calls this. The call that asks for an end still returns
    // its values.
    static const SmoothProblem& of(Xel_Comm* comm)
    {
        const auto& problem = *static_cast<const SmoothProblem*>(comm->user_data);
        if (++problem.calls == problem.stop_at) comm->flag = -7;
        return problem;
    }
};

namespace callers {

inline void residuals(Integer m, Integer n, const double x[], double f[], double fjac[], Integer tdfjac, Xel_Comm* comm)
{
    // A flag of 0 asks for values alone, 1 for the Jacobian alone, anything else for both. It is
    // kept because of() may set it to -7.
    const Integer wanted = comm->flag;
    const std::vector<Dual> r = SmoothProblem::of(comm).residuals(x);
    for (Integer i = 0; i < m; ++i) {
        if (wanted != 1) f[i] = r[i].value;
        for (Integer j = 0; j < n && wanted != 0; ++j) fjac[i * tdfjac + j] = r[i].slope[j];
    }
}
inline void residual_values(Integer m, Integer, const double x[], double f[], Xel_Comm* comm)
{
    // Returning before of() leaves such a request uncounted.
    if (comm->flag == 1) return;  // no values are wanted
    const std::vector<Dual> r = SmoothProblem::of(comm).residuals(x);
    for (Integer i = 0; i < m; ++i) f[i] = r[i].value;
}
inline void objective(Integer n, const double x[], double* f, double g[], Xel_Comm* comm)
{
    const bool with_gradient = comm->flag == 2;
    const Dual result = SmoothProblem::of(comm).at(x);
    *f = result.value;
    if (with_gradient) std::copy_n(result.slope.begin(), n, g);
}
inline void value(Integer, const double x[], double* f, Xel_Comm* comm) { *f = SmoothProblem::of(comm).at(x).value; }

// By differences of the gradient.
inline void second_derivatives(Integer n, const double x[], double hesl[], double hesd[], Xel_Comm* comm)
{
    // This bypasses of(): evaluations for the Hessian neither count as calls nor can they trigger
    // stop_at.
    const auto& problem = *static_cast<const SmoothProblem*>(comm->user_data);
    std::vector<double> at(x, x + n);
    // hesl holds the triangle below the diagonal by rows, and the loop adds to it, so it has to
    // begin at zero.
    std::fill_n(hesl, n * (n - 1) / 2, 0.0);
    for (Integer j = 0; j < n; ++j) {
        // The step is relative to x[j]; at zero it is 1e-8.
        const double step = 1e-5 * (x[j] != 0 ? std::fabs(x[j]) : 1e-3);
        at[j] = x[j] + step;
        const Dual ahead = problem.at(at.data());
        at[j] = x[j] - step;
        const Dual behind = problem.at(at.data());
        at[j] = x[j];
        for (Integer i = 0; i < n; ++i) {
            const double h = (ahead.slope[i] - behind.slope[i]) / (2 * step);
            if (i == j) hesd[i] = h;
            else hesl[std::max(i, j) * (std::max(i, j) - 1) / 2 + std::min(i, j)] += h / 2;
        }
    }
}

}  // namespace callers

struct Minimum {
    std::vector<double> x;
    double f = NAN;
    Integer nf = 0;
    ErrorRecord fail;
    Integer iter = 0;
    std::vector<double> g = {};  // for squares from the residuals and their Jacobian
};

inline const std::vector<std::string> squares_solvers{"e04fcc", "e04gbc"};
inline const std::vector<std::string> bounds_solvers{"e04jbc", "e04kbc", "e04lbc"};
inline const std::vector<std::string> all_solvers{"e04fcc", "e04gbc", "e04jbc", "e04kbc", "e04lbc", "e04dgc", "e04ccc"};

// adapt(options) may set some before the call.
inline Minimum minimise(
    const std::string& solver, const SmoothProblem& problem,
    const std::function<void(Xel_Optim_Options&)>& adapt = [](Xel_Optim_Options&) {})
{
    // The solver works on a copy of the start, so one problem can serve several solvers.
    Minimum found{problem.start, NAN, 0, {}};
    // This call only finds out how many residuals there are. It doesn't pass through of() and
    // isn't counted.
    const Integer n = found.x.size(), m = problem.residuals ? problem.residuals(found.x.data()).size() : 0;
    std::vector<double> f(m), fjac(m * n), g(n), lower = problem.lower, upper = problem.upper;
    const Xel_BoundKind bound = lower.empty() ? Xel_NoBounds : Xel_Bounds;
    // lower alone decides whether there are bounds, so a problem has to fill both lists or
    // neither.
    double *const bl = lower.empty() ? nullptr : lower.data(), *const bu = lower.empty() ? nullptr : upper.data();
    Xel_Comm comm{};
    comm.user_data = const_cast<SmoothProblem*>(&problem);
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = options.print_gcheck = options.deriv_check = FALSE;
    options.print_level = Xel_NoPrint;
    options.verify_grad = Xel_NoCheck;
    // This comes after the defaults above, so that a test can turn printing and checks on again.
    adapt(options);
    double* const x = found.x.data();
    XelError* const fail = &found.fail;
    using namespace callers;
    // The name selects one of these calls. A name that matches none leaves found.f at NAN.
    if (solver == "e04fcc") e04fcc(m, n, residual_values, x, &found.f, f.data(), fjac.data(), n, &options, &comm, fail);
    if (solver == "e04gbc") e04gbc(m, n, residuals, x, &found.f, f.data(), fjac.data(), n, &options, &comm, fail);
    if (solver == "e04ccc") e04ccc(n, value, x, &found.f, &options, &comm, fail);
    if (solver == "e04dgc") e04dgc(n, objective, x, &found.f, g.data(), &options, &comm, fail);
    if (solver == "e04jbc") e04jbc(n, objective, bound, bl, bu, x, &found.f, g.data(), &options, &comm, fail);
    if (solver == "e04kbc") e04kbc(n, objective, bound, bl, bu, x, &found.f, g.data(), &options, &comm, fail);
    if (solver == "e04lbc")
        e04lbc(n, objective, second_derivatives, bound, bl, bu, x, &found.f, g.data(), &options, &comm, fail);
    found.nf = options.nf;
    found.iter = options.iter;
    found.g = g;
    // For squares the gradient is 2 J'f. With n = 2, i = 5 is residual 2 and variable 1. For the
    // other solvers f and fjac are still zeros, so that their own g stays as it is.
    for (Integer i = 0; i < m * n; ++i) found.g[i % n] += 2 * f[i / n] * fjac[i];
    // The counts have been copied out before the memory of the options is released.
    e04xzc(&options, "all", nullptr);
    return found;
}

// For runs that go on from each other: what the callers' functions receive, and options without printout.
struct SilentRuns {
    explicit SilentRuns(SmoothProblem& problem)
    {
        // The problem is only pointed to, so it has to outlive this object.
        comm.user_data = &problem;
        e04xxc(&options);
        options.list = FALSE;
        options.print_level = Xel_NoPrint;
    }
    // The release waits until here because a later run may take up what an earlier one left in
    // options.
    ~SilentRuns() { e04xzc(&options, "all", nullptr); }
    // A copy would hold the same pointers and release them a second time.
    SilentRuns(const SilentRuns&) = delete;
    SilentRuns& operator=(const SilentRuns&) = delete;

    // Tests unpack these two by position with auto& [comm, options], so their order matters.
    Xel_Comm comm{};
    Xel_Optim_Options options;
};

}  // namespace xel::test
