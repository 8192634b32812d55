// The QR algorithm: eigenvalues and Schur form of an upper Hessenberg matrix, real and complex, in either storage
// order.
#pragma once

#include <cstddef>

#include "frame/machine.hpp"
#include "linalg/factor/balancing.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "xel/types.h"

namespace xel {

// Eigenvalues in two arrays, or in the two parts of Complex numbers. Of a real matrix those with an imaginary part come
// in conjugate pairs, the positive one first.
struct Eigenvalues {
    double *re, *im;
    std::ptrdiff_t step;

    Eigenvalues(double* re, double* im) : re(re), im(im), step(1) {}
    explicit Eigenvalues(Complex* w) : re(&w->re), im(&w->im), step(2) {}
    Complex operator[](std::ptrdiff_t k) const { return {re[k * step], im[k * step]}; }
    void set(std::ptrdiff_t k, Complex w) const
    {
        re[k * step] = w.re;
        im[k * step] = w.im;
    }
    void set(std::ptrdiff_t k, double w) const { set(k, Complex{w, 0.0}); }
};

struct SchurJob {
    bool wants_schur_form, wants_vectors, from_unit_matrix;
    bool valid_job, valid_vectors;

    // job is "E" or "S"; compz is "N", "I" or "V". Only the first letters count, in either case.
    SchurJob(const char* job, const char* compz)
    {
        const int first = *job | 0x20, second = *compz | 0x20;
        wants_schur_form = first == 's';
        valid_job = wants_schur_form || first == 'e';
        from_unit_matrix = second == 'i';
        wants_vectors = from_unit_matrix || second == 'v';
        valid_vectors = wants_vectors || second == 'n';
    }
};

template <class T>
struct HessenbergMatrix {
    std::ptrdiff_t n;
    ActiveRange active;  // the matrix is upper triangular outside of these rows and columns
    MatrixView<T> h;
    bool wants_schur_form;  // all of the Schur form, not only its eigenvalues
    // The rows of Z that are multiplied by the Schur vectors from the right.
    MatrixView<T> z;
    std::ptrdiff_t z_rows;

    // A subdiagonal element counts as zero when it is this small beside its neighbours.
    double accuracy = 2.0 * precision;
    // Receives the sweeps that each eigenvalue of the active range took. Of two that were found together the second has
    // a negative number; if both are real, they come in the order of the diagonal elements whose place they take.
    Integer* sweeps = nullptr;
};

// Finds the eigenvalues of the active range and puts the Schur form, if wanted, in the place of h; elements beneath the
// subdiagonal must be zero. Returns 0, or the k > 0 that is reached when the sweeps are used up, or that has an
// infinity or a NaN above it: only the eigenvalues from number k on, counted from 0, are there then.
template <class T>
Integer iterate_qr(const HessenbergMatrix<T>& matrix, const Eigenvalues& w);

// Z := Z D and H := D^H H D with the diagonal matrix D that makes the first largest element of each column of Z
// positive. factor receives D.
template <class T>
void turn_schur_vectors(std::ptrdiff_t n, const MatrixView<T>& h, const MatrixView<T>& z, T factor[]);

// Finds the whole Schur form: clears what is beneath the subdiagonal, also takes the eigenvalues outside of the active
// range, and turns the Schur vectors so that the first largest element of each column of Z is positive. work has room
// for n elements when Z is wanted.
template <class T>
Integer solve_hessenberg(const HessenbergMatrix<T>& matrix, const Eigenvalues& w, T work[]);

template <class T>
Integer solve_hessenberg(const SchurJob& job, Integer n, Integer ilo, Integer ihi, const MatrixView<T>& h,
                         const Eigenvalues& w, const MatrixView<T>& z, T work[])
{
    if (n == 0) return 0;
    if (job.from_unit_matrix) {
        for_each_element(n, n, z, [](T& element) { element = T{}; });
        for (Integer i = 0; i < n; ++i) z(i, i) = one<T>;
    }
    return solve_hessenberg<T>({n, {ilo - 1, ihi}, h, job.wants_schur_form, z, job.wants_vectors ? n : 0}, w, work);
}

}  // namespace xel
