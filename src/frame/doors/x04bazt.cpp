// x04baz: prints a message of a chapter through an output-file record, less its key.
#include <cstring>

#include "frame/output.hpp"

namespace {

const char* const* formats_of(const char* chapter)
{
    const struct {
        const char* tag;
        const char* const* formats;
    } chapters[] = {
        {"E04", xel_e04mesg}, {"G13", xel_g13mesg}, {"G02", xel_g02mesg}, {"G03", xel_g03mesg}, {"H02", xel_h02mesg},
    };
    for (const auto& entry : chapters)
        if (std::strcmp(chapter, entry.tag) == 0) return entry.formats;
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
    if (message == nullptr) {
        const char* const* const formats = formats_of(file->chapter);
        if (formats == nullptr) return;
        message = formats[code];
    }
    if (control == nullptr || control->print) xel::write(*file, without_key(message), "");
    if (control != nullptr && control->callback != nullptr && file->status == 0)
        control->callback(const_cast<char*>(message), code, control->value);
}
