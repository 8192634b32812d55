// The loop of the functions that solve a system in one call: they answer all that the solver asks for.
#pragma once

#include <cstdint>
#include <utility>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/sparse/argument_checks.hpp"
#include "linalg/sparse/preconditioners.hpp"
#include "linalg/sparse/products.hpp"
#include "linalg/sparse/solve_step.hpp"

namespace xel::sparse {

// Both translations have no value for a wrong method: the last branch takes it, so callers check
// method first.
inline GeneralMethod method_of_general(Xel_SparseNsym_Method method)
{
    return method == Xel_SparseNsym_RGMRES ? GeneralMethod::gmres
         : method == Xel_SparseNsym_CGS    ? GeneralMethod::cgs
                                           : GeneralMethod::bicgstab;
}
inline SymmetricMethod method_of_symmetric(Xel_SparseSym_Method method)
{
    return method == Xel_SparseSym_Lanczos ? SymmetricMethod::lanczos : SymmetricMethod::conjugate_gradients;
}

// What one solve needs from its caller. It owns nothing: the report, the arrays and comm have to
// outlive the solve. On entry x holds the first guess, and during the solve it also carries the
// vectors that the solver wants multiplied or preconditioned.
struct System {
    const Report& report;
    Kind kind;
    Entries matrix;  // a valid list
    const double* b;
    double tol;
    Integer maxitn;
    double* x;
    double* rnorm;
    Integer* itn;
    Xel_Sparse_Comm* comm;
};

// The largest sum of magnitudes in a row. sums has n elements.
double find_norm(const Entries& matrix, Kind kind, double sums[]);

// Finds the numbers of the diagonal elements, and their reciprocals. False: there is a zero among them.
bool invert_diagonal(const Entries& matrix, Integer diagonal[], double reciprocals[]);

// Reports how a solve has ended, and stores its figures if there is a solution.
void report_ending(const System& system, Ending ending);

// precondition(u, v) solves M v = u.
template <class Method, class Precondition>
void solve_system(const System& system, Method method, Integer m, bool preconditioned, Precondition precondition)
{
    const Entries& matrix = system.matrix;
    const Settings settings{.n = matrix.n,
                            .maxitn = system.maxitn,
                            .monit = 0,
                            .m = m,
                            .norm = VectorNorm::largest,
                            .test = Test::residual,
                            .preconditioned = preconditioned,
                            .tol = tolerance_for(system.tol),
                            .estimate_mode = 0,
                            .maxits = 0,
                            .sigtol = 0.0};
    // Depends on the method and on m, so the same settings have to go to prepare_solve.
    const std::int64_t length = work_length(method, settings);
    double *v, *work;
    // A length that std::ptrdiff_t can't hold is requested as -1, not as a wrapped number that
    // might pass for a small one.
    const WorkArrays memory(array(v, matrix.n), array(work, std::in_range<std::ptrdiff_t>(length) ? length : -1));
    if (!memory) return system.report.out_of_memory();

    // v serves twice before the loop: first for the row sums of the norm, then for the right-hand
    // side. The norm therefore has to be finished before b is copied, and b itself is never
    // written to.
    const double anorm = find_norm(matrix, system.kind, v);
    std::copy_n(system.b, matrix.n, v);
    prepare_solve(*system.comm, method, settings, anorm, 0.0);

    const bool symmetric = system.kind == Kind::symmetric;
    // 0 starts the solve. From then on take_step sets irevcm to what it needs next, and it has to
    // go back unchanged.
    Integer irevcm = 0;
    for (;;) {
        // work was allocated with the full length, which may be greater than an Integer can say.
        // The greatest Integer is passed as its size instead.
        const Ending ending = take_step(system.kind, &irevcm, system.x, v, work, INT32_MAX, *system.comm);
        switch (Request{irevcm}) {
            case Request::product:
                // For each request the input is in x and the answer goes to v, which the next
                // take_step picks up. A symmetric matrix needs its own product because its list
                // holds just one triangle.
                if (symmetric) multiply_symmetric(matrix, system.x, v);
                else multiply(matrix, system.x, v);
                break;
            case Request::transposed_product:
                multiply_transposed(matrix, system.x, v);
                break;
            case Request::preconditioning:
                precondition(system.x, v);
                break;
            default:
                // Whatever isn't one of the three requests above ends the loop, so a further kind
                // of request would need its own case. ending is looked at only here.
                return report_ending(system, ending);
        }
    }
}

// Makes a preconditioner of the matrix itself.
enum class OwnPreconditioner { none, diagonal, relaxation };

// Sets up the chosen preconditioner and passes it as a function to the solve above. The arrays
// belong to this call, and the functions refer to them, which works because the solve is complete
// when it returns.
template <class Method>
void solve_system(const System& system, Method method, Integer m, OwnPreconditioner preconditioner, double omega)
{
    const auto& [n, nnz, a, row, column] = system.matrix;
    // Needs no memory and no look at the diagonal, so a matrix with zeros there can still be
    // solved this way. The empty function only fills the place of the argument, as preconditioned
    // is false.
    if (preconditioner == OwnPreconditioner::none)
        return solve_system(system, method, m, false, [](const double*, double*) {});

    Integer *start, *diagonal;
    double* reciprocals;
    const WorkArrays memory(array(start, n + std::ptrdiff_t{1}), array(diagonal, n), array(reciprocals, n));
    if (!memory) return system.report.out_of_memory();
    // Both remaining preconditioners multiply by the reciprocals, so each diagonal element has to
    // be present and not zero.
    if (!invert_diagonal(system.matrix, diagonal, reciprocals)) return system.report.error<XE_ZERO_DIAGONAL_ELEM>();
    if (preconditioner == OwnPreconditioner::diagonal)
        return solve_system(system, method, m, true, [&](const double u[], double v[]) {
            // M is the diagonal of the matrix: for an element of 4.0 the reciprocal is 0.25, and
            // u[i] = 2.0 gives v[i] = 0.5.
            for (Integer i = 0; i < n; ++i) v[i] = u[i] * reciprocals[i];
        });

    // Only relaxation walks along the rows, so the starts are found after the diagonal case has
    // returned. There are n + 1 of them, which is why start is longer than the other arrays.
    find_row_starts(n, nnz, row, start);
    const Relaxation relaxation{n, a, column, start, reciprocals, omega};
    solve_system(system, method, m, true, [&](const double u[], double v[]) {
        // The symmetric solve finds its way without the places of the diagonal elements; the
        // general one needs them to tell the two triangles of a row apart.
        if (system.kind == Kind::symmetric) relaxation.solve_symmetric(u, v);
        else relaxation.solve(diagonal, u, v);
    });
}

}  // namespace xel::sparse
