// g02dnc, g02gnc: the estimate of a linear function of the parameters; g02dnz: their worker.
#include "frame/report.hpp"
#include "stats/regression/estimable_functions.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

namespace {

// Finds whether a linear function f of the parameters can be estimated and, with it, the estimate,
// its standard error and t. Each entry passes its vectors to estimate_function: g02dnc from p,
// g02gnc from column 6 of v, g02dnz with the base and stride it is given. The first two check the
// rank through rank_possible and report; g02dnz leaves both to its caller.
bool rank_possible(const xel::Report& report, Integer ip, Integer rank)
{
    if (!report.at_least("ip", ip, 1) || !report.at_least("rank", rank, 1)) return false;
    // The error is reported here, so a caller that gets false has nothing to do but return.
    if (rank > ip) report.error<XE_2_INT_ARG_GT>("ip", ip, "rank", rank, "rank", "ip");
    return rank <= ip;
}

}  // namespace

void g02dnc(Integer ip, Integer rank, const double b[], const double cov[], const double p[], const double f[],
            Boolean* est, double* stat, double* sestat, double* t, double tol, XelError* fail)
{
    const xel::Report report("g02dnc", fail);
    if (!rank_possible(report, ip, rank)) return;
    // There is no return here: a model of full rank is reported, and the function is still
    // estimated.
    if (rank == ip) report.error<XE_RANK_EQ_IP>();
    report.conclude(estimate_function(ip, rank, b, cov, stored_vectors(ip, p, 0), f, tol, {est, stat, sestat, t}));
}

void g02gnc(Integer ip, Integer rank, const double b[], const double cov[], const double v[], Integer tdv,
            const double f[], Boolean* est, double* stat, double* sestat, double* t, double tol, XelError* fail)
{
    const xel::Report report("g02gnc", fail);
    if (!rank_possible(report, ip, rank)) return;
    // Six columns come before the vectors, so ip = 4 needs a tdv of at least 10.
    if (tdv < std::int64_t{ip} + 6) return report.error<XE_2_INT_ARG_LT>("tdv", tdv, "ip", ip, "tdv", "ip+6");
    if (rank == ip) report.error<XE_RANK_EQ_IP>();
    report.conclude(
        estimate_function(ip, rank, b, cov, stored_vectors(ip, v + 6, tdv), f, tol, {est, stat, sestat, t}));
}

void g02dnz(Integer ip, Integer rank, const double b[], const double cov[], const double base[], Integer stride,
            const double f[], Boolean* est, double* stat, double* sestat, double* t, double tol, Integer* code)
{
    *code = estimate_function(ip, rank, b, cov, stored_vectors(ip, base, stride), f, tol, {est, stat, sestat, t});
}
