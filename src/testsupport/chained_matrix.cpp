/*
 * Rotates pairs of lines of a sparse matrix kept in chains, and adds entries where zeros fill in.
 * A rotation gathers two lines into the full vectors w1 and w2, combines them there, counts the
 * entries that the result needs and only then scatters it back. link has to come before this, and
 * unlink afterwards makes the chains into lists of indices again. w1 and w2 must be clear at the
 * start and are clear again at the end, with or without success.
 */
#include "testsupport/chained_matrix.hpp"

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <utility>

#include "linalg/sparse/coordinates.hpp"

namespace xel::testsupport {

void ChainedMatrix::link(Integer scratch[]) const
{
    // row is both the keys and the place for the links, so plain indices can't be read from it
    // until unlink.
    sparse::link_equal_keys(*count, row, 1, n, first_in_row, row, scratch);
    sparse::link_equal_keys(*count, column, 1, n, first_in_column, column, scratch);
}

void ChainedMatrix::unlink() const
{
    const auto restore = [this](const Integer first[], Integer next[]) {
        // Each link is read before the index replaces it, and the negative one ends the walk. If
        // row 2 has the chain 3, 1, then row[2] = 1 and row[0] = -2, and both become 2.
        for (Integer k = 1; k <= n; ++k)
            for (Integer entry = first[k - 1]; entry > 0;) entry = std::exchange(next[entry - 1], k);
    };
    restore(first_in_row, row);
    restore(first_in_column, column);
}

// Puts the entry at the head of both chains, so none has to be walked: entry 5 gets the link 3 in
// a row that began with entry 3, and -2 in an empty row 2. The caller must make sure that there is
// room and that (i, j) has no entry yet.
void ChainedMatrix::append(double value, Integer i, Integer j) const
{
    const Integer entry = ++*count;
    const auto link_first = [entry](Integer& first, Integer& next, Integer key) {
        next = first > 0 ? first : -key;
        first = entry;
    };
    a[entry - 1] = value;
    link_first(first_in_row[i - 1], row[entry - 1], i);
    link_first(first_in_column[j - 1], column[entry - 1], j);
}

namespace {

// Appends what is left in w by append(value, place).
template <class Append>
bool append_rest(const ChainedMatrix& m, double w[], Append append)
{
    bool complete = true;
    for (Integer place = 1; place <= m.n; ++place) {
        // Cleared even if there is no room for it, so that the vector can be used again.
        const double value = std::exchange(w[place - 1], 0.0);
        if (value == 0.0) continue;
        if (*m.count < m.capacity) append(value, place);
        else complete = false;
    }
    return complete;
}

}  // namespace

void gather_line(const ChainedMatrix& m, Line line, Integer k, double w[])
{
    // Writes only the places that have an entry; the others keep what w held, hence the need for a
    // clear vector.
    m.for_each(line, k, [&](Integer entry, Integer place) { w[place - 1] = m.a[entry - 1]; });
}

bool scatter_line(const ChainedMatrix& m, Line line, Integer k, double w[])
{
    // Taking the values out leaves just those without an entry for append_rest. An entry whose
    // value has become zero stays in its chains.
    m.for_each(line, k, [&](Integer entry, Integer place) { m.a[entry - 1] = std::exchange(w[place - 1], 0.0); });
    return append_rest(m, w, [&](double value, Integer place) {
        if (line == Line::row) m.append(value, k, place);
        else m.append(value, place, k);
    });
}

void gather_symmetric(const ChainedMatrix& m, Integer k, double w[])
{
    // In the lower triangle row k has the places up to k and column k those from k on. Both write
    // the diagonal, with the same value.
    gather_line(m, Line::row, k, w);
    gather_line(m, Line::column, k, w);
}

bool scatter_symmetric(const ChainedMatrix& m, Integer k, double w[])
{
    // The diagonal element is in both lines.
    m.for_each(Line::row, k, [&](Integer entry, Integer place) {
        m.a[entry - 1] = w[place - 1];
        // If the diagonal were cleared here, the pass over the column would store 0 in its entry.
        if (place != k) w[place - 1] = 0.0;
    });
    m.for_each(Line::column, k,
               [&](Integer entry, Integer place) { m.a[entry - 1] = std::exchange(w[place - 1], 0.0); });
    // Keeps new entries in the lower triangle: for k = 3, place 5 goes to (5, 3) and place 1 to
    // (3, 1).
    return append_rest(m, w,
                       [&](double value, Integer place) { m.append(value, std::max(k, place), std::min(k, place)); });
}

namespace {

// How many elements of w the lines k don't have yet.
Integer count_new(const ChainedMatrix& m, std::initializer_list<Line> lines, Integer k, const double w[])
{
    Integer count = static_cast<Integer>(m.n - std::count(w, w + m.n, 0.0));
    for (const Line line : lines)
        m.for_each(line, k, [&](Integer, Integer place) {
            // The diagonal entry is met in the row and again in the column, but may be taken off
            // only once.
            const bool counted = lines.size() == 2 && line == Line::column && place == k;
            if (w[place - 1] != 0.0 && !counted) --count;
        });
    return count;
}

bool has_room(const ChainedMatrix& m, std::initializer_list<Line> lines, Integer i, Integer j, double w1[], double w2[])
{
    if (*m.count + std::int64_t{count_new(m, lines, i, w1)} + count_new(m, lines, j, w2) <= m.capacity) return true;
    std::fill_n(w1, m.n, 0.0);
    std::fill_n(w2, m.n, 0.0);
    return false;
}

}  // namespace

bool rotate_lines(const ChainedMatrix& m, Line line, Integer i, Integer j, Rotation<double> rotation, double w1[],
                  double w2[])
{
    gather_line(m, line, i, w1);
    gather_line(m, line, j, w2);
    rotate(m.n, rotation, w1, w2);
    // The room for both lines is checked before the first scatter, since a failure halfway would
    // leave the matrix changed.
    return has_room(m, {line}, i, j, w1, w2) && scatter_line(m, line, i, w1) && scatter_line(m, line, j, w2);
}

bool rotate_symmetric(const ChainedMatrix& m, Integer i, Integer j, Rotation<double> rotation, double w1[], double w2[])
{
    gather_symmetric(m, i, w1);
    gather_symmetric(m, j, w2);
    rotate(m.n, rotation, w1, w2);
    // rotate has combined the two rows; the columns must be turned as well, which within these
    // lines touches only places i and j. The rest of the two columns follows by symmetry.
    turn(rotation, w1[i - 1], w1[j - 1]);
    turn(rotation, w2[i - 1], w2[j - 1]);
    w1[j - 1] = 0.0;  // the element that both lines have comes from the second one
    // Line i has to go first: it stores 0 in an entry shared with line j, which then puts the
    // right value there. The 0 also keeps a new shared element from being counted twice.
    return has_room(m, {Line::row, Line::column}, i, j, w1, w2) && scatter_symmetric(m, i, w1) &&
           scatter_symmetric(m, j, w2);
}

}  // namespace xel::testsupport
