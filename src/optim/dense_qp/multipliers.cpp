/*
 * Turns the gradient, given in the frame of the working set, into multipliers and picks from them
 * what may leave the set. The multipliers in rlam follow the order of set.member: the general
 * constraints, then the fixed variables. Columns of Z and constraints compete through note for one
 * smallest value, and the winner clears the other's index.
 */
#include "optim/dense_qp/multipliers.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

void estimate_multipliers(const WorkingSet& set, const double gradient[], double rlam[], double of_set[])
{
    const Integer nactiv = set.nactiv, n = set.n;
    std::copy(gradient + set.nz(), gradient + n, rlam);
    if (nactiv == 0) return;

    set.solve_transposed(rlam);
    // Without fixed variables the triangular solve has given all multipliers, and of_set stays
    // untouched.
    if (set.nfree == n) return;
    std::fill_n(of_set, n, 0.0);
    for (std::ptrdiff_t k = 0; k < nactiv; ++k) axpy(n, rlam[k], &set.a(set.kactiv[k] - 1, 0), of_set);
    // A fixed variable accounts for what the general constraints leave of its gradient element:
    // with 5 there and 2 in of_set, its multiplier is 3.
    for (std::ptrdiff_t k = set.nfree; k < n; ++k) rlam[k - set.nz()] -= of_set[set.kx[k] - 1];
}

void spread_multipliers(const WorkingSet& set, const double rlam[], std::ptrdiff_t count, double lambda[])
{
    std::fill_n(lambda, count, 0.0);
    for (std::ptrdiff_t k = 0; k < set.n - set.nz(); ++k) lambda[set.member(k)] = rlam[k];
}

bool Candidates::note(double multiplier, std::ptrdiff_t number)
{
    // Counts even those that aren't the smallest.
    if (multiplier < by_.least) ++count;
    if (multiplier < smallest) {
        smallest = multiplier;
        return true;
    }
    if (multiplier >= by_.least && multiplier < tiniest) {
        tiniest = multiplier;
        tiny = number;
    }
    return false;
}

void Candidates::look_at_columns(const WorkingSet& set, const double gradient[])
{
    for (std::ptrdiff_t k = set.nrz; k < set.nz(); ++k)
        if (note(-std::fabs(gradient[k]), k)) {
            column = k;
            constraint = -1;
        }
}

void Candidates::look_at_constraints(const WorkingSet& set, const LinearConstraints& constraints, const double rlam[])
{
    for (std::ptrdiff_t k = 0; k < set.n - set.nz(); ++k) {
        const std::ptrdiff_t j = set.member(k);
        const Integer is = set.state[j];
        // Makes a wrong sign negative for every kind: 3 at an upper bound becomes -3. An equality
        // can't leave this way, but may still be violable.
        const double multiplier = is == state::upper     ? -rlam[k]
                                : is == state::equality  ? std::fabs(rlam[k])
                                : is == state::temporary ? -std::fabs(rlam[k])
                                                         : rlam[k];
        // The row's length makes multipliers comparable however rows are scaled.
        if (is != state::equality && note(multiplier * constraints.length(j), j)) {
            constraint = j;
            place = k;
            column = -1;
        }
        if (by_.weight != nullptr && j >= by_.never_violated && multiplier / by_.weight[j] > biggest) {
            biggest = multiplier / by_.weight[j];
            violable = j;
            violable_place = k;
        }
    }
}

}  // namespace xel::optim
