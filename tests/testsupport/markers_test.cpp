/*
 * Runs the text and error helpers on temporary files and compares what they leave behind. Markers
 * and reported errors are read back from a file, the line helpers are judged by the copied text or
 * by the next character in the stream, and message names by the returned string and the state of
 * the error record.
 */
#include <gtest/gtest.h>

#include <cstdio>
#include <cstring>
#include <string>

#include "support/error_record.hpp"
#include "support/temporary_file.hpp"
#include "xel/y07.h"
#include "xel/y99.h"

namespace {

using xel::test::ErrorRecord;
using xel::test::TemporaryFile;

TEST(Markers, StandAloneButForTheFirst)
{
    const TemporaryFile file;
    y07abc(file.name());
    y07acc(file.name());
    y07aac(file.name());
    // A reverse search from position 0 can match only at the start, so this tests the beginning
    // and leaves the rest of the text open.
    EXPECT_EQ(file.text().rfind(".--.\n.+-.\n.++.\n*** XEL C Library", 0), 0u) << file.text();
}

TEST(DataLines, AreCopiedAfterWhatAFormattedReadLeaves)
{
    // After two numbers are read, a blank rest of the line is dropped and the next line is copied,
    // even an empty one. A rest with text in it is copied itself, and at the end of the data
    // nothing is.
    const struct {
        const char *data, *copied;
    } cases[] = {
        {"1 2\n  A title\nnext\n", "  A title\n"}, {"1 2  \n\n\n", "\n"}, {"1 2", ""}, {"1 2 rest\nnext\n", " rest\n"}};
    for (const auto& c : cases) {
        const TemporaryFile data(c.data), copy("");
        FILE* const stream = std::fopen(data.name(), "r");
        int a, b;
        ASSERT_EQ(std::fscanf(stream, "%d%d", &a, &b), 2);
        y07aec(stream, copy.name());
        std::fclose(stream);
        EXPECT_EQ(copy.text(), c.copied) << c.data;
    }
}

TEST(DataLines, AreSkippedUpToTheirEnd)
{
    const TemporaryFile data("some words\nnext\n");
    FILE* const stream = std::fopen(data.name(), "r");
    y07adc(stream);
    // The line end itself stays in the stream.
    EXPECT_EQ(std::fgetc(stream), '\n');
    std::fclose(stream);
}

TEST(ReportedErrors, GoToTheResultFile)
{
    const TemporaryFile file("");
    global_resfile = file.name();
    y99aac("nothing", 0, "f04arc");
    // Only this report reaches the file, as the code 0 before it writes nothing.
    y99aac("XE_SINGULAR", 5, "f04arc");
    // The pointer is global and outlives this test, so without the reset later reports would still
    // go to this name.
    global_resfile = nullptr;
    EXPECT_EQ(file.text(), "\nError from f04arc.\nXE_SINGULAR\n\n");
}

TEST(ReportedErrors, AreNamedByTheirMessages)
{
    ErrorRecord fail;
    EXPECT_STREQ(y99abc(0, "XE_NOERROR:\n  No error.", &fail), "XE_NOERROR");
    EXPECT_STREQ(y99abc(0, ": text", &fail), "");
    EXPECT_EQ(fail.code, -1) << "untouched";

    // Without a colon there is no name to cut out, so the result is the record's own message, with
    // the code set to match.
    EXPECT_STREQ(y99abc(0, "no name", &fail), fail.message);
    EXPECT_EQ(fail.code, XE_ERR_MSG_STRING);
    EXPECT_TRUE(fail.says("\"no name\""));
    EXPECT_EQ(y99abc(XE_CODE_NOT_SET, "XE_NOERROR:", &fail), nullptr);
    EXPECT_EQ(fail.code, XE_CODE_NOT_SET);

    const std::string endless(2000, 'x');
    EXPECT_LT(std::strlen(y99abc(0, endless.c_str(), &fail)), sizeof y99_buf);
}

}  // namespace
