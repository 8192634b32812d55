// f02sxc: applies or forms the right factor P' that f02swc has left.
#include "linalg/dense/rotation_doors.hpp"
#include "xel/f02.h"

void f02sxc(Integer n, double a[], Integer tda, Integer ncoly, double y[], Integer tdy, XelError* fail)
{
    xel::use_right_factor(xel::Report("f02sxc", fail), n, a, tda, ncoly, y, tdy);
}
