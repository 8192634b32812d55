// Printed output: the output-file record, the plain files and the banner.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

#include "frame/output.hpp"
#include "support/error_record.hpp"

using testing::internal::CaptureStderr;
using testing::internal::CaptureStdout;
using testing::internal::GetCapturedStderr;
using testing::internal::GetCapturedStdout;

namespace {

// The name is copied and has to fit the record's array, whereas the chapter is kept as a pointer
// and must outlive the record. The rest starts at zero.
Xel_OutFile out_file(const std::string& name, const char* chapter = "E04")
{
    Xel_OutFile file{};
    std::strcpy(file.name, name.c_str());
    file.chapter = chapter;
    return file;
}

std::string contents(const std::string& name)
{
    std::stringstream text;
    text << std::ifstream(name).rdbuf();
    return text.str();
}

// A file of one test, removed with it.
struct TemporaryFile {
    // The process number keeps test processes that run side by side apart.
    std::string name = testing::TempDir() + "xel_output_" + std::to_string(getpid());
    TemporaryFile() { std::remove(name.c_str()); }
    ~TemporaryFile() { std::remove(name.c_str()); }
};

}  // namespace

TEST(Output, AppendsToFilesAndStandardStreams)
{
    const TemporaryFile temporary;
    std::ofstream(temporary.name) << "earlier\n";
    Xel_OutFile file = out_file(temporary.name);
    // x04bav ends its text with a new line and x04baw does not. The text is no format: "%s" comes
    // out as it stands.
    x04bav(&file, "100%s");
    x04baw(&file, "a");
    x04baw(&file, "b");
    EXPECT_EQ(file.status, 0);
    // Read back while the record is still in use, so the text must have reached the file by the
    // end of each call.
    EXPECT_EQ(contents(temporary.name), "earlier\n100%s\nab");

    Xel_OutFile out = out_file("stdout"), error = out_file("stderr");
    CaptureStdout();
    CaptureStderr();
    // Written twice, as closing a standard stream after the first text would lose the second.
    for (int i = 0; i < 2; ++i) {
        x04bav(&out, "out");
        x04bav(&error, "error");
    }
    EXPECT_EQ(GetCapturedStdout(), "out\nout\n");
    EXPECT_EQ(GetCapturedStderr(), "error\nerror\n");
}

TEST(Output, KeepsTheFirstFailureAndFallsSilent)
{
    const std::string long_text(100000, 'x');
    // /dev/full takes a file's opening but refuses its data. One character waits in the buffer
    // until the file is closed, while 100000 overflow the buffer and fail during the write, hence
    // the two codes.
    const struct {
        const char* name;
        const char* text;
        Integer status;
    } cases[] = {
        {"stdin", "a", XE_NOT_APPEND_FILE},
        {"/nowhere/file", "a", XE_NOT_APPEND_FILE},
        {"/dev/full", "a", XE_NOT_CLOSE_FILE},  // the text was still in the buffer
        {"/dev/full", long_text.c_str(), XE_WRITE_ERROR},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Xel_OutFile file = out_file(c.name);
        x04baw(&file, c.text);
        EXPECT_EQ(file.status, c.status);
        // The record now names a stream that works and counts as not yet opened, so the stored
        // status alone can keep it silent.
        std::strcpy(file.name, "stdout");
        file.opened = FALSE;
        CaptureStdout();
        x04baw(&file, "more");
        EXPECT_EQ(GetCapturedStdout(), "");
        EXPECT_EQ(file.status, c.status);
    }
}

TEST(Output, IsTriedBeforehandButForStandardStreams)
{
    xel::test::ErrorRecord fail;
    const xel::Report report("e04mfc", &fail);
    for (const char* name : {"stdout", "stderr"}) EXPECT_TRUE(xel::writable(name, report));
    // The trial must not create files that bear the names of the streams.
    EXPECT_FALSE(std::filesystem::exists("stdout") || std::filesystem::exists("stderr"));
    // Linux allows a file name 255 characters, so 600 cannot be opened.
    const std::string long_name(600, 'a');
    for (const char* name : {"stdin", "/no/such/folder/file", long_name.c_str()}) {
        EXPECT_FALSE(xel::writable(name, report));
        EXPECT_EQ(fail.code, XE_NOT_APPEND_FILE);
    }
}

TEST(ChapterMessages, LoseTheirKey)
{
    // The key ends at the first colon and goes with the blank behind it; a text without a colon is
    // printed whole. With no message the text is looked up by chapter and code, and a code outside
    // the chapter's list, such as -1 or INT32_MAX, prints nothing.
    const struct {
        const char* chapter;
        const char* message;
        Integer code;
        const char* printed;
    } cases[] = {
        {"E04", "XM_OPTIM_TOL: optim_tol", 0, "optim_tol"},
        {"E04", nullptr, XM_E04_DUMMY, "Dummy message for Chapter e04\n"},
        {"H02", nullptr, XM_H02_DUMMY, "Dummy message for Chapter h02"},
        {"E04", "no key", 0, "no key"},
        {"E04", "ends in its colon:", 0, ""},
        {"G12", "XM: x", 0, "x"},
        {"G12", nullptr, 0, ""},
        {"G03", nullptr, -1, ""},
        {"G03", nullptr, INT32_MAX, ""},
    };
    for (const auto& c : cases) {
        Xel_OutFile file = out_file("stdout", c.chapter);
        CaptureStdout();
        x04baz(&file, c.message, c.code, nullptr);
        EXPECT_EQ(GetCapturedStdout(), c.printed);
    }
}

TEST(ChapterMessages, ObeyTheirControl)
{
    static std::string seen;
    Xel_PrintControl control{};
    control.value = 5;
    // Needs static storage for what it writes, as it may not capture.
    control.callback = [](char* message, Integer code, Integer value) {
        seen = std::string(message) + std::to_string(code) + std::to_string(value);
    };
    Xel_OutFile file = out_file("stdout");
    CaptureStdout();
    // The callback replaces the printing: it gets the message with its key, then the code 7 and
    // the control's value 5, which join to "XM: x75". The file is not even opened.
    x04baz(&file, "XM: x", 7, &control);
    EXPECT_EQ(GetCapturedStdout(), "");
    EXPECT_EQ(seen, "XM: x75");
    EXPECT_FALSE(file.opened);
}

TEST(ChapterMessages, FillInTextsOfAnyLength)
{
    Xel_OutFile file = out_file("stdout");
    // Unlike the messages of an error record, printed texts are not cut at 511 characters. The
    // rule below the heading keeps its length.
    const std::string name(5000, 'n');
    CaptureStdout();
    xel::print<xel::e04_formats, XM_OPT_RES>(&file, nullptr, "e04xxc");
    xel::print<xel::e04_formats, XM_OPT_RES>(&file, nullptr, name.c_str());
    const std::string head = "\nResults from ", rule = ":\n-------------------\n";
    EXPECT_EQ(GetCapturedStdout(), head + "e04xxc" + rule + head + name + rule);
}

TEST(PlainFiles, AreReadWrittenOrEndTheProcess)
{
    const TemporaryFile temporary;
    // Neither call adds a new line, and the second appends to the first.
    x04bay(temporary.name.c_str(), "one ");
    x04bay(temporary.name.c_str(), "two");
    FILE* const stream = x04bax(temporary.name.c_str());
    char text[20] = "";
    EXPECT_EQ(std::fgets(text, sizeof text, stream), text);
    EXPECT_STREQ(text, "one two");
    EXPECT_EQ(x04bau(stream), 0);

    // No name means standard input, which x04bau must leave open for the rest of the process.
    EXPECT_EQ(x04bax(nullptr), stdin);
    x04bau(stdin);
    // fcntl gives -1 for a descriptor that is closed.
    EXPECT_NE(fcntl(0, F_GETFD), -1);  // still open

    const testing::ExitedWithCode failure(1);
    // These functions have no record to hold a status, so a failure is told on standard error and
    // ends the process with status 1.
    EXPECT_EXIT(x04bay("/nowhere/file", "a"), failure, "Unable To Open Output File: /nowhere/file\n");
    EXPECT_EXIT(x04bay("/dev/full", "a"), failure, "Unable To Close the Output File: /dev/full\n");
    EXPECT_EXIT(x04bay("/dev/full", std::string(100000, 'x').c_str()), failure,
                "Unable To Write to the Output File: /dev/full\n");
    EXPECT_EXIT(x04bax("/nowhere/file"), failure, "Unable To Open Input File: /nowhere/file");
}

TEST(Banner, IsPrintedAndAppended)
{
    CaptureStdout();
    a00aac();
    const std::string printed = GetCapturedStdout();
    // Searching backwards from position 0 can match only at the very start, so this tests the
    // prefix. The fourth line is left open and merely counted below.
    EXPECT_EQ(printed.rfind("*** XEL C Library Implementation ***\n     Linux (Intel), RedHat 6.0\n"
                            "    Implementation code (QTVWR06KP)\n    ",
                            0),
              0u);
    EXPECT_EQ(std::count(printed.begin(), printed.end(), '\n'), 4);

    CaptureStdout();
    // Null sends the banner to standard output; a name appends it to that file, so two calls leave
    // it there twice.
    a00abc(nullptr);
    EXPECT_EQ(GetCapturedStdout(), printed);
    const TemporaryFile temporary;
    a00abc(temporary.name.c_str());
    a00abc(temporary.name.c_str());
    EXPECT_EQ(contents(temporary.name), printed + printed);
}
