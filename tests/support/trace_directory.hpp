// The file of traces, XelDebug_file, stands where the program runs. Here that is a directory of the test's own.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

namespace xel::test {

class TraceDirectory {
public:
    TraceDirectory() : back_(std::filesystem::current_path())
    {
        std::filesystem::create_directory(here_);
        std::filesystem::current_path(here_);
    }
    ~TraceDirectory()
    {
        std::filesystem::current_path(back_);
        std::filesystem::remove_all(here_);
    }

    std::string traces() const
    {
        std::ostringstream all;
        all << std::ifstream("XelDebug_file").rdbuf();
        return all.str();
    }

private:
    const std::filesystem::path back_, here_ = testing::TempDir() + "xel_trace_" + std::to_string(getpid());
};

}  // namespace xel::test
