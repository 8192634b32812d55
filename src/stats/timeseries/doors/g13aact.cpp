// g13aac: differences of a series, simple and seasonal.
#include <algorithm>
#include <limits>

#include "frame/report.hpp"
#include "stats/timeseries/differencing.hpp"
#include "xel/g13.h"

// Copies the series to xd and differences it there, nd times at lag 1 and then nds times at lag
// ns. Each pass works on the length the one before it returned.
void g13aac(const double x[], Integer nx, Integer nd, Integer nds, Integer ns, double xd[], Integer* nxd,
            XelError* fail)
{
    const xel::Report report("g13aac", fail);
    if (!report.at_least("nd", nd, 0) || !report.at_least("nds", nds, 0) || !report.at_least("ns", ns, 0)) return;
    if (ns == 0 && nds > 0) return report.error<XE_2_INT_ARG_CONS>("ns", ns, "nds", nds, "ns>0", "nds>0");
    // Widened before the product, which may not fit an Integer. With nd = 1, nds = 1 and ns = 12,
    // 13 elements are lost, so nx = 14 leaves one.
    const long long lost = nd + static_cast<long long>(nds) * ns;
    *nxd = static_cast<Integer>(std::max<long long>(nx - lost, std::numeric_limits<Integer>::min()));
    if (nx <= lost)
        return report.error<XE_2_INT_ARG_LE>("nx", nx, "nd+(nds * ns)", static_cast<std::ptrdiff_t>(lost), "nx",
                                             "nd+(nds * ns)");

    std::copy_n(x, nx, xd);
    std::ptrdiff_t length = nx;
    for (Integer i = 0; i < nd; ++i) length = xel::stats::difference(length, 1, xd);
    for (Integer i = 0; i < nds; ++i) length = xel::stats::difference(length, ns, xd);
    report.success();
}
