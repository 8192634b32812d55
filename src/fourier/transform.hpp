// The engine behind every transform: the FFT of many sequences of one length, complex, real or Hermitian, in place.
#pragma once

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <optional>

#include "fourier/butterflies.hpp"
#include "fourier/group_transform.hpp"
#include "frame/workspace.hpp"

namespace xel::fourier {

// e^(-2 pi i e / n) for every exponent e, from two tables of about the square root of n entries.
struct RootTable {
    Root* coarse;  // of the exponents 0, step, 2 step, ...
    Root* fine;    // of the exponents 0 .. step - 1, less 1: so that a product of both is rounded only once more
    std::uint32_t step;

    XEL_INLINE Root power(std::int64_t exponent) const
    {
        const std::uint32_t e = static_cast<std::uint32_t>(exponent);
        return coarse[e / step] + coarse[e / step] * fine[e % step];
    }
};

// The factor with which a transform of length n keeps the norm.
inline double unitary_scale(Integer n) { return 1.0 / std::sqrt(static_cast<double>(n)); }

enum class Values { complex, real };  // real: of either the sequence or its transform

// All memory that a transform needs is taken when it is made; then it can't fail, and may run any number of times.
//
// A long sequence is laid out as a grid, element j in row j / width and column j % width. Its transform is a short
// transform down every column, a twiddle factor for every element, and a short transform along every row. Groups of
// neighbouring columns or rows are transformed together: the work stays in the nearest caches, the memory is read
// twice, and vectors are full whatever the factors are. Real data halve both steps: two columns make one complex
// sequence, and only the rows up to the middle are needed.
// Short sequences are transformed whole, a group of them at a time. A long one whose length can't be divided becomes a
// convolution (group_transform.hpp) of a length that can, so that its transforms go by a grid again.
class Transform {
public:
    // sequences: how many will be transformed in one call. table: the caller's trigonometric table for n, or null.
    Transform(Values values, Integer n, std::ptrdiff_t sequences, const double* table = nullptr);
    explicit operator bool() const { return static_cast<bool>(memory_); }
    Integer length() const { return n_; }

    // Each of these functions transforms `count` sequences, stored one after the other, with the exponent -2 pi i j
    // k / n, and multiplies the results by scale. Hermitian sequences are held in half-complex storage: real parts 0 ..
    // n / 2 at their place, the imaginary part of element k at n - k.
    void complex_to_complex(std::ptrdiff_t count, Parts data, double scale);
    void real_to_hermitian(std::ptrdiff_t count, double* data, double scale);
    void hermitian_to_real(std::ptrdiff_t count, double* data, double scale);

private:
    std::ptrdiff_t lay_out(double* memory);
    void make_tables();

    void run_whole(Parts& data, Parts& spare, std::ptrdiff_t lanes);
    void complex_group(std::ptrdiff_t lanes, Parts data, double scale);
    void real_group(std::ptrdiff_t lanes, double* data, double scale);
    void hermitian_group(std::ptrdiff_t lanes, double* data, double scale);
    void complex_grid(Parts data, double scale);
    void real_grid(double* data, double scale);
    void hermitian_grid(double* data, double scale);
    auto paired_columns(std::ptrdiff_t column) const;

    Integer n_;
    std::ptrdiff_t sequences_;
    bool whole_;               // sequences are transformed whole,
    bool halved_;              // real ones of even length as complex ones of half the length
    Integer length_;           // of the sequences that are transformed whole
    Integer padded_;           // of the convolutions that they become, or 0
    Integer height_, width_;   // of the grid; width 1: there is none
    Integer rows_;             // of the grid that are kept between the two steps
    std::ptrdiff_t together_;  // how many whole sequences are worked on together
    std::ptrdiff_t group_;     // how many columns or rows are; the same without a grid
    GroupTransform down_, along_;
    Root* turns_{};  // roots of the exponents 0 .. n / 4, for the transforms of half the length
    RootTable roots_{};
    Parts steps_{};  // the root of the exponent i k of row i, column k: the twiddle factors within a group of columns
    Parts data_{}, spare_{};       // a group on its way through a short transform
    Parts work_{};                 // the grid between the two steps
    Parts sequence_{}, beside_{};  // whole sequences on their way through run_whole
    Root *chirp_{}, *response_{};  // of the convolution
    Workspace<double> memory_;
};

// The transform of one call. To make its tables takes a good part of the time of a single short sequence: that one
// stays with the thread, whose next call may well have the same length.
class CallTransform {
public:
    CallTransform(Values values, Integer n, std::ptrdiff_t sequences, const double* table = nullptr);
    explicit operator bool() const { return static_cast<bool>(*transform_); }
    Transform* operator->() const { return transform_; }

private:
    std::optional<Transform> own_;
    Transform* transform_;
};

}  // namespace xel::fourier
