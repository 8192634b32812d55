// f11baf: prepares a solve with a general matrix that only the caller knows.
#include <algorithm>

#include "linalg/sparse/set_up.hpp"
#include "linalg/sparse/settings.hpp"
#include "xel/internal/f11.h"

// The settings and the length of the work array are worked out first, from arguments as they come,
// and judged afterwards in one list of conditions with their codes. Only arguments that pass get
// into the record of the solve.
void f11baf(const char* method, const char* precon, const char* norm, const char* weight, Integer iterm, Integer n,
            Integer m, double tol, Integer maxitn, double anorm, double sigmax, Integer monit, Integer* lwreq,
            Xel_Sparse_Comm* comm, Integer* ifail)
{
    using xel::sparse::GeneralMethod, xel::sparse::Test, xel::sparse::VectorNorm, xel::is_letter;
    // The method has to be a capital letter, as it is compared directly.
    const bool gmres = *method == 'R', cgs = *method == 'C', bicgstab = *method == 'B';
    const bool preconditioned = is_letter(precon, 'P'), weighted = is_letter(weight, 'W');
    const bool two_norm = *norm == '2', sum = *norm == '1', spectral = iterm == 2;
    // An unknown letter counts as bicgstab for the moment, so that a length can be computed; the
    // list below refuses it with -1.
    const GeneralMethod chosen = gmres ? GeneralMethod::gmres : cgs ? GeneralMethod::cgs : GeneralMethod::bicgstab;
    // Values may still be out of range here. A negative monit is taken as 0 and not refused, and
    // cgs, which has no use for m, gets 0 whatever the caller passes.
    const xel::sparse::Settings settings{.n = n,
                                         .maxitn = maxitn,
                                         .monit = std::max(monit, 0),
                                         .m = cgs ? 0 : m,
                                         .norm = (sum        ? VectorNorm::sum
                                                  : two_norm ? VectorNorm::two
                                                             : VectorNorm::largest) +
                                                 (weighted ? VectorNorm::weighted : 0),
                                         .test = Test{iterm},
                                         .preconditioned = preconditioned,
                                         .tol = xel::sparse::tolerance_for(tol),
                                         .estimate_mode = 0,
                                         .maxits = 0,
                                         .sigtol = 0.0};
    // Kept in 64 bits, so that a length beyond what *lwreq can hold is noticed and refused under
    // the code of n. The limits of m depend on the method: with n = 30 it may reach 30 for gmres
    // but 10 for bicgstab. Conditions written as !(tol < 1.0) also refuse a NaN.
    const std::int64_t length = work_length(chosen, settings);

    *lwreq = 0;
    *ifail = xel::sparse::first_refusal({{!gmres && !cgs && !bicgstab, -1},
                                         {!preconditioned && !is_letter(precon, 'N'), -2},
                                         {!sum && !two_norm && !is_letter(norm, 'I'), -3},
                                         {!weighted && !is_letter(weight, 'N'), -4},
                                         {iterm != 1 && iterm != 2, -5},
                                         {n < 1, -6},
                                         {!cgs && (m < 1 || m > std::min(n, gmres ? 50 : 10)), -7},
                                         {!(tol < 1.0), -8},
                                         {maxitn < 1, -9},
                                         {monit > maxitn, -12},
                                         {!spectral && two_norm && !(anorm > 0.0), -10},
                                         {spectral && weighted, -4},
                                         {spectral && !two_norm, -5},
                                         {spectral && !gmres && !(sigmax > 0.0), -11},
                                         {length > INT32_MAX, -6}});
    // A refusal leaves *lwreq at 0 and *comm as it was.
    if (*ifail != 0) return;
    *lwreq = static_cast<Integer>(length);
    // Only the figure that belongs to the chosen test is passed on, the other as 0. A negative one
    // that got through means unknown as well: anorm = -1 with the 1-norm becomes 0.
    prepare_solve(*comm, chosen, settings, spectral ? 0.0 : std::max(anorm, 0.0),
                  spectral ? std::max(sigmax, 0.0) : 0.0);
}
