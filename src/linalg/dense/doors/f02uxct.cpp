// f02uxc: applies or forms the right factor P^H that f02uwc has left.
#include "linalg/dense/rotation_doors.hpp"
#include "xel/f02.h"

void f02uxc(Integer n, Complex a[], Integer tda, Integer ncoly, Complex y[], Integer tdy, XelError* fail)
{
    xel::use_right_factor(xel::Report("f02uxc", fail), n, a, tda, ncoly, y, tdy);
}
