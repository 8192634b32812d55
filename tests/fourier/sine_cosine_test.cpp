// Sine, cosine and quarter-wave transforms.
#include <gtest/gtest.h>

#include <functional>

#include "fourier/direct_sum.hpp"
#include "support/error_record.hpp"
#include "xel/c06.h"

using namespace xel::test;

namespace {

// A transform as a matrix: the factor of element j in result k, both from 0, but for the common scale / sqrt n.
struct Kind {
    const char* name;
    // All kinds are called alike. Those that take a direction have it bound in beforehand.
    std::function<void(Integer m, Integer n, double* x, const double* trig, XelError*)> call;
    Integer extra;  // length of the rows beyond n
    // Result k is scale / sqrt n times the sum of x[j] * factor(j, k, n).
    long double scale;
    // The indices are 64 bits wide because their products outgrow 32: at n = 65536, (2j + 1) * (k
    // + 1) comes close to 2^33.
    std::function<long double(std::int64_t j, std::int64_t k, std::int64_t n)> factor;
};

// The angle is pi * numerator / denominator. Going through turn() reduces it in integers first, so
// large products lose no accuracy.
long double sine(std::int64_t numerator, std::int64_t denominator) { return turn(numerator, denominator).imag(); }
long double cosine(std::int64_t numerator, std::int64_t denominator) { return turn(numerator, denominator).real(); }

// Fixes the direction to give a callable of the common form. It captures by value because the
// result outlives this call.
const auto quarter = [](auto function, Integer direct) {
    return
        [=](Integer m, Integer n, double* x, const double* trig, XelError* f) { function(direct, m, n, x, trig, f); };
};

// Sine rows leave out both ends, where the sine is zero, so j and k count from element 1. Cosine
// rows include both ends at half weight: for n = 2, result 0 is x0 / 2 + x1 + x2 / 2. In the
// quarter-wave pairs, backward undoes forward.
const Kind kinds[] = {
    {"sine", c06hac, -1, std::sqrt(2.0L), [](auto j, auto k, auto n) { return sine((j + 1) * (k + 1), n); }},
    {"cosine", c06hbc, 1, std::sqrt(2.0L),
     [](auto j, auto k, auto n) { return cosine(j * k, n) * (j == 0 || j == n ? 0.5L : 1.0L); }},
    {"quarter sine", quarter(c06hcc, Xel_ForwardTransform), 0, 1.0L,
     [](auto j, auto k, auto n) { return sine((j + 1) * (2 * k + 1), 2 * n) * (j == n - 1 ? 0.5L : 1.0L); }},
    {"quarter sine, backward", quarter(c06hcc, Xel_BackwardTransform), 0, 2.0L,
     [](auto j, auto k, auto n) { return sine((2 * j + 1) * (k + 1), 2 * n); }},
    {"quarter cosine", quarter(c06hdc, Xel_ForwardTransform), 0, 1.0L,
     [](auto j, auto k, auto n) { return cosine(j * (2 * k + 1), 2 * n) * (j == 0 ? 0.5L : 1.0L); }},
    {"quarter cosine, backward", quarter(c06hdc, Xel_BackwardTransform), 0, 2.0L,
     [](auto j, auto k, auto n) { return cosine((2 * j + 1) * k, 2 * n); }},
};

}  // namespace

TEST(SineAndCosine, AreTheSumsThatDefineThem)
{
    for (const Kind& kind : kinds) {
        // At the last length, a method that adds up its own results would be far outside the tolerance.
        for (const Integer n : {1, 2, 3, 4, 5, 6, 7, 36, 45, 128, 65536}) {
            // The long length gets a single row, as each true value is a sum over all of it.
            const Integer m = n < 1000 ? 5 : 1, length = n + kind.extra;
            SCOPED_TRACE(testing::Message() << kind.name << ", n = " << n);
            // The table goes by n, not by the length of the rows, which may be n - 1 or n + 1.
            Row trig(2 * n);
            c06gzc(n, trig.data(), nullptr);
            const Row x = random_row(m * length);
            Row result = x;
            ErrorRecord fail;
            kind.call(m, n, result.data(), trig.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            // A sine transform with n = 1 has no elements. The call must still succeed, but the
            // error would be 0 / 0 and fail the comparison.
            if (length == 0) continue;

            Distance error;
            for (const Integer row : {0, m - 1}) {
                for (Integer k = 0; k < length; k += 1 + n / 20) {
                    long double sum = 0;
                    for (Integer j = 0; j < length; ++j) sum += x[row * length + j] * kind.factor(j, k, n);
                    error.add(result[row * length + k], sum * kind.scale / std::sqrt(static_cast<long double>(n)));
                }
            }
            EXPECT_LE(error.size(), 1 + tolerance(n));
        }
    }
}

TEST(SineAndCosine, ReportTheFirstFault)
{
    // For n = 4 the markers are entries 3 and 7. The second is right, so a check of that one alone
    // would accept the table.
    const Row trig{9, 9, 9, 3, 9, 9, 9, 4};  // one marker is wrong
    const struct {
        Integer direct, m, n, code;
        const char* says;
    } cases[] = {
        {31, 0, 0, XE_BAD_PARAM, "parameter direct had"},
        {Xel_ForwardTransform, 0, 0, XE_INT_ARG_LT, "m = 0."},
        {Xel_BackwardTransform, 1, 0, XE_INT_ARG_LT, "n = 0."},
        {Xel_BackwardTransform, 1, 4, XE_C06_NOT_TRIG, "Value of n and trig array"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        // Five elements are the longest row needed, n + 1 for the cosine transform with n = 4.
        Row x(5, 1.5);
        const auto expect_refused = [&](const auto& call) {
            ErrorRecord fail;
            call(&fail);
            EXPECT_EQ(fail.code, c.code);
            EXPECT_TRUE(fail.says(c.says)) << fail.message;
            EXPECT_EQ(x, Row(5, 1.5));
        };
        expect_refused([&](XelError* fail) { c06hcc(c.direct, c.m, c.n, x.data(), trig.data(), fail); });
        expect_refused([&](XelError* fail) { c06hdc(c.direct, c.m, c.n, x.data(), trig.data(), fail); });
        // The other two routines have no direction that could be wrong.
        if (c.code == XE_BAD_PARAM) continue;
        expect_refused([&](XelError* fail) { c06hac(c.m, c.n, x.data(), trig.data(), fail); });
        expect_refused([&](XelError* fail) { c06hbc(c.m, c.n, x.data(), trig.data(), fail); });
    }
}
