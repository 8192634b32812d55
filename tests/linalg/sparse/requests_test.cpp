// Solvers that ask their caller for products and for solutions with a preconditioner.
#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <string>
#include <tuple>

#include "linalg/sparse/problems.hpp"
#include "xel/internal/f11.h"

namespace xel::test {
namespace {

constexpr double pi = 3.14159265358979323846;

// its and sigerr are filled for symmetric matrices only; for general ones its stays -1 and sigerr
// has no value to read.
struct Figures {
    Integer itn = -1, its = -1, error = -1;
    double stplhs, stprhs, anorm, sigmax, sigerr;
};

// letter decides which family of routines sets up the solve, and with it which kind of matrix the
// tests choose. m is used by the general methods only, option by the symmetric ones only.
struct Method {
    const char *name, *letter;  // no letter: for symmetric matrices
    Integer m, option;
};
// FollowTheStagesOfASolve picks conjugate gradients as methods[4], so new entries belong at the
// end.
const Method methods[] = {{"GMRES", "R", 6, 0},
                          {"CGS", "C", 0, 0},
                          {"Bi-CGSTAB(1)", "B", 1, 0},
                          {"Bi-CGSTAB(2)", "B", 2, 0},
                          {"conjugate gradients", nullptr, 0, Xel_SparseSym_CG},
                          {"Lanczos", nullptr, 0, Xel_SparseSym_Lanczos}};

// A solve whose caller preconditions with the diagonal of the matrix.
struct Dialogue {
    // Held by reference, so the matrix must outlive the solve. Its symmetric flag chooses the
    // routines in step() and figures(), and must agree with the method that set up comm.
    const SparseMatrix& matrix;
    Vector weights, u, v, work;
    Xel_Sparse_Comm comm;
    Integer irevcm = 0, ending = -99, requests = 0;
    // Called after each request has been answered, with the vectors already filled in. What it
    // returns is handed to the solver as the next irevcm; the default returns the request itself,
    // which means to go on.
    std::function<Integer(Dialogue&)> reply = [](Dialogue& d) { return d.irevcm; };

    explicit Dialogue(const SparseMatrix& m, Vector w = {}) : matrix(m), weights(std::move(w)) {}

    // In the maximum norm, with a method of either kind; returns the length of its work.
    Integer prepare(const Method& method, bool preconditioned, double tol, double anorm, Integer monit = 0)
    {
        Integer length, error;
        if (method.letter != nullptr) {
            f11baf(method.letter, preconditioned ? "P" : "N", "I", "N", 1, matrix.n, method.m, tol, 900, anorm, 0.0,
                   monit, &length, &comm, &error);
        } else {
            f11gac(method.option, preconditioned ? Xel_SparseSym_Prec : Xel_SparseSym_NoPrec, Xel_SparseSym_NoBisect,
                   Xel_SparseSym_InfNorm, Xel_SparseSym_UnWeighted, Xel_SparseSym_TermLanczosCG, matrix.n, tol, 900,
                   anorm, 0.0, 0.0, 0, monit, &comm, &error);
            // The symmetric setup has no argument for the length and leaves it in the record.
            length = comm.lwreq;
        }
        EXPECT_EQ(error, 0);
        return length;
    }
    void step()
    {
        // The length told is the true size of work, so a test can provoke a refusal by shrinking
        // it.
        const Integer length = static_cast<Integer>(work.size());
        (matrix.symmetric ? f11gbc : f11bbf)(&irevcm, u.data(), v.data(), work.data(), length, &comm, &ending);
    }
    // Carries a solve from irevcm 0 to 4, which marks its end. In between, 1 asks for v = A u, -1
    // for v = A' u and 2 for the solution with the preconditioner, also from u to v. At 3 the
    // solver only shows u and v, and they are left alone. comm must have been set up before.
    void run(const Vector& b, Integer work_length, const Vector& guess = {})
    {
        u = guess.empty() ? Vector(matrix.n, 0.0) : guess;
        v = b;
        // The weights go to the front of work, where the solver looks for them; resize() keeps
        // them there and fills the rest with zeros.
        work = weights;
        work.resize(work_length);
        irevcm = 0;
        for (step(); irevcm != 4; step()) {
            ++requests;
            if (irevcm == 1 || irevcm == -1) v = matrix.times(u, irevcm == -1);
            if (irevcm == 2)
                matrix.for_each([&](Integer i, Integer j, double value) {
                    // for_each() passes the other elements too, and they are skipped. discretise()
                    // lists each diagonal element once, so a plain assignment is enough.
                    if (i == j) v[i] = u[i] / value;
                });
            // Comes last, so a reply sees the finished answer and may still copy, check or move
            // the data.
            irevcm = reply(*this);
        }
    }
    Figures figures()
    {
        Figures f;
        if (matrix.symmetric)
            f11gcc(&f.itn, &f.stplhs, &f.stprhs, &f.anorm, &f.sigmax, &f.its, &f.sigerr, &comm, &f.error);
        else f11bcf(&f.itn, &f.stplhs, &f.stprhs, &f.anorm, &f.sigmax, &comm, &f.error);
        return f;
    }
};

// Without weights the loop does nothing and the plain norm results. With them each element is
// scaled first: for (3, 4) and weights (1, 2), norm '1' gives 3 + 8 = 11.
double norm_of(const Vector& x, const Vector& weights, char norm)
{
    Vector y = x;
    for (std::size_t i = 0; i < weights.size(); ++i) y[i] *= weights[i];
    if (norm == 'I') return largest(y);
    double sum = 0.0;
    for (const double value : y) sum += norm == '1' ? std::fabs(value) : value * value;
    return norm == '1' ? sum : std::sqrt(sum);
}

// Every method, with and without preconditioner, in every norm; the residual at the end is the one that was tested.
TEST(SparseRequests, LeadToTheSolutionInEveryNorm)
{
    const double tol = 1e-10;
    // Both have 72 unknowns. The wind makes the neighbours of a point -1.35 and -0.65 instead of
    // -1, so the general matrix isn't symmetric, though its rows keep the same sum of absolute
    // values.
    const SparseMatrix general = discretise({.sides = {9, 8, 1}, .wind = 0.7}),
                       symmetric = discretise({.sides = {9, 8, 1}}, true);
    Vector weights(72);
    for (Integer i = 0; i < 72; ++i) weights[i] = 1.0 + i % 5;
    for (const Method& method : methods)
        for (const char norm : {'1', 'I', '2'})
            for (const bool weighted : {false, true})
                for (const bool preconditioned : {false, true}) {
                    SCOPED_TRACE(std::string(method.name) + norm + (weighted ? "w" : "") + (preconditioned ? "p" : ""));
                    const bool is_general = method.letter != nullptr;
                    const SparseMatrix& matrix = is_general ? general : symmetric;
                    const Vector b = matrix.times(smooth_vector(72));
                    Dialogue solve(matrix, weighted ? weights : Vector{});
                    // In the 2-norm the solver doesn't estimate the norm of the matrix and refuses
                    // to start without one. Rows and columns sum to at most 8 in absolute value,
                    // so 10 lies above the true norm.
                    const double anorm = norm == '2' ? 10.0 : 0.0;
                    Integer length, error;
                    if (is_general) {
                        f11baf(method.letter, preconditioned ? "P" : "N", &norm, weighted ? "W" : "N", 1, 72, method.m,
                               tol, 400, anorm, 0.0, 0, &length, &solve.comm, &error);
                    } else {
                        f11gac(method.option, preconditioned ? Xel_SparseSym_Prec : Xel_SparseSym_NoPrec,
                               Xel_SparseSym_NoBisect,
                               norm == '1'   ? Xel_SparseSym_OneNorm
                               : norm == '2' ? Xel_SparseSym_TwoNorm
                                             : Xel_SparseSym_InfNorm,
                               weighted ? Xel_SparseSym_Weighted : Xel_SparseSym_UnWeighted,
                               Xel_SparseSym_TermLanczosCG, 72, tol, 400, anorm, 0.0, 0.0, 0, 0, &solve.comm, &error);
                        length = solve.comm.lwreq;
                    }
                    ASSERT_EQ(error, 0);
                    solve.run(b, length);
                    ASSERT_EQ(solve.ending, 0);
                    const Figures figures = solve.figures();
                    ASSERT_EQ(figures.error, 0);
                    EXPECT_GT(figures.itn, 0);

                    Vector residual = matrix.times(solve.u);
                    for (Integer i = 0; i < 72; ++i) {
                        residual[i] = b[i] - residual[i];
                        // At the end v holds the residual of the iterate in u. It is compared with
                        // one computed afresh, so that a residual merely updated along the way
                        // would show its drift.
                        EXPECT_NEAR(solve.v[i], residual[i], 1e-13);
                    }
                    const double size = norm_of(residual, solve.weights, norm);
                    EXPECT_NEAR(figures.stplhs, size, 1e-12);
                    // The stopping test itself, done again from the outside: the residual against
                    // tol * (|b| + |A| |x|), all in the chosen norm and weights. The factor 1.001
                    // leaves room for rounding.
                    EXPECT_LE(size, tol *
                                        (norm_of(b, solve.weights, norm) +
                                         figures.anorm * norm_of(solve.u, solve.weights, norm)) *
                                        1.001);
                    // The estimate of the matrix norm is one from below.
                    if (norm != '2') {
                        // A point inside the grid has 4 on the diagonal and neighbours that add up
                        // to 4 in absolute value, with or without wind. The norm is therefore 8,
                        // by rows and by columns, and an estimate under half of it is too poor.
                        EXPECT_LE(figures.anorm, 8.0 * (1.0 + 1e-14));
                        EXPECT_GE(figures.anorm, 4.0);
                    }
                }
}

// The eigenvalues of the second difference on a line are known.
TEST(SparseRequests, FindTheLargestEigenvalue)
{
    const Integer n = 60;
    const SparseMatrix matrix = discretise({.sides = {n, 1, 1}}, true);
    // For n points the eigenvalues are 2 - 2 cos(k pi / (n + 1)) with k from 1 to n, so the
    // largest has k = n. With 60 points it is about 3.997.
    const double largest_eigenvalue = 2.0 - 2.0 * std::cos(n * pi / (n + 1));
    Vector b(n, 0.0);
    b[0] = 1.0;  // has a part of every eigenvector
    for (const auto method : {Xel_SparseSym_CG, Xel_SparseSym_Lanczos}) {
        Dialogue solve(matrix);
        Integer error;
        // The 4.0 is the norm of the matrix, 1 + 2 + 1. The sigmax of 0.0 leaves the eigenvalue to
        // be found, to 1e-4 and within 100 iterations.
        f11gac(method, Xel_SparseSym_NoPrec, Xel_SparseSym_Bisect, Xel_SparseSym_OneNorm, Xel_SparseSym_UnWeighted,
               Xel_SparseSym_TermLanczosCG, n, 1e-12, 100, 4.0, 0.0, 1e-4, 100, 0, &solve.comm, &error);
        ASSERT_EQ(error, 0);
        solve.run(b, solve.comm.lwreq);
        EXPECT_EQ(solve.ending, 0);
        const Figures figures = solve.figures();
        EXPECT_NEAR(figures.sigmax, largest_eigenvalue, 5e-3);
        EXPECT_LE(figures.sigerr, 1e-4);
        EXPECT_GT(figures.its, 5);
    }

    // The test by the spectrum needs no more than a bound.
    Dialogue solve(matrix);
    Integer error;
    f11gac(Xel_SparseSym_Lanczos, Xel_SparseSym_Prec, Xel_SparseSym_NoBisect, Xel_SparseSym_TwoNorm,
           Xel_SparseSym_UnWeighted, Xel_SparseSym_TermLanczos, n, 1e-10, 100, 0.0, 0.0, 0.0, 0, 0, &solve.comm,
           &error);
    ASSERT_EQ(error, 0);
    solve.run(b, solve.comm.lwreq);
    EXPECT_EQ(solve.ending, 0);
    EXPECT_LE(norm_of(solve.v, {}, '2'), 1e-8);
    // Preconditioning divides the matrix by 2, so its largest eigenvalue is about 1.9987. The
    // bound may not be below that, nor above 2, the sum 0.5 + 1 + 0.5 of a row.
    EXPECT_GE(solve.figures().sigmax, largest_eigenvalue / 2.0);  // the diagonal is 2
    EXPECT_LE(solve.figures().sigmax, 2.0 + 1e-12);
}

TEST(SparseRequests, AGuessMayLieFarFromTheSolution)
{
    const SparseMatrix matrix = discretise({.sides = {9, 8, 1}}, true);
    const Vector b = matrix.times(smooth_vector(72));
    Vector guess(72);
    // Elements of up to 1e5 make the first residual huge beside b. The limit of 1e-4 below is
    // absolute, so a solver that only reduced the residual relative to its start by 1e-6 wouldn't
    // meet it.
    for (Integer i = 0; i < 72; ++i) guess[i] = 1e5 * std::sin(i * i);
    for (const auto test : {Xel_SparseSym_TermLanczosCG, Xel_SparseSym_TermLanczos}) {
        Dialogue solve(matrix);
        Integer error;
        f11gac(Xel_SparseSym_Lanczos, Xel_SparseSym_Prec, Xel_SparseSym_NoBisect, Xel_SparseSym_TwoNorm,
               Xel_SparseSym_UnWeighted, test, 72, 1e-6, 100, 8.0, 0.0, 0.0, 0, 0, &solve.comm, &error);
        ASSERT_EQ(error, 0);
        solve.run(b, solve.comm.lwreq, guess);
        EXPECT_EQ(solve.ending, 0);
        EXPECT_LE(matrix.residual(solve.u, b), 1e-4) << test;
    }
}

TEST(SparseRequests, TestByTheSpectrumOfGeneralMatricesToo)
{
    const SparseMatrix matrix = discretise({.sides = {9, 8, 1}, .wind = 0.7});
    const Vector b = matrix.times(smooth_vector(72));
    for (const auto& [method, m] : {std::pair("R", 30), std::pair("C", 0), std::pair("B", 1), std::pair("B", 4)})
        for (const bool preconditioned : {false, true}) {
            SCOPED_TRACE(std::string(method) + std::to_string(m) + (preconditioned ? "p" : ""));
            Dialogue solve(matrix);
            Integer length, error;
            // Only GMRES may leave sigmax at 0; CGS, for one, is refused without it. The 8.0 for
            // the others is a bound for this matrix, and also for the preconditioned one, whose
            // rows sum to at most 2.
            f11baf(method, preconditioned ? "P" : "N", "2", "N", 2, 72, m, 1e-10, 400, 0.0, *method == 'R' ? 0.0 : 8.0,
                   0, &length, &solve.comm, &error);
            ASSERT_EQ(error, 0);
            solve.run(b, length);
            EXPECT_EQ(solve.ending, 0);
            EXPECT_LE(matrix.residual(solve.u, b), 1e-7);
            const Vector ax = matrix.times(solve.u);
            for (Integer i = 0; i < 72; ++i) EXPECT_NEAR(solve.v[i], b[i] - ax[i], 1e-13);
        }
}

// The iterate and its residual can be seen on the way, and looking changes nothing.
TEST(SparseRequests, PauseForTheirCaller)
{
    for (const Method& method : methods) {
        SCOPED_TRACE(method.name);
        const bool symmetric = method.letter == nullptr;
        // A symmetric matrix lists only its lower triangle, which can't describe wind.
        const SparseMatrix matrix = discretise({.sides = {12, 12, 1}, .wind = symmetric ? 0.0 : 0.3}, symmetric);
        const Vector b = matrix.times(smooth_vector(144));
        const Integer step = method.m == 6 ? 6 : 2;  // a multiple of the iterations after which the method can stop
        Vector solution;
        // 0 has to come first: the run without pauses supplies the solution with which the other
        // is compared.
        for (const Integer monit : {0, 2}) {
            Dialogue solve(matrix);
            const Integer length = solve.prepare(method, true, 1e-9, 8.0, monit);
            Integer pauses = 0;
            solve.reply = [&](Dialogue& d) {
                const Figures figures = d.figures();
                // The figures can be asked for while the solver pauses with 3. During any other
                // request they are refused with 1, and the solve must go on unharmed.
                EXPECT_EQ(figures.error, d.irevcm == 3 ? 0 : 1);
                if (d.irevcm == 3) {
                    ++pauses;
                    EXPECT_EQ(figures.itn % step, 0);
                    // At a pause u is the current iterate and v its residual, so the two must
                    // agree without any further work by the caller.
                    EXPECT_NEAR(largest(d.v), matrix.residual(d.u, b), 1e-12);
                }
                return d.irevcm;
            };
            solve.run(b, length);
            EXPECT_EQ(solve.ending, 0);
            // Holds in both directions: no more than 3 pauses if none were asked for, and more
            // than 3 otherwise.
            EXPECT_EQ(pauses > 3, monit > 0);
            if (monit == 0) solution = solve.u;
            for (Integer i = 0; i < 144; ++i) EXPECT_NEAR(solve.u[i], solution[i], 1e-6);
        }
    }
}

TEST(SparseRequests, EndWhenTheirCallerWantsIt)
{
    const SparseMatrix general = discretise({.sides = {12, 12, 1}, .wind = 0.3}),
                       symmetric = discretise({.sides = {12, 12, 1}}, true);
    for (const Method& method : methods)
        for (const auto& [reply, ending] : {std::pair(5, 4), std::pair(6, 8), std::pair(7, -1)}) {
            SCOPED_TRACE(method.name);
            const SparseMatrix& matrix = method.letter != nullptr ? general : symmetric;
            const Vector b = matrix.times(smooth_vector(144));
            Dialogue solve(matrix);
            const Integer length = solve.prepare(method, false, 1e-9, 8.0);
            // The reply is given once, at request 20; all others let the solve go on. After 5 the
            // solver may still ask for what it needs to finish, so the test allows up to 19
            // further requests.
            solve.reply = [reply = reply](Dialogue& d) { return d.requests == 20 ? reply : d.irevcm; };
            solve.run(b, length);
            EXPECT_EQ(solve.ending, ending);
            // The figures remain available after an early end, even after the invalid reply.
            EXPECT_EQ(solve.figures().error, 0);
            EXPECT_LT(solve.requests, 40);
            // A solve that ends at a test tells the residual of its iterate.
            if (reply == 5) {
                EXPECT_NEAR(largest(solve.v), matrix.residual(solve.u, b), 1e-12);
            }
        }
}

TEST(SparseRequests, KeepAllTheyKnowInTheRecord)
{
    const SparseMatrix matrix = discretise({.sides = {10, 10, 1}}, true);
    const Vector b = matrix.times(smooth_vector(100));
    Vector solution;
    // The run without moves comes first and gives the solution for the other.
    for (const bool moves : {false, true}) {
        Dialogue solve(matrix);
        Integer error;
        f11gac(Xel_SparseSym_Lanczos, Xel_SparseSym_Prec, Xel_SparseSym_Bisect, Xel_SparseSym_OneNorm,
               Xel_SparseSym_UnWeighted, Xel_SparseSym_TermLanczosCG, 100, 1e-9, 900, 0.0, 0.0, 0.0, 30, 0, &solve.comm,
               &error);
        // A record and its arrays that are moved to another place in the middle of a solve.
        Xel_Sparse_Comm elsewhere;
        solve.reply = [&](Dialogue& d) {
            if (moves) {
                elsewhere = d.comm;
                // Spoils the record before it is copied back, so only what an assignment carries
                // over can survive.
                std::memset(&d.comm, 0x7f, sizeof d.comm);
                d.comm = elsewhere;
                // The copy is made while the old array still exists, so its address differs. A
                // solver that kept a pointer into work between calls would go on with memory that
                // is gone.
                d.work = Vector(d.work);
            }
            return d.irevcm;
        };
        solve.run(b, solve.comm.lwreq);
        EXPECT_EQ(solve.ending, 0);
        if (!moves) solution = solve.u;
        else EXPECT_EQ(solve.u, solution);
    }
}

TEST(SparseRequests, FollowTheStagesOfASolve)
{
    const SparseMatrix matrix = discretise({.sides = {4, 1, 1}}, true);
    Dialogue solve(matrix);
    solve.u = solve.v = Vector(4, 1.0);
    solve.work.resize(100);
    // Sets up conjugate gradients without preconditioner, which need a work array of 20 for 4
    // unknowns.
    const auto prepare = [&] { EXPECT_EQ(solve.prepare(methods[4], false, 0.0, 4.0), 20); };
    // A single call with the given irevcm. In all the cases below it has to come back with 4 at
    // once, and only the ending tells them apart.
    const auto call = [&](Integer irevcm) {
        solve.irevcm = irevcm;
        solve.step();
        EXPECT_EQ(solve.irevcm, 4);
        return solve.ending;
    };
    // A record of zeros stands for one that was never set up, and beginning with it gives 3.
    std::memset(&solve.comm, 0, sizeof solve.comm);
    EXPECT_EQ(call(0), 3);
    prepare();
    EXPECT_EQ(solve.figures().error, 1);
    // The first call of a solve must pass 0. The wrong one also uses up the setup: beginning again
    // gives 3 until prepare() has run once more.
    EXPECT_EQ(call(1), -1);
    EXPECT_EQ(call(0), 3);
    prepare();
    // One element short of the 20 needed. The answer is minus the position of the length among the
    // arguments, and again the setup is lost.
    solve.work.resize(19);
    EXPECT_EQ(call(0), -5);
    EXPECT_EQ(call(0), 3);
    prepare();
    solve.run(Vector(4, 1.0), 20);
    EXPECT_EQ(solve.ending, 0);
    // Going on after the end gives 1 but leaves the record intact, so the figures can still be
    // read.
    EXPECT_EQ(call(4), 1);
    EXPECT_EQ(solve.figures().error, 0);
    // The vector of ones is symmetric about the middle of the line, as are only two of the four
    // eigenvectors, so conjugate gradients need two iterations.
    EXPECT_EQ(solve.figures().itn, 2);
    // A finished record doesn't serve for a second solve; the setup has to be repeated.
    EXPECT_EQ(call(0), 3);
}

TEST(SparseRequests, RefuseTheFirstBadSetting)
{
    struct Settings {
        // The members stand in the order of the arguments of f11gac, and a refusal is minus the
        // position of the argument: tol is the eighth and gives -8. The defaults make a valid
        // call, so each case names only what it spoils.
        Integer method = Xel_SparseSym_Lanczos, precon = Xel_SparseSym_Prec, sigcmp = Xel_SparseSym_NoBisect,
                norm = Xel_SparseSym_OneNorm, weight = Xel_SparseSym_UnWeighted, iterm = Xel_SparseSym_TermLanczosCG,
                n = 10;
        double tol = 0.0;
        Integer maxitn = 10;
        double anorm = 0.0, sigmax = 0.0, sigtol = 0.0;
        Integer maxits = 4, monit = 0;
    };
    // Comparisons with NaN are false, so a check that only looks for values outside the range
    // would let it pass.
    const double nan = std::nan("");
    // If several settings are bad, the first in the order of arguments is told: the case with a
    // wrong iterm and n = 0 gives -6, not -7. Others are bad only together, such as maxits or
    // monit above maxitn, which is 10 here. In the accepted case sigmax is given, so sigtol and
    // maxits, refused elsewhere, don't matter, and monit may equal maxitn.
    const std::pair<Settings, Integer> cases[] = {
        {{.method = 0}, -1},
        {{.precon = Xel_SparseSym_JacPrec}, -2},
        {{.sigcmp = 0}, -3},
        {{.norm = 0}, -4},
        {{.weight = 0}, -5},
        {{.iterm = 0}, -6},
        {{.method = Xel_SparseSym_CG, .iterm = Xel_SparseSym_TermLanczos, .n = 0}, -6},
        {{.n = 0}, -7},
        {{.tol = 1.0}, -8},
        {{.tol = nan}, -8},
        {{.maxitn = 0}, -9},
        {{.monit = 11}, -14},
        {{.norm = Xel_SparseSym_TwoNorm, .weight = Xel_SparseSym_Weighted, .iterm = Xel_SparseSym_TermLanczos}, -5},
        {{.iterm = Xel_SparseSym_TermLanczos}, -6},
        {{.norm = Xel_SparseSym_TwoNorm}, -10},
        {{.sigcmp = Xel_SparseSym_Bisect, .sigtol = 1.0}, -12},
        {{.sigcmp = Xel_SparseSym_Bisect, .maxits = 11}, -13},
        {{.sigcmp = Xel_SparseSym_Bisect, .sigmax = 1.0, .sigtol = 1.0, .maxits = 0, .monit = 10}, 0},
        {{.n = INT32_MAX}, -7},
    };
    for (const auto& [s, code] : cases) {
        Xel_Sparse_Comm comm;
        // Starts at 99, so a call that leaves it untouched can't look like success.
        Integer error = 99;
        f11gac(s.method, s.precon, s.sigcmp, s.norm, s.weight, s.iterm, s.n, s.tol, s.maxitn, s.anorm, s.sigmax,
               s.sigtol, s.maxits, s.monit, &comm, &error);
        EXPECT_EQ(error, code);
        // The length is written on a refusal as well, as 0; for the accepted case with n = 10 it
        // is 60.
        EXPECT_EQ(comm.lwreq, code == 0 ? 60 : 0);
    }

    // The same scheme for f11baf, whose codes count its own arguments. The default precon is a
    // small letter and is accepted, while a small letter for the method is refused.
    struct General {
        const char *method = "R", *precon = "n", *norm = "1", *weight = "N";
        Integer iterm = 1, n = 100, m = 50;
        double tol = 0.0;
        Integer maxitn = 10;
        double anorm = 0.0, sigmax = 0.0;
        Integer monit = 0;
    };
    // Each case has the settings, the code and the length of work, which is 0 after a refusal. The
    // limit of m depends on the method: 51 is too much for GMRES with n = 100, and 11 for
    // Bi-CGSTAB. For CGS m may be 0. The products spell out the lengths, so 50 * 154 + 301 is
    // 8001.
    const std::tuple<General, Integer, Integer> general_cases[] = {
        {{.method = "r"}, -1, 0},
        {{.precon = "x"}, -2, 0},
        {{.norm = "3"}, -3, 0},
        {{.weight = "x"}, -4, 0},
        {{.iterm = 3}, -5, 0},
        {{.n = 0}, -6, 0},
        {{.m = 51}, -7, 0},
        {{.method = "B", .m = 11}, -7, 0},
        {{.tol = nan}, -8, 0},
        {{.maxitn = 0}, -9, 0},
        {{.norm = "2"}, -10, 0},
        {{.monit = 11}, -12, 0},
        {{.norm = "2", .weight = "W", .iterm = 2}, -4, 0},
        {{.iterm = 2}, -5, 0},
        {{.method = "C", .norm = "2", .iterm = 2}, -11, 0},
        {{.method = "R"}, 0, 50 * 154 + 301},
        {{.method = "C", .weight = "W", .m = 0}, 0, 800},
        {{.method = "B", .precon = "P", .m = 2}, 0, 202 * 4 + 100},
        {{.method = "B", .norm = "2", .iterm = 2, .m = 2, .sigmax = 1.0}, 0, 202 * 4 + 200},
    };
    for (const auto& [s, code, want] : general_cases) {
        Xel_Sparse_Comm comm;
        Integer error = 99, length = -1;
        f11baf(s.method, s.precon, s.norm, s.weight, s.iterm, s.n, s.m, s.tol, s.maxitn, s.anorm, s.sigmax, s.monit,
               &length, &comm, &error);
        EXPECT_EQ(error, code);
        EXPECT_EQ(length, want);
    }
}

}  // namespace
}  // namespace xel::test
