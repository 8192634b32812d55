// f11gac: prepares a solve with a symmetric matrix that only the caller knows.
#include <algorithm>

#include "linalg/sparse/set_up.hpp"
#include "linalg/sparse/settings.hpp"
#include "linalg/sparse/spectral_estimate.hpp"
#include "xel/f11.h"

// Works out the settings from the arguments as they come, and only then checks them. A refusal is
// minus the place of the argument in this list: monit is the 14th, so monit > maxitn gives -14.
// Nothing is prepared then, and lwreq stays 0.
void f11gac(Xel_SparseSym_Method method, Xel_SparseSym_PrecType precon, Xel_SparseSym_Bisection sigcmp,
            Xel_SparseSym_Norm norm, Xel_SparseSym_Weight weight, Xel_SparseSym_Term iterm, Integer n, double tol,
            Integer maxitn, double anorm, double sigmax, double sigtol, Integer maxits, Integer monit,
            Xel_Sparse_Comm* comm, Integer* ifail)
{
    using xel::sparse::SymmetricMethod, xel::sparse::Test, xel::sparse::VectorNorm;
    using Estimate = xel::sparse::SpectralEstimate::Mode;
    const bool lanczos = method == Xel_SparseSym_Lanczos, spectral = iterm == Xel_SparseSym_TermLanczos;
    const bool weighted = weight == Xel_SparseSym_Weighted, two_norm = norm == Xel_SparseSym_TwoNorm;
    // Bisection is done whenever it is asked for. Without it a bound is enough, for the spectral
    // test and for Lanczos without weights; conjugate gradients with the residual test need
    // neither.
    const Estimate wanted = sigcmp == Xel_SparseSym_Bisect     ? Estimate::bisection
                          : spectral || (lanczos && !weighted) ? Estimate::bound
                                                               : Estimate::done;
    // An eigenvalue that is known needs no estimate.
    const Estimate estimate = sigmax > 0.0 ? Estimate::done : wanted;
    // maxits and sigtol matter to bisection alone. With a known sigmax they are neither used nor
    // checked, whatever sigcmp says.
    const bool bisects = estimate == Estimate::bisection;
    const SymmetricMethod chosen = lanczos ? SymmetricMethod::lanczos : SymmetricMethod::conjugate_gradients;
    // A negative monit counts as 0. For bisection a sigtol of zero or less becomes 0.01, and a
    // positive one is raised to the precision if it is smaller: 1e-30 becomes xel::precision.
    const xel::sparse::Settings settings{.n = n,
                                         .maxitn = maxitn,
                                         .monit = std::max(monit, 0),
                                         .m = 0,
                                         .norm = (two_norm                        ? VectorNorm::two
                                                  : norm == Xel_SparseSym_OneNorm ? VectorNorm::sum
                                                                                  : VectorNorm::largest) +
                                                 (weighted ? VectorNorm::weighted : 0),
                                         .test = spectral ? Test::spectral : Test::residual,
                                         .preconditioned = precon == Xel_SparseSym_Prec,
                                         .tol = xel::sparse::tolerance_for(tol),
                                         .estimate_mode = static_cast<Integer>(estimate),
                                         .maxits = bisects ? maxits : 0,
                                         .sigtol = !bisects     ? 0.0
                                                 : sigtol > 0.0 ? std::max(sigtol, xel::precision)
                                                                : 0.01};
    // Kept in 64 bits until it has been compared with INT32_MAX below; the cast to Integer would
    // otherwise cut it off. A length that is too great is blamed on n, with -7.
    const std::int64_t length = work_length(chosen, settings);

    // The order of the conditions decides which code a caller sees. Codes -5 and -6 occur twice:
    // first for a value that is unknown or doesn't suit the method, later for a weight or a norm
    // that the spectral test can't be combined with. The comparisons of tol, anorm and sigtol are
    // negated so that a NaN is refused.
    comm->lwreq = 0;
    *ifail =
        xel::sparse::first_refusal({{!lanczos && method != Xel_SparseSym_CG, -1},
                                    {precon != Xel_SparseSym_Prec && precon != Xel_SparseSym_NoPrec, -2},
                                    {sigcmp != Xel_SparseSym_Bisect && sigcmp != Xel_SparseSym_NoBisect, -3},
                                    {!two_norm && norm != Xel_SparseSym_OneNorm && norm != Xel_SparseSym_InfNorm, -4},
                                    {!weighted && weight != Xel_SparseSym_UnWeighted, -5},
                                    {spectral ? !lanczos : iterm != Xel_SparseSym_TermLanczosCG, -6},
                                    {n < 1, -7},
                                    {!(tol < 1.0), -8},
                                    {maxitn < 1, -9},
                                    {monit > maxitn, -14},
                                    {spectral && weighted, -5},
                                    {spectral && !two_norm, -6},
                                    {!spectral && two_norm && !(anorm > 0.0), -10},
                                    {bisects && !(sigtol < 1.0), -12},
                                    {bisects && (maxits < 1 || maxits > maxitn), -13},
                                    {length > INT32_MAX, -7}});
    if (*ifail != 0) return;
    comm->lwreq = static_cast<Integer>(length);
    // Asks for wanted, not for estimate: a known eigenvalue makes estimate done, but still has to
    // be handed on. With Xel_SparseSym_Bisect and sigmax = 4.0, wanted is bisection, estimate is
    // done, and 4.0 is passed.
    const bool uses_sigmax = spectral || wanted != Estimate::done;
    // The spectral test gets 0 for anorm, even if the caller gave one. Negative values of anorm
    // and sigmax count as 0, that is, as not given.
    prepare_solve(*comm, chosen, settings, spectral ? 0.0 : std::max(anorm, 0.0),
                  uses_sigmax ? std::max(sigmax, 0.0) : 0.0);
}
