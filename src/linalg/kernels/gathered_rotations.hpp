// Sweeps of plane rotations that are gathered and then applied together: a matrix is walked through once for many of
// them, in panels that stay in the cache.
#pragma once

#include <cstddef>

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel {

class GatheredRotations {
public:
    // Rotation k, for k = 0, ..., count - 1, is (c[k], s[k]) and takes the rows (first + k, first + k + 1) = (x, y) to
    // (c x + s y, c y - s x); those with the lower k come first.
    struct Sweep {
        std::ptrdiff_t first, count;
        double *c, *s;
    };

    // Gathers rotations for matrices with that many rows. Converts to false when there is no memory.
    explicit GatheredRotations(std::ptrdiff_t rows);
    explicit operator bool() const { return rotations_ && panel_; }

    bool empty() const { return sweeps_ == 0; }
    bool has_room_for(std::ptrdiff_t count) const { return sweeps_ < most_sweeps && used_ + count <= room_; }
    // Adds a sweep, whose rotations the caller fills in.
    Sweep add(std::ptrdiff_t first, std::ptrdiff_t count);
    void clear();

    // Applies the sweeps in their order. The columns of a matrix turn as the rows of its transpose.
    template <class T>
    void turn_rows(std::ptrdiff_t columns, const MatrixView<T>& a) const;

private:
    // Enough for the copies into the panels to cost little beside the rotations.
    static constexpr std::ptrdiff_t full_sweeps = 48, most_sweeps = 256;
    // Doubles in a row of the widest panel.
    static constexpr std::ptrdiff_t widest = 16;

    std::ptrdiff_t room_, used_ = 0, sweeps_ = 0;
    Workspace<double> rotations_, panel_;
    Sweep sweep_[most_sweeps];
};

}  // namespace xel
