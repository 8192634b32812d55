// Printers of vectors and matrices for standard output, in layouts of their own, with blank lines between rows.
#pragma once

#include "testsupport/data_printers.hpp"

namespace xel::testsupport {

// A text of which so many characters count at most.
struct Title {
    const char* text;
    Integer length;
};

void print_vector_records(const Headings& headings, Integer n, Strided<const Complex> x, Strided<const Complex> y);

void print_matrix_records(const Title& title, const Shown& shown, const MatrixView<const double>& a);
void print_matrix_records(const Title& title, const Shown& shown, const MatrixView<const Integer>& a);
void print_matrices_records(const Title& title, const Headings& headings, const Shown& shown,
                            const MatrixView<const double>& a, const MatrixView<const double>& b);
void print_matrices_records(const Title& title, const Headings& headings, const Shown& shown,
                            const MatrixView<const Integer>& a, const MatrixView<const Integer>& b);

}  // namespace xel::testsupport
