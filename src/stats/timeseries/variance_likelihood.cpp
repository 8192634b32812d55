/*
 * Computes the residuals, the variances, the likelihood value and its gradient in one pass over
 * the observations. find_likelihood picks a version of follow_variances, which gets the residuals
 * from find_residuals and then, for each observation, builds the variance and its slopes from the
 * lagged ones and adds to the sums. Each step reads residuals, variances and slopes that earlier
 * steps left in LikelihoodResults, so the observations must be taken in order. How a shock acts on
 * the variance comes in through the template argument Shocks.
 */
#include "stats/timeseries/variance_likelihood.hpp"

#include <algorithm>
#include <cmath>
#include <type_traits>

#include "frame/machine.hpp"
#include "stats/timeseries/changing_variance.hpp"

namespace xel::stats {
namespace {

// The sum of many logarithms from a few: numbers are multiplied as long as their product is in range.
class LogarithmSum {
public:
    void add(double x)
    {
        const double next = product_ * x;
        if (next > 1e-150 && next < 1e150) {
            product_ = next;
            return;
        }
        // The product may have overflowed or vanished, so the two logarithms are taken apart:
        // 1e100 after 1e100 would make 1e200, and the sum gets 230.26 twice instead.
        sum_ += std::log(product_) + std::log(x);
        product_ = 1.0;
    }
    double value() const { return sum_ + std::log(product_); }

private:
    double sum_ = 0.0, product_ = 1.0;
};

// Adds what one observation tells of the parameters: those of the variance and those of the mean by themselves.
void add_information(const VarianceRegression& model, std::ptrdiff_t t, double h, double square, const double slope[],
                     const MatrixView<double>& information)
{
    const std::ptrdiff_t split = model.variance_parameters(), all = model.parameters();
    // square is e * e / h already. With e = 2 and h = 2 it is 2, and the weight is 0.25.
    const double weight = square / (2.0 * h * h);
    const auto part = [&](std::ptrdiff_t r) {
        // k is -1 for the mean, which acts like a regressor that is 1 throughout. Without a mean,
        // r = split gives k = 0, the first regressor.
        const std::ptrdiff_t k = r - split - model.has_mean;
        return k < 0 ? 1.0 : model.regressor(t, k);
    };
    // Rows of the mean's parameters begin at column split, so the block between the two groups is
    // left as it was. The terms are added to what the matrix holds, and unlike the gradient it
    // isn't cleared in this pass: the caller must do that.
    for (std::ptrdiff_t i = 0; i < all; ++i)
        for (std::ptrdiff_t j = i < split ? 0 : split; j <= i; ++j)
            information(i, j) += weight * slope[i] * slope[j] + (i < split ? 0.0 : part(i) * part(j) / h);
}

}  // namespace

void find_residuals(const VarianceRegression& model, const double theta[], double residuals[])
{
    const double* means = theta + model.variance_parameters();
    // Steps over the mean where there is one, so that means[0] belongs to the first regressor
    // either way.
    const double mean = model.has_mean ? *means++ : 0.0;
    for (std::ptrdiff_t t = 0; t < model.count; ++t) {
        double rest = model.y[t] - mean;
        for (std::ptrdiff_t k = 0; k < model.regressors; ++k) rest -= means[k] * model.regressor(t, k);
        residuals[t] = rest;
    }
}

namespace {

// p, q and all, the number of parameters, are the model's: as constants they leave no loops.
template <class Shocks, class Order, class Count>
bool follow_variances(const VarianceRegression& model, Order p, Order q, Count all, const double theta[],
                      LikelihoodResults& results)
{
    const std::ptrdiff_t split = model.variance_parameters();
    // beta starts at alpha_q so that beta[1] is the first real one. With q = 2, p = 1 and a gamma,
    // theta[3] is beta[1] and theta[4] is gamma.
    const double *const alpha = theta, *const beta = theta + q;
    const double gamma = model.has_gamma ? theta[split - 1] : 0.0;
    const double *const e = results.residuals, *const h = results.variances;
    const std::ptrdiff_t first_regressor = split + model.has_mean;
    find_residuals(model, theta, results.residuals);
    std::fill_n(results.gradient, all, 0.0);

    LogarithmSum logarithms;
    double squares = 0.0;
    std::ptrdiff_t place = 0;  // of this observation's slopes among those of the last p + 1
    for (std::ptrdiff_t t = 0; t < model.count; ++t, place = place == p ? 0 : place + 1) {
        double* const slope = results.slopes + place * all;
        std::fill_n(slope, all, 0.0);
        slope[0] = 1.0;
        double variance = alpha[0];
        for (std::ptrdiff_t i = 1; i <= q; ++i) {
            const bool known = i <= t;
            const ShockEffect effect =
                known ? Shocks::effect(alpha[i], gamma, e[t - i]) : Shocks::before(alpha[i], gamma, model.h0);
            variance += effect.term;
            slope[i] = effect.by_alpha;
            if (model.has_gamma) slope[split - 1] += effect.by_gamma;
            // What comes before the first observation doesn't depend on the mean or the
            // regressors, so their slopes get nothing from it.
            if (!known) continue;
            // A residual falls by as much as the mean rises, hence the minus sign.
            if (model.has_mean) slope[split] -= effect.by_shock;
            for (std::ptrdiff_t k = 0; k < model.regressors; ++k)
                slope[first_regressor + k] -= effect.by_shock * model.regressor(t - i, k);
        }
        for (std::ptrdiff_t j = 1; j <= p; ++j) {
            const double before = j <= t ? h[t - j] : model.h0;
            variance += beta[j] * before;
            slope[q + j] += before;
            // h0 is held constant, so it has no slopes of its own to pass on.
            if (j > t) continue;
            // The rows are used in a ring. With p = 2 and place = 0, lag 1 is in row 2 and lag 2
            // in row 1; p + 1 rows keep the current one apart from all the lags.
            const double* const earlier = results.slopes + (place >= j ? place - j : place - j + p + 1) * all;
            for (std::ptrdiff_t r = 0; r < all; ++r) slope[r] += beta[j] * earlier[r];
        }
        // The condition is put this way round so that NaN fails too. After false, value isn't set
        // and the gradient holds only the terms so far.
        if (!(variance > 0.0 && variance <= largest_double)) return false;

        results.variances[t] = variance;
        const double ratio = e[t] / variance, square = e[t] * ratio;
        logarithms.add(variance);
        squares += square;
        // The derivative of 0.5 * (log h + e * e / h) by h. With e = 2 and h = 2, square is 2 and
        // the weight -0.25: a larger variance would lower the value.
        const double weight = 0.5 * (1.0 - square) / variance;
        for (std::ptrdiff_t r = 0; r < all; ++r) results.gradient[r] += weight * slope[r];
        // The mean also acts on the residual directly, not only through the variance; this is that
        // part, -e / h.
        if (model.has_mean) results.gradient[split] -= ratio;
        for (std::ptrdiff_t k = 0; k < model.regressors; ++k)
            results.gradient[first_regressor + k] -= ratio * model.regressor(t, k);
        if (results.information.first != nullptr)
            add_information(model, t, variance, square, slope, results.information);
    }
    results.value = 0.5 * (logarithms.value() + squares);
    return true;
}

}  // namespace

template <class Shocks>
bool find_likelihood(const VarianceRegression& model, const double theta[], LikelihoodResults& results)
{
    const std::ptrdiff_t p = model.p, q = model.q, all = model.parameters();
    // Most models count one shock and one variance, and have a mean and a gamma at the most.
    const auto follow_short = [&](auto count) {
        constexpr std::integral_constant<std::ptrdiff_t, 1> one;
        return follow_variances<Shocks>(model, one, one, count, theta, results);
    };
    // With p = q = 1, three parameters mean no gamma, mean or regressor; four or five mean one or
    // two of these. Which ones doesn't matter here, as follow_variances asks the model.
    if (p == 1 && q == 1 && all == 3) return follow_short(std::integral_constant<std::ptrdiff_t, 3>());
    if (p == 1 && q == 1 && all == 4) return follow_short(std::integral_constant<std::ptrdiff_t, 4>());
    if (p == 1 && q == 1 && all == 5) return follow_short(std::integral_constant<std::ptrdiff_t, 5>());
    return follow_variances<Shocks>(model, p, q, all, theta, results);
}

// The template's body is only in this file, so another kind of shock needs a line here as well.
template bool find_likelihood<ShiftedShocks>(const VarianceRegression&, const double[], LikelihoodResults&);
template bool find_likelihood<ScaledShocks>(const VarianceRegression&, const double[], LikelihoodResults&);
template bool find_likelihood<HeavierFalls>(const VarianceRegression&, const double[], LikelihoodResults&);

}  // namespace xel::stats
