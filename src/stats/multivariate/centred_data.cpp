/*
 * Checks weights, groups and numbers of variables, and prepares data matrices by centring and
 * scaling them. The passes over the values share one loop, which skips observations that take no
 * part and numbers the selected variables without gaps. Groups have to be checked before they are
 * counted, and the sum of the weights has to be known, and not 0, before centring.
 */
#include "stats/multivariate/centred_data.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "linalg/kernels/vectors.hpp"
#include "stats/regression/argument_checks.hpp"

namespace xel::stats {
namespace {

// Calls body(i, j, column) for each value that takes part, row by row.
template <class Body>
void for_each_value(const Observations& data, Body body)
{
    for (std::ptrdiff_t i = 0; i < data.n; ++i) {
        if (!data.takes_part(i)) continue;
        std::ptrdiff_t column = 0;
        for (std::ptrdiff_t j = 0; j < data.m; ++j)
            if (data.has_variable(j)) body(i, j, column++);
    }
}

}  // namespace

bool no_negative_weight(const Report& report, Integer n, const double wt[])
{
    // The index is n if no weight is negative.
    const Integer i = first_negative(n, wt);
    if (i < n) report.error<XE_NEG_WEIGHT_ELEMENT>("wt", i, wt[i], "wt");
    return i == n;
}

bool variables_match(const Report& report, const char* name, Integer wanted, const char* set, const char* selection,
                     Integer selected)
{
    if (selected != wanted) report.error<XE_VAR_INCL_INDICATED>(name, wanted, set, selection, selected);
    return selected == wanted;
}

bool observations_usable(const Report& report, const Observations& data, const Integer groups[], Integer ng,
                         const char* constraint)
{
    for (Integer i = 0; i < data.n; ++i) {
        // Negated so that a NaN is refused as well.
        if (!(data.weight(i) >= 0.0)) return report.refuse<XE_NEG_WEIGHT_ELEMENT>("wt", i, data.weight(i), "wt");
        if (data.takes_part(i) && (groups[i] < 1 || groups[i] > ng))
            return report.refuse<XE_INTARR_INT>("ing", i, groups[i], "ng", ng, constraint);
    }
    return true;
}

void count_groups(const Observations& data, const Integer groups[], Integer ng, Integer sizes[])
{
    // Groups must lie in 1 to ng where observations take part, or the counts would be written
    // outside sizes.
    std::fill_n(sizes, ng, 0);
    for (Integer i = 0; i < data.n; ++i)
        if (data.takes_part(i)) ++sizes[groups[i] - 1];
}

double sum_of_weights(const Observations& data)
{
    // The start has to be 0.0: with an integer 0, std::accumulate would cut off the fraction at
    // each step.
    return data.weights == nullptr ? data.n : std::accumulate(data.weights, data.weights + data.n, 0.0);
}

void centre(const Observations& data, double sum_of_weights, double means[], const MatrixView<double>& centred)
{
    const Integer variables = data.variables();
    std::fill_n(means, variables, 0.0);
    for_each_value(data, [&](std::ptrdiff_t i, std::ptrdiff_t j, std::ptrdiff_t column) {
        means[column] += data.weight(i) * data.x(i, j);
    });
    for (Integer j = 0; j < variables; ++j) means[j] /= sum_of_weights;

    // What rounding has left in the mean is the mean of the deviations.
    for_each_element(data.n, variables, centred, [](double& element) { element = 0.0; });
    // Row 0 of the result holds these sums for the moment. If a mean came out 1e-9 too high, the
    // deviations average -1e-9, and adding that corrects it.
    for_each_value(data, [&](std::ptrdiff_t i, std::ptrdiff_t j, std::ptrdiff_t column) {
        centred(0, column) += data.weight(i) * (data.x(i, j) - means[column]);
    });
    for (Integer j = 0; j < variables; ++j) {
        means[j] += centred(0, j) / sum_of_weights;
        // If observation 0 takes no part, the last pass doesn't write its row, and the sum would
        // remain there.
        centred(0, j) = 0.0;
    }
    for_each_value(data, [&](std::ptrdiff_t i, std::ptrdiff_t j, std::ptrdiff_t column) {
        // With weight 4 a deviation of 3 becomes 6, whose square 36 is 4 * 9.
        const double root = data.weights == nullptr ? 1.0 : std::sqrt(data.weights[i]);
        centred(i, column) = root * (data.x(i, j) - means[column]);
    });
}

double normalise(Integer n, const Strided<double>& values)
{
    // A length of 0 is returned without dividing, so callers must look for it before they divide
    // by it.
    const double length = norm(n, values);
    if (length != 0.0)
        for (Integer i = 0; i < n; ++i) values[i] /= length;
    return length;
}

}  // namespace xel::stats
