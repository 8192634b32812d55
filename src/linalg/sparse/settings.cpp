/*
 * Works out how much memory a solve needs and keeps its settings and figures in two arrays of
 * fixed size. Storing settings wipes the record and marks it as prepared; later, storing figures
 * overwrites only the request and the figures, so the settings can still be read back. Some
 * integers have places that depend on the kind of matrices, so a record must be read with the kind
 * it was stored with.
 */
#include "linalg/sparse/settings.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/sparse/spectral_estimate.hpp"

namespace xel::sparse {
namespace {

// Where the integers stand that have different places for either kind of matrices. What a kind doesn't have stands
// where its array always holds a zero.
struct Places {
    int norm, test, n, m, maxitn, monit, estimate_mode, maxits;
};
constexpr Places places_of(Kind kind)
{
    // Places 0 to 2 and 10 to 13 mean the same for both kinds and must stay out of these lists.
    // For general matrices estimate_mode and maxits share place 9, so they read back equal. Read
    // with the wrong kind, a general test at 4 would pass for a symmetric norm.
    return kind == Kind::general ? Places{3, 4, 5, 6, 7, 8, 9, 9} : Places{4, 5, 6, 14, 7, 9, 3, 8};
}

std::int64_t weights(const Settings& settings) { return settings.norm >= VectorNorm::weighted ? settings.n : 0; }

}  // namespace

std::int64_t work_length(GeneralMethod method, const Settings& settings)
{
    // Widened before multiplying, as the products can exceed an Integer: n = 100000 and m = 30000
    // make m * (n + m + 4) = 3900120000.
    const std::int64_t n = settings.n, m = settings.m;
    const bool spectral = settings.test == Test::spectral;
    std::int64_t length = weights(settings);
    switch (method) {
        case GeneralMethod::gmres:
            return length + m * (n + m + 4) + 3 * n + 1;
        case GeneralMethod::cgs:
            return length + 7 * n;
        case GeneralMethod::bicgstab:
            // For n = 100, m = 2 and no weights this is 202 * 4 = 808. A spectral test adds 100
            // here and 100 more below, as m > 1, which makes 1008; with preconditioning alone it
            // is 908.
            length += (m + 2 * n) * (m + 2);
            if (spectral || (settings.preconditioned && m > 1)) length += n;
            return spectral && m > 1 ? length + n : length;
    }
    return length;
}

std::int64_t work_length(SymmetricMethod method, const Settings& settings)
{
    const std::int64_t vectors = method == SymmetricMethod::lanczos ? 6 : 5;
    const bool bisects = settings.estimate_mode == static_cast<Integer>(SpectralEstimate::Mode::bisection);
    // For lanczos with n = 100, maxits = 20, bisection and no weights: 600 + 2 * 21 = 642.
    return weights(settings) + vectors * settings.n + (bisects ? 2 * (std::int64_t{settings.maxits} + 1) : 0);
}

// Zero, negative values and NaN all fail the comparison and get the default; a positive tol is
// raised to precision at least.
double tolerance_for(double tol) { return tol > 0.0 ? std::max(tol, precision) : std::sqrt(precision); }

void SavedSettings::clear() const
{
    std::fill_n(integers_, size, 0);
    std::fill_n(reals_, size, 0.0);
}

void SavedSettings::copy(const SavedSettings& from) const
{
    std::copy_n(from.integers_, size, integers_);
    std::copy_n(from.reals_, size, reals_);
}

void SavedSettings::store(Kind kind, Integer method, std::int64_t work_length, const Settings& settings, double anorm,
                          double sigmax) const
{
    // Clearing comes before go_to, since it would reset the stage too. It also leaves the request
    // and the iteration counts of an earlier solve at zero.
    clear();
    go_to(Stage::prepared);
    integers_[1] = method;
    integers_[2] = settings.preconditioned;
    // A length of 3900120000 is kept as 2147483647, so this value means that much or more.
    integers_[10] = static_cast<Integer>(std::min<std::int64_t>(work_length, INT32_MAX));
    const Places at = places_of(kind);
    integers_[at.norm] = settings.norm;
    integers_[at.test] = static_cast<Integer>(settings.test);
    integers_[at.n] = settings.n;
    integers_[at.m] = settings.m;
    integers_[at.maxitn] = settings.maxitn;
    integers_[at.monit] = settings.monit;
    integers_[at.estimate_mode] = settings.estimate_mode;
    integers_[at.maxits] = settings.maxits;
    reals_[0] = settings.tol;
    reals_[1] = settings.sigtol;
    reals_[2] = anorm;
    reals_[3] = sigmax;
}

Settings SavedSettings::settings(Kind kind) const
{
    const Places at = places_of(kind);
    return {.n = integers_[at.n],
            .maxitn = integers_[at.maxitn],
            .monit = integers_[at.monit],
            .m = integers_[at.m],
            .norm = integers_[at.norm],
            .test = Test{integers_[at.test]},
            .preconditioned = integers_[2] != 0,
            .tol = reals_[0],
            .estimate_mode = integers_[at.estimate_mode],
            .maxits = integers_[at.maxits],
            .sigtol = reals_[1]};
}

Figures SavedSettings::figures() const
{
    return {.itn = integers_[12],
            .its = integers_[13],
            .anorm = reals_[2],
            .sigmax = reals_[3],
            .stplhs = reals_[4],
            .stprhs = reals_[5],
            .sigerr = reals_[6]};
}

void SavedSettings::store(const Figures& figures, Request request) const
{
    // The stage isn't touched, so a caller has to advance it with go_to; has_figures looks at
    // both.
    integers_[11] = static_cast<Integer>(request);
    integers_[12] = figures.itn;
    integers_[13] = figures.its;
    // These two replace the values given when the solve was prepared, which shared the same
    // places.
    reals_[2] = figures.anorm;
    reals_[3] = figures.sigmax;
    reals_[4] = figures.stplhs;
    reals_[5] = figures.stprhs;
    reals_[6] = figures.sigerr;
}

}  // namespace xel::sparse
