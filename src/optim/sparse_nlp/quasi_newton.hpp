// The model of the Lagrangian's Hessian, from the changes of its gradient (Broyden, Fletcher, Goldfarb and Shanno): as a
// full matrix, or by the last few changes, so that memory grows with the number of variables alone.
#pragma once

#include "frame/workspace.hpp"
#include "optim/sparse_qp/quadratic_iterations.hpp"

namespace xel::optim::sparse {

class QuasiNewton final : public Quadratic {
public:
    // most: changes that are remembered; 0: a full matrix.
    QuasiNewton(Integer n, Integer most);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    Integer columns() const override { return n_; }
    void multiply(const double v[], double hv[]) override;

    void reset(double diagonal = 1.0);
    // s: the change of x, y: that of the gradient, which is changed where the curvature would be lost.
    // False: the change says nothing.
    bool update(const double s[], double y[]);

private:
    double* row(Integer j) const { return terms_ + std::ptrdiff_t{j} * 2 * most_; }
    double* remembered(Integer k) const { return s_ + std::ptrdiff_t{k} * n_; }
    void product(const double v[], double hv[], Integer pairs) const;
    void add_pair(Integer k, const double s[]);
    void forget_oldest();

    const Integer n_, most_;
    Integer pairs_ = 0;
    bool is_fresh_ = true;
    double diagonal_ = 1.0;
    // The changes add y y' / s'y - H s (H s)' / s'H s, in turn. By variables: y and H s of each, divided by these roots.
    double *full_, *s_, *terms_, *share_, *work_;
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
