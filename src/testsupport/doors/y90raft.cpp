// y90raf: a random band matrix.
#include "testsupport/random_bands.hpp"
#include "xel/internal/y90.h"

// Packs the loose arguments into one request, has the band matrix built in a, and stores the
// scaled determinant in det and dete.
void y90raf(char kind, Integer mode, Integer intflag, Integer m, Integer n, Integer kl, Integer ku, double a[],
            Integer tda, double d[], const double rdiag[], const double roff[], double cond, double scale, double* det,
            Integer* dete, Integer dist, Integer seed[])
{
    // rdiag and dist go into both the spectrum and the element settings. Just intflag 1 sets the
    // last flag; 2, for example, gives false.
    const xel::testsupport::BandRequest request{.kind = kind,
                                                .m = m,
                                                .n = n,
                                                .kl = kl,
                                                .ku = ku,
                                                .spectrum = {mode, rdiag, cond, scale, dist},
                                                .elements = {rdiag, roff, dist, intflag == 1}};
    build_band(request, a, tda, d, seed).store(det, dete);
}
