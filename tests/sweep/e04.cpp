/*
 * Runs the e04 optimization routines on problems whose functions are defined at the top: bowl as
 * the objective, ball and sparse_ball as constraints, decays and curve as residuals. Solvers tell
 * these functions through comm->flag whether they want derivatives, and arrays for derivatives may
 * be null when they don't. Options start from no_options, which keeps the runs quiet, and go into
 * records with free_arrays as the release. A test at the end runs two least squares solvers again
 * and again, with another allocation failing each time.
 */
#include "xel/e04.h"

#include <algorithm>
#include <cmath>
#include <thread>

#include "support/temporary_file.hpp"
#include "sweep/core/memory.hpp"
#include "sweep/sweep.hpp"

namespace {

Xel_Optim_Options no_options()
{
    Xel_Optim_Options options;
    // Has to come first: the structure holds no values until this call, and the settings below
    // would be overwritten by it.
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    options.output_level = Xel_NoOutput;
    return options;
}
void free_arrays(Xel_Optim_Options& options) { e04xzc(&options, "", nullptr); }

using xel::sweep::answer;

// The sum is convex, and each term is smallest where its exponential is 1, at x[j] = 0.1 * j. For
// n = 2 that is (0, 0.1), with the value 1 + 1 + 2 * 0.9 = 3.8.
void bowl(Integer n, const double x[], double* f, double g[], Xel_Comm* comm)
{
    double sum = 1.0;
    for (Integer j = 0; j < n; ++j) {
        const double t = std::exp(x[j] - 0.1 * j);
        sum += (j + 1) * (t - x[j]);
        // Only flag 2 may touch g, since bowl_value passes null for it.
        if (comm->flag == 2) g[j] = (j + 1) * (t - 1.0);
    }
    *f = answer(sum);
}
// All rows are the same sum of squares, and the rows of the jacobian are n apart.
void ball(Integer n, Integer ncnlin, const Integer[], const double x[], double c[], double jacobian[], Xel_Comm* comm)
{
    for (Integer i = 0; i < ncnlin; ++i) {
        double sum = 0.0;
        for (Integer j = 0; j < n; ++j) {
            sum += x[j] * x[j];
            if (comm->flag == 2) jacobian[i * n + j] = 2.0 * x[j];
        }
        c[i] = answer(sum);
    }
}
// The residuals are linear in x, so the derivatives are the factors t and don't depend on x. Row 0
// has t = 1 throughout and gives the plain sum of x. Rows are td apart here, which may be more
// than n.
void decays(Integer m, Integer n, const double x[], double f[], double jacobian[], Integer td, Xel_Comm* comm)
{
    for (Integer i = 0; i < m; ++i) {
        f[i] = 0.0;
        for (Integer j = 0; j < n; ++j) {
            const double t = std::exp(-0.1 * i * (j + 1));
            f[i] += t * x[j];
            if (comm->flag != 0) jacobian[i * td + j] = t;
        }
        f[i] = answer(f[i]);
    }
}
void bowl_value(Integer n, const double x[], double* f, Xel_Comm* comm)
{
    // Keeps bowl from writing to the null gradient.
    comm->flag = 0;
    bowl(n, x, f, nullptr, comm);
}
// Each term of bowl has a single variable, so everything off the diagonal is zero. The strict
// lower triangle has n * (n - 1) / 2 elements, 3 for n = 3.
void bowl_curvature(Integer n, const double x[], double lower[], double diagonal[], Xel_Comm*)
{
    std::fill_n(lower, n * (n - 1) / 2, 0.0);
    for (Integer j = 0; j < n; ++j) diagonal[j] = answer((j + 1) * std::exp(x[j] - 0.1 * j));
}
// Residuals that don't vanish.
void curve(Integer m, Integer n, const double x[], double f[], double jacobian[], Integer td, Xel_Comm* comm)
{
    for (Integer i = 0; i < m; ++i) {
        // Each residual depends on one variable, and variables are shared in turn. With m = 6 and
        // n = 2, residuals 0, 2 and 4 want exp(x[0]) to be 1, 1.2 and 1.4, which can't all hold.
        const Integer j = i % n;
        // Writes the whole row, zeros included, so nothing is expected of the array on entry.
        if (comm->flag != 0)
            for (Integer k = 0; k < n; ++k) jacobian[i * td + k] = k == j ? std::exp(x[j]) : 0.0;
        f[i] = answer(std::exp(x[j]) - 1.0 - 0.1 * i);
    }
}
void curve_values(Integer m, Integer n, const double x[], double f[], Xel_Comm* comm)
{
    const Integer flag = comm->flag;
    // With 0, curve leaves the null jacobian alone. The solver's own flag is put back afterwards.
    comm->flag = 0;
    curve(m, n, x, f, nullptr, n, comm);
    comm->flag = flag;
}

// Multiplies by a diagonal matrix with 1 to n on it. The matrix argument is ignored, so the call
// below can pass null for it.
void times_hessian(Integer n, Integer, const double[], Integer, const double x[], double hx[], Xel_Comm*)
{
    for (Integer j = 0; j < n; ++j) hx[j] = answer((j + 1) * x[j]);
}

// A single constraint over the first njnln variables. Its row is full, so conjac has one element
// for each of them.
void sparse_ball(Integer, Integer njnln, Integer, const double x[], double conf[], double conjac[], Xel_Comm* comm)
{
    conf[0] = 0.0;
    for (Integer j = 0; j < njnln; ++j) {
        conf[0] += answer(x[j] * x[j]);
        if (comm->flag == 2) conjac[j] = 2.0 * x[j];
    }
}

void times_columns(Integer ncolh, const double x[], double hx[], Xel_Comm*)
{
    for (Integer j = 0; j < ncolh; ++j) hx[j] = answer((j + 1) * x[j]);
}

}  // namespace

SWEEP("e04")
{
    const Integer n = order(), m = n + 3;
    CALL(e04paz, record(Xel_Search_Report{}));
    CALL(e04xxc, record(Xel_Optim_Options{}));
    CALL(e04xyc, "e04mfc", "/dev/null", record(no_options(), free_arrays), FALSE, "stderr");
    CALL(e04xzc, record(no_options(), free_arrays), "all");

    // One bound for each variable, then one for each of the two general constraints.
    const std::vector<double> lower(n + 2, -1.0), upper(n + 2, 1.0);
    CALL(e04ncc, extent(m), n, extent(2), general(2, n), extent(n), lower, upper, nullptr, numbers(m), general(m, n),
         extent(n), out(n), numbers(n), out(), record(no_options(), free_arrays), nullptr);

    const Integer rows = 2;
    CALL(e04mfc, n, extent(rows), general(rows, n), extent(n), lower, upper, numbers(n), numbers(n), out(),
         record(no_options(), free_arrays), nullptr);
    // The Hessian comes as a matrix here and as a function in the next call; the one not used is
    // null.
    CALL(e04nfc, n, extent(rows), general(rows, n), extent(n), lower, upper, numbers(n), definite(n), extent(n),
         nullptr, numbers(n), out(), record(no_options(), free_arrays), nullptr);
    CALL(e04nfc, n, extent(rows), general(rows, n), extent(n), lower, upper, numbers(n), nullptr, 0, times_hessian,
         numbers(n), out(), record(no_options(), free_arrays), nullptr);

    // Two rows, of which the second is the objective, and a Hessian for all columns or none.
    std::vector<Integer> row_of(2 * n), starts(n + 1);
    std::vector<double> least = lower, most = upper;
    // Index n + 1 is the second row, after the n columns and the first row. As the objective it
    // gets a range too wide to bind.
    least[n + 1] = -1e20;
    most[n + 1] = 1e20;
    // Every column has both rows, numbered from 1, so row_of goes 1, 2, 1, 2. For n = 3 starts is
    // 0, 2, 4, 6, the last being the total.
    for (Integer k = 0; k < 2 * n; ++k) row_of[k] = k % 2 + 1;
    for (Integer j = 0; j <= n; ++j) starts[j] = 2 * j;
    for (const bool quadratic : {false, true})
        CALL(e04nkc, n, extent(2), extent(2 * n), 2, extent(quadratic ? n : 0), quadratic ? times_columns : nullptr,
             general(2, n), row_of, starts, least, most, numbers(n + 2), out(), out(), out(),
             record(no_options(), free_arrays), nullptr);

    // The same rows after a nonlinear one, whose derivatives come first.
    std::vector<Integer> place_of(3 * n), columns(n + 1);
    std::vector<double> element(3 * n, 1.0), from(n + 3, -1.0), to(n + 3, 1.0);
    // The nonlinear row comes right after the columns, and keeps the sum of squares between 0 and
    // 0.4. The objective is now the third row, at n + 2.
    from[n] = 0.0;
    to[n] = 0.4;
    from[n + 2] = -1e20;
    to[n + 2] = 1e20;
    for (Integer k = 0; k < 3 * n; ++k) place_of[k] = k % 3 + 1;
    for (Integer j = 0; j <= n; ++j) columns[j] = 3 * j;
    for (const Integer direction : {Xel_Minimize, Xel_FeasiblePoint}) {
        Xel_Optim_Options options = no_options();
        options.print_deriv = Xel_D_NoPrint;
        options.direction = direction;
        CALL(e04ugc, sparse_ball, bowl, extent(n), extent(3), 1, extent(n), extent(n), 3, extent(3 * n), element,
             place_of, columns, from, to, numbers(n + 3), out(), out(), out(), nullptr, record(options, free_arrays));
    }

    // A tiny problem in MPS format: column X has 1 in the objective C and 2 in the row R. The
    // format has fixed columns, so the number of spaces matters. The file has to exist until
    // e04mzc has read it.
    const xel::test::TemporaryFile file(
        "NAME\nROWS\n N  C\n L  R\nCOLUMNS\n    X         C                    1   R                    "
        "2\nRHS\nENDATA\n");
    CALL(e04mzc, file.name(), out(), out(), out(), out(), returned<double>(), returned<Integer>(), returned<Integer>(),
         returned<double>(), returned<double>(), returned<double>(), record(no_options(), free_arrays));
    CALL(e04myc, returned<double>(), returned<Integer>(), returned<Integer>(), returned<double>(), returned<double>(),
         returned<double>());

    // Makes a fresh record for each call, with both kinds of derivatives either promised or left
    // to the solver.
    const auto options = [](bool derivatives) {
        Xel_Optim_Options options = no_options();
        options.print_deriv = Xel_D_NoPrint;
        options.obj_deriv = options.con_deriv = derivatives;
        return record(options, free_arrays);
    };
    std::vector<double> below(n + 3, -1.0), above(n + 3, 1.0);
    // The last bound, after n variables and two linear rows, belongs to ball.
    below[n + 2] = 0.0;
    above[n + 2] = 0.4;
    for (const bool derivatives : {true, false}) {
        CALL(e04ucc, n, extent(2), extent(1), general(2, n), extent(n), below, above, bowl, ball, numbers(n), out(),
             work(n), options(derivatives), nullptr);
        CALL(e04unc, extent(m), n, extent(2), extent(1), general(2, n), extent(n), below, above, numbers(m), decays,
             ball, numbers(n), out(), out(m), work(m * n), extent(n), options(derivatives), nullptr);
    }
    for (const Integer wanted : {Xel_Grad_HessDiag, Xel_HessFull, Xel_Grad_HessFull}) {
        Xel_Optim_Options options = no_options();
        options.print_deriv = Xel_D_NoPrint;
        options.deriv_want = wanted;
        CALL(e04xac, n, numbers(n), bowl, out(), out(n), out(n), out(n), out(n * n), extent(n), out(n),
             record(options, free_arrays), nullptr);
    }

    // Without constraints, or with bounds alone.
    const auto quiet = record(no_options(), free_arrays);
    const std::vector<double> low(n, -1.0), high(n, 1.0);
    // These two go on elsewhere when they get something that is no number.
    CALL(
        e04abc, [](double x, double* f, Xel_Comm*) { *f = std::exp(x) - x; }, 0.0, 0.0, -1.0, 2.0, 40, out(), out(),
        nullptr);
    // The minimum is at 0, inside the range from -1 to 2, with the value 1 and the slope 0.
    CALL(
        e04bbc, [](double x, double* f, double* g, Xel_Comm*) { *f = std::exp(x) - x, *g = std::exp(x) - 1; }, 0.0, 0.0,
        -1.0, 2.0, 40, out(), out(), work(), nullptr);
    CALL(e04ccc, n, bowl_value, numbers(n), out(), quiet, nullptr);
    CALL(e04dgc, extent(n), bowl, numbers(n), out(), work(n), quiet, nullptr);
    CALL(e04jbc, extent(n), bowl, Xel_Bounds, low, high, numbers(n), out(), work(n), quiet, nullptr);
    CALL(e04kbc, extent(n), bowl, Xel_Bounds, low, high, numbers(n), out(), work(n), quiet, nullptr);
    CALL(e04lbc, extent(n), bowl, bowl_curvature, Xel_Bounds, low, high, numbers(n), out(), work(n), quiet, nullptr);
    CALL(e04hbc, n, bowl, numbers(n), out(n), out(n), out(), out(n), nullptr);
    CALL(e04hcc, n, bowl, numbers(n), out(), out(n), nullptr);
    CALL(e04hdc, n, bowl, bowl_curvature, numbers(n), out(n), out(n * (n - 1) / 2), out(n), nullptr);

    // curve_values gives residuals alone; the two calls after it use curve for the derivatives as
    // well.
    CALL(e04fcc, extent(m), n, curve_values, numbers(n), out(), out(m), out(m * n), extent(n), quiet, nullptr);
    CALL(e04gbc, extent(m), n, curve, numbers(n), out(), out(m), out(m * n), extent(n), quiet, nullptr);
    CALL(e04yac, extent(m), n, curve, numbers(n), out(m), out(m * n), extent(n), nullptr);
    std::vector<double> singular_values(n, 2.0), directions(n * n);
    Xel_Optim_Options fitted = no_options();
    // s and v point into local vectors, so free_arrays must not get these options. The record
    // takes restore instead.
    fitted.s = singular_values.data();
    fitted.v = directions.data();
    fitted.tdv = n;
    const auto restore = [n](Xel_Optim_Options& options) {
        // Makes v the identity again: for n = 2, k = 0 and k = 3 get 1.
        for (Integer k = 0; k < n * n; ++k) options.v[k] = k % (n + 1) == 0 ? 1.0 : 0.0;
    };
    restore(fitted);
    CALL(e04ycc, 0, m, extent(n), 0.5, out(n), record(fitted, restore));
}

// It takes some in the middle of the run, for singular values. What it can do without is no failure.
TEST(Memory, IsWhatASumOfSquaresMisses)
{
    const auto fit = [](bool with_derivatives, xel::sweep::Memory& memory) {
        XelError fail = XEL_ERROR_INIT;
        std::thread([&] {
            Xel_Optim_Options options = no_options();
            // Six residuals in two variables, so the jacobian has 12 elements.
            double x[] = {0.1, 0.2}, sum, f[6], jacobian[12];
            memory.begin();
            if (with_derivatives) e04gbc(6, 2, curve, x, &sum, f, jacobian, 2, &options, nullptr, &fail);
            else e04fcc(6, 2, curve_values, x, &sum, f, jacobian, 2, &options, nullptr, &fail);
            // Runs after a failed fit too. The thread is joined before fail is read, so the
            // references it holds stay valid.
            free_arrays(options);
        }).join();
        return fail.code;
    };
    for (const bool with_derivatives : {false, true}) {
        // The first fit has no failure and counts the allocations. If there are 5, the loop then
        // fails those with k = 0 to 4, which the message reports as 1 to 5.
        xel::sweep::Memory enough;
        EXPECT_EQ(fit(with_derivatives, enough), XE_NOERROR);
        for (long k = 0; k < enough.allocations; ++k) {
            xel::sweep::Memory memory{.failing = k};
            const Integer code = fit(with_derivatives, memory);
            EXPECT_TRUE(code == XE_ALLOC_FAIL || code == XE_NOERROR) << code << " at allocation " << k + 1;
        }
    }
}
