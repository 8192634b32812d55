/*
 * Finds eigenvalues of a symmetric tridiagonal matrix by counting how many do not exceed a point
 * and halving intervals by these counts. The matrix is first split into blocks at negligible
 * off-diagonal elements; wanted indices, if given, are turned into limits with counts of the whole
 * matrix. Each block is then searched between the limits, and its values are appended to the found
 * ones. Limits, intervals and tolerances are in scaled units, whereas d and e stay as given and
 * are scaled where they are read. One refinement loop serves both searches, which differ in how
 * they treat a count.
 */
#include "linalg/factor/bisection.hpp"

#include <utility>

#include "frame/machine.hpp"
#include "frame/simd.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

constexpr double ulp = 2.0 * precision;
constexpr Integer abreast = 16;

template <int width>
void count_abreast(const SturmSequence& matrix, const double x[], Integer counts[])
{
    double at[width], pivot[width], count[width] = {};
    std::copy_n(x, width, at);
    std::fill_n(pivot, width, 1.0);
    for (Integer i = 0; i < matrix.n; ++i) {
        const double diagonal = matrix.d[i] * matrix.scale, square = i > 0 ? matrix.squares[i - 1] : 0.0;
        for (int r = 0; r < width; ++r) {
            const double next = diagonal - square / pivot[r] - at[r];
            // A tiny pivot is replaced by a negative one, so it is counted and the next division
            // has no zero beneath it.
            pivot[r] = std::fabs(next) <= matrix.least_pivot ? -matrix.least_pivot : next;
            count[r] += pivot[r] <= 0.0 ? 1.0 : 0.0;
        }
    }
    for (int r = 0; r < width; ++r) counts[r] = static_cast<Integer>(count[r]);
}

// divide(j, count) treats interval j, where count belongs to its point.
template <class Divide, class Exchange>
Integer refine(const SturmSequence& matrix, const BisectionTolerance& tolerance, Integer steps,
               BisectionIntervals& intervals, Divide divide, Exchange exchange)
{
    auto& [size, capacity, lower, upper, point, below, up_to] = intervals;
    const auto done = [&](Integer j) {
        const double largest = std::max(std::fabs(lower[j]), std::fabs(upper[j]));
        const double width = std::max({tolerance.absolute, matrix.least_pivot, tolerance.relative * largest});
        // An interval without eigenvalues is finished whatever its width.
        return std::fabs(upper[j] - lower[j]) < width || below[j] >= up_to[j];
    };

    Integer first = 0;
    for (; steps > 0 && first < size; --steps) {
        // Intervals that divide appends have no point yet; they wait for the next round.
        const Integer end = size;
        for (Integer j = first; j < end; j += abreast) {
            Integer counts[abreast];
            const Integer some = std::min(abreast, end - j);
            matrix.count(some, point + j, counts);
            for (Integer r = 0; r < some; ++r)
                if (!divide(j + r, counts[r])) return -1;
        }
        for (Integer j = first; j < size; ++j) {
            if (!done(j)) continue;
            // The points are not swapped, because halve sets those of all open intervals anew.
            std::swap(lower[j], lower[first]);
            std::swap(upper[j], upper[first]);
            std::swap(below[j], below[first]);
            std::swap(up_to[j], up_to[first]);
            exchange(j, first);
            ++first;
        }
        intervals.halve(first);
    }
    return size - first;
}

// ---- The whole matrix ----

struct Bounds {
    double lower, upper;

    double largest() const { return std::max(std::fabs(lower), std::fabs(upper)); }
};

// Gershgorin's discs, with room for rounding errors.
Bounds bounds_of(const SturmSequence& matrix, const double e[])
{
    // Needs at least one row. The discs alone would not do: for d = (2, 2) and e = 1 they give 1
    // and 3, which are the eigenvalues themselves, and a count at such a limit could go either
    // way.
    const auto& [n, d, squares, least_pivot, scale] = matrix;
    Bounds bounds{d[0] * scale, d[0] * scale};
    for (Integer i = 0; i < n; ++i) {
        const double left = i > 0 ? std::fabs(e[i - 1] * scale) : 0.0;
        const double right = i < n - 1 ? std::fabs(e[i] * scale) : 0.0;
        const double centre = d[i] * scale, radius = left + right;
        bounds = {std::min(bounds.lower, centre - radius), std::max(bounds.upper, centre + radius)};
    }
    const double room = 2.0 * bounds.largest() * ulp * n + 4.0 * least_pivot;
    return {bounds.lower - room, bounds.upper + room};
}

// The accuracy that was asked for, or else the precision of a matrix within these bounds.
BisectionTolerance tolerance_for(double wanted, const Bounds& bounds)
{
    return {wanted > 0.0 ? wanted : ulp * bounds.largest(), 2.0 * ulp};
}

// How often an interval is halved until it is as narrow as the least pivot.
Integer steps_for(double width, double least_pivot)
{
    // With a width of 1 and a least pivot of 1/1024 this gives 12, ten halvings and two to spare.
    // The difference of logarithms avoids a quotient that might overflow.
    return 2 + static_cast<Integer>(std::log2(width + least_pivot) - std::log2(least_pivot));
}

// Finds the blocks, which end where an element beside the diagonal is negligible. Returns the largest square of an
// element beside the diagonal, but no less than 1.
double split(Integer n, const double d[], const double e[], double scale, double squares[], FoundEigenvalues& found)
{
    double largest = 1.0;
    for (Integer i = 0; i < n; ++i) {
        const double beside = i < n - 1 ? e[i] * scale : 0.0;
        squares[i] = beside * beside;
        largest = std::max(largest, squares[i]);
        if (i < n - 1) {
            const double neighbours = std::fabs(d[i + 1] * scale * (d[i] * scale));
            // With a scale of 1 and the neighbours 4 and 9, an element is dropped when its size is
            // below about 6 ulp.
            if (!(squares[i] < neighbours * (ulp * ulp) + smallest)) continue;
        }
        // The zero separates the blocks in counts of the whole matrix too, so these agree with the
        // sums over the blocks.
        squares[i] = 0.0;
        found.end_of_block[found.blocks++] = i + 1;
    }
    return largest;
}

// Turns the wanted indices into an interval. False when the counts make no sense.
bool find_range(const SturmSequence& matrix, const Bounds& bounds, const BisectionTolerance& tolerance,
                WantedEigenvalues& wanted)
{
    double lower[] = {bounds.lower, bounds.lower}, upper[] = {bounds.upper, bounds.upper};
    // The first counts are taken at the bounds themselves, which replaces the impossible counts -1
    // and n + 1 there. If one is left in the end, the check below fails.
    double point[] = {bounds.lower, bounds.upper};
    Integer below[] = {-1, -1}, up_to[] = {matrix.n + 1, matrix.n + 1}, targets[] = {wanted.first - 1, wanted.last};
    BisectionIntervals intervals{2, 2, lower, upper, point, below, up_to};
    approach_targets(matrix, tolerance, steps_for(bounds.largest(), matrix.least_pivot), intervals, targets);

    // The refinement may have swapped the two intervals; the targets moved with them and tell
    // which is which.
    const int first = targets[1] == wanted.last ? 0 : 1, last = 1 - first;
    wanted.lower = lower[first];
    wanted.upper = upper[last];
    return below[first] >= 0 && below[first] < matrix.n && up_to[last] >= 1 && up_to[last] <= matrix.n;
}

// Adds the eigenvalues between two limits, block by block.
struct BlockSearch {
    // The values wanted are those above lower and up to upper.
    double lower, upper, accuracy;
    FoundEigenvalues& found;
    double* work;
    Integer* counts;

    // How many of all eigenvalues do not exceed the lower and the upper limit.
    Integer below = 0, up_to = 0;
    bool all_narrow = true;

    void add_single(Integer block, const SturmSequence& part)
    {
        // A count includes this element from the point where the pivot falls to least_pivot, so
        // the same threshold is used here.
        const double value = part.d[0] * part.scale - part.least_pivot;
        below += lower >= value;
        up_to += upper >= value;
        if (lower < value && value <= upper) {
            found.value[found.count] = part.d[0];
            found.block[found.count++] = block;
        }
    }

    void add_block(Integer block, const SturmSequence& part, const Bounds& bounds)
    {
        // All values of this block lie below the range, and both totals must include them, since
        // they are compared with indices in the whole matrix.
        if (bounds.upper < lower) {
            below += part.n;
            up_to += part.n;
            return;
        }
        const double ends[] = {std::max(bounds.lower, lower), std::min(bounds.upper, upper)};
        if (ends[0] >= ends[1]) return;
        Integer up_to_end[2];
        part.count(2, ends, up_to_end);
        below += up_to_end[0];
        up_to += up_to_end[1];

        const Integer n = part.n;
        // Every division leaves at least one eigenvalue in each part, so a block of order n never
        // needs more than n intervals.
        BisectionIntervals intervals{1, n, work, work + n, work + 2 * n, counts, counts + n};
        intervals.lower[0] = ends[0];
        intervals.upper[0] = ends[1];
        intervals.below[0] = up_to_end[0];
        intervals.up_to[0] = up_to_end[1];
        // Blocks may be far smaller than the whole matrix.
        const Integer wide = isolate_eigenvalues(part, tolerance_for(accuracy, bounds),
                                                 steps_for(ends[1] - ends[0], part.least_pivot), intervals);
        all_narrow = all_narrow && wide == 0;

        // An interval stands for as many values as it holds.
        const Integer offset = found.count - up_to_end[0];
        for (Integer j = 0; j < intervals.size; ++j)
            for (Integer i = intervals.below[j]; i < intervals.up_to[j]; ++i) {
                found.value[i + offset] = 0.5 * (intervals.lower[j] + intervals.upper[j]) / part.scale;
                // A negative block number marks a value whose interval was still wide.
                found.block[i + offset] = j >= intervals.size - wide ? -block : block;
            }
        found.count += up_to_end[1] - up_to_end[0];
    }
};

// Removes values from the lower or from the upper end.
void discard(FoundEigenvalues& found, Integer surplus, bool lowest)
{
    // A surplus of zero or less removes nothing. Values and block numbers are closed up alike, so
    // their order is kept.
    for (; surplus > 0 && found.count > 0; --surplus) {
        double* const end = found.value + found.count;
        double* const value = lowest ? std::min_element(found.value, end) : std::max_element(found.value, end);
        Integer* const block = found.block + (value - found.value);
        std::copy(value + 1, end, value);
        std::copy(block + 1, found.block + found.count, block);
        --found.count;
    }
}

}  // namespace

void SturmSequence::count(Integer points, const double x[], Integer counts[]) const
{
    with_wide_vectors(points >= 4, [&] {
        Integer j = 0;
        for (; j + 8 <= points; j += 8) count_abreast<8>(*this, x + j, counts + j);
        for (; j < points; ++j) count_abreast<1>(*this, x + j, counts + j);
    });
}

void BisectionIntervals::halve(Integer first)
{
    // Finished intervals, those before first, keep their old points.
    for (Integer j = first; j < size; ++j) point[j] = 0.5 * (lower[j] + upper[j]);
}

Integer isolate_eigenvalues(const SturmSequence& matrix, const BisectionTolerance& tolerance, Integer steps,
                            BisectionIntervals& intervals)
{
    auto& [size, capacity, lower, upper, point, below, up_to] = intervals;
    intervals.halve(0);
    const auto divide = [&](Integer j, Integer count) {
        // Rounding can make a count fall outside those at the ends; the limits keep every
        // eigenvalue in exactly one interval.
        count = std::min(up_to[j], std::max(below[j], count));
        if (count == up_to[j]) {
            upper[j] = point[j];
        } else if (count == below[j]) {
            lower[j] = point[j];
        } else {
            // The upper half becomes an interval of its own.
            if (size == capacity) return false;
            // If the counts at the ends are 2 and 5 and the one at the point is 3, interval j
            // keeps one eigenvalue and the new one gets two.
            lower[size] = point[j];
            upper[size] = std::exchange(upper[j], point[j]);
            below[size] = count;
            up_to[size] = std::exchange(up_to[j], count);
            ++size;
        }
        return true;
    };
    return refine(matrix, tolerance, steps, intervals, divide, [](Integer, Integer) {});
}

// Narrows interval j around a place where the count equals targets[j]. The caller must set the
// points for the first round, as they are not halved beforehand.
Integer approach_targets(const SturmSequence& matrix, const BisectionTolerance& tolerance, Integer steps,
                         BisectionIntervals& intervals, Integer targets[])
{
    const auto divide = [&](Integer j, Integer count) {
        if (count <= targets[j]) {
            intervals.lower[j] = intervals.point[j];
            intervals.below[j] = count;
        }
        // A count that hits the target passes both tests; the interval then shrinks to a point and
        // is finished.
        if (count >= targets[j]) {
            intervals.upper[j] = intervals.point[j];
            intervals.up_to[j] = count;
        }
        return true;
    };
    return refine(matrix, tolerance, steps, intervals, divide,
                  [&](Integer i, Integer j) { std::swap(targets[i], targets[j]); });
}

void FoundEigenvalues::sort()
{
    // Selection sort, with each block number moving along with its value.
    for (Integer i = 0; i < count; ++i) {
        const std::ptrdiff_t smallest = std::min_element(value + i, value + count) - value;
        std::swap(value[i], value[smallest]);
        std::swap(block[i], block[smallest]);
    }
}

// Needs 4 n places in work, for the squares and three arrays of intervals, and 2 n in counts.
// Returns 4 when the elements are not finite or no range fits the indices; otherwise 1 for values
// left wide plus 2 for wanted indices that were missed. The values come block by block, not sorted
// as a whole.
Integer find_by_bisection(WantedEigenvalues wanted, Integer n, const double d[], const double e[], double accuracy,
                          FoundEigenvalues& found, double work[], Integer counts[])
{
    found.count = found.blocks = 0;
    const double on_diagonal = extremes(n, d).largest, beside = extremes(n - 1, e).largest;
    if (!(std::isfinite(on_diagonal) && std::isfinite(beside))) return 4;

    const double scale = working_scale(std::max(on_diagonal, beside));
    wanted.lower *= scale;
    wanted.upper *= scale;
    accuracy *= scale;
    double* const squares = work;
    const double largest_square = split(n, d, e, scale, squares, found);
    const SturmSequence matrix{n, d, squares, largest_square * smallest, scale};
    const Bounds bounds = bounds_of(matrix, e);
    if (wanted.choice == WantedEigenvalues::all) {
        wanted.lower = bounds.lower;
        wanted.upper = bounds.upper;
    } else if (wanted.choice == WantedEigenvalues::by_index &&
               !find_range(matrix, bounds, tolerance_for(accuracy, bounds), wanted)) {
        return 4;
    }

    BlockSearch search{wanted.lower, wanted.upper, accuracy, found, work + n, counts};
    for (Integer block = 0, first = 0; block < found.blocks; ++block) {
        const Integer end = found.end_of_block[block], size = end - first;
        // All blocks share the least pivot of the whole matrix, so that their counts match its
        // own.
        const SturmSequence part{size, d + first, squares + first, matrix.least_pivot, scale};
        // Blocks are numbered from 1, since the sign of the number carries a meaning.
        if (size == 1) search.add_single(block + 1, part);
        else search.add_block(block + 1, part, bounds_of(part, e + first));
        first = end;
    }

    bool all_found = true;
    if (wanted.choice == WantedEigenvalues::by_index) {
        // The limits may enclose neighbours of the wanted values. For the indices 3 to 5, with 1
        // value up to the lower limit and 6 up to the upper one, one value goes at either end; a
        // negative surplus means that wanted values lie outside.
        const Integer too_low = wanted.first - 1 - search.below, too_high = search.up_to - wanted.last;
        discard(found, too_low, true);
        discard(found, too_high, false);
        all_found = too_low >= 0 && too_high >= 0;
    }
    return (search.all_narrow ? 0 : 1) + (all_found ? 0 : 2);
}

}  // namespace xel
