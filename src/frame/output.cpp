/*
 * Appends text to the destination that a record names, opening and closing a named file for each
 * output. The first failure stays in the record's status and silences later writes. A caller can
 * test a name beforehand with writable and turn the kept status into an error with report_output.
 */
#include "frame/output.hpp"

#include <cstring>

namespace {

FILE* append_to(Xel_OutFile& file)
{
    FILE* const stream = std::fopen(file.name, "a");
    if (stream == nullptr) file.status = XE_NOT_APPEND_FILE;
    return stream;
}

// The stream of the next output, or NULL with the status set. What the name means is settled at the first output.
FILE* destination(Xel_OutFile& file)
{
    if (!file.opened) {
        file.opened = TRUE;
        if (std::strcmp(file.name, "stdout") == 0) file.to_stdout = TRUE;
        else if (std::strcmp(file.name, "stderr") == 0) file.to_stderr = TRUE;
        else if (std::strcmp(file.name, "stdin") == 0) {
            file.status = XE_NOT_APPEND_FILE;
            return nullptr;
        }
    }
    return file.to_stdout ? stdout : file.to_stderr ? stderr : append_to(file);
}

}  // namespace

void xel::write(Xel_OutFile& file, const char* text, const char* ending)
{
    if (file.status != 0) return;
    FILE* const stream = destination(file);
    if (stream == nullptr) return;

    std::fprintf(stream, "%s%s", text, ending);
    // The standard streams belong to the whole program, so they stay open.
    if (stream == stdout || stream == stderr) return;
    // The stream can be asked only before fclose ends its life.
    if (std::ferror(stream)) file.status = XE_WRITE_ERROR;
    // Buffered text may go out only now, so a full disk can surface here; an earlier write error
    // keeps precedence.
    if (std::fclose(stream) != 0 && file.status == 0) file.status = XE_NOT_CLOSE_FILE;
}

bool xel::writable(const char* name, const Report& report)
{
    if (std::strcmp(name, "stdout") == 0 || std::strcmp(name, "stderr") == 0) return true;
    // The name must fit the record's array together with its terminating null.
    const bool usable = std::strcmp(name, "stdin") != 0 && std::strlen(name) < sizeof Xel_OutFile::name;
    // Append mode creates a missing file and keeps existing contents.
    std::FILE* const file = usable ? std::fopen(name, "a") : nullptr;
    if (file == nullptr) return report.refuse<XE_NOT_APPEND_FILE>(name);
    if (std::fclose(file) == 0) return true;
    return report.refuse<XE_NOT_CLOSE_FILE>(name);
}

void xel::report_output(const Xel_OutFile& output, const Report& report)
{
    if (output.status == XE_NOT_APPEND_FILE) report.error<XE_NOT_APPEND_FILE>(output.name);
    if (output.status == XE_NOT_CLOSE_FILE) report.error<XE_NOT_CLOSE_FILE>(output.name);
    if (output.status == XE_WRITE_ERROR) report.error<XE_WRITE_ERROR>(output.name);
}
