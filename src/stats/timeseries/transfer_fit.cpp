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
      memory_(array(unknowns_, layout_.count), array(trial_, layout_.count), array(change_, layout_.count),
              array(downhill_, stepped_), array(last_downhill_, stepped_), array(step_, stepped_),
              array(lengths_, stepped_), array(restraints_, stepped_), array(products_, stepped_, stepped_),
              array(curvature_, stepped_, stepped_),
              array(factor_, layout_.count - layout_.constant, layout_.count - layout_.constant),
              array(rows_, layout_.count - layout_.constant, layout_.transfers),
              array(shares_, layout_.noise - layout_.constant, layout_.transfers - layout_.constant),
              array(slopes_, coefficient_count(model.noise) + 1), array(noise_, model.count),
              array(work_, std::max(model.parameters(), 2 * autoregressive_span(model.noise) + 2)),
              array(kinds_, model.parameters()), array(inputs_, model.parameters()), array(places_, model.parameters()))
{
    if (!memory_) return;
    std::fill_n(unknowns_, layout_.count, 0.0);
    std::fill_n(restraints_, stepped_, 1.0);
    std::fill_n(curvature_, stepped_ * stepped_, 0.0);
    name_parameters();
    for (std::ptrdiff_t j = 0; j < model.parameters(); ++j)
        if (places_[j] >= 0) unknowns_[places_[j]] = parameters_[j];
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
    damping_ = std::min(rules_.damping, 0.1 * most_damping);
    if (const Integer fault = keep_stable(unknowns_); fault != XE_NOERROR) return fault;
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

// Those of a perfect fit are 0, as are those of tiny residuals, which tell nothing.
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
    ended_ = has_ended();
    if (ended_) return XE_NOERROR;
    if (progress.iteration > rules_.max_iter) {
        --progress.iteration;
        return XE_ITER_FAIL_NIT;
    }
    if (!form_equations()) return XE_SOLUTION_FAIL_CONV;

    std::fill_n(restraints_, stepped_, 1.0);
    Integer fault = XE_NOERROR;  // of the last trial; none if it merely wasn't lower
    while (strongest_damping() < most_damping) {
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
        damp_more();
    }
    ended_ = true;  // where no step leads any lower
    return fault;
}

Integer TransferFit::fit_linear_part()
{
    Integer fault = start();
    if (fault == XE_NOERROR && progress.iteration < 0) fault = advance();
    return fault == XE_NOERROR ? evaluate() : fault;
}

// ---- Verdicts ----

bool TransferFit::has_ended() const { return converged_ || rules_.max_iter == 0 || stepped_ == 0; }

bool TransferFit::form_equations()
{
    const SeasonalFilter f = series_.filter(unknowns_);
    differentiate(f, unknowns_, layout_.count);
    for (std::ptrdiff_t i = 0; i < stepped_; ++i)
        downhill_[i] = -f.product(series_.by(layout_.transfers + i), series_.residuals());
    condition_on_start(f);
    for (std::ptrdiff_t j = layout_.noise; j < layout_.count; ++j)
        lengths_[j - layout_.transfers] = f.product(series_.by(j), series_.by(j));
    if (!eliminate(f, layout_.count)) return false;
    // An unknown that changes nothing stays as it is, and one that only the start depends on takes steps by itself.
    for (std::ptrdiff_t i = 0; i < stepped_; ++i)
        if (lengths_[i] == 0.0) lengths_[i] = products_[i * (stepped_ + 1)] = std::max(progress.squares, smallest);
    if (is_likelihood()) add_determinant_slopes(f);
    learn_curvature();
    return true;
}

// The trial, of which the linear unknowns are still to be fitted.
bool TransferFit::find_step()
{
    if (!factorise(damping_)) return false;
    double* const step = std::fill_n(change_, layout_.transfers, 0.0);
    std::copy_n(downhill_, stepped_, step);
    solve_with_factor(stepped_, {factor_, stepped_}, step);
    join(layout_.count, Strided<double>(change_ + layout_.constant));
    for (std::ptrdiff_t j = 0; j < layout_.count; ++j) trial_[j] = unknowns_[j] + change_[j];
    return true;
}

// Calls take(place, order, may be on the boundary, fault) for each polynomial that has to be stable.
template <class Take>
void TransferFit::for_each_polynomial(const Take& take) const
{
    const Xel_ArimaOrders& o = model_.noise;
    std::ptrdiff_t place = layout_.noise;
    bool is_regressive = true;
    for (const Integer order : {o.p, o.q, o.bigp, o.bigq}) {
        take(place, order, is_regressive, XE_ARIMA_TEST_FAILED);
        place += order;
        is_regressive = !is_regressive;
    }
    layout_.for_each_input(model_, [&](Integer i, std::ptrdiff_t at, std::ptrdiff_t) {
        const InputOrders& input = model_.inputs[i];
        if (input.kind != InputOrders::simple) take(at + input.weights(), input.p, true, XE_DELTA_TEST_FAILED);
    });
}

// The first fault. The next steps of coefficients that are at fault are shorter, while others go on.
Integer TransferFit::keep_stable(const double unknowns[])
{
    Integer first_fault = XE_NOERROR;
    for_each_polynomial([&](std::ptrdiff_t place, Integer order, bool may_touch, Integer fault) {
        std::copy_n(unknowns + place, order, work_);
        const Stability found = find_stability(order, rules_.margin, work_);
        if (found == Stability::inside || (found == Stability::on_boundary && may_touch)) return;
        if (first_fault == XE_NOERROR) first_fault = fault;
        for (std::ptrdiff_t k = 0; k < order; ++k) restraints_[place - layout_.transfers + k] *= rules_.damping_factor;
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
    return (1.0 - objective / progress.objective) * std::max(1.0, strongest_damping()) < rules_.convergence;
}

void TransferFit::take_step(double log_determinant)
{
    for (std::ptrdiff_t i = 0; i < stepped_; ++i)
        step_[i] = trial_[layout_.transfers + i] - unknowns_[layout_.transfers + i];
    std::swap(unknowns_, trial_);
    log_determinant_ = log_determinant;
    if (damping_ > 2.0 * precision * rules_.damping_factor) damping_ /= rules_.damping_factor;
    ++progress.iteration;
}

double TransferFit::strongest_damping() const
{
    return damping_ * *std::max_element(restraints_, restraints_ + stepped_);
}

// Where some coefficients had more damping than others, first as much for all.
void TransferFit::damp_more()
{
    const double strongest = strongest_damping();
    damping_ = strongest > damping_ ? strongest : damping_ * rules_.damping_factor;
    std::fill_n(restraints_, stepped_, 1.0);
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

// Takes out of the derivatives by inputs, from `first` to `last`, what the linear unknowns before `end` can do as well.
// Of an input whose level is large beside its variation the equations would show nothing else.
void TransferFit::separate(const SeasonalFilter& f, std::ptrdiff_t end, std::ptrdiff_t first, std::ptrdiff_t last)
{
    if (first == last) return;
    const std::ptrdiff_t width = layout_.transfers - layout_.constant, count = end - layout_.constant;
    const MatrixView<double> l{factor_, count};
    for (std::ptrdiff_t i = 0; i < count; ++i)
        for (std::ptrdiff_t j = 0; j <= i; ++j)
            l(i, j) = f.product(series_.by(layout_.constant + i), series_.by(layout_.constant + j));
    const bool independent = factorise_cholesky(static_cast<Integer>(count), l) == 0;
    for (std::ptrdiff_t j = first; j < last; ++j) {
        const FilteredSeries x = series_.by(j);
        double* const shares = shares_ + (j - layout_.constant) * width;
        std::fill_n(shares, width, 0.0);
        const double whole = f.product(x, x);
        // What rounding has left the first time goes the second time.
        for (int pass = 0; pass < 2 && independent; ++pass) {
            for (std::ptrdiff_t i = 0; i < count; ++i) change_[i] = f.product(series_.by(layout_.constant + i), x);
            solve_with_factor(count, l, change_);
            for (std::ptrdiff_t i = 0; i < count; ++i) {
                subtract(f, change_[i], series_.by(layout_.constant + i), x);
                shares[i] += change_[i];
            }
        }
        constexpr double roundings = 64.0 * precision, highest_level = 100.0;
        const double rest = f.product(x, x);
        const bool is_rounding = whole > 0.0 && !(rest > roundings * roundings * whole);
        if (j >= layout_.transfers)
            lengths_[j - layout_.transfers] = is_rounding ? 0.0 : std::min(whole, highest_level * highest_level * rest);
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

// The Cholesky factor of the linear unknowns' products, and what it leaves of those of the others before `end`.
bool TransferFit::eliminate(const SeasonalFilter& f, std::ptrdiff_t end)
{
    if (layout_.constant > 0 && !earlier_.factorise(f, series_.by_earlier_noise())) return false;
    for (std::ptrdiff_t i = layout_.constant; i < end; ++i) {
        earlier_.project(f, series_.by(i), row(i));
        for (std::ptrdiff_t j = layout_.constant; j <= i; ++j) {
            const double rest = rest_of_product(f, i, j, std::min(j, layout_.transfers));
            if (j >= layout_.transfers) products_[(i - layout_.transfers) * stepped_ + j - layout_.transfers] = rest;
            else if (j < i) row(i)[j] = rest / row(j)[j];
            else if (rest > 0.0) row(i)[i] = std::sqrt(rest);
            // An unknown that changes nothing stays as it is.
            else if (f.product(series_.by(i), series_.by(i)) == 0.0) row(i)[i] = 1.0;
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
    double* const downhill = downhill_ + (layout_.noise - layout_.transfers);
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

// The matrix of a step: the products of the derivatives, what was learnt beyond them, and damping.
bool TransferFit::factorise(double damping)
{
    const MatrixView<double> l{factor_, stepped_};
    for (std::ptrdiff_t i = 0; i < stepped_; ++i) {
        for (std::ptrdiff_t j = 0; j <= i; ++j) l(i, j) = products_[i * stepped_ + j] + curvature_[i * stepped_ + j];
        l(i, i) += damping * restraints_[i] * lengths_[i];
    }
    return factorise_cholesky(static_cast<Integer>(stepped_), l) == 0;
}

// What the products lack of the second derivatives: after a step the matrix has to explain how the slopes have changed.
void TransferFit::learn_curvature()
{
    constexpr int first_lesson = 3;  // the first step leads too far to tell what matters where it ends
    double *const fall = last_downhill_, *const explained = change_;
    const auto forget = [&] { std::fill_n(curvature_, stepped_ * stepped_, 0.0); };
    if (++equations_formed_ >= first_lesson && (factorise(0.0) || (forget(), factorise(0.0)))) {
        const MatrixView<const double> l{factor_, stepped_};
        double along = 0.0, fall_along = 0.0;
        for (std::ptrdiff_t j = 0; j < stepped_; ++j) {
            explained[j] = 0.0;
            for (std::ptrdiff_t i = j; i < stepped_; ++i) explained[j] += l(i, j) * step_[i];
            along += explained[j] * explained[j];
        }
        for (std::ptrdiff_t i = stepped_; i-- > 0;) {
            explained[i] *= l(i, i);
            for (std::ptrdiff_t j = 0; j < i; ++j) explained[i] += l(i, j) * explained[j];
            fall[i] -= downhill_[i];
            fall_along += step_[i] * fall[i];
        }
        // Powell's rule (1978) keeps the matrix positive.
        constexpr double least = 0.2;
        if (fall_along < least * along) {
            const double part = (1.0 - least) * along / (along - fall_along);
            for (std::ptrdiff_t i = 0; i < stepped_; ++i) fall[i] = part * fall[i] + (1.0 - part) * explained[i];
            fall_along = least * along;
        }
        for (std::ptrdiff_t i = 0; i < stepped_ && along > 0.0; ++i)
            for (std::ptrdiff_t j = 0; j <= i; ++j)
                curvature_[i * stepped_ + j] += fall[i] * fall[j] / fall_along - explained[i] * explained[j] / along;
    }
    std::copy_n(downhill_, stepped_, last_downhill_);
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
        if (inverse(i, i) == 0.0) inverse(i, i) = 1.0;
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
