// g02dcc: adds an observation to a linear model, or takes it away.
#include <cmath>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/regression/design.hpp"
#include "stats/regression/model_changes.hpp"
#include "xel/g02.h"

using namespace xel::stats;

void g02dcc(Xel_UpdateObserv update, Xel_IncludeMean mean, Integer m, const Integer sx[], double q[], Integer tdq,
            Integer ip, const double x[], Integer nr, Integer tdx, Integer ix, double y, const double* wt, double* rss,
            XelError* fail)
{
    const xel::Report report("g02dcc", fail);
    if (!report.at_least("m", m, 1) || !report.at_least("ip", ip, 1) ||
        !report.spans("tdq", tdq, "ip+1", std::int64_t{ip} + 1) || !report.at_least("nr", nr, 1) ||
        !report.spans("tdx", tdx, "m", m) || !report.at_least("ix", ix, 1))
        return;
    if (ix > nr) return report.error<XE_2_INT_ARG_GT>("ix", ix, "nr", nr, "ix", "nr");
    if (!report.at_least("rss", *rss, 0.0, "0.0e0") || !report.one_of("mean", mean, {Xel_MeanInclude, Xel_MeanZero}) ||
        !report.one_of("update", update, {Xel_ObservAdd, Xel_ObservDel}))
        return;
    const Design design{{nr, m, {x, tdx}, nullptr, sx}, mean == Xel_MeanInclude};
    if (ip != design.parameters()) {
        const Integer selected = design.data.variables();
        if (design.constant) report.error<XE_IP_INCOMP_WITH_SX>("Xel_MeanInclude", "ip-1", selected, "ip-1", ip - 1);
        else report.error<XE_IP_INCOMP_WITH_SX>("Xel_MeanZero", "ip", selected, "ip", ip);
        return;
    }
    const double weight = wt == nullptr ? 1.0 : *wt;
    if (!report.at_least("wt", weight, 0.0, "0.0")) return;
    if (weight == 0.0) return report.success();
    const xel::MatrixView<double> model{q, tdq};
    const bool short_of_rank = is_short_of_rank(ip, model);
    // What an observation has contributed to a model short of rank can't be told.
    if (short_of_rank && update == Xel_ObservDel) return report.error<XE_MAT_NOT_UPD>();
    const std::ptrdiff_t side = std::ptrdiff_t{ip} + 1;
    double *row, *work;
    const xel::WorkArrays memory(xel::array(row, ip), xel::array(work, side, short_of_rank ? side : 2));
    if (!memory) return report.out_of_memory();

    const double root = std::sqrt(weight);
    design.copy_row(ix - 1, root, row);
    Integer code = XE_NOERROR;
    if (update == Xel_ObservAdd) {
        const UnexplainedPart part(ip, model, short_of_rank ? work : nullptr);
        add_observation(ip, model, row, root * y, *rss);
        part.correct(ip, model, *rss);
    } else code = remove_observation(ip, model, row, root * y, *rss, work);
    report.conclude(code);
}
