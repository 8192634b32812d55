// A sparse matrix to which rotations of two rows or columns add elements. Its entries, counted from 1, are chained by
// rows and by columns: each names the next one in place of its index, and the last one has minus the index.
#pragma once

#include "linalg/kernels/rotations.hpp"
#include "xel/types.h"

namespace xel::testsupport {

enum class Line { row, column };

struct ChainedMatrix {
    Integer n;
    Integer* count;
    Integer capacity;
    double* a;
    Integer *row, *column;
    Integer *first_in_row, *first_in_column;  // 0 for an empty line

    // link makes the chains from lists of indices, unlink turns them back. scratch: n elements.
    void link(Integer scratch[]) const;
    void unlink() const;

    void append(double value, Integer i, Integer j) const;

    // Calls body(entry, place along the line), both from 1.
    template <class Body>
    void for_each(Line line, Integer k, Body body) const
    {
        const bool by_row = line == Line::row;
        const Integer *const next = by_row ? row : column, *const other = by_row ? column : row;
        for (Integer entry = (by_row ? first_in_row : first_in_column)[k - 1]; entry > 0; entry = next[entry - 1]) {
            Integer place = entry;
            while (place > 0) place = other[place - 1];
            body(entry, -place);
        }
    }
};

// ---- One line in a full vector; the vector is clear between uses ----

void gather_line(const ChainedMatrix& m, Line line, Integer k, double w[]);
// Stores the vector in the line, and clears it. Elements beyond the capacity are lost, and false is returned.
bool scatter_line(const ChainedMatrix& m, Line line, Integer k, double w[]);

// gather_line and scatter_line for line k of a symmetric matrix, whose lower triangle is there.
void gather_symmetric(const ChainedMatrix& m, Integer k, double w[]);
bool scatter_symmetric(const ChainedMatrix& m, Integer k, double w[]);

// ---- Rotations; false: there is no room for the result, and nothing has changed ----

bool rotate_lines(const ChainedMatrix& m, Line line, Integer i, Integer j, Rotation<double> rotation, double w1[],
                  double w2[]);
// Rotates rows and columns i and j of a symmetric matrix.
bool rotate_symmetric(const ChainedMatrix& m, Integer i, Integer j, Rotation<double> rotation, double w1[],
                      double w2[]);

}  // namespace xel::testsupport
