#include "linalg/sparse/gmres.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/rotations.hpp"
#include "linalg/kernels/vectors.hpp"
#include "linalg/sparse/vector_steps.hpp"

namespace xel::sparse {

Gmres::Gmres(const Progress& progress, const State& state, Call& call)
    : Solver(progress, call),
      GmresState(state),
      r(rest),
      basis(r + n),
      h(basis_vector(m)),
      c(column(m)),
      s(c + m),
      g(s + m)
{
}

Request Gmres::begin()
{
    fill(n, 0.0, r);
    estimates_sigmax = sigmax <= 0.0;
    x_size = two_norm(n, x);
    if (xnorm != 0.0) {
        point = Point::first_product;
        return multiply(x);
    }
    copy(n, b, r);
    return precondition_residual(Point::first_preconditioning);
}

Request Gmres::advance()
{
    switch (point) {
        case Point::first_product:
            subtract_from_b(v, r);
            return precondition_residual(Point::first_preconditioning);

        case Point::first_preconditioning:
            first_residual = residual = two_norm(n, v);
            return xnorm != 0.0 ? test_convergence() : begin_cycle();

        case Point::product:
            if (!preconditioned) return extend_basis();
            point = Point::preconditioning;
            return precondition(v);

        case Point::preconditioning:
            return extend_basis();

        case Point::test_product:
            subtract_from_b(v, r);
            return test_convergence();

        case Point::test_preconditioning:
            if (monit > 0 && tests % monit == 0) {
                tests = itn;
                copy(n, v, basis);
                point = Point::pause;
                return show(Request::pause, x, r);
            }
            return begin_cycle();

        case Point::pause:
            copy(n, basis, v);
            break;
    }
    return begin_cycle();
}

// Goes on with the preconditioned residual in v.
Request Gmres::precondition_residual(Point answer)
{
    point = answer;
    if (preconditioned) return precondition(r);
    copy(n, r, v);
    return advance();
}

Request Gmres::begin_cycle()
{
    k = 0;
    triangle_norm = inverse_norm = 0.0;
    g[0] = two_norm(n, v);
    if (!(g[0] > 0.0 && std::isfinite(g[0]))) return give_up();
    copy_divided(n, v, g[0], basis);
    return multiply_last_vector();
}

Request Gmres::multiply_last_vector()
{
    point = Point::product;
    return multiply(basis_vector(k));
}

// v is the preconditioned product of the last vector of the basis.
Request Gmres::extend_basis()
{
    double* const column = this->column(k);
    const double beyond = orthogonalise(column);
    if (!turn_into_triangle(column)) return k == 0 ? give_up() : close_cycle();

    g[k + 1] = -s[k] * g[k];
    g[k] *= c[k];
    residual = std::fabs(g[k + 1]);
    ++k;
    ++itn;
    if (beyond == 0.0 || k >= m || itn >= maxitn || call.stop) return close_cycle();
    copy_divided(n, v, beyond, basis_vector(k));
    if (test == Test::spectral && spectral_bound() >= residual) return close_cycle_on_trial();
    return multiply_last_vector();
}

// Takes the components along the basis out of v, and returns the length of what remains.
double Gmres::orthogonalise(double column[])
{
    double product = dot(n, v, basis);
    for (Integer i = 0; i <= k; ++i) {
        column[i] = product;
        product = subtract_and_multiply(n, column[i], basis_vector(i), v, i < k ? basis_vector(i + 1) : v);
    }
    return column[k + 1] = is_safe(product) ? std::sqrt(product) : two_norm(n, v);
}

// False if that makes the triangle too ill-conditioned, or if the column isn't one of numbers.
bool Gmres::turn_into_triangle(double column[])
{
    for (Integer i = 0; i < k; ++i) turn(Rotation<double>{c[i], s[i]}, column[i], column[i + 1]);
    const Rotation<double> rotation = turn_onto(column[k], column[k + 1]);
    c[k] = rotation.c;
    s[k] = rotation.s;
    const double size = absolute_sum(k + 1, column);
    triangle_norm = std::max(triangle_norm, size);
    if (estimates_sigmax) sigmax = std::max(sigmax, triangle_norm);

    // The last column of the inverse. Nothing else is in u now.
    double* const inverse = u;
    fill(k, 0.0, inverse);
    inverse[k] = 1.0;
    triangular_solve_by_columns<double>(NoTranspose, NotUnitTriangular, triangle(k + 1), inverse);
    const double inverse_size = absolute_sum(k + 1, inverse);
    inverse_norm = std::max(inverse_norm, inverse_size);
    // The triangle's reciprocal condition number, by these norms, at which a solve with it would lose half of the
    // digits. Rounding errors of products of n terms add to that, by about sqrt(n), which counts up to a limit.
    constexpr double most_added = 10.0;
    const double least_rcond = std::min(most_added, std::sqrt(double(n))) * std::sqrt(precision);
    return std::isfinite(size) && std::isfinite(inverse_size) && 1.0 / (triangle_norm * inverse_norm) > least_rcond;
}

// The iterate follows from the least squares of the cycle.
void Gmres::update_iterate()
{
    triangular_solve_by_columns<double>(NoTranspose, NotUnitTriangular, triangle(k), g);
    general_product<double>(Transpose, full_matrix<const double>(k, n, basis, n), 1.0, g, 1.0, x);
    x_size = two_norm(n, x);
}

// The bound depends on the iterate, and so the cycle ends for good only if the residual meets it for the new one too.
Request Gmres::close_cycle_on_trial()
{
    double* const saved = column(k);
    copy(k + 1, g, saved);
    copy(n, x, v);
    update_iterate();
    if (spectral_bound() >= residual) return multiply_for_test();
    copy(k + 1, saved, g);
    copy(n, v, x);
    return multiply_last_vector();
}

Request Gmres::close_cycle()
{
    update_iterate();
    return multiply_for_test();
}

Request Gmres::multiply_for_test()
{
    xnorm = measure(n, x);
    point = Point::test_product;
    return multiply(x);
}

// r is the residual of x.
Request Gmres::test_convergence()
{
    ++tests;
    if (test == Test::spectral) {
        stplhs = residual;
        stprhs = spectral_bound();
    } else {
        stplhs = measure(n, r);
        stprhs = right_side(itn == 0 ? tol : attainable_tolerance());
    }
    if (is_met(stprhs)) return end(Ending::converged, x, r);
    if (const auto reason = reason_to_end()) return end(*reason, x, r);
    if (itn == 0) return begin_cycle();
    return precondition_residual(Point::test_preconditioning);
}

// The residual has no part that another iteration could take away.
Request Gmres::give_up()
{
    stplhs = test == Test::spectral ? residual : measure(n, r);
    stprhs = test == Test::spectral ? spectral_bound() : right_side(tol);
    return end(Ending::not_converged, x, r);
}

}  // namespace xel::sparse
