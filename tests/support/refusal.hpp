// What a kernel does with an illegal argument.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "xel/types.h"

namespace xel::test {

// The kernel reports the position under its name. One with a failure indicator (a worker) ends the process.
template <class Call>
void expect_refusal(const std::string& name, int position, bool worker, Call call)
{
    const std::string number = std::to_string(position);
    if (worker) {
        EXPECT_DEATH(call(), "On entry to " + name + " parameter number +" + number + " had");
        return;
    }
    testing::internal::CaptureStderr();
    call();
    const std::string report = testing::internal::GetCapturedStderr();
    EXPECT_NE(report.find(name), std::string::npos) << report;
    EXPECT_NE(report.find("parameter number " + number + " had"), std::string::npos) << name << ": " << report;
}

// The same for a kernel that answers with INFO and goes on; the report may leave two places for the number.
template <class Call>
void expect_info(const std::string& name, int position, Call call)
{
    SCOPED_TRACE(name + ", " + std::to_string(position));
    Integer info = 7;
    testing::internal::CaptureStderr();
    testing::internal::CaptureStdout();
    call(&info);
    testing::internal::GetCapturedStdout();
    const std::string report = testing::internal::GetCapturedStderr();
    EXPECT_EQ(info, -position);
    EXPECT_NE(report.find(name), std::string::npos) << report;
    EXPECT_NE(report.find(std::to_string(position) + " had an illegal value"), std::string::npos) << report;
}

}  // namespace xel::test
