// The model of the Lagrangian's Hessian, from the changes of its gradient (Broyden, Fletcher, Goldfarb and Shanno): as a
// full matrix, or by the last few changes, so that memory grows with the number of variables alone.
#pragma once

#include "frame/workspace.hpp"
#include "optim/sparse_qp/quadratic_iterations.hpp"
#include "optim/sparse_qp/triangular_factor.hpp"

namespace xel::optim::sparse {

class QuasiNewton final : public Quadratic {
public:
    // most: changes that are remembered; 0: a full matrix.
    QuasiNewton(Integer n, Integer most);
    explicit operator bool() const { return has_memory_; }

    bool is_limited() const { return most_ > 0; }
    Integer columns() const override { return n_; }
    void multiply(const double v[], double hv[]) override;
    void divide(double v[], const double free[], double x[]) override;

    void reset(double diagonal = 1.0);
    // s: the change of x, y: that of the gradient, which is changed where the curvature would be lost.
    // free: the rows leave a good part of all directions. False: the change says nothing.
    bool update(const double s[], double y[], bool free);

private:
    enum Term { change, of_gradient };
    double* term(Integer k, Term which) const { return terms_ + (2 * std::ptrdiff_t{k} + which) * n_; }
    double& product(Integer i, Integer j) const { return products_[std::ptrdiff_t{i} * most_ + j]; }
    double& slope(Integer i, Integer j) const { return slopes_[std::ptrdiff_t{i} * most_ + j]; }
    bool is_younger(Integer i, Integer j) const { return (i - next_ + most_) % most_ > (j - next_ + most_) % most_; }
    void project(const double v[]);
    void remember(const double s[], const double y[]);
    bool combine();

    const Integer n_, most_;
    Integer pairs_ = 0, next_ = 0;  // next_: the place of the next pair, where the oldest one stands
    bool is_fresh_ = true;
    double diagonal_ = 1.0;
    double* full_;
    // The changes s and y of each pair, for s of length 1; and s_i's_j and s_i'y_j, the latter where i isn't older than j.
    double *terms_, *products_, *slopes_;
    double *share_, *solved_, *work_;
    TriangularFactor core_;
    const WorkArrays memory_;
    const bool has_memory_;
};

}  // namespace xel::optim::sparse
