/*
 * Offers the sweep sound calls of the time series functions: differencing and autocorrelation,
 * transfer function models, spectra, Kalman filters and GARCH models. Most lines stand alone on
 * generated data. The transfer function models are the exception: their orders are allocated once,
 * shared by two calls and released after both. The options are set up by a helper and released
 * through their record.
 */
#include "xel/g13.h"

#include "sweep/sweep.hpp"

namespace {

Xel_G13_Opt silent_options()
{
    // g13bxc sets the defaults, so the assignments have to follow it.
    Xel_G13_Opt options{};
    g13bxc(&options);
    options.list = FALSE;
    options.max_iter = 0;
    options.print_level = Xel_NoPrint;
    return options;
}

}  // namespace

SWEEP("g13")
{
    // The filters below have n states, m noise inputs and p outputs, all different, so that a
    // mistaken dimension shows.
    const Integer n = 5, m = 2, p = 3;

    // One ordinary difference and two seasonal ones of period 3 leave 12 - 1 - 2 * 3 = 5 values.
    CALL(g13aac, numbers(12), extent(12), 1, 2, 3, out(12), out());
    CALL(g13abc, numbers(12), extent(12), extent(4), out(), out(), out(4), out());
    CALL(g13acc, list(0.5, 0.3, 0.1, 0.0), extent(4), extent(3), out(3), out(3), out(3), out());

    CALL(g13asc, record(Xel_ArimaOrders{1, 0, 1, 0, 0, 0, 0}), extent(12), numbers(12), extent(4), list(0.5, 0.3),
         extent(2), out(4), out(16), extent(4), out(), out(), out());

    const auto options = record(silent_options(), [](Xel_G13_Opt& o) { g13xzc(&o); });
    CALL(g13bxc, options);
    CALL(g13xzc, options);
    const auto transfer = record(Xel_TransfOrders{}, [](Xel_TransfOrders& o) { g13bzc(&o); });
    CALL(g13byc, extent(3), transfer);
    CALL(g13bzc, transfer);
    Xel_TransfOrders orders{};
    // g13byc allocates the arrays in orders, so it must run before their elements are set.
    g13byc(2, &orders, nullptr);
    orders.b[0] = orders.q[0] = orders.p[0] = 1;
    orders.r[0] = 3;
    // Five parameters: one autoregressive, three of the transfer function (1.0, 0.1 and 0.2 for q
    // = 1 and p = 1) and a constant. record(orders) copies only the pointers and frees nothing, so
    // both calls can use the same arrays.
    CALL(g13bec, record(Xel_ArimaOrders{1, 0, 0, 0, 0, 0, 0}), 2, record(orders), list(0.3, 1.0, 0.1, 0.2, 0.0),
         extent(5), extent(30), numbers(60), extent(2), out(5), out(), out(), out(), options);
    // The 28 past rows and 2 future ones of two series take 30 * 2 = 60 numbers.
    CALL(g13bjc, record(Xel_ArimaOrders{1, 0, 0, 0, 0, 0, 0}), 2, record(orders), list(0.3, 1.0, 0.1, 0.2, 0.0),
         extent(5), extent(28), extent(2), numbers(60), extent(2), list(0.5, 0.0), list(1, 0, 0, 0, 0, 0, 0), extent(1),
         list(0.4), extent(1), extent(1), out(2), out(2), options);
    // Only now are the arrays no longer needed.
    g13bzc(&orders);

    CALL(g13cbc, extent(12), Xel_Mean, 0.2, 4, 0.5, 8, extent(24), Xel_Logged, numbers(24), returned<double>(), out(),
         out(4));
    CALL(g13cdc, extent(12), Xel_Trend, 0.2, 4, 1, 0.5, 8, extent(24), numbers(24), numbers(24), returned<Complex>(),
         out());
    // The values are consistent as spectra: the squared cross spectrum stays below the product of
    // the two others, for instance 1.0 against 2.0 * 2.0 at the first frequency.
    const Values spectrum = list(2.0, 3.0, 2.5), cross = list(1.0, 0.5, 0.7), statistics = list(10.0, 0.5, 3.0, 0.2);
    CALL(g13cec, spectrum, spectrum, cross, extent(3), statistics, out(3), out(3), out(3), out(), out(3), out(3),
         out(3));
    CALL(g13cfc, spectrum, spectrum, cross, extent(3), statistics, out(3), out(3), out(3), out(3), out(3), out(3));
    CALL(g13cgc, spectrum, spectrum, cross, extent(3), statistics, extent(4), 40, out(3), out(), out(), out(4), out());

    CALL(g13eac, extent(n), extent(m), extent(p), definite(n), extent(n), general(n, n), extent(n), general(n, m),
         extent(m), definite(m), extent(m), general(p, n), extent(n), definite(p), extent(p), out(n * p), extent(p),
         out(p * p), extent(p), 1e-15);
    CALL(g13ebc, extent(n), extent(m), extent(p), definite(n), extent(n), general(n, n), extent(n), general(n, m),
         extent(m), definite(m), extent(m), general(p, n), extent(n), definite(p), extent(p), out(n * p), extent(p),
         out(p * p), extent(p), 1e-15);
    // The information filters take the p by p matrix before the output matrix and the m by m one
    // after it, the reverse of the two covariance filters above.
    CALL(g13ecc, extent(n), extent(m), extent(p), Xel_ab_sep, definite(n), extent(n), general(n, n), extent(n),
         general(n, m), extent(m), definite(p), extent(p), general(p, n), extent(n), definite(m), extent(m), numbers(n),
         numbers(p), numbers(m), 1e-15);
    CALL(g13edc, extent(n), extent(m), extent(p), definite(n), extent(n), general(n, n), extent(n), general(n, m),
         extent(m), definite(p), extent(p), general(p, n), extent(n), definite(m), extent(m), numbers(n), numbers(p),
         numbers(m), 1e-15);
    // The observer form pairs the n by n matrix with the p by n output matrix, the controller form
    // with the n by m input matrix.
    CALL(g13ewc, extent(n), extent(p), Xel_LH_Observer, general(n, n), extent(n), general(p, n), extent(n),
         general(n, n), extent(n));
    CALL(g13exc, extent(n), extent(m), Xel_UH_Controller, general(n, n), extent(n), general(n, m), extent(m),
         general(n, n), extent(n));

    const Values theta = list(0.2, 0.15, 0.1, 0.4);
    CALL(g13fbc, extent(6), extent(4), extent(1), extent(2), theta, 0.3, out(4), numbers(6), numbers(6));
    CALL(g13fdc, extent(6), extent(4), extent(1), extent(2), theta, 0.3, out(4), numbers(6), numbers(6));
    CALL(g13ffc, extent(6), extent(4), extent(1), extent(2), theta, 0.3, out(4), numbers(6), numbers(6));

    // Six parameters: a constant and one for each of the five orders of 1 that g13fac gets. The
    // covariance matrix is therefore 6 by 6, which is out(36).
    const Values start = list(0.3, 0.1, 0.2, 0.1, 0.5, 0.5);
    CALL(g13fac, numbers(30), general(30, 1), extent(1), extent(30), extent(1), extent(1), extent(1), extent(1),
         extent(1), start, out(6), work(6), out(36), extent(6), 1.0, out(30), out(30), out(), Xel_Garch_Stationary_True,
         Xel_Garch_Est_Initial_True, 0, 1e-8);
    CALL(g13fcc, numbers(30), general(30, 1), extent(1), extent(30), extent(1), extent(1), extent(1), extent(1), start,
         out(6), work(6), out(36), extent(6), 1.0, out(30), out(30), out(), Xel_Garch_Stationary_True,
         Xel_Garch_Est_Initial_True, 0, 1e-8);
    CALL(g13fec, numbers(30), general(30, 1), extent(1), extent(30), extent(1), extent(1), extent(1), extent(1), start,
         out(6), work(6), out(36), extent(6), 1.0, out(30), out(30), out(), Xel_Garch_Stationary_True,
         Xel_Garch_Est_Initial_True, 0, 1e-8);
}
