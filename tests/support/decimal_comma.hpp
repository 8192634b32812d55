// A locale with a decimal comma, which this thread has while one of these lives.
#pragma once

#include <locale.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include <gtest/gtest.h>
#include <unistd.h>
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

namespace xel::test {

// Machines hardly have such a locale installed, so it is compiled into a folder of its own. Ask whether that worked.
class DecimalComma {
public:
    DecimalComma() : folder_(testing::TempDir() + "xel_locale_" + std::to_string(getpid()))
    {
        std::filesystem::create_directories(folder_);
        std::ofstream(folder_ + "/source") << "LC_NUMERIC\n"
                                              "decimal_point \",\"\n"
                                              "thousands_sep \".\"\n"
                                              "grouping 3;3\n"
                                              "END LC_NUMERIC\n";
        // It complains of the categories that the source doesn't have, and writes the rest.
        const std::string command = "localedef -c -i " + folder_ + "/source " + folder_ + "/comma >/dev/null 2>&1";
        if (std::system(command.c_str()) == -1) return;
        setenv("LOCPATH", folder_.c_str(), 1);
#ifdef __SANITIZE_ADDRESS__
        const __lsan::ScopedDisabler the_system_never_frees_the_path;
#endif
        locale_ = newlocale(LC_NUMERIC_MASK, "comma", locale_t{});
        unsetenv("LOCPATH");
        if (locale_ != locale_t{}) before_ = uselocale(locale_);
    }
    ~DecimalComma()
    {
        if (locale_ != locale_t{}) {
            uselocale(before_);
            freelocale(locale_);
        }
        std::filesystem::remove_all(folder_);
    }
    DecimalComma(const DecimalComma&) = delete;
    DecimalComma& operator=(const DecimalComma&) = delete;

    explicit operator bool() const { return locale_ != locale_t{}; }

private:
    std::string folder_;
    locale_t locale_{}, before_{};
};

}  // namespace xel::test
