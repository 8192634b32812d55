/*
 * Runs the e01 interpolation routines on curves, grids and scattered points. For scattered points
 * e01sac builds a record, e01sbc evaluates it and e01szc frees it, so the sweep has to prepare
 * real records before it can call e01sbc. It keeps one for each method in a static array until all
 * calls are done.
 */
#include "xel/e01.h"

#include "sweep/sweep.hpp"

// A surface through points on a line, whose quadratics aren't determined: finding the shortest ones takes memory.
static void value_beside_line(Integer m, const double x[], const double f[], double* value, XelError* fail)
{
    Xel_E01_Comm comm = {};
    Xel_E01_Opt radii = {2.0, 2.0, 0, 0, 0};
    // x stands for both coordinates, which puts the points on the line y = x; (0.45, 0.5) lies
    // just beside it.
    e01sac(Xel_Shep, m, x, x, f, &comm, &radii, fail);
    const double px = 0.45, py = 0.5;
    if (fail->code == XE_NOERROR) e01sbc(&comm, 1, &px, &py, value, fail);
    e01szc(&comm);
}

SWEEP("e01")
{
    const auto spline = record(Xel_Spline{}, [](Xel_Spline& s) {
        for (void* array : {s.lamda, s.c}) x04bdc(&array);
    });
    const Values x = list(0, 0.3, 0.7, 1.1, 2, 2.5), px = list(0.1, 1.9, 0.7);

    CALL(e01bac, extent(6), x, numbers(6), spline);
    const auto surface = record(Xel_2dSpline{}, [](Xel_2dSpline& s) {
        for (void* array : {s.lamda, s.mu, s.c}) x04bdc(&array);
    });
    CALL(e01dac, extent(6), extent(4), x, list(1, 2, 3, 5), numbers(24), surface);
    static Xel_E01_Comm prepared[2];
    for (const Integer method : {Xel_RC, Xel_Shep}) {
        const std::vector<double> at_x = {0, 1, 0, 1, 0.4, 0.7, 0.5, 0.2}, at_y = {0, 0, 1, 1, 0.3, 0.6, 0.9, 0.5};
        const Xel_E01_Opt radii = {2.0, 2.0, 0, 0, 0};
        const auto scattered = record(Xel_E01_Comm{}, [](Xel_E01_Comm& comm) { e01szc(&comm); });
        CALL(e01sac, method, extent(8), at_x, at_y, numbers(8), scattered, record(radii));

        // Xel_Shep takes slot 1 and Xel_RC slot 0. Whatever the slot still holds is freed before
        // it's filled again.
        Xel_E01_Comm& comm = prepared[method == Xel_Shep];
        // e01sac takes the options by a pointer that isn't const, so it gets a copy of radii.
        Xel_E01_Opt optional = radii;
        e01szc(&comm);
        e01sac(method, 8, at_x.data(), at_y.data(), at_x.data(), &comm, &optional, nullptr);
        // No release function here, as the arrays still belong to prepared and are freed at the
        // end.
        CALL(e01sbc, record(comm), extent(3), list(0.1, 0.9, 0.5), list(0.3, 0.2, 0.6), out(3));
    }
    CALL(e01szc, record(Xel_E01_Comm{}));
    CALL(value_beside_line, extent(8), list(0, 0.1, 0.3, 0.4, 0.6, 0.7, 0.9, 1), numbers(8), out());
    CALL(e01bec, extent(6), x, numbers(6), out(6));
    CALL(e01bfc, extent(6), x, numbers(6), numbers(6), extent(3), px, out(3));
    CALL(e01bgc, extent(6), x, numbers(6), numbers(6), extent(3), px, out(3), out(3));
    CALL(e01bhc, extent(6), x, numbers(6), numbers(6), 0.2, 1.8, out());
    for (Xel_E01_Comm& comm : prepared) e01szc(&comm);
}
