// g01faz_f: the deviate of the standard normal distribution.
#include "frame/ifail.hpp"
#include "stats/basic/normal.hpp"
#include "xel/internal/g01.h"

double g01faz_f(double p, Integer* ifail)
{
    const xel::IfailReport report("G01FAZ", ifail);
    if (!(p > 0.0 && p < 1.0)) return report.error(1), 0.0;
    report.success();
    return xel::stats::normal_deviate(p);
}
