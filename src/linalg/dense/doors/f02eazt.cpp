// f02eaz, f02eaz_f: the power of two that brings a matrix into a safe range.
#include "linalg/dense/range_scale.hpp"
#include "xel/internal/f02.h"

void f02eaz(double anorm, double rmin, double rmax, double* scale, Boolean* scaled)
{
    *scale = xel::range_scale(anorm, rmin, rmax);
    *scaled = *scale != 1.0;
}

void f02eaz_f(double anorm, double rmin, double rmax, double* scale, Boolean* scaled)
{
    f02eaz(anorm, rmin, rmax, scale, scaled);
}
