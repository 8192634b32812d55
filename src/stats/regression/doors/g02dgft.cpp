// g02dgf_f: a linear model with column-major matrices fitted to other values of the dependent variable.
#include "frame/ifail.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/linear_model.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

// Refits a factorised model to new values y, with q stored by columns and the outcome told through
// ifail: 1 for a bad argument, 2 for a negative weight, 3 for a refit that fails. The first check
// that fails decides the message, and nothing is fitted then.
void g02dgf_f(const char* weight, Integer n, const double wt[], double* rss, Integer ip, Integer rank, double cov[],
              double q[], Integer ldq, Boolean svd, const double p[], const double y[], double b[], double se[],
              double res[], const double work[], Integer* ifail, Integer)
{
    const xel::IfailReport report("G02DGF", ifail);
    if (ip < 1) return report.error(1, " ** On entry, IP.lt.1 : IP = %16ld", ip);
    if (n < ip) return report.error(1, " ** On entry, N.lt.IP : N = %16ld IP = %16ld", n, ip);
    if (rank <= 0) return report.error(1, " ** On entry, IRANK.le.0: IRANK = %16ld", rank);
    // A rank below ip makes sense with svd alone: for ip = 4, rank = 3 passes with it and ends
    // here without.
    if (!svd && rank != ip)
        return report.error(1,
                            " ** On entry, IRANK.ne.IP and SVD is .FALSE. :\n"
                            "              IRANK = %16ld IP = %16ld",
                            rank, ip);
    if (svd && rank > ip)
        return report.error(1,
                            " ** On entry, IRANK.gt.IP and SVD is .TRUE. :\n"
                            "              IRANK = %16ld IP = %16ld",
                            rank, ip);
    // By columns, ldq is the distance between neighbours in a row, so it has to cover n
    // observations, not ip + 1 columns.
    if (ldq < n) return report.error(1, " ** On entry, LDQ.lt.N : LDQ = %16ld N = %16ld", ldq, n);
    // The negated comparison refuses a NaN as well, which rss <= 0.0 would let through.
    if (!(*rss > 0.0)) return report.error(1, " ** On entry, RSS.le.0.0 : RSS = %13.5e", *rss);
    if (!is_letter(weight, "uw")) return report.error(1, " ** On entry, WEIGHT is not valid : WEIGHT = %1.1s", weight);
    // A null pointer stands for no weights, so wt is not read when weight is 'u'.
    const double* const weights = is_letter(weight, "w") ? wt : nullptr;
    // An index below n points to a negative weight. It counts from 0 and the message from 1, so
    // bad = 0 is shown as WT(1).
    if (const Integer bad = first_negative(n, weights); bad < n)
        return report.error(2, " ** On entry, WT(%16ld).lt.0.0", bad + 1);

    // p and work are only read.
    const LinearModel model =
        stored_model(n, ip, {q, 1, ldq}, const_cast<double*>(p), const_cast<double*>(work), b, se, cov);
    if (refit_linear_model(model, svd, rank, weights, y, res, *rss)) report.success();
    else report.error(3);
}
