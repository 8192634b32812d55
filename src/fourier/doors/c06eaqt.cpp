// c06eaq, c06eav, c06eau, c06eat, c06eas, c06ear: single passes of the real transform of one sequence.
#include "fourier/in_place.hpp"
#include "xel/internal/c06.h"

using namespace xel::fourier;

// Every entry hands x, n and m to real_pass and differs only in the last argument, which is the
// caller's f here and a constant in the others.
void c06eaq(double x[], Integer n, Integer m, Integer f) { real_pass(n, x, m, f); }
void c06eav(double x[], Integer n, double*, Integer, Integer m) { real_pass(n, x, m, 2); }
void c06eau(double x[], Integer n, double*, Integer, double*, Integer, Integer m) { real_pass(n, x, m, 3); }
void c06eat(double x[], Integer n, double*, Integer, double*, Integer, double*, Integer, Integer m)
{
    real_pass(n, x, m, 4);
}
void c06eas(double x[], Integer n, double*, Integer, double*, Integer, double*, Integer, double*, Integer, Integer m)
{
    real_pass(n, x, m, 5);
}
// The constant equals the number of pointers, x included: 8 here. The seven unnamed ones are never
// read.
void c06ear(double x[], Integer n, double*, Integer, double*, Integer, double*, Integer, double*, Integer, double*,
            Integer, double*, Integer, double*, Integer, Integer m)
{
    real_pass(n, x, m, 8);
}
