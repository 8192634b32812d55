// The model of the Hessian in its two forms.
#include "optim/sparse_nlp/hessian_model.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

using Vector = std::vector<double>;
using xel::optim::sparse::HessianModel;

// With is_apart a change owns the variables 3 number to 3 number + 2, so 30 of them leave room for
// the numbers 0 to 9; from 10 on s would be all zeros.
constexpr Integer n = 30;

// Keeps s, y and product from the last learn(), so that a test can compare what the model now
// makes of s with y.
struct Model : HessianModel {
    Model(bool limited, Integer most, Integer flush_after = 99999999)
        : HessianModel(n, limited, most, flush_after), s(n), y(n), product(n)
    {
    }
    // Along a direction of its own, whose curvature is positive or not.
    Update learn(int number, bool good = true)
    {
        double curvature = 0.0, slope = 0.0;
        for (Integer j = 0; j < n; ++j) {
            s[j] = is_apart && j / 3 != number ? 0.0 : std::sin(1.0 + j * (number + 1));
            // y is s times a fixed diagonal between 0.5 and 3.5, which makes the slope s'y
            // positive; good = false turns its sign and gives a change of negative curvature.
            y[j] = (good ? 0.5 : -0.5) * (1.0 + j % 7) * s[j];
        }
        // This has to come before update(), which is given the product and the curvature s'Hs of
        // the matrix as it was.
        multiply(s.data(), product.data());
        for (Integer j = 0; j < n; ++j) {
            curvature += s[j] * product[j];
            slope += s[j] * y[j];
        }
        return update({s.data(), 0.5, product.data(), curvature, y.data(), slope, 1e-4 * curvature}, varies);
    }
    Vector times(const Vector& v)
    {
        Vector hv(n);
        multiply(v.data(), hv.data());
        return hv;
    }
    Vector s, y, product;
    bool varies = true;
    bool is_apart = false;  // each change has three variables of its own
};

void expect_near(const Vector& a, const Vector& b, double factor = 1.0)
{
    for (Integer j = 0; j < n; ++j) EXPECT_NEAR(a[j], factor * b[j], 1e-11) << j;
}

TEST(HessianModel, BothFormsMatchTheNewestChange)
{
    Model limited(true, 5), full(false, 5);
    const Vector free(n, 1.0);
    for (int change = 0; change < 5; ++change) {
        EXPECT_EQ(limited.learn(change).was_scaled, change == 0);
        full.learn(change);
        // y belongs to a step of 0.5 s, the factor that learn() hands to update(), so the model
        // must give 2 y for the whole of s.
        expect_near(limited.times(limited.s), limited.y, 2.0);
        Vector v(n), back(n);
        for (Integer j = 0; j < n; ++j) v[j] = std::cos(3.0 * j);
        // Five changes fit into a memory of five. Nothing is forgotten yet, so both forms must
        // agree in a direction that none of the changes had.
        expect_near(limited.times(v), full.times(v));
        Vector product = limited.times(v);
        limited.divide(product.data(), free.data(), back.data());
        expect_near(back, v);
    }
}

TEST(HessianModel, Multiples)
{
    for (const bool limited : {true, false}) {
        Model model(limited, 5);
        const Vector free(n, 1.0);
        for (int change = 0; change < 3; ++change) model.learn(change);
        const Vector before = model.times(model.s);
        EXPECT_TRUE(model.multiply_by(0.1).is_another);
        Vector product = model.times(model.s), back(n);
        expect_near(product, before, 0.1);
        // The inverse is tried on the limited form alone. There 0.1 H s must lead back to s, so
        // the factor has to reach divide() as well.
        if (!limited) continue;
        model.divide(product.data(), free.data(), back.data());
        expect_near(back, model.s);
    }
}

TEST(HessianModel, SimplifiesItself)
{
    for (const bool limited : {true, false}) {
        Model model(limited, 4);
        Vector unit(n, 0.0);
        unit[4] = 1.0;
        for (int change = 0; change < 3; ++change) EXPECT_EQ(model.learn(change).simplified, ' ');
        // Two changes of negative curvature in a row pass without a mark; the third one answers
        // 'r'.
        for (const char mark : {' ', ' ', 'r'}) EXPECT_EQ(model.learn(5, false).simplified, mark);
        const Vector column = model.times(unit);
        // After 'r' a unit vector gives a single element, so the matrix is diagonal; that the
        // element isn't 1 shows that it is not simply the unit matrix.
        for (Integer j = 0; j < n; ++j) EXPECT_EQ(column[j] != 0.0, j == 4);
        EXPECT_NE(column[4], 1.0);

        Model flushed(limited, 5, 2);
        for (const char mark : {' ', ' ', 'f', ' ', ' ', ' '}) EXPECT_EQ(flushed.learn(0).simplified, mark);
    }
}

// A matrix lasts twice as long each time: with nonlinear rows up to twice the number of variables, else without end.
TEST(HessianModel, MatrixLastsLongerAndLonger)
{
    for (const bool varies : {true, false}) {
        Model model(false, 20);
        model.varies = varies;
        // Changes between two marks 'R': 20, 40, 60, 60 where 2 n = 60 cuts off the 80, else 20,
        // 40, 80, 160.
        for (const int updates : {20, 40, varies ? 60 : 80, varies ? 60 : 160}) {
            for (int change = 0; change < updates; ++change) ASSERT_EQ(model.learn(change).simplified, ' ') << change;
            EXPECT_EQ(model.learn(0).simplified, 'R') << updates;
        }
    }
}

// A limited model forgets only the oldest change for a new one.
TEST(HessianModel, MemoryRolls)
{
    for (const bool varies : {true, false}) {
        Model model(true, 4);
        model.varies = varies;
        model.is_apart = true;
        const Vector free(n, 1.0);
        std::vector<Vector> s, y;
        for (int change = 0; change < 9; ++change) {
            const auto told = model.learn(change);
            EXPECT_EQ(told.simplified, ' ') << change;
            EXPECT_EQ(told.was_scaled, change == 0);
            s.push_back(model.s);
            y.push_back(model.y);
            // With a memory of four, change 8 is checked against the changes 5 to 8, and change 2
            // against 0 to 2.
            for (int known = std::max(0, change - 3); known <= change; ++known) {
                // The steps share no variables, so a later change must not disturb what the model
                // knows along the earlier ones it still holds.
                expect_near(model.times(s[known]), y[known], 2.0);
                Vector product = model.times(s[known]), back(n);
                model.divide(product.data(), free.data(), back.data());
                expect_near(back, s[known]);
            }
        }
    }
}

}  // namespace
