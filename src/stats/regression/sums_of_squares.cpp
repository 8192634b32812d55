#include "stats/regression/sums_of_squares.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "stats/basic/units.hpp"

namespace xel::stats {
namespace {

// Blocks of them stand on the stack. With 96 rows the sums come 5 % sooner, but need more than the 128 KB that some C
// libraries give a thread.
constexpr std::ptrdiff_t most_variables = 64, most_rows = 48;

// Neighbours among the variables that take part, what is subtracted from them, and the units in which that is seen.
struct Panel {
    std::ptrdiff_t first = 0;  // its place among all of them
    Integer count = 0;
    bool contiguous = true;
    std::ptrdiff_t offset[most_variables];  // in a row of the data
    double centre[most_variables], unit[most_variables];
};

double no_unit(std::ptrdiff_t, std::ptrdiff_t) { return 1.0; }

// Calls body(panel) for each panel. centre(k, column) and unit(k, column) belong to variable k of those that take part.
template <class Centre, class Unit, class Body>
void for_each_panel(const Observations& data, Centre centre, Unit unit, Body body)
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
        panel.unit[panel.count] = unit(panel.first + panel.count, column);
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
        double per_unit[most_variables];
        for (Integer j = 0; j < panel.count; ++j) per_unit[j] = 1.0 / panel.unit[j];
        double* row = values;
        for (std::ptrdiff_t i = first; i < end; ++i) {
            if (!data.takes_part(i)) continue;
            const double* const x = data.x.first + i * data.x.down;
            const double weight = data.weight(i);
            for (Integer j = 0; j < panel.count; ++j) {
                const double deviation = (x[offset(j)] - panel.centre[j]) * per_unit[j], product = weight * deviation;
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
    for_each_panel(data, value, no_unit, [&](const Panel& panel) {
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

// The sums of products of two panels' variables, the second panel not behind the first, go to their places, in units or
// as they are.
void find_products(const Observations& data, const Panel& rows, const Panel& columns, double correction, bool in_units,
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
        for (std::ptrdiff_t j = 0; j < region.end(i, columns.count); ++j) {
            to[j] = sums[i * most_variables + j] - left * second.sums[j];
            if (!in_units) to[j] = to[j] * rows.unit[i] * columns.unit[j];
        }
    }
}

double unit_of_variable(const Observations& data, std::ptrdiff_t column, double centre)
{
    double largest = 0.0;
    for (std::ptrdiff_t i = 0; i < data.n; ++i)
        if (data.takes_part(i)) largest = std::max(largest, std::fabs(data.x(i, column) - centre));
    return unit_for_squares(largest);
}

// Whether a variable needs another unit than 1; units may be null. They are looked for only where a square has left the
// range, or may have.
template <class Unit>
bool find_units(const Observations& data, Unit unit, const double sums[], double units[])
{
    const Integer variables = data.variables();
    bool in_range = true, all_one = true;
    for (std::ptrdiff_t k = 0; k < variables; ++k) {
        const double square = sums[k * (k + 3) / 2];
        in_range = in_range && square > 0x1p-900 && square < 0x1p900;
        if (units != nullptr) units[k] = 1.0;
    }
    for (std::ptrdiff_t column = 0, k = 0; column < data.m && !in_range; ++column) {
        if (!data.has_variable(column)) continue;
        const double own = unit(k, column);
        if (units != nullptr) units[k] = own;
        all_one = all_one && own == 1.0;
        ++k;
    }
    return !all_one;
}

}  // namespace

double sums_of_squares(const Observations& data, Xel_IncludeMean about, double means[], double sums[], double units[])
{
    const double sum_of_weights = find_means(data, means);
    const bool about_means = about == Xel_MeanInclude;
    const double correction = about_means && sum_of_weights != 0.0 ? 1.0 / sum_of_weights : 0.0;
    const auto centre = [&](std::ptrdiff_t k, std::ptrdiff_t) { return about_means ? means[k] : 0.0; };
    const auto find_sums = [&](auto unit) {
        for_each_panel(data, centre, unit, [&](const Panel& rows) {
            for_each_panel(data, centre, unit, [&](const Panel& columns) {
                if (columns.first <= rows.first) find_products(data, rows, columns, correction, units != nullptr, sums);
            });
        });
    };
    const auto unit = [&](std::ptrdiff_t k, std::ptrdiff_t column) {
        return unit_of_variable(data, column, centre(k, column));
    };
    find_sums(no_unit);
    if (find_units(data, unit, sums, units)) find_sums(unit);
    return sum_of_weights;
}

bool correlate(Integer m, double sums[])
{
    const auto diagonal = [sums](std::ptrdiff_t i) -> double& { return sums[i * (i + 3) / 2]; };
    // The variances become factors. A factor that is not positive belongs to a variable without one.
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

bool correlate(Integer m, double divisor, double sums[], const double units[], const Correlations& to)
{
    for (std::ptrdiff_t i = 0; i < m; ++i) {
        const double* const row = sums + i * (i + 1) / 2;
        to.deviations[i] = std::sqrt(1.0 / divisor * row[i]) * units[i];
        for (std::ptrdiff_t j = 0; j <= i; ++j)
            to.covariances(i, j) = to.covariances(j, i) = 1.0 / divisor * row[j] * units[i] * units[j];
    }
    const bool all_vary = correlate(m, sums);
    for (std::ptrdiff_t i = 0; i < m; ++i)
        for (std::ptrdiff_t j = 0; j <= i; ++j)
            to.correlations(i, j) = to.correlations(j, i) = sums[i * (i + 1) / 2 + j];
    return all_vary;
}

}  // namespace xel::stats
