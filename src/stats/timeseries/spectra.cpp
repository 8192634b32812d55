#include "stats/timeseries/spectra.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>

#include "fourier/roots.hpp"
#include "frame/machine.hpp"
#include "stats/basic/distributions.hpp"

namespace xel::stats {
namespace {

void subtract_mean(Integer n, double x[])
{
    const double mean = std::accumulate(x, x + n, 0.0) / n;
    for (Integer i = 0; i < n; ++i) x[i] -= mean;
}

// The straight line through the mean, which is subtracted already, by least squares. One value has no slope.
void subtract_slope(Integer n, double x[])
{
    const double middle = 0.5 * (n - 1.0);
    double products = 0.0;
    for (Integer i = 0; i < n; ++i) products += (i - middle) * x[i];
    const double squares = n * (static_cast<double>(n) * n - 1.0) / 12.0;
    const double slope = n > 1 ? products / squares : 0.0;
    for (Integer i = 0; i < n; ++i) x[i] -= slope * (i - middle);
}

// The sum of weights[r] (p[r] + sign p[-r]), r = 1, ..., reach, in four parts that don't wait for each other.
template <int Sign>
double window_sum(Integer reach, const double weights[], const double p[])
{
    double sums[4] = {};
    Integer r = 1;
    for (; r + 3 <= reach; r += 4)
        for (Integer j = 0; j < 4; ++j) sums[j] += weights[r + j] * (p[r + j] + Sign * p[-r - j]);
    for (; r <= reach; ++r) sums[0] += weights[r] * (p[r] + Sign * p[-r]);
    return (sums[0] + sums[2]) + (sums[1] + sums[3]);
}

// sums[i] = x[i] + ... + x[i + length - 1], as long as these are among the n values: each is put together from two of
// half the length. Nothing is subtracted, so that large values leave no errors in sums without them.
void find_sums(std::ptrdiff_t n, const double x[], std::ptrdiff_t length, double sums[])
{
    std::copy_n(x, n, sums);
    std::ptrdiff_t size = 1;
    for (int bit = std::bit_width(static_cast<std::size_t>(length)) - 2; bit >= 0; --bit) {
        for (std::ptrdiff_t i = 0; i + 2 * size <= n; ++i) sums[i] += sums[i + size];
        size *= 2;
        if ((length >> bit & 1) == 0) continue;
        for (std::ptrdiff_t i = 0; i + size < n; ++i) sums[i] += x[i + size];
        ++size;
    }
}

// From how many terms for each ordinate on it is faster to find the sums around all of them at once, even in new memory.
constexpr double many_terms = 64.0;

}  // namespace

double SpectrumPlan::weight(Integer r) const
{
    const double place = 2.0 * r * width / transform;
    return place <= shape ? 1.0 : (1.0 - place) / (1.0 - shape);
}

bool accepts_correction_and_taper(const Report& report, const SpectrumPlan& plan, const char* taper_name)
{
    return report.one_of("mt_correction", plan.correction, {Xel_NoCorrection, Xel_Mean, Xel_Trend}) &&
           report.at_least(taper_name, plan.tapered, 0.0, "0.0") &&
           report.at_most(taper_name, plan.tapered, 1.0, "1.0");
}

bool accepts_width(const Report& report, const SpectrumPlan& plan, const char* length_name)
{
    if (!report.at_least("mw", plan.width, 1)) return false;
    if (plan.width > plan.length)
        return report.refuse<XE_2_INT_ARG_GT>("mw", plan.width, length_name, plan.length, "mw", length_name);
    return !plan.smooths() ||
           (report.at_least("pw", plan.shape, 0.0, "0.0") && report.at_most("pw", plan.shape, 1.0, "1.0"));
}

bool accepts_transform(const Report& report, const SpectrumPlan& plan, const char* length_name)
{
    if (plan.transform / 2 < plan.length) {
        const Text condition("kc>=2*%s", length_name), range("%s>0", length_name);
        return report.refuse<XE_2_INT_ARG_CONS>("kc", plan.transform, length_name, plan.length, condition, range);
    }
    if (plan.transform % plan.division != 0)
        return report.refuse<XE_2_INT_ARG_CONS>("kc", plan.transform, "l", plan.division, "kc%l == 0", "l>0");
    return true;
}

bool tell_length(Integer fault, const Report& report, const char* name)
{
    if (fault == XE_C06_FACTOR_GT) report.error<XE_FACTOR_GT>(name);
    else if (fault == XE_C06_TOO_MANY_FACTORS) report.error<XE_TOO_MANY_FACTORS>(name, 20);
    else return false;
    return true;
}

void subtract(Xel_TrendCorrection correction, Integer n, double x[])
{
    if (correction != Xel_NoCorrection) subtract_mean(n, x);
    if (correction == Xel_Trend) subtract_slope(n, x);
}

void taper_ends(Integer n, Integer count, double x[])
{
    for (Integer j = 0; j < count; ++j) {
        const double weight = 0.5 * (1.0 - std::cos((j + 0.5) * pi / count));
        x[j] *= weight;
        x[n - 1 - j] *= weight;
    }
}

double window_constant(const SpectrumPlan& plan)
{
    const double edge = 1.0 + plan.shape;
    if (!plan.smooths()) return 0.0;
    return 2.0 * (1.0 + 2.0 * plan.shape) / (3.0 * edge * edge);
}

bool describe_estimates(const SpectrumPlan& plan, double window_constant, bool logged, double stats[4])
{
    const double untapered = 8.0 - 5.0 * plan.tapered;
    const double taper = (128.0 - 93.0 * plan.tapered) / (2.0 * untapered * untapered);
    const double width = plan.width * window_constant;
    stats[0] = std::floor((width > 0.0 ? plan.length / (width * taper) : 2.0 / taper) + 0.5);
    stats[3] = width > 0.0 ? pi / width : 2.0 * pi / plan.length;

    const Deviate low = chi_square_deviate(0.025, stats[0]), high = chi_square_deviate(0.975, stats[0]);
    if (low.outcome != Deviate::found || high.outcome != Deviate::found) return false;
    stats[1] = stats[0] / high.value;
    stats[2] = stats[0] / low.value;
    if (logged) std::transform(stats + 1, stats + 3, stats + 1, logarithm);
    return true;
}

double logarithm(double estimate) { return estimate < smallest ? std::log(smallest) : std::log(estimate); }

void transform_series(const SpectrumPlan& plan, const SpectrumLength& length, double x[])
{
    const Integer n = plan.length;
    subtract(plan.correction, n, x);
    taper_ends(n, static_cast<Integer>(n * plan.tapered * 0.5), x);
    std::fill(x + n, x + plan.transform, 0.0);
    fourier::OneSequence(fourier::Values::real, length.length())
        .real_to_hermitian(x, fourier::unitary_scale(plan.transform));
}

Smoothing::Smoothing(const SpectrumPlan& plan, bool two_series, Integer shift)
    : plan_(plan),
      reach_(plan.reach()),
      shift_(shift),
      ordinates_(plan.transform / 2 + 1 + 2 * static_cast<std::ptrdiff_t>(reach_)),
      sums_everywhere_(static_cast<double>(reach_) * plan.estimates() > many_terms * static_cast<double>(ordinates_)),
      memory_(array(cosine_, reach_ + 1), array(sine_, two_series && !sums_everywhere_ ? reach_ + 1 : 0),
              array(re_, ordinates_), array(im_, two_series ? ordinates_ : 0),
              array(sums_, sums_everywhere_ ? ordinates_ : 0), array(boxes_, sums_everywhere_ ? ordinates_ : 0))
{
    if (!memory_) return;
    re_ += reach_;
    if (two_series) im_ += reach_;
    else im_ = nullptr;

    double sum = 1.0;
    for (Integer r = 1; r <= reach_; ++r) {
        const double weight = plan.weight(r);
        sum += 2.0 * weight;
        cosine_[r] = weight;
        if (!two_series || sums_everywhere_) continue;
        // The angle is reduced while it is a whole number.
        const double angle =
            -2.0 * pi * static_cast<double>(static_cast<long long>(r) * shift % plan.transform) / plan.transform;
        cosine_[r] = weight * std::cos(angle);
        sine_[r] = weight * std::sin(angle);
    }
    scale_ = 8.0 * plan.transform / (2.0 * (8.0 - 5.0 * plan.tapered) * pi * plan.length * sum);
}

void Smoothing::take(const double x[])
{
    const Integer n = plan_.transform;
    for (Integer k = 0; k <= n / 2; ++k) {
        const double im = k == 0 || 2 * k == n ? 0.0 : x[n - k];
        re_[k] = x[k] * x[k] + im * im;
    }
    mirror();
    if (sums_everywhere_) sum_up(re_);
}

void Smoothing::take(const double x[], const double y[])
{
    const Integer n = plan_.transform;
    for (Integer k = 0; k <= n / 2; ++k) {
        const bool real = k == 0 || 2 * k == n;
        const double x_im = real ? 0.0 : x[n - k], y_im = real ? 0.0 : y[n - k];
        re_[k] = x[k] * y[k] + x_im * y_im;
        im_[k] = x_im * y[k] - x[k] * y_im;
    }
    if (!sums_everywhere_) return mirror();
    // Turning the ordinates, and the sums back, centres a long window on the alignment shift.
    turn(shift_);
    mirror();
    sum_up(re_);
    sum_up(im_);
    turn(-shift_);
}

void Smoothing::turn(Integer shift)
{
    if (shift == 0) return;
    const std::int64_t n = plan_.transform;
    for (std::int64_t k = 0; k <= n / 2; ++k) {
        const fourier::Root root = fourier::root_of_unity((k * shift % n + n) % n, n);
        const double re = re_[k], im = im_[k];
        re_[k] = re * root.re - im * root.im;
        im_[k] = re * root.im + im * root.re;
    }
}

// Beyond 0 and the middle the ordinates come back, conjugate.
void Smoothing::mirror()
{
    const Integer n = plan_.transform, half = n / 2;
    for (Integer r = 1; r <= reach_; ++r) {
        re_[-r] = re_[r];
        re_[half + r] = re_[n - half - r];
        if (im_ == nullptr) continue;
        im_[-r] = -im_[r];
        im_[half + r] = -im_[n - half - r];
    }
}

// Puts the sums over a long window in the place of the ordinates p. The window is a pile of boxes, which end where the
// weights fall: behind the last 1, and behind each one after it. All falls between the first and the last are equal, and
// their boxes, each longer by one at both ends, add up to a trapezoid: sums over 2 flat + falls + 1 ordinates, summed
// again over falls - 1 places.
void Smoothing::sum_up(double p[])
{
    const std::ptrdiff_t flat = std::count(cosine_ + 1, cosine_ + reach_ + 1, 1.0), falls = reach_ - flat;
    const double next = falls > 0 ? cosine_[flat + 1] : 0.0, last = falls > 0 ? cosine_[reach_] : 0.0;
    const double* const x = p - reach_;
    const Integer half = plan_.transform / 2;
    std::fill_n(sums_, half + 1, 0.0);
    if (falls > 1) {
        const double fall = (next - last) / static_cast<double>(falls - 1);
        const std::ptrdiff_t length = 2 * flat + falls + 1;
        find_sums(ordinates_ - 2, x + 1, length, boxes_);
        find_sums(ordinates_ - 1 - length, boxes_, falls - 1, sums_);
        for (Integer k = 0; k <= half; ++k) sums_[k] *= fall;
    }
    find_sums(ordinates_, x, 2 * reach_ + 1, boxes_);
    for (Integer k = 0; k <= half; ++k) sums_[k] += last * boxes_[k];
    find_sums(ordinates_ - 2 * falls, x + falls, 2 * flat + 1, boxes_);
    for (Integer k = 0; k <= half; ++k) p[k] = sums_[k] + (1.0 - next) * boxes_[k];
}

double Smoothing::real_estimate(Integer k) const
{
    const std::ptrdiff_t middle = static_cast<std::ptrdiff_t>(k) * (plan_.transform / plan_.division);
    if (sums_everywhere_) return scale_ * re_[middle];
    double sum = re_[middle] + window_sum<1>(reach_, cosine_, re_ + middle);
    if (im_ != nullptr) sum -= window_sum<-1>(reach_, sine_, im_ + middle);
    return scale_ * sum;
}

// 0 at the frequencies 0 and pi.
double Smoothing::imaginary_estimate(Integer k) const
{
    if (k == 0 || 2 * k == plan_.division) return 0.0;
    const std::ptrdiff_t middle = static_cast<std::ptrdiff_t>(k) * (plan_.transform / plan_.division);
    if (sums_everywhere_) return scale_ * im_[middle];
    return scale_ *
           (im_[middle] + window_sum<1>(reach_, cosine_, im_ + middle) + window_sum<-1>(reach_, sine_, re_ + middle));
}

}  // namespace xel::stats
