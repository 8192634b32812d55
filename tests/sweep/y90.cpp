/*
 * Builds one argument list for each function it calls and gives a reason for each one it leaves
 * out. The lists share the order n and a few inputs made from it, so that strides, array lengths
 * and index values agree within a call. Band widths, envelope row starts and block sizes have
 * their own small numbers, and a change to one of these has to be carried into the array lengths
 * beside it.
 */
#include "xel/y90.h"

#include "sweep/sweep.hpp"

SWEEP("y90")
{
    const Integer n = order(), k = n - 1;
    const auto seed = list(1, 2, 3, 5);
    const auto size = trusted(n);
    const Values a = general(n, n), d = numbers(n), range = list(1, 2);

    CALL(y90tac, seed);
    CALL(y90tbc, 3, seed);
    CALL(y90ebc, 3, seed);
    CALL(y90wac, 'a', 'A');
    leave_out("y90wec", "ends the process");
    CALL(y90zfc, 'F', 'B', 'S', out(), out());

    CALL(y90shc, 'T', size, size, a, size, out(n * n), size);
    CALL(y90dhc, 'C', size, size, a, size, out(n * n), size);
    CALL(y90skc, 'X', a, size, size);
    CALL(y90dkc, 'X', a, size, size);
    // The three dimensions all equal n, so the operands are square and a transposition letter does
    // not change the rows or the stride they need.
    CALL(y90sjc, 'N', 'T', size, size, size, 0.5, a, size, a, size, 0.5, a, size);
    CALL(y90djc, 'N', 'T', size, size, size, Complex{0.5, 0.1}, a, size, a, size, Complex{0.5, 0.1}, a, size);
    CALL(y90snc, 'L', 'U', size, size, size, 0.5, a, size, a, size, 0.5, a, size);
    CALL(y90dnc, 'L', 'U', size, size, size, Complex{0.5, 0.1}, a, size, a, size, Complex{0.5, 0.1}, a, size);
    CALL(y90smc, 100.0, trusted(0), 4);
    CALL(y90dmc, list(100.0), trusted(0), 4);
    CALL(y90sgc, 'R', 20, a, size, size, size);
    CALL(y90dgc, 'R', 20, a, size, size, size);

    // Widths 1 and 1 give 1 + 1 + 1 = 3 stored diagonals. They come in as 3 rows of stride n and
    // leave as n rows of stride 3, hence 3 * n elements on both sides.
    CALL(y90sbc, trusted('D'), trusted('G'), size, size, trusted(1), trusted(1), general(3, n), size, out(3 * n),
         trusted(3));
    CALL(y90sfc, size, size, trusted(1), trusted(1), general(n, 3), trusted(3), out(3 * n), trusted(3));
    // Kind S stores only the lower side, so widths 1 and 0 make rows of 2 elements. The 2 before
    // the widths is the number of columns in the factor and in the product.
    CALL(y90scc, trusted('S'), size, size, trusted(2), trusted(1), trusted(0), general(n, 2), trusted(2), general(n, 2),
         trusted(2), out(2 * n), trusted(2));
    // Each triangular factor has its diagonal and one more, 2 elements a row, while the product
    // has a diagonal on both sides and needs 3.
    CALL(y90sec, size, 0, size, trusted(1), trusted(1), general(n, 2), trusted(2), general(n, 2), trusted(2),
         out(3 * n), trusted(3));
    CALL(y90sdc, 'F', trusted('S'), size, size, trusted(1), trusted(0), general(n, 2), trusted(2));

    // One-based starts of three rows with 1, 2 and 2 elements. The last entry, 6, is one past the
    // end, so the element arrays hold 5.
    const auto starts = trusted(list(1, 2, 4, 6));
    CALL(y90sqc, trusted(3), starts, numbers(5), numbers(3), out(5));
    CALL(y90spc, 1, trusted(3), trusted(2), starts, numbers(5), numbers(3), general(3, 2), trusted(2), out(6),
         trusted(2), work(6), trusted(2));
    CALL(y90src, 'F', trusted(3), starts, numbers(5), work(3));

    const Complex unit{1.0, 0.0};
    CALL(y90rgc, 'D', 2, size, d, range, 10.0, 1.0, out(), out(), 1, seed);
    CALL(y90cgc, 'D', 4, size, d, range, 10.0, unit, out(), out(), 1, seed);
    CALL(y90rdc, 'L', 'N', size, size, a, size, work(n), out(n), seed);
    CALL(y90cdc, 'L', 'N', size, size, a, size, work(n), out(n), seed);
    const auto swaps = trusted(std::vector<Integer>(n, k));
    CALL(y90rcc, 3, 2, size, size, out(n * n), size, out(n), range, 10.0, 1.0, out(), out(), 1, seed, 'P', 'P', swaps,
         swaps, work(n * n), size, work(n * n), size, work(n), nullptr, work(n));
    CALL(y90ccc, 2, 2, size, size, out(n * n), size, out(n), range, 10.0, unit, out(), out(), 1, seed, 'P', 'P', swaps,
         swaps, work(n * n), size, work(n * n), size, work(n), nullptr, work(n));
    CALL(y90rfc, 0, 'L', size, size, out(n * n), size, range, range, out(), out(), 1, seed);
    CALL(y90cfc, 1, 'L', size, size, out(n * n), size, range, range, out(), out(), 1, seed);

    const auto one = trusted(1);
    CALL(y90rac, trusted('G'), 2, 0, size, size, one, one, out(3 * n), size, out(n), range, range, 10.0, 1.0, out(),
         out(), 1, seed);
    CALL(y90rbc, size, size, one, one, seed, d, out(3 * n), size);
    CALL(y90rec, 'L', size, one, seed, d, out(2 * n), size);
    CALL(y90rhc, 2, 0, size, one, out(n), work(n * n), out(n), range, range, 10.0, 1.0, out(), out(), 1, seed,
         out(n + 1), nullptr, work(2 * n), size);

    // The block sizes add up to the order: 2 + (n - 2) = n.
    const auto sizes = trusted(list(2, n - 2));
    CALL(y90ctc, "S", "V", size, trusted(2), sizes, d, out(n * n), size, 10.0, out(n * n), size, out(n * n), size,
         out(n * n), size, work(n), work(n * n), size, seed);
    // A negative size s stands for conjugate pairs and takes 2|s| rows. For n = 5 the sizes are -1
    // and 3, which take 2 + 3 = 5 rows; for n = 4 they are -1 and 2, which take 2 + 2 = 4.
    const auto pairs = trusted(list(1 - n / 2, 2 + n % 2));
    CALL(y90rtc, "S", "V", size, trusted(2), pairs, d, numbers(n), out(n * n), size, 10.0, out(n * n), size, out(n * n),
         size, out(n * n), size, work(n), out(n), work(n * n), size, seed);
    CALL(y90rtx, size, trusted(2), pairs, d, d, out(n * n), size, a, size, a, size, out(n * n), size);
    CALL(y90rjc, size, one, size, 2, 10.0, range, d, d, one, one, out(n * n), size, out(n * n), size, out(n * n), size,
         seed, out(n), work(n * n), size, work(n * n), size, work(n * n), size);

    CALL(y90ruc, 2, size, 60.0, out(), out(n * n), out(n * n), out(n * n), trusted(n * n), out(n), range, 10.0, 1.0, 1,
         seed, work(3 * n + 1), work(2 * n));

    CALL(y90tcc, 'A', d, size);
    CALL(y90tfc, size, d, d, out(n), out(n));
    // One-based positions, each naming itself, so the values stay between 1 and n.
    std::vector<Integer> partners(n);
    for (Integer i = 0; i < n; ++i) partners[i] = i + 1;
    CALL(y90tdc, size, one, size, d, trusted(partners), a, size, out(n * n), size);
    CALL(y90tec, size, one, size, d, trusted(partners), a, size, out(n * n), size, work(n * n), size);
    CALL(y90tgc, 'F', 'G', size, size, a, size);

    for (const char* name : {"y90hac", "y90hcc", "y90hbc", "y90hdc", "y90pac", "y90pfc", "y90phc", "y90pkc",
                             "y90pgc", "y90pjc", "y90prc", "y90plc", "y90pnc", "y90ptc", "y90psc", "y90pmc",
                             "y90ppc", "y90puc", "y90pdc", "y90pbc", "y90pvc", "y90pec", "y90pcc", "y90pwc"})
        leave_out(name, "prints; the tests compare its output");
    CALL(y90aac);
    CALL(y90abc);
    CALL(y90adc, nullptr, out());
    CALL(y90aec, nullptr, out());
}
