// c06frw, c06frv, c06fru, c06frt, c06frs, c06frr: single passes of many complex transforms.
#include "fourier/passes.hpp"
#include "xel/internal/c06.h"

using namespace xel::fourier;

// Each entry point hands separate real and imaginary arrays to run_pass, reading xr and xi and
// writing yr and yi. The radix is fixed at 2 to 6, except in c06frr. After a pass the result is in
// the y arrays, so a caller that chains passes must exchange the two pairs itself.
void c06frw(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer l, const double wr[],
            const double wi[])
{
    run_pass(2, {xr, xi}, {yr, yi}, lanes, l, {wr, wi});
}
void c06frv(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer l, const double wr[],
            const double wi[])
{
    run_pass(3, {xr, xi}, {yr, yi}, lanes, l, {wr, wi});
}
void c06fru(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer l, const double wr[],
            const double wi[])
{
    run_pass(4, {xr, xi}, {yr, yi}, lanes, l, {wr, wi});
}
void c06frt(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer l, const double wr[],
            const double wi[])
{
    run_pass(5, {xr, xi}, {yr, yi}, lanes, l, {wr, wi});
}
void c06frs(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer l, const double wr[],
            const double wi[])
{
    run_pass(6, {xr, xi}, {yr, yi}, lanes, l, {wr, wi});
}
// Here the caller chooses the radix p; wr and wi must hold the twiddle factors for that same p and
// l.
void c06frr(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer p, Integer l,
            const double wr[], const double wi[])
{
    run_pass(p, {xr, xi}, {yr, yi}, lanes, l, {wr, wi});
}
