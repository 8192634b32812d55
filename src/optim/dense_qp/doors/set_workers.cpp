// e04nbt to e04nbw, e04ncg, e04mfh, e04mfn: the factors of a working set, violated constraints, and traces of vectors.
#include <algorithm>

#include "frame/letters.hpp"
#include "frame/report.hpp"
#include "optim/dense_qp/frame_change.hpp"
#include "optim/dense_qp/trace.hpp"
#include "optim/dense_qp/violations.hpp"
#include "xel/internal/e04.h"

using namespace xel::optim;

void e04nbt(Integer mode, Integer ldt, Integer n, const double t[], double x[])
{
    const xel::MatrixView<const double> rows{t, ldt};
    solve_reverse_triangle(mode == 1 ? NoTranspose : Transpose, rows.upside_down(n), n, x);
}

void e04nbw(Integer mode, Integer n, Integer nz, Integer nfree, Integer ldq, Boolean unitq, const Integer kx[],
            double v[], const double q[], double w[])
{
    const bool free_only = mode == 7 || mode == 8;
    const Frame frame{free_only ? nfree : n, nfree, nz, kx, unitq ? nullptr : q, ldq, true, w};
    const Columns columns = mode == 1 || mode == 4              ? Columns::z
                          : mode == 2 || mode == 5 || mode == 7 ? Columns::y
                                                                : Columns::all;
    if (mode <= 3) frame.leave(columns, v);
    else frame.enter(columns, v);
}

void e04nbu(Integer n, Integer nu, Integer nrank, Integer ldr, Integer i, Integer j, double r[], double u[], double c[],
            double s[])
{
    HessianFactor{{r, ldr}, nrank, n, {}, c, s, {u, 1, n}, nu}.exchange_columns(i - 1, j - 1);
}

void e04nbv(Integer n, Integer nu, Integer nrank, Integer ldr, Integer lenv, Integer lenw, double r[], double u[],
            double v[], const double w[], double c[], double s[])
{
    // Rows where v is 0 stay as they are.
    const Integer rows = std::min(nrank, lenv);
    if (rows <= 0) return;
    std::fill(std::copy_n(w, lenw, c), c + n, 0.0);
    HessianFactor{{r, ldr}, rows, n, {}, nullptr, s, {u, 1, n}, nu}.add_product(v, c);
}

void e04ncg(const char* mode, Boolean unitq, Integer nfree, Integer n, Integer nrank, Integer ldq, Integer ldr,
            const Integer kx[], double r[], const double zy[], double wrk[], double[], XelError* err)
{
    const xel::Report report("e04ncg", err);
    const Frame frame{n, nfree, 0, kx, unitq ? nullptr : zy, ldq, true, wrk};
    HessianFactor factor{{r, ldr}, nrank, n};
    if (leave_frame(frame, factor, xel::is_letter(mode, 'H') ? FactorOrder::natural : FactorOrder::kx))
        report.success();
    else report.out_of_memory();
}

void e04mfh(Integer n, Integer nclin, Integer tda, Integer state[], double inf_bound, Integer* ninf, double* sinf,
            const double bl[], const double bu[], const double a[], const double featol[], double gradient[],
            const double x[], const double wtinf[])
{
    const LinearConstraints constraints{n, nclin, {a, tda}, bl, bu, inf_bound, featol, nullptr};
    const Violations found = find_violations(constraints, wtinf, x, nullptr, state, gradient);
    *ninf = found.count;
    *sinf = found.sum;
}

void e04mfn(const char* routine, const char* name, const double v[], Integer n)
{
    constexpr int level = 1;
    Trace{true, {level}}.vector(level, routine, name, n, v);
}
