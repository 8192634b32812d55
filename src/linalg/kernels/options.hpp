// A kernel's options and the checks of its arguments:
//
//     const Integer bad = xel::Check().transpose(1, trans).sizes(2, m, n).stride(6, tda, n).step(8, incx);
//     if (bad != 0) return f06aaz("f06pac/dgemv", bad);
//
// A door that takes option letters turns them into the named options first, and then reads the same.
#pragma once

#include <cstdint>

#include "xel/types.h"

namespace xel {

// Only the first character counts, in either case; a wrong one gives an option that every check refuses.
constexpr TransposeOption transpose_letter(const char* text)
{
    const int letter = *text | 0x20;
    return letter == 'n' ? NoTranspose : letter == 't' ? Transpose : letter == 'c' ? ConjugateTranspose : Xel_NoOption;
}
constexpr TriangleOption triangle_letter(const char* text)
{
    const int letter = *text | 0x20;
    return letter == 'u' ? UpperTriangle : letter == 'l' ? LowerTriangle : Xel_NoOption;
}
constexpr DiagonalOption diagonal_letter(const char* text)
{
    const int letter = *text | 0x20;
    return letter == 'u' ? UnitTriangular : letter == 'n' ? NotUnitTriangular : Xel_NoOption;
}
constexpr SideOption side_letter(const char* text)
{
    const int letter = *text | 0x20;
    return letter == 'l' ? LeftSide : letter == 'r' ? RightSide : Xel_NoOption;
}
constexpr SideOption other_side(SideOption side) { return side == LeftSide ? RightSide : LeftSide; }
constexpr MatrixKind matrix_letter(const char* text)
{
    const int letter = *text | 0x20;
    return letter == 'g' ? General : letter == 'u' ? UpperTriangular : letter == 'l' ? LowerTriangular : Xel_NoOption;
}
constexpr NormOption norm_letter(const char* text)
{
    const int letter = *text | 0x20;
    return letter == 'm'                  ? MaxAbsValue
         : letter == 'o' || letter == '1' ? OneNorm
         : letter == 'i'                  ? InfinityNorm
         : letter == 'f' || letter == 'e' ? FrobeniusNorm
                                          : Xel_NoOption;
}
constexpr PivotOption pivot_letter(const char* text)
{
    const int letter = *text | 0x20;
    return letter == 'v' ? VariablePivot : letter == 't' ? TopPivot : letter == 'b' ? BottomPivot : Xel_NoOption;
}
constexpr SequenceOption sequence_letter(const char* text)
{
    const int letter = *text | 0x20;
    return letter == 'f' ? ForwardSequence : letter == 'b' ? BackwardSequence : Xel_NoOption;
}

// The position of the first illegal argument, 0 when there is none. The checks stand in the order of the argument list.
class Check {
public:
    constexpr Check() = default;
    constexpr operator Integer() const { return position_; }

    constexpr Check require(Integer position, bool legal) const
    {
        return Check(position_ != 0 || legal ? position_ : position);
    }
    constexpr Check transpose(Integer position, TransposeOption trans) const
    {
        return require(position, trans >= NoTranspose && trans <= ConjugateTranspose);
    }
    constexpr Check triangle(Integer position, TriangleOption uplo) const
    {
        return require(position, uplo == UpperTriangle || uplo == LowerTriangle);
    }
    constexpr Check diagonal(Integer position, DiagonalOption diag) const
    {
        return require(position, diag == UnitTriangular || diag == NotUnitTriangular);
    }
    constexpr Check side(Integer position, SideOption side) const
    {
        return require(position, side == LeftSide || side == RightSide);
    }
    // The three options of a triangular matrix, which follow one another.
    constexpr Check triangular(Integer position, TriangleOption uplo, TransposeOption trans, DiagonalOption diag) const
    {
        return triangle(position, uplo).transpose(position + 1, trans).diagonal(position + 2, diag);
    }
    // Sizes that follow one another, the first of them at position.
    template <class... More>
    constexpr Check sizes(Integer position, Integer n, More... more) const
    {
        const Check check = require(position, n >= 0);
        if constexpr (sizeof...(more) == 0) return check;
        else return check.sizes(position + 1, more...);
    }
    // The distance between lines of length elements, which is 1 at least.
    constexpr Check stride(Integer position, Integer distance, std::int64_t length) const
    {
        return require(position, distance >= 1 && distance >= length);
    }
    constexpr Check step(Integer position, Integer increment) const { return require(position, increment != 0); }

private:
    constexpr explicit Check(Integer position) : position_(position) {}
    Integer position_ = 0;
};

}  // namespace xel
