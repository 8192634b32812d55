// Regressions with errors of changing variance.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <vector>

#include "support/error_record.hpp"
#include "xel/g05.h"
#include "xel/internal/g13.h"

using xel::test::ErrorRecord;

namespace {

using Vector = std::vector<double>;

// The parameters in theta lie in one row: alpha_0, the p + q terms of the variance, gamma if isym
// is 1, the mean if mn is 1, then nreg coefficients. The tests index it by position, so its length
// must equal variance_parameters() + mn + nreg.
struct Model {
    int kind;
    Integer p, q, nreg, mn, isym;
    Vector theta;

    Integer count() const { return static_cast<Integer>(theta.size()); }
    Integer variance_parameters() const { return 1 + p + q + isym; }
};

// x holds nreg values for one time after another, so value k at time t is x[t * nreg + k]. The
// count comes from y alone: a test may shorten y and leave the later rows of x unused.
struct Data {
    Vector y, x;
    Integer nreg;
    Integer count() const { return static_cast<Integer>(y.size()); }
};

// Simulates errors by the generator that matches model.kind, then adds the mean and the regression
// to them. The regressors are fixed functions of t and k, so only the errors depend on the random
// stream, and successive calls give different series.
Data draw(const Model& model, Integer count)
{
    const auto series = model.kind == 0 ? g05hkc : model.kind == 1 ? g05hlc : g05hmc;
    Data data{Vector(count), Vector(count * model.nreg), model.nreg};
    Vector variances(count), state(2 * (model.p + model.q + 1));
    ErrorRecord fail;
    series(count, model.p, model.q, model.theta.data(), model.isym ? model.theta[1 + model.p + model.q] : 0.0,
           variances.data(), data.y.data(), Xel_Garch_Fcall_True, state.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // Skips the variance parameters. For the second entry of models this is 1 + 1 + 1 + 1 = 4, so
    // means[0] is -2.0, the mean, and means[1] is -1.5, the coefficient.
    const double* means = model.theta.data() + model.variance_parameters();
    for (Integer t = 0; t < count; ++t) {
        if (model.mn) data.y[t] += means[0];
        for (Integer k = 0; k < model.nreg; ++k) {
            data.x[t * model.nreg + k] = std::sin((k + 1) * 0.3 * t) + 0.5 * k;
            data.y[t] += means[model.mn + k] * data.x[t * model.nreg + k];
        }
    }
    return data;
}

// Runs the estimation in its constructor and keeps what it returned. Failures are left in fail for
// the test to judge, since some tests expect them.
struct Fit {
    Vector theta, errors, score, covariance, residuals, variances;
    double h0 = 1.0, likelihood = 0.0;
    ErrorRecord fail;

    // With max_iter 0 nothing is searched: likelihood, score and covariance are those at start
    // itself, with given_h0 as the first variance. With a positive max_iter the routine finds its
    // own initial values, and theta and h0 are overwritten.
    Fit(const Model& model, const Data& data, const Vector& start, Integer max_iter, double given_h0 = 1.0,
        Xel_GarchStationarity stationary = Xel_Garch_Stationary_True)
        : theta(start),
          errors(start.size()),
          score(start.size()),
          covariance(start.size() * start.size()),
          residuals(data.count()),
          variances(data.count()),
          h0(given_h0)
    {
        const Integer n = model.count();
        const auto start_option = max_iter > 0 ? Xel_Garch_Est_Initial_True : Xel_Garch_Est_Initial_False;
        if (model.kind == 0)
            g13fac(data.y.data(), data.x.data(), model.nreg, data.count(), model.p, model.q, model.nreg, model.mn,
                   model.isym, theta.data(), errors.data(), score.data(), covariance.data(), n, &h0, residuals.data(),
                   variances.data(), &likelihood, stationary, start_option, max_iter, 1e-8, &fail);
        else
            (model.kind == 1 ? g13fcc : g13fec)(
                data.y.data(), data.x.data(), model.nreg, data.count(), model.p, model.q, model.nreg, model.mn,
                theta.data(), errors.data(), score.data(), covariance.data(), n, &h0, residuals.data(),
                variances.data(), &likelihood, stationary, start_option, max_iter, 1e-8, &fail);
    }
};

// Two models of each kind, with and without gamma, mean and regressors. Other tests pick entries
// by index, so a change of order changes what they cover.
const Model models[] = {
    {0, 1, 1, 0, 0, 0, {0.1, 0.15, 0.7}},
    {0, 1, 1, 1, 1, 1, {0.1, 0.15, 0.7, -0.3, -2.0, -1.5}},
    {0, 0, 2, 0, 1, 0, {0.5, 0.3, 0.2, -1.0}},
    {1, 1, 1, 2, 0, 1, {0.1, 0.1, 0.7, -0.4, 1.0, -3.0}},
    {2, 1, 1, 0, 1, 1, {0.1, 0.05, 0.7, 0.2, -0.5}},
    {2, 3, 2, 1, 1, 1, {0.1, 0.05, 0.1, 0.2, 0.1, 0.2, 0.1, -0.5, 2.0}},
};

// The score is the slope of the likelihood, which is that of its definition.
TEST(VarianceFit, HasTheRightLikelihoodAndScore)
{
    // Each test sets the generator with a number of its own, so its series do not depend on which
    // tests ran before.
    g05cbc(11);
    for (const Model& model : models) {
        const Data data = draw(model, 40);
        // The first variance is held at 0.8 here and in the shifted fits below, so that the
        // differences come from the parameters alone.
        const Fit at(model, data, model.theta, 0, 0.8);
        ASSERT_EQ(at.fail.code, XE_NOERROR) << at.fail.message;
        double likelihood = 0;
        // The constant term with log(2 pi) is left out. A residual of 2 with variance 4 adds -0.5
        // * (1.386 + 1) = -1.193.
        for (int t = 0; t < 40; ++t)
            likelihood -= 0.5 * (std::log(at.variances[t]) + at.residuals[t] * at.residuals[t] / at.variances[t]);
        EXPECT_NEAR(at.likelihood, likelihood, 1e-11);
        for (Integer k = 0; k < model.count(); ++k) {
            const double step = 1e-5;
            Vector more = model.theta, less = model.theta;
            more[k] += step;
            less[k] -= step;
            // A central difference, taken as less minus more: the score has the sign of the
            // derivative of minus the likelihood, as a minimiser wants it.
            const double slope =
                (Fit(model, data, less, 0, 0.8).likelihood - Fit(model, data, more, 0, 0.8).likelihood) / (2 * step);
            EXPECT_NEAR(at.score[k], slope, 2e-6 * (1 + std::fabs(slope))) << model.kind << ", parameter " << k;
        }
    }
}

// The workers read and write blocks of data in a fixed order, and find there what the public functions return.
TEST(VarianceFit, WorksOnBlocksOfData)
{
    g05cbc(15);
    for (const Model& model : models) {
        const Integer count = 40, n = model.count(), unused = model.kind == 0 ? 1 : 2;
        const Data data = draw(model, count);
        const Fit fit(model, data, model.theta, 0, 0.8);
        // Here q stands before p, unlike in the calls of the public functions.
        Integer integers[10] = {count, model.q, model.p, 1, 1, model.nreg, model.mn, model.isym, 0, 0};
        Vector block = data.y;
        block.push_back(0.8);
        block.resize(count + 1 + unused);
        // The regressors go in column by column, while Data holds them row by row.
        for (Integer k = 0; k < model.nreg; ++k)
            for (Integer t = 0; t < count; ++t) block.push_back(data.x[t * model.nreg + k]);
        // One more place is left free before the results. For the first model: 40 values of y, the
        // 0.8 and one unused place make 42, so the results begin at 43.
        const std::size_t results = block.size() + 1;
        block.resize(results + 2 * count + 3 * n * n + 2 * n);
        double value = 0;
        Vector gradient(n);
        Xel_Comm comm{};
        comm.int_data = integers;
        // The address is taken after the last resize, since growing the vector could move its
        // data.
        comm.real_data = block.data();
        (model.kind == 0   ? g13fay
         : model.kind == 1 ? g13fcy
                           : g13fey)(n, model.theta.data(), &value, gradient.data(), &comm);
        EXPECT_EQ(integers[9], 0);
        // The worker returns minus the likelihood, and the gradient of that, so the gradient
        // equals the score without a change of sign.
        EXPECT_NEAR(value, -fit.likelihood, 1e-12 * std::fabs(value));
        for (Integer k = 0; k < n; ++k) EXPECT_NEAR(gradient[k], fit.score[k], 1e-11 * count) << k;
        const double* found = &block[results];
        // The order of this list is the order in the block, because found runs on from one part to
        // the next. The space after the covariance is not compared.
        for (const Vector* part : {&fit.residuals, &fit.variances, &fit.errors, &fit.covariance})
            for (const double expected : *part) {
                EXPECT_NEAR(*found, expected, 1e-11 * (1 + std::fabs(expected)));
                ++found;
            }
    }
}

// From a long series the parameters come back, within five of their standard errors, and the likelihood is at its top.
TEST(VarianceFit, RecoversTheParameters)
{
    g05cbc(12);
    for (const Model& model : models) {
        if (model.p > 1) continue;  // they take the place of each other
        const Data data = draw(model, 20000);
        Vector start(model.count(), 0.05);
        start[0] = 0.5;
        const Fit fit(model, data, start, 200);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        // The true parameters are judged with the h0 that the fit found, so both likelihoods start
        // from the same variance.
        EXPECT_GE(fit.likelihood, Fit(model, data, model.theta, 0, fit.h0).likelihood);
        for (Integer k = 0; k < model.count(); ++k) {
            EXPECT_NEAR(fit.theta[k], model.theta[k], 5 * fit.errors[k]) << model.kind << ", parameter " << k;
            EXPECT_LT(fit.errors[k], 0.1);
            // The score times the standard error measures the distance from the top in units free
            // of scale. At 1e-2 a step to the top would gain only about 0.5 * 1e-4 in likelihood.
            EXPECT_LT(std::fabs(fit.score[k] * fit.errors[k]), 1e-2) << model.kind << ", parameter " << k;
            EXPECT_NEAR(fit.covariance[k * model.count() + k], fit.errors[k] * fit.errors[k], 1e-15);
        }
        // The scale grows by exp(0.01 * t), to about 22000 times at the end, which no stationary
        // model follows well. Lifting the constraint must therefore raise the likelihood clearly.
        Data growing = data;
        growing.y.resize(1000);
        for (Integer t = 0; t < 1000; ++t) growing.y[t] *= std::exp(0.01 * t);
        const Fit limited(model, growing, start, 200),
            unlimited(model, growing, start, 200, 1.0, Xel_Garch_Stationary_False);
        EXPECT_GT(unlimited.likelihood, limited.likelihood + 1.0) << model.kind;
    }
}

// Wherever the search begins: far above the variance the likelihood is flat.
TEST(VarianceFit, BeginsWhereTheLikelihoodHasASlope)
{
    g05cbc(16);
    // One model of each kind.
    for (const int k : {0, 3, 4}) {
        const Model& model = models[k];
        const Data data = draw(model, 1000);
        Vector start(model.count(), 0.05);
        start[0] = 0.5;
        const Fit usual(model, data, start, 200);
        // With variances near 1e7 the slope in alpha_0 is only about 0.5 * 1000 / 1e7 = 5e-5,
        // which a search could take for a maximum.
        start[0] = 1e7;
        const Fit high(model, data, start, 200);
        ASSERT_EQ(high.fail.code, XE_NOERROR) << high.fail.message;
        EXPECT_NEAR(high.likelihood, usual.likelihood, 1e-3) << model.kind;
    }
}

// Where rises have no effect gamma lies on an edge, and its derivatives are those of alpha over again.
TEST(VarianceFit, TakesAGammaOnItsEdgeAsGiven)
{
    g05cbc(17);
    const Model model = {1, 1, 1, 0, 1, 1, {0.1, 0.05, 0.7, -1.0, 0.2}};
    int on_edge = 0;
    for (int draws = 0; draws < 20; ++draws) {
        const Fit fit(model, draw(model, 600), {0.1, 0.1, 0.5, 0.0, 0.0}, 200);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        // Not every sample puts the estimate of gamma at -1; those that do not are passed over,
        // and the count at the end makes sure that enough were tested.
        if (std::fabs(fit.theta[3] + 1.0) > 1e-4) continue;
        ++on_edge;
        // A gamma held on its edge gets a standard error of exactly 0, while that of alpha keeps
        // an ordinary size. With both in the matrix, their proportional derivatives would make it
        // singular.
        EXPECT_EQ(fit.errors[3], 0.0);
        EXPECT_GT(fit.errors[1], 0.001);
        EXPECT_LT(fit.errors[1], 0.1);
    }
    EXPECT_GT(on_edge, 5);
}

// Other units and levels of the data, such as a pressure in pascals or seconds since 1970, change the estimates alike.
TEST(VarianceFit, FollowsTheUnits)
{
    g05cbc(13);
    const Model& model = models[1];
    const Data data = draw(model, 2000);
    const Vector start = {0.5, 0.05, 0.05, 0.1, 0.0, 0.0};
    const Fit fit(model, data, start, 200);
    ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    const struct {
        double unit, level, x_unit, x_level;
    } cases[] = {{1e-6, 0, 1, 0}, {1e6, 1e9, 1, 0}, {1, 0, 10, 101325}, {1, 0, 86400, 1.7e9}, {100, 273.15, 1e-9, 0}};
    for (const auto& c : cases) {
        // How each parameter scales: alpha_0 as a variance, gamma and the mean as y, the
        // coefficient as y over x. For unit 100 and x_unit 1e-9 the last factor is 1e11.
        const double unit = c.unit, factors[] = {unit * unit, 1, 1, unit, unit, unit / c.x_unit};
        Data other = data;
        for (double& y : other.y) y = c.level + y * unit;
        for (double& x : other.x) x = c.x_level + x * c.x_unit;
        Vector other_start = start;
        for (int k = 0; k < 6; ++k) other_start[k] *= factors[k];
        const Fit scaled(model, other, other_start, 200);
        ASSERT_EQ(scaled.fail.code, XE_NOERROR) << scaled.fail.message;
        // Each variance grows by unit squared, so each of the 2000 terms loses log(unit). For unit
        // 100 the likelihood falls by 2000 * 4.605, about 9210.
        EXPECT_NEAR(scaled.likelihood + 2000 * std::log(unit), fit.likelihood, 1e-5);
        EXPECT_NEAR(scaled.h0 / unit / unit, fit.h0, 1e-6 * fit.h0);
        for (int k = 0; k < 6; ++k) {
            // The mean belongs to x = 0, which moves with x_level, so neither it nor its error
            // merely scales.
            if (k == 4) continue;  // the mean
            EXPECT_NEAR(scaled.theta[k] / factors[k], fit.theta[k], 1e-3 * fit.errors[k]) << k;
            EXPECT_NEAR(scaled.errors[k] / factors[k], fit.errors[k], 1e-3 * fit.errors[k]) << k;
        }
        // Undoes both shifts. With x_unit 10 and x_level 101325, a coefficient of -1.5 becomes
        // -0.15 and a mean of -2 becomes -2 + 15198.75 = 15196.75; adding -0.15 * 101325 gives -2
        // again.
        const double mean = (scaled.theta[4] + scaled.theta[5] * c.x_level - c.level) / unit;
        EXPECT_NEAR(mean, fit.theta[4], 1e-2 * fit.errors[4]);
    }
}

// The variance of alpha_0 may leave the range, but what is 0 stays so.
TEST(VarianceFit, HasNumbersForDataOfAnySize)
{
    g05cbc(18);
    for (const int k : {1, 3, 4}) {
        Data data = draw(models[k], 200);
        // The squares, near 1e300 and 1e-300, still fit a double, but their products and ratios
        // need not.
        for (Integer t = 0; t < data.count(); ++t) data.y[t] *= t == 100 ? 1e150 : 1e-150;
        const Fit fit(models[k], data, models[k].theta, 100);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        // Infinity is accepted here. Not-a-number is not, and would arise from an infinite factor
        // times 0.
        for (const double covariance : fit.covariance) EXPECT_FALSE(std::isnan(covariance)) << models[k].kind;
    }
}

// Takes the failures in turn: a search cut short, dependent regressors, a negative alpha_0, values
// that are not finite, and too few observations.
TEST(VarianceFit, TellsWhatWentWrong)
{
    g05cbc(14);
    const Model& model = models[3];
    const Data data = draw(model, 300);
    const Fit early(model, data, {0.5, 0.05, 0.05, 0.05, 0, 0}, 1);
    EXPECT_EQ(early.fail.code, XW_TOO_MANY_ITER);
    EXPECT_TRUE(early.fail.says("iterations, 1,")) << early.fail.message;
    // Running out of iterations still leaves usable results, standard errors among them.
    EXPECT_GT(early.errors[0], 0.0);

    Data dependent = data;
    // The second regressor becomes -3 times the first. A search reports the missing rank; an
    // evaluation without a search reports the matrix instead.
    for (Integer t = 0; t < data.count(); ++t) dependent.x[2 * t + 1] = -3 * data.x[2 * t];
    EXPECT_EQ(Fit(model, dependent, model.theta, 10).fail.code, XE_MAT_NOT_FULL_RANK);
    EXPECT_EQ(Fit(model, dependent, model.theta, 0).fail.code, XE_MAT_NOT_POS_DEF);
    EXPECT_EQ(Fit(model, data, {-5, 0.05, 0.05, 0.05, 0, 0}, 0).fail.code, XE_MAT_NOT_POS_DEF);

    Data unknown = data;
    unknown.x[7] = std::nan("");
    EXPECT_EQ(Fit(model, unknown, model.theta, 10).fail.code, XE_2D_REAL_ARRAY_CONS);
    // x still holds its NaN, so this also fixes the order of the checks: y is reported before x.
    unknown.y[5] = HUGE_VAL;
    EXPECT_EQ(Fit(model, unknown, model.theta, 10).fail.code, XE_REAL_ARRAY_CONS);

    Data few = data;
    // The least count is 2 + 1 + 1 + 0 + 2 = 6, so 5 is one too few.
    few.y.resize(5);
    const Fit refused(model, few, model.theta, 10);
    EXPECT_EQ(refused.fail.code, XE_2_INT_ARG_LT);
    EXPECT_TRUE(refused.fail.says("2+q+p+mn+nreg"));
}

}  // namespace
