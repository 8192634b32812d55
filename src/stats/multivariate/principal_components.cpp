#include "stats/multivariate/principal_components.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "linalg/dense/singular_values.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/multivariate/centred_data.hpp"
#include "stats/regression/rank_of_design.hpp"

namespace xel::stats {
namespace {

// Variables that were computed, such as logarithms less their mean, have lost some digits before.
double usual_errors(Integer n) { return default_rank_tolerance(std::max<Integer>(n, 1000)); }

// The variables as the matrix has them. rounding receives the errors that each brings along from where it was before
// its mean was taken away; unlike those of a decomposition, they don't grow with the number of observations.
void prepare_variables(const Observations& data, double sum_of_weights, const PrincipalComponents& result,
                       const MatrixView<double>& prepared, double rounding[])
{
    centre(data, sum_of_weights, rounding, prepared);
    Integer k = 0;
    for (Integer j = 0; j < data.m; ++j) {
        if (!data.has_variable(j)) continue;
        const Strided<double> values = column(prepared, 0, k);
        const double error = default_rank_tolerance(1) * std::sqrt(sum_of_weights) * std::fabs(rounding[k]);
        double unit = 1.0;
        if (result.matrix == Xel_MatCorrelation) {
            unit = result.scales[j] = normalise(data.n, values);
            if (unit <= error) fill(data.n, 0.0, values);  // a constant has no correlations
        } else if (result.matrix == Xel_MatStandardised) {
            unit = result.scales[j];
            for (Integer i = 0; i < data.n; ++i) values[i] /= unit;
        }
        rounding[k++] = error / unit;
    }
}

// Clears the singular values that are no more than rounding errors. Their number doesn't depend on units, so that each
// variable is measured by its own errors: those of a large one would hide the small ones.
Integer clear_rounding_errors(const Observations& data, double sum_of_weights, const PrincipalComponents& result)
{
    const Integer n = data.n, variables = data.variables();
    double *copy, *rounding, *singular, *work;
    const WorkArrays memory(array(copy, n, variables), array(rounding, variables), array(singular, variables),
                            array(work, variables));
    if (!memory) return XE_ALLOC_FAIL;
    prepare_variables(data, sum_of_weights, result, {copy, variables}, rounding);
    for (Integer k = 0; k < variables; ++k) {
        const Strided<double> values{copy + k, variables};
        const double length = normalise(n, values);
        if (length > 0.0) divide(n, usual_errors(n) + rounding[k] / length, values);
    }
    const BidiagonalOutcome outcome = general_svd<double>(n, variables, copy, variables, {}, {}, singular, {}, work);
    if (!outcome.success()) return outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_NOT_CONV;
    for (Integer k = 0; k < variables; ++k)
        if (singular[k] <= 1.0) result.table(k, 0) = 0.0;
    return XE_NOERROR;
}

void scale_scores(Integer n, Integer variables, double freedom, const PrincipalComponents& result)
{
    for (Integer k = 0; k < variables; ++k) {
        double factor = 1.0;
        if (result.scaling == Xel_ScoresUnitVar || result.scaling == Xel_ScoresEigenval) factor = std::sqrt(freedom);
        if (result.scaling == Xel_ScoresNotStand || result.scaling == Xel_ScoresEigenval) factor *= result.table(k, 0);
        if (factor != 1.0)
            for (Integer i = 0; i < n; ++i) result.scores(i, k) *= factor;
    }
}

// Bartlett's test that the last eigenvalues are equal, for each number of them.
Integer test_equality(Integer variables, double freedom, bool has_significance, const MatrixView<double>& table)
{
    Integer positive = variables;
    while (positive > 1 && !(table(positive - 1, 0) > 0.0)) --positive;
    double logs = std::log(table(positive - 1, 0)), sum = table(positive - 1, 0);
    Integer outcome = XE_NOERROR;
    for (Integer k = positive - 2; k >= 0; --k) {
        const double count = positive - k;
        logs += std::log(table(k, 0));
        sum += table(k, 0);
        const double statistic = (freedom - (2.0 * variables + 5.0) / 6.0) * (count * std::log(sum / count) - logs);
        table(k, 3) = statistic;
        table(k, 4) = 0.5 * (count - 1.0) * (count + 2.0);
        if (!has_significance) continue;
        table(k, 5) = statistic <= 0.0 ? 1.0 : chi_square_tails(statistic, table(k, 4)).upper;
        if (std::isnan(table(k, 5))) outcome = XE_INTERNAL_ERROR;
    }
    return std::isfinite(sum) ? outcome : XE_INTERNAL_ERROR;
}

}  // namespace

Integer find_components(const Observations& data, double sum_of_weights, const PrincipalComponents& result)
{
    const Integer variables = data.variables();
    const double freedom = sum_of_weights - 1.0;
    const MatrixView<double>& table = result.table;
    double *singular, *rounding, *work;
    const WorkArrays memory(array(singular, variables), array(rounding, variables), array(work, variables));
    if (!memory) return XE_ALLOC_FAIL;

    prepare_variables(data, sum_of_weights, result, result.scores, rounding);
    const BidiagonalOutcome outcome =
        general_svd<double>(data.n, variables, result.scores.first, result.scores.down, {}, {true}, singular,
                            {true, result.loadings.first, result.loadings.down}, work);
    if (outcome.out_of_memory) return XE_ALLOC_FAIL;
    for (Integer k = 0; k < variables; ++k) table(k, 0) = singular[k];
    if (outcome.left > 0) return XE_SVD_NOT_CONV;
    // Most data have no component within the errors of all variables together. Those of a constant have no limit.
    const double all_rounding = absolute_sum(variables, rounding) + usual_errors(data.n) * variables * singular[0];
    if (!(singular[variables - 1] > all_rounding))
        if (const Integer code = clear_rounding_errors(data, sum_of_weights, result); code != XE_NOERROR) return code;
    if (result.matrix == Xel_MatVarCovar)
        for (Integer k = 0; k < variables; ++k) table(k, 0) /= std::sqrt(freedom);
    scale_scores(data.n, variables, freedom, result);
    transpose(variables, result.loadings);

    double total = 0.0, share = 0.0;
    for (Integer k = 0; k < variables; ++k) total += table(k, 0) * table(k, 0);
    if (!(total > 0.0)) return XE_ZERO_EIGVALS;
    if (result.matrix == Xel_MatCorrelation) total = variables;
    for (Integer k = 0; k < variables; ++k) {
        table(k, 0) *= table(k, 0);
        table(k, 1) = table(k, 0) / total;
        table(k, 2) = share += table(k, 1);
        table(k, 3) = table(k, 4) = table(k, 5) = 0.0;
    }
    return test_equality(variables, freedom, result.matrix != Xel_MatCorrelation, table);
}

}  // namespace xel::stats
