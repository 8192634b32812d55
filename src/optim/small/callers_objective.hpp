// The caller's objective function, with the bookkeeping of each call in his record.
#pragma once

#include "xel/e04.h"

namespace xel::optim {

struct CallersObjective {
    Xel_Objective function;
    Integer n;
    Xel_Comm* comm;

    // The calls return false when the function asks for an end. g is written to in any case.
    bool value_and_gradient(const double x[], double& f, double g[]) const { return call(2, x, f, g); }

    bool call(Integer flag, const double x[], double& f, double g[]) const
    {
        comm->flag = flag;
        ++comm->nfun;
        function(n, x, &f, g, comm);
        comm->first = FALSE;
        return comm->flag >= 0;
    }
};

}  // namespace xel::optim
