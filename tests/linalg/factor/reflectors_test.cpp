// Elementary reflectors and blocks of them, real and complex, in every storage form that callers use.
#include <gtest/gtest.h>
#include <sys/mman.h>

#include <cmath>
#include <limits>
#include <string>
#include <vector>

#include "support/matrices.hpp"
#include "support/stored_matrix.hpp"
#include "xel/internal/f07.h"
#include "xel/internal/f08.h"

using namespace xel::test;

namespace {

// Overloads that let templated code reach the real or the complex kernel by the type of its
// arguments.
void generate(Integer n, double* alpha, double x[], Integer incx, double* tau) { f08aev(n, alpha, x, incx, tau); }
void generate(Integer n, Complex* alpha, Complex x[], Integer incx, Complex* tau) { f08asv(n, alpha, x, incx, tau); }

// H = I - tau v v^H, with v(0) = 1. The adjoint of H takes the vector it was made from to beta
// times the first unit vector; for real elements H is its own adjoint.
template <class T>
struct Reflector {
    T beta, tau;
    Matrix<T> v;

    // H C
    Matrix<T> applied_to(Matrix<T> c) const
    {
        // Multiplying from the right first keeps this to one row v^H C and one product with v,
        // without forming H.
        const Matrix<T> change = v * (adjoint(v) * c);
        for (std::size_t k = 0; k < c.elements.size(); ++k) c.elements[k] -= tau * change.elements[k];
        return c;
    }
    Matrix<T> matrix() const { return applied_to(unit_matrix<T>(v.rows)); }
};

// Makes the reflector for x with the kernel and spreads the result out as a full vector, the form
// in which the checks compute with it.
template <class T>
Reflector<T> reflector_of(const std::vector<T>& x)
{
    const Integer n = static_cast<Integer>(x.size());
    // The elements after the first are stored 3 apart, with -7 between them, so a kernel that
    // ignored the step would pick up wrong numbers. For three elements, x[1] and x[2] go to places
    // 0 and 3.
    std::vector<T> strided(3 * x.size(), number<T>(-7.0));
    for (Integer k = 1; k < n; ++k) strided[3 * (k - 1)] = x[k];
    // The kernel takes the first element of x through beta and replaces it with the result.
    Reflector<T> result{x[0], {}, Matrix<T>(n, 1)};
    generate(n, &result.beta, strided.data(), 3, &result.tau);
    // The kernel works with a leading 1 that it doesn't store, so it is put in here.
    result.v(0, 0) = number<T>(1.0);
    for (Integer k = 1; k < n; ++k) result.v(k, 0) = strided[3 * (k - 1)];
    return result;
}

// Scaling by a power of two changes just the exponent, so it adds no rounding error as long as the
// result stays in the normal range.
double times_power(double x, int exponent) { return std::ldexp(x, exponent); }
Complex times_power(Complex z, int exponent) { return {std::ldexp(z.re, exponent), std::ldexp(z.im, exponent)}; }

// Checks that H is orthogonal, that beta is real with the right sign, and that the adjoint of H
// maps x to beta and zeros.
template <class T>
void check_reflector(std::vector<T> x, double tolerance)
{
    const Reflector<T> r = reflector_of(x);
    const Matrix<T> h = r.matrix();
    EXPECT_LE(lack_of_orthogonality(h), 10.0);
    // The sign is opposite to that of the real part of x[0], which avoids cancellation in their
    // difference, and is positive if that part is zero. For (0.375, 0.5) the length is 0.625 and
    // beta is -0.625.
    EXPECT_EQ(r.beta, number<T>(real(x[0]) > 0.0 ? -size(r.beta) : size(r.beta)));

    // Near 1, where no sum leaves the range.
    const int exponent = -std::ilogb(size(r.beta));
    // Both start as zeros, and expected gets beta as its one other element.
    Matrix<T> vector(static_cast<Integer>(x.size()), 1), expected = vector;
    for (std::size_t k = 0; k < x.size(); ++k) vector.elements[k] = times_power(x[k], exponent);
    expected(0, 0) = times_power(r.beta, exponent);
    EXPECT_LE(difference(adjoint(h) * vector, expected), tolerance);
}

}  // namespace

TEST(Reflectors, MapVectorsOfAnySizeToAMultipleOfTheFirstUnitVector)
{
    // Denormalised numbers have fewer digits to hold beta.
    const struct {
        double s, tolerance;
    } scales[] = {{1.0, 10.0}, {1e-310, 1000.0}, {1e-200, 10.0}, {1e200, 10.0}, {0x1p1022, 10.0}};
    // Squares of numbers near 1e-200 vanish and those near 1e200 overflow, so a plain sum of
    // squares fails for both. At 2^1022 even the length, about 1.07 times that in the longest
    // case, is close to the end of the range.
    for (const auto& [s, tolerance] : scales) {
        SCOPED_TRACE(s);
        check_reflector<double>({0.375 * s, 0.5 * s}, tolerance);
        check_reflector<double>({-0.25 * s, 0.5 * s, 0.0, 0.125 * s, 0.5 * s, 0.75 * s}, tolerance);
        check_reflector<double>({0.0, 0.5 * s, -0.25 * s}, tolerance);
        // Here the first element keeps its size while the other is scaled, so the two can lie
        // hundreds of orders of magnitude apart.
        check_reflector<double>({0.5, 0.25 * s}, tolerance);
        check_reflector<Complex>({{0.25 * s, 0.5 * s}, {0.0, 0.75 * s}, {0.5 * s, -0.125 * s}}, tolerance);
        check_reflector<Complex>({{0.0, 0.5 * s}, {0.25 * s, 0.0}}, tolerance);
        // A single complex element still needs a reflector, to turn it into a real beta.
        check_reflector<Complex>({{0.0, -0.5 * s}}, tolerance);
    }
}

TEST(Reflectors, AreTheIdentityWhenThereIsNothingToRemove)
{
    // With nothing but zeros after the first element, beta keeps the sign of x[0], so the rule of
    // check_reflector doesn't hold and these cases are tested apart.
    for (const std::vector<double>& x : {std::vector<double>{-3.0}, {4.0, 0.0, 0.0}}) {
        const Reflector<double> r = reflector_of(x);
        EXPECT_EQ(r.tau, 0.0);
        EXPECT_EQ(r.beta, x[0]);
    }
    EXPECT_EQ(reflector_of<Complex>({{2.0, 0.0}, {0.0, 0.0}}).tau, Complex{});
    // Whatever C holds, tau = 0 leaves it alone.
    double c[] = {std::numeric_limits<double>::quiet_NaN(), 1.0}, v[] = {1.0, 2.0};
    // The sum of v times C would be NaN, and 0 times NaN is NaN again, so the kernel has to skip
    // the work for c[1] to stay 1.
    f08aew(LeftSide, 2, 1, v, 1, 0.0, c, 1, nullptr);
    EXPECT_EQ(c[1], 1.0);
}

namespace {

// Elements that end where the memory of the process does.
template <class T>
class LastElements {
public:
    explicit LastElements(std::size_t count)
    {
        // The size in bytes is rounded up to whole pages: a single double gets room = 4096 and
        // starts at byte 4088.
        const std::size_t page = 4096, bytes = count * sizeof(T), room = (bytes + page - 1) / page * page;
        length_ = room + page;
        start_ = static_cast<char*>(mmap(nullptr, length_, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
        // Access to this last page ends the process, so reading even one element too many can't go
        // unnoticed. Reads before the first element aren't caught in this way.
        mprotect(start_ + room, page, PROT_NONE);
        first_ = reinterpret_cast<T*>(start_ + room - bytes);
        for (std::size_t k = 0; k < count; ++k) first_[k] = number<T>(1.0 / (k + 1), 0.5);
    }
    // Unmaps the closed page along with the others, since length_ counts both.
    ~LastElements() { munmap(start_, length_); }
    T* data() { return first_; }

private:
    char* start_;
    std::size_t length_;
    T* first_;
};

// C is stored by rows without gaps, so its stride is n. The vector belongs to the rows from the
// left and to the columns from the right.
void apply(bool left, Integer m, Integer n, double v[], Integer step, double c[])
{
    f08aew(left ? LeftSide : RightSide, m, n, v, step, 1.5, c, n, nullptr);
}
void apply(bool left, Integer m, Integer n, Complex v[], Integer step, Complex c[])
{
    const Complex tau{1.5, 0.5};
    f08asw(left ? "L" : "R", m, n, v, step, &tau, c, n, nullptr);
}

// Compares no results: the test passes if the process survives. The sizes leave various
// remainders, where vector code is tempted to load more than is there.
template <class T>
void apply_at_the_end_of_memory()
{
    for (const Integer m : {1, 2, 7, 13, 40})
        for (const Integer n : {1, 2, 3, 9, 21, 43})
            for (const Integer step : {1, 5})
                for (const bool left : {true, false}) {
                    // Exactly as many elements as the step needs: a vector of 7 with step 5 takes
                    // 6 * 5 + 1 = 31, with no gap after the last.
                    LastElements<T> v((left ? m - 1 : n - 1) * step + 1), c(std::size_t(m) * n);
                    apply(left, m, n, v.data(), step, c.data());
                }
}

}  // namespace

TEST(Reflectors, ReadNothingBeyondTheirArguments)
{
    apply_at_the_end_of_memory<double>();
    apply_at_the_end_of_memory<Complex>();
}

TEST(Reflectors, PassOnWhatIsNotANumber)
{
    const double nan = std::numeric_limits<double>::quiet_NaN(), infinity = std::numeric_limits<double>::infinity();
    // Comparisons with NaN are false, so a kernel could take such a vector for one with nothing to
    // remove and answer tau = 0. The caller would then lose sight of the NaN.
    EXPECT_TRUE(std::isnan(reflector_of<double>({1.0, nan}).tau));
    EXPECT_TRUE(std::isnan(reflector_of<double>({1.0, 0.0, infinity}).tau));
    EXPECT_TRUE(std::isnan(reflector_of<double>({nan, 1.0}).tau));
    EXPECT_TRUE(std::isnan(reflector_of<Complex>({{1.0, nan}, {1.0, 0.0}}).tau.re));
}

namespace {

// ---- Blocks ----

struct Form {
    // Forward means the product H(1) H(2) ... H(k), otherwise the factors stand in the opposite
    // order. The vectors are the columns of V or its rows.
    bool forward, columnwise;
    // Whole words and single letters in either case are mixed on purpose, as the kernels go by the
    // first letter.
    const char* direct() const { return forward ? "Forward" : "b"; }
    const char* storev() const { return columnwise ? "c" : "Rowwise"; }
};

void form_factor(Order order, Form f, Integer n, Integer k, StoredMatrix<double>& v, const double* tau,
                 StoredMatrix<double>& t)
{
    // The variant for storage by columns takes the lengths of its character arguments at the end;
    // the first letter of each is enough.
    if (order == Order::by_rows) f08aex(f.direct(), f.storev(), n, k, v.data(), v.stride(), tau, t.data(), t.stride());
    else f08aex_f(f.direct(), f.storev(), n, k, v.data(), v.stride(), tau, t.data(), t.stride(), 1, 1);
}
void form_factor(Order, Form f, Integer n, Integer k, StoredMatrix<Complex>& v, const Complex* tau,
                 StoredMatrix<Complex>& t)
{
    f08asx(f.direct(), f.storev(), n, k, v.data(), v.stride(), tau, t.data(), t.stride());
}
void apply_block(Order order, const char* side, const char* trans, Form f, Integer m, Integer n, Integer k,
                 StoredMatrix<double>& v, StoredMatrix<double>& t, StoredMatrix<double>& c)
{
    // Both variants take the same arguments, except that the one by columns has a length for each
    // of the four strings after them.
    const auto apply = [&](auto kernel, auto... lengths) {
        kernel(side, trans, f.direct(), f.storev(), m, n, k, v.data(), v.stride(), t.data(), t.stride(), c.data(),
               c.stride(), nullptr, k, lengths...);
    };
    if (order == Order::by_rows) apply(f08aey);
    else apply(f08aey_f, 1, 1, 1, 1);
}
void apply_block(Order, const char* side, const char* trans, Form f, Integer m, Integer n, Integer k,
                 StoredMatrix<Complex>& v, StoredMatrix<Complex>& t, StoredMatrix<Complex>& c)
{
    f08asy(side, trans, f.direct(), f.storev(), m, n, k, v.data(), v.stride(), t.data(), t.stride(), c.data(),
           c.stride(), nullptr, k);
}

// k reflectors whose product is known, stored in the form f with rubbish where nothing may be read.
template <class T>
struct Block {
    Form f;
    Integer n, k;
    std::vector<T> tau;
    StoredMatrix<T> v;
    Matrix<T> product;

    Block(Order order, Form f, Integer n, Integer k)
        : f(f),
          n(n),
          k(k),
          tau(k),
          v(order, f.columnwise ? n : k, f.columnwise ? k : n, rubbish()),
          product(unit_matrix<T>(n))
    {
        const Matrix<T> random = random_matrix<T>(n, k);
        for (Integer step = 0; step < k; ++step) {
            // Each step multiplies from the left, so the factor that stands last in the product
            // has to come first: k - 1 down to 0 for forward, 0 up to k - 1 otherwise.
            const Integer i = f.forward ? k - 1 - step : step;
            // The vector runs from its 1 on, or up to it.
            const Integer length = n - (f.forward ? i : k - 1 - i);
            // With n = 12 and k = 3, forward vector 2 fills rows 2 to 11, 10 elements. Backward
            // vector 0 fills rows 0 to 9, also 10, with its 1 in row 9.
            std::vector<T> x(length);
            for (Integer l = 0; l < length; ++l) x[l] = random(l, i);
            if (i == 1) std::fill(x.begin(), x.end(), T{});  // H(2) = I
            const Reflector<T> r = reflector_of(x);
            tau[i] = r.tau;
            // The same reflector in the full space, with zeros where the short vector doesn't
            // reach.
            Reflector<T> whole{r.beta, r.tau, Matrix<T>(n, 1)};
            for (Integer l = 0; l < length; ++l) {
                // Backward vectors are stored upside down: the leading 1 goes to the highest row
                // used and the rest runs down to row 0.
                const Integer row = f.forward ? i + l : length - 1 - l;
                whole.v(row, 0) = r.v(l, 0);
                // The place of the 1 keeps its NaN, because the kernels must take the 1 for
                // granted. Stored as a row, the vector is conjugated, so V holds the adjoints.
                if (l > 0) at(row, i) = f.columnwise ? r.v(l, 0) : adjoint(r.v(l, 0));
            }
            product = whole.applied_to(product);
        }
    }
    T& at(Integer row, Integer i) { return f.columnwise ? v(row, i) : v(i, row); }
    // NaN spreads through arithmetic, so a kernel that computes with an element it shouldn't read
    // spoils its result.
    static T rubbish() { return number<T>(std::numeric_limits<double>::quiet_NaN()); }
};

// Builds T from the vectors and scalars, applies the block from both sides, itself and adjoint,
// and compares with the product that was made reflector by reflector.
template <class T>
void check_blocks(Order order)
{
    for (const Form f : {Form{true, true}, Form{true, false}, Form{false, true}, Form{false, false}})
        for (const auto& [n, k] : {std::pair<Integer, Integer>{1, 1}, {5, 5}, {12, 3}, {90, 33}, {150, 70}}) {
            SCOPED_TRACE(std::string(f.direct()) + ", " + f.storev() + ", " + std::to_string(n) + " x " +
                         std::to_string(k));
            Block<T> block(order, f, n, k);
            const StoredMatrix<T> v_before = block.v;
            StoredMatrix<T> t(order, k, k, Block<T>::rubbish());
            form_factor(order, f, n, k, block.v, block.tau.data(), t);

            const Integer others = 7;
            for (const bool left : {true, false})
                for (const bool itself : {true, false}) {
                    const Integer rows = left ? n : others, columns = left ? others : n;
                    const Matrix<T> c = random_matrix<T>(rows, columns, 5);
                    StoredMatrix<T> result = stored(order, c);
                    // The complex kernel gets "Transpose" as well, and the comparison with the
                    // adjoint below shows that it takes this as conjugate transpose.
                    apply_block(order, left ? "Left" : "r", itself ? "n" : "Transpose", f, rows, columns, k, block.v, t,
                                result);

                    const Matrix<T> h = itself ? block.product : adjoint(block.product);
                    EXPECT_LE(difference(plain(result, rows, columns), left ? h * c : c * h), 10.0) << left << itself;
                }
            EXPECT_EQ(block.v, v_before);
            if (k == 1) continue;
            // T is upper triangular for forward and lower otherwise. The corner of the other
            // triangle must keep its NaN; with k = 1 there is no such corner.
            EXPECT_TRUE(std::isnan(size(f.forward ? t(k - 1, 0) : t(0, k - 1))));
        }
}

}  // namespace

TEST(ReflectorBlocks, ApplyTheProductOfTheirReflectorsInEveryStorageForm)
{
    check_blocks<double>(Order::by_rows);
    check_blocks<double>(Order::by_columns);
    check_blocks<Complex>(Order::by_rows);
}

TEST(ReflectorBlocks, DoNothingForAnUnknownSideOrStorage)
{
    double v[] = {0.0, 1.0}, t[] = {1.0}, c[] = {5.0, 6.0};
    // Had this been carried out from the left, with v = (1, 1) and T = 1, the sum 11 would have
    // turned c into (-6, -5).
    f08aey("x", "N", "F", "C", 2, 1, 1, v, 1, t, 1, c, 1, nullptr, 1);
    f08aey("L", "N", "F", "x", 2, 1, 1, v, 1, t, 1, c, 1, nullptr, 1);
    EXPECT_EQ(c[0], 5.0);
    EXPECT_EQ(c[1], 6.0);
}

TEST(Reflectors, ComeWithSmallVectorFunctions)
{
    // 2, 3 and 6 give the square root of 4 + 9 + 36, which is 7, while the squares of the
    // arguments themselves would overflow. In the next line, scaling by the largest element would
    // divide zero by zero.
    EXPECT_DOUBLE_EQ(f08asu(2e200, -3e200, 6e200), 7e200);
    EXPECT_EQ(f08asu(0.0, 0.0, 0.0), 0.0);
    EXPECT_EQ(f08asu(0.0, std::numeric_limits<double>::infinity(), 1.0), std::numeric_limits<double>::infinity());
    EXPECT_TRUE(std::isnan(f08asu(0.0, std::numeric_limits<double>::quiet_NaN(), 0.0)));

    // Two elements a step of 2 apart are x[0] and x[2]. A negative step visits the same ones from
    // the far end, so the result must not change.
    for (const Integer step : {2, -2}) {
        Complex x[] = {{1.0, 2.0}, {3.0, 4.0}, {5.0, 6.0}};
        f07fry(2, x, step);
        EXPECT_EQ(x[0].im, -2.0);
        EXPECT_EQ(x[1].im, 4.0);
        EXPECT_EQ(x[2].im, -6.0);
    }
}
