// Vector kernels: the elements they meet and their order, values that switch the arithmetic off, and norms at both ends
// of the range.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <limits>
#include <vector>

#include "frame/complex.hpp"
#include "xel/internal/f06.h"

namespace {

constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
constexpr double infinity = std::numeric_limits<double>::infinity();
// Norms of several elements stop here instead of running to infinity.
constexpr double bound = 0x1p1022;
constexpr Complex zero{0.0, 0.0}, factor{0.5, -1.5};

// Values whose sums and products are rounded, so that a different order or grouping shows.
double value(std::size_t k) { return (k % 3 == 2 ? -1e16 : k % 3 == 0 ? 1e16 : 1.0) / (1.0 + k); }
void set(double& x, std::size_t k) { x = value(k); }
// The index 3k + 1 always picks the middle branch, so the imaginary part is 1 / (3k + 2) while the
// real part swings between huge and small. For k = 0 this gives (1e16, 0.5).
void set(Complex& x, std::size_t k) { x = {value(k), value(3 * k + 1)}; }
void set(Integer& x, std::size_t k) { x = static_cast<Integer>(7 * k + 1); }

template <class T>
std::vector<T> numbers(std::size_t n, std::size_t from)
{
    // A different starting index gives two vectors different contents, so that mixing them up
    // shows.
    std::vector<T> x(n);
    for (std::size_t k = 0; k < n; ++k) set(x[k], from + k);
    return x;
}

// Long vectors may run on wider registers.
constexpr Integer lengths[] = {7, 70};

// Storage that the vector spans, gaps included: 13 for n = 7 and increment -2, and 1 for increment
// 0. In the first case place puts element 0 at index 12 and element 6 at index 0.
std::size_t length(Integer n, Integer inc) { return 1 + (n - 1) * std::abs(inc); }

// Element k of a vector with this increment, whose first element is the last stored when it is negative.
Integer place(Integer n, Integer k, Integer inc) { return inc >= 0 ? k * inc : (k - (n - 1)) * inc; }

// What a kernel does to a vector or to two, and what that means for one element or pair.
template <class X>
struct OneVector {
    const char* name;
    // A plain pointer, so the lambdas given below cannot capture; factors are written into them.
    void (*kernel)(Integer n, X* x, Integer incx);
    void (*element)(X& x);
};
template <class X, class Y>
struct TwoVectors {
    const char* name;
    // Both vectors may be changed, as exchanges and rotations need.
    void (*kernel)(Integer n, X* x, Integer incx, Y* y, Integer incy);
    void (*element)(X& x, Y& y);
};

template <class X>
void check(std::initializer_list<OneVector<X>> cases)
{
    for (const auto& c : cases)
        for (const Integer n : lengths)
            for (const Integer inc : {1, 3, -1, -2}) {
                SCOPED_TRACE(testing::Message() << c.name << ", " << n << " elements, increment " << inc);
                // The whole storage is compared, so writing into the gaps between elements also
                // fails.
                auto x = numbers<X>(length(n, inc), 2), expected = x;
                for (Integer k = 0; k < n; ++k) c.element(expected[place(n, k, inc)]);
                // A kernel for one vector gets the address of its first element. For a negative
                // increment that is the last one stored, and the walk goes down from there.
                c.kernel(n, &x[place(n, 0, inc)], inc);
                EXPECT_TRUE(x == expected);
            }
}

template <class X, class Y>
void check(std::initializer_list<TwoVectors<X, Y>> cases)
{
    constexpr struct {
        // In the last pair the second increment is zero: all elements of x meet the same y, one
        // after another, so the order of the steps shows in the result.
        Integer x, y;
    } increments[] = {{1, 1}, {2, 2}, {-1, 1}, {3, -2}, {-1, -1}, {1, 0}};
    for (const auto& c : cases)
        for (const Integer n : lengths)
            for (const auto inc : increments) {
                SCOPED_TRACE(testing::Message()
                             << c.name << ", " << n << " elements, increments " << inc.x << " and " << inc.y);
                auto x = numbers<X>(length(n, inc.x), 1), expected_x = x;
                auto y = numbers<Y>(length(n, inc.y), 5), expected_y = y;
                // This loop must run upwards, since with a zero increment each step starts from
                // what the previous one left in y.
                for (Integer k = 0; k < n; ++k)
                    c.element(expected_x[place(n, k, inc.x)], expected_y[place(n, k, inc.y)]);
                // Kernels for two vectors get the lowest address whatever the sign of the
                // increment, and find the first element themselves.
                c.kernel(n, x.data(), inc.x, y.data(), inc.y);
                EXPECT_TRUE(x == expected_x);
                EXPECT_TRUE(y == expected_y);
            }
}

}  // namespace

TEST(Vectors, ASingleVectorIsWalkedFromItsFirstElement)
{
    // The type is named because nothing can be deduced from lambdas inside braces.
    check<Integer>({{"f06dbc", [](auto n, auto x, auto inc) { f06dbc(n, 5, x, inc); }, [](auto& x) { x = 5; }}});
    check<double>({
        {"f06edc", [](auto n, auto x, auto inc) { f06edc(n, 0.3, x, inc); }, [](auto& x) { x *= 0.3; }},
        {"f06edf_f", [](auto n, auto x, auto inc) { f06edf_f(n, 0.3, x, inc); }, [](auto& x) { x *= 0.3; }},
        {"f06fbc", [](auto n, auto x, auto inc) { f06fbc(n, 5.0, x, inc); }, [](auto& x) { x = 5.0; }},
        {"f06fgc", [](auto n, auto x, auto inc) { f06fgc(n, x, inc); }, [](auto& x) { x = -x; }},
    });
    // The element formulas keep the order of the factors, as the results must agree exactly.
    check<Complex>({
        {"f06gdc", [](auto n, auto x, auto inc) { f06gdc(n, factor, x, inc); }, [](auto& x) { x = factor * x; }},
        {"f06hbc", [](auto n, auto x, auto inc) { f06hbc(n, factor, x, inc); }, [](auto& x) { x = factor; }},
        {"f06hgc", [](auto n, auto x, auto inc) { f06hgc(n, x, inc); }, [](auto& x) { x = -x; }},
        {"f06jdc", [](auto n, auto x, auto inc) { f06jdc(n, 0.3, x, inc); }, [](auto& x) { x = 0.3 * x; }},
    });
}

TEST(Vectors, TwoVectorsMeetElementByElement)
{
    check<Integer, Integer>(
        {{"f06dfc", [](auto n, auto x, auto incx, auto y, auto incy) { f06dfc(n, x, incx, y, incy); },
          [](auto& x, auto& y) { y = x; }}});
    check<double, double>({
        {"f06ecc", [](auto n, auto x, auto incx, auto y, auto incy) { f06ecc(n, 0.3, x, incx, y, incy); },
         [](auto& x, auto& y) { y = y + 0.3 * x; }},
        {"f06efc", [](auto n, auto x, auto incx, auto y, auto incy) { f06efc(n, x, incx, y, incy); },
         [](auto& x, auto& y) { y = x; }},
        {"f06egc", [](auto n, auto x, auto incx, auto y, auto incy) { f06egc(n, x, incx, y, incy); },
         [](auto& x, auto& y) { std::swap(x, y); }},
        {"f06fcc", [](auto n, auto x, auto incx, auto y, auto incy) { f06fcc(n, x, incx, y, incy); },
         [](auto& d, auto& x) { x = d * x; }},
        {"f06fcz", [](auto n, auto x, auto incx, auto y, auto incy) { f06fcz(n, x, incx, y, incy); },
         [](auto& d, auto& x) { x = x / d; }},
        {"f06fdc", [](auto n, auto x, auto incx, auto y, auto incy) { f06fdc(n, 0.3, x, incx, y, incy); },
         [](auto& x, auto& y) { y = 0.3 * x; }},
        {"f06epc", [](auto n, auto x, auto incx, auto y, auto incy) { f06epc(n, x, incx, y, incy, 0.6, 0.9); },
         [](auto& x, auto& y) {
             // The factors 0.6 and 0.9 do not form a true rotation (0.36 + 0.81 = 1.17), which
             // leaves the formula itself to be checked.
             const double old = x;
             x = 0.6 * x + 0.9 * y;
             y = 0.6 * y - 0.9 * old;
         }},
        {"f06fpc", [](auto n, auto x, auto incx, auto y, auto incy) { f06fpc(n, x, incx, y, incy, 0.6, 0.9); },
         [](auto& x, auto& y) {
             // The signs of the second row are reversed compared with f06epc. This makes the
             // matrix symmetric, a reflection in form rather than a rotation.
             const double old = x;
             x = 0.6 * x + 0.9 * y;
             y = 0.9 * old - 0.6 * y;
         }},
    });
    check<Complex, Complex>({
        {"f06gcc", [](auto n, auto x, auto incx, auto y, auto incy) { f06gcc(n, factor, x, incx, y, incy); },
         [](auto& x, auto& y) { y = y + factor * x; }},
        {"f06gfc", [](auto n, auto x, auto incx, auto y, auto incy) { f06gfc(n, x, incx, y, incy); },
         [](auto& x, auto& y) { y = x; }},
        {"f06ggc", [](auto n, auto x, auto incx, auto y, auto incy) { f06ggc(n, x, incx, y, incy); },
         [](auto& x, auto& y) { std::swap(x, y); }},
    });
    check<double, Complex>(
        {{"f06kfc", [](auto n, auto x, auto incx, auto y, auto incy) { f06kfc(n, x, incx, y, incy); },
          [](auto& x, auto& y) {
              // The imaginary part must be overwritten with zero, not left as it was.
              y = {x, 0.0};
          }}});
}

TEST(Vectors, DotProductsAddInTheOrderOfTheElements)
{
    // The same pairs of increments as for two vectors above, including the one where a single y
    // element meets all of x.
    constexpr Integer n = 7, increments[][2] = {{1, 1}, {2, 2}, {-1, 1}, {3, -2}, {-1, -1}, {1, 0}};
    for (const auto [incx, incy] : increments) {
        SCOPED_TRACE(testing::Message() << "increments " << incx << " and " << incy);
        const auto x = numbers<double>(length(n, incx), 0), y = numbers<double>(length(n, incy), 3);
        const auto u = numbers<Complex>(length(n, incx), 0), v = numbers<Complex>(length(n, incy), 3);
        double sum = 0.0;
        Complex plain = zero, conjugated = zero;
        for (Integer k = 0; k < n; ++k) {
            const Integer i = place(n, k, incx), j = place(n, k, incy);
            // Added one by one from zero. With these values a sum taken in another order or in
            // blocks would round differently, and the comparison allows no difference.
            sum += x[i] * y[j];
            plain = plain + u[i] * v[j];
            // The first vector is the conjugated one.
            conjugated = conjugated + xel::conjugate(u[i]) * v[j];
        }
        EXPECT_EQ(f06eac(n, x.data(), incx, y.data(), incy), sum);
        EXPECT_EQ(f06eaf_f(n, x.data(), incx, y.data(), incy), sum);
        EXPECT_TRUE(f06gaf(n, u.data(), incx, v.data(), incy) == plain);
        EXPECT_TRUE(f06gbc(n, u.data(), incx, v.data(), incy) == conjugated);
    }
    const double lost[] = {1e16, 1.0, -1e16}, ones[] = {1.0, 1.0, 1.0};
    // 1e16 + 1 rounds back to 1e16, so adding from the left loses the 1 and ends at 0. Another
    // order could give 1.
    EXPECT_EQ(f06eac(3, lost, 1, ones, 1), 0.0);
    // Here the sizes are added, so the large elements do not cancel.
    EXPECT_EQ(f06ekc(3, lost, 1), 2e16);
}

TEST(Vectors, ZeroFactorsClearAndSkipWhateverTheVectorHolds)
{
    const double x[] = {not_a_number, infinity};
    const Complex u[] = {{not_a_number, 1.0}, {1.0, infinity}};
    // The sign is tested as well, because -0.0 compares equal to 0.0.
    const auto cleared = [](double a) { return a == 0.0 && !std::signbit(a); };

    double y[] = {3.0, 4.0};
    // A product with the NaN in x would reach y, so a zero factor has to skip the vector
    // altogether.
    f06ecc(2, 0.0, x, 1, y, 1);
    EXPECT_EQ(y[0], 3.0);
    // A negative zero must clear just like a positive one, and leave positive zeros.
    f06fdc(2, -0.0, x, 1, y, 1);
    EXPECT_TRUE(cleared(y[0]) && cleared(y[1]));
    double z[] = {not_a_number, -3.0};
    f06edc(2, -0.0, z, 1);
    EXPECT_TRUE(cleared(z[0]) && cleared(z[1]));
    f06fbc(2, -0.0, z, 1);
    EXPECT_TRUE(cleared(z[0]) && cleared(z[1]));

    Complex v[] = {{3.0, 4.0}, {5.0, 6.0}};
    // Both parts are zero, whatever their signs, so this counts as a zero factor.
    f06gcc(2, {0.0, -0.0}, u, 1, v, 1);
    EXPECT_TRUE((v[0] == Complex{3.0, 4.0}));
    // The plus turns each lambda into a plain function pointer, which gives the list a single
    // element type.
    for (const auto clear : {+[](Complex* w) {
                                 f06gdc(2, {-0.0, 0.0}, w, 1);
                             },
                             +[](Complex* w) { f06jdc(2, 0.0, w, 1); },
                             +[](Complex* w) {
                                 f06hbc(2, {-0.0, 0.0}, w, 1);
                             }}) {
        Complex w[] = {{not_a_number, -1.0}, {infinity, 2.0}};
        clear(w);
        for (const Complex a : w) EXPECT_TRUE(cleared(a.re) && cleared(a.im));
    }
}

TEST(Vectors, RotationsByRightAnglesOnlyMoveElements)
{
    const struct {
        // Both kernels share this signature, so one table covers them.
        void (*rotate)(Integer, double*, Integer, double*, Integer, double, double);
        double c, s, x, y;  // (inf, 2) becomes (x, y)
    } cases[] = {
        {f06epc, 1.0, 0.0, infinity, 2.0},  {f06epc, 0.0, 1.0, 2.0, -infinity}, {f06epc, 0.0, -1.0, -2.0, infinity},
        {f06fpc, -1.0, 0.0, infinity, 2.0}, {f06fpc, 0.0, 1.0, 2.0, infinity},  {f06fpc, 0.0, -1.0, -2.0, -infinity},
    };
    for (const auto& c : cases) {
        // Multiplying infinity by a zero cosine or sine would give NaN. The expected values
        // therefore hold only if these angles move elements and change signs without such
        // products.
        double x = infinity, y = 2.0;
        c.rotate(1, &x, 1, &y, 1, c.c, c.s);
        EXPECT_EQ(x, c.x) << c.c << ' ' << c.s;
        EXPECT_EQ(y, c.y) << c.c << ' ' << c.s;
    }
}

TEST(Vectors, DiagonalOfOneValueUsesItsReciprocalWhileThereIsOne)
{
    double d = 3.0, x[] = {5.0, 7.0};
    // With a zero increment one value serves the whole diagonal. Its reciprocal is taken once and
    // multiplied in, which may round differently from dividing each element.
    f06fcz(2, &d, 0, x, -1);
    EXPECT_EQ(x[0], 5.0 * (1.0 / 3.0));
    EXPECT_EQ(x[1], 7.0 * (1.0 / 3.0));

    // The reciprocal of this value would be 0x1p1030, beyond the range, so the elements must be
    // divided instead. Otherwise the zero would become 0 times infinity, a NaN.
    d = 0x1p-1030;
    double y[] = {0x1p-1030, 0.0};
    f06fcz(2, &d, 0, y, 1);
    EXPECT_EQ(y[0], 1.0);
    EXPECT_EQ(y[1], 0.0);

    // Multiplying has no such limit and goes on from the x of the first division.
    f06fcc(2, &d, 0, x, 1);
    EXPECT_EQ(x[0], 5.0 * (1.0 / 3.0) * 0x1p-1030);
}

TEST(Vectors, NormsScaleWithTheVectorOverTheWholeRange)
{
    // At 1015 the squares of the elements would overflow, at -1060 they would vanish.
    for (const int exponent : {0, 1015, -1060}) {
        SCOPED_TRACE(exponent);
        const double unit = std::ldexp(1.0, exponent);
        // The elements are 2, 0, -3 and 6 units, with squares adding up to 49. The NaNs lie in the
        // gaps and would spoil the norm if read.
        const double x[] = {2 * unit, not_a_number, 0.0, not_a_number, -3 * unit, not_a_number, 6 * unit};
        EXPECT_EQ(f06ejc(4, x, 2), 7 * unit);
        EXPECT_EQ(f06ejc(4, x + 6, -2), 7 * unit);
        const Complex z[] = {{2 * unit, -3 * unit}, {0.0, 6 * unit}};
        EXPECT_EQ(f06jjc(2, z, 1), 7 * unit);
    }
    // The sum goes on from what it holds.
    const double x[] = {4.0};
    const Complex z[] = {{0.0, 12.0}};
    // Scale and sum stand for 3 squared. Adding 4 gives 5 squared, and adding 12 gives 13 squared;
    // the scale ends as the largest size met.
    double scale = 3.0, sumsq = 1.0;
    f06fjc(1, x, 1, &scale, &sumsq);
    f06kjc(1, z, 1, &scale, &sumsq);
    EXPECT_EQ(scale, 12.0);
    EXPECT_NEAR(f06bmc(scale, sumsq), 13.0, 1e-14);
}

TEST(Vectors, NormsAreBoundedAndPassOnNaN)
{
    // An infinity is cut down to the bound like any other excess, but a NaN wins even over an
    // infinity, in either position.
    const struct {
        double x, y, norm;
    } cases[] = {{0x1p1023, 1.0, bound},
                 {infinity, 1.0, bound},
                 {infinity, -infinity, bound},
                 {1.0, not_a_number, not_a_number},
                 {not_a_number, 1.0, not_a_number},
                 {not_a_number, 0.0, not_a_number},
                 {infinity, not_a_number, not_a_number},
                 {0.0, 0.0, 0.0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.x << ' ' << c.y);
        const double x[] = {c.x, c.y};
        const Complex z{c.x, c.y};
        // The two numbers are tried once as two real elements and once as the parts of one complex
        // element.
        for (const double norm : {f06ejc(2, x, 1), f06jjc(1, &z, 1)})
            EXPECT_TRUE(std::isnan(c.norm) ? std::isnan(norm) : norm == c.norm) << norm;
    }
    // A single element is returned at its own size, even above the bound.
    const double largest = 0x1.8p1023;
    EXPECT_EQ(f06ejc(1, &largest, 1), largest);
}

TEST(Vectors, SearchesFindTheFirstOfEquals)
{
    const double x[] = {1.0, -3.0, 3.0, not_a_number, 2.0};
    // Positions count from 1. Elements 2 and 3 are equal in size, so the earlier is reported, and
    // the NaN behind them does not displace it.
    EXPECT_EQ(f06jlc(5, x, 1), 2);
    // Walked backwards in steps of two, the elements are 2, 3 and 1.
    EXPECT_EQ(f06jlc(3, x + 4, -2), 2);
    const Complex z[] = {{1.0, 0.0}, {1.0, 1.0}, {2.0, 0.0}, {0.0, -2.0}};
    // Complex elements are measured by |re| + |im|. By that measure elements 2 to 4 all have size
    // 2; by modulus the third would win.
    EXPECT_EQ(f06jmc(4, z, 1), 2);
    EXPECT_EQ(f06jkc(4, z, 1), 7.0);

    double largest, smallest;
    // Both extremes are taken from the sizes, so -3 counts as 3.
    f06flc(3, x, 1, &largest, &smallest);
    EXPECT_EQ(largest, 3.0);
    EXPECT_EQ(smallest, 1.0);
    f06flc(5, x, 1, &largest, &smallest);
    // Unlike in the search, one NaN spoils both results.
    EXPECT_TRUE(std::isnan(largest) && std::isnan(smallest));
}

TEST(Vectors, SignificantElementsEndBeforeTheFirstNegligibleOne)
{
    const double eps = 0x1.004p-53;
    const struct {
        double x[4], tolerance;
        // Elements count until one is no larger than the tolerance times the largest before it. In
        // the last case 2 is not above 0.25 * 8, so two count. A tolerance of -1 behaves like eps:
        // 4 * eps after a 4 ends the count, 4.5 * eps does not.
        Integer count;
    } cases[] = {{{4.0, 2.0, 4 * eps, 1.0}, -1.0, 2},
                 {{4.0, 2.0, 4.5 * eps, 1.0}, -1.0, 4},
                 {{3.0, 1.0, 0.0, 2.0}, 0.0, 2},
                 {{0.0, 1.0, 1.0, 1.0}, 0.0, 0},
                 {{1.0, 8.0, -2.0, 9.0}, 0.25, 2}};
    for (const auto& c : cases) EXPECT_EQ(f06klc(4, c.x, 1, c.tolerance), c.count) << c.x[2];
}

TEST(Vectors, EmptyVectorsAreNotRead)
{
    for (const Integer none : {0, -3}) {
        // Null pointers turn any access to an element into a crash.
        double* const x = nullptr;
        Complex* const z = nullptr;
        EXPECT_EQ(f06eac(none, x, 1, x, 1), 0.0);
        EXPECT_EQ(f06ejc(none, x, 1), 0.0);
        EXPECT_EQ(f06jjc(none, z, 1), 0.0);
        EXPECT_TRUE(f06gbc(none, z, 1, z, -1) == zero);
        EXPECT_EQ(f06jlc(none, x, 1), 0);
        EXPECT_EQ(f06jmc(none, z, 1), 0);
        EXPECT_EQ(f06klc(none, x, 1, 0.0), 0);
        // A zero increment means one diagonal value, and even that must not be fetched ahead of
        // the test for an empty vector.
        f06fcc(none, x, 0, x, 1);
        f06fcz(none, x, 0, x, 1);
        // Starting from 1 shows that the zeros are really written.
        double largest = 1.0, smallest = 1.0;
        f06flc(none, x, 1, &largest, &smallest);
        EXPECT_EQ(largest, 0.0);
        EXPECT_EQ(smallest, 0.0);
    }
    // With one element the answer is known without looking at it.
    EXPECT_EQ(f06jlc(1, nullptr, 1), 1);
}
