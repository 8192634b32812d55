// The error record, p01acc and the message list.
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <string>

#include "frame/report.hpp"
#include "support/error_record.hpp"
#include "xel/frame.h"

using xel::test::ErrorRecord;

TEST(ErrorRecord, StoresCodeThenCallsHandlerThenStoresMessage)
{
    // A lambda converts to a plain function pointer only if it captures nothing, so what the
    // handler reads and writes has to be static.
    static std::string seen;
    static ErrorRecord fail;
    fail.handler = [](char* message, Integer code, char* routine) {
        // The handler notes both what it is passed and what the record holds at that moment. The
        // record already has the code 0 but still the text "earlier", which fixes the order: code,
        // handler, message.
        seen =
            std::to_string(code) + "|" + std::to_string(fail.code) + "|" + routine + "|" + message + "|" + fail.message;
    };
    std::strcpy(fail.message, "earlier");

    testing::internal::CaptureStderr();
    // With no message given, the text comes from the list, under the code.
    p01acc(nullptr, XE_NOERROR, "f04arc", &fail);

    EXPECT_EQ(seen, "0|0|f04arc|XE_NOERROR:\n  No error.|earlier");
    EXPECT_STREQ(fail.message, "XE_NOERROR:\n  No error.");
    p01acc("XE_SINGULAR:\n  text", XE_SINGULAR, "f04arc", &fail);
    EXPECT_STREQ(fail.message, "XE_SINGULAR:\n  text");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

TEST(ErrorRecord, KeepsAnOverlongMessageCutAndAcceptsItsOwn)
{
    ErrorRecord fail;
    // 2003 characters go in and 511 stay, which leaves room for the terminating null in 512.
    const std::string overlong = "XE_" + std::string(2000, 'a');
    p01acc(overlong.c_str(), 5, "r", &fail);
    EXPECT_EQ(std::string(fail.message), overlong.substr(0, 511));

    // Source and destination overlap here, as the text lies inside the record's own buffer. Moved
    // to the front it must lose nothing: 511 - 3 = 508 characters.
    p01acc(fail.message + 3, 5, "r", &fail);
    EXPECT_EQ(std::string(fail.message), overlong.substr(3, 508));
}

TEST(ErrorRecord, HasNoTextForACodeOutsideTheList)
{
    // XE_CODE_COUNT is the first index behind the codes, and the others lie far outside. The code
    // is stored all the same, while the older message is cleared rather than left to mislead.
    for (const Integer code : {-1, Integer{XE_CODE_COUNT}, INT32_MAX, INT32_MIN}) {
        ErrorRecord fail;
        std::strcpy(fail.message, "earlier");
        p01acc(nullptr, code, "r", &fail);
        EXPECT_EQ(fail.code, code);
        EXPECT_STREQ(fail.message, "");
    }
}

TEST(ErrorRecord, PrintsErrorsAndWarningsByTheirName)
{
    // The heading follows the text and not the code, which is 9 throughout. In these cases a
    // capital E makes it an error: "abcdeE" is one, while "abcde" and the empty message are
    // warnings.
    const struct {
        const char* message;
        const char* head;
    } cases[] = {
        {"XE_A:\n  b", "Error detected by XEL routine e04abc:\n"}, {"XW_A:\n  b", "Warning from XEL routine e04abc:\n"},
        {"abcdeE", "Error detected by XEL routine e04abc:\n"},     {"abcde", "Warning from XEL routine e04abc:\n"},
        {"abcdXE", "Error detected by XEL routine e04abc:\n"},     {"", "Warning from XEL routine e04abc:\n"},
    };
    for (const auto& c : cases) {
        ErrorRecord fail;
        // The flag need not be TRUE itself; 7 also turns printing on.
        fail.print = 7;
        testing::internal::CaptureStderr();
        p01acc(c.message, 9, "e04abc", &fail);
        EXPECT_EQ(testing::internal::GetCapturedStderr(), std::string(c.head) + c.message + "\n");
    }
}

TEST(ErrorRecord, WithoutARecordOnlySuccessReturns)
{
    // Code 0 returns even with no record to store it in.
    p01acc(nullptr, XE_NOERROR, "x", nullptr);
    // The call runs in a child process, whose exit status and standard error are matched. The text
    // is a regular expression, so its dots match any character.
    EXPECT_EXIT(p01acc(nullptr, XE_SYSTEM_TIME, "x05aac", nullptr), testing::ExitedWithCode(1),
                "Error detected by XEL routine x05aac:\nXE_SYSTEM_TIME:\n  Call to system function to obtain time has "
                "failed.\n...Program Terminated\n");
    // A warning ends the process just as an error does when no record can take it.
    EXPECT_EXIT(p01acc("XW_A:\n  b", 285, "e04abc", nullptr), testing::ExitedWithCode(1),
                "Warning from XEL routine e04abc:\nXW_A:\n  b\n...Program Terminated\n");
}

TEST(Report, FillsInMessagesAndRefusesNaN)
{
    ErrorRecord fail;
    const xel::Report report("g05xyc", &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_TRUE(report.at_least("n", 1, 1));

    // The bound itself is allowed: 1 passed above, 0 is refused.
    EXPECT_FALSE(report.at_least("n", 0, 1));
    EXPECT_STREQ(fail.message, "XE_INT_ARG_LT:\n  On entry, n must not be less than 1: n = 0.");
    EXPECT_EQ(fail.code, XE_INT_ARG_LT);
    // Every comparison with NaN is false, so the check has to ask whether x is above the bound;
    // asking whether it is below or equal would let NaN through. The bound is passed a second time
    // as the text to print.
    EXPECT_FALSE(report.above("x", std::nan(""), 0.0, "0.0"));
    EXPECT_TRUE(fail.says("On entry, x must not be less than or equal to 0.0: x = "));
    EXPECT_TRUE(report.at_most("m", 3, "n", 3));
    EXPECT_FALSE(report.at_most("m", 4, "n", 3));
    EXPECT_TRUE(fail.says("m =  4 while n =  3.\n  These parameters must satisfy m <= n."));
    // Equal values fail here, though at_most took 3 against 3.
    EXPECT_FALSE(report.above("n", 3, "k", 3));
    EXPECT_TRUE(fail.says("must satisfy n > k."));
    EXPECT_FALSE(report.above("b", std::nan(""), "a", 0.0));
    EXPECT_TRUE(fail.says("must satisfy b > a."));
    EXPECT_FALSE(report.one_of("order", 3, {Xel_Ascending, Xel_Descending}));
    EXPECT_TRUE(fail.says("parameter order had an illegal value"));
    const std::string endless(5000, 'f');
    // Filling in a name of 5000 characters must stop at the size of the record's message.
    report.error<XE_NOT_APPEND_FILE>(endless.c_str());
    EXPECT_EQ(std::strlen(fail.message), 511u);
}

TEST(Names, FindOptionsAndCodes)
{
    // Names are matched whole and with their case: "notranspose" and "XE_NOERROR:", with its
    // colon, are not found. An unknown name gives -5438 from both functions.
    EXPECT_EQ(x04mac("NoTranspose"), 1);
    EXPECT_EQ(x04mac("HermitianLower"), 26);
    EXPECT_EQ(x04mac("Xel_FeasiblePoint"), 519);
    EXPECT_EQ(x04mbc("XE_INFINITE"), 699);
    EXPECT_EQ(x04mbc("XE_ARIMA_INPUT_NPAR"), 635);
    for (const char* name : {"XE_S21_CONV", "XE_INPUT_NARMA", "XE_NOERROR:", ""})
        EXPECT_EQ(x04mbc(name), -5438) << name;
    for (const char* name : {"notranspose", ""}) EXPECT_EQ(x04mac(name), -5438) << name;
    // The list has one more entry behind its last code, an empty text.
    EXPECT_STREQ(xel_errlist[XE_CODE_COUNT], "");
}
