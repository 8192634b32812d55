// Correlations that are left between variables once others have explained what they can.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

// Some variables, given others: those with a negative role, given those with a positive one.
struct Roles {
    Integer m;
    const Integer* role;

    static int sign(Integer role) { return (role > 0) - (role < 0); }
    Integer count(int wanted) const
    {
        Integer found = 0;
        for_each(wanted, [&](Integer, Integer) { ++found; });
        return found;
    }
    // Calls body(k, variable) for variable k among those whose role has the given sign.
    template <class Body>
    void for_each(int wanted, Body body) const
    {
        Integer k = 0;
        for (Integer variable = 0; variable < m; ++variable)
            if (sign(role[variable]) == wanted) body(k++, variable);
    }
};
inline constexpr int given = 1, explained = -1;

struct PartialOutcome {
    bool singular = false;  // the given variables depend on each other; there is no result
    bool no_variance = false, beyond_one = false;
};

// r: covariances or correlations, of which the upper triangle is read. p: partial variances on the diagonal, 0 where
// none is left, correlations above it and covariances beneath. work has room for the given variables' packed matrix and
// their products with the others.
PartialOutcome correlate_partially(const Roles& roles, const MatrixView<const double>& r, const MatrixView<double>& p,
                                   double work[]);

}  // namespace xel::stats
