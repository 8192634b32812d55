// The errors of generalised linear models: normal, binomial, Poisson and gamma.
#pragma once

#include <algorithm>

#include "frame/report.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/responses.hpp"
#include "stats/regression/reweighted_fit.hpp"

namespace xel::stats {

class ErrorFamily : public ObservationFunctions {
public:
    ErrorFamily(Responses responses, Link link, const double y[]) : responses_(responses), link_(link), y_(y) {}

    // Stores the starting values.
    virtual void start(double fv[], double eta[]) = 0;
    // Stores others, from which a fit that ended at a boundary is tried once more; false: there are none.
    virtual bool start_again(double[], double[]) { return false; }
    virtual double residual(Integer i, double fv) = 0;  // of an observation that takes part, for the weight 1
    // The scale parameter, when it is to be estimated.
    virtual double estimate_scale(const double fv[], double deviance, double df) = 0;

    bool find_means(double eta[], double fv[]) override { return stats::find_means(responses_, link_, eta, fv); }
    void find_derivatives(const double eta[], double derivatives[]) override
    {
        stats::find_derivatives(responses_, link_, eta, derivatives);
    }

    // The deviance below which changes are judged as if it were this large: 1, but less for observations that amount to
    // much less themselves.
    double least_deviance() const override
    {
        const double one = 1.0 / unit() / unit();
        return amount_ > 0.0 ? std::fmin(one, amount_) : one;
    }

    const Responses& responses() const { return responses_; }

protected:
    // own(i): what an observation of the weight 1 amounts to in the deviance.
    template <class Own>
    void find_amount(Own own)
    {
        amount_ = 0.0;
        for (Integer i = 0; i < responses_.n; ++i)
            if (!responses_.left_out(i)) amount_ += responses_.weight(i) * own(i);
    }
    // The root of the observation's part in the deviance, with the sign of what the model misses.
    double deviance_residual(Integer i, double fv)
    {
        double deviance = 0.0;
        find_deviance(i, fv, deviance);
        return fv < y_[i] ? std::sqrt(deviance) : -std::sqrt(deviance);
    }

    const Responses responses_;
    const Link link_;
    const double* const y_;
    double amount_ = 0.0;  // of all observations, with their weights
};

class NormalErrors : public ErrorFamily {
public:
    // tolerance: takes the place of a y that the link refuses.
    NormalErrors(Responses responses, Link link, const double y[], double tolerance)
        : ErrorFamily(responses, link, y), tolerance_(tolerance)
    {
        double largest = 0.0;
        for (Integer i = 0; i < responses.n; ++i)
            if (!responses.left_out(i)) largest = std::fmax(largest, std::fabs(y[i]));
        unit_ = unit_for_squares(largest);
        find_amount([&](Integer i) { return y[i] / unit_ * (y[i] / unit_); });
    }
    void start(double fv[], double eta[]) override
    {
        start_at_responses(responses_, link_, y_, {0.0, tolerance_}, fv, eta);
    }
    void find_variance_factors(const double[], double factors[]) override
    {
        for (Integer i = 0; i < responses_.n; ++i) factors[i] = 1.0;
    }
    bool find_deviance(Integer i, double fv, double& deviance) override
    {
        const double left = (y_[i] - fv) / unit_;
        return deviance = left * left, true;
    }
    double residual(Integer i, double fv) override { return y_[i] - fv; }
    double estimate_scale(const double[], double deviance, double df) override { return deviance / df; }
    double unit() const override { return unit_; }
    double rounding_error(double deviance) const override
    {
        constexpr double share = 32.0 * precision;  // of an observation
        return share * std::sqrt(amount_) * (std::sqrt(deviance) + share * std::sqrt(amount_));
    }

private:
    const double tolerance_;
    double unit_;
};

class BinomialErrors : public ErrorFamily {
public:
    BinomialErrors(Responses responses, Link link, const double y[]) : ErrorFamily(responses, link, y)
    {
        find_amount([&](Integer i) { return responses_.size(i); });
    }
    void start(double fv[], double eta[]) override { start_at_counts(responses_, link_, y_, fv, eta); }
    bool start_again(double fv[], double eta[]) override
    {
        start_at_counts(responses_, link_, y_, fv, eta, true);
        return true;
    }
    void find_variance_factors(const double fv[], double factors[]) override
    {
        stats::find_variance_factors(responses_, fv, factors, binomial_factor);
    }
    bool find_deviance(Integer i, double fv, double& deviance) override
    {
        return deviance = binomial_deviance(fv, y_[i], responses_.trials[i]), true;
    }
    double residual(Integer i, double fv) override
    {
        return responses_.trials[i] > 0.0 ? deviance_residual(i, fv) : 0.0;
    }
    double estimate_scale(const double[], double, double) override { return 1.0; }
};

class PoissonErrors : public ErrorFamily {
public:
    PoissonErrors(Responses responses, Link link, const double y[]) : ErrorFamily(responses, link, y)
    {
        find_amount([&](Integer i) { return y_[i]; });
    }
    void start(double fv[], double eta[]) override
    {
        // Counts of 0 start at 1, and amounts, which may all be less, at the largest one.
        double largest = 0.0;
        for (Integer i = 0; i < responses_.n; ++i)
            if (!responses_.left_out(i)) largest = std::fmax(largest, y_[i]);
        const double substitute = largest > 0.0 ? std::fmin(1.0, largest) : 1.0;
        start_at_responses(responses_, link_, y_, {substitute, substitute}, fv, eta);
    }
    void find_variance_factors(const double fv[], double factors[]) override
    {
        stats::find_variance_factors(responses_, fv, factors, poisson_factor);
    }
    bool find_deviance(Integer i, double fv, double& deviance) override
    {
        return poisson_deviance(fv, y_[i], deviance);
    }
    double residual(Integer i, double fv) override { return deviance_residual(i, fv); }
    double estimate_scale(const double[], double, double) override { return 1.0; }
};

class GammaErrors : public ErrorFamily {
public:
    // tolerance: the least start for a y of 0.
    GammaErrors(Responses responses, Link link, const double y[], double tolerance)
        : ErrorFamily(responses, link, y), tolerance_(tolerance)
    {
        find_amount([](Integer) { return 1.0; });
    }
    void start(double fv[], double eta[]) override
    {
        // A y of 0 starts at the mean of all: near 0 it would have nearly all the weight.
        const double substitute = std::fmax(tolerance_, mean());
        start_at_responses(responses_, link_, y_, {substitute, substitute}, fv, eta);
    }
    bool start_again(double fv[], double eta[]) override
    {
        // The least observations have nearly all the weight; far above 0 the weights differ little.
        start_at_responses(responses_, link_, y_, {tolerance_, tolerance_}, fv, eta, 4.0 * mean());
        return true;
    }
    void find_variance_factors(const double fv[], double factors[]) override
    {
        stats::find_variance_factors(responses_, fv, factors, gamma_factor);
    }
    bool find_deviance(Integer i, double fv, double& deviance) override { return gamma_deviance(fv, y_[i], deviance); }
    // But for logarithms predictors are positive. A negative one can have a positive mean, as with the square root.
    bool may_end_with(const double eta[]) const override
    {
        return (link_.letter | 0x20) == 'l' ||
               std::none_of(eta, eta + responses_.n, [](double predictor) { return predictor < 0.0; });
    }
    // Anscombe's residual, which is nearly normal.
    double residual(Integer i, double fv) override
    {
        return fv > 0.0 ? 3.0 * (std::cbrt(y_[i]) - std::cbrt(fv)) / std::cbrt(fv) : 0.0;
    }
    // The scale from the Pearson statistic.
    double estimate_scale(const double fv[], double, double df) override
    {
        double sum = 0.0;
        for (Integer i = 0; i < responses_.n; ++i) {
            if (responses_.left_out(i)) continue;
            const double relative = (y_[i] - fv[i]) / fv[i];
            sum += responses_.weight(i) * relative * relative;
        }
        return sum / df;
    }

private:
    double mean() const
    {
        double mean = 0.0;
        for (Integer i = 0; i < responses_.n; ++i)
            if (!responses_.left_out(i)) mean += y_[i] / responses_.effective_n;
        return mean;
    }

    const double tolerance_;
};

}  // namespace xel::stats
