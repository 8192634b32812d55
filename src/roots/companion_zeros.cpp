/*
 * The zeros of p are found as the eigenvalues of a small Hessenberg matrix made of quotients of
 * its coefficients. find_companion_zeros sets the zeros at the origin apart, fills and balances
 * the matrix, reduces it to Schur form and estimates the error of each other eigenvalue from the
 * angle between its left and right eigenvectors. It returns a fault rather than reporting one, and
 * the two forms of report_companion_fault turn that into a message, one for each kind of report.
 */
#include "roots/companion_zeros.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/factor/balancing.hpp"
#include "linalg/factor/hessenberg_qr.hpp"
#include "linalg/factor/schur_conditions.hpp"
#include "linalg/factor/schur_eigenvectors.hpp"
#include "linalg/factor/schur_equations.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"

namespace xel::roots {

// Faults in the coefficients are found before anything is written through zeros, whose arrays then
// keep what they held.
template <int n>
CompanionFault find_companion_zeros(const double (&p)[n + 1], const EstimatedZeros& zeros)
{
    if (p[0] == 0.0) return CompanionFault::no_leading_coefficient;
    // Quotients by an infinite leading coefficient would be 0, as for z^n.
    if (!std::isfinite(p[0])) return CompanionFault::not_converged;

    // Zeros at the origin stand apart in the matrix: rounding errors would spread them and move those beside them.
    int at_origin = 0;
    while (p[n - at_origin] == 0.0) ++at_origin;
    // p[0] is not 0 here and so ends the count at the latest. If others is 0, the loop over k
    // below does not run, and the infinite 1.0 / others plays no part.
    const int others = n - at_origin;

    double elements[n * n]{}, scale[n], work[2 * n];
    const MatrixView<double> h{elements, n};
    for (int i = 0; i < n; ++i) {
        // For z^3 - 3z^2 + 2z, p is {1, -3, 2, 0} and at_origin is 1: row 0 stays 0, and the last
        // two columns of rows 1 and 2 hold 0, -2 and 1, 3, with the eigenvalues 1 and 2.
        if (i > at_origin) h(i, i - 1) = 1.0;
        const auto [quotient, overflow] = safe_quotient(-p[n - i], p[0]);
        if (overflow) return CompanionFault::overflow;
        h(i, n - 1) = quotient;
    }

    // Rows must not change places: the error estimates below count on the zeros at the origin
    // being the first at_origin eigenvalues.
    const ActiveRange active = balance<double>({.permutes = false, .scales = true}, n, h, scale);
    if (solve_hessenberg<double>({n, active, h, true, {}, 0}, {zeros.re, zeros.im}, work) != 0)
        return CompanionFault::not_converged;

    // An error in the matrix moves an eigenvalue by that error over the cosine of its two eigenvectors, but no further
    // than if all eigenvalues were equal.
    double left_elements[n * n], right_elements[n * n];
    const MatrixView<double> left{left_elements, n}, right{right_elements, n};
    const SchurEigenvectors problem{n, h, nullptr, n, false};
    find_schur_eigenvectors(LeftSide, problem, left, work);
    find_schur_eigenvectors(RightSide, problem, right, work);
    const double size = norm_of<double>(OneNorm, {h, n, n});
    // With a precision near 1e-16 and four zeros away from the origin, this is about 1e-4 of the
    // norm.
    const double if_all_were_equal = size * std::pow(precision, 1.0 / others);
    std::fill_n(zeros.error, at_origin, precision);
    for (int k = at_origin, order; k < n; k += order) {
        // A complex pair is a block of order 2, and its two zeros share one estimate.
        order = block_at(h, n, k);
        const double cosine = eigenvalue_condition(n, order, left.from(0, k), right.from(0, k));
        const double error = precision * safe_quotient(size, cosine).value;
        std::fill_n(zeros.error + k, order, std::min(error, if_all_were_equal));
    }
    return CompanionFault::none;
}

// The template is defined only in this source file, so each degree in use needs its line here.
template CompanionFault find_companion_zeros<3>(const double (&)[4], const EstimatedZeros&);
template CompanionFault find_companion_zeros<4>(const double (&)[5], const EstimatedZeros&);

void report_companion_fault(const Report& report, CompanionFault fault, char name)
{
    report.errnum(static_cast<Integer>(fault));
    const char argument[] = {name, '\0'}, constraint[] = {name, ' ', '!', '=', ' ', '0', '.', '0', '\0'};
    switch (fault) {
        case CompanionFault::none:
            return report.success();
        case CompanionFault::no_leading_coefficient:
            return report.error<XE_REAL>(argument, 0.0, constraint);
        case CompanionFault::overflow:
            return report.error<XE_C02_OVERFLOW>();
        case CompanionFault::not_converged:
            return report.error<XE_C02_NOT_CONV>();
    }
}

void report_companion_fault(const IfailReport& report, CompanionFault fault, char name)
{
    const Integer number = static_cast<Integer>(fault);
    const char argument[] = {name, '\0'};
    switch (fault) {
        case CompanionFault::none:
            return report.success();
        case CompanionFault::no_leading_coefficient:
            return report.error(number, " ** On entry, %s .eq. 0.0", argument);
        case CompanionFault::overflow:
            return report.error(number, " ** The companion matrix H cannot be formed without overflow.");
        case CompanionFault::not_converged:
            return report.error(number, " ** Failure to converge in F08PEF (SHSEQR/DHSEQR).");
    }
}

}  // namespace xel::roots
