#include "optim/dense_qp/frame_change.hpp"

#include <algorithm>

#include "frame/workspace.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/copies.hpp"

namespace xel::optim {

bool leave_frame(const Frame& frame, HessianFactor& r, FactorOrder order)
{
    const std::ptrdiff_t n = frame.n;
    // In the order of kx, Q changes the columns of the free variables alone, and so only the rows that these reach.
    const std::ptrdiff_t rows = order == FactorOrder::natural ? r.rows
                              : frame.q == nullptr            ? 0
                                                              : std::min<std::ptrdiff_t>(r.rows, frame.nfree);
    double *row, *scalars;
    const WorkArrays memory(array(row, n), array(scalars, n));
    if (!memory) return false;

    for (std::ptrdiff_t i = 0; i < rows; ++i) {
        double* const stored = &r.r(i, 0);
        std::fill_n(row, i, 0.0);
        std::copy(stored + i, stored + n, row + i);
        frame.leave(Columns::all, row);
        for (std::ptrdiff_t j = 0; j < n; ++j) stored[j] = row[order == FactorOrder::natural ? j : frame.kx[j] - 1];
    }
    if (rows > 0) {
        factorise_by_reflections<double>(rows, rows, r.r, scalars);
        if (rows < n &&
            !multiply_by_reflections<double>(Transpose, {rows, rows, r.r, scalars}, n - rows, r.r.from(0, rows)))
            return false;
    }
    fill_region(below_diagonal, r.rows, n, 0.0, 0.0, r.r.first, r.r.down);
    return true;
}

}  // namespace xel::optim
