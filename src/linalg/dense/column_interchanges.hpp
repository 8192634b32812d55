// The factorisation A P = Q R that brings the most independent columns to the front, so that R tells the rank.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// Which column comes next: that with the largest norm left, itself or relative to the whole column.
enum class NextColumn { largest, relatively_largest };

// Leaves R on and above the diagonal of the m by n array, and the reflections beneath it with their min(m, n) scalars
// (stored_reflections.hpp). Step k exchanges the columns k and interchanges[k], both counted from 0. work has 2 n
// elements.
void factorise_with_interchanges(NextColumn choice, Integer m, Integer n, const MatrixView<double>& a, double scalars[],
                                 Integer interchanges[], double work[]);

}  // namespace xel
