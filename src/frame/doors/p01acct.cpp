// p01acc: reports the outcome of a public function into its caller's error record, or ends the process.
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string_view>

#include "frame/messages.hpp"
#include "xel/frame.h"

namespace {

// A message is an error or a warning by its name: XE_... or XW_... .
bool names_an_error(const char* message)
{
    const std::size_t length = strnlen(message, 6);
    std::size_t i = 0;
    while (i < length && i < 5 && message[i] != 'X') ++i;
    const std::size_t deciding = i < 5 && i < length ? i + 1 : 5;
    return deciding < length && message[deciding] == 'E';
}

[[gnu::cold]] void print(const char* message, const char* routine)
{
    std::fprintf(
        stderr,
        names_an_error(message) ? "Error detected by XEL routine %s:\n%s\n" : "Warning from XEL routine %s:\n%s\n",
        routine, message);
}

// The message may lie in the record itself.
void store(char (&field)[512], const char* message)
{
    const std::size_t length = strnlen(message, sizeof field - 1);
    std::memmove(field, message, length);
    field[length] = '\0';
}

// What nearly every call reports; its length is known here.
void report_success(XelError& fail)
{
    constexpr std::string_view message = xel::messages[XE_NOERROR];
    fail.code = XE_NOERROR;
    std::memcpy(fail.message, message.data(), message.size() + 1);
}

}  // namespace

void p01acc(const char* message, Integer code, const char* routine, XelError* fail)
{
    if (message == nullptr && code == XE_NOERROR && fail != nullptr && fail->handler == nullptr)
        return report_success(*fail);

    // The list ends in an empty text, which serves for codes that the list doesn't have.
    if (message == nullptr) message = xel_errlist[code >= 0 && code < XE_CODE_COUNT ? code : XE_CODE_COUNT];
    if (code != XE_NOERROR && (fail == nullptr || fail->print)) print(message, routine);

    if (fail != nullptr) {
        fail->code = code;
        if (fail->handler != nullptr) fail->handler(const_cast<char*>(message), code, const_cast<char*>(routine));
        store(fail->message, message);
    } else if (code != XE_NOERROR) {
        std::fputs("...Program Terminated\n", stderr);
        std::exit(EXIT_FAILURE);
    }
}
