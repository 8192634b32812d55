// The reports of workers with a failure indicator, and the units that they print on.
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "xel/internal/frame.h"

namespace {

// Turns a failure indicator into what is printed and whether control returns. p01abf_f and
// p01acf_f hand back ierror at once if it is 0 or the indicator asks for silence; otherwise they
// print the message and an exit line, and finish ends the process unless the failure is soft.
// p01abw_f and p01aby_f only count and print invalid arguments, and leave the outcome to their
// caller.
constexpr Integer error_unit = 6;
// Atomic, since x04abf_f may set it in one thread while another reads it.
std::atomic<Integer> advisory_unit{6};

// What an indicator asks for when a worker has failed.
struct Request {
    // The last digit decides whether control returns, the tens digit whether a positive indicator
    // prints: 0 prints and ends the process, 1 returns silently, 11 and -1 print and return.
    explicit Request(Integer ifail)
        : text_only(ifail == -13),
          printed(ifail == 0 || ifail == -1 || text_only || (ifail > 0 && ifail / 10 % 10 != 0)),
          soft(std::abs(ifail % 10) == 1)
    {
    }
    // The order matters: text_only is set before printed, whose initializer reads it.
    bool text_only, printed, soft;
};

void print_line(const char* text) { x04baf_f(error_unit, text, static_cast<Integer>(strnlen(text, INT32_MAX))); }

void finish(const Request& request, const char* outcome)
{
    print_line(outcome);
    print_line(request.soft ? " ** XEL soft failure - control returned"
                            : " ** XEL hard failure - execution terminated");
    // For a soft failure this returns, and the caller gets ierror back.
    if (!request.soft) p01abz_f();
}

// An empty text counts as blank too.
bool blank(const char* text) { return text[std::strspn(text, " ")] == '\0'; }

// Counts an invalid argument; true when it is to be printed.
bool count_invalid(Integer ifail, Integer* ierr)
{
    // Counted even when nothing is printed, so that the caller still learns of it.
    ++*ierr;
    return !(ifail % 10 == 1 && ifail / 10 % 10 == 0);
}

}  // namespace

Integer p01abf_f(Integer ifail, Integer ierror, const char* srname, Integer nrec, const char* rec, ...)
{
    const Request request(ifail);
    if (ierror == 0 || !request.printed) return ierror;

    if (nrec != 0 && rec != nullptr) print_line(rec);
    // An indicator of -13 stops here: no exit line, and the process goes on.
    if (request.text_only) return ierror;

    char line[512];
    std::snprintf(line, sizeof line, " ** ABNORMAL EXIT from XEL Library routine %s: IFAIL =%6ld **", srname,
                  static_cast<long>(ierror));
    finish(request, line);
    return ierror;
}

Integer p01acf_f(Integer ifail, Integer ierror, const char* srname, const char* varbl, Integer nrec, const char* rec,
                 ...)
{
    const Request request(ifail);
    if (ierror == 0 || !request.printed) return ierror;

    if (nrec != 0 && rec != nullptr) std::fprintf(stderr, "%s\n", rec);
    if (request.text_only) return ierror;

    char line[512];
    if (blank(varbl)) std::snprintf(line, sizeof line, " ** ABNORMAL EXIT from XEL Library routine %6.6s", srname);
    else
        std::snprintf(line, sizeof line, " ** ABNORMAL EXIT from XEL Library routine %6.6s: %s = %6ld", srname, varbl,
                      static_cast<long>(ierror));
    finish(request, line);
    return ierror;
}

void p01abw_f(const char* cvalue, const char* name, Integer ifail, Integer* ierr, const char* srname, ...)
{
    if (count_invalid(ifail, ierr))
        std::printf(
            "\n *****  Parameter  %s  is invalid in routine  %s  ***** \n        Value supplied is\n        %.1s\n",
            name, srname, cvalue);
}

void p01aby_f(Integer ivalue, const char* name, Integer ifail, Integer* ierr, const char* srname, ...)
{
    if (count_invalid(ifail, ierr))
        std::printf("\n *****  Parameter  %s  is invalid in routine  %s  ***** \n        Value supplied is %6ld\n",
                    name, srname, static_cast<long>(ivalue));
}

void p01abz_f() { std::exit(EXIT_FAILURE); }

void x04aaf_f(Integer iflag, Integer* nerr)
{
    if (iflag == 0) *nerr = error_unit;
}

void x04abf_f(Integer iflag, Integer* nadv)
{
    if (iflag == 0) *nadv = advisory_unit;
    // A flag of 0 reads the unit and 1 sets it; others change nothing.
    if (iflag == 1) advisory_unit = *nadv;
}

void x04baf_f(Integer nout, const char* rec, Integer len)
{
    if (nout < 0) return;
    // rec may lack a terminator if len is right. Trailing blanks go: "ab" and two blanks, with len
    // 4, print as "ab".
    std::size_t length = len > 0 ? strnlen(rec, static_cast<std::size_t>(len)) : 0;
    while (length > 0 && rec[length - 1] == ' ') --length;
    std::printf("%.*s\n", static_cast<int>(length), rec);
}
