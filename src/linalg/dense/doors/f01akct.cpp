// f01akc, f01akz_f: reduce a matrix to upper Hessenberg form by elimination.
#include "linalg/dense/elementary_reduction.hpp"
#include "xel/internal/f01.h"

void f01akc(Integer n, Integer low, Integer high, double a[], Integer tda, Integer intch[])
{
    xel::eliminate_to_hessenberg(n, {low - 1, high}, {a, tda}, intch);
}
void f01akz_f(Integer n, Integer low, Integer high, double a[], Integer lda, Integer intch[])
{
    xel::eliminate_to_hessenberg(n, {low - 1, high}, {a, 1, lda}, intch);
}
