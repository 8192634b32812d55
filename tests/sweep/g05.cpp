/*
 * Offers the sweep sound calls of the random number functions. They share a generator whose state
 * lives in the library, so the order of the first steps counts: a state is saved before it can be
 * handed back to g05cgc. Reference vectors are allocated by one function and read by another, and
 * have to be released here.
 */
#include "xel/g05.h"

#include "sweep/sweep.hpp"
#include "xel/frame.h"

SWEEP("g05")
{
    const Integer n = 5;
    const auto vector = record(static_cast<double*>(nullptr), [](double*& r) {
        // x04bdc takes a void**, to which a double** doesn't convert, hence the copy.
        void* block = r;
        x04bdc(&block);
    });
    Integer integers[9];
    double numbers_of_state[4];
    // g05cgc needs a state that the generator has really had, not just any numbers.
    g05cfc(integers, numbers_of_state);

    leave_out("g05ccc", "differs each time");
    CALL(g05cbc, 7);
    CALL(g05cxc);
    CALL(g05cfc, out(9), out(4));
    CALL(g05cgc, std::vector<Integer>(integers, integers + 9),
         std::vector<double>(numbers_of_state, numbers_of_state + 4));
    CALL(g05cac);
    CALL(g05dac, 1.3, 0.7);
    CALL(g05dbc, 1.3);
    CALL(g05ddc, 1.3, 0.7);
    CALL(g05dfc, 1.3, 0.7);
    CALL(g05dyc, 1, 6);
    CALL(g05dgc, 1.5, 0.7);
    CALL(g05drc, 1.3, out());

    CALL(g05ecc, 1.3, vector);
    CALL(g05edc, 7, 0.3, vector);
    CALL(g05exc, list(0.3, 0.5, 0.2), extent(3), 1, Xel_PDF, vector);
    // g05eyc reads a vector that only a set-up function can fill, so one is made outside the
    // sweep. It is passed as a fixed pointer and must live until the CALL is over.
    double* poisson = nullptr;
    g05ecc(1.3, &poisson, nullptr);
    CALL(g05eyc, static_cast<const double*>(poisson));
    vector.free(poisson);

    CALL(g05fac, 1.3, 0.7, extent(n), out(n));
    CALL(g05fdc, 1.3, 0.7, extent(n), out(n));
    CALL(g05fec, 1.3, 0.7, extent(n), out(n));
    CALL(g05ffc, 1.3, 0.7, extent(n), out(n));
    CALL(g05eac, numbers(n), n, definite(n), extent(n), 0.01, vector);
    double* normal = nullptr;
    // The covariance matrix is positive definite: its determinant is 1 * 2 - 0.5 * 0.5 = 1.75.
    const double mean[] = {1, 2}, covariance[] = {1, 0.5, 0.5, 2};
    g05eac(mean, 2, covariance, 2, 0.01, &normal, nullptr);
    CALL(g05ezc, out(2), static_cast<const double*>(normal));
    vector.free(normal);

    CALL(g05ehc, list(1, 2, 3, 4, 5), extent(n));
    CALL(g05ejc, list(1, 2, 3, 4, 5), extent(n), out(3), extent(3));

    CALL(g05hac, TRUE, extent(2), extent(1), list(0.5, 0.2), list(0.3), 1.0, 2.0, extent(n), out(n), work(14));
    // A constant, one coefficient for the order 1 and two for the order 2 make four.
    const Values theta = list(0.2, 0.15, 0.1, 0.4);
    CALL(g05hkc, extent(n), extent(1), extent(2), theta, 0.3, out(n), out(n), Xel_Garch_Fcall_True, out(8));
    CALL(g05hlc, extent(n), extent(1), extent(2), theta, 0.3, out(n), out(n), Xel_Garch_Fcall_True, out(8));
    CALL(g05hmc, extent(n), extent(1), extent(2), theta, 0.3, out(n), out(n), Xel_Garch_Fcall_True, out(8));
}
