// What the functions on vectors of the caller's records share: element i lies i * stride bytes from the first.
#pragma once

#include <cstddef>
#include <cstdio>
#include <cstring>

#include "frame/number_sort.hpp"
#include "frame/permutation.hpp"
#include "frame/report.hpp"
#include "xel/m01.h"

namespace xel {

inline constexpr std::size_t most_elements = (std::size_t{1} << 28) - 1;
inline constexpr std::size_t most_bytes = 0x7fffffff;

// The most bytes that each of n elements may take when all may take limit.
inline std::size_t share_of(std::size_t limit, std::size_t n) { return n == 0 ? limit : limit / n; }

inline std::size_t magnitude(std::ptrdiff_t stride)
{
    return stride < 0 ? -static_cast<std::size_t>(stride) : static_cast<std::size_t>(stride);
}

// ---- Checks ----

inline bool accepts_order(const Report& report, Xel_SortOrder order)
{
    return report.one_of("order", order, {Xel_Ascending, Xel_Descending});
}

// Sizes and strides are compared as magnitudes; the message shows the argument as it was passed. format: how it names
// the limit.
template <class Value>
bool accepts_up_to(const Report& report, const char* quantity, std::size_t size, std::size_t limit,
                   const char* argument, Value value, const char* format = "%zu")
{
    if (size <= limit) return true;
    char limit_text[32];
    std::snprintf(limit_text, sizeof limit_text, format, limit);
    return report.refuse<XE_INT_ARG_GT>(quantity, limit_text, argument, value);
}
inline bool accepts_count(const Report& report, std::size_t n)
{
    return accepts_up_to(report, "n", n, most_elements, "n", n);
}
inline bool accepts_stride(const Report& report, std::ptrdiff_t stride, std::size_t limit, const char* format = "%zu")
{
    return accepts_up_to(report, "|stride|", magnitude(stride), limit, "stride", stride, format);
}
inline bool accepts_nonzero_stride(const Report& report, std::ptrdiff_t stride)
{
    if (stride != 0) return true;
    return report.refuse<XE_INT_ARG_EQ>("stride", "0", "stride", stride);
}

// The layout of n records of size bytes.
inline bool accepts_records(const Report& report, std::size_t n, std::size_t size, std::ptrdiff_t stride)
{
    if (!accepts_count(report, n)) return false;
    const std::size_t limit = share_of(most_bytes, n);
    if (size == 0) return report.at_least("size", 0, 1);
    if (!accepts_up_to(report, "size", size, limit, "size", size)) return false;
    if (magnitude(stride) < size)
        return report.refuse<XE_2_INT_ARG_LT>("|stride|", magnitude(stride), "size", size, "|stride|", "size");
    return accepts_stride(report, stride, limit);
}

// ---- Work ----

// Room for a record or two to stand aside; small ones need no allocation.
class SpareRecords {
public:
    SpareRecords(std::size_t size, std::size_t count) : data_(size <= sizeof own_ / count ? own_ : x04bbc(count * size))
    {
    }
    ~SpareRecords()
    {
        if (data_ != own_) x04bdc(&data_);
    }
    SpareRecords(const SpareRecords&) = delete;
    SpareRecords& operator=(const SpareRecords&) = delete;

    explicit operator bool() const { return data_ != nullptr; }
    char* data() const { return static_cast<char*>(data_); }

private:
    alignas(std::max_align_t) char own_[512];
    void* data_;
};

// Makes indices[k] the record that belongs at position k in the given order. Equal records keep theirs.
inline void sort_record_indices(const void* vec, std::size_t n, std::ptrdiff_t stride, Xel_Compare compare,
                                Xel_SortOrder order, Integer indices[])
{
    const auto at = [=](std::ptrdiff_t i) { return static_cast<const char*>(vec) + i * stride; };
    const auto count = static_cast<Integer>(n);
    if (order == Xel_Ascending)
        sort_indices(indices, count, [=](Integer i, Integer j) { return compare(at(i), at(j)); });
    else sort_indices(indices, count, [=](Integer i, Integer j) { return compare(at(j), at(i)); });
}

// Record k becomes the old record indices[k]. spare: room for one record.
inline void gather_records(void* vec, std::size_t n, std::size_t size, std::ptrdiff_t stride, Integer indices[],
                           char* spare)
{
    const auto at = [=](std::ptrdiff_t i) { return i < 0 ? spare : static_cast<char*>(vec) + i * stride; };
    gather(indices, static_cast<Integer>(n), [=](Integer to, Integer from) { std::memcpy(at(to), at(from), size); });
}

}  // namespace xel
