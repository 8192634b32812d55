/*
 * Calls the g02 regression functions, many of which start from the results of an earlier fit.
 * LinearFit runs g02dac once on a fixed design and keeps its results, so that the functions that
 * update, test or constrain a fit get values that belong together. One fit has full rank and the
 * other a repeated variable, which leads the callers through both cases. Generalised linear and
 * robust regressions follow on the same data.
 */
#include "xel/g02.h"

#include <cmath>

#include "sweep/sweep.hpp"

namespace {

// What a linear regression leaves for the functions that build on it; a design short of full rank has a variable twice.
struct LinearFit {
    // The four parameters are the mean and the three variables, so ip must stay m + 1. These
    // defaults are set before the vectors below, whose sizes use them.
    Integer n = 12, m = 3, ip = 4, rank;
    std::vector<double> x, y, b, se, cov, res, h, q, p, work;
    double rss, df;
    Boolean svd;

    // The 10 elements of cov are one packed triangle for four parameters, 4 * 5 / 2. The 6 in the
    // size of q is its stride, and g02dac is told the same number.
    explicit LinearFit(bool full_rank) : x(n * m), y(n), b(ip), se(ip), cov(10), res(n), h(n), q(n * 6), p(40), work(40)
    {
        for (Integer i = 0; i < n; ++i) {
            x[i * m] = std::sin(i);
            x[i * m + 1] = std::cos(3 * i);
            // Without full rank the third variable repeats the first, so only three of the four
            // parameters can be told apart.
            x[i * m + 2] = full_rank ? std::sin(i * i) : x[i * m];
            // The sine of 7 * i is not part of the design, so the fit leaves residuals and rss
            // does not vanish.
            y[i] = 1.0 + x[i * m] + std::sin(7 * i);
        }
        const Integer all[] = {1, 1, 1};
        g02dac(Xel_MeanInclude, n, x.data(), m, m, all, ip, y.data(), nullptr, &rss, &df, b.data(), se.data(),
               cov.data(), res.data(), h.data(), q.data(), 6, &svd, &rank, p.data(), 1e-12, work.data(), nullptr);
    }
};

}  // namespace

SWEEP("g02")
{
    const Integer n = 12, m = 3, ip = 4;
    const LinearFit fit(true), deficient(false);
    const auto all = list(1, 1, 1);

    // Three variables give a packed triangle of 3 * 4 / 2 = 6 elements; the next call has full
    // squares of 9.
    for (const Xel_IncludeMean mean : {Xel_MeanInclude, Xel_MeanZero})
        CALL(g02buc, mean, extent(n), extent(m), fit.x, extent(m), numbers(n), out(), out(m), out(6));
    CALL(g02bxc, extent(n), extent(m), fit.x, extent(m), all, numbers(n), out(), out(m), out(m), out(9), extent(m),
         out(9), extent(m));
    // The list has two entries of -1 and one of 1, which agree with the counts 2 and 1, and the
    // two variables give a result of 2 by 2.
    CALL(g02byc, extent(m), 2, 1, list(-1, 1, -1), definite(m), extent(m), out(4), extent(2));
    CALL(g02brc, extent(n), extent(m), fit.x, extent(m), all, nullptr, out(9), extent(m));
    CALL(g02cac, Xel_AboutMean, extent(n), fit.res, fit.y, numbers(n), out(), out(), out(), out(), out(), out(), out());
    CALL(g02cbc, Xel_AboutZero, extent(n), fit.res, fit.y, nullptr, 0.9, 0.95, out(n), out(n), out(n), out(n), out(n),
         out(n), out(n), out());

    for (const LinearFit* const f : {&fit, &deficient})
        CALL(g02dac, Xel_MeanInclude, extent(n), f->x, extent(m), extent(m), all, ip, f->y, numbers(n), out(), out(),
             out(ip), out(ip), out(10), out(n), out(n), work(n * 5), extent(5), out(), out(), work(40), unjudged(1e-12),
             work(40));
    // The arguments must all come from the same fit. The null pointer matches the one with which
    // LinearFit called g02dac.
    CALL(g02dgc, extent(n), nullptr, fit.rss, extent(ip), fit.rank, fit.cov, fit.q, extent(6), fit.svd, fit.p, fit.res,
         out(ip), out(ip), out(n), fit.work);
    // The residual sum of squares over its degrees of freedom is the mean square: 12 observations
    // less 4 parameters leave 8.
    CALL(g02fac, extent(n), ip, extent(n), fit.res, fit.h, fit.rss / fit.df, out(4 * n));
    // The 2 counts from one and fit.y[1] from zero, so both mean the second observation. It is
    // part of the fit, as it must be to be deleted.
    for (const Xel_UpdateObserv update : {Xel_ObservAdd, Xel_ObservDel})
        CALL(g02dcc, update, Xel_MeanInclude, extent(m), all, fit.q, extent(6), extent(ip), fit.x, extent(n), extent(m),
             2, fit.y[1], 1.0, fit.rss);
    CALL(g02dec, extent(n), extent(ip), fit.q, extent(6), fit.p, nullptr, fit.h, out(), unjudged(1e-12));
    CALL(g02dfc, extent(ip), fit.q, extent(6), 2, fit.rss);
    CALL(g02ddc, extent(n), extent(ip), fit.q, extent(6), unjudged(fit.rss), out(), out(ip), out(ip), out(10), out(),
         out(), work(40), unjudged(1e-12));
    // The second and fourth parameters belong to the two equal variables, and the data fix only
    // their sum. Requiring their difference to be zero, by 1 and -1, makes the solution unique.
    CALL(g02dkc, extent(ip), 1, deficient.p, list(0, 1, 0, -1), extent(1), deficient.b, deficient.rss, deficient.df,
         out(ip), out(10));
    // This asks for the sum of those same two parameters, which can be estimated even though
    // neither can alone.
    CALL(g02dnc, extent(ip), deficient.rank, deficient.b, deficient.cov, deficient.p, list(0, 1, 0, 1), out(), out(),
         out(), out(), unjudged(0.0));

    const auto tol = unjudged(1e-10), eps = unjudged(1e-10);
    const auto passes = unjudged(30), silent = unjudged(0);
    CALL(g02gac, Xel_Iden, Xel_MeanInclude, extent(n), fit.x, extent(m), extent(m), all, ip, fit.y, numbers(n), nullptr,
         unjudged(0.0), unjudged(0.0), out(), out(), out(ip), out(), out(ip), out(10), work(n * 10), extent(10), tol,
         passes, silent, nullptr, eps);
    // The first list holds counts out of the 4 in the second, so none of its entries may exceed 4.
    CALL(g02gbc, Xel_Logistic, Xel_MeanInclude, extent(n), fit.x, extent(m), extent(m), all, ip,
         list(1, 2, 0, 3, 1, 2, 2, 1, 3, 0, 2, 1), list(4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4), nullptr, nullptr, out(),
         out(), out(ip), out(), out(ip), out(10), work(n * 10), extent(10), tol, passes, silent, nullptr, eps);
    // Only the design is taken from each model, so the same fit is made with full rank and without
    // it.
    for (const auto& model : {fit, deficient}) {
        CALL(g02gcc, Xel_Log, Xel_MeanInclude, extent(n), model.x, extent(m), extent(m), all, ip, numbers(n), nullptr,
             numbers(n), unjudged(0.0), out(), out(), out(ip), out(), out(ip), out(10), work(n * 10), extent(10), tol,
             passes, silent, nullptr, eps);
        CALL(g02gdc, Xel_Log, Xel_MeanInclude, extent(n), model.x, extent(m), extent(m), all, ip, numbers(n), nullptr,
             nullptr, unjudged(0.0), unjudged(0.0), out(), out(), out(ip), out(), out(ip), out(10), work(n * 10),
             extent(10), tol, passes, silent, nullptr, eps);
    }

    // The array p of the linear model, as a generalised one has it.
    const std::vector<double> vectors(deficient.p.begin() + 8, deficient.p.end());
    // Four rows of 10 make up the 40 elements, and this 10 is the stride passed to g02gkc and
    // g02gnc.
    std::vector<double> v(40);
    // The block of 4 by 4 that begins at element 8 of p moves to columns 6 to 9 of v. For i = 1
    // and j = 2, element 6 of vectors, which is p[14], goes to v[18]. The columns before stay
    // zero.
    for (Integer i = 0; i < ip; ++i)
        for (Integer j = 0; j < ip; ++j) v[i * 10 + 6 + j] = vectors[i * ip + j];
    CALL(g02gkc, extent(ip), 1, v, extent(10), list(0, 1, 0, -1), extent(1), deficient.b, 1.0, out(ip), out(10));
    CALL(g02gnc, extent(ip), deficient.rank, deficient.b, deficient.cov, v, extent(10), list(0, 1, 0, 1), out(), out(),
         out(), out(), unjudged(0.0));

    for (const Xel_RegType type : {Xel_HuberReg, Xel_MallowsReg, Xel_SchweppeReg})
        CALL(g02hac, type, Xel_HuberFun, Xel_SigmaChi, Xel_CovMatAve, extent(n), extent(m), fit.x, extent(m), fit.y,
             1.5, list(1.5, 3, 4.5), unjudged(6.0), 1.5, unjudged(list(0, 0, 0)), unjudged(1.0), out(9), extent(m),
             out(n), out(n), tol, unjudged(200), silent, nullptr, work(4));
    CALL(g02hkc, extent(n), extent(m), fit.x, extent(m), 0.1, out(6), out(m), unjudged(200), silent, nullptr, tol,
         work());
    // The first weight is 1 up to t = 2 and 4 / t² beyond, so the pieces meet at 4 / 4 = 1. At t =
    // 4 it is 0.25 with the slope -8 / 64 = -0.125. The second weight is constant, so its slope is
    // zero. If either formula changes, its derivative must change with it. The list 1, 0, 1, 0, 0,
    // 1 is the identity of order 3 as a packed lower triangle, so it depends on m being 3.
    CALL(
        g02hlc,
        [](double t, double[], double* u, double* ud, double* w, double* wd) {
            *u = answer(t > 2.0 ? 4.0 / (t * t) : 1.0);
            *w = answer(1.0);
            *ud = t > 2.0 ? -8.0 / (t * t * t) : 0.0;
            *wd = 0.0;
        },
        nullptr, unjudged(0), extent(n), extent(m), fit.x, extent(m), out(6), unjudged(list(1, 0, 1, 0, 0, 1)), out(n),
        unjudged(list(0, 0, 0)), unjudged(0.9), unjudged(0.9), unjudged(200), silent, tol, work(), work(2 * m),
        nullptr);
}
