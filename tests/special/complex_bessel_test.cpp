// Bessel, Hankel and Airy functions of complex argument: references, identities, and both ends of the number range.
#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <limits>
#include <random>
#include <string_view>
#include <vector>

#include "frame/ifail.hpp"
#include "xel/internal/s17.h"
#include "xel/internal/s18.h"

namespace {

using Wide = std::complex<long double>;

// Products and quotients of results are formed in long double, so that where it is wider than
// double the check adds little rounding of its own.
Wide wide(Complex z) { return {z.re, z.im}; }

// A sequence from one of the workers, and how it came out.
struct Sequence {
    std::vector<Complex> members;
    // zeros is the number of members that underflowed, and ifail the report of the worker.
    Integer zeros, ifail;

    Wide operator[](std::size_t k) const { return wide(members[k]); }
};

// Calls the worker that belongs to the name. The Airy functions have a single value, so order is
// ignored for them and n has to be 1 if all members are to be filled.
Sequence sequence(std::string_view name, double order, Complex z, Integer n, const char* scale)
{
    // NaN and -7 mark what a worker did not write: a comparison with either fails. An unknown name
    // calls nothing and leaves these marks.
    Sequence s{std::vector<Complex>(n, {NAN, NAN}), -7, xel::silent_soft};
    std::vector<Complex> work(n);
    Complex* const y = s.members.data();
    // The closing 1s are the lengths of the character arguments, one for each, as Fortran passes
    // them. The Airy worker has two such arguments and so gets two.
    if (name == "I") s18def_f(order, z, n, scale, y, &s.zeros, &s.ifail, 1);
    if (name == "K") s18dcf_f(order, z, n, scale, y, &s.zeros, &s.ifail, 1);
    if (name == "J") s17def_f(order, z, n, scale, y, &s.zeros, &s.ifail, 1);
    if (name == "Y") s17dcf_f(order, z, n, scale, y, &s.zeros, work.data(), &s.ifail, 1);
    if (name == "H1") s17dlf_f(1, order, z, n, scale, y, &s.zeros, &s.ifail, 1);
    if (name == "H2") s17dlf_f(2, order, z, n, scale, y, &s.zeros, &s.ifail, 1);
    if (name == "Ai") s17dgf_f("F", z, scale, y, &s.zeros, &s.ifail, 1, 1);
    if (name == "Ai'") s17dgf_f("D", z, scale, y, &s.zeros, &s.ifail, 1, 1);
    return s;
}

// A relative error, of no use for an expected 0: the quotient is then infinite or NaN and fails
// any bound. Members that underflow are therefore compared with 0 directly.
double error(Wide value, Wide expected) { return static_cast<double>(std::abs(value - expected) / std::abs(expected)); }

struct Reference {
    std::string_view function;
    double order;
    Complex z;
    long double value[2];
};
constexpr Reference references[] = {
#include "complex_bessel_references.inc"
};

}  // namespace

TEST(ComplexBessel, AgreesWithReferences)
{
    for (const Reference& r : references) {
        SCOPED_TRACE(testing::Message() << r.function << " of order " << r.order << " at " << r.z.re << " + " << r.z.im
                                        << "i");
        const Wide expected{r.value[0], r.value[1]};
        // The bound depends on the function and the order: both Airy functions are known by their
        // first letter, and orders above 100 are allowed a hundred times the error of lower ones.
        const double allowed = r.function[0] == 'A' ? 1e-14 : r.order <= 100.0 ? 1e-13 : 1e-11;
        const bool modified = r.function == "I" || r.function == "K";
        const Sequence s = sequence(r.function, r.order, r.z, 1, modified ? "S" : "U");
        EXPECT_EQ(s.ifail, 0);
        EXPECT_EQ(s.zeros, 0);
        EXPECT_LT(error(s[0], expected), allowed);
        if (!modified) continue;

        // The twin without the scale, which over- or underflows where the scaled function does not.
        const Wide factor = r.function == "I" ? Wide(std::exp(static_cast<long double>(r.z.re))) : std::exp(-wide(r.z));
        const long double size = std::abs(factor * expected);
        // A lower-case u has to be taken like U.
        const Sequence plain = sequence(r.function, r.order, r.z, 1, "u");
        if (size > 3e304L) {
            EXPECT_EQ(plain.ifail, r.function == "I" ? 2 : 3);
        } else if (size < 3e-305L) {
            EXPECT_EQ(plain.zeros, 1);
        } else {
            EXPECT_LT(error(plain[0], factor * expected), allowed);
        }
    }
}

TEST(ComplexBessel, WronskiansHoldAllOverThePlane)
{
    // The fixed seed makes the generator give the same numbers in each run, so a failure can be
    // repeated.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> order(0.0, 120.0), exponent(-4.0, 9.0), angle(-3.14, 3.14);
    constexpr long double pi = 3.14159265358979323846264338327950288L;
    for (int i = 0; i < 2000; ++i) {
        // The exponent is that of e: |z| runs from about 0.018 to about 8100, evenly in its
        // logarithm.
        const double v = order(random), size = std::exp(exponent(random)), a = angle(random);
        const Complex z{size * std::cos(a), size * std::sin(a)};
        SCOPED_TRACE(testing::Message() << "order " << v << " at " << z.re << " + " << z.im << "i");

        const Sequence first = sequence("H1", v, z, 2, "S"), second = sequence("H2", v, z, 2, "S");
        if (first.ifail != 0 || second.ifail != 0) continue;  // a large order at a small argument
        const Wide product = first[1] * second[0], other = first[0] * second[1];
        // H1(v+1) H2(v) - H1(v) H2(v+1) = -4i / (pi z). The scales of H1 and H2 are inverse to
        // each other and cancel in both products, so the identity holds for scaled values as it
        // stands.
        const Wide expected = Wide(0.0L, -4.0L / pi) / wide(z);
        // The two products can nearly cancel, so the error is measured against their sizes and not
        // against the small difference.
        EXPECT_LT(std::abs(product - other - expected), 3e-13L * (std::abs(product) + std::abs(other)));

        const Complex w{std::fabs(z.re), z.im};
        const Sequence i_pair = sequence("I", v, w, 2, "S"), k_pair = sequence("K", v, w, 2, "S");
        if (i_pair.zeros > 0) continue;
        const Wide turned = std::exp(Wide(0.0L, w.im));  // what the scales leave of e^w
        EXPECT_LT(std::abs(wide(w) * (i_pair[0] * k_pair[1] + i_pair[1] * k_pair[0]) - turned), 3e-13L);
    }
}

// A sequence is computed by recurrence, a single member directly.
TEST(ComplexBessel, SequencesJoinTheirMembers)
{
    const Complex points[] = {{0.3, 0.0}, {3.0, -2.0}, {0.0, 15.0}, {-14.0, 20.0}, {60.0, 30.0}, {-1.0, -300.0}};
    for (const char* name : {"I", "K", "J", "Y", "H1", "H2"})
        for (const Complex z : points) {
            const bool first_kind = name[0] == 'I' || name[0] == 'J';  // the others overflow before order 1000
            const Sequence all = sequence(name, 0.25, z, first_kind ? 1000 : 130, "S");
            // The highest orders overflow at this point, and there is no sequence to compare.
            if (all.ifail == 3) continue;
            ASSERT_EQ(all.ifail, 0);
            // Indices up to 129 fit the shorter sequences of 130. The orders 85.25 and 86.25 lie
            // on either side of 85.92, the ordlim that the tests of the workers pass.
            for (int k : {0, 1, 2, 40, 85, 86, 87, 129}) {
                SCOPED_TRACE(testing::Message()
                             << name << " of order " << k << ".25 at " << z.re << " + " << z.im << "i");
                const Sequence one = sequence(name, 0.25 + k, z, 1, "S");
                // Where the single member underflows, the sequence must hold an exact 0 in its
                // place.
                if (one.zeros == 1) {
                    EXPECT_EQ(all[k], Wide());
                } else {
                    EXPECT_LT(error(all[k], one[0]), 1e-13);
                }
            }
        }
}

TEST(ComplexBessel, CountsWhatUnderflowsAndReportsWhatFails)
{
    constexpr double nan = std::numeric_limits<double>::quiet_NaN();
    const struct {
        const char* function;
        double order;
        Complex z;
        Integer n;
        const char* scale;
        // The rows that fail expect a count of 0 and not the -7 of the start, so a worker has to
        // set it even when it refuses.
        Integer ifail, zeros;
    } cases[] = {
        // Arguments.
        {"K", -1.0, {0.0, 0.0}, 0, "X", 1, 0},
        {"I", -1.0, {1.0, 0.0}, 1, "U", 1, 0},
        {"I", nan, {1.0, 0.0}, 1, "U", 1, 0},
        {"J", 1.0, {1.0, 0.0}, 1, "X", 1, 0},
        {"Y", 1.0, {1.0, 0.0}, 0, "s", 1, 0},
        {"H1", 1.0, {0.0, 0.0}, 1, "s", 1, 0},
        // Out of range, or beyond half the digits.
        {"J", 0.0, {32769.0, 0.0}, 1, "U", 3, 0},
        {"I", 0.0, {40000.0, 0.0}, 1, "S", 3, 0},
        {"K", 0.0, {40000.0, 0.0}, 1, "S", 4, 0},
        {"J", 0.0, {2e9, 0.0}, 1, "U", 4, 0},
        {"J", 0.0, {nan, 0.0}, 1, "U", 4, 0},
        {"K", 0.0, {2e9, 0.0}, 1, "S", 5, 0},
        {"H2", 1.0, {nan, nan}, 1, "S", 5, 0},
        {"Y", 2e9, {1.0, 0.0}, 1, "S", 5, 0},
        // Overflow.
        {"I", 0.0, {800.0, 0.0}, 1, "U", 2, 0},
        {"J", 3.0, {1.0, -800.0}, 2, "U", 2, 0},
        {"K", 0.0, {1e-306, 0.0}, 1, "U", 2, 0},
        {"K", 1.5, {1e-300, 0.0}, 1, "U", 3, 0},
        {"K", 40000.0, {1.0, 0.0}, 1, "U", 3, 0},
        {"K", 3.0, {-800.0, 1.0}, 1, "U", 3, 0},
        {"H1", 0.0, {1.0, -800.0}, 1, "U", 3, 0},
        {"H1", 0.0, {1e-306, 0.0}, 1, "U", 2, 0},
        {"Y", 200.0, {1.0, 0.0}, 2, "U", 3, 0},
        // Scaled, Y fits although one of the scaled Hankel functions would not.
        {"Y", 456.6, {0.0, 68.8}, 1, "S", 0, 0},
        // Underflow.
        {"K", 3.0, {800.0, 0.0}, 2, "U", 0, 2},
        {"H1", 0.0, {1.0, 800.0}, 1, "U", 0, 1},
        {"I", 0.0, {1e-200, 0.0}, 4, "U", 0, 2},
        {"I", 0.0, {1e-306, 0.0}, 3, "U", 0, 2},
        {"I", 0.25, {1e-306, 0.0}, 3, "U", 0, 2},
        {"J", 1.0, {0.0, 0.0}, 3, "U", 0, 0},
        {"I", 0.0, {1.0, 1.0}, 30000, "U", 0, 29841},
        {"J", 5000.0, {10.0, 10.0}, 3, "U", 0, 3},
        // The Airy function.
        {"Ai", 0.0, {1.0, 0.0}, 1, "x", 1, 0},
        {"Ai", 0.0, {105.0, 0.0}, 1, "U", 0, 1},
        {"Ai", 0.0, {105.0, 0.0}, 1, "S", 0, 0},
        {"Ai'", 0.0, {0.0, 131.0}, 1, "U", 2, 0},
        {"Ai", 0.0, {0.0, -1024.0}, 1, "S", 3, 0},
        {"Ai", 0.0, {1048576.0, 0.0}, 1, "S", 4, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.function << " of order " << c.order << " at " << c.z.re << " + " << c.z.im
                                        << "i");
        const Sequence s = sequence(c.function, c.order, c.z, c.n, c.scale);
        EXPECT_EQ(s.ifail, c.ifail);
        EXPECT_EQ(s.zeros, c.zeros);
    }
    // The members that underflow are the highest of I and the lowest of K.
    EXPECT_EQ(sequence("I", 0.0, {1e-200, 0.0}, 4, "U")[1], Wide(5e-201));
    EXPECT_EQ(sequence("J", 0.0, {0.0, 0.0}, 2, "U")[0], Wide(1.0));
    // For a tiny x only the first term of the series counts, (x/2)^v / Gamma(v + 1), with x/2 =
    // 5e-307 and v = 0.25.
    EXPECT_LT(error(sequence("I", 0.25, {1e-306, 0.0}, 3, "U")[0], std::pow(5e-307, 0.25) / std::tgamma(1.25)), 1e-14);
    const Complex far{715.0, -182.0};
    const Sequence k = sequence("K", 0.0, far, 400, "U");
    EXPECT_EQ(k.ifail, 0);
    EXPECT_GT(k.zeros, 50);
    // Ties the count to the places: exactly the first k.zeros members are 0, with no gap and none
    // after them.
    for (Integer i = 0; i < 400; ++i) EXPECT_EQ(k[i] == Wide(), i < k.zeros) << i;
    EXPECT_LT(error(k[399], sequence("K", 399.0, far, 1, "U")[0]), 1e-12);
}

// Whatever the arguments, a success has numbers.
TEST(ComplexBessel, SuccessIsNeverNotANumber)
{
    std::mt19937 random(2);
    std::uniform_real_distribution<double> exponent(-310.0, 10.0), order_exponent(-3.0, 9.5), unit(-1.0, 1.0);
    for (int i = 0; i < 3000; ++i) {
        // Every third order is a whole number from 0 to 99; the others run from 0.001 to about
        // 3e9.
        const double order = i % 3 == 0 ? i % 100 : std::pow(10.0, order_exponent(random));
        // The sizes reach from subnormal numbers to 1e10, and each fifth point lies on the real
        // axis.
        const Complex z{std::pow(10.0, exponent(random)) * unit(random),
                        i % 5 == 0 ? 0.0 : std::pow(10.0, exponent(random))};
        for (const char* name : {"I", "K", "J", "Y", "H1", "H2", "Ai", "Ai'"})
            for (const char* scale : {"U", "S"}) {
                const Sequence s = sequence(name, order, z, name[0] == 'A' ? 1 : 3, scale);
                // Besides 0 there is one code that still comes with results, the one for reduced
                // accuracy: 3 for I, J and the Airy functions, 4 for the rest. After another code
                // the members may still be the NaN they were filled with.
                const bool has_results =
                    s.ifail == 0 || s.ifail == (name[0] == 'I' || name[0] == 'J' || name[0] == 'A' ? 3 : 4);
                // The sum is infinite or NaN as soon as one of the parts is, so one test covers
                // both.
                for (const Complex member : s.members)
                    ASSERT_TRUE(!has_results || std::isfinite(member.re + member.im))
                        << name << " of order " << order << " at " << z.re << " + " << z.im << "i, " << scale;
            }
    }
}
