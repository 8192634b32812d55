// Printers of labelled scalars, vectors and matrices, each element with its indices from 1. file: NULL for standard
// output.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::testsupport {

void print_line(const char* file, const char* text);
void print_scalar(const char* file, const char* label, double x);
void print_scalar(const char* file, const char* label, Complex z);
void print_scalar(const char* file, const char* label, Integer k);
void print_scalar(const char* file, const char* label, const char* text);
void print_truth(const char* file, const char* label, bool truth);

void print_vector(const char* file, const char* title, const double x[], Integer n);
void print_vector(const char* file, const char* title, const Complex x[], Integer n);
void print_vector(const char* file, const char* title, const Integer x[], Integer n);
void print_truths(const char* file, const char* title, const Boolean x[], Integer n);

// What stands above two vectors or matrices that are printed side by side.
struct Headings {
    const char *title, *first, *second;
};
void print_vectors(const char* file, const Headings& headings, const double x[], const double y[], Integer n);
void print_vectors(const char* file, const Headings& headings, const Complex x[], const Complex y[], Integer n);
void print_vectors(const char* file, const Headings& headings, const Integer x[], const Integer y[], Integer n);
void print_truths(const char* file, const Headings& headings, const Boolean x[], const Boolean y[], Integer n);

// The part of a matrix that is printed.
struct Shown {
    enum Part { all, lower, upper } part;
    Integer rows, columns;

    // 'L' and 'U', or the letters for symmetric matrices ('Y', 'S') and Hermitian ones ('E', 'H').
    static Shown real(char form, Integer m, Integer n);
    static Shown complex(char form, Integer m, Integer n);

    std::ptrdiff_t first(std::ptrdiff_t i) const { return part == upper ? i : 0; }
    std::ptrdiff_t end(std::ptrdiff_t i) const { return part == lower && i < columns ? i + 1 : columns; }
};

void print_matrix(const char* file, const char* title, const Shown& shown, const MatrixView<const double>& a);
void print_matrix(const char* file, const char* title, const Shown& shown, const MatrixView<const Complex>& a);
void print_matrix(const char* file, const char* title, const Shown& shown, const MatrixView<const Integer>& a);
void print_matrices(const char* file, const Headings& headings, const Shown& shown, const MatrixView<const double>& a,
                    const MatrixView<const double>& b);
void print_matrices(const char* file, const Headings& headings, const Shown& shown, const MatrixView<const Complex>& a,
                    const MatrixView<const Complex>& b);
void print_matrices(const char* file, const Headings& headings, const Shown& shown, const MatrixView<const Integer>& a,
                    const MatrixView<const Integer>& b);

}  // namespace xel::testsupport
