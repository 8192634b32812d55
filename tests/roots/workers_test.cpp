// The workers that only translate arguments, beside functions that do the same.
#include <gtest/gtest.h>

#include "support/twins.hpp"
#include "xel/a02.h"
#include "xel/internal/c02.h"
#include "xel/internal/c05.h"

using namespace xel::test;

namespace {

// The circle of radius 2 and the cubic x1 = x0^3. At the starting point {1.0, 0.5} used below this
// gives 1 + 0.25 - 4 = -2.75 and 0.5 - 1 = -0.5, the numbers in `values` there, so the two have to
// change together.
void circle_and_curve(Integer, const double x[], double f[], Integer*)
{
    f[0] = x[0] * x[0] + x[1] * x[1] - 4.0;
    f[1] = x[1] - x[0] * x[0] * x[0];
}
void circle_and_curve(Integer n, const double x[], double f[], Integer* flag, Xel_Comm*)
{
    circle_and_curve(n, x, f, flag);
}
void with_jacobian(Integer n, const double x[], double f[], double jacobian[], Integer td, Integer* flag)
{
    // A flag of 2 asks for the Jacobian and leaves f alone; with another flag f is filled and the
    // Jacobian stays as it was.
    if (*flag != 2) return circle_and_curve(n, x, f, flag);
    jacobian[0] = 2.0 * x[0];
    jacobian[1] = 2.0 * x[1];
    // td is the distance between rows. With a td of 3 the elements 0, 1, 3 and 4 are written, and
    // 2 and 5 are padding.
    jacobian[td] = -3.0 * x[0] * x[0];
    jacobian[td + 1] = 1.0;
}
void with_jacobian(Integer n, const double x[], double f[], double jacobian[], Integer td, Integer* flag, Xel_Comm*)
{
    with_jacobian(n, x, f, jacobian, td, flag);
}

}  // namespace

TEST(RootWorkers, FindTheZerosOfPolynomials)
{
    const Boolean scale = TRUE;
    const std::vector<double> a = {1.0, -3.0, 5.0, 7.0};
    const std::vector<Complex> c = {{1.0, 2.0}, {0.0, -3.0}, {5.0, 1.0}, {-2.0, 7.0}}, x = {{1.0, 2.0}},
                               y = {{3.0, -5.0}};
    const Out<Complex> z(3);
    const Out<Integer> ierr(1);
    // In this pair and the next, one routine takes scale by address and an integer for failures,
    // the other scale by value and an error record. A cubic has four coefficients and three zeros.
    EXPECT_EQ(left_by(c02afz, c, 3, &scale, z, ierr), left_by(c02afc, 3, c, scale, z, ErrorRecord()));
    EXPECT_EQ(left_by(c02agz, a, 3, &scale, Out(6), ierr), left_by(c02agc, 3, a, scale, Out(6), ErrorRecord()));
    EXPECT_EQ(left_by(c02afw, x, y, Out<Complex>(1), std::vector<Boolean>(1)), left_by(a02cdc, x[0], y[0]));
}

TEST(RootWorkers, SolveSystemsOfEquations)
{
    Xel_Comm comm{};
    // The type of the pointer picks the overload, so f and f_comm share an initialiser but point
    // to different functions.
    const Xel_Equations f = circle_and_curve;
    const Xel_EquationsWithComm f_comm = circle_and_curve;
    const Xel_EquationsJacobian j = with_jacobian;
    const Xel_EquationsJacobianWithComm j_comm = with_jacobian;
    const Out x(std::vector{1.0, 0.5}), scale(std::vector{1.0, 3.0}), two(2), three(3), matrix(6);
    const std::vector<double> values = {-2.75, -0.5}, w(2);
    const Out<Integer> flag(1);

    // Within a pair the calls differ in the callback and in the closing &comm; another argument
    // must be changed on both sides.
    EXPECT_EQ(left_by(c05ncv, f, 2, x, values, matrix, 3, flag, 1, 0, 1e-9, w, w),
              left_by(c05tcv, f_comm, 2, x, values, matrix, 3, flag, 1, 0, 1e-9, w, w, &comm));
    EXPECT_EQ(left_by(c05ncs, f, 2, x, two, 1e-10, 50, 0, 1, 1e-9, scale, 2, 0.1, 0, flag, flag, matrix, 3, three, two,
                      w, w, w, w),
              left_by(c05tcs, f_comm, 2, x, two, 1e-10, 50, 0, 1, 1e-9, scale, 2, 0.1, 0, flag, flag, matrix, 3, three,
                      two, w, w, w, w, &comm));
    EXPECT_EQ(
        left_by(c05pcz, j, 2, x, two, matrix, 3, 1e-10, 50, scale, 2, 0.1, 0, flag, flag, flag, three, two, w, w, w, w),
        left_by(c05ucz, j_comm, 2, x, two, matrix, 3, 1e-10, 50, scale, 2, 0.1, 0, flag, flag, flag, three, two, w, w,
                w, w, &comm));
}
