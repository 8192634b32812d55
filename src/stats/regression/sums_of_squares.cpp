#include "stats/regression/sums_of_squares.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "linalg/kernels/product_sums.hpp"

namespace xel::stats {
namespace {

constexpr std::ptrdiff_t most_variables = 64, most_rows = 96;

// Neighbours among the variables that take part, and what is subtracted from them.
struct Panel {
    std::ptrdiff_t first = 0;  // its place among all of them
    Integer count = 0;
    bool contiguous = true;
    std::ptrdiff_t offset[most_variables];  // in a row of the data
    double centre[most_variables];
};

// Calls body(panel) for each panel. centre(k, column) belongs to variable k of those that take part.
template <class Centre, class Body>
void for_each_panel(const Observations& data, Centre centre, Body body)
{
    Panel panel;
    const auto finish = [&] {
        if (panel.count > 0) body(panel);
        panel.first += panel.count;
        panel.count = 0;
        panel.contiguous = true;
    };
    for (std::ptrdiff_t column = 0; column < data.m; ++column) {
        if (!data.has_variable(column)) continue;
        const std::ptrdiff_t offset = column * data.x.across;
        if (panel.count > 0 && offset != panel.offset[panel.count - 1] + 1) panel.contiguous = false;
        panel.offset[panel.count] = offset;
        panel.centre[panel.count] = centre(panel.first + panel.count, column);
        if (++panel.count == most_variables) finish();
    }
    finish();
}

// The deviations of a panel from its centres, for some observations at a time.
struct Deviations {
    double values[most_rows * most_variables];
    double sums[most_variables] = {};  // weighted, over all observations so far

    // Takes the observations first, ..., end - 1 that count, and returns how many those are. The values have their
    // weights only if that is asked for.
    std::ptrdiff_t load(const Observations& data, const Panel& panel, std::ptrdiff_t first, std::ptrdiff_t end,
                        bool weighted)
    {
        // A panel with gaps is compiled apart.
        if (panel.contiguous)
            return load(data, panel, first, end, weighted, [at = panel.offset[0]](Integer j) { return at + j; });
        return load(data, panel, first, end, weighted, [&panel](Integer j) { return panel.offset[j]; });
    }

private:
    template <class Offset>
    std::ptrdiff_t load(const Observations& data, const Panel& panel, std::ptrdiff_t first, std::ptrdiff_t end,
                        bool weighted, Offset offset)
    {
        double* row = values;
        for (std::ptrdiff_t i = first; i < end; ++i) {
            if (!data.takes_part(i)) continue;
            const double* const x = data.x.first + i * data.x.down;
            const double weight = data.weight(i);
            for (Integer j = 0; j < panel.count; ++j) {
                const double deviation = x[offset(j)] - panel.centre[j], product = weight * deviation;
                row[j] = weighted ? product : deviation;
                sums[j] += product;
            }
            row += most_variables;
        }
        return (row - values) / most_variables;
    }
};

// Sums of deviations from an observation, which are exactly 0 for a variable that is constant.
double find_means(const Observations& data, double means[])
{
    std::ptrdiff_t first = 0;
    while (first < data.n && !data.takes_part(first)) ++first;
    if (first == data.n) first = 0;
    double sum_of_weights = 0.0;
    for (std::ptrdiff_t i = first; i < data.n; ++i) sum_of_weights += data.weight(i);

    const auto value = [&](std::ptrdiff_t, std::ptrdiff_t column) { return data.x(first, column); };
    for_each_panel(data, value, [&](const Panel& panel) {
        Deviations deviations;
        for (std::ptrdiff_t i = first; i < data.n; i += most_rows)
            deviations.load(data, panel, i, std::min<std::ptrdiff_t>(i + most_rows, data.n), false);
        for (Integer j = 0; j < panel.count; ++j) {
            const double sum = deviations.sums[j];
            means[panel.first + j] = panel.centre[j] + (sum == 0.0 ? 0.0 : sum / sum_of_weights);
        }
    });
    return sum_of_weights;
}

// The sums of products of two panels' variables, the second panel not behind the first, go to their places.
void find_products(const Observations& data, const Panel& rows, const Panel& columns, double correction,
                   double packed[])
{
    const bool on_diagonal = rows.first == columns.first, weighted = data.weights != nullptr;
    const bool same = on_diagonal && !weighted;
    const Region region = on_diagonal ? lower_triangle : whole_matrix;
    double sums[most_variables * most_variables];
    std::fill_n(sums, rows.count * most_variables, 0.0);
    Deviations of_rows, of_columns;
    const Deviations& second = same ? of_rows : of_columns;
    for (std::ptrdiff_t i = 0; i < data.n; i += most_rows) {
        const std::ptrdiff_t end = std::min<std::ptrdiff_t>(i + most_rows, data.n);
        const std::ptrdiff_t count = of_rows.load(data, rows, i, end, weighted);
        if (!same) of_columns.load(data, columns, i, end, false);
        add_products<double>({{sums, most_variables},
                              rows.count,
                              columns.count,
                              count,
                              {{of_rows.values, 1, most_variables}},
                              {{second.values, most_variables}},
                              region});
    }
    for (Integer i = 0; i < rows.count; ++i) {
        const std::ptrdiff_t row = rows.first + i;
        double* const to = packed + row * (row + 1) / 2 + columns.first;
        // Means have rounding errors: so much of the deviations is left in their sums.
        const double left = correction * of_rows.sums[i];
        for (std::ptrdiff_t j = 0; j < region.end(i, columns.count); ++j)
            to[j] = sums[i * most_variables + j] - left * second.sums[j];
    }
}

}  // namespace

double sums_of_squares(const Observations& data, Xel_IncludeMean about, double means[], double sums[])
{
    const double sum_of_weights = find_means(data, means);
    const bool about_means = about == Xel_MeanInclude;
    const double correction = about_means && sum_of_weights != 0.0 ? 1.0 / sum_of_weights : 0.0;
    const auto centre = [&](std::ptrdiff_t k, std::ptrdiff_t) { return about_means ? means[k] : 0.0; };
    for_each_panel(data, centre, [&](const Panel& rows) {
        for_each_panel(data, centre, [&](const Panel& columns) {
            if (columns.first <= rows.first) find_products(data, rows, columns, correction, sums);
        });
    });
    return sum_of_weights;
}

bool correlate(Integer m, double sums[])
{
    const auto diagonal = [sums](std::ptrdiff_t i) -> double& { return sums[i * (i + 3) / 2]; };
    // The variances become factors. What is not positive then belongs to a variable without one.
    bool all_vary = true;
    for (std::ptrdiff_t i = 0; i < m; ++i) {
        if (diagonal(i) > 0.0) diagonal(i) = is_finite(diagonal(i)) ? 1.0 / std::sqrt(diagonal(i)) : NAN;
        else all_vary = false;
    }
    for (std::ptrdiff_t i = 0; i < m; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j) {
            double& r = sums[i * (i + 1) / 2 + j];
            r = diagonal(i) <= 0.0 || diagonal(j) <= 0.0 ? 0.0 : std::clamp(r * diagonal(i) * diagonal(j), -1.0, 1.0);
        }
    for (std::ptrdiff_t i = 0; i < m; ++i)
        if (diagonal(i) > 0.0) diagonal(i) = 1.0;
    return all_vary;
}

bool correlate(Integer m, double divisor, double sums[], const Correlations& to)
{
    const auto unpack = [&](double factor, const MatrixView<double>& matrix) {
        for (std::ptrdiff_t i = 0; i < m; ++i)
            for (std::ptrdiff_t j = 0; j <= i; ++j) matrix(i, j) = matrix(j, i) = factor * sums[i * (i + 1) / 2 + j];
    };
    unpack(1.0 / divisor, to.covariances);
    for (std::ptrdiff_t i = 0; i < m; ++i) to.deviations[i] = std::sqrt(to.covariances(i, i));
    const bool all_vary = correlate(m, sums);
    unpack(1.0, to.correlations);
    return all_vary;
}

}  // namespace xel::stats
