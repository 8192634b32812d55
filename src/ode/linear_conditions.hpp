// General linear boundary conditions C y(a) + D y(b) = gam.
#pragma once

#include "frame/report.hpp"

namespace xel::ode {

// The conditions, with n x n matrices by rows.
struct LinearConditions {
    Integer n;
    double *c, *d, *gam;  // C, D and the right-hand sides

    // What a condition is for; the conditions stand in the same order.
    enum Kind : Integer { none, left, mixed, right };
    Kind kind(std::ptrdiff_t i) const;
    std::ptrdiff_t columns_in_use() const;

    // Sorts the conditions by kind.
    void sort() const;
};

// The first condition, from 1 on, that the others imply, or 0; negative when that is so but for rounding errors. cs and
// ds are n x n work space, and mark n.
Integer first_dependent(Integer n, const double c[], const double d[], double cs[], double ds[], double mark[]);

}  // namespace xel::ode
