#include "stats/timeseries/transfer_fit.hpp"

#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "linalg/factor/cholesky.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/timeseries/stable_steps.hpp"

namespace xel::stats {
namespace {

constexpr double roundings = 64.0 * precision;  // What they leave of 1 where nothing should be left.

void subtract(const SeasonalFilter& f, double multiple, const FilteredSeries& x, const FilteredSeries& from)
{
    axpy(f.memory(), -multiple, Strided<const double>(x.y), Strided<double>(from.y));
}

}  // namespace

TransferFit::TransferFit(const TransferModel& model, const FitRules& rules, double parameters[])
    : model_(model),
      rules_(rules),
      parameters_(parameters),
      layout_(model),
      series_(model, layout_, parameters[model.parameters() - 1]),
      earlier_(layout_.constant),
      linear_(rules.criterion == Xel_Marginal ? layout_.past : layout_.constant),
      stepped_(layout_.count - layout_.transfers),
      exponent_(static_cast<double>(model.differenced() + model.earlier() - linear_)),
      steps_(stepped_, rules.damping, rules.damping_factor),
      memory_(array(unknowns_, layout_.count), array(trial_, layout_.count), array(change_, layout_.count),
              array(factor_, layout_.count - layout_.constant, layout_.count - layout_.constant),
              array(rows_, layout_.count - layout_.constant, layout_.transfers),
              array(shares_, layout_.noise - layout_.constant, layout_.transfers - layout_.constant),
              array(slopes_, coefficient_count(model.noise) + 1), array(noise_, model.count),
              array(work_, std::max(model.parameters(), 2 * autoregressive_span(model.noise) + 2)),
              array(directions_, coefficient_count(model.noise), coefficient_count(model.noise)),
              array(kinds_, model.parameters()), array(inputs_, model.parameters()), array(places_, model.parameters()))
{
    if (!memory_) return;
    std::fill_n(unknowns_, layout_.count, 0.0);
    name_parameters();
    for (std::ptrdiff_t j = 0; j < model.parameters(); ++j)
        if (places_[j] >= 0) unknowns_[places_[j]] = parameters_[j];
    // Where the data don't tell what an input was before its first value, it was the same.
    layout_.for_each_input(model, [&](Integer i, std::ptrdiff_t, std::ptrdiff_t past_at) {
        std::fill_n(unknowns_ + past_at, model.inputs[i].past(), model.observation(0, i));
    });
}

void TransferFit::name_parameters()
{
    std::ptrdiff_t j = 0;
    const auto name = [&](std::ptrdiff_t place, Integer kind, Integer input) {
        places_[j] = place;
        kinds_[j] = kind;
        inputs_[j++] = input;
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

// ---- Stages ----

Integer TransferFit::start()
{
    if (const Integer fault = keep_stable(unknowns_); fault != XE_NOERROR) return fault;
    if (rules_.max_iter > 0) take_off_edge(unknowns_);
    if (!fit_linear(unknowns_, linear_, log_determinant_)) return XE_SOLUTION_FAIL_CONV;
    // What else is linear is fitted in a first pass of its own.
    progress.iteration = linear_ == layout_.transfers ? 0 : -1;
    return XE_NOERROR;
}

Integer TransferFit::evaluate()
{
    const SeasonalFilter f = series_.filter(unknowns_);
    series_.find_residuals(f, unknowns_);
    progress.squares = f.product(series_.residuals(), series_.residuals());
    progress.objective = objective(f, log_determinant_);
    copy_parameters();
    return squares_are_in_range(f) ? XE_NOERROR : XE_SOLUTION_FAIL_CONV;
}

// The squares of a perfect fit are 0, as are those of tiny residuals, which tell nothing.
bool TransferFit::squares_are_in_range(const SeasonalFilter& f) const
{
    const double* const a = series_.residuals().a;
    return is_finite(progress.squares) && (std::fabs(progress.squares) >= smallest ||
                                           std::all_of(a, a + f.length(), [](double x) { return x == 0.0; }));
}

Integer TransferFit::advance()
{
    if (progress.iteration < 0) {
        ++progress.iteration;
        return fit_linear(unknowns_, layout_.transfers, log_determinant_) ? XE_NOERROR : XE_SOLUTION_FAIL_CONV;
    }
    if (converged_ && leaves_edge()) return XE_NOERROR;
    ended_ = has_ended();
    if (ended_) return XE_NOERROR;
    if (progress.iteration > rules_.max_iter) {
        --progress.iteration;
        return XE_ITER_FAIL_NIT;
    }
    if (!form_equations()) return XE_SOLUTION_FAIL_CONV;

    Integer fault = XE_NOERROR;  // of the last trial; none if it merely wasn't lower
    while (!steps_.is_exhausted()) {
        double log_determinant = 0.0;
        fault = find_step() ? keep_stable(trial_) : XE_SOLUTION_FAIL_CONV;
        if (fault == XE_ARIMA_TEST_FAILED || fault == XE_DELTA_TEST_FAILED) continue;
        if (fault == XE_NOERROR && !fit_linear(trial_, layout_.transfers, log_determinant))
            fault = XE_SOLUTION_FAIL_CONV;
        if (fault == XE_NOERROR) {
            const double found = objective(series_.filter(trial_), log_determinant);
            if (found < progress.objective) {
                converged_ = has_converged(found);
                take_step(log_determinant);
                return XE_NOERROR;
            }
        }
        steps_.damp_more();
    }
    ended_ = !leaves_edge();  // where no step leads any lower
    return ended_ ? fault : XE_NOERROR;
}

Integer TransferFit::fit_linear_part()
{
    Integer fault = start();
    if (fault == XE_NOERROR && progress.iteration < 0) fault = advance();
    return fault == XE_NOERROR ? evaluate() : fault;
}

// ---- Verdicts ----

// Calls take(place, order, directions) for each of phi, theta, PHI and THETA.
template <class Take>
void TransferFit::for_each_noise_polynomial(const Take& take) const
{
    const Xel_ArimaOrders& o = model_.noise;
    std::ptrdiff_t place = layout_.noise;
    double* directions = directions_;
    for (const Integer order : {o.p, o.q, o.bigp, o.bigq}) {
        take(place, order, directions);
        place += order;
        directions += std::ptrdiff_t{order} * order;
    }
}

bool TransferFit::has_ended() const { return converged_ || rules_.max_iter == 0 || stepped_ == 0; }

bool TransferFit::take_off_edge(double unknowns[])
{
    bool was_near = false;
    if (is_likelihood())
        for_each_noise_polynomial([&](std::ptrdiff_t place, Integer order, double*) {
            was_near = stats::take_off_edge(order, unknowns + place, work_) || was_near;
        });
    return was_near;
}

// The likelihood has no slope across the edge of a moving average, so that a search may end there on a saddle.
bool TransferFit::leaves_edge()
{
    std::copy_n(unknowns_, layout_.count, trial_);
    double log_determinant = 0.0;
    if (!take_off_edge(trial_) || !fit_linear(trial_, layout_.transfers, log_determinant) ||
        !(objective(series_.filter(trial_), log_determinant) < progress.objective))
        return false;
    take_step(log_determinant);
    steps_.forget();
    converged_ = false;
    return true;
}

bool TransferFit::form_equations()
{
    const SeasonalFilter f = series_.filter(unknowns_);
    differentiate(f, unknowns_, layout_.count);
    for (std::ptrdiff_t i = 0; i < stepped_; ++i)
        steps_.downhill[i] = -f.product(series_.by(layout_.transfers + i), series_.residuals());
    condition_on_start(f);
    if (!eliminate(f, layout_.count)) return false;
    if (is_likelihood()) {
        add_determinant_slopes(f);
        turn_to_stable_steps();
    }
    for (std::ptrdiff_t j = layout_.noise; j < layout_.count; ++j) {
        const std::ptrdiff_t i = j - layout_.transfers;
        steps_.lengths[i] = steps_.product(i, i) + dot_in_parts(layout_.transfers, row(j), row(j));
    }
    // An unknown that changes nothing stays as it is, and one that only the start depends on takes steps by itself.
    for (std::ptrdiff_t i = 0; i < stepped_; ++i)
        if (steps_.lengths[i] == 0.0) steps_.lengths[i] = steps_.product(i, i) = std::max(progress.squares, smallest);
    steps_.begin();
    return true;
}

// From the noise model's coefficients to the steps through them: products, lengths and slopes.
void TransferFit::turn_to_stable_steps()
{
    for (std::ptrdiff_t i = 0; i < stepped_; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j) steps_.product(j, i) = steps_.product(i, j);
    for_each_noise_polynomial([&](std::ptrdiff_t place, Integer order, double* directions) {
        find_step_directions(order, unknowns_ + place, directions, work_);
        const std::ptrdiff_t at = place - layout_.transfers;
        const auto turn = [&](const auto& element) {
            for (Integer k = 0; k < order; ++k) work_[k] = element(k);
            for (Integer i = 0; i < order; ++i) element(i) = dot_in_parts(order, directions + i * order, work_);
        };
        for (std::ptrdiff_t k = 0; k < layout_.transfers; ++k)
            turn([&](Integer i) -> double& { return row(place + i)[k]; });
        for (std::ptrdiff_t k = 0; k < stepped_; ++k)
            turn([&](Integer i) -> double& { return steps_.product(at + i, k); });
        for (std::ptrdiff_t k = 0; k < stepped_; ++k)
            turn([&](Integer i) -> double& { return steps_.product(k, at + i); });
        turn([&](Integer i) -> double& { return steps_.downhill[at + i]; });
    });
}

// The trial, of which the linear unknowns are still to be fitted.
bool TransferFit::find_step()
{
    if (!steps_.find()) return false;
    std::fill_n(change_, layout_.transfers, 0.0);
    std::copy_n(steps_.step(), stepped_, change_ + layout_.transfers);
    join(layout_.count, Strided<double>(change_ + layout_.constant));
    for (std::ptrdiff_t j = 0; j < layout_.count; ++j) trial_[j] = unknowns_[j] + change_[j];
    step_is_whole_ = true;
    if (is_likelihood())
        for_each_noise_polynomial([&](std::ptrdiff_t place, Integer order, double*) {
            if (!take_stable_step(order, unknowns_ + place, change_ + place, trial_ + place)) step_is_whole_ = false;
        });
    return true;
}

// The first fault. The next steps of coefficients that are at fault are shorter, while others go on.
Integer TransferFit::keep_stable(const double unknowns[])
{
    Integer first_fault = XE_NOERROR;
    const auto check = [&](std::ptrdiff_t place, Integer order, bool may_touch_edge, Integer fault) {
        std::copy_n(unknowns + place, order, work_);
        const Stability found = find_stability(order, rules_.margin, work_);
        if (found == Stability::inside || (found == Stability::on_boundary && may_touch_edge)) return;
        if (first_fault == XE_NOERROR) first_fault = fault;
        steps_.restrain(place - layout_.transfers, order);
    };
    bool is_regressive = true;
    for_each_noise_polynomial([&](std::ptrdiff_t place, Integer order, const double*) {
        check(place, order, is_regressive, XE_ARIMA_TEST_FAILED);
        is_regressive = !is_regressive;
    });
    layout_.for_each_input(model_, [&](Integer i, std::ptrdiff_t at, std::ptrdiff_t) {
        const InputOrders& input = model_.inputs[i];
        if (input.kind != InputOrders::simple) check(at + input.weights(), input.p, true, XE_DELTA_TEST_FAILED);
    });
    return first_fault;
}

// Fits the unknowns before `end`, given the others; the residuals remain.
bool TransferFit::fit_linear(double unknowns[], std::ptrdiff_t end, double& log_determinant)
{
    const SeasonalFilter f = series_.filter(unknowns);
    series_.find_residuals(f, unknowns);
    log_determinant = 0.0;
    if (end == 0) return true;
    differentiate(f, unknowns, end);
    if (!eliminate(f, end)) return false;

    const FilteredSeries residuals = series_.residuals();
    earlier_.project(f, residuals, change_);
    for (std::ptrdiff_t j = layout_.constant; j < end; ++j)
        change_[j] = (f.product(series_.by(j), residuals) - dot_in_parts(j, row(j), change_)) / row(j)[j];
    for (std::ptrdiff_t j = end; j-- > layout_.constant;) {
        change_[j] /= row(j)[j];
        axpy(j, -change_[j], Strided<const double>(row(j)), Strided<double>(change_));
    }
    earlier_.solve(change_);
    join(end, Strided<double>(change_ + layout_.constant));
    for (std::ptrdiff_t j = 0; j < end; ++j) unknowns[j] -= change_[j];
    series_.find_residuals(f, unknowns);

    if (!is_likelihood()) return true;
    log_determinant = 2.0 * earlier_.log_determinant();
    for (std::ptrdiff_t j = layout_.constant; j < linear_; ++j) log_determinant += 2.0 * std::log(row(j)[j]);
    return true;
}

// Of the present residuals: the determinant of the noise's covariances, to the power that makes it comparable, times
// the sum of squares.
double TransferFit::objective(const SeasonalFilter& f, double log_determinant)
{
    const double squares = f.product(series_.residuals(), series_.residuals());
    if (!is_likelihood()) return squares;
    return squares * std::exp((log_determinant + f.log_determinant(work_)) / exponent_);
}

// By what the step would have gained without damping.
bool TransferFit::has_converged(double objective) const
{
    return step_is_whole_ &&
           (1.0 - objective / progress.objective) * std::max(1.0, steps_.damping()) < rules_.convergence;
}

void TransferFit::take_step(double log_determinant)
{
    std::swap(unknowns_, trial_);
    log_determinant_ = log_determinant;
    steps_.damp_less();
    ++progress.iteration;
}

// ---- Equations ----

// By the unknowns before `end`.
void TransferFit::differentiate(const SeasonalFilter& f, const double unknowns[], std::ptrdiff_t end)
{
    are_determined_ = true;
    series_.differentiate(f, unknowns, end);
    if (model_.estimates_constant && end > layout_.constant)
        separate(f, layout_.constant + 1, layout_.constant + 1, std::min(end, layout_.past));
    if (end <= layout_.transfers) return;
    separate(f, layout_.transfers, layout_.transfers, layout_.noise);
    series_.differentiate_noise_model(f);
}

// The Cholesky factor of the products of the first `count` linear unknowns from the constant on. False if they depend
// on each other.
bool TransferFit::factorise_linear(const SeasonalFilter& f, std::ptrdiff_t count)
{
    const MatrixView<double> l{factor_, count};
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        const std::ptrdiff_t unknown = layout_.constant + i;
        const auto rest_with = [&](std::ptrdiff_t j) {
            return f.product(series_.by(unknown), series_.by(layout_.constant + j)) -
                   dot_in_parts(j, &l(i, 0), &l(j, 0));
        };
        for (std::ptrdiff_t j = 0; j < i; ++j) l(i, j) = rest_with(j) / l(j, j);
        const double whole = f.product(series_.by(unknown), series_.by(unknown)), rest = rest_with(i);
        if (rest > roundings * whole) l(i, i) = std::sqrt(rest);
        else if (whole == 0.0 || unknown >= layout_.past) leave_out(f, unknown, &l(i, 0), i);
        else return false;
    }
    return true;
}

// Takes out of the derivatives by inputs, from `first` to `last`, what the linear unknowns before `end` can do as well.
// Of an input whose level is large beside its variation the equations would show nothing else.
void TransferFit::separate(const SeasonalFilter& f, std::ptrdiff_t end, std::ptrdiff_t first, std::ptrdiff_t last)
{
    if (first == last) return;
    const std::ptrdiff_t width = layout_.transfers - layout_.constant, count = end - layout_.constant;
    const bool independent = factorise_linear(f, count);
    for (std::ptrdiff_t j = first; j < last; ++j) {
        const FilteredSeries x = series_.by(j);
        double* const shares = shares_ + (j - layout_.constant) * width;
        std::fill_n(shares, width, 0.0);
        const double whole = f.product(x, x);
        // What rounding has left the first time goes the second time.
        for (int pass = 0; pass < 2 && independent; ++pass) {
            for (std::ptrdiff_t i = 0; i < count; ++i) change_[i] = f.product(series_.by(layout_.constant + i), x);
            solve_with_factor(count, {factor_, count}, change_);
            for (std::ptrdiff_t i = 0; i < count; ++i) {
                subtract(f, change_[i], series_.by(layout_.constant + i), x);
                shares[i] += change_[i];
            }
        }
        constexpr double highest_level = 10.0;  // from 3 to 30 all does as well
        const double rest = f.product(x, x);
        const bool is_rounding = whole > 0.0 && !(rest > roundings * roundings * whole);
        if (j >= layout_.transfers)
            steps_.lengths[j - layout_.transfers] =
                is_rounding ? 0.0 : std::min(whole, highest_level * highest_level * rest);
        if (!is_rounding) continue;
        std::fill_n(x.y, f.memory(), 0.0);
        are_determined_ = false;
    }
}

// A step of the unknowns from the constant on and before `end` from one in which the derivatives by inputs are
// separated.
void TransferFit::join(std::ptrdiff_t end, const Strided<double>& step) const
{
    const std::ptrdiff_t width = layout_.transfers - layout_.constant;
    const auto shares = [&](std::ptrdiff_t j) { return shares_ + (j - layout_.constant) * width; };
    for (std::ptrdiff_t j = std::min(end, layout_.noise); j-- > layout_.transfers;)
        for (std::ptrdiff_t i = 0; i < width; ++i) step[i] -= shares(j)[i] * step[j - layout_.constant];
    if (!model_.estimates_constant) return;
    for (std::ptrdiff_t j = std::min(end, layout_.past); --j > layout_.constant;)
        step[0] -= shares(j)[0] * step[j - layout_.constant];
}

// What the series begins with is a quadratic form in the coefficients of the autoregression, not the square of a linear
// one: with its derivatives the products of all derivatives needn't make a positive matrix. False if nothing is left of a
// derivative without it.
bool TransferFit::condition_on_start(const SeasonalFilter& f) const
{
    const Xel_ArimaOrders& o = model_.noise;
    bool something_left = true;
    for (std::ptrdiff_t k = 0; k < std::ptrdiff_t{o.p} + o.bigp; ++k) {
        const FilteredSeries x = series_.by(layout_.noise + (k < o.p ? k : k + o.q));
        std::fill_n(x.a, f.start_length(), 0.0);
        std::fill_n(x.f, f.start_length(), 0.0);
        something_left = something_left && f.product(x, x) > 0.0;
    }
    return something_left;
}

// The product of two derivatives but for what the first unknowns, as many as are taken, can do of them.
double TransferFit::rest_of_product(const SeasonalFilter& f, std::ptrdiff_t i, std::ptrdiff_t j,
                                    std::ptrdiff_t taken) const
{
    return f.product(series_.by(i), series_.by(j)) - dot_in_parts(taken, row(i), row(j));
}

// An unknown that changes nothing, or a value before an input's first one that others make up for, stays as it is.
void TransferFit::leave_out(const SeasonalFilter& f, std::ptrdiff_t unknown, double row[], std::ptrdiff_t diagonal)
{
    std::fill_n(series_.by(unknown).y, f.memory(), 0.0);
    std::fill_n(row, diagonal, 0.0);
    row[diagonal] = 1.0;
}

// The Cholesky factor of the linear unknowns' products, and what it leaves of those of the others before `end`.
bool TransferFit::eliminate(const SeasonalFilter& f, std::ptrdiff_t end)
{
    if (layout_.constant > 0 && !earlier_.factorise(f, series_.by_earlier_noise())) return false;
    for (std::ptrdiff_t i = layout_.constant; i < end; ++i) {
        earlier_.project(f, series_.by(i), row(i));
        for (std::ptrdiff_t j = layout_.constant; j <= i; ++j) {
            const double rest = rest_of_product(f, i, j, std::min(j, layout_.transfers));
            if (j >= layout_.transfers) steps_.product(i - layout_.transfers, j - layout_.transfers) = rest;
            else if (j < i) row(i)[j] = rest / row(j)[j];
            else if (const double whole = f.product(series_.by(i), series_.by(i)); rest > roundings * whole)
                row(i)[i] = std::sqrt(rest);
            else if (whole == 0.0 || i >= layout_.past) leave_out(f, i, row(i), i);
            else return false;
        }
    }
    return true;
}

// Half the derivatives of the logarithm of the determinants, on the scale of the sum of squares.
void TransferFit::add_determinant_slopes(const SeasonalFilter& f)
{
    const Xel_ArimaOrders& o = model_.noise;
    const double scale = progress.squares / exponent_;
    double* const downhill = steps_.downhill + (layout_.noise - layout_.transfers);
    f.find_determinant_slopes(slopes_, work_);
    for (std::ptrdiff_t k = 0; k < std::ptrdiff_t{o.p} + o.bigp; ++k)
        downhill[k < o.p ? k : k + o.q] -= 0.5 * scale * slopes_[k];
    if (layout_.constant > 0)
        f.differentiate(
            series_.by_earlier_noise(), series_.scratch(0), series_.scratch(1),
            [&](std::ptrdiff_t k, const FilteredSeries& change) { downhill[k] -= scale * earlier_.slope(f, change); });
    // The others' derivatives become orthogonal and of unit length. Then only their own lengths matter.
    for (std::ptrdiff_t j = layout_.constant; j < linear_; ++j) {
        const FilteredSeries x = series_.by(j);
        earlier_.take_out(f, row(j), x);
        for (std::ptrdiff_t i = layout_.constant; i < j; ++i) subtract(f, row(j)[i], series_.by(i), x);
        for (std::ptrdiff_t t = 0; t < f.memory(); ++t) x.y[t] /= row(j)[j];
        f.differentiate(x, series_.scratch(0), series_.scratch(1), [&](std::ptrdiff_t k, const FilteredSeries& change) {
            downhill[k] -= scale * f.product(change, x);
        });
    }
}

// ---- Results ----

// A coefficient of the season shows only where values are that many seasons apart.
bool TransferFit::seasons_are_told() const
{
    const Xel_ArimaOrders& o = model_.noise;
    return model_.differenced() > std::ptrdiff_t{o.s} * (std::ptrdiff_t{o.bigp} + o.bigq);
}

bool TransferFit::find_errors(double sd[], const MatrixView<double>& correlations)
{
    if (progress.iteration < 0 || !(model_.freedom() > 0.0) || !seasons_are_told()) return false;
    const SeasonalFilter f = series_.filter(unknowns_);
    series_.find_residuals(f, unknowns_);
    differentiate(f, unknowns_, layout_.count);
    if (!condition_on_start(f) || !are_determined_ || !eliminate(f, layout_.count)) return false;

    const std::ptrdiff_t first = layout_.constant, count = layout_.count - first;
    const MatrixView<double> inverse{factor_, count};
    for (std::ptrdiff_t i = 0; i < count; ++i)
        for (std::ptrdiff_t j = 0; j <= i; ++j) inverse(i, j) = rest_of_product(f, first + i, first + j, first);
    for (std::ptrdiff_t i = 0; i < count; ++i)
        if (inverse(i, i) == 0.0) {
            const bool is_parameter = first + i < layout_.past || first + i >= layout_.transfers;
            if (is_parameter) return false;
            inverse(i, i) = 1.0;
        }
    const Integer order = static_cast<Integer>(count);
    if (factorise_cholesky(order, inverse) != 0 || invert_from_cholesky(order, inverse) != 0) return false;
    for (std::ptrdiff_t i = 0; i < count; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j) inverse(j, i) = inverse(i, j);
    for (std::ptrdiff_t i = 0; i < count; ++i) join(layout_.count, xel::row(inverse, i, 0));
    for (std::ptrdiff_t i = 0; i < count; ++i) join(layout_.count, column(inverse, 0, i));

    const double variance = progress.squares / model_.freedom();
    for (std::ptrdiff_t i = 0; i < model_.parameters(); ++i) {
        const std::ptrdiff_t at = places_[i] - first;
        sd[i] = places_[i] < 0 ? 0.0 : std::sqrt(inverse(at, at) * variance);
        for (std::ptrdiff_t j = 0; j < model_.parameters(); ++j) {
            const std::ptrdiff_t other = places_[j] - first;
            if (places_[i] < 0 || places_[j] < 0) correlations(i, j) = 0.0;
            else if (i == j) correlations(i, j) = 1.0;
            else correlations(i, j) = inverse(at, other) / std::sqrt(inverse(at, at) * inverse(other, other));
        }
    }
    return true;
}

void TransferFit::copy_residuals(double to[]) const
{
    series_.find_residuals(series_.filter(unknowns_), unknowns_);
    std::copy_n(series_.residuals().a + model_.earlier(), model_.differenced(), to);
}

void TransferFit::finish(const MatrixView<double>& responses, double noise[], double state[])
{
    const Xel_ArimaOrders& o = model_.noise;
    const std::ptrdiff_t n = model_.count, season = o.s;
    series_.find_noise(unknowns_, noise, &responses);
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
    const double constant = series_.constant(unknowns_);
    for (std::ptrdiff_t t = w - season * o.bigp; t < w; ++t)
        *state++ = t < 0 ? unknowns_[model_.earlier() + t] + constant : noise_[t];
    state = std::copy_n(noise_ + w, n - w, state);

    // The noise after its seasonal polynomials, and the residuals.
    const SeasonalFilter f = series_.filter(unknowns_);
    series_.find_residuals(f, unknowns_);
    double* const u = series_.scratch(0).y;
    double* const rest = std::copy_n(unknowns_, model_.earlier(), u);
    for (std::ptrdiff_t t = 0; t < w; ++t) rest[t] = noise_[t] - constant;
    const double* const seasonal = unknowns_ + layout_.noise + o.p + o.q;
    Polynomial{seasonal, o.bigp, season}.multiply(f.length(), u);
    Polynomial{seasonal + o.bigp, o.bigq, season}.divide(f.length(), u);
    const std::ptrdiff_t kept = std::max(std::ptrdiff_t{o.p}, season * o.bigq);
    state = std::copy_n(u + f.length() - kept, kept, state);
    std::copy_n(series_.residuals().a + f.length() - o.q, o.q, state);
}

}  // namespace xel::stats
