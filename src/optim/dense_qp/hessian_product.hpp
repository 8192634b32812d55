// The Hessian of a quadratic program, by its products with vectors.
#pragma once

#include <cstddef>

#include "xel/e04.h"

namespace xel::optim {

// The Hessian as an array holds it.
struct StoredHessian {
    Integer n = 0, rows = 0;   // of H, and of what is stored
    bool is_factored = false;  // R of H = R'R, upper trapezoidal, or else the upper triangle of H's leading block
    const double* h = nullptr;
    Integer tdh = 0;

    void multiply(const double x[], double hx[]) const;
    void column(std::ptrdiff_t j, double hx[]) const;
    double diagonal(std::ptrdiff_t j) const;
    // How large a solution is as far as the objective tells: the largest |x_j| if each variable were alone. It has these
    // slopes at 0, NULL for none; x is the start. 0: nothing tells, as without curvature.
    double size_of_solution(const double slopes[], const double x[]) const;
};

// The product with the Hessian, by the caller's function if there is one.
struct HessianProduct {
    Xel_HessianProduct function;
    StoredHessian stored;
    Xel_Comm* comm;  // counts the products

    // hx := H x. False: the caller asked for an end.
    bool multiply(const double x[], double hx[]) const { return call(0, x, hx); }
    // hx := H x where x is unit vector j.
    bool column(std::ptrdiff_t j, const double x[], double hx[]) const { return call(j + 1, x, hx); }

private:
    bool call(std::ptrdiff_t number, const double x[], double hx[]) const;
};

}  // namespace xel::optim
