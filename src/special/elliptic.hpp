// The Jacobian elliptic functions of a real argument, and how large the arguments of elliptic functions may be.
#pragma once

namespace xel::special {

inline constexpr double jacobi_limit = 0x1p511;                     // its square is finite
inline constexpr double second_kind_limit = 1.8855697175849117e51;  // its sixth power is finite

struct JacobiFunctions {
    double sn, cn, dn;
};

// The functions of the parameter m. Its complement 1 - m is given apart because it may lie far below the last digit of
// m.
JacobiFunctions jacobi_functions(double u, double m, double complement);

}  // namespace xel::special
