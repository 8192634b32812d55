// Seasonal and transfer-function models.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <string>
#include <vector>

#include "frame/machine.hpp"
#include "support/error_record.hpp"
#include "support/temporary_file.hpp"
#include "xel/g05.h"
#include "xel/internal/g13.h"

using xel::test::ErrorRecord;

namespace {

using Vector = std::vector<double>;

// The shape of one input's transfer function. The response begins b steps after the input; q + 1
// weights omega act on the input and p weights delta on earlier responses, so that {2, 1, 1, 2}
// takes two omegas and one delta. In respond(), kind r = 3 lets input values from before the
// observations count, and the other kinds take them as 0.
struct Input {
    Integer b, q, p, r;
};

// Ties the option structure to a C++ lifetime: g13bxc sets it up, g13xzc releases it. The library
// hangs result arrays such as zt, noise, res and sttf on it, so they can be read just as long as
// the object lives. Copying is deleted because two destructors would otherwise release the same
// arrays; Fit and Forecast can't be copied for that reason either.
struct Options : Xel_G13_Opt {
    Options()
    {
        // The defaults have to be in place before single options are changed, or they would
        // overwrite the changes. Printing is off so that the many fits below stay quiet.
        g13bxc(this);
        list = FALSE;
        print_level = Xel_NoPrint;
    }
    ~Options() { g13xzc(this); }
    Options(const Options&) = delete;
};

// Runs one estimation in its constructor and keeps everything the tests ask for. The constructor
// never throws or asserts on a refusal by the library: the code stays in fail, and the tests
// compare it with the one they expect. The -1 in rss, objf and df can't be taken for a sum of
// squares or a count.
struct Fit {
    Vector para, sd;
    double rss = -1, objf = -1, df = -1;
    Options options;
    ErrorRecord fail;

    // start is copied into para, which g13bec overwrites with the estimates, so its length and
    // order are the caller's: phi, theta, PHI, THETA, then omegas and deltas input by input, then
    // the constant. xxy holds one row for each time, inputs first and the output last. With
    // max_iter = 0 the objective is evaluated at start itself, which several tests use to probe
    // it.
    Fit(const Xel_ArimaOrders& orders, const std::vector<Input>& inputs, const Vector& start, const Vector& xxy,
        Xel_LikelihoodCriterion criterion = Xel_Exact, Integer max_iter = 50, bool cfixed = false,
        double convergence = 1e-12)
        : para(start), sd(start.size())
    {
        // The output counts as a series too. Without inputs nseries is 1 and xxy is just the
        // series; with one input, 300 values make 300 / 2 = 150 rows.
        const Integer nseries = static_cast<Integer>(inputs.size()) + 1;
        Xel_TransfOrders transfer{};
        // g13byc makes the arrays that the loop fills, so it comes first, and g13bzc gives them
        // back once the fit is done.
        g13byc(nseries, &transfer, &fail);
        for (std::size_t i = 0; i < inputs.size(); ++i) {
            transfer.b[i] = inputs[i].b;
            transfer.q[i] = inputs[i].q;
            transfer.p[i] = inputs[i].p;
            transfer.r[i] = inputs[i].r;
        }
        options.criteria = criterion;
        options.max_iter = max_iter;
        options.cfixed = cfixed;
        options.gamma = convergence;
        g13bec(&orders, nseries, &transfer, para.data(), static_cast<Integer>(para.size()),
               static_cast<Integer>(xxy.size()) / nseries, xxy.data(), nseries, sd.data(), &rss, &objf, &df, &options,
               &fail);
        g13bzc(&transfer);
    }
    // The log-likelihood with the error variance put at its best value, S / n. As objf is S times
    // the determinant to the power 1/n, n/2 times its logarithm holds both the sum of squares and
    // half the logarithm of the determinant. n is the number of residuals, which differencing
    // makes smaller than the number of observations. It is meant for fits with Xel_Exact.
    double log_likelihood() const
    {
        const double n = options.lenres;
        return -0.5 * n * (std::log(2 * xel::pi * objf / n) + 1);
    }
};

// Runs g13bjc in its constructor, from given parameters and with no estimation by Fit. values and
// deviations have one element for each step ahead. para is taken by reference because the library
// gets a writable pointer to it, so callers that need the old values keep a copy.
struct Forecast {
    Vector values, deviations, rms;
    Options options;
    ErrorRecord fail;

    // The rows of xxy beyond the first n are the future. A random walk stands for the input's own model, if it has one.
    Forecast(const Xel_ArimaOrders& orders, const std::vector<Input>& inputs, Vector& para, const Vector& xxy,
             Integer n, Integer steps, double input_variance = 0.0, Integer input_differences = 0)
        : values(steps), deviations(steps), rms(inputs.size() + 1, input_variance)
    {
        const Integer nseries = static_cast<Integer>(inputs.size()) + 1;
        Xel_TransfOrders transfer{};
        g13byc(nseries, &transfer, &fail);
        for (std::size_t i = 0; i < inputs.size(); ++i) {
            transfer.b[i] = inputs[i].b;
            transfer.q[i] = inputs[i].q;
            transfer.p[i] = inputs[i].p;
            transfer.r[i] = inputs[i].r;
        }
        const Integer columns = static_cast<Integer>(inputs.size());
        // Seven orders for each input, stored as a matrix with a row for each order and a column
        // for each input. The second row is the number of differences, hence columns + i; the rest
        // stays 0. With one difference and no other order an input is a random walk, whose model
        // needs no parameters, and the single row of zeros in none is enough.
        std::vector<Integer> input_orders(7 * inputs.size());
        for (Integer i = 0; i < columns; ++i) input_orders[columns + i] = input_differences;
        const Vector none(inputs.size());
        g13bjc(&orders, nseries, &transfer, para.data(), static_cast<Integer>(para.size()), n, steps, xxy.data(),
               nseries, rms.data(), input_orders.data(), columns, none.data(), 1, columns, values.data(),
               deviations.data(), &options, &fail);
        g13bzc(&transfer);
    }
};

// Monthly numbers of airline passengers for twelve years, as logarithms, since their seasonal
// swing grows with their level. The vector is made once and lives to the end of the program, so
// tables of cases may hold references to it.
const Vector& passengers()
{
    static const Vector logarithms = [] {
        Vector x = {112, 118, 132, 129, 121, 135, 148, 148, 136, 119, 104, 118, 115, 126, 141, 135, 125, 149,
                    170, 170, 158, 133, 114, 140, 145, 150, 178, 163, 172, 178, 199, 199, 184, 162, 146, 166,
                    171, 180, 193, 181, 183, 218, 230, 242, 209, 191, 172, 194, 196, 196, 236, 235, 229, 243,
                    264, 272, 237, 211, 180, 201, 204, 188, 235, 227, 234, 264, 302, 293, 259, 229, 203, 229,
                    242, 233, 267, 269, 270, 315, 364, 347, 312, 274, 237, 278, 284, 277, 317, 313, 318, 374,
                    413, 405, 355, 306, 271, 306, 315, 301, 356, 348, 355, 422, 465, 467, 404, 347, 305, 336,
                    340, 318, 362, 348, 363, 435, 491, 505, 404, 359, 310, 337, 360, 342, 406, 396, 420, 472,
                    548, 559, 463, 407, 362, 405, 417, 391, 419, 461, 472, 535, 622, 606, 508, 461, 390, 432};
        for (double& value : x) value = std::log(value);
        return x;
    }();
    return logarithms;
}
// Yearly levels of the lake, 98 of them from 1875 on. They lie near 579 but vary by a few units,
// so a fit has to separate a large mean from small deviations.
const double lake_huron[] = {
    580.38, 581.86, 580.97, 580.8,  579.79, 580.39, 580.42, 580.82, 581.4,  581.32, 581.44, 581.68, 581.17, 580.53,
    580.01, 579.91, 579.14, 579.16, 579.55, 579.67, 578.44, 578.24, 579.1,  579.09, 579.35, 578.82, 579.32, 579.01,
    579,    579.8,  579.83, 579.72, 579.89, 580.01, 579.37, 578.69, 578.19, 578.67, 579.55, 578.92, 578.09, 579.37,
    580.13, 580.14, 579.51, 579.24, 578.66, 578.86, 578.05, 577.79, 576.75, 576.75, 577.82, 578.64, 580.58, 579.48,
    577.38, 576.9,  576.94, 576.24, 576.84, 576.85, 576.9,  577.79, 578.18, 577.51, 577.23, 578.42, 579.61, 579.05,
    579.26, 579.22, 579.38, 579.1,  577.95, 578.12, 579.75, 580.85, 580.41, 579.96, 579.61, 578.76, 578.18, 577.21,
    577.13, 579.1,  578.25, 577.91, 576.89, 575.96, 576.8,  577.68, 578.38, 578.52, 579.74, 579.31, 579.89, 579.96};

// Box and Jenkins' series M: sales, and an indicator that leads them by three steps.
const double indicator[] = {
    10.01, 10.07, 10.32, 9.75,  10.33, 10.13, 10.36, 10.32, 10.13, 10.16, 10.58, 10.62, 10.86, 11.2,  10.74,
    10.56, 10.48, 10.77, 11.33, 10.96, 11.16, 11.7,  11.39, 11.42, 11.94, 11.24, 11.59, 10.96, 11.4,  11.02,
    11.01, 11.23, 11.33, 10.83, 10.84, 11.14, 10.38, 10.9,  11.05, 11.11, 11.01, 11.22, 11.21, 11.91, 11.69,
    10.93, 10.99, 11.01, 10.84, 10.76, 10.77, 10.88, 10.49, 10.5,  11,    10.98, 10.61, 10.48, 10.53, 11.07,
    10.61, 10.86, 10.34, 10.78, 10.8,  10.33, 10.44, 10.5,  10.75, 10.4,  10.4,  10.34, 10.55, 10.46, 10.82,
    10.91, 10.87, 10.67, 11.11, 10.88, 11.28, 11.27, 11.44, 11.52, 12.1,  11.83, 12.62, 12.41, 12.43, 12.73,
    13.01, 12.74, 12.73, 12.76, 12.92, 12.64, 12.79, 13.05, 12.69, 13.01, 12.9,  13.12, 12.47, 12.47, 12.94,
    13.1,  12.91, 13.39, 13.13, 13.34, 13.34, 13.14, 13.49, 13.87, 13.39, 13.59, 13.27, 13.7,  13.2,  13.32,
    13.15, 13.3,  12.94, 13.29, 13.26, 13.08, 13.24, 13.31, 13.52, 13.02, 13.25, 13.12, 13.26, 13.11, 13.3,
    13.06, 13.32, 13.1,  13.27, 13.64, 13.58, 13.87, 13.53, 13.41, 13.25, 13.5,  13.58, 13.51, 13.77, 13.4};
// 150 values, paired by position with those of indicator; the fit below lets them answer with a
// delay of b = 3.
const double sales[] = {
    200.1, 199.5, 199.4, 198.9, 199,   200.2, 198.6, 200,   200.3, 201.2, 201.6, 201.5, 201.5, 203.5, 204.9,
    207.1, 210.5, 210.5, 209.8, 208.8, 209.5, 213.2, 213.7, 215.1, 218.7, 219.8, 220.5, 223.8, 222.8, 223.8,
    221.7, 222.3, 220.8, 219.4, 220.1, 220.6, 218.9, 217.8, 217.7, 215,   215.3, 215.9, 216.7, 216.7, 217.7,
    218.7, 222.9, 224.9, 222.2, 220.7, 220,   218.7, 217,   215.9, 215.8, 214.1, 212.3, 213.9, 214.6, 213.6,
    212.1, 211.4, 213.1, 212.9, 213.3, 211.5, 212.3, 213,   211,   210.7, 210.1, 211.4, 210,   209.7, 208.8,
    208.8, 208.8, 210.6, 211.9, 212.8, 212.5, 214.8, 215.3, 217.5, 218.8, 220.7, 222.2, 226.7, 228.4, 233.2,
    235.7, 237.1, 240.6, 243.8, 245.3, 246,   246.3, 247.7, 247.6, 247.8, 249.4, 249,   249.9, 250.5, 251.5,
    249,   247.6, 248.8, 250.4, 250.7, 253,   253.7, 255,   256.2, 256,   257.4, 260.4, 260,   261.3, 260.4,
    261.6, 260.8, 259.8, 259,   258.9, 257.4, 257.7, 257.9, 257.4, 257.3, 257.6, 258.9, 257.8, 257.7, 257.2,
    257.5, 256.8, 257.5, 257,   257.6, 257.3, 257.5, 259.6, 261.1, 262.9, 263.3, 262.8, 261.8, 262.2, 262.7};

// The likelihoods and estimates that other programs publish for well-known series.
TEST(SeasonalModels, FitClassicalSeries)
{
    const Vector lake(lake_huron, lake_huron + 98);
    Vector lake_and_year;
    for (int t = 0; t < 98; ++t) {
        // Years are counted from 1920, so they run from -45 to 52. This keeps the trend nearly
        // apart from the constant, which becomes the level in 1920, about 579.1, and not one
        // extrapolated to the year 0.
        lake_and_year.push_back(1875 + t - 1920);
        lake_and_year.push_back(lake[t]);
    }
    const Vector only_sales(sales, sales + 150);
    // Deaths from diseases of the lungs in the United Kingdom, 1974 to 1979.
    Vector deaths = {3035, 2552, 2704, 2554, 2014, 1655, 1721, 1524, 1596, 2074, 2199, 2512, 2933, 2889, 2938,
                     2497, 1870, 1726, 1607, 1545, 1396, 1787, 2076, 2837, 2787, 3891, 3179, 2011, 1636, 1580,
                     1489, 1300, 1356, 1653, 2013, 2823, 3102, 2294, 2385, 2444, 1748, 1554, 1498, 1361, 1346,
                     1564, 1640, 2293, 2815, 3137, 2679, 1969, 1870, 1633, 1529, 1366, 1357, 1570, 1535, 2491,
                     3084, 2605, 2573, 2143, 1693, 1504, 1461, 1354, 1333, 1492, 1781, 1915};
    // The models are for logarithms, as the published likelihoods are; without this step the
    // values would belong to another scale.
    for (double& value : deaths) value = std::log(value);
    Vector indicator_and_sales;
    for (int t = 0; t < 150; ++t) {
        indicator_and_sales.push_back(indicator[t]);
        indicator_and_sales.push_back(sales[t]);
    }
    // series is a reference, so the vectors above have to outlive the table. Where cfixed is true
    // the constant stays at its starting value 0, and estimates leaves it out: the airline model
    // has three starting values but two estimates.
    const struct {
        Xel_ArimaOrders orders;
        std::vector<Input> inputs;
        const Vector& series;
        Vector start, estimates;
        double log_likelihood;
        bool cfixed;
    } cases[] = {
        {{0, 1, 1, 0, 1, 1, 12}, {}, passengers(), {0.1, 0.1, 0.0}, {0.4018230, 0.5569359}, 244.6964868, true},
        {{1, 0, 1, 1, 1, 0, 12},
         {},
         passengers(),
         {0.9, 0.1, 0.0, 0.0},
         {0.9920536, 0.4362823, -0.4689690},
         242.7373361,
         true},
        {{1, 0, 1, 0, 0, 0, 0}, {}, lake, {0.1, 0.1, 570.0}, {0.7448990, -0.3205888, 579.0554514}, -103.2452606, false},
        // The best moving average is hardly invertible; its steps stop there, and the others' must not.
        {{0, 1, 1, 1, 1, 1, 12}, {}, deaths, {0.1, 0.1, 0.1, 0.0}, {1.0, -0.1782529, 0.7715775}, 44.4088282, true},
        // Near a root of 1 a step for the constant and one for the others would chase each other.
        {{2, 0, 0, 0, 0, 0, 0},
         {},
         only_sales,
         {0.1, 0.1, 230.0},
         {1.3647039, -0.3665835, 231.4015050},
         -265.7738534,
         false},
        {{2, 0, 0, 0, 0, 0, 0},
         {{0, 0, 0, 1}},
         lake_and_year,
         {0.1, 0.1, 0.0, 570.0},
         {1.0048177, -0.2913011, -0.02156814, 579.0994108},
         -101.1982672,
         false},
        {{0, 1, 1, 0, 0, 0, 0},
         {{3, 0, 1, 3}},
         indicator_and_sales,
         {0.1, 1.0, 0.1, 0.0},
         {0.6338107, 4.7011143, 0.7258346, 0.0351322},
         20.0627921,
         false},
    };
    for (const auto& x : cases) {
        const Fit fit(x.orders, x.inputs, x.start, x.series, Xel_Exact, 50, x.cfixed);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        EXPECT_NEAR(fit.log_likelihood(), x.log_likelihood, 1e-5);
        // Running over estimates and not over para skips a constant that is held fixed. The
        // tolerance has an absolute and a relative part: about 0.00028 for a theta of 0.40, but
        // 0.116 for a mean of 579.
        for (std::size_t k = 0; k < x.estimates.size(); ++k)
            EXPECT_NEAR(fit.para[k], x.estimates[k], 2e-4 * (1 + std::fabs(x.estimates[k]))) << k;
    }
}

// A series about its mean as what it is by definition: a normal vector, with covariances from the weights of past
// errors.
struct NormalVector {
    // covariances reaches steps lags beyond the series because expected() needs the covariance of
    // the first observation with the last forecast. factor is stored by rows, with only its lower
    // triangle filled.
    Vector covariances, factor, solution;   // of lags; Cholesky's factor; the inverse times the series
    double squares = 0.0, objective = 0.0;  // squares (determinant)^(1/n)

    // Computes the likelihood and all that forecasts need directly from the definition, in a
    // number of operations that grows with the cube of the length, so that the library's
    // recursions have something independent to be compared with. The model must be stationary and
    // without differences, since only then do the covariances exist.
    NormalVector(const Xel_ArimaOrders& o, const Vector& para, const Vector& x, Integer steps)
        : covariances(x.size() + steps), factor(x.size() * x.size()), solution(x.size())
    {
        const std::size_t n = x.size();
        // The infinite series of weights is cut off after 2000 terms. That is enough only while
        // the weights have died away by then, so a case added below must not have a root close to
        // 1.
        Vector weights(2000);
        weights[0] = 1.0;
        const double* c = para.data();
        // Multiplies the weights by 1 - c1 B^step - c2 B^2step - ... or divides them by it.
        // Dividing goes forwards, because each weight builds on the new ones before it;
        // multiplying goes backwards, so that it still finds the old ones. With phi = 0.5 and
        // theta = 0.4, dividing gives 1, 0.5, 0.25 and multiplying then 1, 0.1, 0.05.
        const auto apply = [&](Integer order, std::size_t step, bool divide) {
            for (std::size_t i = 0; i < weights.size(); ++i) {
                const std::size_t t = divide ? i : weights.size() - 1 - i;
                for (Integer k = 1; k <= order && k * step <= t; ++k)
                    weights[t] += (divide ? c[k - 1] : -c[k - 1]) * weights[t - k * step];
            }
            // Moves on to the next group of parameters. The four calls must therefore come in the
            // order in which para holds them, and after the last one c points to the constant.
            c += order;
        };
        apply(o.p, 1, true);
        apply(o.q, 1, false);
        apply(o.bigp, o.s, true);
        apply(o.bigq, o.s, false);
        // For errors of variance 1, the covariance at a lag is the sum of products of weights that
        // far apart. With the weights 1, 0.1, 0.05, ... of phi = 0.5 and theta = 0.4, lag 0 gives
        // 1 + 0.01 / 0.75 = 1.01333.
        for (std::size_t lag = 0; lag < covariances.size(); ++lag)
            for (std::size_t t = lag; t < weights.size(); ++t) covariances[lag] += weights[t] * weights[t - lag];

        double logs = 0.0;
        // Cholesky's decomposition row by row, with the forward substitution done along the way:
        // when row i is finished, solution[i] is the i-th standardized error. Each row uses only
        // finished rows above it, so one pass does both.
        for (std::size_t i = 0; i < n; ++i) {
            double* const row = &factor[i * n];
            solution[i] = x[i] - *c;
            for (std::size_t j = 0; j <= i; ++j) {
                row[j] = covariances[i - j];
                for (std::size_t k = 0; k < j; ++k) row[j] -= row[k] * factor[j * n + k];
                // The diagonal element takes the root of what is left of the variance after the
                // earlier observations are accounted for; the elements before it are divided by
                // the diagonal of their own column, which an earlier row has set.
                row[j] = i == j ? std::sqrt(row[j]) : row[j] / factor[j * n + j];
                solution[i] -= i == j ? 0.0 : row[j] * solution[j];
            }
            solution[i] /= row[i];
            // Summed here, while solution still holds the result of the forward substitution. The
            // backward pass below overwrites it, and its squares would mean something else.
            squares += solution[i] * solution[i];
            logs += 2.0 * std::log(row[i]);
        }
        // logs is the logarithm of the determinant, twice the sum over the factor's diagonal.
        // Dividing it by n before exp takes the n-th root and keeps a long series from overflowing
        // or underflowing.
        objective = squares * std::exp(logs / n);
        // Backward substitution with the transposed factor, so the element in row k and column i
        // stands for row i, column k. The test i-- > 0 stops an unsigned index at 0 without
        // wrapping round.
        for (std::size_t i = n; i-- > 0;) {
            for (std::size_t k = i + 1; k < n; ++k) solution[i] -= factor[k * n + i] * solution[k];
            solution[i] /= factor[i * n + i];
        }
    }
    // The mean of a future value given the series: its own mean plus its covariances with the
    // observations times the inverse applied to the deviations. Step 0 is the first value after
    // the series, so the last observation, i = n - 1, meets the covariance at lag 1.
    double expected(double mean, std::size_t step) const
    {
        for (std::size_t i = 0; i < solution.size(); ++i) mean += covariances[solution.size() + step - i] * solution[i];
        return mean;
    }
};

// However short the series is beside the model's memory.
TEST(SeasonalModels, HaveTheExactLikelihoodAndForecasts)
{
    // The last parameter is the mean 0.7 in every case. Periods of 12 and 20 beside a length of 8
    // mean that no observation has a partner one season earlier, which is where a start that is
    // only approximate would show.
    const struct {
        Xel_ArimaOrders orders;
        Vector para;
    } cases[] = {
        {{1, 0, 1, 0, 0, 0, 0}, {0.5, 0.4, 0.7}},
        {{0, 0, 1, 0, 0, 1, 12}, {0.4, 0.3, 0.7}},
        {{1, 0, 0, 1, 0, 0, 12}, {0.5, 0.6, 0.7}},
        {{2, 0, 1, 2, 0, 1, 3}, {0.5, -0.2, 0.4, 0.6, -0.3, 0.3, 0.7}},
        {{1, 0, 2, 1, 0, 1, 20}, {0.5, 0.7, -0.3, 0.4, -0.8, 0.7}},
    };
    for (const auto& c : cases)
        for (const Integer n : {8, 13, 40, 90}) {
            Vector x(n), para = c.para;
            // Any numbers will do, since the likelihood and the forecasts are compared at given
            // parameters; the series needn't come from the model.
            for (Integer t = 0; t < n; ++t) x[t] = std::sin(1.7 * t) + std::cos(0.3 * t * t);
            const NormalVector exact(c.orders, para, x, 15);
            // No iterations: the objective is taken at the parameters of the case, not at an
            // optimum.
            const Fit fit(c.orders, {}, para, x, Xel_Exact, 0, true);
            EXPECT_NEAR(fit.objf / exact.objective, 1.0, 1e-11) << n;
            EXPECT_NEAR(fit.rss / exact.squares, 1.0, 1e-11) << n;
            const Forecast next(c.orders, {}, para, x, n, 15);
            ASSERT_EQ(next.fail.code, XE_NOERROR) << next.fail.message;
            // The forecast's error variance is the sum of squares over n less the number of
            // parameters, the constant included. For the fourth case with n = 8 that leaves 8 - 7
            // = 1, so a case with as many parameters as the shortest series has values would not
            // work here.
            EXPECT_NEAR(next.rms[0] * (n - para.size()) / exact.squares, 1.0, 1e-11) << n;
            for (Integer k = 0; k < 15; ++k)
                EXPECT_NEAR(next.values[k], exact.expected(0.7, k), 1e-12) << n << ' ' << k;
        }
}

// Of two years the differences are no longer than one, and each THETA has the same likelihood.
TEST(SeasonalModels, NeedMoreThanASeason)
{
    for (const Integer years : {2, 3}) {
        // One ordinary and one seasonal difference cost 13 values. Two years leave 24 - 13 = 11,
        // so no two of them are 12 months apart and the seasonal parameter has no effect; three
        // years leave 23, with 11 such pairs.
        const Vector series(passengers().begin(), passengers().begin() + 12 * years);
        const Fit airline({0, 1, 1, 0, 1, 1, 12}, {}, {0.1, 0.1, 0.0}, series, Xel_Exact, 50, true, 1e-7);
        EXPECT_EQ(airline.fail.code, years == 2 ? XE_MAT_NOT_POS_DEF : XE_NOERROR) << airline.fail.message;
        // sd[1] belongs to the seasonal parameter. It has a value only where the data can
        // determine it.
        EXPECT_EQ(airline.sd[1] > 0.0, years == 3);
    }
}

// The Nile's flow at Aswan, 1871 to 1970. Numerical derivatives of the likelihood make the errors 0.369, 0.354, 0.387
// and 0.305.
TEST(SeasonalModels, TellTheErrorsOfNearlyEqualFactors)
{
    const Vector nile = {1120, 1160, 963, 1210, 1160, 1160, 813,  1230, 1370, 1140, 995,  935,  1110, 994,  1020,
                         960,  1180, 799, 958,  1140, 1100, 1210, 1150, 1250, 1260, 1220, 1030, 1100, 774,  840,
                         874,  694,  940, 833,  701,  916,  692,  1020, 1050, 969,  831,  726,  456,  824,  702,
                         1120, 1100, 832, 764,  821,  768,  845,  864,  862,  698,  845,  744,  796,  1040, 759,
                         781,  865,  845, 944,  984,  897,  822,  1010, 771,  676,  649,  846,  812,  742,  801,
                         1040, 860,  874, 848,  890,  744,  749,  838,  1050, 918,  986,  797,  923,  975,  815,
                         1020, 906,  901, 1170, 912,  746,  919,  718,  714,  740};
    const Fit fit({2, 0, 2, 0, 0, 0, 0}, {}, {0.1, 0.1, 0.1, 0.1, 900.0}, nile, Xel_Exact, 50, false, 1e-7);
    ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    EXPECT_NEAR(fit.log_likelihood(), -636.12, 0.01);
    const double errors[] = {0.369, 0.354, 0.387, 0.305};
    // A ratio and a wide margin, because these errors come from different approximations to the
    // curvature. For the first one anything between 0.26 and 0.48 passes. The mean's error, sd[4],
    // isn't compared.
    for (int k = 0; k < 4; ++k) EXPECT_NEAR(fit.sd[k] / errors[k], 1.0, 0.3) << k;
}

// A season that stays the same, as that of a temperature in kelvins: a factor of the autoregression and one of the
// moving average come to the edge of what is stable together.
TEST(SeasonalModels, FollowASeasonThatStays)
{
    // A fixed seed makes the twenty series the same in each run; the loop then draws on without
    // seeding again.
    g05cbc(37);
    for (int round = 0; round < 20; ++round) {
        Vector x(144), r(40);
        ErrorRecord fail;
        const double phi = 0.4, none = 0.0;
        g05hac(TRUE, 1, 0, &phi, &none, 280.0, 1.0, 144, x.data(), r.data(), &fail);
        // Waves of 12 and 6 months, added without any noise of their own, so the season repeats
        // exactly. That draws PHI to nearly 1, as the last expectation demands, while the ordinary
        // phi must still be found.
        for (int t = 0; t < 144; ++t) x[t] += 10 * std::sin(xel::pi * t / 6) + 4 * std::cos(xel::pi * t / 3);
        for (const Xel_LikelihoodCriterion criterion : {Xel_Exact, Xel_Marginal}) {
            const Fit fit({1, 0, 0, 1, 0, 1, 12}, {}, {0.1, 0.1, 0.1, 280.0}, x, criterion, 50, false, 1e-7);
            EXPECT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
            EXPECT_NEAR(fit.para[0], phi, 5 * fit.sd[0]);
            EXPECT_GT(fit.para[1], 0.99);
        }
    }
}

// On the edge of what is stable the likelihood has no slope, or no value.
TEST(SeasonalModels, LeaveTheEdge)
{
    const Vector levels(std::begin(lake_huron), std::end(lake_huron));
    // edge begins where the model stops being stable or invertible: phi = 1; phi2 = -1, which puts
    // a pair of complex roots on the unit circle; and theta short of 1 by 1e-10. usual begins far
    // from it on the same data.
    const struct {
        Xel_ArimaOrders orders;
        Vector usual, edge;
    } cases[] = {
        {{1, 0, 0, 0, 0, 0, 0}, {0.1, 579.0}, {1.0, 579.0}},
        {{2, 0, 0, 0, 0, 0, 0}, {0.1, 0.1, 579.0}, {1.2, -1.0, 579.0}},
        {{0, 0, 1, 0, 0, 0, 0}, {0.1, 579.0}, {1 - 1e-10, 579.0}},
    };
    for (const auto& c : cases) {
        const Fit usual(c.orders, {}, c.usual, levels), fit(c.orders, {}, c.edge, levels);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        // The objectives are compared and not the parameters, as reaching the same minimum from
        // both starts is what counts.
        EXPECT_NEAR(fit.objf / usual.objf, 1.0, 1e-6);
    }
    // But it may have its top there, as of differences that are one too many.
    g05cbc(38);
    for (int round = 0; round < 20; ++round) {
        // The series is plain noise and needs no difference. Taking one anyway gives e[t] -
        // e[t-1], a moving average whose root is 1, so the best theta tends to the edge.
        Vector x(60);
        for (double& value : x) value = g05ddc(0.0, 1.0);
        const Fit fit({0, 1, 2, 0, 0, 0, 0}, {}, {0.1, 0.1, 0.0}, x, Xel_Exact, 50, true, 1e-7);
        EXPECT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        // The sum of squares falls on beyond the edge, though the last steps before it gain next to nothing.
        const Fit squares({0, 1, 1, 0, 0, 0, 0}, {}, {0.1, 0.0}, x, Xel_LeastSquares, 100, true, 1e-7);
        // Which of the two results is right depends on the draw. If the sum of squares has a
        // minimum well inside, the fit must converge there; if theta has gone on to 0.95 or more,
        // the fit has to report that it ran to the edge and not that it converged.
        EXPECT_EQ(squares.fail.code, squares.para[0] < 0.95 ? XE_NOERROR : XE_ARIMA_TEST_FAILED) << round;
    }
}

// Where phi and theta cancel near the edge, or one of them has come to it, short steps gain little but the top is far.
TEST(SeasonalModels, GoOnFromSaddlesAtTheEdge)
{
    // Each seed goes with the starting point that makes its series difficult, so the two can't be
    // changed separately.
    const struct {
        Integer seed;
        double phi, theta;
    } cases[] = {{1346, 0.5, 0.1}, {34, 0.25, -0.5}, {214, 0.25, -0.5}};
    for (const auto& c : cases) {
        // Seeding inside the loop makes a case independent of those before it, and the order of
        // the table free.
        g05cbc(c.seed);
        Vector x(42);
        for (double& value : x) value = g05ddc(0.0, 1.0);
        const Xel_ArimaOrders orders = {1, 1, 1, 0, 0, 0, 0};
        const Fit usual(orders, {}, {0.1, 0.1, 0.0}, x, Xel_Exact, 50, false, 1e-7);
        const Fit fit(orders, {}, {c.phi, c.theta, 0.0}, x, Xel_Exact, 50, false, 1e-7);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        // The fit from the hard start has to reach the same objective as the one from 0.1 and 0.1.
        // Stopping at a point where progress is merely slow would leave it higher.
        EXPECT_NEAR(fit.objf / usual.objf, 1.0, 1e-4) << c.seed;
    }
}

// A change of unit must change nothing but the unit. At 1e150 the squares of the levels are about
// 3.4e305, close to the largest double, and at 1e-150 squared deviations of one unit are 1e-300,
// close to the smallest normal one. Absolute thresholds inside the fit would fail at one end or
// the other.
TEST(SeasonalModels, FitDataOfAnySize)
{
    const Vector levels(std::begin(lake_huron), std::end(lake_huron));
    const Xel_ArimaOrders orders = {1, 0, 0, 0, 0, 0, 0};
    const Fit usual(orders, {}, {0.1, 579.0}, levels);
    for (const double unit : {1e-150, 1e100, 1e150}) {
        Vector x = levels;
        for (double& value : x) value *= unit;
        // The starting mean is scaled with the data, so both fits begin at the same place in their
        // own units.
        const Fit fit(orders, {}, {0.1, 579.0 * unit}, x);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        EXPECT_NEAR(fit.para[0], usual.para[0], 1e-6);
        EXPECT_NEAR(fit.para[1] / unit, usual.para[1], 1e-3);
    }
}

// Those that max_iter allows are steps that are followed by another one.
TEST(SeasonalModels, EndWithTheStepThatConverges)
{
    const Xel_ArimaOrders airline = {0, 1, 1, 0, 1, 1, 12};
    // Fit can't be copied, but the lambda returns a fresh one that is built directly in the
    // caller's variable.
    const auto fit = [&](Integer max_iter) {
        return Fit(airline, {}, {0.1, 0.1, 0.0}, passengers(), Xel_Exact, max_iter, true, 1e-7);
    };
    const Integer needed = fit(50).options.iter;
    // If the fit takes 5 iterations, a limit of 4 must be enough, and iter still reports 5,
    // because the last step is the one found to have converged. With a limit of 3 the fit fails
    // and iter reports 3.
    const Fit enough = fit(needed - 1), few = fit(needed - 2);
    EXPECT_EQ(enough.fail.code, XE_NOERROR);
    EXPECT_EQ(enough.options.iter, needed);
    EXPECT_EQ(few.fail.code, XE_ITER_FAIL_NIT);
    EXPECT_EQ(few.options.iter, needed - 2);
}

// y follows x by a known response, with noise of its own.
Vector respond(const Input& input, const Vector& omega, const Vector& delta, double constant, Integer n)
{
    // Steps before the observations in which the input already runs. A response with delta = 0.6
    // keeps 0.6^60, about 5e-14, of what it was at the outset, so for the third kind the
    // observations begin in a settled state.
    constexpr Integer past = 60;
    Vector x(n + past), noise(n), z(n + past), r(40), xxy;
    ErrorRecord fail;
    const double phi_x = 0.7, phi = 0.5, none = 0.0;
    // Two separate autoregressions: the input about 0, with the run-up included, and the noise
    // about constant, for the observations alone. The noise varies much less than the input (0.04
    // against 1.0), which lets the tests recover the weights from short series.
    g05hac(TRUE, 1, 0, &phi_x, &none, 0.0, 1.0, n + past, x.data(), r.data(), &fail);
    g05hac(TRUE, 1, 0, &phi, &none, constant, 0.04, n, noise.data(), r.data(), &fail);
    for (Integer t = 0; t < n + past; ++t) {
        // What lies before the observations counts for the third kind alone.
        const auto seen = [&](Integer s) { return s < 0 || (input.r != 3 && s < past) ? 0.0 : x[s]; };
        // The first omega counts positive and the later ones negative. With b = 2, omega = {2.0,
        // 0.8} and delta = {0.6} the response is z[t] = 0.6 z[t-1] + 2.0 x[t-2] - 0.8 x[t-3].
        // Indexes before the first value are negative and give 0 through seen.
        for (std::size_t j = 0; j < omega.size(); ++j) z[t] += (j == 0 ? omega[j] : -omega[j]) * seen(t - input.b - j);
        for (std::size_t k = 1; k <= delta.size() && static_cast<Integer>(k) <= t; ++k) z[t] += delta[k - 1] * z[t - k];
        // The run-up is computed but not returned. For kinds other than 3 its responses are all 0,
        // since seen hides the input there.
        if (t < past) continue;
        xxy.push_back(x[t]);
        xxy.push_back(z[t] + noise[t - past]);
    }
    return xxy;
}

// The parameters come back, and the objective, evaluated on either side of them, has its lowest point there: which it
// hasn't if a derivative is wrong.
TEST(TransferModels, EndAtTheMinimum)
{
    g05cbc(31);
    const Vector omega = {2.0, 0.8}, delta = {0.6};
    // noise holds starting values for the parameters of the noise; the loop appends those of the
    // transfer function and the constant. Not every case has the noise that respond() makes, so
    // only the transfer parameters and the constant are compared with known values.
    const struct {
        Xel_ArimaOrders orders;
        Input input;
        Vector noise;
    } cases[] = {
        {{1, 0, 0, 0, 0, 0, 0}, {2, 1, 1, 2}, {0.5}},
        {{1, 0, 0, 0, 0, 0, 0}, {1, 1, 1, 3}, {0.5}},
        {{1, 1, 0, 0, 0, 0, 0}, {0, 1, 1, 2}, {0.0}},
        {{1, 0, 1, 1, 0, 1, 4}, {1, 1, 1, 3}, {0.5, 0.1, 0.1, -0.1}},
    };
    for (const auto& x : cases)
        for (const Xel_LikelihoodCriterion criterion : {Xel_LeastSquares, Xel_Exact, Xel_Marginal}) {
            SCOPED_TRACE(testing::Message() << x.noise.size() << ' ' << x.input.r << ' ' << criterion);
            const Vector xxy = respond(x.input, omega, delta, 3.0, 150);
            Vector start = x.noise;
            // In order: the two omegas, the delta and the constant, away from the true 2.0, 0.8,
            // 0.6 and 3.0.
            for (const double value : {1.5, 0.2, 0.3, 0.0}) start.push_back(value);
            const Fit fit(x.orders, {x.input}, start, xxy, criterion);
            ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
            const std::size_t first = x.noise.size();
            // Differencing removes the level 3.0, so the constant of a differenced model is the
            // mean change, 0.
            const double right[] = {omega[0], omega[1], delta[0], x.orders.d ? 0.0 : 3.0};
            for (int k = 0; k < 4; ++k) EXPECT_NEAR(fit.para[first + k], right[k], 5 * fit.sd[first + k]) << k;
            // The constant, the last parameter, is left out of the probing.
            for (std::size_t k = 0; k + 1 < start.size(); ++k) {
                const double step = 0.05 * fit.sd[k];
                Vector more = fit.para, less = fit.para;
                more[k] += step;
                less[k] -= step;
                // Both are fits without iterations, so they only evaluate the objective a
                // twentieth of a standard deviation to each side.
                const double above = Fit(x.orders, {x.input}, more, xxy, criterion, 0).objf - fit.objf;
                const double below = Fit(x.orders, {x.input}, less, xxy, criterion, 0).objf - fit.objf;
                EXPECT_GT(above + below, 0.0) << k;
                // For a parabola with its lowest point m away from the estimate, the difference
                // over the sum is 2 m / step. The limit 0.2 therefore holds m below a tenth of the
                // step, or 0.005 standard deviations.
                EXPECT_LT(std::fabs(above - below), 0.2 * (above + below)) << k;
            }
        }
}

// Amounts of 5e9 that vary by a few units explain as much as the variation alone. What the constant does in exchange is
// as uncertain as the level makes it.
TEST(TransferModels, FollowInputsOfAnyLevel)
{
    g05cbc(36);
    const struct {
        Input input;
        Vector omega, delta, start;
    } cases[] = {
        {{0, 0, 0, 1}, {2.0}, {}, {0.1, 0.1, 0.0}},
        {{0, 0, 0, 2}, {2.0}, {}, {0.1, 0.1, 0.0}},
        {{1, 0, 1, 3}, {2.0}, {0.6}, {0.1, 0.1, 0.1, 0.0}},
    };
    for (const auto& c : cases) {
        const Vector xxy = respond(c.input, c.omega, c.delta, 3.0, 150);
        const Fit fit({1, 0, 0, 0, 0, 0, 0}, {c.input}, c.start, xxy);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        for (const double level : {1e6, 5e9}) {
            SCOPED_TRACE(testing::Message() << c.input.r << ' ' << level);
            Vector high = xxy;
            // Only the input's column is raised; the output stays as it was. The same relation y =
            // 3 + 2x then has the constant 3 - 2 * 5e9, about -1e10, while the weight and the
            // noise must not change.
            for (std::size_t t = 0; t < high.size(); t += 2) high[t] += level;
            const Fit other({1, 0, 0, 0, 0, 0, 0}, {c.input}, c.start, high, Xel_Exact, 50, false, 1e-9);
            ASSERT_EQ(other.fail.code, XE_NOERROR) << other.fail.message;
            const std::size_t constant = c.start.size() - 1;
            for (std::size_t k = 0; k < constant; ++k) {
                EXPECT_NEAR(other.para[k], fit.para[k], 0.01 * fit.sd[k]) << k;
                EXPECT_NEAR(other.sd[k] / fit.sd[k], 1.0, 0.01) << k;
            }
            // Without a delta the constant is the old one less omega times level, so at a high
            // level its error is nearly all omega's: level times sd[1], with a correlation of -1.
            // The correlation is read from row 1, the omega's, and the column of the constant.
            if (c.delta.empty()) {
                EXPECT_NEAR(other.sd[constant] / (level * fit.sd[1]), 1.0, 0.01);
                EXPECT_NEAR(other.options.cm[other.options.tdcm + constant], -1.0, 1e-6);
            }
        }
    }
    // One that never varies can't be told from the constant.
    Vector level = respond({0, 0, 0, 1}, {2.0}, {}, 3.0, 150);
    // The output keeps its variation, but an input of 7.1 throughout only adds a multiple of
    // itself to the constant. The fit must say so and leave the standard deviations at 0.
    for (std::size_t t = 0; t < level.size(); t += 2) level[t] = 7.1;
    for (const Integer kind : {1, 2}) {
        const Fit fit({1, 0, 0, 0, 0, 0, 0}, {{0, 0, 0, kind}}, {0.1, 0.1, 0.0}, level);
        EXPECT_EQ(fit.fail.code, XE_MAT_NOT_POS_DEF) << fit.fail.message;
        EXPECT_EQ(fit.sd, Vector(3));
    }
}

// Dates grow evenly, so that no more is left of their differences than a constant, or nothing, and rounding errors.
TEST(TransferModels, TakeNoRoundingErrorsForAnInput)
{
    // Steps of 1/12 can't be stored exactly, so the first differences are 1/12 with rounding
    // errors. from_middle subtracts 2020 after that rounding: the numbers are small, but the
    // errors are still those of numbers near 2014. price varies by at most 4e-5, little beside its
    // level yet far above rounding, and must be accepted.
    const auto date = [](Integer t) { return 2014 + t / 12.0; };
    const auto from_middle = [](Integer t) { return 2014 + t / 12.0 - 2020; };
    const auto price = [](Integer t) { return 1.23456 + 1e-5 * (t * t % 7); };
    // One difference turns a date into a constant, which competes with the model's own: refused
    // when that is free, accepted when cfixed holds it at 0. Two differences leave nothing but
    // rounding errors, so the fit is refused even with the constant fixed.
    const struct {
        double (*input)(Integer t);
        Integer differences, delay;
        bool cfixed;
        Integer code;
    } cases[] = {
        {date, 1, 0, false, XE_MAT_NOT_POS_DEF},
        {date, 1, 1, false, XE_MAT_NOT_POS_DEF},
        {from_middle, 1, 0, false, XE_MAT_NOT_POS_DEF},
        {date, 2, 0, true, XE_MAT_NOT_POS_DEF},
        {date, 1, 0, true, XE_NOERROR},
        {price, 1, 0, false, XE_NOERROR},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        Vector xxy;
        for (Integer t = 0; t < 144; ++t) xxy.insert(xxy.end(), {c.input(t), passengers()[t]});
        const Fit fit({0, c.differences, 1, 0, 0, 0, 0}, {{c.delay, 0, 0, 3}}, {0.1, 0.0, 0.0}, xxy, Xel_Exact, 50,
                      c.cfixed, 1e-7);
        EXPECT_EQ(fit.fail.code, c.code) << fit.fail.message;
        // Holds for the refused fits as well. A weight fitted to rounding errors would be huge,
        // since it would have to blow them up to the size of the series.
        EXPECT_LT(std::fabs(fit.para[1]), 1e4);
    }
}

// With the second weight 0 at the start, two values before the input's first one do the same.
TEST(TransferModels, BeginWithoutWeights)
{
    g05cbc(39);
    const Input input = {1, 1, 1, 3};
    for (int round = 0; round < 10; ++round) {
        const Vector xxy = respond(input, {2.0, 0.8}, {0.6}, 3.0, 100);
        // Starts at the true parameters and so gives the objective that the other starts have to
        // reach.
        const Fit near({1, 0, 0, 0, 0, 0, 0}, {input}, {0.5, 2.0, 0.8, 0.6, 3.0}, xxy);
        for (const double unit : {1.0, 1e5, 1e-3}) {
            Vector other = xxy;
            // A new unit and a large offset for the input, such as a pressure in pascals has. The
            // weights can absorb the unit and the constant the offset, so the best objective stays
            // the same. The first omega is started at 0.1 / unit to match.
            for (std::size_t t = 0; t < other.size(); t += 2) other[t] = 101325.0 + unit * other[t];
            const Fit fit({1, 0, 0, 0, 0, 0, 0}, {input}, {0.1, 0.1 / unit, 0.0, 0.1, 3.0}, other, Xel_Exact, 50, false,
                          1e-9);
            ASSERT_EQ(fit.fail.code, XE_NOERROR) << unit << fit.fail.message;
            EXPECT_NEAR(fit.objf / near.objf, 1.0, 1e-4) << unit;
        }
    }
}

// By rounding errors they don't quite, and differ from each other.
TEST(TransferModels, RefuseInputsThatDependOnEachOther)
{
    g05cbc(40);
    for (int round = 0; round < 20; ++round) {
        const Vector xxy = respond({0, 0, 0, 2}, {2.0}, {}, 3.0, 80);
        Vector twice;
        // The second input is a linear function of the first, so with the constant there is a
        // whole line of equal solutions: weights 2 and 0 with constant 3 do the same as 0.2 and 1
        // with constant -270.15. No single answer exists, and the fit has to fail rather than pick
        // one.
        for (std::size_t t = 0; t < xxy.size(); t += 2)
            twice.insert(twice.end(), {xxy[t], 273.15 + 1.8 * xxy[t], xxy[t + 1]});
        const Fit fit({1, 0, 0, 0, 0, 0, 0}, {{0, 0, 0, 1}, {0, 0, 0, 1}}, {0.1, 0.0, 0.0, 3.0}, twice);
        EXPECT_EQ(fit.fail.code, XE_SOLUTION_FAIL_CONV) << fit.para[1];
    }
}

// What an input was before the observations hardly matters if it explains nothing; it must not hold up the others.
TEST(TransferModels, MakeShortWorkOfUselessInputs)
{
    g05cbc(35);
    for (int round = 0; round < 10; ++round) {
        const Vector other = respond({0, 0, 0, 2}, {1.0}, {}, 0.0, 200);
        Vector xxy = respond({0, 0, 0, 2}, {0.0}, {}, 3.0, 200);
        // The output was made with a weight of 0 and is noise alone. Its input is replaced by one
        // from a separate draw, so whatever the fit finds between them is chance, and it must
        // still converge within 50 iterations.
        for (Integer t = 0; t < 200; ++t) xxy[2 * t] = other[2 * t];
        const Fit fit({1, 0, 0, 0, 0, 0, 0}, {{1, 1, 1, 3}}, {0.1, 0.1, 0.1, 0.1, 0.0}, xxy, Xel_Exact, 50, false,
                      1e-7);
        EXPECT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    }
}

// Inputs of each kind at once, in an order that mixes their places among the unknowns; the forecasts follow all of
// them.
TEST(TransferModels, KeepSeveralInputsApart)
{
    g05cbc(34);
    const Integer n = 200, steps = 4;
    // Three responses with noise of their own. The noises share the same phi, so their sum is
    // again an autoregression with 0.5, and their constants 0, 0 and 4 add up to 4.0. The extra
    // steps at the end are kept for the forecasts.
    const Vector one = respond({1, 0, 1, 3}, {1.5}, {0.5}, 0.0, n + steps),
                 two = respond({0, 0, 0, 2}, {-2.0}, {}, 0.0, n + steps),
                 three = respond({2, 1, 0, 2}, {0.7, -0.4}, {}, 4.0, n + steps);
    Vector xxy;
    for (Integer t = 0; t < n + steps; ++t) {
        // A row is the three inputs and then the sum of the three outputs, hence four values to a
        // row and the factor 4 below.
        for (const Vector* x : {&one, &two, &three}) xxy.push_back((*x)[2 * t]);
        xxy.push_back(one[2 * t + 1] + two[2 * t + 1] + three[2 * t + 1]);
    }
    const Xel_ArimaOrders noise = {1, 0, 0, 0, 0, 0, 0};
    const std::vector<Input> inputs = {{1, 0, 1, 3}, {0, 0, 0, 1}, {2, 1, 0, 2}};
    // The fit sees the first n rows only; the forecast gets all of xxy, whose last rows supply the
    // future inputs.
    Fit fit(noise, inputs, {0.1, 1.0, 0.1, -1.0, 0.5, 0.0, 0.0}, Vector(xxy.begin(), xxy.end() - 4 * steps));
    ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    // In the order of para: phi, omega and delta of the first input, omega of the second, both
    // omegas of the third, the constant. A mix-up between inputs would put a value such as -2.0 in
    // the wrong place.
    const double right[] = {0.5, 1.5, 0.5, -2.0, 0.7, -0.4, 4.0};
    for (int k = 0; k < 7; ++k) {
        EXPECT_NEAR(fit.para[k], right[k], 5 * fit.sd[k]) << k;
        EXPECT_LT(fit.sd[k], 0.25) << k;
    }
    const Vector estimates = fit.para;
    const Forecast next(noise, inputs, fit.para, xxy, n, steps);
    ASSERT_EQ(next.fail.code, XE_NOERROR) << next.fail.message;
    // The forecast works on fit.para itself and may move it, but by no more than a fraction of the
    // errors.
    for (int k = 0; k < 7; ++k) EXPECT_NEAR(fit.para[k], estimates[k], 0.1 * fit.sd[k]) << k;
    for (Integer k = 0; k < steps; ++k) {
        // zt has three columns and goes on past the observations, so this is the row of the k-th
        // forecast. The second input acts at once and without memory, which makes its part simply
        // its weight times its value.
        const double* const z = &next.options.zt[3 * (n + k)];
        EXPECT_NEAR(next.values[k], z[0] + z[1] + z[2] + next.options.noise[n + k], 1e-12);
        EXPECT_NEAR(z[1], fit.para[3] * xxy[4 * (n + k) + 1], 1e-13);
        EXPECT_NEAR(next.values[k], xxy[4 * (n + k) + 3], 5 * next.deviations[k]);
    }
}

// The series is the sum of its parts, and the residuals are what the model leaves of the noise.
TEST(TransferModels, TakeTheSeriesApart)
{
    g05cbc(32);
    const Integer n = 80;
    const Vector xxy = respond({2, 1, 1, 2}, {2.0, 0.8}, {0.6}, 3.0, n);
    const Fit fit({1, 0, 0, 0, 0, 0, 0}, {{2, 1, 1, 2}}, {0.1, 1.0, 0.1, 0.1, 0.0}, xxy);
    ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    const Xel_G13_Opt& o = fit.options;
    const double phi = fit.para[0], mean = fit.para[4];
    ASSERT_EQ(o.lenres, n);
    for (Integer t = 0; t < n; ++t) {
        // The response and the noise must add up to the output again. The noise includes the
        // constant, which is why mean is taken off before phi is applied.
        EXPECT_NEAR(o.zt[t] + o.noise[t], xxy[2 * t + 1], 1e-13);
        // Before the first observation there is no earlier noise, and its deviation counts as 0,
        // so the first residual is the whole deviation from the mean.
        const double before = t == 0 ? 0.0 : o.noise[t - 1] - mean;
        EXPECT_NEAR(o.res[t], o.noise[t] - mean - phi * before, 1e-12);
    }
    // The last b + q inputs, the last response and the last value of the noise about its mean.
    ASSERT_EQ(o.nsttf, 5);
    // The latest three inputs, the oldest first: enough to go on forecasting without the series,
    // as the delay of 2 and the one extra weight reach back no further.
    for (Integer k = 0; k < 3; ++k) EXPECT_EQ(o.sttf[k], xxy[2 * (n - 3 + k)]);
    EXPECT_EQ(o.sttf[3], o.zt[n - 1]);
    EXPECT_NEAR(o.sttf[4], o.noise[n - 1] - mean, 1e-13);
    EXPECT_EQ(fit.df, n - 5);
    EXPECT_EQ(o.tdcm, 5);
    // The correlations form a 5 by 5 matrix by rows, so i * 6 runs along its diagonal.
    for (Integer i = 0; i < 5; ++i) EXPECT_EQ(o.cm[i * 6], 1.0);
}

TEST(Forecasts, OfClassicalSeries)
{
    Vector para = {0.4, 0.55, 0.0};
    const Forecast next({0, 1, 1, 0, 1, 1, 12}, {}, para, passengers(), 144, 14);
    ASSERT_EQ(next.fail.code, XE_NOERROR) << next.fail.message;
    const double values[] = {6.1101630, 6.0535243, 6.1709113, 6.1993229, 6.2326652, 6.3686796, 6.5075045,
                             6.5029781, 6.3245050, 6.2090729, 6.0633251, 6.1677625, 6.2062395, 6.1496009};
    // Multiples of the standard error of one step. Each error goes on with weight 1 - 0.4 = 0.6,
    // so two steps have sqrt(1.36) = 1.16619 and twelve have sqrt(1 + 11 * 0.36) = 2.22711. At
    // step thirteen the season joins in with 0.6 + 0.45 = 1.05, giving sqrt(6.0625) = 2.46221.
    const double deviations[] = {1.0000006, 1.1661910, 1.3114883, 1.4422211, 1.5620505, 1.6733206, 1.7776395,
                                 1.8761669, 1.9697722, 2.0591266, 2.1447617, 2.2271064, 2.4622156, 2.6113993};
    for (int k = 0; k < 14; ++k) {
        EXPECT_NEAR(next.values[k], values[k], 2e-6) << k;
        EXPECT_NEAR(next.deviations[k] / std::sqrt(next.rms[0]), deviations[k], 2e-6) << k;
    }
}

// Everything about a random walk with drift, an autoregression and a seasonal difference is known.
TEST(Forecasts, HaveClosedForms)
{
    const Integer n = 24, steps = 6;
    Vector x(n);
    for (Integer t = 0; t < n; ++t) x[t] = std::cos(2.0 * t) + t % 4;
    // value and variance take k = 0 for the first step ahead, and the variance is in units of the
    // error variance. For the autoregression two steps give 1 + 0.64 = 1.64, and the formula has
    // (1 - 0.4096) / 0.36, the same. The seasonal case at k = 5 is x[21] + 0.5 with variance 2, as
    // a second year has begun.
    const struct {
        Xel_ArimaOrders orders;
        Vector para;
        double (*value)(const Vector& x, Integer step);
        double (*variance)(Integer step);
    } cases[] = {
        {{0, 1, 0, 0, 0, 0, 0},
         {0.5},
         [](const Vector& x, Integer k) { return x.back() + 0.5 * (k + 1); },
         [](Integer k) { return k + 1.0; }},
        {{1, 0, 0, 0, 0, 0, 0},
         {0.8, 2.0},
         [](const Vector& x, Integer k) { return 2.0 + std::pow(0.8, k + 1) * (x.back() - 2.0); },
         [](Integer k) { return (1 - std::pow(0.64, k + 1)) / 0.36; }},
        {{0, 0, 0, 0, 1, 0, 4},
         {0.25},
         [](const Vector& x, Integer k) { return x[20 + k % 4] + 0.25 * (k / 4 + 1); },
         [](Integer k) { return k / 4 + 1.0; }},
    };
    for (const auto& c : cases) {
        // Forecast wants a parameter vector it can write to, and the table is constant.
        Vector para = c.para;
        const Forecast next(c.orders, {}, para, x, n, steps);
        ASSERT_EQ(next.fail.code, XE_NOERROR) << next.fail.message;
        for (Integer k = 0; k < steps; ++k) {
            EXPECT_NEAR(next.values[k], c.value(x, k), 1e-13) << k;
            EXPECT_NEAR(next.deviations[k] * next.deviations[k] / next.rms[0], c.variance(k), 1e-12) << k;
            // Without inputs the noise is the whole series, so its continuation must be the
            // forecast itself.
            EXPECT_EQ(next.options.noise[n + k], next.values[k]);
        }
    }
}

// The response goes on as the recursion has it, and what isn't certain about the input adds to the variances.
TEST(Forecasts, FollowTheInputs)
{
    g05cbc(33);
    const Integer n = 60, steps = 5;
    const Xel_ArimaOrders noise = {1, 0, 0, 0, 0, 0, 0};
    const Vector xxy = respond({2, 1, 1, 2}, {2.0, 0.8}, {0.6}, 3.0, n + steps);
    Vector para = {0.5, 2.0, 0.8, 0.6, 3.0};
    const Forecast next(noise, {{2, 1, 1, 2}}, para, xxy, n, steps);
    ASSERT_EQ(next.fail.code, XE_NOERROR) << next.fail.message;
    const double* const z = next.options.zt;
    const auto x = [&](Integer t) { return xxy[2 * t]; };
    // The recursion runs through observations and forecasts alike, with the future inputs taken
    // from xxy. From t = 4 on it needs no input from before the series.
    for (Integer t = 4; t < n + steps; ++t)
        EXPECT_NEAR(z[t], 0.6 * z[t - 1] + 2.0 * x(t - 2) - 0.8 * x(t - 3), 1e-12) << t;
    for (Integer k = 0; k < steps; ++k) {
        EXPECT_NEAR(next.values[k], z[n + k] + next.options.noise[n + k], 1e-13);
        EXPECT_NEAR(next.values[k], xxy[2 * (n + k) + 1], 5 * next.deviations[k]);
    }

    // An uncertain input adds its own error variance times the squared weight: 0.7 * 4 = 2.8 at
    // each step if the input has no differences. As a random walk its errors pile up, and the
    // third step adds 3 * 2.8 = 8.4.
    for (const Integer differences : {0, 1}) {
        Vector simple = {0.5, 2.0, 3.0};
        const Forecast certain(noise, {{0, 0, 0, 1}}, simple, xxy, n, steps);
        const Forecast uncertain(noise, {{0, 0, 0, 1}}, simple, xxy, n, steps, 0.7, differences);
        for (Integer k = 0; k < steps; ++k)
            EXPECT_NEAR(std::pow(uncertain.deviations[k], 2) - std::pow(certain.deviations[k], 2),
                        0.7 * simple[1] * simple[1] * (differences ? k + 1 : 1), 1e-11)
                << k;
    }
}

// The options are listed before the parameters are looked at, and the model of an input that is a forecast needs its
// rows in parx.
TEST(Forecasts, TellWhatIsWrong)
{
    const xel::test::TemporaryFile file;
    const Xel_ArimaOrders orders = {1, 0, 0, 0, 0, 0, 0};
    Options options;
    options.list = TRUE;
    std::snprintf(options.outfile, sizeof options.outfile, "%s", file.name());
    Vector para = {0.5, 0.0, 0.0}, x(20, 1.0);
    double value = 0.0, deviation = 0.0, rms[2] = {};
    ErrorRecord fail;
    x[3] = 2.0;
    // An autoregression with a constant has two parameters but three are announced. The file must
    // hold the list of options all the same, so it has to be written before that check.
    g13bjc(&orders, 1, nullptr, para.data(), 3, 19, 1, x.data(), 1, rms, nullptr, 0, nullptr, 0, 0, &value, &deviation,
           &options, &fail);
    EXPECT_EQ(fail.code, XE_NPARA_MR_MT_INCONSIST);
    EXPECT_NE(file.text().find("Parameters to g13bjc"), std::string::npos);
    // Now the number of parameters is right, but two observations leave nothing over for the error
    // variance.
    g13bjc(&orders, 1, nullptr, para.data(), 2, 2, 1, x.data(), 1, rms, nullptr, 0, nullptr, 0, 0, &value, &deviation,
           &options, &fail);
    EXPECT_EQ(fail.code, XE_MAT_NOT_POS_DEF);

    Xel_TransfOrders transfer{};
    g13byc(2, &transfer, &fail);
    transfer.r[0] = 1;
    // Gives the input a model with two autoregressive parameters, while only one row is passed for
    // them. The variance in rms[0] is what marks the input as a forecast and makes its model
    // count.
    const Integer input_orders[7] = {2};
    rms[0] = 1.0;
    g13bjc(&orders, 2, &transfer, para.data(), 3, 9, 1, x.data(), 2, rms, input_orders, 1, para.data(), 1, 1, &value,
           &deviation, &options, &fail);
    EXPECT_EQ(fail.code, XE_2_INT_ARG_LT);
    EXPECT_TRUE(fail.says("nce")) << fail.message;

    // Inputs that are no forecasts need no models.
    rms[0] = 0.0;
    g13bjc(&orders, 2, &transfer, para.data(), 3, 9, 1, x.data(), 2, rms, nullptr, 1, nullptr, 1, 1, &value, &deviation,
           &options, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // Row 9, column 0 of two columns: the row after the nine observations. Future inputs have to
    // be numbers just like past ones, and the message names the place.
    x[18] = std::nan("");  // an input to come
    g13bjc(&orders, 2, &transfer, para.data(), 3, 9, 1, x.data(), 2, rms, nullptr, 1, nullptr, 1, 1, &value, &deviation,
           &options, &fail);
    EXPECT_TRUE(fail.says("xxy[9][0]")) << fail.message;
    g13bzc(&transfer);
}

// The workers go the same ways.
TEST(Forecasts, ComeFromWorkersToo)
{
    double factor[] = {0.5, 0.3}, determinant = 0.0;
    Integer status = 0;
    // Checks the recursion by hand: the last partial autocorrelation is the last coefficient, 0.3,
    // and the one before it 0.5 / (1 - 0.3). The determinant is the product of 1 less their
    // squares, and status is 1 for stable factors.
    g13aex(factor, 2, 1e-13, &determinant, &status);
    EXPECT_EQ(status, 1);
    // The partial autocorrelations are 0.3 and 0.5 / 0.7.
    EXPECT_NEAR(determinant, (1 - 0.09) * (1 - 0.25 / 0.49), 1e-15);

    const Xel_ArimaOrders orders = {1, 1, 1, 0, 1, 1, 4};
    const double phi = 0.5, theta = 0.3, seasonal = 0.4, none = 0.0;
    Vector para = {phi, theta, seasonal, 0.1}, x(30), values(9), deviations(9), scratch(20);
    for (int t = 0; t < 30; ++t) x[t] = std::sin(1.7 * t) + t % 4;
    const Forecast next(orders, {}, para, x, 30, 9);
    // Forecasts from the state that next left in sttf, without the series. The results are
    // compared for exact equality, so both ways have to do the same arithmetic in the same order;
    // rearranging one of them alone could break this.
    g13bhy(next.options.sttf, next.options.nsttf, 1, 1, 1, 0, 1, 1, 4, &phi, &theta, &none, &seasonal, 0.1, next.rms[0],
           9, values.data(), deviations.data(), 1, scratch.data(), scratch.data(), scratch.data());
    EXPECT_EQ(values, next.values);
    EXPECT_EQ(deviations, next.deviations);

    // A response of 0.6 times the last one, to an input two steps ago and, by -0.8, to the one before that.
    const double state[] = {99.0, 1.0, 2.0, 3.0, 10.0}, omega_delta[] = {99.0, 2.0, 0.8, 0.6}, future[] = {4.0, 5.0};
    g13bhx(state, 1, 3, scratch.data(), 4, scratch.data(), 2, omega_delta, 1, future, values.data(), 2);
    EXPECT_DOUBLE_EQ(values[0], 0.6 * 10 + 2 * 2.0 - 0.8 * 1.0);
    EXPECT_DOUBLE_EQ(values[1], 0.6 * values[0] + 2 * 3.0 - 0.8 * 2.0);
}

// A print function takes the place of the printout, and is told what each parameter is.
TEST(TransferModels, ReportTheirProgress)
{
    // Static, because a lambda that captures nothing is needed to make a plain function pointer,
    // and it can reach no other local variables. Their values outlast the test, so they are reset
    // before each run.
    static std::vector<Integer> kinds, series;
    static Integer iterations, endings;
    kinds.clear();
    iterations = endings = 0;
    const Vector xxy = respond({0, 1, 1, 2}, {2.0, 0.8}, {0.6}, 3.0, 80);
    const Xel_ArimaOrders orders = {1, 0, 1, 0, 0, 0, 0};
    Xel_TransfOrders transfer{};
    Options options;
    options.print_level = Xel_Soln_Iter;
    options.print_fun = [](const Xel_G13_Report* report, Xel_Comm* comm) {
        // The closing report is told from those of the iterations by this flag. It has standard
        // deviations but no kinds, so the function must return before it reads them.
        if (comm->solution_report) {
            ++endings;
            EXPECT_EQ(report->kind, nullptr);
            EXPECT_GT(report->sd[0], 0.0);
            return;
        }
        // The reports are numbered from -1, and the numbers rise by one to options.iter, which
        // makes options.iter + 2 in all.
        EXPECT_EQ(report->iter, iterations++ - 1);
        kinds.assign(report->kind, report->kind + report->nfree);
        series.assign(report->series, report->series + report->nfree);
    };
    ErrorRecord fail;
    g13byc(2, &transfer, &fail);
    transfer.b[0] = 0;
    transfer.q[0] = transfer.p[0] = 1;
    transfer.r[0] = 2;
    Vector para = {0.4, 0.1, 1.0, 0.1, 0.1, 0.0}, sd(6);
    // Each call takes up para, sd and options as the last one left them, so the runs below build
    // on each other and can't be reordered. rss begins at 7.5, a mark by which the failed run
    // further down shows that it was printed as it came in.
    const auto fit = [&] {
        double rss = 7.5, objf = 0, df = 0;
        g13bec(&orders, 2, &transfer, para.data(), static_cast<Integer>(para.size()), 80, xxy.data(), 2, sd.data(),
               &rss, &objf, &df, &options, &fail);
    };
    fit();
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // In the order of para: phi, theta, two omegas, the delta and the constant, so 6 marks an
    // omega, 7 a delta and 8 the constant. The second list names the input a parameter belongs to,
    // with 0 for the noise and the constant.
    EXPECT_EQ(kinds, (std::vector<Integer>{1, 2, 6, 6, 7, 8}));
    EXPECT_EQ(series, (std::vector<Integer>{0, 0, 1, 1, 1, 0}));
    EXPECT_EQ(iterations, options.iter + 2);
    EXPECT_EQ(endings, 1);

    // Without it the same goes to the file, and the arrays of the first run give way to new ones.
    const xel::test::TemporaryFile file;
    options.print_fun = nullptr;
    options.print_level = Xel_Soln_Iter_Full;
    options.list = TRUE;
    std::snprintf(options.outfile, sizeof options.outfile, "%s", file.name());
    fit();
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    const std::string text = file.text();
    // 80 observations less 6 parameters make the 74 degrees of freedom.
    for (const char* part :
         {"Parameters to g13bec", "criteria............... Xel_Exact    cfixed..................... FALSE",
          "Iter =   0     Residual =", "omega      series   1", "\nconstant             ",
          "The degrees of freedom =    74.00"})
        EXPECT_NE(text.find(part), std::string::npos) << part << "\n" << text;
    // The result is printed after a failure as well, then without standard deviations, as far as there are parameters.
    const std::size_t before = text.size();
    // One parameter too many for the model. The printout still has to list what belongs to the six
    // known places, and the element added to sd must stay untouched.
    para.push_back(0.0);
    sd.push_back(1.0);
    fit();
    EXPECT_EQ(fail.code, XE_NPARA_MR_MT_INCONSIST);
    EXPECT_NE(file.text().find("The number of iterations carried out is    0", before), std::string::npos);
    EXPECT_NE(file.text().find("\n   6 ", before), std::string::npos) << file.text();
    EXPECT_EQ(sd.back(), 1.0);
    EXPECT_NE(file.text().find(" 7.500000e+00", before), std::string::npos) << file.text();
    // The directory doesn't exist, so the file can't be opened. The wrong number of parameters is
    // still there, but the failure to open it is what has to be reported.
    std::snprintf(options.outfile, sizeof options.outfile, "/no such directory/file");
    fit();
    EXPECT_EQ(fail.code, XE_NOT_APPEND_FILE);
    g13bzc(&transfer);
}

TEST(TransferModels, RefuseWhatCanNotBeFitted)
{
    // pairs makes 20 rows of an input and an output. x, unknown and pairs are held by reference in
    // the table and must outlive it.
    const Vector x = passengers(), pairs(40, 1.0);
    Vector unknown = x;
    unknown[7] = std::nan("");
    // Each case breaks one rule. A period of 200 exceeds the 144 observations: as a seasonal
    // autoregression it can't be determined, as a difference it leaves no values at all. With phi
    // = theta = 0.3 the two factors cancel, so neither can be told from the other even at zero
    // iterations. A period of 2000000000 asks for more memory than can be had.
    const struct {
        Xel_ArimaOrders orders;
        std::vector<Input> inputs;
        Vector start;
        const Vector& series;
        Integer max_iter, code;
    } cases[] = {
        {{1, 0, 0, 0, 0, 0, 0}, {}, {1.2, 0.0}, x, 50, XE_ARIMA_TEST_FAILED},
        {{0, 0, 1, 0, 0, 0, 0}, {}, {1.0, 0.0}, x, 50, XE_ARIMA_TEST_FAILED},
        {{0, 1, 1, 0, 1, 1, 12}, {}, {0.1, 0.1, 0.0}, x, 1, XE_ITER_FAIL_NIT},
        {{0, 1, 1, 0, 1, 1, 12}, {}, {0.1, 0.0}, x, 50, XE_NPARA_MR_MT_INCONSIST},
        {{-1, 0, 1, 0, 0, 0, 0}, {}, {0.1, 0.1, 0.0}, x, 50, XE_ARIMA_INPUT},
        {{0, 0, 0, 1, 0, 0, 0}, {}, {0.1, 0.0}, x, 50, XE_ARIMA_INPUT},
        {{0, 0, 0, 1, 0, 0, 200}, {}, {0.1, 0.0}, x, 50, XE_MAT_NOT_POS_DEF},
        {{1, 0, 1, 0, 0, 0, 0}, {}, {0.3, 0.3, 0.0}, x, 0, XE_MAT_NOT_POS_DEF},
        {{0, 0, 0, 1, 0, 0, 2000000000}, {}, {0.1, 0.0}, x, 50, XE_ALLOC_FAIL},
        {{0, 0, 0, 0, 1, 0, 200}, {}, {0.0}, x, 50, XE_DIFORDER_LEN_INCONSIST},
        {{1, 0, 0, 0, 0, 0, 0}, {}, {0.1, 0.0}, unknown, 50, XE_2D_REAL_ARRAY_CONS},
        {{0, 144, 0, 0, 0, 0, 0}, {}, {0.0}, x, 50, XE_DIFORDER_LEN_INCONSIST},
        {{1, 0, 0, 0, 0, 0, 0}, {{0, 0, 1, 2}}, {0.1, 1.0, 1.2, 0.0}, pairs, 50, XE_DELTA_TEST_FAILED},
        {{1, 0, 0, 0, 0, 0, 0}, {{0, 0, 0, 4}}, {0.1, 1.0, 0.0}, pairs, 50, XE_INT_ARRAY_2},
        {{1, 0, 0, 0, 0, 0, 0}, {{0, -1, 0, 2}}, {0.1, 0.0}, pairs, 50, XE_INT_ARRAY_2},
    };
    for (const auto& c : cases) {
        // Only the code is compared, so a case passes on the first rule that the library finds
        // broken; one that broke several would depend on the order of its checks.
        const Fit fit(c.orders, c.inputs, c.start, c.series, Xel_Exact, c.max_iter);
        EXPECT_EQ(fit.fail.code, c.code) << fit.fail.message;
    }
}

}  // namespace
