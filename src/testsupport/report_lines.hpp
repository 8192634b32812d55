// The lines of a test program's report: who was tested, and with what outcome.
#pragma once

#include "xel/types.h"

namespace xel::testsupport {

// The two are independent, which gives four cases: a test may fail with or without warnings. Note
// the sense of the second, which is false when there were some.
struct Verdict {
    bool passed, without_warnings;
};

void report_routine(const char* file, Integer number, const char* name, const Verdict& verdict, Integer mode);
void report_joint_task(const char* file, Integer number, const char* name, const Verdict& verdict, Integer mode,
                       const char* const routines[], Integer count);

// The mode picks one text, and the name matters only for modes up to 0.
void report_header(const char* file, const char* name, Integer mode);
void report_plain_header(const char* file, const char* name, Integer mode);

// P or F as kind adds a word to the line, other letters add nothing.
void report_test(const char* file, Integer number, char kind, const Verdict& verdict, const char* title);
void report_plain_test(const char* file, Integer number, const Verdict& verdict, const char* title);
void report_test_in_capitals(Integer number, const Verdict& verdict, const char* title, Integer length);

}  // namespace xel::testsupport
