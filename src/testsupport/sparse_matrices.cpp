/*
 * Builds a sparse matrix in the caller's list in three steps: a start function writes the entries
 * of a tridiagonal or bidiagonal matrix, a permutation renumbers its rows and columns, and filling
 * rotates pairs of lines until the density is reached. The steps hand on the entries and their
 * count. They reuse the same working arrays for different purposes, so nothing kept there outlasts
 * a step. Permuting must come before filling, which leaves the entries sorted.
 */
#include "testsupport/sparse_matrices.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <utility>

#include "linalg/sparse/coordinates.hpp"
#include "testsupport/chained_matrix.hpp"
#include "testsupport/random_bands.hpp"
#include "testsupport/random_choices.hpp"

namespace xel::testsupport {

double density(const SparseList& list, bool symmetric)
{
    if (list.n < 1) return 0.0;
    const double count = *list.count, n = list.n;
    // A stored entry beside the diagonal counts twice, which takes a full diagonal for granted.
    // For n = 4 and 7 entries the density is (14 - 4) * 100 / 16 = 62.5. Working in doubles keeps
    // n * n from overflowing.
    return (symmetric ? 2.0 * count - n : count) * 100.0 / (n * n);
}

namespace {

// Numbers the entries of a tridiagonal triangle, which stand in their order, and moves on behind them.
void add_block(const SparseList& list, Integer& first, Integer order)
{
    // Diagonal and subdiagonal entries alternate. Order 3 with first = 0 gives (1,1), (2,1),
    // (2,2), (3,2), (3,3); order 0 gives nothing.
    for (Integer k = 0; k < 2 * order - 1; ++k) {
        list.row[*list.count] = first + (k + 1) / 2 + 1;
        list.column[*list.count] = first + k / 2 + 1;
        ++*list.count;
    }
    first += order;
}

// Calls body(i) for the r-th value of each run of equal neighbours that is so long.
template <class Body>
void for_each_repetition(Integer n, const double d[], Integer r, Body body)
{
    // For d = 5, 5, 3, 3, 3, 1 the indices are 0, 2, 5 for r = 1, then 1, 3 for r = 2, and 4 for r
    // = 3. Equal values that aren't neighbours count as separate runs.
    for (Integer i = 0, in_run = 0; i < n; ++i) {
        in_run = i > 0 && d[i] == d[i - 1] ? in_run + 1 : 1;
        if (in_run == r) body(i);
    }
}

void start_diagonal(const SparseList& list, double value)
{
    *list.count = list.n;
    std::fill_n(list.a, list.n, value);
    std::iota(list.row, list.row + list.n, 1);
    std::iota(list.column, list.column + list.n, 1);
}

}  // namespace

bool start_symmetric(const SparseList& list, const Spectrum<double>& spectrum, double d[], double* condition,
                     Integer seed[])
{
    const Integer n = list.n, mode = spectrum.mode;
    *list.count = 0;
    if (n < 1 || list.capacity < n) return false;

    const bool prescribed = mode != 0 && mode >= -3 && mode <= 3;
    // Given values are scaled on their way into the matrix, while d keeps them unscaled.
    const double factor = prescribed ? 1.0 : spectrum.scale;
    // When the range or the condition leaves just one possible value, d is filled directly and no
    // random number is used up.
    if (mode == 1 && spectrum.range[0] == spectrum.range[1]) std::fill_n(d, n, spectrum.scale * spectrum.range[0]);
    else if (mode == 2 && spectrum.condition == 1.0) std::fill_n(d, n, spectrum.scale);
    else if (prescribed) prescribe_values(spectrum, n, d, seed);

    // With equal eigenvalues throughout, the matrix is a multiple of the unit matrix and needs no
    // blocks. Order 1 ends here too.
    if (std::all_of(d, d + n, [=](double value) { return value == d[0]; })) {
        start_diagonal(list, factor * d[0]);
        *condition = 1.0;
        return true;
    }
    Integer first = 0;
    const auto build_block = [&](Integer order, const double values[]) {
        // The sum is formed in 64 bits, as twice a large order could overflow an Integer. After a
        // refusal, blocks built earlier remain in the list.
        if (*list.count + 2 * std::int64_t{order} - 1 > list.capacity) return false;
        spread_eigenvalues(order, 1, values, band_by_columns(list.a + *list.count, 2, 0), seed);
        add_block(list, first, order);
        return true;
    };
    // Prescribed values form a single block. It moves first to n, so the loop below has nothing
    // left to do.
    if (prescribed && !build_block(n, d)) return false;
    // Pass r collects the r-th value of each run, so no block gets equal neighbours. For d = 5, 5,
    // 3 the blocks are {5, 3} and {5}, with 3 + 1 entries.
    for (Integer r = 1; first < n; ++r) {
        double* const values = list.reals;
        Integer order = 0;
        for_each_repetition(n, d, r, [&](Integer i) { values[order++] = factor * d[i]; });
        if (!build_block(order, values)) return false;
    }

    // The unscaled values will do, since a common factor cancels in the quotient.
    double largest_size = 0.0, smallest_size = 1.0 / smallest;
    for (Integer i = 0; i < n; ++i) {
        largest_size = larger(largest_size, std::fabs(d[i]));
        smallest_size = std::min(smallest_size, std::fabs(d[i]));
    }
    *condition = largest_size / smallest_size;
    return true;
}

void start_general(const SparseList& list, const double d[], Integer seed[])
{
    Integer first = 0;
    *list.count = 0;
    // One diagonal below the main one and none above give the same layout as a tridiagonal
    // triangle, so add_block can number it.
    spread_singular_values({list.n, list.n, 1, 0}, d, band_by_columns(list.a, 2, 0), seed);
    add_block(list, first, list.n);
}

// ---- Permutations ----

namespace {

// A random order of 1, ..., n, and where each number stands in it.
void draw_places(Integer n, Integer order[], Integer places[], Integer seed[])
{
    std::iota(order, order + n, 1);
    for (Integer i = 0; i + 1 < n; ++i) {
        // The partner always lies behind i and, as the random number is below 1, at most at n - 1.
        // Hence no number keeps its place: for n = 3 the results are 2, 3, 1 and 3, 1, 2.
        const Integer other = i + 1 + static_cast<Integer>(next_uniform(seed) * (n - 1 - i));
        std::swap(order[i], order[other]);
    }
    for (Integer i = 0; i < n; ++i) places[order[i] - 1] = i + 1;
}

void renumber(const SparseList& list, const Integer places[], Integer index[])
{
    std::transform(index, index + *list.count, index, [=](Integer k) { return places[k - 1]; });
}

}  // namespace

void permute(const SparseList& list, bool alike, Integer seed[])
{
    Integer *const order = list.integers, *const places = order + list.n;
    draw_places(list.n, order, places, seed);
    renumber(list, places, list.row);
    // The second draw overwrites the places of the first, so the rows must be renumbered before
    // it.
    if (!alike) draw_places(list.n, order, places, seed);
    renumber(list, places, list.column);
}

void permute_symmetrically(const SparseList& list, Integer seed[])
{
    permute(list, true, seed);
    // Renumbering can carry an entry above the diagonal. If 1 goes to 3 and 2 to 1, entry (2,1)
    // becomes (1,3) and is stored as its mirror image (3,1).
    for (Integer k = 0; k < *list.count; ++k)
        if (list.row[k] < list.column[k]) std::swap(list.row[k], list.column[k]);
}

// ---- Filling ----

namespace {

// By rows, and by columns within them. A heap needs no memory, the lack of which nobody could be told.
void sort_entries(const SparseList& list)
{
    const auto key = [&](std::ptrdiff_t k) { return std::pair(list.row[k], list.column[k]); };
    const auto swap = [&](std::ptrdiff_t i, std::ptrdiff_t j) {
        std::swap(list.a[i], list.a[j]);
        std::swap(list.row[i], list.row[j]);
        std::swap(list.column[i], list.column[j]);
    };
    // Restores the heap below k when only the entry at k may be too small. The larger child moves
    // up, so a parent is never less than its children.
    const auto sink = [&](std::ptrdiff_t k, std::ptrdiff_t end) {
        for (std::ptrdiff_t child; (child = 2 * k + 1) < end; k = child) {
            if (child + 1 < end && key(child) < key(child + 1)) ++child;
            if (key(child) < key(k)) return;
            swap(k, child);
        }
    };
    const std::ptrdiff_t count = *list.count;
    for (std::ptrdiff_t k = count / 2; k-- > 0;) sink(k, count);
    // The largest entry goes behind the shrinking heap, which leaves ascending order at the end.
    for (std::ptrdiff_t end = count; end-- > 1;) {
        swap(0, end);
        sink(0, end);
    }
}

// rotate_pair(matrix, i, j, w1, w2) turns two lines and returns false when there is no room.
template <class RotatePair>
bool fill(const SparseList& list, bool symmetric, double wanted, Integer seed[], RotatePair rotate_pair)
{
    const Integer n = list.n;
    // The integers are divided into n + 1 for linking and twice n for the chains, 3n + 1 in total.
    const ChainedMatrix matrix{n,        list.count,  list.capacity,         list.a,
                               list.row, list.column, list.integers + n + 1, list.integers + 2 * n + 1};
    matrix.link(list.integers);
    std::fill_n(list.reals, 2 * std::ptrdiff_t{n}, 0.0);

    // Some matrices, such as the unit matrix, never get denser.
    const std::int64_t patience = 1000 + 50 * std::int64_t{n};
    bool has_room = true;
    // idle counts the rotations since the list last grew; -1 becomes 0 by the increment. For n =
    // 100 the loop gives up after 6000 in vain. Order 1 is left out, as it has no second line to
    // rotate.
    for (std::int64_t idle = 0; n > 1 && has_room && idle < patience && density(list, symmetric) < wanted; ++idle) {
        const auto any_line = [&] { return static_cast<Integer>(n * next_uniform(seed)); };
        const Integer i = any_line(), j = draw_another(i, any_line), before = *list.count;
        has_room = rotate_pair(matrix, i + 1, j + 1, list.reals, list.reals + n);
        if (*list.count > before) idle = -1;
    }
    matrix.unlink();

    // This happens even when room ran out, so the caller gets an orderly list either way. Entries
    // that became zero counted towards the density until now, so removing them can leave it
    // slightly below the wanted one.
    sort_entries(list);
    *list.count = sparse::treat_zeros(sparse::Extra::remove, *list.count, list.a, list.row, list.column);
    return has_room;
}

Rotation<double> rotation_with_positive_cosine(Integer seed[])
{
    // Dividing by the length makes the squares of cosine and sine add up to 1. For example, 0.3
    // and -0.4 have length 0.5 and give 0.6 and -0.8.
    const double x = next_real(1, seed), y = next_real(2, seed), size = std::sqrt(x * x + y * y);
    return {x / size, y / size};
}

}  // namespace

bool fill_symmetric(const SparseList& list, double wanted, Integer seed[])
{
    return fill(list, true, wanted, seed, [=](const ChainedMatrix& m, Integer i, Integer j, double w1[], double w2[]) {
        return rotate_symmetric(m, i, j, rotation_with_positive_cosine(seed), w1, w2);
    });
}

bool fill_general(const SparseList& list, double wanted, Integer seed[])
{
    return fill(list, false, wanted, seed, [=](const ChainedMatrix& m, Integer i, Integer j, double w1[], double w2[]) {
        // Drawn in a statement of its own, because the order in which arguments are evaluated is
        // open and the sequence of random numbers must not depend on it.
        const Rotation<double> rotation = rotation_with_positive_cosine(seed);
        return rotate_lines(m, next_uniform(seed) <= 0.5 ? Line::row : Line::column, i, j, rotation, w1, w2);
    });
}

}  // namespace xel::testsupport
