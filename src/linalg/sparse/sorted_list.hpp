// What f11zac and f11zbc do, for a matrix of either kind.
#pragma once

#include "frame/report.hpp"
#include "linalg/sparse/coordinates.hpp"

namespace xel::sparse {

void sort_list(const Report& report, Kind kind, Integer n, Integer* nnz, double a[], Integer row[], Integer column[],
               Extra duplicates, Extra zeros, Integer start[]);

}  // namespace xel::sparse
