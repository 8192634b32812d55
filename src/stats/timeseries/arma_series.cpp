/*
 * Draws an ARMA series in pieces and keeps what the next piece needs in the caller's array r.
 * Either begin, for a new history, or a successful resume has to come before draw, and save after
 * it if the series is to go on. In r the first p places are work space, then comes the ring from
 * first_ to last_, then its newest place, the mark and the process.
 */
#include "stats/timeseries/arma_series.hpp"

#include <algorithm>
#include <cmath>

#include "random/standard_normal.hpp"
#include "stats/timeseries/autocorrelations.hpp"

namespace xel::stats {
namespace {

constexpr double mark = -11111.0;  // follows the ring, so that another p or q doesn't find it

}  // namespace

// The ring has q + max(p, q + 1) places, such as 1 to 3 for p = q = 1. The process is held by
// reference and has to outlive the record.
ArmaRecord::ArmaRecord(const ArmaProcess& process, double r[])
    : process_(process),
      r_(r),
      first_(process.p),
      last_(std::ptrdiff_t{process.p} + process.q + std::max(std::ptrdiff_t{process.p}, std::ptrdiff_t{process.q} + 1) -
            1),
      newest_(last_)
{
}

bool ArmaRecord::begin(random::Generator& generator)
{
    const std::ptrdiff_t p = process_.p, q = process_.q;
    const double deviation = std::sqrt(process_.variance);
    double* const coefficients = r_;
    double* const oldest = r_ + p + q;  // of the p values that are drawn together

    // What each value adds to the prediction from those before it is independent of them. The variance of these errors
    // follows from the partial autocorrelations, the last one first.
    std::copy_n(process_.phi, p, coefficients);
    double unexplained = 1.0;
    for (std::ptrdiff_t k = p; k-- > 0;) {
        const double reflection = coefficients[k];
        // For p = 1, phi = 0.5 and variance 0.75 this gives 0.75, and the value is drawn with
        // deviation sqrt(0.75 / 0.75) = 1, that of u itself.
        unexplained *= (1.0 - reflection) * (1.0 + reflection);
        // Catches a NaN too, and has to come before lower_order, which divides by 1 -
        // reflection^2.
        if (!(unexplained > 0.0)) return false;
        lower_order(static_cast<Integer>(k), reflection, coefficients);
        oldest[k] = deviation / std::sqrt(unexplained) * random::standard_normal(generator);
    }
    // Now upwards: coefficients[k] still holds its reflection, since lower_order(k) changes only
    // the first k, so raise_order can rebuild the next order for the next value.
    for (std::ptrdiff_t k = 1; k < p; ++k) {
        for (std::ptrdiff_t j = 0; j < k; ++j) oldest[k] += coefficients[j] * oldest[k - 1 - j];
        raise_order(static_cast<Integer>(k), coefficients[k], coefficients);
    }

    // Without an autoregression one place of the ring is never read.
    for (std::ptrdiff_t i = 2 * p + q + (p == 0 ? 1 : 0); i <= last_; ++i) {
        r_[i] = deviation * random::standard_normal(generator);
        for (std::ptrdiff_t j = 0; j < p; ++j) r_[i] += process_.phi[j] * r_[i - 1 - j];
    }
    newest_ = last_;
    return true;
}

Integer ArmaRecord::resume()
{
    const double* const saved = r_ + last_ + 2;
    const auto [p, q, phi, theta, mean, variance] = process_;
    if (saved[0] != mark) return XE_START_P_Q;
    if (saved[1] != p || saved[2 + p] != q || saved[3 + p + q] != mean || saved[4 + p + q] != variance ||
        !std::equal(phi, phi + p, saved + 2) || !std::equal(theta, theta + q, saved + 3 + p))
        return XE_REF_VEC;
    const double place = r_[last_ + 1];
    // Tested before the cast, so that neither a NaN nor a number outside the ring becomes an
    // index.
    if (!(place >= first_ && place <= last_)) return XE_REF_VEC;
    newest_ = static_cast<std::ptrdiff_t>(place);
    return XE_NOERROR;
}

void ArmaRecord::draw(random::Generator& generator, Integer n, double w[])
{
    const double deviation = std::sqrt(process_.variance);
    for (Integer t = 0; t < n; ++t) {
        double u = deviation * random::standard_normal(generator);
        std::ptrdiff_t place = newest_;
        for (Integer j = 0; j < process_.p; ++j, place = older(place)) u += process_.phi[j] * r_[place];

        double value = u + process_.mean;
        place = newest_;
        for (Integer j = 0; j < process_.q; ++j, place = older(place)) value -= process_.theta[j] * r_[place];
        // Only after both sums, which count back from the old place. For p = q = 1 the places go
        // 3, 1, 2, 3.
        newest_ = newest_ == last_ ? first_ : newest_ + 1;
        r_[newest_] = u;
        w[t] = value;
    }
}

void ArmaRecord::save() const
{
    // resume() reads the same order, so the two have to change together.
    double* next = r_ + last_ + 1;
    *next++ = static_cast<double>(newest_);
    *next++ = mark;
    *next++ = process_.p;
    next = std::copy_n(process_.phi, process_.p, next);
    *next++ = process_.q;
    next = std::copy_n(process_.theta, process_.q, next);
    *next++ = process_.mean;
    *next++ = process_.variance;
}

}  // namespace xel::stats
