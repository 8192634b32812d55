// g05hac: a random series of a mixed autoregressive and moving average process.
#include "frame/report.hpp"
#include "stats/timeseries/arma_series.hpp"
#include "xel/g05.h"

// Checks the arguments, binds a record to r, draws n values of the process into w and saves the
// record. The record must be begun from this thread's generator, or resumed, before draw() runs.
void g05hac(Boolean start, Integer p, Integer q, const double phi[], const double theta[], double mean, double vara,
            Integer n, double w[], double r[], XelError* fail)
{
    const xel::Report report("g05hac", fail);
    if (!report.at_least("p", p, 0) || !report.at_least("q", q, 0) || !report.above("vara", vara, 0.0, "0.0") ||
        !report.at_least("n", n, 1))
        return;

    const xel::stats::ArmaProcess process{p, q, phi, theta, mean, vara};
    xel::stats::ArmaRecord record(process, r);
    xel::random::Generator& generator = xel::random::this_thread_generator();
    if (start) {
        if (!record.begin(generator)) return report.error<XE_STATIONARITY>();
    } else if (const Integer fault = record.resume(); fault != XE_NOERROR) {
        return report.error(fault);
    }
    // A failed start or resume has returned by now, so neither w nor save() is reached with an
    // unusable record.
    record.draw(generator, n, w);
    record.save();
    report.success();
}
