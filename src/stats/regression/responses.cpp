/*
 * Supplies the response side of an iterative fit: starting values, fitted values and derivatives
 * from linear predictors, and the deviance of single observations. Link::visit hands each loop the
 * link's functions, so the link is chosen once outside the loop. Observations left out get 0 and
 * never reach those functions.
 */
#include "stats/regression/responses.hpp"

#include <cmath>

namespace xel::stats {
namespace {

// y ln(y / mean) - (y - mean) for y >= 0, mean > 0, without cancellation (Loader, Fast and accurate computation of
// binomial probabilities, 2000).
double excess(double y, double mean)
{
    if (y == 0.0) return mean;
    // With v = (y - mean) / (y + mean), ln(y / mean) is 2 (v + v^3/3 + v^5/5 + ...), and its first
    // term less the difference is exactly difference * v. For y = 11 and mean = 10, v = 1/21: the
    // sum starts at 0.04762 and the next term brings it to 0.04841.
    const double difference = y - mean, v = difference / (y + mean);
    if (!(std::fabs(v) < 0.1)) return y * std::log(y / mean) - difference;
    double sum = difference * v, term = 2.0 * y * v;
    for (int k = 3; k < 40; k += 2) {
        term *= v * v;
        const double next = sum + term / k;
        if (next == sum) break;
        sum = next;
    }
    return sum;
}

double substituted(Integer letter, double y, Substitutes substitutes)
{
    const bool has_zero = letter == 'i' || letter == 's';
    // A NaN fails y > 0, so it is replaced too, except for i and r.
    if (y == 0.0) return has_zero ? substitutes.zero : substitutes.other;
    return y > 0.0 || letter == 'i' || letter == 'r' ? y : substitutes.other;
}

}  // namespace

void start_at_responses(const Responses& responses, Link link, const double y[], Substitutes substitutes, double fv[],
                        double eta[], double more)
{
    link.visit([&](auto f) {
        for (Integer i = 0; i < responses.n; ++i) {
            fv[i] = eta[i] = 0.0;
            if (responses.left_out(i)) continue;
            // Setting bit 0x20 makes the letter lower case, as substituted compares it.
            fv[i] = substituted(link.letter | 0x20, y[i] + more, substitutes);
            eta[i] = f.predictor(fv[i]);
        }
    });
}

void start_at_counts(const Responses& responses, Link link, const double y[], double fv[], double eta[], bool moderate)
{
    link.visit([&](auto f) {
        for (Integer i = 0; i < responses.n; ++i) {
            fv[i] = eta[i] = 0.0;
            if (responses.left_out(i)) continue;
            // For counts from 0 to size the share stays strictly between 0 and 1, and the moderate
            // one within 0.25 to 0.75: 0 of 10 gives 0.045 or 0.273.
            const double share = (y[i] + 0.5) / (responses.size(i) + 1.0), p = moderate ? 0.5 * share + 0.25 : share;
            fv[i] = p * responses.size(i);
            eta[i] = f.predictor(p);
        }
    });
}

bool find_means(const Responses& responses, Link link, double eta[], double fv[])
{
    bool possible = true;
    link.visit([&](auto f) {
        for (Integer i = 0; i < responses.n && possible; ++i) {
            if (responses.left_out(i)) {
                fv[i] = eta[i] = 0.0;
                continue;
            }
            double mean;
            // The first failure ends the loop, leaving fv from there on as it was.
            possible = f.find_mean(eta[i], mean);
            if (possible) fv[i] = mean * responses.size(i);
        }
    });
    return possible;
}

void find_derivatives(const Responses& responses, Link link, const double eta[], double derivatives[])
{
    link.visit([&](auto f) {
        for (Integer i = 0; i < responses.n; ++i)
            derivatives[i] = responses.left_out(i) ? 0.0 : responses.size(i) * f.derivative(eta[i]);
    });
}

bool poisson_deviance(double fv, double y, double& deviance)
{
    if (!(fv > 0.0)) return false;
    deviance = 2.0 * excess(y, fv);
    return true;
}

double binomial_deviance(double fv, double y, double trials)
{
    // Otherwise fv must lie strictly between 0 and trials, since excess divides by both means.
    if (!(trials > 0.0)) return 0.0;
    return 2.0 * (excess(y, fv) + excess(trials - y, trials - fv));
}

bool gamma_deviance(double fv, double y, double& deviance)
{
    if (!(fv > 0.0)) return false;
    // Terms in y alone are left out, so y = 0 is possible and a perfect fit doesn't give 0.
    deviance = 2.0 * (std::log(fv) + y / fv);
    return true;
}

}  // namespace xel::stats
