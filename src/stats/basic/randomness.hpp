// Tests whether a sequence is random, which may come in pieces: each counter carries on where the last piece has ended.
// Pieces may come in any order and with other classes than the last one; the counts are nonsense then, but stay within
// their arrays.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>

#include "frame/machine.hpp"
#include "frame/number_sort.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel::stats {

// Which piece of a sequence a worker's letter tells, of either case: S the only one, F the first one, I one between and
// L the last one.
struct Piece {
    bool known, first, last;

    explicit constexpr Piece(const char* letter)
        : known(is(letter, 'S') || is(letter, 'F') || is(letter, 'I') || is(letter, 'L')),
          first(is(letter, 'S') || is(letter, 'F')),
          last(is(letter, 'S') || is(letter, 'L'))
    {
    }
    bool only() const { return first && last; }

private:
    static constexpr bool is(const char* letter, char upper)
    {
        return *letter == upper || *letter == upper + 'a' - 'A';
    }
};

// Runs up, that is stretches of ascending values, by their length from 1 on; the last class has the longer ones too.
// The run at the end of the sequence doesn't count.
struct RunCounter {
    bool started = false;
    double last = 0.0;
    std::ptrdiff_t length = 0;  // of the run in progress
    std::ptrdiff_t total = 0;   // length of all others

    // Stops at limit runs, if that is positive. False where neighbours are equal, or one is a NaN.
    bool count(Integer n, const double x[], Integer limit, Integer classes, Integer& runs, Integer counts[]);
};

// With more classes the factorials that the expected numbers are divided by leave the range of numbers.
inline constexpr Integer most_run_classes = 169;

// The numbers of runs to expect among total values, and their covariances; work has 3 classes + 1 elements.
void expect_runs(double total, Integer classes, double expected[], const MatrixView<double>& covariance, double work[]);

// x' A^-1 x, where the lower triangle of A becomes its Cholesky factor; x changes too. Negative for an A that isn't
// positive definite, or is so only by its rounding errors.
double quadratic_form_of_inverse(Integer n, const MatrixView<double>& a, double x[]);

// Values between 0 and 1 by size equal cells.
struct Cells {
    Integer size;

    static bool has_place(double x) { return x >= 0.0 && x <= 1.0; }
    Integer of(double x) const { return std::min(static_cast<Integer>((1.0 + precision) * size * x), size - 1); }
};

// Pairs of values lag apart, from blocks of 2 lag values. The last block may be incomplete.
struct PairCounter {
    Integer place = 0;  // in the block
    std::ptrdiff_t pairs = 0;

    // Calls found(i, j) with the cells of each pair; first_half has lag elements. Stops at a value without a place and
    // returns it; or 0.
    template <class Found>
    double visit(Integer n, const double x[], Cells cells, Integer lag, double first_half[], Found found)
    {
        if (place - lag >= lag) place = 0;
        for (Integer i = 0; i < n; ++i) {
            if (place < lag) {
                first_half[place++] = x[i];
                continue;
            }
            const double first = first_half[place - lag];
            if (!Cells::has_place(first)) return first;
            if (!Cells::has_place(x[i])) return x[i];
            found(cells.of(first), cells.of(x[i]));
            ++pairs;
            place = place - lag == lag - 1 ? 0 : place + 1;
        }
        return 0.0;
    }
};

struct TripletCounter {
    Integer place = 0;  // in the triplet
    double held[2] = {};
    std::ptrdiff_t triplets = 0;

    // Calls found(i, j, k) with the cells of each triplet. Stops at a value without a place and returns it; or 0.
    template <class Found>
    double visit(Integer n, const double x[], Cells cells, Found found)
    {
        for (Integer i = 0; i < n; ++i) {
            if (!Cells::has_place(x[i])) return x[i];
            if (place < 2) {
                held[place++] = x[i];
                continue;
            }
            found(cells.of(held[0]), cells.of(held[1]), cells.of(x[i]));
            ++triplets;
            place = 0;
        }
        return 0.0;
    }
};

// What is between values strictly inside an interval, by length from 0 on; the last class has the longer gaps too.
struct GapCounter {
    Integer length = 0;      // of the gap in progress, at most classes - 1
    bool unordered = false;  // there was a NaN, which is neither inside nor outside

    void count(Integer n, const double x[], double lower, double upper, Integer limit, Integer classes, Integer& gaps,
               Integer counts[]);
};
void expect_gaps(Integer gaps, double probability, Integer classes, double expected[]);

// The chi-square statistic of counts that should all be the same; lines of counts are step apart.
double unevenness(std::ptrdiff_t lines, Integer size, const Integer counts[], std::ptrdiff_t step, double expected);

// The chi-square statistic for total cases in any number of cells: where most of those are empty, only the others are
// stored. visit(found) calls found(cell) for each case. NaN without memory.
template <class Visit>
double unevenness_of_cells(std::int64_t cells, std::ptrdiff_t total, Visit visit)
{
    constexpr double no_memory = std::numeric_limits<double>::quiet_NaN();
    const double all = static_cast<double>(total), expected = all / static_cast<double>(cells);
    if (cells <= total) {
        const Workspace<Integer> counts(allocate_zeros<Integer>(static_cast<std::ptrdiff_t>(cells)));
        if (!counts) return no_memory;
        visit([&](std::int64_t cell) { ++counts[cell]; });
        return unevenness(1, static_cast<Integer>(cells), counts, 0, expected);
    }
    const Workspace<std::int64_t> occupied(total);
    if (!occupied) return no_memory;
    std::int64_t* const last = occupied + total;
    std::int64_t* next = occupied;
    visit([&](std::int64_t cell) { *next++ = cell; });
    sort_numbers(occupied.data(), last);
    double sum = all;
    for (const std::int64_t *first = occupied, *end = first; first != last; first = end) {
        while (end != last && *end == *first) ++end;
        const auto count = static_cast<double>(end - first);
        sum += count * (count / expected - 2.0);
    }
    return sum;
}

}  // namespace xel::stats
