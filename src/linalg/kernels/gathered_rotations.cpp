/*
 * Hands out room for rotations in one block and later applies the gathered sweeps to a matrix, a
 * few columns at a time. turn_rows() finds the rows that the sweeps touch, copies them into a
 * panel, lets the kernel for the present vector width turn it, and copies it back. add() checks
 * nothing, so has_room_for() comes before it. The caller fills in c and s before turn_rows(), and
 * clear() makes room for the next batch.
 */
#include "linalg/kernels/gathered_rotations.hpp"

#include <algorithm>
#include <cstdint>

#include "frame/complex.hpp"
#include "frame/vector_unit.hpp"

namespace xel {
namespace {

using Sweep = GatheredRotations::Sweep;

#define VECTOR_CODE "linalg/kernels/rotation_panels.inc"
#include "frame/each_vector_unit.inc"

struct Kernel {
    int width;
    void (*turn_panel)(const Sweep* sweeps, std::ptrdiff_t count, double* panel);
};

Kernel kernel()
{
    switch (vector_width()) {
        case 8:
            return {widest::width, widest::turn_panel};
        case 4:
            return {wide::width, wide::turn_panel};
        default:
            return {narrow::width, narrow::turn_panel};
    }
}

// Copies a matrix into another one.
template <class T>
void copy(std::ptrdiff_t rows, std::ptrdiff_t columns, const MatrixView<T>& from, const MatrixView<T>& to)
{
    if (from.across == 1 && to.across == 1) {
        for (std::ptrdiff_t i = 0; i < rows; ++i) std::copy_n(&from(i, 0), columns, &to(i, 0));
        return;
    }
    // Down the columns as many elements as share a cache line, since the columns may be far apart.
    constexpr std::ptrdiff_t line = 64 / sizeof(T);
    for (std::ptrdiff_t i = 0; i < rows; i += line)
        for (std::ptrdiff_t j = 0; j < columns; ++j)
            for (std::ptrdiff_t k = i; k < std::min(i + line, rows); ++k) to(k, j) = from(k, j);
}

}  // namespace

// The c take the first room_ doubles of rotations_ and the s the next room_. The spare row of
// panel_ lets turn_rows() skip up to 7 doubles to reach a cache line.
GatheredRotations::GatheredRotations(std::ptrdiff_t rows)
    : room_(full_sweeps * rows), rotations_(rows, 2 * full_sweeps), panel_(rows + 1, widest)
{
}

GatheredRotations::Sweep GatheredRotations::add(std::ptrdiff_t first, std::ptrdiff_t count)
{
    double* const c = rotations_ + used_;
    used_ += count;
    return sweep_[sweeps_++] = {first, count, c, c + room_};
}

void GatheredRotations::clear() { used_ = sweeps_ = 0; }

template <class T>
void GatheredRotations::turn_rows(std::ptrdiff_t columns, const MatrixView<T>& a) const
{
    if (empty() || columns == 0) return;
    std::ptrdiff_t low = sweep_[0].first, end = low;
    for (std::ptrdiff_t k = 0; k < sweeps_; ++k) {
        low = std::min(low, sweep_[k].first);
        // Rotation k turns rows first + k and first + k + 1, so a sweep with first 3 and count 5
        // reaches row 8, and end becomes 9.
        end = std::max(end, sweep_[k].first + sweep_[k].count + 1);
    }

    const auto [width, turn_panel] = kernel();
    // Vectors that lie across two cache lines cost twice.
    double* const start = panel_ + (-reinterpret_cast<std::uintptr_t>(&panel_[0]) / sizeof(double)) % 8;
    const std::ptrdiff_t together = width * sizeof(double) / sizeof(T);
    for (std::ptrdiff_t j = 0; j < columns; j += together) {
        const std::ptrdiff_t count = std::min(together, columns - j);
        // Row low of the matrix lands in row low of the panel, so the row numbers in the sweeps
        // hold for both.
        const MatrixView<T> part = a.from(low, j), panel{reinterpret_cast<T*>(start + low * width), together};
        // A narrower last part leaves columns that the kernel still turns; zeros keep stale values
        // out of the arithmetic.
        if (count < together) std::fill(start + low * width, start + end * width, 0.0);
        copy(end - low, count, part, panel);
        turn_panel(sweep_, sweeps_, start);
        copy(end - low, count, panel, part);
    }
}

template void GatheredRotations::turn_rows(std::ptrdiff_t, const MatrixView<double>&) const;
template void GatheredRotations::turn_rows(std::ptrdiff_t, const MatrixView<Complex>&) const;

}  // namespace xel
