// f08qkf_f: eigenvectors of a real Schur form.
#include "linalg/factor/info.hpp"
#include "linalg/factor/schur_eigenvectors.hpp"
#include "linalg/factor/schur_equations.hpp"
#include "linalg/factor/selected_columns.hpp"
#include "xel/internal/f08.h"

// Checks the arguments, counts the columns that the vectors take, then runs
// xel::find_schur_eigenvectors once for each wanted side. Both runs share one problem description
// and one work array, so they have to follow each other. The count is stored in m before mm is
// compared with it.
void f08qkf_f(const char* side, const char* howmny, Boolean select[], Integer n, const double t[], Integer ldt,
              double vl[], Integer ldvl, double vr[], Integer ldvr, Integer mm, Integer* m, double work[],
              Integer* info, Integer, Integer)
{
    // Setting bit 0x20 turns an ASCII capital into its small letter, 'B' (0x42) into 'b' (0x62),
    // so either case is accepted.
    const int sides = *side | 0x20, selection = *howmny | 0x20;
    const bool left = sides == 'l' || sides == 'b', right = sides == 'r' || sides == 'b';
    const bool selects = selection == 's', multiplies = selection == 'o';
    xel::Check check = xel::Check()
                           .require(1, left || right)
                           .require(2, selects || multiplies || selection == 'a')
                           .sizes(4, n)
                           .stride(6, ldt, n)
                           .stride(8, ldvl, left ? n : 1)
                           .stride(10, ldvr, right ? n : 1);
    const xel::MatrixView<const double> schur{t, 1, ldt};
    // Counting reads t and select, so it waits until n and the strides have passed.
    if (check == 0) {
        const auto order_of = [&](Integer k) { return xel::block_at(schur, n, k); };
        *m = selects ? xel::count_selected_columns(n, select, order_of) : n;
        check = check.require(11, mm >= *m);
    }
    if (xel::worker_refuses("F08QKF/DTREVC", check, info) || n == 0) return;

    const xel::SchurEigenvectors problem{n, schur, selects ? select : nullptr, *m, multiplies};
    if (right) xel::find_schur_eigenvectors(RightSide, problem, {vr, 1, ldvr}, work);
    if (left) xel::find_schur_eigenvectors(LeftSide, problem, {vl, 1, ldvl}, work);
}
