#include "stats/timeseries/transfer_equations.hpp"

#include <algorithm>
#include <cmath>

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

TransferEquations::TransferEquations(const TransferModel& model, const UnknownLayout& layout,
                                     const TransferSeries& series, bool is_likelihood, std::ptrdiff_t linear,
                                     DampedSteps& steps)
    : model_(model),
      layout_(layout),
      series_(series),
      is_likelihood_(is_likelihood),
      linear_(linear),
      stepped_(layout.count - layout.transfers),
      exponent_(static_cast<double>(model.differenced() + model.earlier() - linear)),
      steps_(steps),
      earlier_(layout.constant),
      memory_(array(solution_, layout.count),
              array(factor_, layout.count - layout.constant, layout.count - layout.constant),
              array(rows_, layout.count - layout.constant, layout.transfers),
              array(shares_, layout.noise - layout.constant, layout.transfers - layout.constant),
              array(slopes_, coefficient_count(model.noise) + 1),
              array(work_, std::max(model.parameters(), 2 * autoregressive_span(model.noise) + 2)),
              array(directions_, coefficient_count(model.noise), coefficient_count(model.noise)))
{
}

bool TransferEquations::fit_linear(double unknowns[], std::ptrdiff_t end, double& log_determinant)
{
    const SeasonalFilter f = series_.filter(unknowns);
    series_.find_residuals(f, unknowns);
    log_determinant = 0.0;
    if (end == 0) return true;
    differentiate(f, unknowns, end);
    if (!eliminate(f, end)) return false;

    const FilteredSeries residuals = series_.residuals();
    earlier_.project(f, residuals, solution_);
    for (std::ptrdiff_t j = layout_.constant; j < end; ++j)
        solution_[j] = (f.product(series_.by(j), residuals) - dot_in_parts(j, row(j), solution_)) / row(j)[j];
    for (std::ptrdiff_t j = end; j-- > layout_.constant;) {
        solution_[j] /= row(j)[j];
        axpy(j, -solution_[j], Strided<const double>(row(j)), Strided<double>(solution_));
    }
    earlier_.solve(solution_);
    join(end, Strided<double>(solution_ + layout_.constant));
    for (std::ptrdiff_t j = 0; j < end; ++j) unknowns[j] -= solution_[j];
    series_.find_residuals(f, unknowns);

    if (!is_likelihood_) return true;
    log_determinant = 2.0 * earlier_.log_determinant();
    for (std::ptrdiff_t j = layout_.constant; j < linear_; ++j) log_determinant += 2.0 * std::log(row(j)[j]);
    return true;
}

double TransferEquations::objective(const SeasonalFilter& f, double log_determinant)
{
    const double squares = f.product(series_.residuals(), series_.residuals());
    if (!is_likelihood_) return squares;
    return squares * std::exp((log_determinant + f.log_determinant(work_)) / exponent_);
}

bool TransferEquations::form(const double unknowns[], double squares)
{
    const SeasonalFilter f = series_.filter(unknowns);
    differentiate(f, unknowns, layout_.count);
    for (std::ptrdiff_t i = 0; i < stepped_; ++i)
        steps_.downhill[i] = -f.product(series_.by(layout_.transfers + i), series_.residuals());
    condition_on_start(f);
    if (!eliminate(f, layout_.count)) return false;
    if (is_likelihood_) {
        add_determinant_slopes(f, squares);
        turn_to_stable_steps(unknowns);
    }
    for (std::ptrdiff_t j = layout_.noise; j < layout_.count; ++j) {
        const std::ptrdiff_t i = j - layout_.transfers;
        steps_.lengths[i] = steps_.product(i, i) + dot_in_parts(layout_.transfers, row(j), row(j));
    }
    // An unknown that changes nothing stays as it is, and one that only the start depends on takes steps by itself.
    for (std::ptrdiff_t i = 0; i < stepped_; ++i)
        if (steps_.lengths[i] == 0.0) steps_.lengths[i] = steps_.product(i, i) = std::max(squares, smallest);
    steps_.begin();
    return true;
}

// From the noise model's coefficients to the steps through them: products, lengths and slopes.
void TransferEquations::turn_to_stable_steps(const double unknowns[])
{
    for (std::ptrdiff_t i = 0; i < stepped_; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j) steps_.product(j, i) = steps_.product(i, j);
    layout_.for_each_noise_polynomial(model_, [&](std::ptrdiff_t place, Integer order) {
        find_step_directions(order, unknowns + place, directions_, work_);
        const std::ptrdiff_t at = place - layout_.transfers;
        const auto turn = [&](const auto& element) {
            for (Integer k = 0; k < order; ++k) work_[k] = element(k);
            for (Integer i = 0; i < order; ++i) element(i) = dot_in_parts(order, directions_ + i * order, work_);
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

// By the unknowns before `end`.
void TransferEquations::differentiate(const SeasonalFilter& f, const double unknowns[], std::ptrdiff_t end)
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
bool TransferEquations::factorise_linear(const SeasonalFilter& f, std::ptrdiff_t count)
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
void TransferEquations::separate(const SeasonalFilter& f, std::ptrdiff_t end, std::ptrdiff_t first, std::ptrdiff_t last)
{
    if (first == last) return;
    const std::ptrdiff_t width = layout_.transfers - layout_.constant, count = end - layout_.constant;
    const bool independent = factorise_linear(f, count);
    for (std::ptrdiff_t j = first; j < last; ++j) {
        const FilteredSeries x = series_.by(j);
        double* const shares = shares_ + (j - layout_.constant) * width;
        std::fill_n(shares, width, 0.0);
        const double whole = f.product(x, x);
        if (independent) {
            for (std::ptrdiff_t i = 0; i < count; ++i) shares[i] = f.product(series_.by(layout_.constant + i), x);
            solve_with_factor(count, {factor_, count}, shares);
            for (std::ptrdiff_t i = 0; i < count; ++i) subtract(f, shares[i], series_.by(layout_.constant + i), x);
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
void TransferEquations::join(std::ptrdiff_t end, const Strided<double>& step) const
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
// one: with its derivatives the products of all derivatives needn't make a positive matrix. False if nothing is left of
// a derivative without it.
bool TransferEquations::condition_on_start(const SeasonalFilter& f) const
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
double TransferEquations::rest_of_product(const SeasonalFilter& f, std::ptrdiff_t i, std::ptrdiff_t j,
                                          std::ptrdiff_t taken) const
{
    return f.product(series_.by(i), series_.by(j)) - dot_in_parts(taken, row(i), row(j));
}

// An unknown that changes nothing, or a value before an input's first one that others make up for, stays as it is.
void TransferEquations::leave_out(const SeasonalFilter& f, std::ptrdiff_t unknown, double row[],
                                  std::ptrdiff_t diagonal)
{
    std::fill_n(series_.by(unknown).y, f.memory(), 0.0);
    std::fill_n(row, diagonal, 0.0);
    row[diagonal] = 1.0;
}

// The Cholesky factor of the linear unknowns' products, and what it leaves of those of the others before `end`.
bool TransferEquations::eliminate(const SeasonalFilter& f, std::ptrdiff_t end)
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
void TransferEquations::add_determinant_slopes(const SeasonalFilter& f, double squares)
{
    const Xel_ArimaOrders& o = model_.noise;
    const double scale = squares / exponent_;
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

MatrixView<const double> TransferEquations::invert(const double unknowns[])
{
    const SeasonalFilter f = series_.filter(unknowns);
    series_.find_residuals(f, unknowns);
    differentiate(f, unknowns, layout_.count);
    if (!condition_on_start(f) || !are_determined_ || !eliminate(f, layout_.count)) return {};

    const std::ptrdiff_t first = layout_.constant, count = layout_.count - first;
    const MatrixView<double> inverse{factor_, count};
    for (std::ptrdiff_t i = 0; i < count; ++i)
        for (std::ptrdiff_t j = 0; j <= i; ++j) inverse(i, j) = rest_of_product(f, first + i, first + j, first);
    for (std::ptrdiff_t i = 0; i < count; ++i)
        if (inverse(i, i) == 0.0) {
            const bool is_parameter = first + i < layout_.past || first + i >= layout_.transfers;
            if (is_parameter) return {};
            inverse(i, i) = 1.0;
        }
    const Integer order = static_cast<Integer>(count);
    if (!factorise_determined(order, inverse) || invert_from_cholesky(order, inverse) != 0) return {};
    for (std::ptrdiff_t i = 0; i < count; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j) inverse(j, i) = inverse(i, j);
    for (std::ptrdiff_t i = 0; i < count; ++i) join(layout_.count, xel::row(inverse, i, 0));
    for (std::ptrdiff_t i = 0; i < count; ++i) join(layout_.count, column(inverse, 0, i));
    return inverse;
}

}  // namespace xel::stats
