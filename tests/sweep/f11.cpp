/*
 * Calls the f11 sparse solvers on a tridiagonal system, stored whole for the general functions and
 * as a lower triangle for the symmetric ones. Chain builds the matrix, GrowingList lends it to a
 * factorisation that may lengthen its arrays, and Factors keeps the result for the solvers that
 * need it. Functions that take the address of a count or of an array, or that work by repeated
 * requests, are called through small wrappers with plain arguments.
 */
#include "xel/f11.h"

#include <algorithm>

#include "sweep/sweep.hpp"

namespace {

// A system of n equations, each with its neighbours.
struct Chain {
    bool symmetric;
    std::vector<double> a;
    std::vector<Integer> row, column;

    // Indices count from one, and elements come row by row with rising columns, so no position
    // occurs twice. The calls of std::max and std::min with mixed arguments compile only while
    // Integer is int.
    Chain(Integer n, bool only_lower) : symmetric(only_lower)
    {
        for (Integer i = 1; i <= n; ++i)
            for (Integer j = std::max(1, i - 1); j <= (symmetric ? i : std::min(n, i + 1)); ++j) {
                // For n = 3 the whole matrix has rows 4 -1.5, then -1 4 -1.5, then -1 4, which is
                // 7 elements; the lower triangle has 4, then -1 4, then -1 4, which is 5. The 4
                // outweighs its neighbours, at most 2.5 together, so the matrix is not singular.
                a.push_back(i == j ? 4.0 : symmetric || j < i ? -1.0 : -1.5);
                row.push_back(i);
                column.push_back(j);
            }
    }
    Integer nnz() const { return static_cast<Integer>(a.size()); }
};

// The arrays that a factorisation may replace by longer ones.
class GrowingList {
public:
    // Members are set in the order of their declaration, so length is known before copy uses it
    // for the three arrays. A negative nnz counts as zero here, which leaves its refusal to the
    // library function. For nnz = 7 the length is 14, with the first 7 places filled.
    GrowingList(Integer nnz, const double a[], const Integer row[], const Integer column[], XelError* fail)
        : length(2 * std::max(nnz, 0)), a(copy(a)), row(copy(row)), column(copy(column))
    {
        // Plain a, row and column would mean the parameters here, so the members need this->. One
        // failed block makes the whole list unusable, and fail may be null, as it is when Factors
        // builds its list.
        is_there = this->a != nullptr && this->row != nullptr && this->column != nullptr;
        if (!is_there && fail != nullptr) fail->code = XE_ALLOC_FAIL;
    }
    ~GrowingList()
    {
        // The blocks are released through the address of each member, so what is freed is the
        // block held at the end, which a factorisation may have put in place of the first.
        x04bdc(reinterpret_cast<void**>(&a));
        x04bdc(reinterpret_cast<void**>(&row));
        x04bdc(reinterpret_cast<void**>(&column));
    }

    bool is_there;
    Integer length;
    double* a;
    Integer *row, *column;

private:
    template <class T>
    T* copy(const T from[]) const
    {
        // The extra element keeps the request above zero bytes when nnz is zero. Half of length is
        // the nnz given, so only the original elements are copied.
        T* const block = static_cast<T*>(x04bbc((length + 1) * sizeof(T)));
        if (block != nullptr) std::copy_n(from, length / 2, block);
        return block;
    }
};

void sort(Integer n, Integer nnz, double a[], Integer row[], Integer column[], Xel_SparseNsym_Dups dup,
          Xel_SparseNsym_Zeros zero, Integer start[], XelError* fail)
{
    // The function takes the address of the count, so it gets that of the local copy, and a
    // changed count stays here. Chain has no duplicates to sum, so none drop out.
    f11zac(n, &nnz, a, row, column, dup, zero, start, fail);
}
void sort_symmetric(Integer n, Integer nnz, double a[], Integer row[], Integer column[], Xel_SparseSym_Dups dup,
                    Xel_SparseSym_Zeros zero, Integer start[], XelError* fail)
{
    f11zbc(n, &nnz, a, row, column, dup, zero, start, fail);
}

void factorise(Integer n, Integer nnz, const double a[], const Integer row[], const Integer column[], Integer lfill,
               double dtol, Xel_SparseNsym_Piv pstrat, Xel_SparseNsym_Fact milu, Integer p[], Integer q[],
               double factors[], XelError* fail)
{
    GrowingList list(nnz, a, row, column, fail);
    // A negative n would turn into a huge vector size, so it is raised to zero here while f11dac
    // still gets the n that was passed.
    std::vector<Integer> start(std::max(n, 0) + 1), diagonal(start);
    // Starting from zero means that nothing is copied below if f11dac returns early without
    // setting the count.
    Integer nnzc = 0, npivm;
    if (!list.is_there) return;
    f11dac(n, nnz, &list.a, &list.length, &list.row, &list.column, lfill, dtol, pstrat, milu, p, q, start.data(),
           diagonal.data(), &nnzc, &npivm, fail);
    // The factors lie behind the nnz original elements. The caller's array has room for nnz
    // numbers, so a longer factor is cut to that: with nnz = 7 and nnzc = 9, the first 7 are kept.
    std::copy_n(list.a + nnz, std::min(nnzc, nnz), factors);
}
void factorise_symmetric(Integer n, Integer nnz, const double a[], const Integer row[], const Integer column[],
                         Integer lfill, double dtol, Xel_SparseSym_Fact mic, double dscale, Xel_SparseSym_Piv pstrat,
                         Integer p[], double factor[], XelError* fail)
{
    GrowingList list(nnz, a, row, column, fail);
    std::vector<Integer> start(std::max(n, 0) + 1);
    Integer nnzc = 0, npivm;
    if (!list.is_there) return;
    f11jac(n, nnz, &list.a, &list.length, &list.row, &list.column, lfill, dtol, mic, dscale, pstrat, p, start.data(),
           &nnzc, &npivm, nullptr, fail);
    // As in factorise, but nnz counts the lower triangle only, and the result array is of that
    // size.
    std::copy_n(list.a + nnz, std::min(nnzc, nnz), factor);
}

// A matrix with its factors.
struct Factors {
    std::vector<double> a;
    std::vector<Integer> row, column, p, q, start, diagonal;

    // For a symmetric matrix q and diagonal are not passed on and stay zero; f11jcc does not ask
    // for them.
    Factors(Integer n, const Chain& matrix) : p(n), q(n), start(n + 1), diagonal(n)
    {
        GrowingList list(matrix.nnz(), matrix.a.data(), matrix.row.data(), matrix.column.data(), nullptr);
        Integer nnzc, npivm;
        if (!matrix.symmetric)
            f11dac(n, matrix.nnz(), &list.a, &list.length, &list.row, &list.column, 0, 0.0, Xel_SparseNsym_NoPiv,
                   Xel_SparseNsym_UnModFact, p.data(), q.data(), start.data(), diagonal.data(), &nnzc, &npivm, nullptr);
        else
            f11jac(n, matrix.nnz(), &list.a, &list.length, &list.row, &list.column, 0, 0.0, Xel_SparseSym_UnModFact,
                   0.0, Xel_SparseSym_NoPiv, p.data(), start.data(), &nnzc, &npivm, nullptr, nullptr);
        // The pointers and the length are read after the factorisation, which may have changed
        // them. Copying into vectors lets the list release its blocks when the constructor ends.
        a.assign(list.a, list.a + list.length);
        row.assign(list.row, list.row + list.length);
        column.assign(list.column, list.column + list.length);
    }
    Integer length() const { return static_cast<Integer>(a.size()); }
};

// Solves 3 x = v by its requests, and returns the figures.
void converse(Xel_SparseSym_Method method, Integer n, double tol, Integer maxitn, double anorm, Integer monit,
              double u[], double v[], double* residual, XelError* fail)
{
    Xel_Sparse_Comm comm;
    Integer error, itn, its, irevcm = 0;
    f11gac(method, Xel_SparseSym_NoPrec, Xel_SparseSym_NoBisect, Xel_SparseSym_InfNorm, Xel_SparseSym_UnWeighted,
           Xel_SparseSym_TermLanczosCG, n, tol, maxitn, anorm, 0.0, 0.0, 0, monit, &comm, &error);
    // The size of the workspace is known only once f11gac has filled comm, so it cannot be made
    // earlier.
    std::vector<double> work(comm.lwreq);
    while (irevcm != 4) {
        f11gbc(&irevcm, u, v, work.data(), comm.lwreq, &comm, &error);
        // Request 1 asks for the matrix times u in v: an element 2 gives 6. The test of irevcm
        // sits in the loop condition, so other requests go straight back, until 4 ends the
        // conversation.
        for (Integer i = 0; i < n && irevcm == 1; ++i) v[i] = xel::sweep::answer(3.0 * u[i]);
    }
    // This looks at the outcome of f11gbc, before f11gcc writes to error again. Here fail must not
    // be null.
    if (error != 0) fail->code = XE_INTERNAL_ERROR;
    double right_side, norm, sigmax, sigerr;
    f11gcc(&itn, residual, &right_side, &norm, &sigmax, &its, &sigerr, &comm, &error);
}

}  // namespace

SWEEP("f11")
{
    const Integer n = order();
    const Chain whole(n, false), lower(n, true);
    const Integer nnz = whole.nnz(), half = lower.nnz();
    const auto comm = record(Xel_Sparse_Comm{});
    const Values b = numbers(n), guess = numbers(n);

    // The wrapper runs, but the name given is that of the library function behind it.
    call("f11zac", sort, extent(n), extent(nnz), whole.a, whole.row, whole.column, Xel_SparseNsym_SumDups,
         Xel_SparseNsym_KeepZeros, out(n + 1));
    call("f11zbc", sort_symmetric, extent(n), extent(half), lower.a, lower.row, lower.column, Xel_SparseSym_SumDups,
         Xel_SparseSym_KeepZeros, out(n + 1));

    for (const Integer lfill : {0, -1})
        for (const Integer pivoting : {Xel_SparseNsym_NoPiv, Xel_SparseNsym_CompletePiv})
            call("f11dac", factorise, extent(n), extent(nnz), whole.a, whole.row, whole.column, lfill, 0.01, pivoting,
                 Xel_SparseNsym_ModFact, out(n), out(n), out(nnz));
    for (const Integer lfill : {0, -1})
        call("f11jac", factorise_symmetric, extent(n), extent(half), lower.a, lower.row, lower.column, lfill, 0.01,
             Xel_SparseSym_ModFact, 0.0, Xel_SparseSym_MarkPiv, out(n), out(half));

    // The tolerance is far below what is compared.
    const double tol = 1e-9;
    // Both are built once, before the loops, because f11dcc and f11jcc take finished factors.
    const Factors lu(n, whole), cholesky(n, lower);
    for (const Integer method : {Xel_SparseNsym_RGMRES, Xel_SparseNsym_CGS, Xel_SparseNsym_BiCGSTAB}) {
        for (const Integer precon : {Xel_SparseNsym_NoPrec, Xel_SparseNsym_JacPrec, Xel_SparseNsym_SSORPrec})
            CALL(f11dec, method, precon, extent(n), extent(nnz), whole.a, whole.row, whole.column, 1.0, b, 2, tol, 90,
                 guess, work(), work(), comm);
        // This solver takes the lengthened arrays with their own length, while nnz still counts
        // the original elements. It stands outside the loop over preconditioners and so runs once
        // for each method.
        CALL(f11dcc, method, extent(n), extent(nnz), lu.a, extent(lu.length()), lu.row, lu.column, lu.p, lu.q, lu.start,
             lu.diagonal, b, 2, tol, 90, guess, work(), work(), comm);
    }
    for (const Integer method : {Xel_SparseSym_CG, Xel_SparseSym_Lanczos}) {
        for (const Integer precon : {Xel_SparseSym_NoPrec, Xel_SparseSym_JacPrec, Xel_SparseSym_SSORPrec})
            CALL(f11jec, method, precon, extent(n), extent(half), lower.a, lower.row, lower.column, 1.0, b, tol, 90,
                 guess, work(), work(), comm);
        CALL(f11jcc, method, extent(n), extent(half), cholesky.a, extent(cholesky.length()), cholesky.row,
             cholesky.column, cholesky.p, cholesky.start, b, tol, 90, guess, work(), work(), comm);
    }

    CALL(f11gac, Xel_SparseSym_Lanczos, Xel_SparseSym_Prec, Xel_SparseSym_Bisect, Xel_SparseSym_OneNorm,
         Xel_SparseSym_Weighted, Xel_SparseSym_TermLanczosCG, n, tol, 90, 0.0, 0.0, 0.1, 20, 0, comm, out());
    // Both names run the same whole conversation, since f11gbc needs what f11gac has set up and
    // f11gcc reports on what f11gbc has done. The 3.0 is the norm of the matrix, three times the
    // identity.
    for (const Integer method : {Xel_SparseSym_CG, Xel_SparseSym_Lanczos})
        for (const char* name : {"f11gbc", "f11gcc"})
            call(name, converse, method, extent(n), tol, 90, 3.0, 1, guess, b, work());
}
