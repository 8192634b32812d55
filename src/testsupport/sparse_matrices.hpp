// Random sparse matrices with known eigenvalues or singular values: a tridiagonal or bidiagonal one is permuted, and
// rotations of random pairs of rows and columns fill it until it is dense enough.
#pragma once

#include "testsupport/random_matrices.hpp"

namespace xel::testsupport {

// A list of entries, rows and columns counted from 1, with its working space: 3n + 1 and 2n elements. Entries have room
// for capacity; when that is used up, the matrix stays less dense.
struct SparseList {
    Integer n;
    Integer* count;
    double* a;
    Integer *row, *column;
    Integer capacity;
    Integer* integers;
    double* reals;
};

// The density of the whole matrix in percent.
double density(const SparseList& list, bool symmetric);

// The lower triangle of a symmetric matrix with eigenvalues d by a spectrum, or scale times the given d for a mode that
// prescribes none. Equal neighbours among these go to different blocks, since a tridiagonal matrix has no eigenvalue
// twice. condition receives the largest |d_i| over the smallest. False: there is no room for the entries to begin with.
bool start_symmetric(const SparseList& list, const Spectrum<double>& spectrum, double d[], double* condition,
                     Integer seed[]);

// Begins with a lower bidiagonal matrix with singular values d. Needs room for 2n entries.
void start_general(const SparseList& list, const double d[], Integer seed[]);

void permute_symmetrically(const SparseList& list, Integer seed[]);  // the lower triangle
// Permutes rows and columns alike, or each in an order of its own.
void permute(const SparseList& list, bool alike, Integer seed[]);

// These fill the matrix up to a density in percent, and sort it. False: there was no room.
bool fill_symmetric(const SparseList& list, double wanted, Integer seed[]);
bool fill_general(const SparseList& list, double wanted, Integer seed[]);

}  // namespace xel::testsupport
