// g13bfx: tells how the estimation of a transfer-function model goes on, and how it ended.
#include "stats/timeseries/transfer_options.hpp"
#include "xel/internal/g13.h"

void g13bfx(Integer iter, double rss, double objf, double para[], Integer npara, double sd[], double df, Integer nfree,
            Integer kind[], Integer series[], Xel_Comm* comm, Xel_OutFile* outfile, const Xel_G13_Opt* options)
{
    xel::stats::report_fit({iter, rss, objf, para, sd, df, npara, nfree, kind, series}, options->iter,
                           options->print_level, options->print_fun, *comm, *outfile);
}
