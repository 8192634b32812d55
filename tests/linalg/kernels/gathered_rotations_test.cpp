// Gathered sweeps of rotations do the same as the rotations one by one.
#include <gtest/gtest.h>

#include "frame/vector_unit.hpp"
#include "linalg/kernels/gathered_rotations.hpp"
#include "linalg/kernels/rotation_sequences.hpp"
#include "support/matrices.hpp"

namespace xel::test {
namespace {

template <class T>
class GatheredSweeps : public testing::Test {
};
using Elements = testing::Types<double, Complex>;
TYPED_TEST_SUITE(GatheredSweeps, Elements);

TYPED_TEST(GatheredSweeps, GiveTheSameBitsAsSingleRotations)
{
    using T = TypeParam;
    constexpr Integer rows = 30, columns = 21;
    std::mt19937 bits(5);
    GatheredRotations gathered(rows);
    ASSERT_TRUE(gathered);
    Matrix<T> expected = random_matrix<T>(rows, columns);
    const StoredMatrix<T> by_rows = stored(Order::by_rows, expected), by_columns = stored(Order::by_columns, expected);
    // Sweeps over any rows: the next one may begin or end before the last one, overlap with it or not.
    for (int k = 0; k < 41; ++k) {
        const Integer first = bits() % (rows - 1), count = 1 + bits() % (rows - 1 - first);
        ASSERT_TRUE(gathered.has_room_for(count));
        const GatheredRotations::Sweep sweep = gathered.add(first, count);
        for (Integer i = 0; i < count; ++i) {
            const Rotation<double> rotation{sweep.c[i] = std::cos(i + k), sweep.s[i] = std::sin(i + k)};
            for (Integer j = 0; j < columns; ++j) turn(rotation, expected(first + i, j), expected(first + i + 1, j));
        }
    }
    for (const int width : {2, 4, 8}) {
        chosen_vector_width = width;
        StoredMatrix<T> a = by_rows, b = by_columns;
        gathered.turn_rows(columns, MatrixView<T>{a.data(), a.stride()});
        gathered.turn_rows(columns, MatrixView<T>{b.data(), 1, b.stride()});
        EXPECT_TRUE(plain(a, rows, columns).elements == expected.elements) << width;
        EXPECT_TRUE(plain(b, rows, columns).elements == expected.elements) << width;
    }
    chosen_vector_width = 0;
}

}  // namespace
}  // namespace xel::test
