/*
 * Solves damped equations for a step downhill: their matrix is the sum of the products, a
 * curvature learned from earlier steps, and damping on the diagonal. At a new point, with downhill
 * and the products up to date, begin learns from the last step, and find then solves for the next.
 * begin has to come first, since find overwrites that step. restrain and damp_less change the
 * damping for the next find.
 */
#include "stats/timeseries/damped_steps.hpp"

#include <algorithm>

#include "frame/machine.hpp"
#include "linalg/factor/cholesky.hpp"

namespace xel::stats {
namespace {

constexpr double most_damping = 1e9;  // beyond it no step moves the parameters

}  // namespace

// Solves L L' x = b, where x holds b at first. Only the lower triangle is read, and its diagonal
// must not contain 0.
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

// The damping starts at 1e8 at most, so that is_exhausted doesn't hold from the outset.
DampedSteps::DampedSteps(std::ptrdiff_t count, double damping, double factor)
    : count_(count),
      factor_(factor),
      damping_(std::min(damping, 0.1 * most_damping)),
      memory_(array(downhill, count), array(lengths, count), array(products_, count, count),
              array(curvature_, count, count), array(matrix_, count, count), array(step_, count),
              array(last_downhill_, count), array(work_, count), array(restraints_, count))
{
    if (!memory_) return;
    std::fill_n(restraints_, count, 1.0);
    std::fill_n(curvature_, count * count, 0.0);
}

// What the products lack of the second derivatives: after a step the matrix has to explain how the slopes have changed.
void DampedSteps::begin()
{
    constexpr int first_lesson = 3;  // the first step leads too far to tell what matters where it ends
    std::fill_n(restraints_, count_, 1.0);
    double *const fall = last_downhill_, *const explained = work_;
    const auto no_curvature = [&] { std::fill_n(curvature_, count_ * count_, 0.0); };
    // If the matrix isn't positive definite, the learned curvature is dropped and the products are
    // tried alone. If they fail too, this point teaches nothing.
    if (++points_ >= first_lesson && (factorise(0.0) || (no_curvature(), factorise(0.0)))) {
        const MatrixView<const double> l{matrix_, count_};
        double along = 0.0, fall_along = 0.0;
        // First L' step, whose squares add up to along = step' L L' step; the next loop multiplies
        // by L.
        for (std::ptrdiff_t j = 0; j < count_; ++j) {
            explained[j] = 0.0;
            for (std::ptrdiff_t i = j; i < count_; ++i) explained[j] += l(i, j) * step_[i];
            along += explained[j] * explained[j];
        }
        // From the last row up, because row i needs the earlier entries as they were.
        for (std::ptrdiff_t i = count_; i-- > 0;) {
            explained[i] *= l(i, i);
            for (std::ptrdiff_t j = 0; j < i; ++j) explained[i] += l(i, j) * explained[j];
            fall[i] -= downhill[i];
            fall_along += step_[i] * fall[i];
        }
        // Powell's rule (1978) keeps the matrix positive.
        constexpr double least = 0.2;
        if (fall_along < least * along) {
            // Mixes in just enough of explained to reach the bound: along = 1 and fall_along = -1
            // give part = 0.4, and 0.4 * -1 + 0.6 * 1 = 0.2.
            const double part = (1.0 - least) * along / (along - fall_along);
            for (std::ptrdiff_t i = 0; i < count_; ++i) fall[i] = part * fall[i] + (1.0 - part) * explained[i];
            fall_along = least * along;
        }
        // The BFGS update of the lower triangle, after which the matrix takes the step to fall. A
        // step of zeros has along = 0, by which nothing can be divided.
        for (std::ptrdiff_t i = 0; i < count_ && along > 0.0; ++i)
            for (std::ptrdiff_t j = 0; j <= i; ++j)
                curvature_[i * count_ + j] += fall[i] * (fall[j] / fall_along) - explained[i] * (explained[j] / along);
    }
    // Needed at the early points too, and after the update, which used this array for fall.
    std::copy_n(downhill, count_, last_downhill_);
}

bool DampedSteps::factorise(double damping)
{
    const MatrixView<double> l{matrix_, count_};
    for (std::ptrdiff_t i = 0; i < count_; ++i) {
        for (std::ptrdiff_t j = 0; j <= i; ++j) l(i, j) = product(i, j) + curvature_[i * count_ + j];
        l(i, i) += damping * restraints_[i] * lengths[i];
    }
    return factorise_cholesky(static_cast<Integer>(count_), l) == 0;
}

bool DampedSteps::find()
{
    // On failure step_ stays as it was.
    if (!factorise(damping_)) return false;
    std::copy_n(downhill, count_, step_);
    solve_with_factor(count_, {matrix_, count_}, step_);
    return true;
}

double DampedSteps::strongest_damping() const
{
    return damping_ * *std::max_element(restraints_, restraints_ + count_);
}

// Negated, so that a NaN counts as exhausted.
bool DampedSteps::is_exhausted() const { return !(strongest_damping() < most_damping); }

void DampedSteps::damp_less()
{
    // The quotient stays above 2 * precision, so repeated calls don't bring the damping down to 0.
    if (damping_ > 2.0 * precision * factor_) damping_ /= factor_;
}

void DampedSteps::restrain(std::ptrdiff_t first, std::ptrdiff_t count)
{
    // Holds until begin sets the restraints back to 1. With damping 0.01 and factor 10, two calls
    // give these parameters 1 and leave the others at 0.01.
    for (std::ptrdiff_t i = first; i < first + count; ++i) restraints_[i] *= factor_;
}

}  // namespace xel::stats
