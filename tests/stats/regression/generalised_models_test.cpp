// Generalised linear models with normal, binomial, Poisson and gamma errors.
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "support/temporary_file.hpp"
#include "xel/g02.h"
#include "xel/internal/g02.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;

// The numeric order matters: FindsTheMeansOfGroups casts a value to int to pick the expected
// residual of its family.
enum class Errors { normal, binomial, poisson, gamma };

// One problem for the fitting functions. The tests fill it by position and the Fit constructor
// unpacks it by position, so a member that is added or moved has to change in the structured
// binding as well.
struct Model {
    Errors errors;
    Xel_Link link;
    bool constant;
    Matrix<double> x;
    Vector y;
    // An empty wt or offset reaches the library as a null pointer. Trials are handed on for
    // binomial errors only, so the other families may carry them without effect.
    Vector wt = {}, offset = {}, trials = {};
    // A scale of 0 has it estimated from the data, and a tol of 0 selects the library's default
    // tolerance. The power of 0.5 turns Xel_Expo into a root link unless a test sets another.
    double power = 0.5, scale = 0.0, tol = 1e-13;
    Integer most_passes = 60, print_period = 0;
    std::string outfile = {};
    // Like tol, 0 here stands for the library's default.
    double rank_tolerance = 1e-10;
};

// Runs the fit in its constructor and keeps the results. Nothing is thrown when the library
// reports an error, so a test has to look at fail.code first. Results start as NAN or -1, so that
// one never written can't pass a comparison. The order of n and ip before the vectors matters,
// because the vectors' sizes are computed from them.
struct Fit {
    Integer n, ip, rank = -1;
    // Scale goes both ways: it starts as the model's value and is overwritten only by the normal
    // and gamma functions, which get its address.
    double dev = NAN, df = NAN, scale;
    // The covariances are one packed triangle, so 5 parameters need 5 * 6 / 2 = 15 elements. The
    // table v has one row of width() elements for each observation.
    Vector b, se, cov, v;
    ErrorRecord fail;

    // The constant counts as a parameter: the clinical trial with 4 variables gives ip = 4 + 1 =
    // 5, and v gets 9 * 12 = 108 elements.
    explicit Fit(const Model& model)
        : n(model.x.rows),
          ip(model.x.columns + model.constant),
          scale(model.scale),
          b(ip, NAN),
          se(ip, NAN),
          cov(ip * (ip + 1) / 2, NAN),
          v(n * width(), NAN)
    {
        const auto& [errors, link, constant, x, y, wt, offset, trials, power, given_scale, tol, most_passes, period,
                     file, eps] = model;
        // With the unused column in front, each fit also checks that the library honours sx and
        // steps through the rows by the full width of the data, not by the number of variables in
        // the model.
        Matrix<double> data(n, x.columns + 1);  // the first variable isn't in the model
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < x.columns; ++j) data(i, j + 1) = x(i, j);
        std::vector<Integer> sx(data.columns, 1);
        sx[0] = 0;
        // The argument has to be a reference: the pointer leads into the model's own vector, while
        // a copy would be gone before the library reads it.
        const auto optional = [](const Vector& values) { return values.empty() ? nullptr : values.data(); };
        // The four functions share their first and last arguments. What differs between families
        // sits in one place, after y and before the deviance, and is passed as the pack.
        const auto fit = [&](auto function, auto... arguments) {
            function(link, constant ? Xel_MeanInclude : Xel_MeanZero, n, data.elements.data(), data.columns,
                     data.columns, sx.data(), ip, y.data(), arguments..., &dev, &df, b.data(), &rank, se.data(),
                     cov.data(), v.data(), width(), tol, most_passes, period, file.c_str(), eps, &fail);
        };
        const double* const weights = optional(wt);
        const double* const offsets = optional(offset);
        // Only binomial errors take trials, which come ahead of the weights, and they have neither
        // scale nor power. Poisson errors take a power but no scale; normal and gamma errors take
        // both.
        if (errors == Errors::normal) fit(g02gac, weights, offsets, &scale, power);
        else if (errors == Errors::binomial) fit(g02gbc, trials.data(), weights, offsets);
        else if (errors == Errors::poisson) fit(g02gcc, weights, offsets, power);
        else fit(g02gdc, weights, offsets, &scale, power);
    }
    // Also the stride of v, which g02gnc and g02gkc need when they are given the table. The tests
    // read fitted values from column 1, residuals from column 4 and leverages from column 5.
    Integer width() const { return ip + 7; }
    double at(Integer i, Integer column) const { return v[i * width() + column]; }
};

// Turns a list of variables into a matrix with one row per observation. The first variable sets
// the number of rows, so there must be at least one and none of the others may be shorter.
Matrix<double> columns(const std::vector<Vector>& variables)
{
    Matrix<double> x(variables[0].size(), variables.size());
    for (Integer i = 0; i < x.rows; ++i)
        for (Integer j = 0; j < x.columns; ++j) x(i, j) = variables[j][i];
    return x;
}
Vector logarithms(Vector x)
{
    for (double& element : x) element = std::log(element);
    return x;
}

// The bound is relative, with a floor for values near 0: at 3e-7 an expected 0 allows 3e-10.
// Elements of a beyond the length of b are ignored, and a NAN in a fails. The ASSERT leaves only
// this function, so the calling test goes on.
void expect_close(const Vector& a, const Vector& b, double bound)
{
    ASSERT_GE(a.size(), b.size());
    for (std::size_t i = 0; i < b.size(); ++i) EXPECT_NEAR(a[i], b[i], bound * (1e-3 + std::fabs(b[i]))) << i;
}

const Vector doses{1.6907, 1.7242, 1.7552, 1.7842, 1.8113, 1.8369, 1.8610, 1.8839};
// Killed counts the deaths among the beetles at the same position. At the highest dose all 60 of
// 60 died, so the fits also meet an observation without survivors.
const Vector beetles{59, 60, 62, 56, 63, 59, 62, 60}, killed{6, 13, 18, 28, 52, 53, 61, 60};

// Dobson, An Introduction to Generalized Linear Models: a clinical trial, three outcomes by three treatments.
Model clinical_trial(Xel_Link link)
{
    // Each factor has indicators for its second and third level; the first is the baseline, and
    // outcomes vary fastest. Every treatment has 50 patients, so with a logarithmic link the last
    // two effects are 0. The first outcome has 18 + 20 + 25 = 63, which makes the constant log(63
    // / 3) = 3.0445, and the second effect is log(40 / 63) = -0.4543.
    return {Errors::poisson,
            link,
            true,
            columns({{0, 1, 0, 0, 1, 0, 0, 1, 0},
                     {0, 0, 1, 0, 0, 1, 0, 0, 1},
                     {0, 0, 0, 1, 1, 1, 0, 0, 0},
                     {0, 0, 0, 0, 0, 0, 1, 1, 1}}),
            {18, 17, 15, 20, 10, 20, 25, 13, 12}};
}

}  // namespace

// The results are those of another program, to its last digits.
TEST(GeneralisedModel, AgreesWithPublishedAnalyses)
{
    // The scale is 0 for Poisson and binomial errors, whose functions never touch it.
    struct Case {
        std::string name;
        Model model;
        Vector b, se;
        double dev, scale;
    };
    const Vector speed{4,  4,  7,  7,  8,  9,  10, 10, 10, 11, 11, 12, 12, 12, 12, 13, 13,
                       13, 13, 14, 14, 14, 14, 15, 15, 15, 16, 16, 17, 17, 17, 18, 18, 18,
                       18, 19, 19, 19, 20, 20, 20, 20, 20, 22, 23, 24, 24, 24, 24, 25};
    const Vector distance{2,  10, 4,  22, 16, 10, 18, 26, 34, 17, 28, 14, 20, 24, 28,  26, 34,
                          34, 46, 26, 36, 60, 80, 20, 26, 54, 32, 40, 32, 40, 50, 42,  56, 76,
                          84, 36, 46, 68, 32, 48, 52, 56, 64, 66, 54, 70, 92, 93, 120, 85};
    // Bliss's beetles, in Dobson as well; blood clotting times from McCullagh and Nelder, Generalized Linear Models;
    // and the stopping distances of cars.
    const Vector plasma = logarithms({5, 10, 15, 20, 30, 40, 60, 80, 100});
    const Vector first_lot{118, 58, 42, 35, 27, 25, 21, 19, 18}, second_lot{69, 35, 26, 21, 18, 16, 13, 12, 12};
    // The two empty lists stand for weights and offset, so that the group sizes land in trials.
    const auto mortality = [&](Xel_Link link) {
        return Model{Errors::binomial, link, true, columns({doses}), killed, {}, {}, beetles};
    };
    const auto clotting = [&](Xel_Link link, const Vector& lot) {
        return Model{Errors::gamma, link, true, columns({plasma}), lot};
    };
    const auto stopping = [&](Xel_Link link) { return Model{Errors::normal, link, true, columns({speed}), distance}; };
    // For normal errors the scale is the deviance over its degrees of freedom: 11353.52 / 48 =
    // 236.53 for the cars. That doesn't carry over to the gamma cases, where 81.05 / 7 is nowhere
    // near 0.00245.
    for (const Case& c : std::vector<Case>{
             {"trial",
              clinical_trial(Xel_Log),
              {3.0445224377234, -0.45425527227760, -0.29298712468147, 0, 0},
              {0.17089865185644, 0.20217075919385, 0.19274234515979, 0.2, 0.2},
              5.1291410770011,
              0},
             {"trial, root",
              clinical_trial(Xel_Sqrt),
              {4.614205598097572, -0.934235430493101, -0.626356237419606, -0.036053463009856, -0.054355565407943},
              {0.37267799624996, 0.40824829046386, 0.40824829046386, 0.40824829046386, 0.40824829046386},
              5.1107909210143,
              0},
             {"beetles, logistic",
              mortality(Xel_Logistic),
              {-60.717454561635, 34.270325734147},
              {5.1807114633408, 2.9121400706357},
              11.232231097419,
              0},
             {"beetles, probit",
              mortality(Xel_Probit),
              {-34.935258899176, 19.727934211321},
              {2.6479177986197, 1.4872350409038},
              10.119758113001,
              0},
             {"beetles, log-log",
              mortality(Xel_Compl),
              {-39.572310606137, 22.041169820758},
              {3.2402726196724, 1.7993551909811},
              3.4464387330244,
              0},
             {"clotting, first",
              clotting(Xel_Reci, first_lot),
              {-0.016554381726200, 0.015343114910325},
              {0.00092754913865820, 0.00041495964266634},
              81.053112076065,
              0.0024460362420933},
             {"clotting, second",
              clotting(Xel_Reci, second_lot),
              {-0.023908469798899, 0.023599213583103},
              {0.0013264573954560, 0.0005767841701638},
              72.592265113911,
              0.0018133468309126},
             {"clotting, logarithm",
              clotting(Xel_Log, first_lot),
              {5.50323022611988, -0.60191767132055},
              {0.19030092495971, 0.05530780304494},
              81.198990655384,
              0.024354384576027},
             {"cars",
              stopping(Xel_Iden),
              {-17.5790948905109, 3.9324087591241},
              {6.75844016937923, 0.41551277665712},
              11353.521051095,
              236.53168856448},
             {"cars, logarithm",
              stopping(Xel_Log),
              {2.241189546583704, 0.091681813973319},
              {0.20814568409271, 0.01028113733590},
              10904.610926887,
              227.17939347262},
             {"cars, root",
              stopping(Xel_Expo),
              {1.49942483184924, 0.31467397021212},
              {0.63861478707185, 0.03449402491788},
              10824.768440568,
              225.51600884048}}) {
        SCOPED_TRACE(c.name);
        const Fit fit(c.model);
        // Ends the whole test, not just this case: the later cases aren't tried after a failed
        // fit.
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        EXPECT_NEAR(fit.dev / c.dev, 1.0, 1e-11);
        expect_close(fit.b, c.b, 3e-7);  // the deviance is flat at its minimum
        expect_close(fit.se, c.se, 3e-7);
        // Where the expected scale is 0 the bound is 0 too, so the scale must come back exactly as
        // it went in.
        EXPECT_NEAR(fit.scale, c.scale, 3e-7 * c.scale);
        // Holds because these designs have full rank and no observation has weight 0; otherwise
        // the rank and the number of weighted observations would count.
        EXPECT_EQ(fit.df, fit.n - fit.ip);
    }

    const Fit fit(mortality(Xel_Logistic));
    // The squares of these residuals add up to the deviance of the logistic fit, 11.232.
    const Vector residuals{1.2836777036, 1.0596899945,  -1.1961122849, -1.5941243746,
                           0.6061405095, -0.1271583981, 1.2510710803,  1.5939850134};
    // They add up to 2, the number of parameters.
    const Vector leverages{0.2681404900, 0.3459322316, 0.3104606917, 0.2325275967,
                           0.2694221240, 0.2376360371, 0.1987544254, 0.1371264036};
    for (Integer i = 0; i < fit.n; ++i) {
        EXPECT_NEAR(fit.at(i, 4), residuals[i], 1e-6);
        EXPECT_NEAR(fit.at(i, 5), leverages[i], 1e-6);
    }
}

// The results are those of another program. No predictor that stays above 0 fits the last sample best.
TEST(GeneralisedModel, GammaErrorsMayScatterWidely)
{
    const Matrix<double> line = columns({{1, 2, 3, 4, 5, 6, 7, 8}});
    // These samples lead the fit close to where the link ends. In the last one the predictor at x
    // = 1 is -0.0286 + 0.0551 = 0.0266, a mean of about 37.7, and a slightly smaller constant
    // would take it below 0.
    const struct {
        Xel_Link link;
        Vector y, b;
    } cases[] = {{Xel_Sqrt, {13, 1, 10, 3, 25, 32, 45, 56}, {2.022180709403, 0.541015812603}},
                 {Xel_Sqrt, {16, 2, 22, 11, 4, 41, 1, 48}, {2.870900240122, 0.289021824856}},
                 {Xel_Iden, {15, 4, 20, 22, 18, 32, 62, 63}, {4.881816967699, 5.124854204256}},
                 {Xel_Reci, {16, 41, 9, 1, 1, 1, 4, 2}, {-0.028565004076, 0.055121604922}}};
    for (const auto& c : cases) {
        const Fit fit({Errors::gamma, c.link, true, line, c.y});
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << c.link << fit.fail.message;
        expect_close(fit.b, c.b, 1e-5);
    }
    EXPECT_EQ(Fit({Errors::gamma, Xel_Sqrt, true, line, {28, 1, 2, 24, 20, 56, 78, 233}}).fail.code,
              XE_VALUE_AT_BOUNDARY_D);
}

TEST(GeneralisedModel, OutcomesMayHaveRowsOfTheirOwn)
{
    // Admitted and rejected, men and women.
    const Fit admissions(
        {Errors::binomial, Xel_Compl, true, columns({{0, 0, 1, 1}}), {512, 0, 89, 0}, {}, {}, {512, 313, 89, 19}});
    ASSERT_EQ(admissions.fail.code, XE_NOERROR) << admissions.fail.message;
    // The complementary log-log link is log(-log(1 - p)), and 1 - p is the share of the rejected:
    // 313 of 825 and 19 of 108. The second coefficient is the difference between women and men.
    const double men = std::log(-std::log(313.0 / 825.0)), women = std::log(-std::log(19.0 / 108.0));
    expect_close(admissions.b, {men, women - men}, 1e-7);

    // The observations at x = 1 are split into 5400 successes in 5400 trials and none in 220000;
    // the other fit has them as 5400 in 225400. Only the estimates are compared, since the
    // deviance does depend on how trials are grouped.
    const Fit apart({Errors::binomial,
                     Xel_Logistic,
                     true,
                     columns({{0, 1, 1, 2, 3}}),
                     {440, 5400, 0, 10, 0},
                     {},
                     {},
                     {17000, 5400, 220000, 640000, 1500}});
    const Fit together({Errors::binomial,
                        Xel_Logistic,
                        true,
                        columns({{0, 1, 2, 3}}),
                        {440, 5400, 10, 0},
                        {},
                        {},
                        {17000, 225400, 640000, 1500}});
    ASSERT_EQ(apart.fail.code, XE_NOERROR) << apart.fail.message;
    expect_close(apart.b, together.b, 1e-7);
}

// Where the variables only tell groups apart, the fitted values are the means of the groups, whatever the link.
TEST(GeneralisedModel, FindsTheMeansOfGroups)
{
    // Rows 0 to 2 form one group and rows 3 to 6 the other. Row 7 has weight 0 and NAN for its y,
    // so any use of it would spread to the results. There is no constant, as the two indicators
    // already add up to 1.
    const Matrix<double> groups = columns({{1, 1, 1, 0, 0, 0, 0, 1}, {0, 0, 0, 1, 1, 1, 1, 0}});
    const Vector y{0.01, 0.02, 0.06, 0.04, 0.10, 0.25, 0.0, NAN}, wt{1, 1, 1, 1, 2, 1, 0.5, 0};
    // The second mean is weighted: 0.04 + 2 * 0.10 + 0.25 + 0.5 * 0 = 0.49 over a total weight of
    // 4.5, about 0.109.
    const double means[] = {0.03, (0.04 + 0.2 + 0.25) / 4.5};
    for (const Errors errors : {Errors::normal, Errors::binomial, Errors::poisson, Errors::gamma}) {
        const bool counts = errors == Errors::binomial;
        // Relies on the constants of the links being consecutive, from Xel_Logistic to Xel_Compl
        // for binomial errors and from Xel_Expo to Xel_Reci for the others.
        for (Xel_Link link = counts ? Xel_Logistic : Xel_Expo; link <= (counts ? Xel_Compl : Xel_Reci); ++link) {
            SCOPED_TRACE(testing::Message() << "family " << static_cast<int>(errors) << ", link " << link);
            Matrix<double> x = groups;
            x(7, 0) = NAN;  // of the observation without weight
            const Fit fit({errors, link, false, x, y, wt, {}, Vector(8, 1.0)});
            ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
            // Seven observations with weight less two parameters; row 7 doesn't count.
            EXPECT_EQ(fit.df, 5.0);
            double leverage = 0.0;
            for (Integer i = 0; i < 7; ++i) {
                EXPECT_NEAR(fit.at(i, 1), means[i >= 3], 1e-7);
                leverage += fit.at(i, 5);
            }
            // The leverages add up to the number of parameters estimated.
            EXPECT_NEAR(leverage, 2.0, 1e-13);
            const double mean = means[1];  // what a y of 0 leaves of it, by family
            // In the order of Errors. Row 6 has y = 0 and weight 0.5, so for Poisson errors the
            // residual is -sqrt(2 * 0.109) = -0.467, times sqrt(0.5) = -0.330. For gamma errors
            // the -3 doesn't depend on the mean.
            const double residuals[] = {-mean, -std::sqrt(-2.0 * std::log1p(-mean)), -std::sqrt(2.0 * mean), -3.0};
            EXPECT_NEAR(fit.at(6, 4), std::sqrt(wt[6]) * residuals[static_cast<int>(errors)], 1e-7);
            for (const Integer j : {0, 1, 3, 4, 5}) EXPECT_EQ(fit.at(7, j), 0.0);
        }
    }

    // An offset in the predictor multiplies the mean.
    Vector times(8), offset(8);
    // Sets the time as well as its logarithm: the times run from 1 to 8.
    for (Integer i = 0; i < 8; ++i) offset[i] = std::log(times[i] = 1.0 + i);
    const Fit rates({Errors::poisson, Xel_Log, false, groups, {3, 1, 4, 1, 5, 9, 2, 6}, {}, offset});
    // The estimate is the logarithm of events over time. Row 7 now counts, so the first group has
    // 3 + 1 + 4 + 6 = 14 events in 1 + 2 + 3 + 8 = 14 units of time, a rate of 1.
    EXPECT_NEAR(std::exp(rates.b[0]), 14.0 / (1 + 2 + 3 + 8), 1e-9);
    EXPECT_NEAR(std::exp(rates.b[1]), 17.0 / (4 + 5 + 6 + 7), 1e-9);
}

// Effects of rows and columns, which the constant leaves undetermined, beside a design coded for effects that sum to 0.
// With the default tolerance, too, where rounding errors change the deviance by more: over many observations, and with
// large means.
TEST(GeneralisedModel, EndsAtRoundingErrors)
{
    const Integer n = 100000;
    Matrix<double> x(n, 1);
    Vector y(n);
    for (Integer i = 0; i < n; ++i) {
        x(i, 0) = std::sin(i);
        // Sines give a scatter that is the same in every run. The product starts with 7.0, so it
        // is computed in floating point; i * i alone would reach 1e10, too much for 32 bits. Each
        // y is at least 2, as exp(0.7) is just above 2.
        y[i] = std::floor(std::exp(1.0 + 0.3 * x(i, 0)) + 3.0 * std::fabs(std::sin(7.0 * i * i)));
    }
    for (const Xel_Link link : {Xel_Log, Xel_Sqrt, Xel_Reci}) {
        Model model{Errors::poisson, link, true, x, y};
        model.tol = 0.0;
        // Few passes, so that a fit which goes on chasing rounding errors fails instead of ending
        // late.
        model.most_passes = 10;
        const Fit fit(model);
        EXPECT_EQ(fit.fail.code, XE_NOERROR) << link;
    }
    // With normal errors an observation may be negative even though the logarithmic link keeps
    // every fitted value above 0.
    Model growth{Errors::normal, Xel_Log, true, columns({{1, 2, 3, 4, 5, 6}}), {-1, 5, 7, 16, 30, 70}};
    growth.tol = 0.0;
    EXPECT_EQ(Fit(growth).fail.code, XE_NOERROR);
}

TEST(GeneralisedModel, HandlesModelsShortOfFullRank)
{
    Matrix<double> x(12, 5), coded(12, 3);
    for (Integer i = 0; i < 12; ++i) {
        // Two indicators for rows and three for columns: observation 7 gets variable 1 for its row
        // and variable 2 + 3 % 3 = 2 for its column.
        x(i, i % 2) = x(i, 2 + i / 2 % 3) = 1.0;
        // Here the last level of each factor is minus the sum of the others, so these three
        // variables and the constant span the same space as the five indicators and the constant.
        coded(i, 0) = x(i, 0) - x(i, 1);
        coded(i, 1) = x(i, 2) - x(i, 4);
        coded(i, 2) = x(i, 3) - x(i, 4);
    }
    const Vector y{3, 1, 4, 1, 5, 9, 2, 6, 5, 3, 5, 8};
    Fit fit({Errors::poisson, Xel_Log, true, x, y});
    const Fit reference({Errors::poisson, Xel_Log, true, coded, y});
    ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    // Six parameters, less one for each of the two sets of indicators that add up to the constant.
    EXPECT_EQ(fit.rank, 4);
    // Deviance and leverages depend only on the space the variables span, not on the coding, so
    // the two fits must agree.
    EXPECT_NEAR(fit.dev, reference.dev, 1e-11);
    for (Integer i = 0; i < 12; ++i) EXPECT_NEAR(fit.at(i, 5), reference.at(i, 5), 1e-7);

    // Parameters are the constant, two rows and three columns. The array sums holds two
    // constraints side by side, one column each: parameters 1 and 2 add up to 0, and so do 3, 4
    // and 5.
    const double difference[] = {0, 1, -1, 0, 0, 0}, sums[] = {0, 0, 1, 0, 1, 0, 0, 1, 0, 1, 0, 1};
    Boolean estimable;
    double value, error, t;
    // This has to come before g02gkc, which replaces the estimates and covariances read here. The
    // two row effects are b and -b in the other coding, so their difference is 2 * b[1], with
    // twice its standard error.
    g02gnc(6, fit.rank, fit.b.data(), fit.cov.data(), fit.v.data(), fit.width(), difference, &estimable, &value, &error,
           &t, 0.0, &fit.fail);
    EXPECT_TRUE(estimable);
    EXPECT_NEAR(value, 2.0 * reference.b[1], 1e-7);
    EXPECT_NEAR(error, 2.0 * reference.se[1], 1e-7);
    // Two constraints make up for the rank of 4 out of 6. Afterwards the estimates are those of
    // the coded design; parameters 2 and 5 are skipped below because they follow from the
    // constraints.
    g02gkc(6, 2, fit.v.data(), fit.width(), sums, 2, fit.b.data(), 1.0, fit.se.data(), fit.cov.data(), &fit.fail);
    ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    expect_close({fit.b[0], fit.b[1], fit.b[3], fit.b[4]}, reference.b, 1e-6);
    expect_close({fit.se[0], fit.se[1], fit.se[3], fit.se[4]}, reference.se, 1e-6);

    // The default tolerance knows that rounding errors grow with the observations.
    Model groups{Errors::poisson, Xel_Log, true, Matrix<double>(1000, 3), Vector(1000)};
    for (Integer i = 0; i < 1000; ++i) {
        groups.x(i, i % 3) = 1.0;
        groups.y[i] = 1 + i % 7;
    }
    groups.rank_tolerance = 0.0;
    const Fit many(groups);
    EXPECT_EQ(many.fail.code, XE_NOERROR) << many.fail.message;
    EXPECT_EQ(many.rank, 3);
}

TEST(GeneralisedModel, JudgesVariablesWhateverTheirUnits)
{
    // A date within a year, written yyyymmdd; seconds since 1970; an amount; and three groups, with one indicator too
    // many or without it.
    const Integer n = 600;
    for (const bool too_many : {false, true}) {
        // With the constant there are 6 parameters, or 7 when the third group has its own
        // indicator. The rank has to be 6 either way.
        Model far{Errors::poisson, Xel_Log, true, Matrix<double>(n, 5 + too_many), Vector(n)};
        far.rank_tolerance = 0.0;
        for (Integer i = 0; i < n; ++i) {
            // Month 1 to 12 and day 1, 8, 15 or 22: i = 13 gives 20230208. Such a variable changes
            // little compared with its size, which is what makes it look like a multiple of the
            // constant.
            far.x(i, 0) = 20230000.0 + 100.0 * (1 + i % 12) + 1 + i * 7 % 28;
            far.x(i, 1) = 1.7e9 + std::floor(86400.0 * std::fmod(0.618034 * i, 1.0));
            far.x(i, 2) = 5e9 + std::floor(1e5 * std::fmod(0.41421 * i, 1.0));
            if (i % 3 < 2 + too_many) far.x(i, 3 + i % 3) = 1.0;
            far.y[i] = std::floor(5.0 + 3.0 * std::sin(0.01 * far.x(i, 0)) + i % 3 + 3.0 * std::fmod(0.7 * i * i, 1.0));
        }
        Model near = far;
        for (Integer i = 0; i < n; ++i) {
            // The three variables are whole numbers that a double holds exactly, so nothing is
            // lost here. The shifts go into the constant, which is why b[0] isn't compared below.
            near.x(i, 0) -= 20230000.0;
            near.x(i, 1) -= 1.7e9;
            near.x(i, 2) -= 5e9;
        }
        const Fit fit(far), centred(near);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        EXPECT_EQ(fit.rank, 6);
        EXPECT_EQ(centred.rank, 6);
        EXPECT_NEAR(fit.dev, centred.dev, 1e-8 * centred.dev);
        for (int j = 1; j <= 3; ++j) {
            EXPECT_NEAR(fit.b[j], centred.b[j], 1e-6 * centred.se[j]) << j;
            EXPECT_NEAR(fit.se[j], centred.se[j], 1e-6 * centred.se[j]) << j;
        }
    }
}

// Where rounding errors of the predictors would change the deviance by more than the default tolerance.
TEST(GeneralisedModel, LevelOfTheVariablesDoesNotMatter)
{
    Model model{Errors::binomial, Xel_Logistic, true, columns({doses}), killed};
    model.trials = beetles;
    model.tol = model.rank_tolerance = 0.0;
    model.most_passes = 10;
    // Multiples of 1 / 1024 survive the largest level exactly, because doubles near 1e12 are 1 /
    // 8192 apart. With the raw doses the shifted model would be a different one. The first dose
    // becomes 1731 / 1024 = 1.6904.
    for (double& dose : model.x.elements) dose = std::round(1024.0 * dose) / 1024.0;
    const Fit near(model);
    for (const double level : {1e6, 1.7e9, 1e12}) {
        Model far = model;
        for (double& dose : far.x.elements) dose += level;
        const Fit fit(far);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << level << fit.fail.message;
        EXPECT_NEAR(fit.dev, near.dev, 1e-12 * near.dev) << level;
        // Only the slope is compared; the constant takes up the level times the slope.
        EXPECT_NEAR(fit.b[1], near.b[1], 1e-10 * near.b[1]) << level;
        EXPECT_NEAR(fit.se[1], near.se[1], 1e-6 * near.se[1]) << level;
    }
}

// Of amounts in a large unit, and of weights that are small: the deviance is small as well, but no less accurate.
TEST(GeneralisedModel, AmountsAndWeightsMayBeSmall)
{
    Model trial = clinical_trial(Xel_Log), root = clinical_trial(Xel_Sqrt);
    root.y[4] = 0.0;
    for (Model model : {trial, root}) {
        model.tol = 1e-8;
        model.most_passes = 10;
        const Fit fit(model);
        Model amounts = model, gamma = model;
        for (double& y : amounts.y) y *= 1e-12;
        const Fit small(amounts);
        ASSERT_EQ(small.fail.code, XE_NOERROR) << small.fail.message;
        // Under the logarithmic link a factor on y only moves the constant, while under the root
        // link every coefficient scales with sqrt(1e-12) = 1e-6. The loop starts at 1 to leave out
        // the constant.
        const double unit = model.link == Xel_Log ? 1.0 : 1e-6;
        for (int j = 1; j < 5; ++j) EXPECT_NEAR(small.b[j] / unit, fit.b[j], 1e-3 * fit.se[j]) << j;

        gamma.errors = Errors::gamma;
        // Lifts the count set to 0 above, so that each y is positive for the gamma errors.
        for (double& y : gamma.y) y += 1.0;
        const Fit equal(gamma);
        // Assigned only after the fit with equal weights of 1. A factor common to all weights
        // cancels in the estimates, so both fits must agree.
        gamma.wt.assign(gamma.y.size(), 1e-12);
        const Fit light(gamma);
        for (int j = 1; j < 5; ++j) EXPECT_NEAR(light.b[j], equal.b[j], 1e-3 * equal.se[j]) << j;
    }
}

TEST(GeneralisedModel, UnitOfNormalObservationsDoesNotMatter)
{
    Model model{Errors::normal, Xel_Log, true, columns({{0, 1, 2, 3, 4, 5}}), {7, 7, 2, 3, 20, 96}};
    const Fit fit(model);
    ASSERT_EQ(fit.fail.code, XE_NOERROR);
    EXPECT_NEAR(fit.b[1], 1.570, 1e-3);
    // The squares of observations near 1e170 overflow and those near 1e-170 underflow, so the
    // library can't work with plain sums of squares. The unit only moves the constant; the slope
    // and its standard error stay.
    for (const double unit : {1e-9, 1e9, 1e-170, 1e170}) {
        Model other = model;
        for (double& y : other.y) y *= unit;
        const Fit scaled(other);
        ASSERT_EQ(scaled.fail.code, XE_NOERROR) << unit << scaled.fail.message;
        EXPECT_NEAR(scaled.b[1], fit.b[1], 1e-6) << unit;
        EXPECT_NEAR(scaled.se[1], fit.se[1], 1e-6) << unit;
    }

    // A perfect fit leaves rounding errors, whose squares may be large.
    for (Integer i = 0; i < 6; ++i) model.y[i] = 1e12 * std::exp(0.25 * i);
    model.tol = 0.0;
    const Fit perfect(model);
    EXPECT_EQ(perfect.fail.code, XE_NOERROR) << perfect.fail.message;
    EXPECT_NEAR(perfect.b[1], 0.25, 1e-14);
}

// The same model by columns, and through the engines with the functions of the family.
TEST(GeneralisedModel, IsTheSameInEveryForm)
{
    Model model = clinical_trial(Xel_Log);
    // One weight is 0, which leaves the 8 effective observations passed to the engines below.
    model.wt = {1, 2, 1, 0, 1, 1, 3, 1, 1};
    const Fit fit(model);
    ASSERT_EQ(fit.fail.code, XE_NOERROR);
    const Integer n = fit.n, m = 4, ip = 5;
    const std::vector<Integer> all(m, 1);
    Vector x;
    // Variable by variable, as the forms by columns expect; the matrix of the model is stored by
    // rows.
    for (Integer j = 0; j < m; ++j)
        for (Integer i = 0; i < n; ++i) x.push_back(model.x(i, j));
    Vector b(ip), se(ip), cov(ip * (ip + 1) / 2), v(n * (ip + 7)), wk((ip * ip + 3 * ip + 22) / 2);
    double dev;
    Integer df, rank, ifail = 1;
    // The limit of 60 passes and the tolerance of 1e-10 repeat the defaults of Model, so that both
    // forms are asked for the same fit.
    g02gcf_f("L", "M", "N", "W", n, x.data(), n, m, all.data(), ip, model.y.data(), model.wt.data(), 0.0, &dev, &df,
             b.data(), &rank, se.data(), cov.data(), v.data(), n, model.tol, 60, 0, 1e-10, wk.data(), &ifail);
    ASSERT_EQ(ifail, 0);
    EXPECT_NEAR(dev, fit.dev, 1e-12);
    expect_close(b, fit.b, 1e-12);
    expect_close(cov, fit.cov, 1e-12);
    // The table by columns has its strides swapped: element (i, j) is at j * n + i instead of i *
    // width() + j.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < 6; ++j) EXPECT_NEAR(v[j * n + i], fit.at(i, j), 1e-11);

    Vector fv(n), eta(n), rvar(n), dmu(n), t(n), offset(n), q(n * ip), h(n), covariances(cov.size());
    double power = 1.0;
    Boolean svd;
    Integer passes, ierr;
    // Provides the starting fitted values and predictors, which the engine reads and then
    // replaces, so it has to run first.
    g02gcu(n, 'L', 1.0, model.y.data(), fv.data(), eta.data(), model.wt.data(), 8, 1.0, 1.0);
    // The engine knows the family only through these functions: g02gcy gives fitted values, g02gcx
    // their derivatives and g02gcv the deviance of an observation.
    g02gbz(g02gcy, g02gcx, g02gcv, g02gcw, 'L', Xel_MeanInclude, 'W', n, model.x.elements.data(), m, m, all.data(),
           model.y.data(), t.data(), model.wt.data(), 8, &dev, &rank, b.data(), ip, fv.data(), eta.data(), rvar.data(),
           dmu.data(), offset.data(), q.data(), ip, &power, &svd, model.tol, 60, &passes, 0, nullptr, 1e-10, wk.data(),
           &ierr);
    EXPECT_EQ(ierr, 0);
    // Equality is exact here and for the covariances and leverages, so g02gcc has to do the same
    // arithmetic in the same order as these calls. The forms by columns get a tolerance.
    EXPECT_EQ(b, fit.b);
    // This and g02gbs work from what the engine left in q, svd and rank, so they belong between it
    // and the next engine call, which overwrites them.
    g02gbt(Xel_MeanInclude, n, m, model.x.elements.data(), m, all.data(), ip, q.data(), ip, svd, rank, dmu.data(),
           h.data(), wk.data());
    g02gbs(ip, rank, svd, q.data(), ip, covariances.data(), wk.data());
    EXPECT_EQ(covariances, fit.cov);
    for (Integer i = 0; i < n; ++i) EXPECT_EQ(h[i], fit.at(i, 5));

    // Starts afresh: fv and eta still hold the finished fit, from which the second engine would
    // have nothing left to do.
    g02gcu_f(n, "L", 1.0, model.y.data(), fv.data(), eta.data(), model.wt.data(), 8, 1.0, 1.0, 1);
    q.resize(n * ip);
    g02gbz_f(g02gcy_f, g02gcx_f, g02gcv_f, g02gcw_f, "L", "M", "W", n, x.data(), n, m, all.data(), model.y.data(),
             t.data(), model.wt.data(), 8, &dev, &rank, b.data(), ip, fv.data(), eta.data(), rvar.data(), dmu.data(),
             offset.data(), q.data(), n, 1.0, &svd, model.tol, 60, &passes, 0, 1e-10, wk.data(), &ierr);
    EXPECT_EQ(ierr, 0);
    expect_close(b, fit.b, 1e-12);
}

TEST(GeneralisedModel, TellsHowItFails)
{
    const auto code = [](const Model& model) { return Fit(model).fail.code; };
    const Matrix<double> line = columns({{1, 2, 3, 4, 5, 6}});

    // The success is certain from some x on, so that the estimates grow without end.
    EXPECT_EQ(code({Errors::binomial, Xel_Logistic, true, line, {0, 0, 0, 1, 1, 1}, {}, {}, Vector(6, 1.0)}),
              XE_VALUE_AT_BOUNDARY_B);
    // A rising line close to five zeros and a 50 falls below 0 for small x, where a Poisson mean
    // can't go.
    EXPECT_EQ(code({Errors::poisson, Xel_Iden, true, line, {0, 0, 0, 0, 0, 50}}), XE_VALUE_AT_BOUNDARY_C);

    Model model{Errors::poisson, Xel_Log, true, line, {1, 2, 2, 5, 4, 9}};
    model.most_passes = 1;
    const Fit hasty(model);
    EXPECT_EQ(hasty.fail.code, XE_LSQ_ITER_NOT_CONV);
    EXPECT_TRUE(hasty.fail.says("in 1 iterations")) << hasty.fail.message;
    // Running out of passes still leaves standard errors, unlike a refused argument.
    EXPECT_GT(hasty.se[1], 0.0);

    // Two observations and two parameters fit exactly, with a slope of log(2 / 1). The error tells
    // that no degrees of freedom remain, yet the estimates are there to use.
    const Fit saturated({Errors::gamma, Xel_Log, true, columns({{1, 2}}), {1, 2}});
    EXPECT_EQ(saturated.fail.code, XE_ZERO_DOF_ERROR);
    EXPECT_EQ(saturated.df, 0.0);
    EXPECT_NEAR(saturated.b[1], std::log(2.0), 1e-12);

    // Spoils a fresh model of six observations with 2 trials each, and checks both the code and
    // that the message names the culprit.
    const auto refused = [&](auto spoil, Integer expected, const char* text) {
        Model bad{Errors::binomial, Xel_Probit, true, line, {0, 1, 1, 2, 1, 2}, {}, {}, Vector(6, 2.0)};
        spoil(bad);
        const Fit fit(bad);
        EXPECT_EQ(fit.fail.code, expected);
        EXPECT_TRUE(fit.fail.says(text)) << fit.fail.message;
    };
    refused([](Model& m) { m.y[3] = 3.0; }, XE_2_REAL_ARG_GT, "binom_t[3]");
    // A NAN compares false with everything, so the check in the library has to be one that a NAN
    // fails as well.
    refused([](Model& m) { m.trials[2] = NAN; }, XE_REAL_ARG_LT, "binom_t[2]");
    // Element 1 has more successes than trials and element 3 a negative weight; the lower index is
    // the one reported.
    refused([](Model& m) { m.y[1] = 3.0, m.wt = {1, 1, 1, -1, 1, 1}; }, XE_2_REAL_ARG_GT, "y[1]");  // the first fault
    refused([](Model& m) { m.link = Xel_Log; }, XE_BAD_PARAM, "link");
    refused([](Model& m) { m.tol = -1.0; }, XE_REAL_ARG_LT, "tol");
    // One observation with weight can't determine two parameters, though there are six rows.
    refused([](Model& m) { m.wt = {1, 0, 0, 0, 0, 0}; }, XE_IP_GT_OBSERV, "effective");
    refused([](Model& m) { m.outfile = "stdin"; }, XE_NOT_APPEND_FILE, "stdin");
    refused([](Model& m) { m.outfile = std::string(600, 'x'); }, XE_NOT_APPEND_FILE, "xxx");
    refused([](Model& m) { m.errors = Errors::poisson, m.link = Xel_Expo, m.power = 0.0; }, XE_REAL_ENUM_ARG_CONS,
            "ex_power");
    refused([](Model& m) { m.errors = Errors::gamma, m.link = Xel_Log, m.y[1] = -1.0; }, XE_REAL_ARG_LT, "y[1]");
    refused([](Model& m) { m.errors = Errors::normal, m.link = Xel_Iden, m.y[1] = NAN; }, XE_REAL_ARRAY_CONS, "y[1]");
}

TEST(GeneralisedModel, ReportsItsPasses)
{
    const TemporaryFile file;
    Model model = clinical_trial(Xel_Log);
    model.print_period = 2;
    model.outfile = file.name();
    model.tol = 1e-8;
    const Fit fit(model);
    const std::string text = file.text();
    // Found at position 0, so nothing comes before the second pass: the first one isn't printed.
    EXPECT_EQ(text.find("Iteration 2   Deviance =   5.12915e+00\nbeta[  0] =   3.04451e+00\nbeta[  1] ="), 0u) << text;
    EXPECT_NE(text.find("\nIteration 4   Deviance =   5.12914e+00\n"), std::string::npos);
    EXPECT_EQ(text.find("Iteration 3"), std::string::npos);
}

// Where the links end, and that their derivatives are those of the fitted values.
TEST(Links, KnowTheirRange)
{
    // The letters G, P and C are links of binomial errors, the others those of g02gcy. With E the
    // mean is eta to the power 1 / power: at 0.5 an eta of -3 gives 9, at 0.4 an eta of -1 has no
    // real 2.5th power, and at -1 an eta of 0 divides by 0.
    const struct {
        char link;
        double power, eta;
        // The limits follow from the precision of doubles. The logarithmic one is that of the
        // smallest normal number, exp(-708.396), and holds on both sides. For C, exp(3.61) =
        // 36.97, and exp(-36.97) is less than 1 can be told apart by.
        bool accepted;
    } cases[] = {{'L', 0, 708.3964185322641, true},
                 {'L', 0, 708.3965, false},
                 {'L', 0, -708.3965, false},
                 {'R', 0, 0.0, false},
                 {'R', 0, -2.0, true},
                 {'E', 0.5, -3.0, true},
                 {'E', 2, 0.0, false},
                 {'E', 0.4, 0.0, true},
                 {'E', 0.4, -1.0, false},
                 {'E', -1, 0.0, false},
                 {'G', 0, 36.7, true},
                 {'G', 0, -36.74, false},
                 {'P', 0, -8.1, true},
                 {'P', 0, -8.3, false},
                 {'C', 0, 3.6, true},
                 {'C', 0, 3.61, false},
                 {'C', 0, -36.74, false},
                 {'I', 0, 1e300, true},
                 {'S', 0, -4.0, true},
                 {'L', 0, NAN, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.link << " " << c.eta);
        double eta = c.eta, fv = 0.0, trials = 4.0, power = c.power;
        const bool counts = std::string("GPC").find(c.link) != std::string::npos;
        const Xel_GlmFitted fitted = counts ? g02gby : g02gcy;
        // Neither 0 nor 1, so that the function has to set it.
        Integer ok = -1;
        fitted(1, c.link, &eta, &fv, &trials, &power, nullptr, 1, &ok);
        EXPECT_EQ(ok, c.accepted);
        // Leaves out rejected predictors, those so far out that differences say little, and 0,
        // where a step to one side may leave the range.
        if (!c.accepted || std::fabs(c.eta) > 5.0 || c.eta == 0.0) continue;
        const double step = 1e-5;
        // A central difference, with an error of the order of the squared step, 1e-10. Both points
        // need their own number of trials.
        double next[] = {eta + step, eta - step}, values[2], two_trials[] = {4.0, 4.0}, derivative;
        fitted(2, c.link, next, values, two_trials, &power, nullptr, 2, &ok);
        (counts ? g02gbx : g02gcx)(1, c.link, &eta, &trials, &derivative, power, nullptr, 1);
        EXPECT_NEAR(derivative, (values[0] - values[1]) / (2.0 * step), 1e-8 * (1.0 + std::fabs(derivative)));
    }
    double trials = 4.0, flag = 0.0;
    // The fitted value comes first, then the observation: 2 fitted and 0 seen in 4 trials give 2 *
    // 4 * log(4 / 2).
    EXPECT_NEAR(g02gbv(2.0, 0.0, &trials), 8.0 * std::log(2.0), 1e-15);
    EXPECT_NEAR(g02gcv(2.0, 5.0, &flag), 2.0 * (5.0 * std::log(2.5) - 3.0), 1e-14);
    // About the squared difference over the mean, 1 / 1e9. The two terms of the plain formula are
    // near 1 and nearly cancel, which would leave errors around 1e-16, more than the bound allows.
    EXPECT_NEAR(g02gcv(1e9, 1e9 + 1.0, &flag), 1e-9, 1e-17);
    // For a fitted value of 0 the result alone looks like a perfect fit; the failure shows only in
    // flag, which a caller has to read.
    EXPECT_EQ(g02gdv(0.0, 1.0, &flag), 0.0);
    EXPECT_EQ(flag, -1.0);
}
