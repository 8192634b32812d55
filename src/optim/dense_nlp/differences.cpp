/*
 * Fills in the derivatives that the caller left unset and clears estimates that are mere noise
 * from a row. One variable at a time is displaced, and both groups of functions share the
 * displaced points. is_central decides at once on the interval, the number of points and the
 * formula, so it must not change during a pass.
 */
#include "optim/dense_nlp/differences.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {
namespace {

// Notes which functions lack the derivative by variable j.
bool lacks(FunctionGroup& group, std::ptrdiff_t j)
{
    // Where nothing is unset, needed isn't even written; the count of 0 keeps the group from being
    // evaluated and completed.
    Integer count = 0;
    if (group.unset > 0)
        for (std::ptrdiff_t i = 0; i < group.rows; ++i) count += group.needed[i] = group.is_unset(i, j);
    return count > 0;
}

// delta carries its sign, so the formulas hold on either side. For f = x^2 at 1 with delta = -0.1,
// f1 = 0.81 and further = 0.64 give -0.4 / -0.2 = 2, and the forward formula 1.9.
void complete_column(const FunctionGroup& group, std::ptrdiff_t j, double delta, const Differences& differences)
{
    for (std::ptrdiff_t i = 0; i < group.rows; ++i) {
        if (group.needed[i] == 0) continue;
        const double f = group.values[i], f1 = group.nearby[i];
        group.jacobian(i, j) =
            differences.is_central ? (4.0 * f1 - 3.0 * f - group.further[i]) / (2.0 * delta) : (f1 - f) / delta;
    }
}

}  // namespace

double Differences::interval(std::ptrdiff_t j) const
{
    const double interval = (is_central ? central : forward)[j];
    if (interval > 0.0) return interval;
    // A variable whose derivatives were all set at the start.
    return is_central ? eps_03 : std::sqrt(precision);
}

void Differences::copy_clear(const FunctionGroup& group, std::ptrdiff_t i, const double x[], double row[]) const
{
    std::copy_n(&group.jacobian(i, 0), group.n, row);
    if (group.unset == 0) return;
    constexpr double negligible = 1e-5;  // part of the row
    // An estimate counts as noise if, over its interval, it changes the function by no more than
    // this. With f_prec = 1e-12, a value of 0, x_j = 0 and an interval of 1e-6 the limit is 4e-12,
    // so 3e-6 is noise and 5e-6 isn't. A supplied derivative never is.
    const double error = 4.0 * f_prec * size_from_one(group.values[i]), size = norm(group.n, row);
    const auto is_error = [&](std::ptrdiff_t j) {
        return group.is_unset(i, j) && std::fabs(row[j]) * interval(j) * size_from_one(x[j]) <= error;
    };
    // One nonzero derivative that is more than noise makes this false. Then only noise that is
    // also small beside the whole row goes.
    bool nothing_else = true;
    for (std::ptrdiff_t j = 0; j < group.n; ++j) nothing_else = nothing_else && (row[j] == 0.0 || is_error(j));
    for (std::ptrdiff_t j = 0; j < group.n; ++j)
        if (nothing_else || (std::fabs(row[j]) < negligible * size && is_error(j))) row[j] = 0.0;
}

bool estimate_unset(FunctionGroup* const groups[2], const Surroundings& at, Differences& differences)
{
    differences.largest = 0.0;
    for (std::ptrdiff_t j = 0; j < at.n; ++j) {
        const bool wanted[] = {lacks(*groups[0], j), lacks(*groups[1], j)};
        if (!wanted[0] && !wanted[1]) continue;

        // The interval is relative: 1e-6 at x = 3 moves the variable by 4e-6, to the side with
        // more room.
        const double x = at.x[j], size = differences.interval(j) * size_from_one(x), delta = at.side(j) * size;
        differences.largest = std::max(differences.largest, size);
        // The member pointer chooses where the values go. Once the constraints ask for a stop, the
        // objective isn't called.
        const auto evaluate = [&](double* FunctionGroup::*results) {
            return (!wanted[0] || groups[0]->evaluate(at.x, groups[0]->*results)) &&
                   (!wanted[1] || groups[1]->evaluate(at.x, groups[1]->*results));
        };
        at.x[j] = x + delta;
        bool goes_on = evaluate(&FunctionGroup::nearby);
        if (goes_on && differences.is_central) {
            at.x[j] = x + 2.0 * delta;
            goes_on = evaluate(&FunctionGroup::further);
        }
        // Before the return, so that the caller gets its point back after a stop too. The columns
        // before j are then complete.
        at.x[j] = x;
        if (!goes_on) return false;
        for (int k : {0, 1})
            if (wanted[k]) complete_column(*groups[k], j, delta, differences);
    }
    return true;
}

}  // namespace xel::optim
