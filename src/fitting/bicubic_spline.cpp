// Points in the order of the panels between the knots.
#include "fitting/bicubic_spline.hpp"

#include <algorithm>

namespace xel::fitting {

// Threads the point numbers into one linked list per panel, inside the single array point: the
// entries from point[m] on are the heads, the first m entries name each point's successor, and 0
// ends a list.
void sort_into_panels(std::ptrdiff_t nx, std::ptrdiff_t ny, const double* lamda, const double* mu, std::ptrdiff_t m,
                      const double* x, const double* y, Integer* point, Integer* tail)
{
    const std::ptrdiff_t panels = (nx - 7) * (ny - 7);
    std::fill_n(point + m, panels, 0);
    // Positions count from 1, so the tail of an empty list is its own head, point[m + p].
    // Appending at the tail keeps the points of a panel in their given order.
    for (std::ptrdiff_t p = 0; p < panels; ++p) tail[p] = static_cast<Integer>(m + p + 1);
    for (std::ptrdiff_t i = 0; i < m; ++i) {
        const std::ptrdiff_t p = piece_at(lamda, nx, x[i]) * (ny - 7) + piece_at(mu, ny, y[i]);
        point[tail[p] - 1] = static_cast<Integer>(i + 1);
        point[i] = 0;
        tail[p] = static_cast<Integer>(i + 1);
    }
}

}  // namespace xel::fitting
