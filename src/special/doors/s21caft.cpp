// s21caf_f: the Jacobian elliptic functions of a real argument.
#include <cmath>

#include "frame/ifail.hpp"
#include "special/elliptic.hpp"
#include "xel/internal/s21.h"

using namespace xel::special;

// Clears the three results before the checks, so a refused call leaves zeros, then evaluates at
// parameter m with 1 - m as its complement. |u| equal to the limit 2^511 still passes.
void s21caf_f(double u, double m, double* sn, double* cn, double* dn, Integer* ifail)
{
    constexpr double limit = jacobi_limit;

    const xel::IfailReport report("S21CAF", ifail);
    *sn = *cn = *dn = 0.0;
    if (std::fabs(u) > limit)
        return report.error(1,
                            " ** On entry, abs(U) is too large : abs(U) = %13.5e\n"
                            "    it must be less than %13.5e",
                            std::fabs(u), limit);
    // The size of m is checked only for |u| below 2^-511; any larger u lets the same m through.
    if (std::fabs(u) < 1.0 / limit && std::fabs(m) > limit)
        return report.error(2,
                            " ** On entry, abs(M) is too large when used in conjunction with the supplied\n"
                            "    argument U : abs(M) = %13.5e it must be less than%13.5e",
                            std::fabs(m), limit);

    const JacobiFunctions f = jacobi_functions(u, m, 1.0 - m);
    *sn = f.sn;
    *cn = f.cn;
    *dn = f.dn;
    report.success();
}
