// The check that no element of a sparse matrix stands there twice.
#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>

#include "xel/types.h"

namespace xel::sparse {

struct RepeatedElement {
    std::ptrdiff_t place = -1;  // of the second one; -1: there is none
    Integer column = -1;
};

// The first column in which a row occurs twice. start(j) and end(j) tell the places of column j, row(k) the row of
// place k. last_column: m elements to work with.
template <class Row, class Start, class End>
RepeatedElement find_repeated_element(Integer m, Integer n, Row&& row, Start&& start, End&& end, Integer last_column[])
{
    std::fill_n(last_column, m, -1);
    for (Integer j = 0; j < n; ++j)
        for (std::ptrdiff_t k = start(j); k < end(j); ++k)
            if (std::exchange(last_column[row(k)], j) == j) return {k, j};
    return {};
}

}  // namespace xel::sparse
