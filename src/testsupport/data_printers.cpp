/*
 * Turns scalars, vectors and matrices into text with fixed column widths, sending each piece to
 * print together with the caller's file. A line is often built from several print calls, so their
 * order is part of the layout. Complex vectors and single complex matrices share
 * print_complex_pairs, while the matrix printers take the column range of each row from Shown.
 * Loops count from 0 and add 1 just for printing. With no elements or rows to show, the headings
 * appear alone.
 */
#include "testsupport/data_printers.hpp"

#include <cstring>

#include "frame/letters.hpp"
#include "testsupport/report_text.hpp"

namespace xel::testsupport {

// ---- Scalars ----

void print_line(const char* file, const char* text) { print(file, "    %s\n", text); }

void print_scalar(const char* file, const char* label, double x) { print(file, "    %-45s :  %19.12e\n", label, x); }
void print_scalar(const char* file, const char* label, Complex z)
{
    print(file, "    %-45s :  ", label);
    // The label part takes 4 + 45 + 4 = 53 characters, so 53 blanks put the imaginary part under
    // the real one. A label over 45 characters shifts the first line but not the second.
    print(file, "%19.12e real\n%53s%19.12e imag\n", z.re, "", z.im);
}
void print_scalar(const char* file, const char* label, Integer k) { print(file, "    %-45s :  %10ld\n", label, k); }
void print_scalar(const char* file, const char* label, const char* text)
{
    print(file, "\n    %-45s :  ", label);
    // strnlen looks at no more than 25 characters. Up to 24 are printed whole; 25 or more become
    // the first 21 and three dots, which is 24 again.
    if (strnlen(text, 25) <= 24) print(file, "%s\n", text);
    else print(file, "%.21s...\n", text);
}
void print_truth(const char* file, const char* label, bool truth)
{
    print(file, "    %-45s :  %s\n", label, truth ? "true" : "false");
}

// ---- Groups of complex numbers: a line with the real parts, and one with the imaginary parts ----

namespace {

// "(  1,  2)" and "(  1)".
constexpr int matrix_label = 9, vector_label = 5;

// Prints the elements from first up to, but not including, end in pairs: a line of labels with the
// real parts, then one with blanks in place of the labels and the imaginary parts. Three elements
// give four lines, and an empty range gives none. label must return label_width characters or the
// two lines no longer match; the label formats used below keep to that up to index 999.
template <class Label, class At>
void print_complex_pairs(const char* file, std::ptrdiff_t first, std::ptrdiff_t end, int label_width, Label label,
                         At at)
{
    constexpr char blanks[] = "                                    ";
    // Points into the tail of blanks so that count blanks remain before the terminating zero.
    // count must not exceed the length of blanks; the largest one asked for is 9 + 27 = 36.
    const auto spaces = [&](int count) { return blanks + (sizeof blanks - 1 - count); };
    for (; first < end; first += 2) {
        const bool alone = first + 1 == end;
        for (const bool imaginary : {false, true}) {
            for (std::ptrdiff_t j = first; j < end && j < first + 2; ++j)
                print(file, "    %s  %19.12e%s", imaginary ? spaces(label_width) : label(j),
                      imaginary ? at(j).im : at(j).re, j == first ? "    " : "");
            // A column takes 4 + label_width + 2 + 19 characters. When the second one is missing,
            // blanks make up its label_width + 25 and the usual 2, so the words real and imag stay
            // in line with those of full pairs.
            print(file, "%s%s\n", spaces(alone ? label_width + 27 : 2), imaginary ? "imag" : "real");
        }
    }
}

}  // namespace

// ---- Vectors ----

void print_vector(const char* file, const char* title, const double x[], Integer n)
{
    print(file, "\n    %s\n", title);
    // A line ends after every second element and after the last one, so n = 3 gives a line of two
    // and a line of one.
    for (Integer i = 0; i < n; ++i)
        print(file, "    (%3ld)  %19.12e%s", i + 1, x[i], i % 2 == 1 || i + 1 == n ? "\n" : "   ");
}
void print_vector(const char* file, const char* title, const Complex x[], Integer n)
{
    print(file, "\n    %s\n", title);
    print_complex_pairs(
        file, 0, n, vector_label, [](std::ptrdiff_t i) { return Text("(%3ld)", i + 1); },
        [=](std::ptrdiff_t i) { return x[i]; });
}
void print_vector(const char* file, const char* title, const Integer x[], Integer n)
{
    print(file, "\n    %s\n", title);
    for (Integer i = 0; i < n; ++i)
        print(file, "    (%3ld)%8ld%s", i + 1, x[i], i % 4 == 3 || i + 1 == n ? "\n" : "  ");
}
void print_truths(const char* file, const char* title, const Boolean x[], Integer n)
{
    print(file, "\n    %s\n", title);
    for (Integer i = 0; i < n; ++i) {
        if (i % 4 == 0) print(file, "   ");
        // Both words are padded to six characters to keep the columns aligned.
        print(file, "    (%3ld)%6s      %s", i + 1, x[i] ? " true " : " false", i % 4 == 3 || i + 1 == n ? "\n" : " ");
    }
}

void print_vectors(const char* file, const Headings& headings, const double x[], const double y[], Integer n)
{
    print(file, "\n    %s\n", headings.title);
    print(file, "%23s%-10s%19s%10s\n", "", headings.first, "", headings.second);
    for (Integer i = 0; i < n; ++i) print(file, "   (%3ld)%10s%19.12e%10s%19.12e\n", i + 1, "", x[i], "", y[i]);
}
void print_vectors(const char* file, const Headings& headings, const Complex x[], const Complex y[], Integer n)
{
    print(file, "\n    %s\n", headings.title);
    print(file, "%23s%-10s%19s%s\n", "", headings.first, "", headings.second);
    for (Integer i = 0; i < n; ++i) {
        print(file, "    (%3ld)%10s%19.12e%10s%19.12e  real\n", i + 1, "", x[i].re, "", y[i].re);
        // The 19 blanks match the 4 + 5 + 10 characters that precede x on the line above.
        print(file, "%19s%19.12e%10s%19.12e  imag\n", "", x[i].im, "", y[i].im);
    }
}
void print_vectors(const char* file, const Headings& headings, const Integer x[], const Integer y[], Integer n)
{
    print(file, "\n    %s\n", headings.title);
    print(file, "%21s%-10s%13s%10s\n", "", headings.first, "", headings.second);
    for (Integer i = 0; i < n; ++i) print(file, "    (%3ld)%12s%8ld%15s%8ld\n", i + 1, "", x[i], "", y[i]);
}
void print_truths(const char* file, const Headings& headings, const Boolean x[], const Boolean y[], Integer n)
{
    // The blank after true makes both words five characters long, so %5s does not push the shorter
    // one to the right.
    const auto word = [](Boolean truth) { return truth ? "true " : "false"; };
    print(file, "\n    %s\n", headings.title);
    print(file, "%21s%-10s%13s%10s\n", "", headings.first, "", headings.second);
    for (Integer i = 0; i < n; ++i) print(file, "    (%3ld)%12s%5s%18s%5s\n", i + 1, "", word(x[i]), "", word(y[i]));
}

// ---- Matrices ----

Shown Shown::real(char form, Integer m, Integer n)
{
    // Any letter outside these four selects the whole matrix instead of raising an error. For
    // lower, row i ends after column i or at the last column; for upper, it starts at column i.
    // With 4 rows and 2 columns, upper leaves rows 2 and 3, counted from 0, empty, which the loops
    // below handle because they test for less than end.
    return {same_letter(form, 'L') || same_letter(form, 'Y')   ? lower
            : same_letter(form, 'U') || same_letter(form, 'S') ? upper
                                                               : all,
            m, n};
}
Shown Shown::complex(char form, Integer m, Integer n)
{
    // 'Y' and 'S' select the whole matrix here, just as 'E' and 'H' do in real.
    return {same_letter(form, 'L') || same_letter(form, 'E')   ? lower
            : same_letter(form, 'U') || same_letter(form, 'H') ? upper
                                                               : all,
            m, n};
}

void print_matrix(const char* file, const char* title, const Shown& shown, const MatrixView<const double>& a)
{
    print(file, "\n    %s\n\n", title);
    for (std::ptrdiff_t i = 0; i < shown.rows; ++i) {
        const std::ptrdiff_t first = shown.first(i), end = shown.end(i);
        for (std::ptrdiff_t j = first; j < end; ++j) {
            // The position is counted from the row's first shown column, not from column 0, so
            // each row of an upper triangle starts at the left margin and fills its lines in
            // pairs.
            const bool opens = (j - first) % 2 == 0;
            print(file, "%s(%3ld,%3ld)  %19.12e%s", opens ? "    " : "", i + 1, j + 1, a(i, j),
                  opens && j + 1 < end ? "        " : "\n");
        }
        // The blank line separates rows, so none follows the last. A row with no shown elements
        // still adds one if another row comes after it.
        if (i + 1 < shown.rows) print(file, "\n");
    }
}
void print_matrix(const char* file, const char* title, const Shown& shown, const MatrixView<const Complex>& a)
{
    print(file, "\n    %s\n\n", title);
    for (std::ptrdiff_t i = 0; i < shown.rows; ++i) {
        // j stays a column index of the whole matrix, so label and element agree in a triangle
        // too.
        print_complex_pairs(
            file, shown.first(i), shown.end(i), matrix_label,
            [=](std::ptrdiff_t j) { return Text("(%3ld,%3ld)", i + 1, j + 1); },
            [&](std::ptrdiff_t j) { return a(i, j); });
        if (i + 1 < shown.rows) print(file, "\n");
    }
}
void print_matrix(const char* file, const char* title, const Shown& shown, const MatrixView<const Integer>& a)
{
    print(file, "\n%4s\n\n", title);
    for (std::ptrdiff_t i = 0; i < shown.rows; ++i) {
        const std::ptrdiff_t first = shown.first(i), end = shown.end(i);
        for (std::ptrdiff_t j = first; j < end; ++j)
            print(file, "   (%3ld,%3ld) %8ld%s", i + 1, j + 1, a(i, j),
                  (j - first) % 3 == 2 || j + 1 == end ? "\n" : "");
        print(file, "\n");
    }
}

void print_matrices(const char* file, const Headings& headings, const Shown& shown, const MatrixView<const double>& a,
                    const MatrixView<const double>& b)
{
    print(file, "\n    %s\n", headings.title);
    print(file, "%24s%-10s%19s%-10s\n\n", "", headings.first, "", headings.second);
    // shown alone sets the range for both matrices, so b needs an element wherever one of a is
    // shown.
    for (std::ptrdiff_t i = 0; i < shown.rows; ++i)
        for (std::ptrdiff_t j = shown.first(i); j < shown.end(i); ++j)
            print(file, "     (%3ld,%3ld)      %19.12e%10s%19.12e\n", i + 1, j + 1, a(i, j), "", b(i, j));
}
void print_matrices(const char* file, const Headings& headings, const Shown& shown, const MatrixView<const Complex>& a,
                    const MatrixView<const Complex>& b)
{
    print(file, "\n    %s\n", headings.title);
    print(file, "%24s%-10s%19s%-10s\n\n", "", headings.first, "", headings.second);
    for (std::ptrdiff_t i = 0; i < shown.rows; ++i)
        for (std::ptrdiff_t j = shown.first(i); j < shown.end(i); ++j) {
            const Complex x = a(i, j), y = b(i, j);
            print(file, "    (%3ld,%3ld)      %19.12e%10s%19.12e  real\n", i + 1, j + 1, x.re, "", y.re);
            print(file, "%19s%19.12e%10s%19.12e  imag\n", "", x.im, "", y.im);
        }
}
void print_matrices(const char* file, const Headings& headings, const Shown& shown, const MatrixView<const Integer>& a,
                    const MatrixView<const Integer>& b)
{
    print(file, "    %s\n", headings.title);
    // A line holds up to two elements of each matrix, so the pair of headings is printed twice
    // unless there are fewer than two columns.
    if (shown.columns < 2) print(file, "%10s  %10s\n\n", headings.first, headings.second);
    else
        print(file, "%14s%10s  %10s%14s%10s  %10s\n\n", "", headings.first, headings.second, "", headings.first,
              headings.second);
    for (std::ptrdiff_t i = 0; i < shown.rows; ++i) {
        const std::ptrdiff_t first = shown.first(i), end = shown.end(i);
        for (std::ptrdiff_t j = first; j < end; ++j)
            print(file, "     (%3ld,%3ld)  %8ld    %8ld%s", i + 1, j + 1, a(i, j), b(i, j),
                  (j - first) % 2 == 1 || j + 1 == end ? "\n" : "");
        print(file, "\n");
    }
}

}  // namespace xel::testsupport
