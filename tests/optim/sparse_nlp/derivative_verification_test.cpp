// What e04ugc makes of the derivatives that it gets.
#include <gtest/gtest.h>

#include <vector>

#include "support/error_record.hpp"
#include "xel/e04.h"

namespace {

// x^2 + 3 y, whose second derivative is in the matrix; and what stands in its place when the function is called.
void parabola(Integer, Integer, Integer, const double x[], double c[], double jacobian[], Xel_Comm* comm)
{
    static_cast<std::vector<double>*>(comm->user_data)->push_back(jacobian[1]);
    c[0] = x[0] * x[0] + 3 * x[1];
    if (comm->flag == 2) jacobian[0] = 2 * x[0];
}

TEST(DerivativeVerification, ConstantsAreInPlaceFromTheSecondCall)
{
    const double a[] = {0, 3, 1}, bl[] = {-1e20, 0, 2, -1e20}, bu[] = {1e20, 5, 1e20, 1e20};
    const Integer ha[] = {1, 1, 2}, ka[] = {0, 1, 3};
    double xs[] = {1, 1, 0, 0}, sinf, f;
    Integer ninf;
    std::vector<double> found;
    Xel_Comm comm{};
    comm.user_data = &found;
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    options.print_deriv = Xel_D_NoPrint;
    options.verify_grad = Xel_NoCheck;
    xel::test::ErrorRecord fail;
    e04ugc(parabola, nullptr, 2, 2, 1, 0, 2, 2, 3, a, ha, ka, bl, bu, xs, &ninf, &sinf, &f, &comm, &options, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(f, 0, 1e-7);  // y is least where x is large
    ASSERT_GE(found.size(), 2u);
    EXPECT_EQ(found[0], -111111.0);
    EXPECT_EQ(found[1], 3);
    e04xzc(&options, "all", nullptr);
}

}  // namespace
