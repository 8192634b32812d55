// f01bri, f01brj: copies between a matrix without gaps between its rows and one with a trailing dimension.
#include "linalg/kernels/copies.hpp"
#include "xel/internal/f01.h"

void f01bri(const double b[], double a[], Integer rows, Integer cols, Integer, Integer ld)
{
    xel::copy_region(xel::whole_matrix, rows, cols, b, cols, a, ld);
}
void f01brj(double b[], const double a[], Integer rows, Integer cols, Integer, Integer ld)
{
    xel::copy_region(xel::whole_matrix, rows, cols, a, ld, b, cols);
}
