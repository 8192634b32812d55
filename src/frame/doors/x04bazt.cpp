// x04baz: prints a message of a chapter through an output-file record, less its key.
#include <cstring>
#include <span>

#include "frame/output.hpp"

namespace {

// A print format of a chapter, or NULL where it has none with this code.
const char* format_of(const char* chapter, Integer code)
{
    const struct {
        const char* tag;
        std::span<const char* const> formats;
    } chapters[] = {
        {"E04", xel::e04_formats}, {"G13", xel::g13_formats}, {"G02", xel::g02_formats},
        {"G03", xel::g03_formats}, {"H02", xel::h02_formats},
    };
    for (const auto& entry : chapters)
        if (std::strcmp(chapter, entry.tag) == 0 && code >= 0 && std::size_t(code) < entry.formats.size())
            return entry.formats[code];
    return nullptr;
}

// The text behind "KEY: "; a message without a colon is all text.
const char* without_key(const char* message)
{
    const char* const colon = std::strchr(message, ':');
    if (colon == nullptr) return message;
    return colon[1] == '\0' ? colon + 1 : colon + 2;
}

}  // namespace

void x04baz(Xel_OutFile* file, const char* message, Integer code, const Xel_PrintControl* control)
{
    if (message == nullptr) message = format_of(file->chapter, code);
    if (message == nullptr) return;
    if (control == nullptr || control->print) xel::write(*file, without_key(message), "");
    if (control != nullptr && control->callback != nullptr && file->status == 0)
        control->callback(const_cast<char*>(message), code, control->value);
}
