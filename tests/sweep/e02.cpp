/*
 * Runs the e02 routines that fit and evaluate splines and polynomials. The evaluating calls share
 * a curve and a surface built on static arrays, which no release function touches; the fitting
 * calls get records whose arrays are freed by the function next to them.
 */
#include "xel/e02.h"

#include "sweep/sweep.hpp"

SWEEP("e02")
{
    // Nine knots make five cubic coefficients (9 - 4), on the range 0 to 2 with one inner knot at
    // 1.
    static double knots[] = {0, 0, 0, 0, 1, 2, 2, 2, 2}, coefficients[] = {1, 2, 0.5, 3, 1};
    const auto spline = record(Xel_Spline{9, knots, coefficients, 0, 0});
    // Frees only c, because lamda points to the static knots.
    const auto fitted = record(Xel_Spline{9, knots, nullptr, 0, 0}, [](Xel_Spline& s) {
        void* c = s.c;
        x04bdc(&c);
        s.c = nullptr;
    });
    const Values x = list(0, 0.3, 0.7, 1.1, 1.5, 2);

    CALL(e02bac, extent(6), x, numbers(6), numbers(6), out(), fitted);
    CALL(e02bbc, 0.7, out(), spline);
    CALL(e02bcc, Xel_LeftDerivs, 0.7, out(4), spline);
    CALL(e02bdc, spline, out());

    const auto smoothed = record(Xel_Spline{}, [](Xel_Spline& s) {
        for (void* array : {s.lamda, s.c}) x04bdc(&array);
    });
    const auto warm = record(Xel_Comm{}, [](Xel_Comm& comm) {
        for (void* array : std::initializer_list<void*>{comm.work_real, comm.work_int}) x04bdc(&array);
    });
    CALL(e02bec, Xel_Cold, extent(6), x, numbers(6), numbers(6), 0.01, 10, out(), warm, smoothed);

    static double surface_coefficients[25];
    // Five coefficients in each direction make 25. The values run from 1 to 7 and start over: i =
    // 6 gives 7, i = 7 gives 1.
    for (int i = 0; i < 25; ++i) surface_coefficients[i] = 1 + i % 7;
    const auto surface = record(Xel_2dSpline{9, knots, 9, knots, surface_coefficients, 0, 0});
    const Values px = list(0.2, 1.7, 0.3), py = list(1.2, 0.4, 0.5);
    // The last four entries name the first point in each panel, counted from 1, and the first
    // three link to the next point in the same panel. Point 3 at (0.3, 0.5) is in the first panel,
    // point 1 in the second, point 2 in the third; the 0s end a chain or mark an empty panel.
    const std::vector<Integer> point = {0, 0, 0, 3, 1, 2, 0};
    CALL(e02dec, extent(3), px, py, out(3), surface);
    CALL(e02dfc, extent(3), extent(2), list(0.1, 0.5, 2), list(1, 1.5), out(6), surface);
    CALL(e02zac, extent(9), extent(9), list(0, 0, 0, 0, 1, 2, 2, 2, 2), list(0, 0, 0, 0, 1, 2, 2, 2, 2), extent(3), px,
         py, out(7), out(4));
    CALL(e02dbc, extent(3), px, py, out(3), point, surface);
    const auto fitted_surface = record(Xel_2dSpline{}, [](Xel_2dSpline& s) {
        for (void* array : {s.lamda, s.mu, s.c}) x04bdc(&array);
    });
    CALL(e02dcc, Xel_Cold, extent(6), x, extent(5), list(1, 2, 3, 5, 6), numbers(30), 0.01, 10, 9, out(), warm,
         fitted_surface);

    const Values scattered_x = list(0, 1, 2, 3, 0.1, 1.2, 2.1, 2.9, 0.2, 0.9, 1.8, 3, 0, 1.1, 2, 2.7, 1.5, 2.5);
    const Values scattered_y = list(0, 0.1, 0.2, 0, 1, 1.1, 1.2, 0.9, 2, 1.9, 2.2, 2.1, 3, 2.9, 2.7, 3, 1.4, 0.6);
    CALL(e02ddc, Xel_Cold, extent(18), scattered_x, scattered_y, numbers(18), numbers(18), 0.001, 9, 9, out(), out(),
         out(), fitted_surface);

    CALL(e02adc, extent(6), 3, extent(3), x, numbers(6), numbers(6), out(9), out(3));
    CALL(e02aec, extent(4), numbers(4), 0.3, out());
    CALL(e02afc, extent(4), numbers(4), out(4));
}
