#include "stats/timeseries/transfer_fit.hpp"

#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "linalg/factor/cholesky.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::stats {
namespace {

constexpr double most_damping = 1e9;  // beyond it no step moves the parameters

void solve_with_factor(std::ptrdiff_t n, const MatrixView<const double>& l, double x[])
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        for (std::ptrdiff_t j = 0; j < i; ++j) x[i] -= l(i, j) * x[j];
        x[i] /= l(i, i);
    }
    for (std::ptrdiff_t i = n; i-- > 0;) {
        for (std::ptrdiff_t j = i + 1; j < n; ++j) x[i] -= l(j, i) * x[j];
        x[i] /= l(i, i);
    }
}

}  // namespace

TransferFit::TransferFit(const TransferModel& model, const FitRules& rules, double parameters[])
    : model_(model),
      rules_(rules),
      parameters_(parameters),
      layout_(model),
      linear_(rules.criterion == Xel_Marginal ? layout_.past : layout_.constant),
      exponent_(static_cast<double>(model.differenced() + model.earlier() - linear_)),
      memory_(array(unknowns_, layout_.count), array(trial_, layout_.count), array(right_side_, layout_.count),
              array(step_, layout_.count), array(damped_, layout_.noise),
              array(equations_, layout_.count, layout_.count), array(factor_, layout_.count, layout_.count),
              array(shares_, layout_.noise, layout_.transfers - layout_.constant),
              array(trial_shares_, layout_.noise, layout_.transfers - layout_.constant),
              array(columns_, layout_.count + 4,
                    2 * (model.earlier() + model.differenced()) + autoregressive_span(model.noise)),
              array(extended_, model.count + model.longest_past()),
              array(noise_, 2, model.count + model.longest_past()), array(slopes_, coefficient_count(model.noise) + 1),
              array(work_, std::max(model.parameters(), 2 * autoregressive_span(model.noise) + 2)),
              array(kinds_, model.parameters()), array(series_, model.parameters()), array(places_, model.parameters()))
{
    if (!memory_) return;
    std::fill_n(unknowns_, layout_.count, 0.0);
    name_parameters();
    for (std::ptrdiff_t j = 0; j < model.parameters(); ++j)
        if (places_[j] >= 0) unknowns_[places_[j]] = parameters_[j];
}

void TransferFit::name_parameters()
{
    std::ptrdiff_t j = 0;
    const auto name = [&](std::ptrdiff_t place, Integer kind, Integer series) {
        places_[j] = place;
        kinds_[j] = kind;
        series_[j++] = series;
    };
    std::ptrdiff_t place = layout_.noise;
    Integer kind = 0;
    for (const Integer order : {model_.noise.p, model_.noise.q, model_.noise.bigp, model_.noise.bigq}) {
        ++kind;
        for (Integer k = 0; k < order; ++k) name(place++, kind, 0);
    }
    layout_.for_each_input(model_, [&](Integer i, std::ptrdiff_t at, std::ptrdiff_t) {
        const InputOrders& input = model_.inputs[i];
        for (std::ptrdiff_t k = 0; k < input.parameters(); ++k)
            name(at + k, input.kind == InputOrders::simple ? 5 : k < input.weights() ? 6 : 7, i + 1);
    });
    name(model_.estimates_constant ? layout_.constant : -1, 8, 0);
}

void TransferFit::copy_parameters()
{
    for (std::ptrdiff_t j = 0; j < model_.parameters(); ++j)
        if (places_[j] >= 0) parameters_[j] = unknowns_[places_[j]];
}

// ---- Series ----

// The past of an input and then its observations.
double* TransferFit::extend(const double unknowns[], Integer i, std::ptrdiff_t past_at) const
{
    double* const x = std::copy_n(unknowns + past_at, model_.inputs[i].past(), extended_);
    for (std::ptrdiff_t t = 0; t < model_.count; ++t) x[t] = model_.observation(t, i);
    return extended_;
}

// What is left of the explained series.
void TransferFit::find_noise(const double unknowns[], double noise[], const MatrixView<double>* responses) const
{
    for (std::ptrdiff_t t = 0; t < model_.count; ++t) noise[t] = model_.observation(t, model_.input_count);
    layout_.for_each_input(model_, [&](Integer i, std::ptrdiff_t at, std::ptrdiff_t past_at) {
        const std::ptrdiff_t past = model_.inputs[i].past();
        double* const x = extend(unknowns, i, past_at);
        model_.respond(model_.inputs[i], unknowns + at, past + model_.count, x);
        for (std::ptrdiff_t t = 0; t < model_.count; ++t) {
            noise[t] -= x[past + t];
            if (responses != nullptr) (*responses)(t, i) = x[past + t];
        }
    });
}

// Column j, from a change of the noise, which is destroyed.
void TransferFit::put(const SeasonalFilter& f, double noise[], std::ptrdiff_t j) const
{
    const FilteredSeries x = column(f, j);
    model_.take_differences(noise);
    std::fill_n(x.y, model_.earlier(), 0.0);
    std::copy_n(noise, model_.differenced(), x.y + model_.earlier());
    f.filter(x);
}

void TransferFit::put_residuals(const SeasonalFilter& f, const double unknowns[]) const
{
    const FilteredSeries x = column(f, 0);
    find_noise(unknowns, noise_, nullptr);
    model_.take_differences(noise_);
    const double mean = constant(unknowns);
    double* const w = std::copy_n(unknowns, model_.earlier(), x.y);
    for (std::ptrdiff_t t = 0; t < model_.differenced(); ++t) w[t] = noise_[t] - mean;
    f.filter(x);
}

// The derivative by an unknown that adds the base, some steps later, to the response.
void TransferFit::put_delayed(const SeasonalFilter& f, const double base[], std::ptrdiff_t past, std::ptrdiff_t steps,
                              double sign, std::ptrdiff_t j) const
{
    for (std::ptrdiff_t t = 0; t < model_.count; ++t)
        noise_[t] = past + t >= steps ? -sign * base[past + t - steps] : 0.0;
    put(f, noise_, j + 1);
}

// Of the unknowns before `end`, which is the end of a group.
void TransferFit::put_derivatives(const SeasonalFilter& f, const double unknowns[], std::ptrdiff_t end, double shares[])
{
    are_determined_ = true;
    for (std::ptrdiff_t j = 0; j < layout_.constant; ++j) {
        if (j > 0) {
            f.delay(column(f, j), 1, column(f, j + 1));
            continue;
        }
        const FilteredSeries first = column(f, 1);
        std::fill_n(first.y, f.length(), 0.0);
        first.y[0] = 1.0;
        f.filter(first);
    }
    if (model_.estimates_constant && layout_.constant < end) {
        const FilteredSeries x = column(f, layout_.constant + 1);
        std::fill_n(x.y, f.length(), 0.0);
        std::fill_n(x.y + model_.earlier(), model_.differenced(), -1.0);
        f.filter(x);
    }
    layout_.for_each_input(model_, [&](Integer i, std::ptrdiff_t at, std::ptrdiff_t past_at) {
        const InputOrders& input = model_.inputs[i];
        const std::ptrdiff_t past = input.past(), n = past + model_.count;
        if (past > 0 && past_at < end) {
            std::fill_n(extended_, n, 0.0);
            extended_[0] = 1.0;
            model_.respond(input, unknowns + at, n, extended_);
            for (std::ptrdiff_t k = 0; k < past; ++k) put_delayed(f, extended_, past, k, 1.0, past_at + k);
        }
        if (at >= end) return;
        extend(unknowns, i, past_at);
        const Polynomial delta = input.delta(unknowns + at);
        delta.divide(n, extended_);
        for (std::ptrdiff_t k = 0; k < input.weights(); ++k)
            put_delayed(f, extended_, past, input.delay() + k, k == 0 ? 1.0 : -1.0, at + k);
        if (delta.order == 0) return;
        extend(unknowns, i, past_at);
        model_.respond(input, unknowns + at, n, extended_);
        delta.divide(n, extended_);
        for (std::ptrdiff_t k = 1; k <= delta.order; ++k)
            put_delayed(f, extended_, past, k, 1.0, at + input.weights() + k - 1);
    });
    if (model_.estimates_constant && end > layout_.constant)
        separate(f, layout_.constant + 1, layout_.constant + 1, std::min(end, layout_.past), shares);
    if (end <= layout_.transfers) return;
    separate(f, layout_.transfers, layout_.transfers, layout_.noise, shares);
    const FilteredSeries base = column(f, layout_.count + 1), derivative = column(f, layout_.count + 2);
    f.differentiate(column(f, 0), base, derivative, [&](std::ptrdiff_t k, const FilteredSeries& found) {
        const FilteredSeries place = column(f, layout_.noise + k + 1);
        std::copy_n(found.a, f.length(), place.a);
        std::copy_n(found.f, f.start_length(), place.f);
    });
}

// ---- Equations ----

// Takes out of the derivatives by inputs, from `first` to `last`, what the linear unknowns before `end` can do as well.
// Of an input whose level is large beside its variation the equations would show nothing else.
void TransferFit::separate(const SeasonalFilter& f, std::ptrdiff_t end, std::ptrdiff_t first, std::ptrdiff_t last,
                           double shares[])
{
    if (first == last) return;
    const std::ptrdiff_t width = layout_.transfers - layout_.constant, count = end - layout_.constant;
    std::fill(shares + first * width, shares + last * width, 0.0);
    form_products(f, layout_.constant, end, factor_);
    const MatrixView<double> l{factor_, layout_.count};
    const bool independent = factorise_cholesky(static_cast<Integer>(count), l) == 0;
    for (std::ptrdiff_t j = first; j < last; ++j) {
        const FilteredSeries x = column(f, j + 1);
        const double whole = f.product(x, x);
        // What rounding has left the first time goes the second time.
        for (int pass = 0; pass < 2 && independent; ++pass) {
            for (std::ptrdiff_t i = 0; i < count; ++i) step_[i] = f.product(column(f, layout_.constant + i + 1), x);
            solve_with_factor(count, l, step_);
            for (std::ptrdiff_t i = 0; i < count; ++i) {
                const FilteredSeries other = column(f, layout_.constant + i + 1);
                axpy(f.memory(), -step_[i], Strided<const double>(other.y), Strided<double>(x.y));
                shares[j * width + i] += step_[i];
            }
        }
        constexpr double roundings = 64.0 * precision, highest_level = 100.0;
        const double rest = f.product(x, x);
        damped_[j] = std::min(whole, highest_level * highest_level * rest);
        if (whole == 0.0 || rest > roundings * roundings * whole) continue;
        std::fill_n(x.y, f.memory(), 0.0);
        are_determined_ = false;
    }
}

// A step of the unknowns before `end` from one in which the derivatives by inputs are separated.
void TransferFit::join(const double shares[], std::ptrdiff_t end, const Strided<double>& step) const
{
    const std::ptrdiff_t width = layout_.transfers - layout_.constant;
    for (std::ptrdiff_t j = std::min(end, layout_.noise); j-- > layout_.transfers;)
        for (std::ptrdiff_t i = 0; i < width; ++i) step[layout_.constant + i] -= shares[j * width + i] * step[j];
    if (!model_.estimates_constant) return;
    for (std::ptrdiff_t j = std::min(end, layout_.past); --j > layout_.constant;)
        step[layout_.constant] -= shares[j * width] * step[j];
}

// The products of the derivatives by the unknowns from `first` to `end`. An unknown that changes nothing stays as it is.
void TransferFit::form_products(const SeasonalFilter& f, std::ptrdiff_t first, std::ptrdiff_t end,
                                double matrix[]) const
{
    for (std::ptrdiff_t i = first; i < end; ++i) {
        const FilteredSeries x = column(f, i + 1);
        double* const row = matrix + (i - first) * layout_.count;
        for (std::ptrdiff_t j = first; j <= i; ++j) row[j - first] = f.product(x, column(f, j + 1));
        if (row[i - first] == 0.0) row[i - first] = 1.0;
    }
}

// For steps of the unknowns before `end`.
void TransferFit::form_equations(const SeasonalFilter& f, std::ptrdiff_t end, double matrix[],
                                 double right_side[]) const
{
    for (std::ptrdiff_t i = 0; i < end; ++i) right_side[i] = -f.product(column(f, i + 1), column(f, 0));
    form_products(f, 0, end, matrix);
}

// What the series begins with is a quadratic form in the coefficients of the autoregression, not the square of a linear
// one: with its derivatives the products of all derivatives needn't make a positive matrix. False if nothing is left of a
// derivative without it.
bool TransferFit::condition_on_start(const SeasonalFilter& f) const
{
    const Xel_ArimaOrders& o = model_.noise;
    bool something_left = true;
    for (std::ptrdiff_t k = 0; k < std::ptrdiff_t{o.p} + o.bigp; ++k) {
        const FilteredSeries x = column(f, layout_.noise + (k < o.p ? k : k + o.q) + 1);
        std::fill_n(x.a, f.start_length(), 0.0);
        std::fill_n(x.f, f.start_length(), 0.0);
        something_left = something_left && f.product(x, x) > 0.0;
    }
    return something_left;
}

// Without the start where the equations have no lowest point with it. A coefficient that the start alone depends on takes
// steps by itself.
void TransferFit::ensure_lowest_point(const SeasonalFilter& f)
{
    const MatrixView<double> equations{equations_, layout_.count}, l{factor_, layout_.count};
    for (std::ptrdiff_t i = 0; i < active_; ++i) std::copy_n(&equations(i, 0), i + 1, &l(i, 0));
    if (factorise_cholesky(static_cast<Integer>(active_), l) == 0) return;
    for (std::ptrdiff_t i = 0; i < active_; ++i) step_[i] = std::fabs(equations(i, i));
    condition_on_start(f);
    form_products(f, 0, active_, equations_);
    for (std::ptrdiff_t i = layout_.noise; i < active_; ++i)
        if (f.product(column(f, i + 1), column(f, i + 1)) == 0.0 && step_[i] > 0.0) equations(i, i) = step_[i];
}

// Fits the unknowns before `end`, which are linear, given the others; the residuals remain in the first column.
bool TransferFit::refit_linear(double unknowns[], std::ptrdiff_t end, double& log_determinant)
{
    const SeasonalFilter f = filter(unknowns);
    put_residuals(f, unknowns);
    log_determinant = 0.0;
    if (end == 0) return true;
    put_derivatives(f, unknowns, end, trial_shares_);
    form_equations(f, end, factor_, step_);
    const MatrixView<double> l{factor_, layout_.count};
    if (factorise_cholesky(static_cast<Integer>(end), l) != 0) return false;
    solve_with_factor(end, l, step_);
    join(trial_shares_, end, step_);
    for (std::ptrdiff_t j = 0; j < end; ++j) {
        unknowns[j] += step_[j];
        if (is_likelihood() && j < linear_) log_determinant += 2.0 * std::log(l(j, j));
    }
    put_residuals(f, unknowns);
    return true;
}

// The determinant of the noise's covariances, to the power that makes it comparable, times the sum of squares.
double TransferFit::objective(const SeasonalFilter& f, double squares, double log_determinant)
{
    if (!is_likelihood()) return squares;
    return squares * std::exp((log_determinant + f.log_determinant(slopes_, work_)) / exponent_);
}

// Half the derivatives of the logarithm of the determinants, on the scale of the sum of squares.
void TransferFit::add_determinant_slopes(const SeasonalFilter& f)
{
    const Xel_ArimaOrders& o = model_.noise;
    const double scale = progress.squares / exponent_;
    double* const right_side = right_side_ + layout_.noise;
    f.log_determinant(slopes_, work_);
    for (std::ptrdiff_t k = 0; k < std::ptrdiff_t{o.p} + o.bigp; ++k)
        right_side[k < o.p ? k : k + o.q] -= 0.5 * scale * slopes_[k];
    if (linear_ == 0) return;

    const MatrixView<double> inverse{factor_, layout_.count};
    for (std::ptrdiff_t i = 0; i < linear_; ++i) std::copy_n(equations_ + i * layout_.count, i + 1, &inverse(i, 0));
    const Integer n = static_cast<Integer>(linear_);
    if (factorise_cholesky(n, inverse) != 0 || invert_from_cholesky(n, inverse) != 0) return;
    const FilteredSeries base = column(f, layout_.count + 1), derivative = column(f, layout_.count + 2),
                         combined = column(f, layout_.count + 3);
    for (std::ptrdiff_t i = 0; i < linear_; ++i) {
        std::fill_n(combined.y, f.memory(), 0.0);
        for (std::ptrdiff_t j = 0; j < linear_; ++j) {
            const double weight = i >= j ? inverse(i, j) : inverse(j, i);
            const FilteredSeries x = column(f, j + 1);
            axpy(f.length() + f.start_length(), weight, Strided<const double>(x.a), Strided<double>(combined.a));
        }
        f.differentiate(column(f, i + 1), base, derivative, [&](std::ptrdiff_t k, const FilteredSeries& found) {
            right_side[k] -= scale * f.product(found, combined);
        });
    }
}

// ---- Iterations ----

Integer TransferFit::test(const double unknowns[])
{
    const Xel_ArimaOrders& o = model_.noise;
    const double* c = unknowns + layout_.noise;
    int group = 0;
    for (const Integer order : {o.p, o.q, o.bigp, o.bigq}) {
        std::copy_n(c, order, work_);
        const Stability found = find_stability(order, rules_.margin, work_);
        const bool regressive = group++ % 2 == 0;
        if (found == Stability::outside || (found == Stability::on_boundary && !regressive))
            return XE_ARIMA_TEST_FAILED;
        c += order;
    }
    Integer fault = XE_NOERROR;
    layout_.for_each_input(model_, [&](Integer i, std::ptrdiff_t at, std::ptrdiff_t) {
        const Polynomial delta = model_.inputs[i].delta(unknowns + at);
        std::copy_n(delta.c, delta.order, work_);
        if (find_stability(delta.order, rules_.margin, work_) == Stability::outside) fault = XE_DELTA_TEST_FAILED;
    });
    return fault;
}

Integer TransferFit::start()
{
    damping_ = std::min(rules_.damping, 0.1 * most_damping);
    if (const Integer fault = test(unknowns_); fault != XE_NOERROR) return fault;
    if (!refit_linear(unknowns_, linear_, log_determinant_)) return XE_SOLUTION_FAIL_CONV;
    // What else is linear is fitted in a first pass of its own.
    const bool all_done = linear_ == layout_.transfers;
    progress.iteration = all_done ? 0 : -1;
    active_ = all_done ? layout_.count : layout_.transfers;
    return XE_NOERROR;
}

Integer TransferFit::evaluate()
{
    const SeasonalFilter f = filter(unknowns_);
    put_residuals(f, unknowns_);
    put_derivatives(f, unknowns_, active_, shares_);
    progress.squares = f.product(column(f, 0), column(f, 0));
    form_equations(f, active_, equations_, right_side_);
    progress.objective = objective(f, progress.squares, log_determinant_);
    // The first step follows the sum of squares alone.
    if (is_likelihood() && active_ > layout_.noise && has_evaluated_) add_determinant_slopes(f);
    has_evaluated_ = true;
    if (active_ > layout_.noise) ensure_lowest_point(f);
    copy_parameters();
    return squares_are_in_range(f) ? XE_NOERROR : XE_SOLUTION_FAIL_CONV;
}

// Those of a perfect fit are 0, as are those of tiny residuals, which tell nothing.
bool TransferFit::squares_are_in_range(const SeasonalFilter& f) const
{
    const double* const a = column(f, 0).a;
    return is_finite(progress.squares) && (std::fabs(progress.squares) >= smallest ||
                                           std::all_of(a, a + f.length(), [](double x) { return x == 0.0; }));
}

bool TransferFit::find_step()
{
    const MatrixView<double> l{factor_, layout_.count};
    for (std::ptrdiff_t i = 0; i < active_; ++i) {
        std::copy_n(equations_ + i * layout_.count, i + 1, &l(i, 0));
        if (progress.iteration >= 0 && i >= layout_.transfers)
            l(i, i) += damping_ * (i < layout_.noise ? damped_[i] : l(i, i));
    }
    if (factorise_cholesky(static_cast<Integer>(active_), l) != 0) return false;
    std::copy_n(right_side_, active_, step_);
    solve_with_factor(active_, l, step_);
    join(shares_, active_, step_);
    return true;
}

Integer TransferFit::advance()
{
    const bool first_pass = progress.iteration < 0;
    if (!first_pass) {
        ended_ = converged_ || rules_.max_iter == 0 || layout_.transfers == layout_.count;
        if (ended_) return XE_NOERROR;
        if (progress.iteration > rules_.max_iter) {
            --progress.iteration;
            return XE_ITER_FAIL_NIT;
        }
    }
    Integer fault = XE_NOERROR;
    for (; damping_ < most_damping; damping_ *= rules_.damping_factor) {
        double log_determinant = 0.0;
        fault = find_step() ? XE_NOERROR : XE_SOLUTION_FAIL_CONV;
        if (fault == XE_NOERROR) {
            std::copy_n(unknowns_, layout_.count, trial_);
            for (std::ptrdiff_t j = linear_; j < active_; ++j) trial_[j] += step_[j];
            fault = first_pass ? XE_NOERROR : test(trial_);
        }
        // All that is linear follows the trial: by steps the past of an input that explains little takes very long.
        if (fault == XE_NOERROR && !refit_linear(trial_, layout_.transfers, log_determinant))
            fault = XE_SOLUTION_FAIL_CONV;
        if (fault != XE_NOERROR) {
            if (first_pass) return fault;
            continue;
        }
        const SeasonalFilter f = filter(trial_);
        const double found = objective(f, f.product(column(f, 0), column(f, 0)), log_determinant);
        if (!first_pass && !(found < progress.objective)) continue;

        converged_ = !first_pass && 1.0 - found / progress.objective < rules_.convergence && damping_ < 1.0;
        std::swap(unknowns_, trial_);
        log_determinant_ = log_determinant;
        if (!first_pass && damping_ > 2.0 * precision * rules_.damping_factor) damping_ /= rules_.damping_factor;
        ++progress.iteration;
        active_ = layout_.count;
        return XE_NOERROR;
    }
    ended_ = true;  // where no step leads any lower
    return fault;
}

Integer TransferFit::fit_linear_part()
{
    Integer fault = start();
    while (fault == XE_NOERROR) {
        const bool last = progress.iteration >= 0;
        fault = evaluate();
        if (last || fault != XE_NOERROR) return fault;
        fault = advance();
    }
    return fault;
}

// ---- Results ----

bool TransferFit::find_errors(double sd[], const MatrixView<double>& correlations)
{
    if (active_ < layout_.count || !(model_.freedom() > 0.0)) return false;
    const SeasonalFilter f = filter(unknowns_);
    put_residuals(f, unknowns_);
    put_derivatives(f, unknowns_, layout_.count, shares_);
    if (!condition_on_start(f)) return false;
    form_products(f, 0, layout_.count, factor_);
    const MatrixView<double> inverse{factor_, layout_.count};
    const Integer count = static_cast<Integer>(layout_.count);
    if (!are_determined_ || factorise_cholesky(count, inverse) != 0 || invert_from_cholesky(count, inverse) != 0)
        return false;
    for (std::ptrdiff_t i = 0; i < layout_.count; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j) inverse(j, i) = inverse(i, j);
    for (std::ptrdiff_t i = 0; i < layout_.count; ++i) join(shares_, layout_.count, row(inverse, i, 0));
    for (std::ptrdiff_t i = 0; i < layout_.count; ++i) join(shares_, layout_.count, xel::column(inverse, 0, i));
    const double variance = progress.squares / model_.freedom();
    for (std::ptrdiff_t i = 0; i < model_.parameters(); ++i) {
        const std::ptrdiff_t at = places_[i];
        sd[i] = at < 0 ? 0.0 : std::sqrt(inverse(at, at) * variance);
        for (std::ptrdiff_t j = 0; j < model_.parameters(); ++j) {
            const std::ptrdiff_t other = places_[j];
            if (at < 0 || other < 0) correlations(i, j) = 0.0;
            else if (i == j) correlations(i, j) = 1.0;
            else correlations(i, j) = inverse(at, other) / std::sqrt(inverse(at, at) * inverse(other, other));
        }
    }
    return true;
}

void TransferFit::copy_residuals(double to[]) const
{
    const SeasonalFilter f = filter(unknowns_);
    put_residuals(f, unknowns_);
    std::copy_n(column(f, 0).a + model_.earlier(), model_.differenced(), to);
}

void TransferFit::finish(const MatrixView<double>& responses, double noise[], double state[])
{
    const Xel_ArimaOrders& o = model_.noise;
    const std::ptrdiff_t n = model_.count, season = o.s;
    find_noise(unknowns_, noise, &responses);
    for (Integer i = 0; i < model_.input_count; ++i) {
        const InputOrders& input = model_.inputs[i];
        if (input.kind == InputOrders::simple) continue;
        const std::ptrdiff_t lag = std::ptrdiff_t{input.b} + input.q;
        for (std::ptrdiff_t t = n - lag; t < n; ++t) *state++ = t < 0 ? 0.0 : model_.observation(t, i);
        for (std::ptrdiff_t t = n - input.p; t < n; ++t) *state++ = t < 0 ? 0.0 : responses(t, i);
    }
    std::copy_n(noise, n, noise_);
    model_.take_differences(noise_);
    // A short series has its estimated past before it.
    const std::ptrdiff_t w = model_.differenced();
    for (std::ptrdiff_t t = w - season * o.bigp; t < w; ++t)
        *state++ = t < 0 ? unknowns_[model_.earlier() + t] + constant(unknowns_) : noise_[t];
    state = std::copy_n(noise_ + w, n - w, state);

    // The noise after its seasonal polynomials, and the residuals.
    const SeasonalFilter f = filter(unknowns_);
    put_residuals(f, unknowns_);
    double* const u = column(f, layout_.count + 1).y;
    double* const rest = std::copy_n(unknowns_, model_.earlier(), u);
    for (std::ptrdiff_t t = 0; t < w; ++t) rest[t] = noise_[t] - constant(unknowns_);
    const double* const seasonal = unknowns_ + layout_.noise + o.p + o.q;
    Polynomial{seasonal, o.bigp, season}.multiply(f.length(), u);
    Polynomial{seasonal + o.bigp, o.bigq, season}.divide(f.length(), u);
    const std::ptrdiff_t kept = std::max(std::ptrdiff_t{o.p}, season * o.bigq);
    state = std::copy_n(u + f.length() - kept, kept, state);
    std::copy_n(column(f, 0).a + f.length() - o.q, o.q, state);
}

}  // namespace xel::stats
