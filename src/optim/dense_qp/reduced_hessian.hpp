// The Hessian of a quadratic program in the space of its steps, which may have one direction without positive
// curvature, the last one (P. E. Gill, W. Murray, M. A. Saunders and M. H. Wright, Inertia-controlling methods for
// general quadratic programming, SIAM Review 33, 1991).
//
//     form         begins with as many columns of Z as Cholesky's method, largest pivots first, finds clearly positive,
//     take_column  adds the next one when a constraint has left the working set, and
//     lose_column  takes the last one away when one has joined it.
//
// Both then judge the curvature along the direction to which R leads for the last column (judge_last_column), beside
// the rounding errors that its terms allow for, a part rank_tol of these:
//
//     is_definite  it is larger
//     is_singular  it is nothing but such errors
//     is_doubtful  it is more negative than H allows, so that R has lost its digits: computed anew when R changes again
#pragma once

#include <algorithm>

#include "optim/dense_qp/hessian_factor.hpp"
#include "optim/dense_qp/hessian_product.hpp"
#include "optim/dense_qp/trace.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

// Z'HZ = R' diag(1, ..., 1, curvature) R, where Z stands for the first nrz columns of Q. R follows the working set once
// it is formed; where a function returns false, the caller of the solver asked for an end.
class ReducedHessian {
public:
    ReducedHessian(const HessianProduct& hessian, WorkingSet& set, Integer max_order, double rank_tol,
                   const Trace& trace);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    const Integer max_order;

    // hx := H x
    [[nodiscard]] bool multiply(const double x[], double hx[]);

    // Makes Z as large as its first columns can be with a Hessian that is clearly positive definite. Columns are
    // exchanged for that.
    [[nodiscard]] bool form();
    // Z has got one more column, or has lost its last one to the working set.
    [[nodiscard]] bool take_column();
    [[nodiscard]] bool lose_column();
    // To be called before Z loses its last column: without positive curvature R's last element is 1, whatever H's unit
    // is. It gets the size of its column, or rotations that mix it with others would leave little of these.
    void prepare_for_loss();
    // R is of no use any more until it is formed again.
    void detach() { set_.hessian = nullptr; }

    bool is_definite() const { return definite_; }
    // One direction has nearly no curvature.
    bool is_singular() const { return singular_; }
    double curvature() const { return curvature_; }
    // The size of H and its diagonal elements, as far as its products tell.
    double size() const { return size_; }
    double diagonal(std::ptrdiff_t j) const { return std::min(size_, diagonal_[j]); }

    // p := the step, in the frame of the set, to the minimum, or else along the direction whose curvature isn't
    // positive. lone_gradient: of the gradient only the last element isn't zero.
    void find_step(const double gradient[], bool lone_gradient, double p[]) const;

private:
    void learn_diagonal(double curvature, double square, const double hx[]);
    bool multiply_column(std::ptrdiff_t j);
    bool renew_last_column();
    double terms_of_curvature(const double others[], double most);
    bool judge_last_column();
    bool is_doubtful(double square) const;
    void trace_last_pivot(std::ptrdiff_t order) const;
    void be_definite();
    void resize(std::ptrdiff_t order);

    const HessianProduct& hessian_;
    WorkingSet& set_;
    const double rank_tol_;
    const Trace& trace_;
    double *r_, *z_, *hz_;
    double* diagonal_;  // of H: may exceed size_ where H is indefinite
    double *last_row_, *spike_, *below_;
    const WorkArrays memory_;
    HessianFactor factor_;
    double size_ = 0.0;       // of H: the most that it has stretched a vector
    double curvature_ = 1.0;  // 1 while the Hessian is definite
    bool definite_ = true, singular_ = false, doubtful_ = false;
};

}  // namespace xel::optim
