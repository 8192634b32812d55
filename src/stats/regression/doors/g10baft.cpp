// g10baf_f: a kernel estimate of a density, also for another window with the same sample.
#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/ifail.hpp"
#include "stats/regression/kernel_density.hpp"
#include "xel/internal/g10.h"

using namespace xel::stats;

namespace {

// What the thread's last transformed sample was.
struct KeptSample {
    Integer n, ns;
    double slo, shi;  // the ends of the interval
    // Kept because a call that reuses the transform does not read x, yet still has to compare the
    // sample's extent with the interval.
    Extent extent;
};
// Each thread has its own, so a transform made on one thread can't be reused from another. It
// starts as zeros, and n == 0 means that nothing has been transformed yet, as a call with n <= 0
// returns before storing.
thread_local KeptSample kept_sample{};

}  // namespace

// With usefft false it transforms x into work and remembers the scalars; with usefft true it skips
// that step and takes the transform from work. Between such calls the caller must leave work as it
// was, since only n, ns, slo and shi are compared, not the contents of work or x. The window is
// free to change.
void g10baf_f(Integer n, const double x[], double window, double slo, double shi, Integer ns, double smooth[],
              double t[], Boolean usefft, double work[], Integer* ifail)
{
    const xel::IfailReport report("G10BAF", ifail);
    if (n <= 0) return report.error(1, " ** On entry, N.le.0: N = %16ld", n);
    if (ns < 2) return report.error(1, " ** On entry, NS.lt.2: NS = %16ld", ns);
    if (!(shi > slo)) return report.error(1, " ** On entry, SHI.le.SLO: SHI = %13.5e SLO = %13.5e", shi, slo);
    if (!xel::is_finite(shi - slo)) return report.error(1, " ** On entry, SHI - SLO is not finite.");
    if (!(window > 0.0)) return report.error(1, " ** On entry, WINDOW.le.0.0: WINDOW = %13.5e", window);
    xel::SilentError refusal;
    const xel::fourier::SequenceLength length(xel::Report("c06eac", &refusal), ns);
    if (!length) return report.error(3, " ** On entry, at least one prime factor of NS is greater than 19.");

    const DensityGrid grid{slo, shi, length};
    KeptSample& kept = kept_sample;
    if (!usefft) {
        if (std::any_of(x, x + n, [](double value) { return std::isnan(value); }))
            return report.error(5, " ** On entry, not all elements of X are numbers.");
        // Reached only after the checks of the arguments, so a refused call leaves the record of
        // the earlier transform standing.
        kept = {n, ns, slo, shi, transform_sample(grid, n, x, work)};
    } else if (kept.n == 0)
        return report.error(2,
                            " ** On entry USEFFT = .true. and there has not been a previous call to\n"
                            "    G10BAF with USEFFT = .false.");
    else if (kept.n != n || kept.ns != ns || kept.slo != slo || kept.shi != shi)
        return report.error(2,
                            " ** On entry USEFFT = .true. and some of the scalar inputs have been altered\n"
                            "       since the previous call to G10BAF with USEFFT = .false.");
    // Smoothing overwrites its array, so it runs on a copy and work still holds the bare transform
    // for the next window.
    std::copy_n(work, ns, smooth);
    smooth_sample(grid, window, smooth);
    for (Integer k = 0; k < ns; ++k) t[k] = grid.middle(k);
    // Uses the kept extent, whether it was found just now or in an earlier call; smooth and t are
    // filled either way.
    if (reaches_over(grid, window, kept.extent))
        return report.error(4, " ** On entry, not enough space allowed at bounds.");
    report.success();
}
