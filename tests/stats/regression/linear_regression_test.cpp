// Linear regression: fits, changes to a model, and models short of full rank.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>
#include <vector>

#include "stats/regression/linear_problems.hpp"
#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/g02.h"
#include "xel/internal/g02.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;
using Selection = std::vector<Integer>;

double digits(double x, double certified)
{
    return -std::log10(std::max(std::fabs(certified == 0.0 ? x : x / certified - 1.0), 1e-16));
}

// A model with all that its fit returns.
struct Fit {
    Integer n, ip;
    double rss = 0.0, df = 0.0;
    Vector b, se, cov, res, h, q, p, work;
    Boolean svd = FALSE;
    Integer rank = 0;
    ErrorRecord fail;

    Fit(Integer n, Integer ip)  // and room for one more parameter
        : n(n),
          ip(ip),
          b(ip + 1),
          se(ip + 1),
          cov((ip + 1) * (ip + 2) / 2),
          res(n),
          h(n),
          q(n * (ip + 2)),
          p((ip + 1) * (ip + 3)),
          work((ip + 1) * (ip + 1) + 5 * ip + 1)
    {
    }
    Fit(bool constant, const Matrix<double>& x, const Vector& y, const Vector& wt, double tol = 1e-12,
        Selection selected = {})
        : Fit(x.rows,
              constant + (selected.empty() ? x.columns : Integer(std::count(selected.begin(), selected.end(), 1))))
    {
        if (selected.empty()) selected.assign(x.columns, 1);
        g02dac(constant ? Xel_MeanInclude : Xel_MeanZero, n, x.elements.data(), x.columns, x.columns, selected.data(),
               ip, y.data(), wt.empty() ? nullptr : wt.data(), &rss, &df, b.data(), se.data(), cov.data(), res.data(),
               h.data(), q.data(), stride(), &svd, &rank, p.data(), tol, work.data(), &fail);
    }
    Integer stride() const { return ip + 2; }

    // After a change; the last parameters may be gone.
    void estimate(Integer observations, Integer parameters, Integer trailing)
    {
        g02ddc(observations, parameters, q.data(), trailing, &rss, &df, b.data(), se.data(), cov.data(), &svd, &rank,
               p.data(), 1e-12, &fail);
    }
};

void expect_near(const Vector& a, const Vector& b, std::size_t count, double bound)
{
    for (std::size_t i = 0; i < count; ++i) EXPECT_NEAR(a[i], b[i], bound * (1.0 + std::fabs(b[i]))) << i;
}
void expect_same_estimates(const Fit& a, const Fit& b, double bound = 1e-11)
{
    ASSERT_EQ(a.fail.code, XE_NOERROR) << a.fail.message;
    ASSERT_EQ(b.fail.code, XE_NOERROR) << b.fail.message;
    EXPECT_EQ(a.df, b.df);
    EXPECT_NEAR(a.rss, b.rss, bound * (1.0 + b.rss));
    expect_near(a.b, b.b, b.ip, bound);
    expect_near(a.se, b.se, b.ip, bound);
    expect_near(a.cov, b.cov, b.ip * (b.ip + 1) / 2, bound);
}

// A column-major copy.
Vector by_columns(const Matrix<double>& x)
{
    Vector columns;
    for (Integer j = 0; j < x.columns; ++j)
        for (Integer i = 0; i < x.rows; ++i) columns.push_back(x(i, j));
    return columns;
}

Vector response(const Matrix<double>& x, unsigned seed = 5)
{
    Vector y = random_matrix<double>(x.rows, 1, seed).elements;
    for (Integer i = 0; i < x.rows; ++i)
        for (Integer j = 0; j < x.columns; ++j) y[i] += (j + 1) * x(i, j);
    return y;
}

// Two rows of effects and three of columns, crossed, every cell `times` times: with the constant six parameters, and
// rank 4.
Matrix<double> two_way_design(Integer times)
{
    Matrix<double> x(6 * times, 5);
    for (Integer i = 0; i < x.rows; ++i) x(i, i % 2) = x(i, 2 + i / 2 % 3) = 1.0;
    return x;
}

}  // namespace

TEST(LinearRegression, ReachesTheCertifiedDigits)
{
    for (const LinearProblem& problem : linear_problems()) {
        SCOPED_TRACE(problem.name);
        const Fit fit(problem.constant, problem.x, problem.y, {}, 0.0);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        double least = 16.0;
        for (Integer j = 0; j < fit.ip; ++j)
            least = std::min({least, digits(fit.b[j], problem.b[j]), digits(fit.se[j], problem.se[j])});
        EXPECT_GE(least, problem.digits);
        EXPECT_GE(digits(fit.rss, problem.rss), problem.digits);
    }
}

// Rows of weight 0 hold what would spoil everything. The leverages sum to the rank, the residuals are orthogonal to X.
TEST(LinearRegression, LevelOfTheResponseDoesNotMatter)
{
    const Matrix<double> x = random_matrix<double>(3000, 2);
    Vector y = response(x);
    for (double& value : y) value = std::round(1024.0 * value) / 1024.0;
    const Fit near(true, x, y, {});
    for (double& value : y) value += 1e12;
    const Fit far(true, x, y, {});
    EXPECT_NEAR(far.rss, near.rss, 1e-12 * near.rss);
    EXPECT_NEAR(far.b[0] - 1e12, near.b[0], 1e-3);
    expect_near({far.b[1], far.b[2]}, {near.b[1], near.b[2]}, 2, 1e-12);
    EXPECT_NEAR(far.q[0], 1e12 * far.q[1], 1e-9 * std::fabs(far.q[0]));  // Q' y for others to go on from
}

// Beside a constant, or beside indicators of all groups, which add up to one.
TEST(LinearRegression, LevelOfTheVariablesDoesNotMatter)
{
    const auto rounded = [](double value) { return std::round(1024.0 * value) / 1024.0; };
    Matrix<double> x = random_matrix<double>(300, 2), groups(300, 3);
    Vector y = response(x);
    for (double& value : y) value = rounded(value);
    for (double& element : x.elements) element = rounded(element);
    for (Integer i = 0; i < 300; ++i) groups(i, i % 3) = 1.0;
    const Fit near(true, x, y, {}, 0.0), of_groups(false, groups, y, {});
    for (const double level : {1.7e9, 1e12}) {
        Matrix<double> far = x;
        for (double& element : far.elements) element += level;
        const Fit fit(true, far, y, {}, 0.0);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        EXPECT_NEAR(fit.rss, near.rss, 1e-12 * near.rss);
        expect_near({fit.b[1], fit.b[2], fit.se[1], fit.se[2]}, {near.b[1], near.b[2], near.se[1], near.se[2]}, 4,
                    1e-12);
        expect_near(fit.res, near.res, 300, 1e-12);

        Vector high = y;
        for (double& value : high) value += level;
        Fit again(false, groups, x.elements, {});
        g02dgc(300, nullptr, &again.rss, 3, 3, again.cov.data(), again.q.data(), again.stride(), again.svd,
               again.p.data(), high.data(), again.b.data(), again.se.data(), again.res.data(), again.work.data(),
               &again.fail);
        EXPECT_NEAR(again.rss, of_groups.rss, 1e-12 * of_groups.rss);
        EXPECT_NEAR(again.b[2] - again.b[1], of_groups.b[2] - of_groups.b[1], 1e-15 * level);
    }
}

TEST(LinearRegression, LeavesOutWhatHasNoWeight)
{
    for (const bool full_rank : {true, false}) {
        Matrix<double> x = full_rank ? random_matrix<double>(200, 5) : two_way_design(30);
        Vector y = response(x), wt(x.rows);
        for (Integer i = 0; i < x.rows; ++i) wt[i] = i % 7 == 0 ? 0.0 : 0.5 + i % 4;
        const Fit clean(true, x, y, wt);
        for (Integer i = 0; i < x.rows; i += 7) y[i] = x(i, i % 5) = NAN;
        const Fit fit(true, x, y, wt);
        expect_same_estimates(fit, clean, 0.0);
        EXPECT_EQ(fit.rank, full_rank ? 6 : 4);
        double leverage = 0.0, sum = 0.0;
        for (Integer i = 0; i < x.rows; ++i) {
            leverage += fit.h[i];
            sum += std::sqrt(wt[i]) * fit.res[i];
            EXPECT_EQ(fit.h[i] == 0.0, wt[i] == 0.0);
        }
        EXPECT_NEAR(leverage, fit.rank, 1e-12);
        EXPECT_NEAR(sum, 0.0, 1e-11);
    }
}

TEST(ChangedModel, EqualsTheOneFittedAnew)
{
    const Integer n = 30, m = 4;
    const Matrix<double> x = random_matrix<double>(n, m);
    const Vector y = response(x);
    for (const bool weighted : {false, true}) {
        Vector wt(n, 1.0);
        for (Integer i = 0; i < n && weighted; ++i) wt[i] = 0.5 + i % 3;
        const double* const weights = weighted ? wt.data() : nullptr;
        const Fit whole(true, x, y, wt);

        // The last observation comes later, and another one goes.
        Vector without = wt;
        without[n - 1] = 0.0;
        Fit model(true, x, y, without);
        const Selection all(m, 1);
        const auto change = [&](Xel_UpdateObserv update, Integer i) {
            g02dcc(update, Xel_MeanInclude, m, all.data(), model.q.data(), model.stride(), m + 1, x.elements.data(), n,
                   m, i + 1, y[i], weighted ? &wt[i] : nullptr, &model.rss, &model.fail);
            return model.fail.code;
        };
        EXPECT_EQ(change(Xel_ObservAdd, n - 1), XE_NOERROR);
        model.estimate(n, m + 1, model.stride());
        expect_same_estimates(model, whole);
        EXPECT_EQ(change(Xel_ObservDel, 4), XE_NOERROR);
        model.estimate(n - 1, m + 1, model.stride());
        without = wt;
        without[4] = 0.0;
        expect_same_estimates(model, Fit(true, x, y, without));

        // A model grows from nothing, variable by variable, and loses one again.
        Fit grown(n, m + 1);
        for (Integer i = 0; i < n; ++i) grown.q[i * grown.stride()] = y[i];
        for (Integer k = 0; k <= m; ++k) {
            Vector variable(n, 1.0);
            for (Integer i = 0; i < n && k > 0; ++i) variable[i] = x(i, k - 1);
            g02dec(n, k, grown.q.data(), grown.stride(), grown.p.data(), weights, variable.data(), &grown.rss, 1e-12,
                   &grown.fail);
            ASSERT_EQ(grown.fail.code, XE_NOERROR) << grown.fail.message;
        }
        grown.estimate(n, m + 1, grown.stride());
        expect_same_estimates(grown, whole);
        for (const Integer removed : {2, 4}) {
            Fit smaller = grown;
            Selection rest(m, 1);
            rest[removed - 1] = 0;
            g02dfc(m + 1, smaller.q.data(), smaller.stride(), removed + 1, &smaller.rss, &smaller.fail);
            EXPECT_EQ(smaller.fail.code, XE_NOERROR);
            smaller.estimate(n, m, smaller.stride());
            expect_same_estimates(smaller, Fit(true, x, y, wt, 1e-12, rest));
        }
    }
}

// In a model short of rank a part of the residuals stands among the first elements of Q' y.
TEST(ChangedModel, MayBeShortOfRank)
{
    const Matrix<double> x = two_way_design(2);
    const Integer n = x.rows, m = x.columns, ip = m + 1;
    const Vector y = response(x);
    const Selection all(m, 1);
    const Fit whole(true, x, y, {});
    Vector without(n, 1.0);
    without[n - 1] = 0.0;
    Fit added(true, x, y, without), built(n, ip);
    const auto change = [&](Fit& fit, Xel_UpdateObserv update, Integer i) {
        g02dcc(update, Xel_MeanInclude, m, all.data(), fit.q.data(), fit.stride(), ip, x.elements.data(), n, m, i + 1,
               y[i], nullptr, &fit.rss, &fit.fail);
        return fit.fail.code;
    };
    EXPECT_EQ(change(added, Xel_ObservAdd, n - 1), XE_NOERROR);
    for (Integer i = 0; i < n; ++i) EXPECT_EQ(change(built, Xel_ObservAdd, i), XE_NOERROR);
    for (Fit* fit : {&added, &built}) {
        fit->estimate(n, ip, fit->stride());
        expect_same_estimates(*fit, whole);
    }
    EXPECT_EQ(change(added, Xel_ObservDel, 0), XE_MAT_NOT_UPD);

    // Without one of the effects that depend on each other the model says the same.
    for (Integer removed = 1; removed <= ip; ++removed) {
        Fit fit = whole;
        g02dfc(ip, fit.q.data(), fit.stride(), removed, &fit.rss, &fit.fail);
        EXPECT_EQ(fit.fail.code, XE_NOERROR);
        EXPECT_NEAR(fit.rss, whole.rss, 1e-11);
    }

    // The only observation with a variable can't go while the variable stays.
    Matrix<double> single(5, 1);
    single(4, 0) = 1.0;
    Fit fit(true, single, {1, 2, 3, 5, 9}, {});
    const Vector q = fit.q;
    g02dcc(Xel_ObservDel, Xel_MeanInclude, 1, all.data(), fit.q.data(), fit.stride(), 2, single.elements.data(), 5, 1,
           5, 9.0, nullptr, &fit.rss, &fit.fail);
    EXPECT_EQ(fit.fail.code, XE_MAT_NOT_UPD);
    EXPECT_EQ(fit.q, q);
}

TEST(ChangedModel, RefusesWhatCantBe)
{
    const Integer n = 8, m = 2;
    const Matrix<double> x = random_matrix<double>(n, m);
    const Selection all(m, 1);
    Fit fit(true, x, response(x), {});
    const Fit before = fit;
    const double far[] = {100.0, -50.0};
    g02dcc(Xel_ObservDel, Xel_MeanInclude, m, all.data(), fit.q.data(), fit.stride(), 3, far, 1, m, 1, 0.0, nullptr,
           &fit.rss, &fit.fail);
    EXPECT_EQ(fit.fail.code, XE_MAT_NOT_UPD);
    EXPECT_EQ(fit.q, before.q);
    g02dcc(Xel_ObservDel, Xel_MeanInclude, m, all.data(), fit.q.data(), fit.stride(), 3, x.elements.data(), n, m, 2,
           1e6, nullptr, &fit.rss, &fit.fail);
    EXPECT_EQ(fit.fail.code, XE_RSS_NOT_UPD);
    EXPECT_EQ(fit.rss, 0.0);
    g02dcc(Xel_ObservAdd, Xel_MeanZero, m, all.data(), fit.q.data(), fit.stride(), 3, far, 1, m, 1, 0.0, nullptr,
           &fit.rss, &fit.fail);
    EXPECT_EQ(fit.fail.code, XE_IP_INCOMP_WITH_SX);

    fit = before;
    Vector sum(n);
    for (Integer i = 0; i < n; ++i) sum[i] = x(i, 0) - 2.0 * x(i, 1) + 1.0;
    g02dec(n, 3, fit.q.data(), fit.stride(), fit.p.data(), nullptr, sum.data(), &fit.rss, 1e-12, &fit.fail);
    EXPECT_EQ(fit.fail.code, XE_NVAR_NOT_IND);
    // A first variable that was refused leaves no trace in the dependent one.
    const Vector wt{1, 2, 3, 4, 0, 6, 7, 8}, nothing(n);
    Fit first(n, 1);
    const Vector y = response(x);
    for (Integer i = 0; i < n; ++i) first.q[i * first.stride()] = y[i];
    for (const Vector& variable : {nothing, sum})
        g02dec(n, 0, first.q.data(), first.stride(), first.p.data(), wt.data(), variable.data(), &first.rss, 1e-12,
               &first.fail);
    Matrix<double> alone(n, 1);
    alone.elements = sum;
    EXPECT_NEAR(first.rss, Fit(false, alone, y, wt).rss, 1e-12);
    fit = before;
    fit.q[2 * fit.stride() + 3] = 0.0;
    const Vector singular = fit.q;
    g02dfc(3, fit.q.data(), fit.stride(), 1, &fit.rss, &fit.fail);
    EXPECT_EQ(fit.fail.code, XE_DIAG_ELEM_ZERO);
    EXPECT_TRUE(fit.fail.says("q[ 2][ 3]")) << fit.fail.message;
    EXPECT_EQ(fit.q, singular);
}

// What rounding leaves of a dependent variable grows with its size; an independent one may vary little beside that.
TEST(ChangedModel, TakesNoDependentVariableOfAnySize)
{
    const Integer n = 500;
    for (const double far : {0.0, 2000.0, 1.7e9}) {
        Matrix<double> x = random_matrix<double>(n, 2);
        Vector sum(n), other(n);
        for (Integer i = 0; i < n; ++i) {
            x(i, 0) += far;
            sum[i] = 2.0 * x(i, 0) + x(i, 1);
            other[i] = far + x(i, 1) * x(i, 1);
        }
        Fit fit(true, x, response(x), {});
        const auto add = [&](const Vector& variable) {
            g02dec(n, 3, fit.q.data(), fit.stride(), fit.p.data(), nullptr, variable.data(), &fit.rss, 1e-12,
                   &fit.fail);
            return fit.fail.code;
        };
        EXPECT_EQ(add(sum), XE_NVAR_NOT_IND) << far;
        EXPECT_EQ(add(other), XE_NOERROR) << far;
    }
}

TEST(ChangedModel, TakesVariablesForSingleObservations)
{
    Fit fit(4, 2);
    for (Integer i = 0; i < 4; ++i) fit.q[i * fit.stride()] = i + 1.0;
    const double left[] = {1 + 9 + 16, 9 + 16};
    const Vector variables[] = {{0, 1, 0, 0}, {1, 0, 0, 0}};
    for (const Integer k : {0, 1}) {
        g02dec(4, k, fit.q.data(), fit.stride(), fit.p.data(), nullptr, variables[k].data(), &fit.rss, 1e-12,
               &fit.fail);
        EXPECT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        EXPECT_NEAR(fit.rss, left[k], 1e-14);
    }
    fit.rss = 0.0;  // to be found
    fit.estimate(4, 2, fit.stride());
    EXPECT_NEAR(fit.rss, left[1], 1e-14);
    EXPECT_NEAR(fit.b[0], 2.0, 1e-15);
    EXPECT_NEAR(fit.b[1], 1.0, 1e-15);
}

// Estimates with effects that sum to 0 are those of a design coded for them.
TEST(RankDeficientModel, IsJudgedWhateverTheUnits)
{
    // Two crossed classifications, and beside them a date written yyyymmdd, an amount and a capacitance in farads.
    Matrix<double> far(240, 8);
    const Matrix<double> classes = two_way_design(40);
    for (Integer i = 0; i < far.rows; ++i) {
        for (Integer j = 0; j < 5; ++j) far(i, j) = classes(i, j);
        far(i, 5) = 20230100.0 + 100.0 * (i % 11) + 1 + i * 7 % 28;
        far(i, 6) = 3e9 + std::floor(1e6 * std::fmod(0.618034 * i, 1.0));
        far(i, 7) = 1e-12 * (400 + i * 37 % 300);
    }
    Matrix<double> near = far;
    for (Integer i = 0; i < far.rows; ++i) {
        near(i, 5) -= 20230100.0;
        near(i, 6) = (near(i, 6) - 3e9) / 1e6;
        near(i, 7) *= 1e12;
    }
    const Vector y = response(near);
    const Fit fit(true, far, y, {}), centred(true, near, y, {});
    ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    EXPECT_EQ(fit.rank, 7);
    EXPECT_EQ(centred.rank, 7);
    EXPECT_NEAR(fit.rss, centred.rss, 1e-7 * centred.rss);
    EXPECT_NEAR(fit.b[6], centred.b[6], 1e-5 * centred.se[6]);
    EXPECT_NEAR(fit.se[6], centred.se[6], 1e-5 * centred.se[6]);
    EXPECT_NEAR(1e6 * fit.b[7], centred.b[7], 1e-5 * centred.se[7]);
    // Nothing of the shortest solution lies in the directions that the data don't determine.
    EXPECT_NEAR(fit.b[0] - fit.b[1] - fit.b[2], 0.0, 1e-6 * std::fabs(fit.b[0]));
    EXPECT_NEAR(fit.b[0] - fit.b[3] - fit.b[4] - fit.b[5], 0.0, 1e-6 * std::fabs(fit.b[0]));

    const Vector capacitance = {0, 0, 0, 0, 0, 0, 0, 0, 1};
    Boolean estimable = FALSE;
    double value, error, t;
    ErrorRecord fail;
    g02dnc(9, fit.rank, fit.b.data(), fit.cov.data(), fit.p.data(), capacitance.data(), &estimable, &value, &error, &t,
           0.0, &fail);
    EXPECT_TRUE(estimable);
    EXPECT_NEAR(1e-12 * value, centred.b[8], 1e-5 * centred.se[8]);

    // What is left of the decomposition: the squares of the rows add up to the covariances.
    const double variance = fit.rss / fit.df;
    for (Integer j = 0; j < 9; ++j) {
        double sum = 0.0;
        for (Integer k = 0; k < 7; ++k) sum += fit.p[18 + 9 * k + j] * fit.p[18 + 9 * k + j];
        EXPECT_NEAR(sum * variance / fit.cov[j * (j + 3) / 2], 1.0, 1e-12) << j;
    }
}

TEST(RankDeficientModel, TellsWhatTimesDetermine)
{
    // Four groups; start, duration and end in milliseconds since 1970, and the start since the first day. Beside them
    // the same without what others tell, and with friendly numbers.
    constexpr Integer n = 80, groups = 4, start = 5;
    const Matrix<double> random = random_matrix<double>(n, 3);
    Matrix<double> far(n, 8), near(n, 5);
    for (Integer i = 0; i < n; ++i) {
        const double first = std::floor(3.6e6 * std::fabs(random(i, 0))),
                     took = std::floor(1e5 * std::fabs(random(i, 1)));
        const Vector times = {1.72e12 + first, took, 1.72e12 + first + took, first};
        far(i, i % groups) = 1.0;
        for (Integer j = 0; j < 4; ++j) far(i, groups + j) = times[j];
        if (i % groups > 0) near(i, i % groups - 1) = 1.0;
        near(i, 3) = first / 1e6;
        near(i, 4) = took / 1e5;
    }
    Vector y = response(near);
    for (Integer i = 0; i < n; ++i) y[i] += random(i, 2);
    const Fit fit(true, far, y, {}), plain(true, near, y, {});
    ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    ASSERT_EQ(fit.rank, 6);
    const double deviation = std::sqrt(plain.rss / plain.df);
    const auto expect_fit = [&](const Vector& b, double bound) {
        for (Integer i = 0; i < n; ++i) {
            double left = y[i] - fit.res[i] - b[0];
            for (Integer j = 0; j < far.columns; ++j) left -= b[j + 1] * far(i, j);
            EXPECT_NEAR(left, 0.0, bound * deviation) << i;
        }
    };
    expect_fit(fit.b, 1e-2);  // the terms have seven digits less than the sum

    const auto ask = [&](const Vector& f, double& value, double& error) {
        Boolean estimable;
        double t;
        ErrorRecord fail;
        g02dnc(9, fit.rank, fit.b.data(), fit.cov.data(), fit.p.data(), f.data(), &estimable, &value, &error, &t, 0.0,
               &fail);
        return estimable != 0;
    };
    double value, error;
    for (Integer j = 0; j < 9; ++j) {
        Vector alone(9);
        alone[j] = 1.0;
        EXPECT_FALSE(ask(alone, value, error)) << j;
    }
    ASSERT_TRUE(ask({0, -1, 1, 0, 0, 0, 0, 0, 0}, value, error));
    EXPECT_NEAR(value, plain.b[1], 1e-5 * plain.se[1]);
    EXPECT_NEAR(error, plain.se[1], 1e-5 * plain.se[1]);

    // Without the first group, the end and the time since 1970.
    const Integer left_out[] = {1, start, start + 2};
    Vector c(27), b = fit.b, se = fit.se, cov = fit.cov;
    for (Integer k = 0; k < 3; ++k) c[3 * left_out[k] + k] = 1.0;
    ErrorRecord fail;
    g02dkc(9, 3, fit.p.data(), c.data(), 3, b.data(), fit.rss, fit.df, se.data(), cov.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(b[2], plain.b[1], 1e-5 * plain.se[1]);
    EXPECT_NEAR(1e6 * b[8], plain.b[4], 1e-5 * plain.se[4]);
    EXPECT_NEAR(1e6 * se[8], plain.se[4], 1e-5 * plain.se[4]);
}

// Beside times since 1970 a duration of up to a second is next to nothing, but it is what tells the end from the start.
TEST(RankDeficientModel, TellsWhatShortTimesDetermine)
{
    constexpr Integer n = 80;
    const Matrix<double> random = random_matrix<double>(n, 3);
    Matrix<double> far(n, 3), near(n, 2);  // start, duration and end in milliseconds, of things in a year
    Vector y(n);
    for (Integer i = 0; i < n; ++i) {
        far(i, 0) = 1.72e12 + std::floor(3e10 * std::fabs(random(i, 0)));
        far(i, 1) = std::floor(1e3 * std::fabs(random(i, 1)));
        far(i, 2) = far(i, 0) + far(i, 1);
        near(i, 0) = (far(i, 0) - 1.72e12) / 3e10;
        near(i, 1) = far(i, 1);
        y[i] = 1.7e9 + std::floor(100.0 * random(i, 2)) + far(i, 1);
    }
    const Fit fit(true, far, y, {}), plain(true, near, y, {});
    ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    ASSERT_EQ(fit.rank, 3);
    const Vector later = {0, 0, 1, 1};
    Boolean estimable;
    double value, error, t;
    ErrorRecord fail;
    g02dnc(4, fit.rank, fit.b.data(), fit.cov.data(), fit.p.data(), later.data(), &estimable, &value, &error, &t, 0.0,
           &fail);
    ASSERT_TRUE(estimable);
    EXPECT_NEAR(value, plain.b[2], 1e-4 * plain.se[2]);
    EXPECT_NEAR(error, plain.se[2], 1e-4 * plain.se[2]);
}

// Any design tells the means of its own cells and how they differ, and none of the parameters by itself.
TEST(RankDeficientModel, TellsTheMeansOfItsCells)
{
    const struct {
        Integer rows, columns, repeats;
    } layouts[] = {{3, 5, 2}, {4, 5, 2}, {4, 5, 3}, {4, 5, 4}, {9, 8, 2}};
    for (const auto& layout : layouts) {
        const Integer rows = layout.rows, columns = layout.columns, repeats = layout.repeats;
        const Integer cells = rows * columns, ip = 1 + rows + columns + cells;
        Matrix<double> x(cells * repeats, ip - 1);
        for (Integer i = 0; i < x.rows; ++i) {
            const Integer cell = i % cells;
            x(i, cell / columns) = x(i, rows + cell % columns) = x(i, rows + columns + cell) = 1.0;
        }
        const Vector y = response(x);
        const Fit fit(true, x, y, {});
        ASSERT_EQ(fit.rank, cells);
        double value;
        const auto is_estimable = [&](const Vector& f) {
            Boolean estimable;
            double error, t;
            ErrorRecord fail;
            g02dnc(ip, fit.rank, fit.b.data(), fit.cov.data(), fit.p.data(), f.data(), &estimable, &value, &error, &t,
                   0.0, &fail);
            return estimable != 0;
        };
        std::vector<Vector> means;
        for (Integer cell = 0; cell < cells; ++cell) {
            Vector f = {1.0};
            for (Integer j = 0; j < x.columns; ++j) f.push_back(x(cell, j));
            for (Vector difference : means) {
                for (Integer j = 0; j < ip; ++j) difference[j] -= f[j];
                EXPECT_TRUE(is_estimable(difference)) << cell;
            }
            means.push_back(f);
            double mean = 0.0;
            for (Integer i = cell; i < x.rows; i += cells) mean += y[i] / repeats;
            EXPECT_TRUE(is_estimable(f)) << cell;
            EXPECT_NEAR(value, mean, 1e-12) << cell;
        }
        for (Integer j = 0; j < ip; ++j) {
            Vector alone(ip);
            alone[j] = 1.0;
            EXPECT_FALSE(is_estimable(alone)) << j;
        }
    }
}

// Variables that follow from each other, far from 0 or in small units, beside two crossed factors: the estimates
// reproduce the fit, and the data still tell how the levels of each factor differ.
TEST(RankDeficientModel, StandsWhatIsToldTwice)
{
    const struct {
        const char* what;
        Vector (*variables)(double place);  // from 0 to 1
    } cases[] = {
        {"the air's pressure in Pa and hPa",
         [](double p) {
             return Vector{101300 + 5 * p, 1013 + 0.05 * p};
         }},
        {"thousandths of a degree in two scales",
         [](double p) {
             return Vector{20000 + 30000 * p, 68000 + 54000 * p};
         }},
        {"start, duration and end in seconds since 1970",
         [](double p) {
             const double start = 1.72e9 + std::floor(600 * p), took = 60 + 0.2 * std::sin(300 * p);
             return Vector{start, took, start + took};
         }},
    };
    for (const auto& c : cases)
        for (Integer times = 2; times <= 8; ++times) {
            SCOPED_TRACE(testing::Message() << c.what << ", " << times << " times");
            const Matrix<double> classes = two_way_design(times);
            const Integer n = classes.rows, variables = static_cast<Integer>(c.variables(0).size()), ip = 6 + variables;
            Matrix<double> x(n, 5 + variables);
            Vector y(n);
            for (Integer i = 0; i < n; ++i) {
                const double place = i * 37 % 101 / 101.0;
                for (Integer j = 0; j < 5; ++j) x(i, j) = classes(i, j);
                for (Integer j = 0; j < variables; ++j) x(i, 5 + j) = c.variables(place)[j];
                y[i] = i % 2 + place + std::sin(300 * place) + std::cos(5.0 * i);
            }
            const Fit fit(true, x, y, {});
            ASSERT_EQ(fit.rank, 3 + variables);
            for (Integer i = 0; i < n; ++i) {
                double left = y[i] - fit.res[i] - fit.b[0];
                for (Integer j = 0; j < x.columns; ++j) left -= fit.b[j + 1] * x(i, j);
                EXPECT_NEAR(left, 0.0, 1e-4) << i;
            }
            for (const Integer first : {1, 3}) {
                Vector f(ip);
                f[first] = -1.0;
                f[first + 1] = 1.0;
                Boolean estimable;
                double value, error, t;
                ErrorRecord fail;
                g02dnc(ip, fit.rank, fit.b.data(), fit.cov.data(), fit.p.data(), f.data(), &estimable, &value, &error,
                       &t, 0.0, &fail);
                EXPECT_TRUE(estimable) << first;
            }
        }
}

// Two factors of two levels, each dummy variable in a unit of its own.
TEST(RankDeficientModel, AnswersInAnyMixtureOfUnits)
{
    Matrix<double> plain(8, 4);
    for (Integer i = 0; i < 8; ++i) plain(i, i % 2) = plain(i, 2 + i / 2 % 2) = 1.0;
    const Vector y = response(plain);
    Vector effects(2);  // of the second levels
    for (Integer i = 0; i < 8; ++i)
        for (Integer k = 0; k < 2; ++k) effects[k] += (plain(i, 2 * k + 1) - plain(i, 2 * k)) * y[i] / 4;

    const double units[][5] = {
        {1, 1, 1, 1, 1}, {1, 1e8, 1e-8, 1, 1}, {1, 1e8, 1e8, 1e-8, 1e-8}, {1, 1e-8, 1e8, 1e4, 1e-4}};
    for (const auto& unit : units) {
        Matrix<double> x = plain;
        for (Integer i = 0; i < 8; ++i)
            for (Integer j = 0; j < 4; ++j) x(i, j) *= unit[j + 1];
        Fit fit(true, x, y, {});
        ASSERT_EQ(fit.rank, 3);
        ErrorRecord fail;
        const auto is_estimable = [&](Vector f) {
            for (Integer j = 0; j < 5; ++j) f[j] *= unit[j];
            Boolean estimable;
            double value, error, t;
            g02dnc(5, fit.rank, fit.b.data(), fit.cov.data(), fit.p.data(), f.data(), &estimable, &value, &error, &t,
                   0.0, &fail);
            return estimable != 0;
        };
        for (Integer j = 0; j < 5; ++j) {
            Vector alone(5);
            alone[j] = 1.0;
            EXPECT_FALSE(is_estimable(alone)) << j;
        }
        EXPECT_TRUE(is_estimable({0, 1, -1, 0, 0}));
        EXPECT_TRUE(is_estimable({0, 0, 0, 1, -1}));

        const double first_levels[] = {0, 0, 1, 0, 0, 0, 0, 1, 0, 0};
        g02dkc(5, 2, fit.p.data(), first_levels, 2, fit.b.data(), fit.rss, fit.df, fit.se.data(), fit.cov.data(),
               &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        const double right[] = {0.0, effects[0], 0.0, effects[1]};
        for (Integer j = 0; j < 4; ++j) EXPECT_NEAR(fit.b[j + 1] * unit[j + 1], right[j], 1e-6) << j;
    }
}

TEST(RankDeficientModel, HasEstimatesUnderConstraints)
{
    const Matrix<double> x = two_way_design(4);
    const Vector y = response(x);
    Fit fit(true, x, y, {});
    ASSERT_EQ(fit.fail.code, XE_NOERROR);
    ASSERT_TRUE(fit.svd && fit.rank == 4);
    Matrix<double> coded(x.rows, 3);
    for (Integer i = 0; i < x.rows; ++i) {
        coded(i, 0) = x(i, 0) - x(i, 1);
        coded(i, 1) = x(i, 2) - x(i, 4);
        coded(i, 2) = x(i, 3) - x(i, 4);
    }
    const Fit reference(true, coded, y, {});
    EXPECT_NEAR(fit.rss, reference.rss, 1e-11);
    expect_near(fit.res, reference.res, x.rows, 1e-12);
    expect_near(fit.h, reference.h, x.rows, 1e-12);

    ErrorRecord fail;
    const auto function = [&](const Vector& f) {
        struct {
            Boolean estimable;
            double value, error, t;
        } result;
        g02dnc(6, fit.rank, fit.b.data(), fit.cov.data(), fit.p.data(), f.data(), &result.estimable, &result.value,
               &result.error, &result.t, 0.0, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        return result;
    };
    const auto difference = function({0, 1, -1, 0, 0, 0});
    EXPECT_TRUE(difference.estimable);
    EXPECT_NEAR(difference.value, 2.0 * reference.b[1], 1e-12);
    EXPECT_NEAR(difference.error, 2.0 * reference.se[1], 1e-12);
    EXPECT_NEAR(difference.t, reference.b[1] / reference.se[1], 1e-10);
    EXPECT_FALSE(function({1, 0, 0, 0, 0, 0}).estimable);

    const double sums[] = {0, 0, 1, 0, 1, 0, 0, 1, 0, 1, 0, 1}, rows_twice[] = {0, 0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 0};
    const Vector shortest = fit.b;
    g02dkc(6, 2, fit.p.data(), rows_twice, 2, fit.b.data(), fit.rss, fit.df, fit.se.data(), fit.cov.data(), &fail);
    EXPECT_EQ(fail.code, XE_MAT_NOT_FULL_RANK);
    EXPECT_EQ(fit.b, shortest);
    g02dkc(6, 2, fit.p.data(), sums, 2, fit.b.data(), fit.rss, fit.df, fit.se.data(), fit.cov.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    const Vector& r = reference.b;
    expect_near(fit.b, {r[0], r[1], -r[1], r[2], r[3], -r[2] - r[3]}, 6, 1e-12);
    const Integer same[][2] = {{0, 0}, {1, 1}, {2, 1}, {3, 2}, {4, 3}};
    for (const auto& [of_fit, of_reference] : same) EXPECT_NEAR(fit.se[of_fit], reference.se[of_reference], 1e-12);
    EXPECT_NEAR(fit.cov[4], -reference.cov[2], 1e-12);  // of two effects that are each other's opposite
}

TEST(LinearRegression, IsTheSameByColumnsAndForOtherResponses)
{
    for (const bool full_rank : {true, false}) {
        const Matrix<double> x = full_rank ? random_matrix<double>(40, 5) : two_way_design(5);
        const Integer n = x.rows, m = x.columns, ip = m + 1;
        const Vector y = response(x), other = response(x, 8);
        Vector wt(n);
        for (Integer i = 0; i < n; ++i) wt[i] = i % 3;
        Fit fit(true, x, y, wt), twin(n, ip);
        const Selection all(m, 1);
        const Vector columns = by_columns(x);
        Integer df = 0, ifail = 1;
        g02daf_f("M", "W", n, columns.data(), n, m, all.data(), ip, y.data(), wt.data(), &twin.rss, &df, twin.b.data(),
                 twin.se.data(), twin.cov.data(), twin.res.data(), twin.h.data(), twin.q.data(), n, &twin.svd,
                 &twin.rank, twin.p.data(), 1e-12, twin.work.data(), &ifail, 1, 1);
        ASSERT_EQ(ifail, 0);
        EXPECT_EQ(twin.rank, fit.rank);
        twin.df = df;
        twin.fail.code = XE_NOERROR;
        expect_same_estimates(twin, fit);

        Fit again(true, x, other, wt);
        g02dgc(n, wt.data(), &fit.rss, ip, fit.rank, fit.cov.data(), fit.q.data(), fit.stride(), fit.svd, fit.p.data(),
               other.data(), fit.b.data(), fit.se.data(), fit.res.data(), fit.work.data(), &fit.fail);
        expect_same_estimates(fit, again);
        expect_near(fit.res, again.res, n, 1e-12);
        g02dgf_f("w", n, wt.data(), &twin.rss, ip, twin.rank, twin.cov.data(), twin.q.data(), n, twin.svd,
                 twin.p.data(), other.data(), twin.b.data(), twin.se.data(), twin.res.data(), twin.work.data(), &ifail,
                 1);
        EXPECT_EQ(ifail, 0);
        expect_same_estimates(twin, again);
    }
}

TEST(LinearRegression, TellsWhatIsWrong)
{
    const Matrix<double> x = random_matrix<double>(4, 3);
    const Vector y = response(x);
    const Fit saturated(true, x, y, {});
    EXPECT_EQ(saturated.fail.code, XE_ZERO_DOF_RESID);
    EXPECT_EQ(saturated.rss, 0.0);
    EXPECT_EQ(Fit(true, x, y, {1, 0, 1, 0}).fail.code, XE_ZERO_DOF_RESID);  // fewer observations than parameters
    EXPECT_EQ(Fit(true, x, y, {1, 1, -1, 1}).fail.code, XE_REAL_ARG_LT);

    // With a tolerance of 0 an exactly singular model still ends in singular values.
    Matrix<double> twice(6, 2);
    for (Integer i = 0; i < 6; ++i) twice(i, 0) = twice(i, 1) = i < 2 ? 1.0 : 0.0;
    const Fit singular(false, twice, {2, 2, 0, 0, 1, -1}, {}, 0.0);
    EXPECT_EQ(singular.fail.code, XE_NOERROR);
    EXPECT_EQ(singular.rank, 1);
    EXPECT_NEAR(singular.b[0], 1.0, 1e-15);
    EXPECT_NEAR(singular.b[1], 1.0, 1e-15);

    Matrix<double> broken = x;
    broken(1, 1) = INFINITY;
    const Fit none(true, broken, y, {});
    EXPECT_EQ(none.fail.code, XE_SVD_NOT_CONV);
    EXPECT_EQ(none.b, Vector(5));
}

// Leaving an observation out gives its externally studentised residual and Cook's distance.
TEST(InfluenceStatistics, AreThoseOfLeavingAnObservationOut)
{
    const Matrix<double> x = random_matrix<double>(20, 2);
    const Vector y = response(x);
    const Fit fit(true, x, y, {});
    const double rms = fit.rss / fit.df;
    Vector statistics(20 * 4);
    ErrorRecord fail;
    g02fac(20, 3, 20, fit.res.data(), fit.h.data(), rms, statistics.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    for (Integer i = 0; i < 20; ++i) {
        Vector wt(20, 1.0);
        wt[i] = 0.0;
        const Fit without(true, x, y, wt);
        const double external = fit.res[i] / std::sqrt((1.0 - fit.h[i]) * without.rss / without.df);
        double distance = 0.0;
        for (Integer r = 0; r < 20; ++r) {
            double change = fit.b[0] - without.b[0];
            for (Integer j = 0; j < 2; ++j) change += (fit.b[j + 1] - without.b[j + 1]) * x(r, j);
            distance += change * change / (3.0 * rms);
            if (r == i) {
                const double deviation = std::sqrt(fit.h[i] * without.rss / without.df);  // of the fitted value
                EXPECT_NEAR(statistics[4 * i + 3], change / deviation * std::sqrt(17.0 / 3.0), 1e-11);
            }
        }
        EXPECT_NEAR(statistics[4 * i + 1], external, 1e-11);
        EXPECT_NEAR(statistics[4 * i + 2], distance, 1e-11);
    }
    // A variable for one observation alone: nothing can be said about that one, but about the others.
    Matrix<double> dummy(20, 2);
    for (Integer i = 0; i < 20; ++i) {
        dummy(i, 0) = x(i, 0);
        dummy(i, 1) = i == 3 ? 1.0 : 0.0;
    }
    Fit follows(true, dummy, y, {});
    follows.res[3] = 1e-16;
    for (const double leverage : {1.0 - 0x1p-52, 1.0, 1.0 + 0x1p-52}) {
        follows.h[3] = leverage;
        g02fac(20, 3, 20, follows.res.data(), follows.h.data(), follows.rss / follows.df, statistics.data(), &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_EQ(statistics[4 * 3 + 2], 0.0);
        EXPECT_NE(statistics[4 * 19 + 2], 0.0);
    }
    // A blank has no say in a line through the origin, and counts like the others otherwise.
    Matrix<double> amounts(6, 1);
    amounts.elements = {0, 1, 2, 3, 4, 5};
    const Fit line(false, amounts, {0.5, 2.1, 3.8, 6.3, 7.9, 10.4}, {});
    EXPECT_EQ(line.h[0], 0.0);
    g02fac(6, 1, 6, line.res.data(), line.h.data(), line.rss / line.df, statistics.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(statistics[0], 1.627361387260298, 1e-12);
    EXPECT_NEAR(statistics[1], 2.122381799890043, 1e-12);
    EXPECT_EQ(statistics[2], 0.0);
    EXPECT_NEAR(statistics[4 * 5 + 2], 0.647363465160077, 1e-12);

    const double large[] = {0.0, 5.0}, h[] = {1.0, 0.5};
    g02fac(20, 3, 2, large, h, 1.0, statistics.data(), &fail);
    EXPECT_EQ(fail.code, XE_RESID_LARG);
    EXPECT_TRUE(fail.says("res[ 1]")) << fail.message;
    g02fac(20, 3, 1, large + 1, h, 1.0, statistics.data(), &fail);
    EXPECT_EQ(fail.code, XE_REAL_ARG_GE);
}
