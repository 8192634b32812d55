/*
 * Writes titles, headings and numbered entries to standard output, one Record to a line. The
 * matrix printers share one path: print the title, then any headings, then let print_rows walk the
 * shown part and call back for the text of an entry. Widths in the headings and in the entries
 * belong together and must be changed together.
 */
#include "testsupport/record_printers.hpp"

#include "testsupport/report_text.hpp"

namespace xel::testsupport {
namespace {

void print_title(const Title& title)
{
    Record().print();
    Record().add("%4s", "").add_start(title.text, title.length).print();
}

// Prints each row after a blank line, so many entries to a record. add(record, i, j) appends one.
template <class Add>
void print_rows(const Shown& shown, int group, Add add)
{
    // The inner loop moves j itself, so group must be at least 1 or the row would never end. With
    // group 2, a row of five entries takes records of 2, 2 and 1. A row without entries leaves
    // just its blank line.
    for (std::ptrdiff_t i = 0; i < shown.rows; ++i) {
        Record().print();
        for (std::ptrdiff_t j = shown.first(i); j < shown.end(i);) {
            Record record;
            for (int k = 0; k < group && j < shown.end(i); ++k, ++j) add(record, i, j);
            record.print();
        }
    }
}

}  // namespace

void print_vector_records(const Headings& headings, Integer n, Strided<const Complex> x, Strided<const Complex> y)
{
    print_title({headings.title, 75});
    // The headings begin after 23 and 52 characters, the numbers' fields after 19 and 48, so both
    // headings stand four places into their fields.
    Record().add("%23s%-29.11s%.11s", "", headings.first, headings.second).print();
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        Record().add("    (%3ld)          %19.12e          %19.12e  REAL", i + 1, x[i].re, y[i].re).print();
        // The 19 blanks replace the bracketed index and its margins, which puts the imaginary
        // parts right below the real ones.
        Record().add("                   %19.12e          %19.12e  IMAG", x[i].im, y[i].im).print();
    }
}

void print_matrix_records(const Title& title, const Shown& shown, const MatrixView<const double>& a)
{
    print_title(title);
    print_rows(shown, 2, [&](Record& record, std::ptrdiff_t i, std::ptrdiff_t j) {
        // The blanks at the end separate two entries; behind the last entry of a record they are
        // dropped.
        record.add("    (%3ld,%3ld)  %19.12e        ", i + 1, j + 1, a(i, j));
    });
}
void print_matrix_records(const Title& title, const Shown& shown, const MatrixView<const Integer>& a)
{
    print_title(title);
    print_rows(shown, 3, [&](Record& record, std::ptrdiff_t i, std::ptrdiff_t j) {
        record.add("      (%3ld,%3ld) %8ld", i + 1, j + 1, a(i, j));
    });
}

void print_matrices_records(const Title& title, const Headings& headings, const Shown& shown,
                            const MatrixView<const double>& a, const MatrixView<const double>& b)
{
    print_title(title);
    // Again four places into the fields: the headings begin after 24 and 53 characters, the
    // numbers' fields after 20 and 49.
    Record().add("%24s%10.10s%19s%10.10s", "", headings.first, "", headings.second).print();
    print_rows(shown, 1, [&](Record& record, std::ptrdiff_t i, std::ptrdiff_t j) {
        record.add("     (%3ld,%3ld)      %19.12e          %19.12e", i + 1, j + 1, a(i, j), b(i, j));
    });
}
void print_matrices_records(const Title& title, const Headings& headings, const Shown& shown,
                            const MatrixView<const Integer>& a, const MatrixView<const Integer>& b)
{
    print_title(title);
    // Two entries share a record as soon as there are two columns, and then the pair of headings
    // is needed twice.
    if (shown.columns < 2) Record().add("            %10.10s  %10.10s", headings.first, headings.second).print();
    else
        Record()
            .add("             %10.10s  %10.10s              %10.10s  %10.10s", headings.first, headings.second,
                 headings.first, headings.second)
            .print();
    print_rows(shown, 2, [&](Record& record, std::ptrdiff_t i, std::ptrdiff_t j) {
        record.add("     (%3ld,%3ld)  %8ld    %8ld", i + 1, j + 1, a(i, j), b(i, j));
    });
}

}  // namespace xel::testsupport
