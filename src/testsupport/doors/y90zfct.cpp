// y90zfc: the parameters of test programs, by three letters.
#include "frame/letters.hpp"
#include "xel/y90.h"

namespace {

struct TestParameters {
    char name[3];
    Integer s, i, l, u, r;  // 0: there is none
};
constexpr TestParameters test_parameters[] = {
    {"FB", 10, 10, 3, 2, 0}, {"FD", 6, 8, 0, 0, 0},   {"FS", 20, 20, 0, 0, 0}, {"EB", 10, 10, 3, 2, 0},
    {"ED", 8, 8, 0, 0, 0},   {"ES", 20, 20, 0, 0, 0}, {"MB", 6, 6, 2, 2, 0},   {"MD", 6, 8, 0, 0, 0},
    {"MS", 10, 10, 0, 0, 0}, {"SB", 10, 10, 3, 2, 2}, {"SD", 6, 8, 0, 0, 2},   {"SS", 12, 20, 0, 0, 2},
};

}  // namespace

// The first two letters choose a row and the third a field; if no row matches, neither ival nor
// rval is written.
void y90zfc(char c1, char c2, char c3, Integer* ival, double* rval)
{
    for (const TestParameters& row : test_parameters) {
        if (!xel::same_letter(row.name[0], c1) || !xel::same_letter(row.name[1], c2)) continue;
        const char letter = xel::upper_case(c3);
        const Integer value = letter == 'S' ? row.s
                            : letter == 'I' ? row.i
                            : letter == 'L' ? row.l
                            : letter == 'U' ? row.u
                            : letter == 'R' ? row.r
                                            : 0;
        // A 0 in the table leaves ival alone: S, B, R stores 2, but F, B, R stores nothing.
        if (value != 0) *ival = value;
        // The letter A needs a known row too, though the value is the same for each.
        if (letter == 'A') *rval = 1.33;
    }
}
