// The transform of one length for a group of interleaved sequences.
#pragma once

#include <cstddef>
#include <cstdint>

#include "fourier/passes.hpp"

namespace xel::fourier {

// Places arrays one after the other, on cache lines. Without memory it only adds up their lengths.
class Arena {
public:
    explicit Arena(double* memory)
        : memory_(memory == nullptr ? nullptr
                                    : memory + -(reinterpret_cast<std::uintptr_t>(memory) / sizeof(double)) % line)
    {
    }
    double* take(std::int64_t length)
    {
        double* const start = memory_ == nullptr ? nullptr : memory_ + used_;
        used_ += (length + line - 1) / line * line;
        return start;
    }
    Parts take_parts(std::int64_t length)
    {
        double* const re = take(length);
        return {re, take(length)};
    }
    Root* take_roots(std::int64_t length) { return reinterpret_cast<Root*>(take(2 * length)); }
    // How many doubles the memory must hold.
    std::int64_t needed() const { return used_ + line; }

private:
    static constexpr std::int64_t line = 8;
    double* memory_;
    std::int64_t used_ = 0;
};

// Bluestein's method: between two multiplications by the chirp e^(-pi i j j / n), a transform of length n becomes a
// convolution with the conjugate chirp. This has a longer, smooth length and takes n log n operations instead of n times
// the largest prime. That pays unless all prime factors are small.
bool needs_convolution(const Factors& factors);
// The length of the convolution, or -1 if it would be too long.
Integer convolution_length(Integer n);
// Finds the chirp, and stores in `response` its conjugate, with which sequences are convolved.
void make_chirp(Integer n, Integer length, Root* chirp, Parts response);
// Keeps the transform of that one. It is symmetric, and the mean of both halves has smaller errors.
void store_response(Integer length, ConstParts transform, Root* response);

// Lengths whose prime factors are small go through their passes, any other becomes a convolution.
class GroupTransform {
public:
    // table: the caller's trigonometric table for n, or null.
    explicit GroupTransform(Integer n, const double* table = nullptr);

    // How many rows, of one number for each sequence, both buffers must hold. Negative: more than can be addressed.
    std::int64_t buffer_rows() const { return length_; }
    void lay_out(Arena& arena);
    // root(e) gives e^(-2 pi i e / n). The buffers are those of run, and are overwritten.
    template <class RootOf>
    void make_tables(const RootOf& root, Parts data, Parts spare)
    {
        if (chirp_ != nullptr) make_response(data, spare);
        else if (table_ == nullptr) fill_table(n_, factors_, own_table_, root);
    }

    // Transforms the sequences in data, using spare, and leaves in data where the result is.
    void run(Parts& data, Parts& spare, std::ptrdiff_t lanes) const;

private:
    void make_response(Parts data, Parts spare);
    void run_passes(Parts& data, Parts& spare, std::ptrdiff_t lanes) const;

    Integer n_, length_;  // of the sequences and of the passes
    Factors factors_;
    const double* table_;
    double* own_table_ = nullptr;
    Root* chirp_ = nullptr;     // e^(-pi i j j / n)
    Root* response_ = nullptr;  // the transform of the conjugate chirp
};

}  // namespace xel::fourier
