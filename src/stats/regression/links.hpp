// The links between the linear predictor eta of an observation and its mean. For counts of successes the mean is that
// of a single trial, a probability.
#pragma once

#include <cmath>

#include "frame/machine.hpp"
#include "stats/basic/normal.hpp"
#include "xel/types.h"

namespace xel::stats {

// Each link has predictor(mean), the mean for a predictor (false where it has none, or one too close to the end of its
// range), and the derivative of the mean.

struct IdentityLink {
    double predictor(double mean) const { return mean; }
    bool find_mean(double eta, double& mean) const { return mean = eta, true; }
    double derivative(double) const { return 1.0; }
};

struct LogLink {
    double predictor(double mean) const { return std::log(mean); }
    bool find_mean(double eta, double& mean) const
    {
        constexpr double bound = 708.39641853226410622;  // - ln smallest
        if (!(std::fabs(eta) <= bound)) return false;
        return mean = std::exp(eta), true;
    }
    double derivative(double eta) const { return std::exp(eta); }
};

struct SquareRootLink {
    double predictor(double mean) const { return std::sqrt(mean); }
    bool find_mean(double eta, double& mean) const { return mean = eta * eta, true; }
    double derivative(double eta) const { return 2.0 * eta; }
};

struct ReciprocalLink {
    double predictor(double mean) const { return 1.0 / mean; }
    bool find_mean(double eta, double& mean) const { return mean = 1.0 / eta, eta != 0.0; }
    double derivative(double eta) const { return -1.0 / (eta * eta); }
};

// eta = mean^power.
struct PowerLink {
    double power, inverse;

    explicit PowerLink(double power) : power(power), inverse(1.0 / power) {}
    double predictor(double mean) const { return std::pow(mean, power); }
    bool find_mean(double eta, double& mean) const
    {
        // A whole exponent takes any base, but for a division by 0.
        const bool whole = inverse == std::trunc(inverse);
        const bool in_range = whole ? inverse > 0.0 || eta != 0.0 : inverse > 1.0 ? eta >= 0.0 : eta > 0.0;
        if (!in_range) return false;
        return mean = std::pow(eta, inverse), true;
    }
    double derivative(double eta) const { return inverse * std::pow(eta, inverse - 1.0); }
};

// A probability counts as 0 or 1 once it differs by the machine precision.
inline constexpr double log_precision = -36.735824483704047;

struct LogisticLink {
    double predictor(double mean) const { return std::log(mean / (1.0 - mean)); }
    bool find_mean(double eta, double& mean) const
    {
        if (!(std::fabs(eta) < -log_precision)) return false;
        const double odds = std::exp(eta);
        return mean = odds / (1.0 + odds), true;
    }
    double derivative(double eta) const
    {
        const double odds = std::exp(eta);
        return odds / ((1.0 + odds) * (1.0 + odds));
    }
};

struct ProbitLink {
    double predictor(double mean) const { return normal_deviate(mean); }
    bool find_mean(double eta, double& mean) const
    {
        mean = normal_probability(Xel_LowerTail, eta);
        return mean >= precision && mean <= 1.0 - precision;
    }
    double derivative(double eta) const { return normal_density(eta); }
};

struct ComplementaryLogLogLink {
    double predictor(double mean) const { return std::log(-std::log1p(-mean)); }
    bool find_mean(double eta, double& mean) const
    {
        constexpr double upper = 3.6037524229119518;  // ln(-ln precision)
        if (!(eta >= log_precision && eta <= upper)) return false;
        return mean = -std::expm1(-std::exp(eta)), true;
    }
    double derivative(double eta) const { return std::exp(eta - std::exp(eta)); }
};

// One of the links, by the letter that the workers know it under.
struct Link {
    Integer letter;
    double power = 1.0;

    // Calls body(link); nothing happens for other letters.
    template <class Body>
    void visit(Body body) const
    {
        switch (letter | 0x20) {
            case 'e':
                return body(PowerLink(power));
            case 'i':
                return body(IdentityLink{});
            case 'l':
                return body(LogLink{});
            case 's':
                return body(SquareRootLink{});
            case 'r':
                return body(ReciprocalLink{});
            case 'g':
                return body(LogisticLink{});
            case 'p':
                return body(ProbitLink{});
            case 'c':
                return body(ComplementaryLogLogLink{});
        }
    }
};
// The letters of Xel_Expo, ..., Xel_Compl.
constexpr Integer letter_of(Xel_Link link) { return "EILSRGPC"[link - Xel_Expo]; }

}  // namespace xel::stats
