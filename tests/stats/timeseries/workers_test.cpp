// The workers that only translate arguments, beside functions that do the same.
#include <gtest/gtest.h>

#include <cmath>

#include "support/twins.hpp"
#include "xel/internal/g13.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;
using Integers = std::vector<Integer>;

// left_by calls a function and lists what it leaves in its Out arguments, in their order, so two
// equal lists mean that both functions wrote the same numbers.
const Out one(1), five(5);

// A likelihood that takes its data from a record, under the arguments of one that doesn't.
template <class Objective>
auto with_comm(Objective objective)
{
    // The parameters are those of the workers compared below. The two unnamed integers are
    // dropped, since the objective takes neither, and counts and data travel in the record
    // instead. Capturing by value lets the lambda outlive this call.
    return
        [=](Integer, Integer n, const double theta[], double* f, double g[], Integer, Integer counts[], double data[]) {
            Xel_Comm comm{};
            comm.int_data = counts;
            comm.real_data = data;
            objective(n, theta, f, g, &comm);
        };
}

}  // namespace

TEST(TimeSeriesWorkers, CompareSpectra)
{
    const Vector fx = {4, 3, 2, 5, 6}, fy = {2, 5, 3, 1, 4}, re = {1, -2, 0.5, 1.5, 2}, im = {0, 1, -1.5, 0.5, 0},
                 stats = {20, 0.6, 2.1, 0.3};
    std::vector<Complex> cross(5);
    // The workers want real and imaginary parts apart and their twins want complex numbers, so
    // both forms are made from the same re and im.
    for (int k = 0; k < 5; ++k) cross[k] = {re[k], im[k]};
    const Out<Integer> code(1);
    EXPECT_EQ(left_by(g13cez, fx, fy, re, im, 5, stats, five, five, five, one, five, five, five, code),
              left_by(g13cec, fx, fy, cross, 5, stats, five, five, five, one, five, five, five, ErrorRecord()));
    EXPECT_EQ(left_by(g13cfz, fx, fy, re, im, 5, stats, five, five, five, five, five, five, code),
              left_by(g13cfc, fx, fy, cross, 5, stats, five, five, five, five, five, five, ErrorRecord()));
    EXPECT_EQ(left_by(g13cgz, fx, fy, re, im, 5, stats, 8, 90, five, one, one, Out(8), one, code),
              left_by(g13cgc, fx, fy, cross, 5, stats, 8, 90, five, one, one, Out(8), one, ErrorRecord()));
}

TEST(TimeSeriesWorkers, PrepareASeries)
{
    const Out x(Vector{1, 2, 6});
    EXPECT_EQ(left_by(g13cay, x, 3, 0), numbers({1, 2, 6}));
    EXPECT_EQ(left_by(g13cay, x, 3, 1), numbers({-2, -1, 3}));
    EXPECT_EQ(left_by(g13cay, x, 3, 2), numbers({0.5, -1, 0.5}));
    const double pi = std::acos(-1.0);
    Vector tapered(7, 2.0);
    g13cax(tapered.data(), 7, 2, pi);
    // Two values at each end get the weight (1 - cos(pi (t + 1/2) / 2)) / 2. For t = 1 the cosine
    // is that of 3 pi / 4, hence the plus sign in inner; the data value 2 cancels the half.
    const double outer = 1.0 - std::cos(pi / 4), inner = 1.0 + std::cos(pi / 4),
                 right[] = {outer, inner, 2, 2, 2, inner, outer};
    for (int t = 0; t < 7; ++t) EXPECT_NEAR(tapered[t], right[t], 1e-15) << t;
}

TEST(TimeSeriesWorkers, KnowWhatSeasonalModelsMake)
{
    // 1 - 0.5 B^2 - 0.25 B^4, whose coefficients follow another one: the inverse and its shifted copies, up to lag 5.
    EXPECT_EQ(left_by(g13asy_f, Vector{9.0, 0.5, 0.25}, 2, Out(15), 2, 1, Out(4), 5, 3, five, 4),
              numbers({0, 0, 0, 0, 0, 0, 1, 0, 0.5, 0, 0, 0, 0, 1, 0, 0, 0.5, 0, 0.25, 0, 0.5, 0, 0.5, 0}));

    constexpr Integer m = 12, n = 30;
    const Xel_ArimaOrders orders{2, 0, 1, 1, 0, 1, 3};
    const Vector par = {0.5, -0.2, 0.3, 0.4, -0.3};
    // covariances has the leading dimension m + 1 but errors has m, so the loop at the end needs a
    // different stride for each.
    Vector residuals(n), r(m), errors(m * m), covariances(m * (m + 1)), columns(5 * m), weights(m);
    for (int t = 0; t < n; ++t) residuals[t] = t * t % 7;
    double chi, siglev;
    Integer df, ierr = -1;
    ErrorRecord fail;
    g13asc(&orders, n, residuals.data(), m, par.data(), 5, r.data(), errors.data(), m, &chi, &df, &siglev, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    g13asx_f(par.data(), 2, 1, 1, 1, columns.data(), nullptr, covariances.data(), 5, m, m + 1, 3, weights.data(), n, 0,
             &ierr);
    EXPECT_EQ(ierr, 0);
    // errors holds standard errors on its diagonal and correlations elsewhere. A covariance is the
    // correlation times both standard errors; on the diagonal the factor 1 leaves the variance.
    for (int i = 0; i < m; ++i)
        for (int j = 0; j < m; ++j)
            EXPECT_NEAR(covariances[j * (m + 1) + i],
                        errors[i * m + i] * errors[j * m + j] * (i == j ? 1.0 : errors[i * m + j]), 1e-16);
}

TEST(TimeSeriesWorkers, FindTheEigenvaluesOfVectorModels)
{
    // Triangular coefficients, so that the eigenvalues are 1/2, -1/4, 3/4 and 3/8.
    const double par[] = {0.25, 3.0, 0.0, 1.125, 0.125, 5.0, 0.0, -0.28125};
    for (const double bound : {0.8, 0.7}) {
        double a[16], wr[4], wi[4], largest = 0.0;
        Integer iw[4], ifail = -1;
        // Neither true nor false, so a flag that is never written fails the comparison below.
        Boolean below = 2;
        g05hdz_f(2, 2, par, a, wr, wi, iw, 4, bound, &largest, &below, &ifail);
        EXPECT_EQ(ifail, 0);
        EXPECT_EQ(below, bound > 0.75);
        EXPECT_TRUE(!below || std::fabs(largest - 0.75) < 1e-14) << largest;
    }
}

TEST(TimeSeriesWorkers, PassOnOrdersAndReports)
{
    // The orders all differ, so a swapped or dropped field shows up in the list.
    const Xel_ArimaOrders orders{1, 2, 3, 4, 5, 6, 7};
    Integer b[] = {8, 9}, q[] = {10, 11}, p[] = {12, 13}, r[] = {2, 3};
    Xel_TransfOrders transfer{};
    transfer.b = b;
    transfer.q = q;
    transfer.p = p;
    transfer.r = r;
    EXPECT_EQ(left_by(g13bxz, &orders, &transfer, 3, Out<Integer>(7), Out<Integer>(8)),
              numbers({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 2, 3}));

    Xel_G13_Report seen{};
    Xel_Comm comm{};
    comm.user_data = &seen;
    Xel_G13_Opt options{};
    // The lambda captures nothing and hands the report out through user_data. The copy keeps the
    // pointers, so the last check can compare addresses.
    options.print_fun = [](const Xel_G13_Report* report, Xel_Comm* to) {
        *static_cast<Xel_G13_Report*>(to->user_data) = *report;
    };
    double para[1], sd[1];
    Xel_OutFile file{};
    g13bfx(4, 2.5, 1.5, para, 6, sd, 8.5, 5, q, r, &comm, &file, &options);
    EXPECT_EQ((Vector{seen.rss, seen.objf, seen.df}), (Vector{2.5, 1.5, 8.5}));
    EXPECT_EQ((Integers{seen.iter, seen.npara, seen.nfree}), (Integers{4, 6, 5}));
    EXPECT_TRUE(seen.para == para && seen.sd == sd && seen.kind == q && seen.series == r);
}

TEST(TimeSeriesWorkers, FindTheLikelihoodOfChangingVariances)
{
    // 12 observations, a regressor, a mean and a term for asymmetry.
    const Vector theta = {0.4, 0.2, 0.3, -0.1, 0.5, 0.7};
    const Out<Integer> counts(Integers{12, 1, 1, 0, 1, 1, 1, 1, 0, 0});
    Vector block(172);
    for (int i = 0; i < 28; ++i) block[i] = 0.5 + i * i % 11 * 0.25;
    const Out data(block), gradient(6);
    const auto compare = [&](auto worker, auto objective) {
        // Mode 2 asks for value and gradient, 0 for the value and 1 for the gradient. Entry 0 of
        // the list is the value and entry 1 the first slope.
        const Left both = left_by(worker, 2, 6, theta, one, gradient, 0, counts, data);
        EXPECT_EQ(both, left_by(with_comm(objective), 2, 6, theta, one, gradient, 0, counts, data));
        EXPECT_EQ(left_by(worker, 0, 6, theta, one, gradient, 0, counts, data)[0], both[0]);
        EXPECT_EQ(left_by(worker, 1, 6, theta, one, gradient, 0, counts, data)[1], both[1]);
    };
    compare(g13faz, g13fay);
    compare(g13fcz, g13fcy);
    compare(g13fez, g13fey);
}
