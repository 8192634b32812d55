// All eigenvalues of a general matrix, and the eigenvectors of those in a range.
#pragma once

#include <cstddef>

#include "frame/report.hpp"
#include "linalg/factor/hessenberg_qr.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/types.h"

namespace xel {

// Complex columns whose real and imaginary parts may lie in two arrays.
struct ComplexColumns {
    double *re, *im;
    std::ptrdiff_t re_down, im_down, across;

    ComplexColumns(double* re, std::ptrdiff_t re_down, double* im, std::ptrdiff_t im_down)
        : re(re), im(im), re_down(re_down), im_down(im_down), across(1)
    {
    }
    ComplexColumns(Complex* v, std::ptrdiff_t down)
        : re(&v->re), im(&v->im), re_down(2 * down), im_down(2 * down), across(2)
    {
    }
    Complex operator()(std::ptrdiff_t i, std::ptrdiff_t j) const
    {
        return {re[i * re_down + j * across], im[i * im_down + j * across]};
    }
    void set(std::ptrdiff_t i, std::ptrdiff_t j, Complex z) const
    {
        re[i * re_down + j * across] = z.re;
        im[i * im_down + j * across] = z.im;
    }
};

// The rows of v begin with the real eigenvectors of a real matrix, in which those of a conjugate pair are the real and
// the imaginary part; this makes them complex. The parts may lie in one array.
void separate_pairs(Integer n, Integer m, const Eigenvalues& w, const ComplexColumns& v);

// Gives each column unit length and turns its first element of largest modulus to the positive real axis. Columns of
// zeros stay. work has 3 m elements, place m.
void normalise_columns(Integer n, Integer m, const ComplexColumns& v, double work[], Integer place[]);

struct EigenvalueRange {
    bool by_modulus;  // else by the real part
    double lowest, highest;
};

// "M" for the modulus or "R" for the real part, as the workers take it, and the arguments that they have in common.
struct SelectionLetter {
    bool by_modulus, valid;

    explicit SelectionLetter(const char* crit)
    {
        const int letter = *crit | 0x20;
        by_modulus = letter == 'm';
        valid = by_modulus || letter == 'r';
    }
    Check check(Integer n, Integer tda, double wl, double wu, Integer mest) const
    {
        return Check().require(1, valid).sizes(2, n).stride(4, tda, n).require(6, wu > wl).require(7, mest >= 1);
    }
};

// The numbers that the workers of the drivers return.
enum class SelectionOutcome : Integer {
    no_memory = -1,
    done = 0,
    refused = 1,          // an argument
    no_convergence = 2,   // some eigenvalues are NaNs
    too_many = 3,         // eigenvalues in the range
    missing_vectors = 4,  // their columns are zero
};

// Overwrites a by its Hessenberg form and the reflectors that lead there. w begins with the m eigenvalues in the range,
// and the first m columns of v are their eigenvectors, of unit length, the element of largest modulus real and
// positive. There may be most of them. Without memory nothing is touched.
template <class T>
SelectionOutcome select_eigenvectors(const EigenvalueRange& range, Integer n, const MatrixView<T>& a, Integer most,
                                     Integer* m, const Eigenvalues& w, const ComplexColumns& v);

inline void report_selection(const Report& report, SelectionOutcome outcome)
{
    switch (outcome) {
        case SelectionOutcome::no_memory:
            return report.out_of_memory();
        case SelectionOutcome::no_convergence:
            return report.error<XE_QR_FAIL>();
        case SelectionOutcome::too_many:
            return report.error<XE_REQD_EIGVAL>("mest", "m");
        case SelectionOutcome::missing_vectors:
            return report.error<XE_EIGVEC>("v");
        case SelectionOutcome::done:
        case SelectionOutcome::refused:
            return report.success();
    }
}

}  // namespace xel
