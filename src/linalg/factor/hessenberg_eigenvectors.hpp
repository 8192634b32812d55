// Eigenvectors of an upper Hessenberg matrix by inverse iteration, real and complex.
#pragma once

#include <cstddef>

#include "frame/workspace.hpp"
#include "linalg/factor/hessenberg_qr.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/types.h"

namespace xel {

struct InverseIterationLimits {
    double perturbation;  // what rounding does to the matrix: it replaces zero pivots
    double negligible;    // pivots up to this size count as zero
    double norm = 0.0;    // of the matrix, where the perturbation is that of a smaller block
    Integer number = 0;   // of the eigenvalue: no two vectors begin alike
};

// Finds a vector x with H x = w x, or x^H H = w x^H for the left side. Its element of largest modulus is real and
// positive, and the parts of no element add up to more than 1. Without im all is real. With has_start the iteration
// begins with what x holds. Returns false when it did not converge; the last iterate is there then.
//
// triangle has room for n (n + 1) / 2 elements, each of them two numbers when im is there.
template <class T>
bool iterate_inversely(SideOption side, std::ptrdiff_t n, const MatrixView<const T>& h, Complex w,
                       const InverseIterationLimits& limits, bool has_start, double re[], double im[],
                       double triangle[]);

// One side of the eigenvectors that are wanted: columns of an array whose rows are `down` apart, and the place for the
// numbers of eigenvalues, from 1 on, whose vectors did not converge, else 0. A complex vector of a real matrix takes
// two columns, its real part and its imaginary one.
template <class T>
struct EigenvectorColumns {
    bool wanted;
    T* v;
    std::ptrdiff_t down;
    Integer* failures;
};

template <class T>
struct EigenvectorSelection {
    const Boolean* select;  // the wanted eigenvalues; of a conjugate pair only the first one may be selected
    bool from_qr;           // they come from the QR algorithm: a zero beneath the diagonal divides the matrix
    bool has_start;         // the columns hold vectors to begin with
    EigenvectorColumns<T> left, right;
};

// Finds the vectors. Returns how many columns did not converge. Selected eigenvalues that are too close to those before
// are moved a little. vector has room for 2 n numbers, triangle for n (n + 1).
template <class T>
Integer find_eigenvectors(const EigenvectorSelection<T>& selection, Integer n, const MatrixView<const T>& h,
                          const Eigenvalues& w, double vector[], double triangle[]);

// The arguments that the exported kernels have in common: "R", "L" or "B" for the sides, "Q" for eigenvalues from the
// QR algorithm or "N", "U" for vectors to begin with or "N".
template <class T>
struct EigenvectorRequest {
    const char *side, *eigsrc, *initv;
    Integer n;
    const T* h;
    Integer ldh;
    T* vl;
    Integer ldvl;
    T* vr;
    Integer ldvr, mm;
    Integer *ifaill, *ifailr;

    // Checks the arguments. ldvl stands at the given position, and ldvr and mm follow with one argument in between. m
    // columns are needed.
    Integer check(Integer position, Integer m) const
    {
        return Check()
            .require(1, wants('l') || wants('r'))
            .require(2, is(eigsrc, 'q') || is(eigsrc, 'n'))
            .require(3, is(initv, 'u') || is(initv, 'n'))
            .sizes(5, n)
            .stride(7, ldh, n)
            .stride(position, ldvl, wants('l') ? mm : 1)
            .stride(position + 2, ldvr, wants('r') ? mm : 1)
            .require(position + 3, mm >= m);
    }
    // Finds the vectors. Returns INFO, which is -1 without memory.
    Integer fulfil(const Boolean select[], const Eigenvalues& w, double triangle[]) const
    {
        const Workspace<double> vector(n, 2);
        if (!vector) return -1;
        return find_eigenvectors<T>(
            {select, is(eigsrc, 'q'), is(initv, 'u'), {wants('l'), vl, ldvl, ifaill}, {wants('r'), vr, ldvr, ifailr}},
            n, {h, ldh}, w, vector, triangle);
    }

private:
    static bool is(const char* text, char letter) { return (*text | 0x20) == letter; }
    bool wants(char letter) const { return is(side, letter) || is(side, 'b'); }
};

}  // namespace xel
