// g02dec: adds a variable to a linear model.
#include <algorithm>
#include <cmath>

#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/reflections.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/rank_of_design.hpp"
#include "xel/g02.h"

namespace {

// Whether the model leaves no more than rounding errors of a variable of this length. They grow with the number of
// observations, but a variable far from 0 may vary by little more than 1e-12 of its size.
bool is_explained(Integer n, double length, double left)
{
    constexpr double least_variation = 1e-12;
    return left <= std::min(xel::stats::default_rank_tolerance(n), least_variation) * length;
}

}  // namespace

void g02dec(Integer n, Integer ip, double q[], Integer tdq, double p[], const double wt[], const double x[],
            double* rss, double tol, XelError* fail)
{
    const xel::Report report("g02dec", fail);
    if (!report.at_least("n", n, 1) || !report.at_least("ip", ip, 0)) return;
    if (ip >= n) return report.error<XE_2_INT_ARG_GE>("ip", ip, "n", n, "ip", "n");
    if (!report.spans("tdq", tdq, "ip+2", std::int64_t{ip} + 2) || !report.above("tol", tol, 0.0, "0.0") ||
        !xel::stats::weights_usable(report, n, wt) || !xel::stats::data_usable(report, "x", n, x, wt))
        return;

    const xel::MatrixView<double> model{q, tdq}, added = model.from(0, ip + 1);
    const auto weighted = [wt](Integer i, double value) {
        if (wt == nullptr) return value;
        return wt[i] == 0.0 ? 0.0 : std::sqrt(wt[i]) * value;
    };
    for (Integer i = 0; i < n; ++i) added(i, 0) = weighted(i, x[i]);
    const double length = xel::norm(n, column(added, 0, 0));
    if (ip > 0 && !xel::multiply_by_reflections<double>(Transpose, {n, ip, model.from(0, 1), p}, 1, added))
        return report.out_of_memory();

    const Integer rest = n - ip - 1;
    const auto beneath = column(added, ip + 1, 0), dependent = column(model, ip + 1, 0);
    const bool explained = is_explained(n, length, xel::norm(n - ip, column(added, ip, 0)));
    const double zeta = explained ? 0.0 : xel::make_reflection(rest, added(ip, 0), beneath, tol);
    p[ip] = zeta >= 1.0 ? zeta : 0.0;
    // What is left may stand in its place already, as that of a variable which is 0 but for one observation.
    const bool in_place = zeta == 0.0 && !explained && rest > 0 && std::fabs(added(ip, 0)) > tol;
    if (!(zeta >= 1.0) && !in_place) return report.error<XE_NVAR_NOT_IND>();
    // With the first variable the dependent one gets its weights, too; not earlier, as another may have to be tried.
    for (Integer i = 0; i < n && ip == 0; ++i) model(i, 0) = weighted(i, model(i, 0));
    xel::reflect(rest, zeta, beneath, model(ip, 0), dependent);
    *rss = xel::dot(rest, dependent, dependent);
    report.success();
}
