/*
 * Row i of C, row i of D and gam[i] together form one condition, and a coefficient counts as used
 * unless it is exactly 0. Sorting ranks the rows by kind and moves them in place, so row numbers
 * taken before it no longer hold afterwards. The search for a dependent condition eliminates on
 * copies and leaves c and d unchanged.
 */
#include "ode/linear_conditions.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "ode/system.hpp"

namespace xel::ode {

namespace {

bool is_used(double coefficient) { return coefficient != 0.0; }

}  // namespace

LinearConditions::Kind LinearConditions::kind(std::ptrdiff_t i) const
{
    const std::ptrdiff_t row = i * n;
    const bool by_start = std::any_of(c + row, c + row + n, is_used),
               by_end = std::any_of(d + row, d + row + n, is_used);
    return by_start ? (by_end ? mixed : left) : (by_end ? right : none);
}

// A component used at both ends counts twice, once in C and once in D, so the result lies between
// 0 and 2n.
std::ptrdiff_t LinearConditions::columns_in_use() const
{
    std::ptrdiff_t count = 0;
    for (const double* matrix : {c, d})
        for (std::ptrdiff_t j = 0; j < n; ++j) {
            std::ptrdiff_t i = 0;
            while (i < n && !is_used(matrix[i * n + j])) ++i;
            count += i < n;
        }
    return count;
}

void LinearConditions::sort() const
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        std::ptrdiff_t next = i;
        for (std::ptrdiff_t k = i + 1; k < n; ++k)
            if (kind(k) < kind(next)) next = k;
        // Rotating instead of swapping keeps conditions of equal kind in their given order; gam
        // has to move along with its row.
        const auto move = [=](double rows[], std::ptrdiff_t width) {
            std::rotate(rows + i * width, rows + next * width, rows + (next + 1) * width);
        };
        move(c, n);
        move(d, n);
        move(gam, 1);
    }
}

// The condition is found by elimination, with rows of largest element 1; each column takes its pivot from the rows that
// have served for none.
Integer first_dependent(Integer n, const double c[], const double d[], double cs[], double ds[], double has_served[])
{
    const std::ptrdiff_t width = 2 * std::ptrdiff_t{n};
    const auto a = [=](std::ptrdiff_t i, std::ptrdiff_t j) -> double& {
        return j < n ? cs[i * n + j] : ds[i * n + j - n];
    };
    const auto size_of_row = [&](std::ptrdiff_t i) {
        return largest_of(width, [&](std::ptrdiff_t j) { return a(i, j); });
    };
    std::copy_n(c, std::ptrdiff_t{n} * n, cs);
    std::copy_n(d, std::ptrdiff_t{n} * n, ds);
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double size = size_of_row(i);
        // A row of zeros becomes NaN here, never wins the comparison for a pivot, and so is
        // reported as dependent.
        for (std::ptrdiff_t j = 0; j < width; ++j) a(i, j) /= size;
        has_served[i] = 0.0;
    }
    for (std::ptrdiff_t j = 0; j < width; ++j) {
        std::ptrdiff_t pivot = -1;
        double most = 0.0;
        for (std::ptrdiff_t i = 0; i < n; ++i)
            if (has_served[i] == 0.0 && std::fabs(a(i, j)) > most) {
                most = std::fabs(a(i, j));
                pivot = i;
            }
        if (pivot < 0) continue;
        has_served[pivot] = 1.0;
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            if (has_served[i] != 0.0 || a(i, j) == 0.0) continue;
            const double factor = a(i, j) / a(pivot, j);
            a(i, j) = 0.0;
            for (std::ptrdiff_t k = j + 1; k < width; ++k) a(i, k) -= factor * a(pivot, k);
        }
    }
    // A row left without a pivot was cancelled exactly: with rows (1, 1) and (2, 2) both scale to
    // (1, 1), the first serves, and the result is 2.
    for (Integer i = 0; i < n; ++i)
        if (has_served[i] == 0.0) return i + 1;
    // Each row began with largest element 1, so what is left of it now measures the cancellation
    // directly.
    for (Integer i = 0; i < n; ++i)
        if (size_of_row(i) < 10.0 * precision) return -(i + 1);
    return 0;
}

}  // namespace xel::ode
