// The functions with a failure indicator, beside those with an error record.
#include <gtest/gtest.h>

#include "support/twins.hpp"
#include "xel/internal/s14.h"
#include "xel/internal/s17.h"
#include "xel/internal/s21.h"

using namespace xel::test;

TEST(SpecialWorkers, GiveTheSameWithAFailureIndicator)
{
    // These are passed to the forms with an indicator where the others get an ErrorRecord. The
    // comparisons are for equality, without a tolerance, so both forms have to agree to the last
    // bit.
    const Out<Integer> ifail(1);
    const Out<Complex> value(1);
    const Complex z{0.75, 0.5};
    EXPECT_EQ(left_by(s14aef_f, 2.5, 3, ifail), left_by(s14aec, 2.5, 3, ErrorRecord()));
    EXPECT_EQ(left_by(s14aff_f, z, 3, ifail), left_by(s14afc, z, 3, ErrorRecord()));
    EXPECT_EQ(left_by(s17alf_f, 1.5, 3, 2, 1e-12, Out(3), ifail),
              left_by(s17alc, 1.5, 3, 2, 1e-12, Out(3), ErrorRecord()));
    EXPECT_EQ(left_by(s21cbf_f, z, 0.3, value, value, value, ifail),
              left_by(s21cbc, z, 0.3, value, value, value, ErrorRecord()));
    EXPECT_EQ(left_by(s21ccf_f, 3, 0.7, 0.2, ifail), left_by(s21ccc, 3, 0.7, 0.2, ErrorRecord()));
    EXPECT_EQ(left_by(s21daf_f, z, 0.6, 2.0, 5.0, ifail), left_by(s21dac, z, 0.6, 2.0, 5.0, ErrorRecord()));
}

TEST(SpecialWorkers, ContinueKToTheLeft)
{
    // Both calls get the same limits, except that ordlim goes to s17dlz_f alone. The tolerance
    // 2^-53 is half the spacing of doubles just above 1.
    constexpr double asymlim = 30.0, ordlim = 85.0, tol = 0x1p-53, explim = 700.0, scalelim = 664.0;
    // The negative real part puts z in the left half of the plane, which is the region this test
    // is about.
    const Complex z{-20.0, 15.0};
    const Out<Complex> k(3);
    const Out<Integer> nzero(1);
    EXPECT_EQ(left_by(s17dgz_f, z, 0.4, 2, -1, 3, k, nzero, asymlim, tol, explim, scalelim),
              left_by(s17dlz_f, z, 0.4, 2, -1, 3, k, nzero, asymlim, ordlim, tol, explim, scalelim));
}
