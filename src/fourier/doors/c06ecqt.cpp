// c06ecq, c06ecv, c06ecu, c06ect, c06ecs, c06ecr: single passes of the complex transform of one sequence.
#include "fourier/in_place.hpp"
#include "xel/internal/c06.h"

using namespace xel::fourier;

// Each entry point forwards one pass to complex_pass, which works on x and y in place. Apart from
// c06ecq, which takes its radix from f, the radix is fixed by the signature as one more than its
// groups of two pointers and an integer.
void c06ecq(double x[], double y[], Integer n, Integer m, Integer f) { complex_pass(n, x, y, m, f); }
void c06ecv(double x[], double y[], Integer n, double*, double*, Integer, Integer m) { complex_pass(n, x, y, m, 2); }
void c06ecu(double x[], double y[], Integer n, double*, double*, Integer, double*, double*, Integer, Integer m)
{
    complex_pass(n, x, y, m, 3);
}
void c06ect(double x[], double y[], Integer n, double*, double*, Integer, double*, double*, Integer, double*, double*,
            Integer, Integer m)
{
    complex_pass(n, x, y, m, 4);
}
void c06ecs(double x[], double y[], Integer n, double*, double*, Integer, double*, double*, Integer, double*, double*,
            Integer, double*, double*, Integer, Integer m)
{
    complex_pass(n, x, y, m, 5);
}
// The seven unnamed groups are ignored; the pass is given only x, y, n and m, with radix 8.
void c06ecr(double x[], double y[], Integer n, double*, double*, Integer, double*, double*, Integer, double*, double*,
            Integer, double*, double*, Integer, double*, double*, Integer, double*, double*, Integer, double*, double*,
            Integer, Integer m)
{
    complex_pass(n, x, y, m, 8);
}
