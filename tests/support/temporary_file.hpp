// A text file that is gone with the test.
#pragma once

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

#include <gtest/gtest.h>
#include <unistd.h>

namespace xel::test {

class TemporaryFile {
public:
    // The process number keeps parallel test programs apart, the count the objects within one. No
    // file is made yet.
    TemporaryFile() : name_(testing::TempDir() + "xel_" + std::to_string(getpid()) + "_" + std::to_string(count_++)) {}
    // The stream is a temporary, so the text is written out and closed before the constructor
    // returns.
    explicit TemporaryFile(const std::string& text) : TemporaryFile() { std::ofstream(name_) << text; }
    // A file that was never made is no error to remove().
    ~TemporaryFile() { std::filesystem::remove(name_); }
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;

    const char* name() const { return name_.c_str(); }
    std::string text() const
    {
        std::ostringstream all;
        all << std::ifstream(name_).rdbuf();
        return all.str();
    }

private:
    static inline int count_ = 0;
    std::string name_;
};

}  // namespace xel::test
