/*
 * Makes one step of a Kalman filter on square roots, in covariance or in information form. Both
 * check their arguments, lay out the known matrices in one zeroed array, let StepArray reduce it
 * and read the new square root from its blocks. The information form hands over the transposed
 * array, so the same reduction serves both. The inputs that are overwritten go into the array
 * first.
 */
#include "stats/timeseries/kalman_filters.hpp"

#include <algorithm>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "stats/timeseries/square_root_step.hpp"

namespace xel::stats {
namespace {

bool accepts_sizes(const Report& report, Integer n, Integer m, Integer p)
{
    return report.at_least("n", n, 1) && report.at_least("m", m, 1) && report.at_least("p", p, 1);
}

// The larger one; a NaN doesn't count.
double tolerance_for(double order, double tol)
{
    const double least = precision * order * order;
    // Written so that a NaN in tol fails the comparison and gives least.
    return least < tol ? tol : least;
}

}  // namespace

bool CovarianceStep::accepts(const Report& report) const
{
    if (!accepts_sizes(report, n, m, p) || !report.spans("tds", tds, "n", n) || !report.spans("tda", tda, "n", n) ||
        !report.spans("tdb", tdb, "m", m) || !report.spans("tdc", tdc, "n", n) || !report.spans("tdr", tdr, "p", p) ||
        (q != nullptr && !report.spans("tdq", tdq, "m", m)) || (k != nullptr && !report.spans("tdk", tdk, "p", p)))
        return false;
    // The gain is found from H, so asking for k makes h necessary; without k, h is neither checked
    // nor written.
    if (k == nullptr) return true;
    if (h == nullptr) return report.refuse<XE_NULL_ARRAY>("h");
    return report.spans("tdh", tdh, "p", p);
}

void CovarianceStep::run(const Report& report, bool in_observer_form) const
{
    if (!accepts(report)) return;
    const std::ptrdiff_t columns = std::ptrdiff_t{n} + m + p, rows = std::ptrdiff_t{n} + p;
    double *array_start, *column;
    const WorkArrays memory(array(array_start, rows, columns), array(column, p));
    if (!memory) return report.out_of_memory();
    std::fill_n(array_start, rows * columns, 0.0);

    //     R 0 CS       H 0 0
    //     0 B AS  to   G S 0  in lower observer form; else B stands behind the others.
    const MatrixView<double> w{array_start, columns};
    // With n = 3, m = 2 and p = 1 the array is 4 by 6. In observer form B takes columns 1 and 2
    // and AS columns 3 to 5; otherwise AS takes 1 to 3 and B 4 and 5.
    const std::ptrdiff_t noise = in_observer_form ? p : std::ptrdiff_t{p} + n;
    const std::ptrdiff_t states = in_observer_form ? std::ptrdiff_t{p} + m : p;
    const std::ptrdiff_t above_c = in_observer_form ? 0 : BandMatrix::all,
                         above_a = in_observer_form ? p : BandMatrix::all;
    const BandMatrix inputs{b, tdb, n, m}, root = lower(s, tds, n);
    put(lower(r, tdr, p), w);
    // Without q, B goes in as it is, so it must already contain the factor of the noise.
    if (q == nullptr) put(inputs, w.from(p, noise));
    else add_product(inputs, lower(q, tdq, m), w.from(p, noise));
    add_product({c, tdc, p, n, BandMatrix::all, above_c}, root, w.from(0, states));
    add_product({a, tda, n, n, BandMatrix::all, above_a}, root, w.from(p, states));

    const double tolerance = tolerance_for(p, k != nullptr ? tol : 0.0);
    StepArray{w, p, n, m, static_cast<Integer>(rows), in_observer_form}.reduce(tolerance);
    // s may change only now, because both products above read it through root. It is already the
    // new one if H turns out singular below, while h and k are then left alone.
    put(lower(&w(p, p), columns, n), {s, tds});
    if (k == nullptr) return report.success();

    // The negated comparison also refuses a NaN.
    if (!(triangle_condition(p, w, column) >= tolerance)) return report.error<XE_MAT_SINGULAR>("sqrt(H)");
    put(lower(&w(0, 0), columns, p), {h, tdh});
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        double* const gain = k + i * tdk;
        std::copy_n(&w(p + i, 0), p, gain);
        // Solves gain H = G for one row. H' is upper triangular, and reversing both directions
        // makes it lower. For H with rows (2, 0) and (1, 4) and the row (4, 8) of G, the last
        // element is 8 / 4 = 2 and the first (4 - 1 * 2) / 2 = 1.
        solve_lower(p, w.transposed().reversed(p), Strided<double>(gain).reversed(p));
    }
    report.success();
}

bool InformationStep::accepts(const Report& report) const
{
    return accepts_sizes(report, n, m, p) && report.spans("tdt", tdt, "n", n) && report.spans("tda", tda, "n", n) &&
           report.spans(tdb_name, tdb, "m", m) && report.spans("tdc", tdc, "n", n) &&
           report.spans("tdq", tdq, "m", m) && (r_inv == nullptr || report.spans("tdr", tdr, "p", p));
}

void InformationStep::run(const Report& report, bool in_controller_form) const
{
    if (!accepts(report)) return;
    // The one extra column, the last, holds the right-hand sides, so they are turned along with
    // the matrices.
    const std::ptrdiff_t rows = std::ptrdiff_t{n} + m + p, columns = std::ptrdiff_t{n} + m + 1, last = columns - 1;
    double *array_start, *column;
    const WorkArrays memory(array(array_start, rows, columns), array(column, n));
    if (!memory) return report.out_of_memory();
    std::fill_n(array_start, rows * columns, 0.0);

    // With F the inverse of A:
    //     Q   0  Qz       * *  *
    //     0   C  y        0 T' x'
    //     TFB TF Tx  to   0 0  *  in upper controller form; else the observations stand last.
    const MatrixView<double> w{array_start, columns};
    const std::ptrdiff_t states = in_controller_form ? std::ptrdiff_t{m} + p : m;
    const std::ptrdiff_t observations = in_controller_form ? m : std::ptrdiff_t{m} + n;
    const std::ptrdiff_t below_a = in_controller_form ? m : BandMatrix::all,
                         below_b = in_controller_form ? 0 : BandMatrix::all;
    const BandMatrix root = upper(t, tdt, n), noise = upper(q_inv, tdq, m), observed{c, tdc, p, n};
    const BandMatrix inputs{b, tdb, n, m, below_b, BandMatrix::all};
    put(noise, w);
    add_product(noise, {z, 1, m, 1}, w.from(0, last));
    add_product(root, {a_inv, tda, n, n, below_a, BandMatrix::all}, w.from(states, m));
    // Unless b already holds FB, the block TF just written is multiplied by B, so TF must be in
    // place before this line.
    if (b_is_product) add_product(root, inputs, w.from(states, 0));
    else add_product({&w(states, m), columns, n, n}, inputs, w.from(states, 0));
    add_product(root, {x, 1, n, 1}, w.from(states, last));
    // Without r_inv, C is taken as already multiplied by it, as r_inv_y always is.
    if (r_inv == nullptr) put(observed, w.from(observations, m));
    else add_product(upper(r_inv, tdr, p), observed, w.from(observations, m));
    put({r_inv_y, 1, p, 1}, w.from(observations, last));

    const double tolerance = tolerance_for(n, tol);
    // Transposed, m plays the part that p has in the covariance form, and p that of m.
    StepArray{w.transposed(), m, n, p, static_cast<Integer>(columns), in_controller_form}.reduce(tolerance);
    put(upper(&w(m, m), columns, n), {t, tdt});
    const MatrixView<const double> backwards = w.from(m, m).reversed(n);
    // On this error t is already overwritten, but x still has its old value.
    if (!(triangle_condition(n, backwards, column) >= tolerance)) return report.error<XE_MAT_SINGULAR>("inverse(S)");
    put({&w(m, last), columns, n, 1}, {x, 1});
    // Solves T' x = x' from the last element up, in the place of x.
    solve_lower(n, backwards, Strided<double>(x).reversed(n));
    report.success();
}

}  // namespace xel::stats
