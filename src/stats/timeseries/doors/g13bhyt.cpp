// g13bhy: forecasts from a seasonal model.
#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "stats/timeseries/forecasts.hpp"
#include "xel/internal/g13.h"

// Forecasts from a seasonal model in one of two modes. A run of forecast_noise without constant or
// state gives the weights of the shocks, and unless mode is 1 these go to psi and end the call. In
// mode 1 a second run from the saved state fills fva, and psi gets the standard errors.
void g13bhy(const double state[], Integer /*nsa*/, Integer p, Integer d, Integer q, Integer bigp, Integer bigd,
            Integer bigq, Integer s, const double phi[], const double theta[], const double sphi[],
            const double stheta[], double constant, double variance, Integer nfv, double fva[], double psi[],
            Integer mode, double /*w*/[], double /*e*/[], double /*a*/[])
{
    using namespace xel::stats;
    const Xel_ArimaOrders orders{p, d, q, bigp, bigd, bigq, s};
    double *coefficients, *weights, *work;
    const xel::WorkArrays memory(xel::array(coefficients, coefficient_count(orders)), xel::array(weights, nfv),
                                 xel::array(work, nfv, 2));
    // There is no error argument, so NaNs in the results tell the caller that memory ran out.
    if (!memory) {
        std::fill_n(psi, nfv, std::nan(""));
        if (mode == 1) std::fill_n(fva, nfv, std::nan(""));
        return;
    }
    // Packed as phi, theta, sphi, stheta: with p = 2, q = 1 and bigp = 1, stheta starts at element
    // 4.
    double* const end = std::copy_n(sphi, bigp, std::copy_n(theta, q, std::copy_n(phi, p, coefficients)));
    std::copy_n(stheta, bigq, end);
    forecast_noise(orders, coefficients, 0.0, nullptr, nfv, weights, work);
    if (mode != 1) return void(std::copy_n(weights, nfv, psi));

    const NoiseState last(orders, state);
    forecast_noise(orders, coefficients, constant, &last, nfv, fva, work);
    std::fill_n(psi, nfv, 0.0);
    add_variances(variance, nfv, weights, psi);
    std::transform(psi, psi + nfv, psi, [](double sum) { return std::sqrt(sum); });
}
