// Transforms, convolution and correlation of one sequence.
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <algorithm>

#include "fourier/direct_sum.hpp"
#include "fourier/transform.hpp"
#include "support/error_record.hpp"
#include "xel/c06.h"

namespace fourier = xel::fourier;
using namespace xel::test;

namespace {

// True for lengths that the transforms of one sequence accept: no prime factor above 19 and at
// most 20 factors, counted with repetition. Composite p do no harm, as their primes have been
// divided out before. What is left of 46 is 23, so it is turned down.
bool admissible(Integer n)
{
    Integer factors = 0;
    for (Integer p = 2; p <= 19; ++p)
        for (; n % p == 0; n /= p) ++factors;
    return n == 1 && factors <= 20;
}

// The transforms of a complex sequence, of its real part and of the Hermitian sequence stored in that part, at every
// step-th element.
void expect_transforms(Integer n, Integer step)
{
    SCOPED_TRACE(n);
    const Row x = random_row(n, 1), y = random_row(n, 2), none(n, 0.0);
    // Any real row is a valid Hermitian sequence in packed form, so x can serve as input to all
    // three transforms.
    Row re = x, im = y, real = x, hermitian = x;
    ErrorRecord fail;

    c06ecc(n, re.data(), im.data(), &fail);
    // A failed ASSERT leaves just this function, and the caller goes on to its next length.
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    c06eac(n, real.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    c06ebc(n, hermitian.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

    Row packed_re(n), packed_im(n);
    // Unpacks x into full real and imaginary parts, since the definition needs all n complex
    // elements.
    c06gsc(1, n, x.data(), packed_re.data(), packed_im.data(), &fail);
    Distance complex_error, real_error, hermitian_error;
    for (Integer k = 0; k < n; k += step) {
        const Element z = transform_element(x.data(), y.data(), n, k);
        complex_error.add(re[k], z.real());
        complex_error.add(im[k], z.imag());
        // The result is packed: slot k past n / 2 has the imaginary part of element n - k. For n =
        // 6, slot 4 is compared with the imaginary part of element 2.
        const Integer stored = std::min(k, n - k);
        const Element r = transform_element(x.data(), none.data(), n, stored);
        real_error.add(real[k], k <= n / 2 ? r.real() : r.imag());
        // The transform of a Hermitian sequence is real, so there is no imaginary part to compare.
        hermitian_error.add(hermitian[k], transform_element(packed_re.data(), packed_im.data(), n, k).real());
    }
    EXPECT_LE(complex_error.size(), tolerance(n));
    EXPECT_LE(real_error.size(), tolerance(n));
    EXPECT_LE(hermitian_error.size(), tolerance(n));
}

}  // namespace

TEST(OneSequence, IsTheSumThatDefinesIt)
{
    for (Integer n = 2; n <= 200; ++n)
        if (admissible(n)) expect_transforms(n, 1);
    // Long ones at a few elements; the fifth has the largest square-free part that is not refused.
    for (const Integer n : {539, 1024, 2187, 67830, 9699690 / 2, 1000000, 1 << 20}) expect_transforms(n, n / 7);
}

TEST(OneSequence, ComesBackWhenConjugatedAndTransformedAgain)
{
    for (const Integer n : {2, 7, 12, 360, 4096, 59049, 1000000}) {
        SCOPED_TRACE(n);
        const Row x = random_row(n);
        Row back = x;
        Distance error;
        c06eac(n, back.data(), nullptr);
        // Conjugating between the two transforms turns the second into the inverse of the first.
        // Both scale by 1 / sqrt n, so x returns at its own size. The order matters: c06eac leaves
        // the packed form that the other two expect.
        c06gbc(n, back.data(), nullptr);
        c06ebc(n, back.data(), nullptr);
        for (Integer i = 0; i < n; ++i) error.add(back[i], x[i]);
        EXPECT_LE(error.size(), 2 * tolerance(n));
    }
}

TEST(OneSequence, ConvolvesAndCorrelates)
{
    ErrorRecord fail;
    for (const Integer n : {2, 3, 30, 128}) {
        for (const Integer job : {Xel_Convolution, Xel_Correlation}) {
            SCOPED_TRACE(testing::Message() << n << ", job " << job);
            const Row x = random_row(n, 1), y = random_row(n, 2);
            Row z = x, transform = y;
            // Both arrays are overwritten: the first with the result, the second with the packed
            // transform of that result.
            c06ekc(job, n, z.data(), transform.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

            Row truth(n);
            Distance error, transform_error;
            for (Integer j = 0; j < n; ++j) {
                // Adding n keeps the index from going negative, as l is below n: for n = 3, j = 0
                // and l = 2 it is 1. Correlation runs forward through y instead and wraps round in
                // the same way.
                for (Integer l = 0; l < n; ++l) truth[j] += x[l] * y[(job == Xel_Convolution ? j - l + n : j + l) % n];
                error.add(z[j], truth[j]);
            }
            // Transforms the true result in place, which has to wait until z has been compared
            // with it.
            c06eac(n, truth.data(), nullptr);
            for (Integer k = 0; k < n; ++k) transform_error.add(transform[k], truth[k]);
            // Two forward transforms and one back lie behind each result, hence three times the
            // tolerance.
            EXPECT_LE(error.size(), 3 * tolerance(n));
            EXPECT_LE(transform_error.size(), 3 * tolerance(n));
        }
    }
}

TEST(OneSequence, RefusesLengthsThatItCantTakeApart)
{
    const struct {
        Integer n, code;
        const char* says;
    } cases[] = {
        {1, XE_INT_ARG_LE, "n must not be less than or equal to 1: n = 1."},
        {-5, XE_INT_ARG_LE, "n = -5."},
        {23, XE_C06_FACTOR_GT, "prime factors of n is greater than 19."},
        {46, XE_C06_FACTOR_GT, ""},
        {1 << 21, XE_C06_TOO_MANY_FACTORS, "n has more than 20 prime factors."},
        {1 << 22, XE_C06_TOO_MANY_FACTORS, ""},
        {3 << 20, XE_C06_TOO_MANY_FACTORS, ""},
    };
    // Two elements are enough for lengths up to 4194304 because a refused call touches no data.
    const Row before{3.0, -2.0};
    for (const auto& c : cases) {
        Row x = before, y = before;
        const auto expect_refused = [&](const char* routine, const auto& call) {
            SCOPED_TRACE(testing::Message() << routine << ", n = " << c.n);
            ErrorRecord fail;
            call(&fail);
            EXPECT_EQ(fail.code, c.code);
            EXPECT_TRUE(fail.says(c.says)) << fail.message;
            EXPECT_EQ(x, before);
            EXPECT_EQ(y, before);
        };
        expect_refused("c06ecc", [&](XelError* fail) { c06ecc(c.n, x.data(), y.data(), fail); });
        expect_refused("c06eac", [&](XelError* fail) { c06eac(c.n, x.data(), fail); });
        expect_refused("c06ebc", [&](XelError* fail) { c06ebc(c.n, x.data(), fail); });
        expect_refused("c06ekc", [&](XelError* fail) { c06ekc(Xel_Convolution, c.n, x.data(), y.data(), fail); });
    }
    ErrorRecord fail;
    // Operation and length are both wrong here, and the operation is the fault to be reported. The
    // null arrays must not be read.
    c06ekc(Xel_ForwardTransform, 0, nullptr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_BAD_PARAM);
    EXPECT_TRUE(fail.says("parameter Operation had")) << fail.message;
}

#ifndef __SANITIZE_ADDRESS__  // whose own memory the limit would take away
TEST(OneSequenceDeathTest, IsTransformedInPlaceWhenMemoryIsShort)
{
    // The transform of a wave is one peak.
    const auto peak_without_memory = [](Integer n, Integer frequency) {
        // The rows are allocated before the limit is set, since afterwards the address space can't
        // grow.
        Row x(n), y(n), real(n);
        for (std::int64_t j = 0; j < n; ++j) {
            // j is 64 bits wide because j * frequency passes 12 * 10^9. Taking it modulo n in
            // integers keeps the angle exact up to the final rounding.
            const double angle = 2 * std::numbers::pi * static_cast<double>(j * frequency % n) / n;
            x[j] = real[j] = std::cos(angle);
            y[j] = std::sin(angle);
        }
        const rlimit none{0, RLIM_INFINITY};
        setrlimit(RLIMIT_AS, &none);
        // If a workspace can still be had, the limit has no effect and the rest would prove
        // nothing, so status 3 tells the parent to let it pass.
        if (fourier::Transform(fourier::Values::complex, n, 1)) std::exit(3);
        ErrorRecord fail;
        c06ecc(n, x.data(), y.data(), &fail);
        if (fail.code != XE_NOERROR) std::exit(4);
        c06eac(n, real.data(), &fail);
        if (fail.code != XE_NOERROR) std::exit(5);
        // n terms of size 1, divided by sqrt n, add up to sqrt n = 1024. The cosine splits into
        // two waves of half the height, and slot 12345, below n / 2, holds the real part of one of
        // them: 512.
        const double height = std::sqrt(static_cast<double>(n));
        x[frequency] -= height;
        real[frequency] -= height / 2;
        for (const Row* rest : {&x, &y, &real})
            for (const double value : *rest)
                if (!(std::fabs(value) < 1e-9)) std::exit(6);
        std::exit(0);
    };
    // An emulator doesn't limit the memory of its programs.
    const auto right_or_unlimited = [](int status) {
        return WIFEXITED(status) && (WEXITSTATUS(status) == 0 || WEXITSTATUS(status) == 3);
    };
    // The body runs in a child process, so the memory limit ends with it and doesn't reach the
    // other tests.
    EXPECT_EXIT(peak_without_memory(1 << 20, 12345), right_or_unlimited, "");
}
#endif
