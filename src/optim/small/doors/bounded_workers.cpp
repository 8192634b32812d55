// What the solvers for simple bounds do with the free variables and the factors of their Hessian, on arrays of the
// caller's.
#include "frame/workspace.hpp"
#include "linalg/dense/modified_cholesky.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/small/descent_line.hpp"
#include "optim/small/free_hessian.hpp"
#include "xel/internal/e04.h"

namespace {

using xel::optim::FreeHessian;
using xel::optim::FreeSet;
using xel::optim::WholeHessian;

// States that are only read.
FreeSet view(Integer n, const Integer state[]) { return {n, const_cast<Integer*>(state), nullptr, nullptr}; }

// No L is given, so only methods that keep to the diagonal may be called on the result. It works
// on d itself: what limit_condition changes lands in the caller's array.
FreeHessian diagonal_alone(Integer order, double d[])
{
    FreeHessian hessian(order, nullptr, d);
    hessian.order = order;
    return hessian;
}

}  // namespace

// ---- Bounds and states ----

void e04lbz(Integer n, Integer kind, double* bigbnd, double bl[], double bu[])
{
    *bigbnd = 1e10;
    // Kind 2 means Xel_BoundsZero and 3 Xel_BoundsEqual; any other value counts as no bounds.
    xel::optim::complete_bounds(kind == 2 ? Xel_BoundsZero : kind == 3 ? Xel_BoundsEqual : Xel_NoBounds, n, bl, bu);
}

void e04lby(Integer n, double tol, double x[], const double bl[], const double bu[], Integer* nf, Integer state[],
            Integer* nfix)
{
    FreeSet set{.n = n, .state = state, .lower = bl, .upper = bu, .tolerance = tol};
    set.place(x);
    *nf = set.count;
    *nfix = set.constants;
}

void e04jbz(Integer n, double tol, const double x[], const double bl[], const double bu[], Integer* nf, Integer* nfix,
            Integer state[], Integer* mode)
{
    FreeSet set{.n = n, .state = state, .lower = bl, .upper = bu, .tolerance = tol};
    // Without memory for the places the fit counts as bad, so that failure also comes back as mode
    // -3.
    const xel::Workspace<double> places(n);
    const FreeSet::Fit fit = places ? set.check(x, places) : FreeSet::Fit::bad;
    // mode is input as well as output: whether it came in as 3 has to be read before the lines
    // below overwrite it.
    const bool needs_factor = *mode == 3;
    // States that would free constants give -2, but -3 if mode came in as 3. A good fit leaves
    // mode as it was.
    if (fit == FreeSet::Fit::outside) *mode = -1;
    else if (fit == FreeSet::Fit::frees_constants && !needs_factor) *mode = -2;
    else if (fit != FreeSet::Fit::good) *mode = -3;
    // After -2 the counts are still handed back; after -1 and -3 nf and nfix keep their old
    // values.
    if (*mode == -1 || *mode == -3) return;
    *nf = set.count;
    *nfix = set.constants;
}

void e04lbl(Integer n, Integer* nfree, double tol, Integer state[], double x[], const double bl[], const double bu[],
            const double d[], Boolean* moved)
{
    FreeSet set{.n = n, .state = state, .lower = bl, .upper = bu, .count = *nfree, .tolerance = tol};
    *moved = set.hold_blocked(x, d);
    // Runs whether or not a variable was held, and before the count is read back into nfree.
    set.number();
    *nfree = set.count;
}

// alphamax goes in as the longest step allowed and comes back as what room makes of it. No states
// are passed, only the bounds.
void e04lbm(Integer n, double* alphamax, double eps, const double x[], const double bl[], const double bu[],
            const double d[])
{
    *alphamax = FreeSet{n, nullptr, bl, bu}.room(x, d, *alphamax, eps);
}

void e04kbx(Integer n, Integer nf, double tol, Integer state[], const double g[], Boolean* none, Integer* jrel,
            Integer* nmark)
{
    FreeSet set{.n = n, .state = state, .lower = nullptr, .upper = nullptr, .count = nf};
    // decisive counts from 0 and jrel from 1, so a decisive of -1 becomes jrel 0: no such
    // variable.
    const FreeSet::Doubtful found = set.find_doubtful(g, tol);
    *jrel = static_cast<Integer>(found.decisive + 1);
    *nmark = 0;
    // Marks are counted from the states after the search, over all n variables. none is true only
    // if there is neither a mark nor a jrel.
    for (Integer i = 0; i < n; ++i) *nmark += set.is_marked(i);
    *none = *jrel == 0 && *nmark == 0;
}

void e04lbu(Integer n, Integer* nmark, Integer state[])
{
    FreeSet{n, state, nullptr, nullptr}.clear_marks();
    *nmark = 0;
}

void e04lbh(Integer n, Integer k, Boolean* conv, Integer state[], Integer* nfree)
{
    FreeSet set{.n = n, .state = state, .lower = nullptr, .upper = nullptr, .count = *nfree};
    // The caller counts variables from 1, the set from 0. After a release conv is withdrawn, as
    // the minimum was sought without this variable.
    set.release(k - 1);
    *nfree = set.count;
    *conv = FALSE;
}

// ---- Vectors over the free variables ----

void e04jby(Integer n, Integer nf, const Integer state[], const double g[], double z[], double* gz2)
{
    // nf must be the number of free variables in state: gather goes by the states, while the sum
    // of squares goes by nf.
    view(n, state).gather(g, z);
    *gz2 = xel::dot(nf, z, z);
}

void e04lbv(Integer n, const Integer state[], const double v[], double alpha, double p[])
{
    view(n, state).scatter(alpha, v, p);
}

void e04lbx(Integer n, Integer state[], const double g[], const double dfull[], const double lfull[], double z[],
            double d[], double l[], Integer* nlen)
{
    FreeSet set{n, state, nullptr, nullptr};
    FreeHessian hessian(n, l, d);
    // nlen is reckoned from the set's count after these calls: 4 free variables make 4 * 3 / 2 = 6
    // elements below the diagonal.
    hessian.take(set, {lfull, dfull});
    set.gather(g, z);
    *nlen = set.count * (set.count - 1) / 2;
}

// ---- The factors L D L' ----

double e04jbw(Integer nf) { return FreeHessian::bound_for(nf); }

void e04jbx(Integer k, double hesd[], Integer n, double hesl[], double* cond)
{
    FreeHessian hessian(n, hesl, hesd);
    // The object is made for n variables, but just the first k are in use. The condition number 1
    // is exact for the identity.
    hessian.order = k;
    hessian.become_identity();
    *cond = 1.0;
}

void e04kbz(Integer nf, double bound, double hesd[], double* cond)
{
    FreeHessian hessian = diagonal_alone(nf, hesd);
    hessian.bound = bound;
    *cond = hessian.limit_condition();
}

void e04lbw(const double hesd[], Integer nf, double bound, Integer* fail, double* cond)
{
    // The cast only satisfies the constructor: condition looks at the diagonal, whereas e04kbz has
    // it limited in place.
    const FreeHessian::Condition found = diagonal_alone(nf, const_cast<double*>(hesd)).condition(bound);
    *fail = !found.usable;
    *cond = found.ratio;
}

void e04kby(Integer nf, double alpha, double gp_old, const double z_old[], double gp_new, const double z_new[],
            double w1[], double w2[], double hesd[], double hesl[], Integer* result)
{
    // The step times the change of the gradient: slopes of -4 and -1 with alpha 0.5 give 1.5.
    const double gained = (gp_new - gp_old) * alpha;
    *result = 0;
    // Without positive curvature an update could cost the factors their positive definiteness, so
    // they stay as they are and result is 0. Written this way, the test also catches a NaN.
    if (!(gained > 0.0)) return;
    *result = -1;
    // From here result is -1 unless learn succeeds, so it covers both a lack of memory and an
    // update that learn turned down.
    const xel::Workspace<double> work(3 * std::ptrdiff_t{nf});
    if (!work) return;
    for (std::ptrdiff_t j = 0; j < nf; ++j) w1[j] = z_new[j] - z_old[j];
    // Solved with the old factor, so it has to come before learn, which updates hesl.
    xel::solve_lower(nf, hesl, z_old, w2);
    FreeHessian hessian(nf, hesl, hesd);
    hessian.order = nf;
    if (hessian.learn(w1, gained, w2, work)) *result = 1;
}

void e04jbu(Integer nf, Integer k, double hesl[], double hesd[], Integer* nlen, double /*w*/[], Integer* fail)
{
    // nf counts the variables that remain, but the factors still have one more. For nf = 3 they go
    // in with order 4, and nlen is 3; for nf = 1 it is 1, not 0.
    const std::ptrdiff_t order = std::ptrdiff_t{nf} + 1;
    *nlen = std::max(1, nf * (nf - 1) / 2);
    *fail = 1;
    const xel::Workspace<double> work(3 * order);
    if (!work) return;
    FreeHessian hessian(order, hesl, hesd);
    hessian.order = nf + 1;
    *fail = !hessian.remove(k, work);
}

void e04lbb(Integer nf, Integer /*lh*/, Integer k, const double l[], double z[])
{
    // The direction is found from L alone, so no diagonal is passed.
    FreeHessian hessian(nf, const_cast<double*>(l), nullptr);
    hessian.order = nf;
    hessian.find_descent(k, z);
}

void e04lbd(Integer m, Integer /*lh*/, const double l[], const double b[], double y[]) { xel::solve_lower(m, l, b, y); }

void e04lbk(Integer n, Integer i, double* corr, double s, const Integer state[], const double hlow[], Integer /*lh*/,
            const double d[])
{
    *corr = s * WholeHessian{hlow, nullptr}.multiply_row(view(n, state), i - 1, d);
}

void e04lbn(Integer n, Integer nf, Integer k, const Integer state[], const double g[], const double hdiag[],
            const double hlow[], Integer /*lh*/, double gfree[], double hesd[], double hesl[], double* delta,
            Integer* kneg, Integer* lh_out, double scratch[])
{
    // nf already counts the variable k that has just become free, and it takes the last place.
    // With nf = 3 and k = 5, g[4] goes to gfree[2].
    gfree[nf - 1] = g[k - 1];
    WholeHessian{hlow, hdiag}.gather_row(view(n, state), k - 1, scratch);
    FreeHessian hessian(n, hesl, hesd);
    // The factors don't know the new variable yet: for nf = 3 extend starts from order 2 and adds
    // a row, after which lh_out is 3. For nf = 1 lh_out isn't touched.
    hessian.order = nf - 1;
    *kneg = hessian.extend(scratch, hdiag[k - 1], *delta);
    if (nf > 1) *lh_out = nf * (nf - 1) / 2;
}

// ---- Steps ----

double e04jbt(double f, double fest, double gp, double amax) { return xel::optim::first_trial(f, fest, gp, amax); }

// With f = 10, f_est = 4 and gtp = -20 the fall is 6, and as 12 <= 20 the step is 12 / 20 = 0.6.
// With gtp = -3 it would be 1. Neither exceeds amax.
double e04dgw(double f, double f_est, double gtp, double amax) { return xel::optim::first_trial(f, f_est, gtp, amax); }
