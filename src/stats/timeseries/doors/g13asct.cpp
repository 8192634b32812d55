// g13asc: checks the residuals of a seasonal model.
#include <algorithm>

#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/timeseries/residual_checks.hpp"

namespace {

// At least one coefficient is needed, and a period of 0 passes only without seasonal ones: p = 1
// with s = 0 is accepted, bigp = 1 with s = 0 is not.
bool accepts_orders(const xel::Report& report, const Xel_ArimaOrders& o)
{
    const bool seasonal = o.bigp > 0 || o.bigq > 0, any = seasonal || o.p > 0 || o.q > 0;
    if (std::min({o.p, o.q, o.bigp, o.bigq, o.s}) >= 0 && any && (o.s > 0 || !seasonal)) return true;
    return report.refuse<XE_ARIMA_INPUT>(o.p, o.d, o.q, o.bigp, o.bigd, o.bigq, o.s);
}

}  // namespace

void g13asc(const Xel_ArimaOrders* arima, Integer n, const double v[], Integer m, const double par[], Integer narma,
            double r[], double rcm[], Integer tdrc, double* chi, Integer* df, double* siglev, XelError* fail)
{
    using namespace xel;
    const Report report("g13asc", fail);
    const Xel_ArimaOrders& o = *arima;
    if (!accepts_orders(report, o)) return;
    // The sum is widened from its first term, so large orders do not overflow an Integer before
    // the comparison.
    if (narma != std::ptrdiff_t{o.p} + o.q + o.bigp + o.bigq)
        return report.error<XE_INPUT_NARMA>(o.p, o.q, o.bigp, o.bigq, narma);
    if (m <= narma || m >= n) return report.error<XE_INT_3>("m", m, "n", n, "narma", narma, "narma < m < n");
    if (!report.spans("tdrc", tdrc, "m", m) || !stats::data_usable(report, "v", n, v)) return;
    // One block serves two calls in turn: the stability test uses it first, and the residual check
    // may then overwrite it.
    const Workspace<double> work(m, std::ptrdiff_t{narma} + 1);
    if (!work) return report.out_of_memory();

    const stats::SeasonalModel model(o, par);
    // A result of 0 or more is the index of an unstable factor; a negative one means that none was
    // found.
    if (model.unstable_factor(work) >= 0) return report.error<XE_G13AS_AR>();
    report.conclude(stats::check_residuals(model, n, v, m, {r, {rcm, tdrc}, chi, df, siglev}, work));
}
