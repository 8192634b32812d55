// Chains of short reflectors.
#include "linalg/factor/reflector_chain.hpp"

#include <gtest/gtest.h>

#include <algorithm>

#include "frame/vector_unit.hpp"
#include "support/matrices.hpp"

using namespace xel::test;

namespace {

// Applies random reflectors with plain loops and expects the chain to give the same elements to
// the last bit, for both storage orders and all three vector widths.
template <class T>
void expect_steps_one_by_one()
{
    using Chain = xel::ReflectorChain<T>;
    // The column counts include ones that aren't multiples of 2, 4 or 8, so that columns are left
    // over beside whole vectors.
    for (const int count : {1, 7, Chain::most})
        for (const Integer columns : {1, 2, 5, 8, 13, 50, 99}) {
            const auto v = random_matrix<T>(count, 4);
            // Reflector k touches rows k to k + 2, so the last of them reaches two rows beyond the
            // count.
            const Matrix<T> given = random_matrix<T>(count + 2, columns);
            Matrix<T> expected = given;
            Chain chain;
            // The last reflector is shorter but for a full chain.
            for (int k = 0; k < count; ++k) {
                const int order = k + 1 == count && count < Chain::most ? 2 : 3;
                const T vector[3] = {number<T>(1.0), v(k, 0), v(k, 1)}, tau = v(k, 2);
                chain.add(order, vector, tau);
                for (Integer j = 0; j < columns; ++j) {
                    T sum = expected(k, j);
                    for (int i = 1; i < order; ++i) sum += adjoint(vector[i]) * expected(k + i, j);
                    // The sum must be complete before row k changes. The grouping of the factors
                    // matters too, since another one could round differently and fail the exact
                    // comparison.
                    expected(k, j) += -tau * sum;
                    for (int i = 1; i < order; ++i) expected(k + i, j) += -(tau * vector[i]) * sum;
                }
            }
            for (const Order order : {Order::by_rows, Order::by_columns})
                for (const int width : {2, 4, 8}) {
                    SCOPED_TRACE(testing::Message() << count << " reflectors, " << columns << " columns, " << width);
                    auto a = stored(order, given);
                    const std::ptrdiff_t stride = a.stride();
                    xel::chosen_vector_width = width;
                    // By rows, neighbours in a column are a stride apart; by columns they are 1
                    // apart and the columns a stride.
                    xel::apply_chain(chain, columns,
                                     order == Order::by_rows ? xel::MatrixView<T>{a.data(), stride}
                                                             : xel::MatrixView<T>{a.data(), 1, stride});
                    EXPECT_EQ(plain(a, given.rows, columns).elements, expected.elements);
                }
            // The width is shared by the whole process, so the forced one is taken back.
            xel::chosen_vector_width = 0;
        }
}

}  // namespace

TEST(ReflectorChain, DoesTheSameAsItsReflectorsOneByOne)
{
    expect_steps_one_by_one<double>();
    expect_steps_one_by_one<Complex>();
}
