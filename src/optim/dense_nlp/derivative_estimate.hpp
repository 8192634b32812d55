// The gradient and the Hessian of a function by differences, with intervals made for it.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "optim/dense_nlp/difference_interval.hpp"
#include "xel/e04.h"
#include "xel/internal/frame.h"

namespace xel::optim {

class DerivativeEstimator {
public:
    // ---- The function ----

    Integer n;
    double* x;  // displaced on the way
    Xel_Objective function;
    Xel_Comm* comm;
    double f_prec;
    Xel_DerivWanted wanted;  // Xel_HessFull takes the caller's gradients, the others take values alone
    double* work;            // n elements, and n by n more for Xel_HessFull

    // ---- Results, in the caller's arrays ----

    double f;
    double* g;
    double *forward, *central;   // intervals; a positive forward one is a first guess
    MatrixView<double> hessian;  // for Xel_Grad_HessDiag its first row takes the diagonal
    Xel_DerivResult* info;       // of each variable

    // Each of these returns false when the caller wants to stop.

    bool evaluate() { return evaluate(f, uses_gradients() ? g : work); }
    // Variable by variable: intervals, gradient and the Hessian's diagonal; and a line of output, unless that is NULL.
    bool estimate(Xel_OutFile* output, bool traces);
    // The Hessian's other elements.
    bool complete();
    // Marks variables with estimates that are no finite numbers: info says that the function curves too much there.
    void doubt_infinite() const;

private:
    bool uses_gradients() const { return wanted == Xel_HessFull; }
    bool evaluate(double& result, double gradient[]);
    DifferenceInterval first_interval(Integer j) const;
    bool complete_from_gradients();
    bool complete_from_values();
};

}  // namespace xel::optim
