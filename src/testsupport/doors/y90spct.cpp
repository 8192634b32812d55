// y90spc: multiplies the factors in an envelope by a full matrix.
#include <algorithm>

#include "testsupport/band_tools.hpp"
#include "xel/y90.h"

// Turns job into a choice of envelope factors and multiplies them by the full matrix b into c,
// with w as a further array.
void y90spc(Integer job, Integer m, Integer n, const Integer ip[], const double al[], const double d[],
            const double b[], Integer tdb, double c[], Integer tdc, double w[], Integer tdw)
{
    // Job 1 takes all three factors, job 4 leaves out the diagonal, and job 7 uses the envelope as
    // a whole matrix.
    constexpr xel::testsupport::EnvelopeFactors jobs[] = {
        {true, true, true},
        {true, true, false},
        {false, true, true},
        {true, false, true},
        {true, false, false},
        {false, false, true},
        {.lower = false, .diagonal = false, .transposed = false, .whole = true}};
    // Clamping keeps the index inside the table: job 0 acts as 1 and job 9 as 7.
    xel::testsupport::multiply_by_envelope(jobs[std::clamp<Integer>(job, 1, 7) - 1], {m, ip, al}, d, n, {b, tdb},
                                           {c, tdc}, {w, tdw});
}
