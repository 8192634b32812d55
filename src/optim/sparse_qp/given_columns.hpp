// The check of a sparse matrix that a caller gives by columns.
#pragma once

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/sparse/repeated_element.hpp"

namespace xel::optim::sparse {

// ha: rows from 1; ka: n + 1 places from 0. False: a fault was reported.
inline bool places_suit(const Report& report, Integer n, Integer m, Integer nnz, const Integer ha[], const Integer ka[])
{
    const auto refuse = [&](const char* relation) { return report.refuse<XE_ARRAY_CONS>("ka", relation); };
    for (Integer k = 0; k < nnz; ++k)
        if (ha[k] < 1 || ha[k] > m) return report.refuse<XE_INT_ARRAY_2>(ha[k], "ha", k, "ha", 1, "to", m);
    if (ka[0] != 0) return refuse("ka[0] = 0");
    if (ka[n] != nnz) return refuse("ka[n] = nnz");
    for (Integer j = 1; j < n; ++j)
        if (ka[j] < 0) return report.refuse<XE_INT_ARRAY_1>(ka[j], "ka", j, "ka", ">=", 0);
    for (Integer j = 0; j < n; ++j)
        if (ka[j + 1] < ka[j] || ka[j + 1] - ka[j] > m) return refuse("0 <= ka[i+1] - ka[i] <= m, for 0 <= i < n");
    return true;
}

// Whether the elements of each column stand in different rows, for columns whose places suit.
inline bool elements_differ(const Report& report, Integer n, Integer m, const Integer ha[], const Integer ka[])
{
    const Workspace<Integer> last_column(m);
    if (!last_column) {
        report.out_of_memory();
        return false;
    }
    const auto row = [&](std::ptrdiff_t k) { return ha[k] - 1; };
    const auto start = [&](Integer j) { return ka[j]; };
    const auto end = [&](Integer j) { return ka[j + 1]; };
    const auto repeated = xel::sparse::find_repeated_element(m, n, row, start, end, last_column.data());
    if (repeated.place < 0) return true;
    return report.refuse<XE_DUPLICATE_ELEMENT>(ha[repeated.place], repeated.column + 1);
}

inline bool columns_suit(const Report& report, Integer n, Integer m, Integer nnz, const Integer ha[],
                         const Integer ka[])
{
    return places_suit(report, n, m, nnz, ha, ka) && elements_differ(report, n, m, ha, ka);
}

}  // namespace xel::optim::sparse
