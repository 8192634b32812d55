// c06ebq, c06ebv, c06ebu, c06ebt, c06ebs, c06ebr: single passes of the Hermitian transform of one sequence.
#include "fourier/in_place.hpp"
#include "xel/internal/c06.h"

using namespace xel::fourier;

// Each entry point forwards one pass to hermitian_pass. The radix is one more than the number of
// pointer and integer pairs in the signature: c06ebr has seven and runs radix 8. Those pairs are
// ignored, since x, n and m suffice; c06ebq has none and takes its radix from f.
void c06ebq(double x[], Integer n, Integer m, Integer f) { hermitian_pass(n, x, m, f); }
void c06ebv(double x[], Integer n, double*, Integer, Integer m) { hermitian_pass(n, x, m, 2); }
void c06ebu(double x[], Integer n, double*, Integer, double*, Integer, Integer m) { hermitian_pass(n, x, m, 3); }
void c06ebt(double x[], Integer n, double*, Integer, double*, Integer, double*, Integer, Integer m)
{
    hermitian_pass(n, x, m, 4);
}
void c06ebs(double x[], Integer n, double*, Integer, double*, Integer, double*, Integer, double*, Integer, Integer m)
{
    hermitian_pass(n, x, m, 5);
}
void c06ebr(double x[], Integer n, double*, Integer, double*, Integer, double*, Integer, double*, Integer, double*,
            Integer, double*, Integer, double*, Integer, Integer m)
{
    hermitian_pass(n, x, m, 8);
}
