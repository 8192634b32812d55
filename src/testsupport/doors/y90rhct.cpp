// y90rhc: a random symmetric matrix in envelope storage.
#include "testsupport/random_bands.hpp"
#include "xel/y90.h"

// Fills an envelope either from a band matrix with a prescribed spectrum or from directly drawn
// elements, then stores a scaled product of the last entry in each row.
void y90rhc(Integer mode, Integer kind, Integer n, Integer k, Integer nrow[], double al[], double d[],
            const double rdiag[], const double roff[], double cond, double scale, double* det, Integer* dete,
            Integer dist, Integer seed[], Integer ip[], double*, double ab[], Integer tdab)
{
    using namespace xel::testsupport;
    const EnvelopeResult result{ip, nrow, al};
    if (kind < 1) {
        // Band route: ab holds the intermediate matrix, which the next call spreads over the
        // envelope.
        build_band({.kind = 'S',
                    .m = n,
                    .n = n,
                    .kl = k,
                    .ku = k,
                    .spectrum = {mode, rdiag, cond, scale, dist},
                    .elements = {}},
                   ab, tdab, d, seed);
        spread_over_envelope(n, k, band_by_diagonals(ab, tdab, 0), result, seed);
    } else draw_envelope(n, k, {rdiag, roff, dist, kind == 1}, result, seed);

    ScaledProduct<double> product;
    // ip holds one-based row starts, so with ip 1, 2, 4 the row ends are al[0] and al[2].
    for (Integer i = 0; i < n; ++i) product.multiply(al[ip[i + 1] - 2]);
    product.store(det, dete);
}
