/*
 * Holds the steps that the methods share: taking over the problem, finding its norms, placing
 * vectors for a request and ending a solve. The vectors u and v carry data to and from the caller,
 * so what must outlast a request is copied to x and b in work. take_problem comes first, and
 * find_norms is repeated with each product until it returns none.
 */
#include "linalg/sparse/solver.hpp"

#include "linalg/kernels/vectors.hpp"
#include "linalg/sparse/norm_estimate.hpp"

namespace xel::sparse {

// With n = 10, weights put x at 10, b at 20 and rest at 30 in work; without them these are 0, 10
// and 20. Each pointer builds on the one before, so their order of declaration in the class
// matters.
Solver::Solver(const Progress& progress, Call& c)
    : Progress(progress),
      u(c.u),
      v(c.v),
      x(c.work + (norm >= VectorNorm::weighted ? n : 0)),
      b(x + n),
      rest(b + n),
      measure{norm, c.work},
      call(c)
{
}

Request Solver::take_problem(Kind kind)
{
    copy(n, u, x);
    copy(n, v, b);
    // Written with a negation so that a NaN in anorm also leads to an estimate.
    estimates_norm = test == Test::residual && !(anorm > 0.0);
    return find_norms(kind);
}

Request Solver::find_norms(Kind kind)
{
    if (estimates_norm) {
        // No vector of the method is in use yet, so that the signs can take the place of one.
        const Product wanted = estimate_norm(norm_estimate, norm, n, rest, u, v, &anorm);
        // A symmetric matrix is its own transpose, so its callers are never asked for a transposed
        // product here.
        if (wanted == Product::plain || (wanted == Product::transposed && kind == Kind::symmetric))
            return Request::product;
        if (wanted == Product::transposed) return Request::transposed_product;
        estimates_norm = false;
    }
    xnorm = measure(n, x);
    bnorm = measure(n, b);
    return Request::none;
}

Request Solver::multiply(const double z[])
{
    if (z != u) copy(n, z, u);
    return Request::product;
}

Request Solver::precondition(const double z[])
{
    if (z != u) copy(n, z, u);
    return Request::preconditioning;
}

Request Solver::show(Request request, const double iterate[], const double residual[])
{
    // The iterate goes first, so it may lie in v, but a residual in u would be overwritten unless
    // the iterate is there as well.
    if (iterate != u) copy(n, iterate, u);
    if (residual != v) copy(n, residual, v);
    return request;
}

Request Solver::end(Ending ending, const double iterate[], const double residual[])
{
    // A limit is only told where something has been reached.
    const bool has_reached = is_plausible() && std::isfinite(right_side(tol));
    call.ending = ending == Ending::limit_of_accuracy && !has_reached ? Ending::not_converged : ending;
    return show(Request::end, iterate, residual);
}

Request Solver::end_without_residual(Ending ending, const double iterate[])
{
    fill(n, 0.0, v);
    return end(ending, iterate, v);
}

Request Solver::end_at_zero()
{
    fill(n, 0.0, u);
    return end_without_residual(std::isfinite(anorm) ? Ending::converged : Ending::not_converged, u);
}

std::optional<Ending> Solver::reason_to_end(bool passed) const
{
    // A NaN fails every comparison and so could never pass a test. A stop is looked at before the
    // count, so at itn = maxitn it is still told as stopped.
    if (std::isnan(stplhs)) return Ending::not_converged;
    if (call.stop) return passed ? Ending::limit_of_accuracy : Ending::stopped;
    if (itn >= maxitn) return Ending::not_converged;
    return {};
}

void Solver::subtract_from_b(const double product[], double residual[]) const
{
    // product and residual may be the same array.
    for (Integer i = 0; i < n; ++i) residual[i] = b[i] - product[i];
}

}  // namespace xel::sparse
