// Matrix norms against their definitions, over every shape, storage order and kind of element.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "support/stored_matrix.hpp"
#include "xel/internal/f06.h"

using xel::test::Order;
using xel::test::StoredMatrix;

namespace {

// Fills the places a kernel must not read. Arithmetic on a NaN gives a NaN, so a stray read
// carries through to the sum and fails the comparison.
constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
// The answer that check expects for a norm the kernel does not offer, unless its caller names
// another.
constexpr double largest = std::numeric_limits<double>::max();

// The order of the values matters: check gives rectangular shapes only to those before
// symmetric_upper, so the symmetric parts and hessenberg are tested square.
enum class Part { general, upper, lower, unit_upper, unit_lower, symmetric_upper, symmetric_lower, hessenberg };

// What element (i, j) of the whole matrix is: stored, stored in the other triangle, one or zero.
enum class Source { stored, mirrored, one, zero };
// Indices start at zero. A Hessenberg part keeps one diagonal below the main one, so (1, 0) is
// stored and (2, 0) is zero. A unit diagonal counts as one but is not stored, so norm_of puts NaNs
// there as well.
Source source(Part part, Integer i, Integer j)
{
    const auto where = [](bool stored, Source otherwise) { return stored ? Source::stored : otherwise; };
    switch (part) {
        case Part::general:
            return Source::stored;
        case Part::upper:
            return where(i <= j, Source::zero);
        case Part::lower:
            return where(i >= j, Source::zero);
        case Part::unit_upper:
            return i == j ? Source::one : where(i < j, Source::zero);
        case Part::unit_lower:
            return i == j ? Source::one : where(i > j, Source::zero);
        case Part::symmetric_upper:
            return where(i <= j, Source::mirrored);
        case Part::symmetric_lower:
            return where(i >= j, Source::mirrored);
        case Part::hessenberg:
            return where(i <= j + 1, Source::zero);
    }
    // Reached only by a value outside the enumeration, since every named part returns from the
    // switch.
    return Source::zero;
}

// The minus sign makes a kernel that forgets the absolute value give a wrong norm.
void set(double& x, double size) { x = -size; }
// The sizes that the test of order uses stay exact.
void set(Complex& x, double size)
{
    // Both forms have modulus size: 5 becomes (3, -4), while 1 and 2^53 lie on the imaginary axis,
    // where no rounding enters. A NaN fails both comparisons and makes both components NaN.
    x = size == 1.0 || size == 0x1p53 ? Complex{0.0, -size} : Complex{0.6 * size, -0.8 * size};
}

// In the same order as the expected array in check, which is read with the same index.
constexpr NormOption norms[] = {MaxAbsValue, OneNorm, InfinityNorm, FrobeniusNorm};
// Upper and lower case are mixed on purpose of coverage, as the kernels are given these strings
// directly. NormOption{0} matches none of the four and becomes the unknown letter X.
const char* letter(NormOption norm)
{
    return norm == MaxAbsValue   ? "M"
         : norm == OneNorm       ? "1"
         : norm == InfinityNorm  ? "i"
         : norm == FrobeniusNorm ? "E"
                                 : "X";
}

// The norm of an m by n matrix whose elements have the given sizes; what its part does not store is a NaN.
template <class T, class Norm, class Size>
double norm_of(Norm norm, NormOption which, Order order, Part part, Integer m, Integer n, Size size)
{
    StoredMatrix<T> a(order, m, n, T{});
    for (Integer i = 0; i < m; ++i)
        for (Integer j = 0; j < n; ++j) set(a(i, j), source(part, i, j) == Source::stored ? size(i, j) : not_a_number);
    // Long enough for row sums or column sums. It starts as NaNs, so a kernel that adds to the
    // workspace without clearing it first returns a NaN.
    std::vector<double> work(std::max(m, n), not_a_number);
    return norm(which, m, n, a.data(), a.stride(), work.data());
}

// Runs one kernel through its norms. The callable takes the norm, m, n, the array, its stride and
// a workspace, and the lambdas in the tests adapt other signatures to that. of_unknown is the
// result for an unknown norm; rows_too is false for a kernel without the infinity norm, which must
// then return the largest double.
template <class T, class Norm>
void check(const char* name, Order order, Part part, Norm norm, double of_unknown = largest, bool rows_too = true)
{
    SCOPED_TRACE(name);
    struct Shape {
        Integer m, n;
    };
    // Beyond the numbers of lines that the kernels take at a time.
    std::vector<Shape> shapes{{1, 1}, {3, 3}, {21, 21}, {530, 530}};
    if (part < Part::symmetric_upper) shapes.insert(shapes.end(), {{2, 5}, {5, 2}, {30, 11}, {11, 30}, {3, 1040}});

    // Distinct integers, so that every sum is exact.
    const auto size = [](Integer i, Integer j) { return 1.0 + (7 * i + 3 * j) % 101 + (i == j ? 5.0 : 0.0); };
    for (const auto [m, n] : shapes) {
        SCOPED_TRACE(testing::Message() << m << " by " << n);
        double biggest = 0.0, squares = 0.0;
        std::vector<double> rows(m), columns(n);
        for (Integer i = 0; i < m; ++i)
            for (Integer j = 0; j < n; ++j) {
                // A mirrored element has the size of its partner across the diagonal: for
                // symmetric_upper, (2, 1) takes size(1, 2) = 14, not size(2, 1) = 18.
                const Source from = source(part, i, j);
                const double x = from == Source::stored   ? size(i, j)
                               : from == Source::mirrored ? size(j, i)
                               : from == Source::one      ? 1.0
                                                          : 0.0;
                biggest = std::max(biggest, x);
                // Sizes are at most 106, so even 530 by 530 squares add up to less than 3.2e9, far
                // below 2^53. The square root is the only rounding in the expected value.
                squares += x * x;
                rows[i] += x;
                columns[j] += x;
            }
        const double expected[] = {biggest, *std::max_element(columns.begin(), columns.end()),
                                   rows_too ? *std::max_element(rows.begin(), rows.end()) : largest,
                                   std::sqrt(squares)};
        for (int k = 0; k < 4; ++k)
            EXPECT_NEAR(norm_of<T>(norm, norms[k], order, part, m, n, size), expected[k], 1e-12 * expected[k])
                << letter(norms[k]);
    }

    // From the other end, or in two halves, a large last element would swallow the ones.
    const auto rising = [](Integer i, Integer j) { return std::min(i, j) == 3 && std::max(i, j) == 20 ? 0x1p53 : 1.0; };
    // In a general matrix, column 3 gathers twenty ones before it meets 2^53 and ends at 2^53 +
    // 20. Added one by one after 2^53, those ones would round away. The expected sums therefore
    // run in ascending index order, as the kernel's must.
    double biggest_sum = 0.0, biggest_row_sum = 0.0;
    for (Integer line = 0; line < 21; ++line) {
        double sum = 0.0, row_sum = 0.0;
        for (Integer k = 0; k < 21; ++k) {
            // No case for mirrored or unit elements is needed: rising is symmetric in its indices
            // and is 1 on the whole diagonal.
            if (source(part, k, line) != Source::zero) sum += rising(k, line);
            if (source(part, line, k) != Source::zero) row_sum += rising(line, k);
        }
        biggest_sum = std::max(biggest_sum, sum);
        biggest_row_sum = std::max(biggest_row_sum, row_sum);
    }
    // Compared exactly, because a tolerance would hide a different order of summation.
    EXPECT_EQ(norm_of<T>(norm, OneNorm, order, part, 21, 21, rising), biggest_sum);
    EXPECT_EQ(norm_of<T>(norm, InfinityNorm, order, part, 21, 21, rising), rows_too ? biggest_row_sum : largest);

    // Every part reads (0, 1) or (1, 0).
    for (const NormOption which : norms) {
        if (which == InfinityNorm && !rows_too) continue;
        SCOPED_TRACE(letter(which));
        // The squares would be 1e600 and overflow, so a Frobenius norm has to scale. Of these
        // norms the greatest is that of a general matrix, about sqrt(6) * 1e300 = 2.45e300.
        const auto huge = [](Integer i, Integer j) { return i == j ? 1.0 : 1e300; };
        EXPECT_LT(norm_of<T>(norm, which, order, part, 3, 3, huge), 3e300);
        // Here the squares underflow to zero. No norm may be less than the size of an element, and
        // 0.99 leaves room for rounding.
        const auto tiny = [](Integer, Integer) { return 1e-300; };
        EXPECT_GE(norm_of<T>(norm, which, order, part, 3, 3, tiny), 0.99e-300);
        // The NaN comes early and many finite elements follow, since a maximum taken with plain
        // comparisons can lose a NaN on the way.
        const auto spoilt = [](Integer i, Integer j) { return i + j == 1 ? not_a_number : 1.0 + i + j; };
        EXPECT_TRUE(std::isnan(norm_of<T>(norm, which, order, part, 20, 20, spoilt)));
    }

    const auto one = [](Integer, Integer) { return 1.0; };
    // The unknown option is refused for a matrix with elements, but an empty matrix has norm zero
    // even then.
    EXPECT_EQ(norm_of<T>(norm, NormOption{0}, order, part, 2, 2, one), of_unknown);
    EXPECT_EQ(norm_of<T>(norm, NormOption{0}, order, part, 0, 0, one), 0.0) << "an empty matrix";
}

}  // namespace

TEST(MatrixNorms, OfEveryShapeFollowTheirDefinitions)
{
    // Binds the kind of matrix and drops the workspace, which f06qgc does not take.
    const auto of_kind = [](MatrixKind kind) {
        return [=](auto norm, Integer m, Integer n, const double* a, Integer tda, double*) {
            return f06qgc(norm, kind, m, n, a, tda);
        };
    };
    check<double>("f06qgc", Order::by_rows, Part::general, of_kind(General), largest, false);
    check<double>("f06qgc", Order::by_rows, Part::upper, of_kind(UpperTriangular), largest, false);
    check<double>("f06qgc", Order::by_rows, Part::lower, of_kind(LowerTriangular), largest, false);
    check<double>("f06qgc", Order::by_rows, Part::symmetric_upper, of_kind(SymmetricUpper), largest, false);
    check<double>("f06qgc", Order::by_rows, Part::symmetric_lower, of_kind(SymmetricLower), largest, false);

    // The symmetric parts go in as Hermitian kinds, which have the same moduli. The diagonal
    // elements carry imaginary parts, and the expected norms count them.
    const auto of_complex_kind = [](MatrixKind kind) {
        return [=](auto norm, Integer m, Integer n, const Complex* a, Integer tda, double*) {
            return f06vgc(norm, kind, m, n, a, tda);
        };
    };
    check<Complex>("f06vgc", Order::by_rows, Part::general, of_complex_kind(General), largest, false);
    check<Complex>("f06vgc", Order::by_rows, Part::upper, of_complex_kind(UpperTriangular), largest, false);
    check<Complex>("f06vgc", Order::by_rows, Part::lower, of_complex_kind(LowerTriangular), largest, false);
    check<Complex>("f06vgc", Order::by_rows, Part::symmetric_upper, of_complex_kind(HermitianUpper), largest, false);
    check<Complex>("f06vgc", Order::by_rows, Part::symmetric_lower, of_complex_kind(HermitianLower), largest, false);

    check<double>("f06rac", Order::by_rows, Part::general, f06rac);
    // A trailing 1 is passed for each letter, two for f06rcf_f, in the way Fortran compilers
    // commonly append the lengths of character arguments. The _f entries are tested with storage
    // by columns.
    check<double>("f06raf_f", Order::by_columns, Part::general,
                  [](auto norm, auto... rest) { return f06raf_f(letter(norm), rest..., 1); });
    check<Complex>("f06uaf", Order::by_rows, Part::general,
                   [](auto norm, auto... rest) { return f06uaf(letter(norm), rest...); });

    for (const bool upper : {true, false}) {
        const char* const uplo = upper ? "u" : "L";
        const Part part = upper ? Part::symmetric_upper : Part::symmetric_lower;
        // These kernels take a single dimension, so the unnamed parameter swallows m; that works
        // because symmetric shapes are square. For an unknown norm f06rcf returns zero, whereas
        // f06rcf_f returns the largest double.
        check<double>(
            "f06rcf", Order::by_rows, part,
            [=](auto norm, auto, auto... rest) { return f06rcf(letter(norm), uplo, rest...); }, 0.0);
        check<double>("f06rcf_f", Order::by_columns, part,
                      [=](auto norm, auto, auto... rest) { return f06rcf_f(letter(norm), uplo, rest..., 1, 1); });
        for (const bool unit : {true, false})
            check<double>(
                "f06rjc", Order::by_rows,
                upper ? (unit ? Part::unit_upper : Part::upper) : (unit ? Part::unit_lower : Part::lower),
                [=](auto norm, auto... rest) { return f06rjc(letter(norm), uplo, unit ? "U" : "N", rest...); });
    }

    // The Hessenberg kernels take only n as well, hence the dropped m.
    check<double>("f06rmf", Order::by_rows, Part::hessenberg,
                  [](auto norm, auto, auto... rest) { return f06rmf(letter(norm), rest...); });
    check<double>("f06rmf_f", Order::by_columns, Part::hessenberg,
                  [](auto norm, auto, auto... rest) { return f06rmf_f(letter(norm), rest..., 1); });
    check<Complex>("f06umf", Order::by_rows, Part::hessenberg,
                   [](auto norm, auto, auto... rest) { return f06umf(letter(norm), rest...); });
}

TEST(MatrixNorms, OfAnUnknownKindAreZero)
{
    // Not zero, so that a result of zero can only come from the kind being refused.
    const double a = 3.0;
    for (const NormOption norm : {OneNorm, FrobeniusNorm, MaxAbsValue})
        EXPECT_EQ(f06qgc(norm, HermitianUpper, 1, 1, &a, 1), 0.0);
}

TEST(MatrixNorms, StayWithinTheRangeWhenBounded)
{
    // The true norm is sqrt(2) times the largest double and overflows. f06qgc then answers with
    // the finite 2^1022, which is less than either element, while f06rac returns infinity.
    const double a[] = {largest, largest};
    EXPECT_EQ(f06qgc(FrobeniusNorm, General, 1, 2, a, 2), 0x1p1022);
    EXPECT_EQ(f06rac(FrobeniusNorm, 1, 2, a, 2, nullptr), std::numeric_limits<double>::infinity());
}
