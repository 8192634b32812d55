// Where a sum of squares has got to, in its caller's arrays and units. The solver has a point of its own, in units in which
// numbers are near 1:
//
//     x_j           1 while its size is ordinary, else a power of two near it. Where x_j is 0, its size is how far it would
//                   have to go for a change as large as the residuals, if they tell
//     residuals     at most 1: the size of the terms that make them up, since they can all but vanish by chance
//
// A unit stays as long as the number is ordinary in it.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "optim/smooth/units.hpp"
#include "xel/e04.h"

namespace xel::optim {

// A point, and the residuals and their Jacobian there.
struct SquaresPoint {
    double *x, *f;
    MatrixView<double> jacobian;
};

// The length of the residuals and of the terms that make them up, to first order: f may be near 0 by chance.
double size_of_terms(std::ptrdiff_t m, std::ptrdiff_t n, const SquaresPoint& at);

class CallersFit {
public:
    CallersFit(Integer m, Integer n, const SquaresPoint& at, Units& units) : m_(m), n_(n), at_(at), units_(units) {}

    // Chooses the units. Before the first evaluation only the variables tell. Returns whether a unit of theirs has changed.
    bool measure(bool has_values);

    void take(const SquaresPoint& own) const;
    void give_back(const SquaresPoint& own) const;

    // The options hold the singular values and vectors of his Jacobian. Where its columns differ by half the digits, these
    // hide how well his variables are determined. Then those of the solver's, s and the rows of v, take their place, such
    // that they give the same covariances.
    void keep_covariances(const double s[], const MatrixView<const double>& v, Xel_Optim_Options& options) const;

    const SquaresPoint& operator*() const { return at_; }

private:
    const Integer m_, n_;
    const SquaresPoint at_;
    Units& units_;
};

}  // namespace xel::optim
