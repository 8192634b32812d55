// g02dfc: takes a variable out of a linear model.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/regression/model_changes.hpp"
#include "xel/g02.h"

// Removes one variable from a stored factorisation and brings the residual sum of squares up to
// date, both in place. The arguments and the diagonal are checked first; then the unexplained part
// is noted, the variable taken out and the result corrected for ip - 1 variables.
void g02dfc(Integer ip, double q[], Integer tdq, Integer indx, double* rss, XelError* fail)
{
    const xel::Report report("g02dfc", fail);
    if (!report.at_least("ip", ip, 1) || !report.spans("tdq", tdq, "ip+1", std::int64_t{ip} + 1) ||
        !report.at_least("indx", indx, 1))
        return;
    if (indx > ip) return report.error<XE_2_INT_ARG_GT>("indx", indx, "ip", ip, "indx", "ip");
    if (!report.at_least("rss", *rss, 0.0, "0.0")) return;
    const xel::MatrixView<double> model{q, tdq};
    // Column 0 belongs to the dependent variable, so the diagonal is shifted by one. With ip = 4
    // and indx = 2 this looks at q[2][3] and q[3][4], those of the variables behind the one
    // removed.
    for (Integer j = indx; j < ip; ++j)
        if (model(j, j + 1) == 0.0) return report.error<XE_DIAG_ELEM_ZERO>(xel::Text("q[%2ld][%2ld]", j, j + 1));
    const bool short_of_rank = xel::stats::is_short_of_rank(ip, model);
    const std::ptrdiff_t side = std::ptrdiff_t{ip} + 1;
    const xel::Workspace<double> work(side, 2), square(side, short_of_rank ? side : 0);
    if (!work || !square) return report.out_of_memory();

    // Has to be built before remove_variable, as it starts from the factor with all ip variables.
    const xel::stats::UnexplainedPart part(ip, model, short_of_rank ? static_cast<double*>(square) : nullptr);
    xel::stats::remove_variable(ip, model, indx - 1, *rss, work);
    part.correct(ip - 1, model, *rss);
    report.success();
}
