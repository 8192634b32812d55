// f08qlf_c, f08qlf_f: condition numbers of the eigenvalues and eigenvectors of a real Schur form.
#include <cmath>

#include "linalg/factor/info.hpp"
#include "linalg/factor/schur_conditions.hpp"
#include "linalg/factor/schur_equations.hpp"
#include "xel/internal/f08.h"

// Walks the diagonal of the Schur form block by block, twice: first to count the entries needed,
// then to fill s and sep for the selected blocks. Results are packed, so a column index of its own
// advances only when a block is selected. A block of order 2 takes two entries with the same
// value.
void f08qlf_c(const char* job, const char* howmny, const Boolean select[], Integer n, const double t[], Integer ldt,
              const double vl[], Integer ldvl, const double vr[], Integer ldvr, double s[], double sep[], Integer mm,
              Integer* m, double work[], Integer ldwork, Integer iwork[], Integer* info, Integer, Integer)
{
    const int wanted = *job | 0x20, selection = *howmny | 0x20;
    const bool of_values = wanted == 'e' || wanted == 'b', of_vectors = wanted == 'v' || wanted == 'b';
    const bool selects = selection == 's';
    const xel::MatrixView<const double> schur{t, 1, ldt};
    // Either flag of a block of order 2 selects all of it; the second flag is read for that order
    // only.
    const auto is_selected = [&](Integer k, int order) {
        return !selects || select[k] || (order == 2 && select[k + 1]);
    };

    xel::Check check = xel::Check()
                           .require(1, of_values || of_vectors)
                           .require(2, selects || selection == 'a')
                           .sizes(4, n)
                           .stride(6, ldt, n)
                           .stride(8, ldvl, of_values ? n : 1)
                           .stride(10, ldvr, of_values ? n : 1);
    if (check == 0) {
        *m = 0;
        // With blocks of order 1, 2, 1 and just select[2] set, k takes 0, 1, 3 and m becomes 2.
        for (Integer k = 0, order; k < n; k += order) {
            order = xel::block_at(schur, n, k);
            if (is_selected(k, order)) *m += order;
        }
        check = check.require(13, mm >= *m).stride(16, ldwork, of_vectors ? n : 1);
    }
    if (xel::worker_refuses("F08QLF/DTRSNA", check, info)) return;

    Integer column = 0;
    for (Integer k = 0, order; k < n; k += order) {
        order = xel::block_at(schur, n, k);
        if (!is_selected(k, order)) continue;
        if (of_values) {
            const xel::MatrixView<const double> left{vl, 1, ldvl}, right{vr, 1, ldvr};
            // The vectors are found by column, not by k: vl and vr hold those of the selected
            // blocks side by side.
            s[column] = n == 1 ? 1.0 : xel::eigenvalue_condition(n, order, left.from(0, column), right.from(0, column));
            s[column + order - 1] = s[column];
        }
        if (of_vectors) {
            const xel::MatrixView<double> copy{work, 1, ldwork};
            // The matrix is copied anew for each selected block, since the separation gets
            // writable access to the copy.
            for (Integer j = 0; j < n; ++j)
                for (Integer i = 0; i < n; ++i) copy(i, j) = schur(i, j);
            // For n above 1 the room behind the n copied columns, from work + n * ldwork on, is
            // handed over too.
            sep[column] = n == 1 ? std::fabs(t[0]) : xel::eigenvector_separation(n, copy, k, &copy(0, n), iwork);
            sep[column + order - 1] = sep[column];
        }
        column += order;
    }
}

void f08qlf_f(const char* job, const char* howmny, const Boolean select[], Integer n, const double t[], Integer ldt,
              const double vl[], Integer ldvl, const double vr[], Integer ldvr, double s[], double sep[], Integer mm,
              Integer* m, double work[], Integer ldwork, Integer iwork[], Integer* info, Integer job_len,
              Integer howmny_len)
{
    f08qlf_c(job, howmny, select, n, t, ldt, vl, ldvl, vr, ldvr, s, sep, mm, m, work, ldwork, iwork, info, job_len,
             howmny_len);
}
