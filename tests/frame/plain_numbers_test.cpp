// Numbers in messages and printed output, in a program whose locale writes them with a comma.
#include <gtest/gtest.h>

#include <cstdio>
#include <cstring>
#include <string>

#include "frame/ifail.hpp"
#include "frame/output.hpp"
#include "frame/report.hpp"
#include "support/decimal_comma.hpp"
#include "support/error_record.hpp"

// One test under a locale that writes a decimal comma: it formats 2.5 through the library's text,
// its error messages and its printed output, and expects a point in each.
TEST(PlainNumbers, HaveAPointUnderEveryLocale)
{
    const xel::test::DecimalComma comma;
    if (!comma) GTEST_SKIP() << "no locale with a decimal comma can be made here";
    const auto callers_number = [] {
        char text[8];
        std::snprintf(text, sizeof text, "%g", 2.5);
        return std::string(text);
    };
    // Proves first that the comma is in force, since the later checks would pass under a plain
    // locale whatever the library did.
    ASSERT_EQ(callers_number(), "2,5");

    EXPECT_STREQ(xel::Text("%g", 2.5), "2.5");

    xel::test::ErrorRecord fail;
    xel::Report("f", &fail).at_least("x", 2.5, 3.0, "3.0");
    EXPECT_TRUE(fail.says("x = 2.5")) << fail.message;

    Xel_OutFile file{};
    std::strcpy(file.name, "stdout");
    testing::internal::CaptureStdout();
    xel::print<xel::e04_formats, XM_OPTIM_TOL>(&file, nullptr, 2.5);
    Integer ifail = 111;
    xel::IfailReport("F", &ifail).error(2, "x = %g", 2.5);
    const std::string printed = testing::internal::GetCapturedStdout();
    EXPECT_NE(printed.find(" 2.50e+00"), std::string::npos) << printed;
    EXPECT_NE(printed.find("x = 2.5"), std::string::npos) << printed;

    // The caller's own formatting must still write the comma afterwards, so a lasting switch of
    // locale fails here.
    EXPECT_EQ(callers_number(), "2,5");
}
