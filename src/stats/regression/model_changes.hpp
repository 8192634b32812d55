// Changes to a fitted linear model: observations and variables are added and taken away without a new fit.
//
// All work on R and on c, the first elements of Q' y. Columns 1, 2, ... of q hold R, column 0 holds c; what stands
// beneath the diagonal of R is left alone.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/strided.hpp"
#include "xel/types.h"

namespace xel::stats {

// Whether a variable depends on those before it, up to rounding errors.
bool is_short_of_rank(Integer parameters, const MatrixView<const double>& q);

// A model short of rank leaves a part of c unexplained, which rss contains, and which a change to the model changes as
// well:
//
//     UnexplainedPart part(parameters, q, work);
//     ... the change ...
//     part.correct(parameters, q, rss);
//
// work has (parameters + 1)^2 elements, or is null for a model of full rank, where nothing happens.
class UnexplainedPart {
public:
    UnexplainedPart(Integer parameters, const MatrixView<const double>& q, double work[])
        : work_(work), before_(find(parameters, q))
    {
    }
    void correct(Integer parameters, const MatrixView<const double>& q, double& rss) const;

private:
    double find(Integer parameters, const MatrixView<const double>& q) const;

    double* const work_;
    const double before_;
};

// Adds an observation: row and y are its values, times the root of its weight; row is destroyed.
void add_observation(Integer parameters, const MatrixView<double>& q, double row[], double y, double& rss);

// Takes an observation away. XE_MAT_NOT_UPD: the observation was not in the model, or R is singular; nothing has
// changed. XE_RSS_NOT_UPD: the sum of squares falls below 0; it is 0 then, and the rest is as it should be. work has 2
// elements for each parameter.
Integer remove_observation(Integer parameters, const MatrixView<double>& q, const double row[], double y, double& rss,
                           double work[]);

// Makes r, a triangle of order n, that without the row alpha x', which belongs to the matrix that it was made from.
// Returns the part of a unit vector for that row that lies outside of the range of the others; when it is not positive
// nothing has changed but s. c and s receive the rotations.
double remove_row(Integer n, double alpha, Strided<const double> x, const MatrixView<double>& r, double c[],
                  double s[]);

// Takes a variable away: its column of R, counted from 0, becomes the last one, and rss is the sum of squares without
// it. The diagonal of R behind that column has no zero. work has 2 elements for each parameter.
void remove_variable(Integer parameters, const MatrixView<double>& q, Integer column, double& rss, double work[]);

}  // namespace xel::stats
