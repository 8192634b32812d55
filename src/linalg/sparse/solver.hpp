// What the iterative solvers have in common. They never see the matrix: they return to their caller with a request for
// a product or for a solution with the preconditioner, and go on with the answer at the next call. Everything they know
// is kept in the caller's record in between.
#pragma once

#include <algorithm>
#include <cmath>
#include <optional>

#include "frame/machine.hpp"
#include "linalg/factor/norm_estimator.hpp"
#include "linalg/sparse/coordinates.hpp"
#include "linalg/sparse/vector_norm.hpp"
#include "xel/f11.h"

namespace xel::sparse {

// What the caller shall do, in the codes that irevcm returns.
enum class Request : Integer {
    transposed_product = -1,  // v := A' u
    none = 0,                 // start a solve
    product = 1,              // v := A u
    preconditioning = 2,      // solve M v = u
    pause = 3,                // look at the iterate u and its residual v
    end = 4,                  // take the solution u and its residual v
};

// How a solve has ended, or what was wrong with a call.
enum class Ending : Integer {
    bad_length = -5,
    bad_request = -1,
    converged = 0,
    ended_before = 1,
    limit_of_accuracy = 2,  // the residual of the recurrences meets the tolerance, the true one never does
    not_prepared = 3,
    stopped = 4,
    not_converged = 5,
    breakdown = 6,  // of a method for general matrices
    preconditioner_not_definite = 6,
    matrix_not_definite = 7,
    abandoned = 8,
};

enum class Test : Integer {
    residual = 1,  // |b - A x| <= tol (|b| + |A| |x|)
    spectral = 2,  // the same by the largest singular value, in the 2-norm and for the preconditioned system
};

// What the set-up has fixed for a solve.
struct Settings {
    Integer n, maxitn, monit;
    Integer m;     // general matrices: iterations before a restart, or the degree of the method
    Integer norm;  // the number of a VectorNorm
    Test test;
    bool preconditioned;
    double tol;
    // Symmetric matrices: how the largest eigenvalue is estimated.
    Integer estimate_mode, maxits;
    double sigtol;
};

// What the caller can ask for when a solve pauses or has ended.
struct Figures {
    Integer itn, its;       // iterations, and updates of sigmax by bisection
    double anorm, sigmax;   // the norm of A, and the largest singular value of the preconditioned matrix
    double stplhs, stprhs;  // the sides of the last test for convergence
    double sigerr;          // the error of sigmax
};

// What every method keeps from call to call beside its own numbers.
struct Progress : Settings, Figures {
    double xnorm, bnorm;
    EstimateState norm_estimate;
    bool estimates_norm;
    bool stops;  // the caller wants the next test for convergence to be the last one
};

// One call of a solver.
struct Call {
    double *u, *v, *work;
    bool stop;      // as above
    Ending ending;  // set together with Request::end, or by a caller who wants that now
    Xel_Sparse_Comm* comm;
};

// A method during a call. Its vectors are in the caller's work: the weights of the norm, if any, the iterate x, the
// right-hand side b, and from rest on those of its own.
class Solver : public Progress {
public:
    Solver(const Progress& progress, Call& call);

    // Take the first guess and the right-hand side from the caller, and find the norms of the problem. Both return none
    // as soon as the norm of A is there, and find_norms is called again with each product.
    Request take_problem(Kind kind);
    Request find_norms(Kind kind);
    // Ends a solve with zeros, for a right-hand side of zeros, and for a caller who gives up before a method has begun.
    Request end_at_zero();
    Request end_at_guess() { return end_without_residual(call.ending, x); }

protected:
    double *u, *v, *x, *b, *rest;
    VectorNorm measure;
    Call& call;

    // Requests for a vector's sake.
    Request multiply(const double z[]);
    Request precondition(const double z[]);
    // The requests that show an iterate with its residual; either may be in its place already.
    Request show(Request request, const double iterate[], const double residual[]);
    Request end(Ending ending, const double iterate[], const double residual[]);
    Request end_without_residual(Ending ending, const double iterate[]);  // v is cleared

    // Whether stplhs passes a test; a bound out of range says nothing.
    bool is_met(double bound) const
    {
        return stplhs <= bound && std::isfinite(bound) && (test == Test::spectral || is_plausible());
    }
    // Any residual is small beside a large |A| |x|, as long beams and singular matrices have it. So it must be small
    // beside b as well. Where A must be singular to working precision, or only looks so because penalties hold some
    // elements of x, it has to meet the tolerance there.
    bool is_plausible() const
    {
        constexpr double small = 0.001, hardly_small = 0.01;
        const double errors = precision * anorm * xnorm;  // which alone often exceed tol
        // Complete factors solve long beams within so many iterations. Later, x may only have grown.
        constexpr Integer soon = 20;
        const double limit = itn <= soon ? hardly_small : small;
        const double most = std::clamp(2.0 * errors, small * bnorm, limit * bnorm);
        return stplhs <= tol * bnorm || (stplhs <= most && errors <= bnorm);
    }
    // Why a solve that hasn't converged must end now, if it must. passed: it has, but for the true residual.
    std::optional<Ending> reason_to_end(bool passed = false) const;

    void subtract_from_b(const double product[], double residual[]) const;
    double right_side(double tolerance) const { return tolerance * (bnorm + anorm * xnorm); }
    // What the rounding errors of the true residual allow to ask for.
    double attainable_tolerance() const { return std::max(tol, precision * std::max(10.0, std::sqrt(double(n)))); }
};

// Whether a recurrence may divide by this.
inline bool is_usable(double product) { return product != 0.0 && std::isfinite(product); }

}  // namespace xel::sparse
