/*
 * Calls the complex arithmetic of a02, the sorting and ranking of m01 and a few helpers of x03 and
 * x04 on fixed values. Functions that are not called here are named to leave_out with the reason,
 * so the list still accounts for them.
 */
#include "xel/frame.h"

#include "sweep/sweep.hpp"
#include "xel/a02.h"
#include "xel/m01.h"

namespace {

Integer compare(const void* a, const void* b)
{
    const double x = *static_cast<const double*>(a), y = *static_cast<const double*>(b);
    return x < y ? -1 : x > y;
}

}  // namespace

SWEEP("frame", "a02", "m01")
{
    const Complex z{1.3, 0.7}, w{0.4, -2.1};
    CALL(a02bac, 1.3, 0.7);
    CALL(a02bbc, z);
    CALL(a02bcc, z);
    CALL(a02cac, z, w);
    CALL(a02cbc, z, w);
    CALL(a02ccc, z, w);
    CALL(a02cdc, z, w);
    CALL(a02cec, z);
    CALL(a02cfc, z);
    CALL(a02cgc, z, w);
    CALL(a02chc, z, w);
    CALL(a02dac, z);
    CALL(a02dbc, z);
    CALL(a02dcc, z);
    CALL(a02ddc, z, 3);
    CALL(a02dec, z, 0.3);
    CALL(a02dfc, z, w);
    CALL(a02dgc, z);
    CALL(a02dhc, z);
    CALL(a02djc, z);
    CALL(a02dkc, z);
    CALL(a02dlc, z);
    CALL(a02eic, z, 0.3);
    CALL(a02ejc, z, 0.3);

    constexpr Integer n = 6, size = sizeof(double);
    CALL(m01cac, numbers(n), n, Xel_Ascending);
    // The first size is that of an element and the second the distance between elements; being
    // equal, they describe an array without gaps.
    CALL(m01csc, numbers(n), n, size, trusted(size), compare, Xel_Ascending);
    CALL(m01ctc, numbers(n), n, size, trusted(size), compare, Xel_Ascending);
    CALL(m01dsc, numbers(n), n, trusted(size), compare, Xel_Ascending, out(n));
    CALL(m01zac, list(2, 0, 1), 3);
    CALL(m01esc, numbers(3), 3, size, size, list(2, 0, 1));
    // The bounds 1 and 3 fit a list that counts from one; the permutations in the two calls above
    // count from zero.
    CALL(m01zbc, list(2, 3, 1), 1, extent(3), out());
    leave_out("m01cuc", "a linked list has tests of its own");
    leave_out("m01fsc", "gives an address");

    CALL(x03aac, numbers(n), n, numbers(n), n, extent(n), extent(1), extent(1), 0.3, 0.4, out(), out(), TRUE);
    CALL(x04mac, "Xel_Ascending");
    CALL(x04mbc, "XE_INT_ARG_LT");
    for (const char* name : {"p01acc", "x04bbc", "x04bcc", "x04bdc", "x04bbz", "x04bcz", "x04caz", "x04bav", "x04baw",
                             "x04baz", "x04bay", "x04bax", "x04bau", "a00aac", "a00abc", "x05aac"})
        leave_out(name, "memory, texts and files");
    for (const char* name : {"x01aaf_f", "x02ahc", "x02ajc", "x02akc", "x02alc", "x02amc", "x02anc", "x02dac"})
        leave_out(name, "a constant");
}
