// The design matrix X of a linear model, and what follows from its factorisation for any such model: estimates, their
// covariances and the leverages of the observations.
#pragma once

#include "linalg/kernels/strided.hpp"
#include "stats/regression/observations.hpp"

namespace xel::stats {

// A column of ones if the model has a constant, then the variables that take part.
struct Design {
    Observations data;
    bool constant;
    const double* origins = nullptr;  // where the columns are seen from; null: from 0

    std::ptrdiff_t parameters() const { return std::ptrdiff_t{data.variables()} + constant; }

    // Row i times a factor; for the factor 0 the row is 0, whatever the data hold.
    void copy_row(std::ptrdiff_t i, double factor, Strided<double> to) const;
    // The product of row i with b.
    double row_product(std::ptrdiff_t i, const double b[]) const;

    // A constant takes up how far from 0 a variable lies, such as a time since 1970, but the rounding errors of a
    // factorisation are as large as that. So the variables are seen from where they lie, and R is that of X again when
    // its first row has got the origins back. False: all are 0. work has an element for each parameter, as from.
    bool find_origins(double from[], double work[]) const;
    void leave_origins(const MatrixView<double>& r) const;

private:
    template <class Use>
    void for_each_element(std::ptrdiff_t i, Use use) const;
};

// What a QR factorisation of X, whose rows may have been multiplied by factors, leaves of it: R; or, where that is
// nearly singular and R = U S P', the rows of P', the first rank ones divided by their singular values.
struct DesignFactor {
    Integer parameters, rank;
    bool decomposed;
    MatrixView<const double> at;

    // The shortest estimates b. c is Q' y, or U' Q' y when decomposed.
    void solve(Strided<const double> c, double b[]) const;

    // The covariances of the estimates, packed: (i, j), j <= i, stands at i (i + 1) / 2 + j. They are the inverse of
    // X' X, a generalised one when decomposed, times the variance of an observation, which is in the square of a unit.
    // se receives the roots of the diagonal.
    void find_covariances(double variance, double unit, double cov[], double se[]) const;

    // The diagonal of X (X' X)^-1 X', where row i of X has the factor factors[i]. False: no memory.
    [[nodiscard]] bool find_leverages(const Design& design, const double factors[], double h[]) const;
};

// Scales the covariances of estimates for the given variance of an observation, which is in the square of a unit: cov
// has them for 1. se holds the units of the parameters, and receives the roots of the diagonal.
void scale_covariances(Integer parameters, double variance, double unit, double cov[], double se[]);

}  // namespace xel::stats
