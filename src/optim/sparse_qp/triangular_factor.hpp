// An upper triangle R, packed by columns, that gains, loses and combines columns.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::optim::sparse {

class TriangularFactor {
public:
    TriangularFactor() = default;
    ~TriangularFactor();
    TriangularFactor(const TriangularFactor&) = delete;
    TriangularFactor& operator=(const TriangularFactor&) = delete;

    // Room for this order; what is there stays. False: there is no memory.
    bool reserve(Integer order);
    Integer order() const { return order_; }
    void resize(Integer order) { order_ = order; }

    double* column(Integer j) const { return r_ + std::ptrdiff_t{j} * (j + 1) / 2; }
    double& diagonal(Integer j) const { return column(j)[j]; }
    double largest_diagonal(Integer count) const;

    // x := R^-1 x and R^-T x, with the leading triangle of this order.
    void solve(Integer order, double x[]) const;
    void solve_transposed(Integer order, double x[]) const;

    // The triangle holds a symmetric matrix H; it becomes R with R'R = H, as far as the pivots exceed smallest. Returns
    // how far, and the pivot that didn't.
    struct Rank {
        Integer rank;
        double rejected;
    };
    Rank factorise(double smallest);

    // R := Q (R - R e_k v') with Q orthogonal.
    void subtract(Integer k, const double v[]);
    // R := Q (R + u v')
    void add(const double u[], const double v[]);
    // Drops column k.
    void remove(Integer k);
    // (max / min)^2 of the diagonal; of a single element d the larger of d^2 and 1 / d^2
    double condition() const;

private:
    void turn_in(Integer last, double factor, const double v[]);

    double* r_ = nullptr;
    double *cosine_ = nullptr, *sine_ = nullptr, *below_ = nullptr;
    Integer order_ = 0, capacity_ = 0;
};

}  // namespace xel::optim::sparse
