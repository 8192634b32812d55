#include "stats/multivariate/discriminant.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/rotations.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/multivariate/centred_data.hpp"

namespace xel::stats {
namespace {

// How far rounding errors may move the diagonal element of column j: those of its own variable, and those of the others
// by as much as these determine it. packed holds the columns before and has room for this one.
double roundings_of_diagonal(std::ptrdiff_t j, const MatrixView<const double>& r, const double roundings[],
                             double packed[])
{
    double* const parts = packed + packed_length(j);
    double sum = roundings[j];
    for (std::ptrdiff_t i = j; i-- > 0;) {
        // What others determine has no part of its own.
        const bool is_determined = packed[packed_length(i + 1) - 1] == 0.0;
        parts[i] = is_determined ? 0.0 : (r(i, j) - dot_in_parts(j - i - 1, &r(i, i) + 1, parts + i + 1)) / r(i, i);
        sum += std::fabs(parts[i]) * roundings[i];
    }
    return sum;
}

// Packs R divided by sqrt(freedom). Returns the log-determinant of R'R / freedom. A diagonal element of no more than
// rounding errors is 0.
double pack_factor(Integer p, const MatrixView<const double>& r, double freedom, const double roundings[],
                   double packed[])
{
    const double factor = 1.0 / std::sqrt(freedom);
    double logs = 0.0;
    for (Integer j = 0; j < p; ++j) {
        const bool is_determined = std::fabs(r(j, j)) <= roundings_of_diagonal(j, r, roundings, packed);
        double* const column = packed + packed_length(j);
        for (Integer i = 0; i < j; ++i) column[i] = factor * r(i, j);
        column[j] = is_determined ? 0.0 : factor * r(j, j);
        logs += 2.0 * std::log(std::fabs(column[j]));
    }
    return logs;
}

// The selected variables of each group's observations, one group after the other, and their weights.
void sort_by_group(const Observations& data, const GroupCovariances& groups, double rows[], double weights[],
                   Integer next[])
{
    const Integer p = data.variables();
    for (Integer g = 0, start = 0; g < groups.groups; start += groups.sizes[g++]) next[g] = start;
    for (Integer i = 0; i < data.n; ++i) {
        if (!data.takes_part(i)) continue;
        const std::ptrdiff_t at = next[groups.of[i] - 1]++;
        weights[at] = data.weight(i);
        double* to = rows + at * p;
        for (Integer j = 0; j < data.m; ++j)
            if (data.has_variable(j)) *to++ = data.x(i, j);
    }
}

}  // namespace

void merge_triangles(Integer p, const MatrixView<double>& r, const MatrixView<double>& other)
{
    for (Integer j = 0; j < p; ++j)
        for (Integer k = 0; k <= j; ++k) {
            const Rotation<double> rotation = annihilate(r(j, j), other(k, j));
            other(k, j) = 0.0;
            if (j + 1 < p) rotate(p - j - 1, rotation, row(r, j, j + 1), row(other, k, j + 1));
        }
}

CovarianceOutcome find_group_covariances(const Observations& data, const GroupCovariances& result)
{
    const Integer p = data.variables(), ng = result.groups;
    const Integer largest = *std::max_element(result.sizes, result.sizes + ng);
    double *rows, *weights, *centred, *pooled, *scalars, *roundings, *all_roundings;
    Integer* next;
    const WorkArrays memory(array(rows, data.n, p), array(weights, data.n), array(centred, largest, p),
                            array(pooled, p, p), array(scalars, p), array(roundings, p), array(all_roundings, p),
                            array(next, ng));
    if (!memory) return {XE_ALLOC_FAIL, -1, 0.0};
    sort_by_group(data, result, rows, weights, next);

    std::fill_n(pooled, std::ptrdiff_t{p} * p, 0.0);
    std::fill_n(all_roundings, p, 0.0);
    CovarianceOutcome outcome{XE_NOERROR, -1, 0.0};
    double total = 0.0;
    const std::ptrdiff_t length = packed_length(p);
    const MatrixView<double> r{centred, p}, all{pooled, p};
    for (std::ptrdiff_t g = 0, start = 0; g < ng; start += result.sizes[g++]) {
        const Integer size = result.sizes[g];
        double* const means = &result.means(g, 0);
        centre({size, p, {rows + start * p, p}, data.weights == nullptr ? nullptr : weights + start}, result.weights[g],
               means, r);
        for (Integer j = 0; j < p; ++j) {
            // Each deviation has an error in proportion to the value itself, and sums over the observations have more,
            // by about the root of their number.
            const double sizes = norm(size, column(r, 0, j)) + std::sqrt(result.weights[g]) * std::fabs(means[j]);
            roundings[j] = 4.0 * std::sqrt(size) * precision * sizes;
            all_roundings[j] = std::hypot(all_roundings[j], roundings[j]);
        }
        factorise_by_reflections<double>(size, p, r, scalars);
        double& logs = result.log_determinants[g];
        logs = pack_factor(p, r, result.weights[g] - 1.0, roundings, result.factors + (g + 1) * length);
        if (std::isinf(logs) && outcome.singular < 0) outcome.singular = static_cast<Integer>(g + 1);

        merge_triangles(p, all, r);
        total += result.weights[g];
    }
    outcome.pooled_log_determinant = pack_factor(p, all, total - ng, all_roundings, result.factors);
    if (std::isinf(outcome.pooled_log_determinant)) outcome.singular = 0;
    return outcome;
}

Integer first_singular(Integer variables, const double factors[], Integer first, Integer last)
{
    for (; first <= last; ++first) {
        const double* const factor = factors + first * packed_length(variables);
        for (std::ptrdiff_t j = 1; j <= variables; ++j)
            if (factor[packed_length(j) - 1] == 0.0) return first;
    }
    return first;
}

double mahalanobis(Integer variables, const double factor[], const double x[], const double mean[], double work[])
{
    double sum = 0.0;
    for (Integer j = 0; j < variables; ++j) {
        double rest = x[j] - mean[j];
        for (Integer k = 0; k < j; ++k) rest -= factor[k] * work[k];
        work[j] = rest / factor[j];
        sum += work[j] * work[j];
        factor += j + 1;
    }
    return sum;
}

namespace {

constexpr Integer block = 64;  // observations that are solved for side by side

// The distances of all observations from one mean, each by the operations of mahalanobis(), in their order. The columns
// of the factor stand in the rows of triangle; deviations has room for a block.
void distances_from_mean(const Observations& data, const double mean[], const MatrixView<const double>& triangle,
                         const MatrixView<double>& deviations, Strided<double> distances)
{
    for (Integer first = 0; first < data.n; first += block) {
        const Integer count = std::min(block, data.n - first);
        Integer p = 0;
        for (Integer j = 0; j < data.m; ++j) {
            if (!data.has_variable(j)) continue;
            for (Integer i = 0; i < count; ++i) deviations(i, p) = data.x(first + i, j) - mean[p];
            ++p;
        }
        triangular_matrix_solve<double>(RightSide, {triangle, LowerTriangle, Transpose, NotUnitTriangular}, count, p,
                                        1.0, deviations);
        double sums[block] = {};
        for (Integer j = 0; j < p; ++j)
            for (Integer i = 0; i < count; ++i) sums[i] += deviations(i, j) * deviations(i, j);
        for (Integer i = 0; i < count; ++i) distances[first + i] = sums[i];
    }
}

}  // namespace

bool distances_from_means(const Observations& data, Integer ng, const MatrixView<const double>& means,
                          const double factors[], bool equal, const MatrixView<double>& distances)
{
    const Integer p = data.variables();
    const auto factor_of = [&](Integer g) { return factors + (equal ? 0 : g + 1) * packed_length(p); };
    if (data.n < 4 || p < 3) {  // too few to repay the copy of a factor
        const Workspace<double> work(p, 2);
        if (!work) return false;
        for (Integer i = 0; i < data.n; ++i) {
            double* to = work + p;
            for (Integer j = 0; j < data.m; ++j)
                if (data.has_variable(j)) *to++ = data.x(i, j);
            for (Integer g = 0; g < ng; ++g)
                distances(i, g) = mahalanobis(p, factor_of(g), work + p, &means(g, 0), work);
        }
        return true;
    }
    double *triangle, *deviations;
    const WorkArrays memory(array(triangle, p, p), array(deviations, p, block));
    if (!memory) return false;
    for (Integer g = 0; g < ng; ++g) {
        if (g == 0 || !equal)
            for (std::ptrdiff_t j = 0; j < p; ++j)
                std::copy_n(factor_of(g) + packed_length(j), j + 1, triangle + j * p);
        distances_from_mean(data, &means(g, 0), {triangle, p}, {deviations, 1, block}, column(distances, 0, g));
    }
    return true;
}

}  // namespace xel::stats
