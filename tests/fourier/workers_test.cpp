// The exported workers: factor lists, single passes and the reordering, put together as their callers do.
#include <gtest/gtest.h>

#include "fourier/direct_sum.hpp"
#include "support/twins.hpp"
#include "xel/internal/c06.h"

using namespace xel::test;

namespace {

using List = std::vector<Integer>;

// The factor lists that the workers for one sequence need, as c06eaz fills them on construction.
// The code in fail has to be looked at before the lists are used.
struct InPlace {
    // At most 20 factors are accepted, and a zero ends each list, hence 21 slots.
    Integer passes[21], permutation[21], free[21], square_root = 0;
    ErrorRecord fail;
    explicit InPlace(Integer n) { c06eaz(n, 19, 8, passes, permutation, &square_root, free, &fail); }
};

// Copies entries up to the terminating zero, which is left out. An array without one would be read
// past its end, so this must follow a successful factorisation.
List list(const Integer* entries)
{
    List result;
    while (*entries != 0) result.push_back(*entries++);
    return result;
}

// The factor makes up for the scaling that the workers leave to their callers. Both sides carry
// rounding errors, hence twice the tolerance.
void expect_close(const Row& value, const Row& truth, double factor)
{
    Distance error;
    for (std::size_t i = 0; i < truth.size(); ++i) error.add(factor * value[i], truth[i]);
    EXPECT_LE(error.size(), 2 * tolerance(static_cast<std::int64_t>(truth.size())));
}

}  // namespace

TEST(FourierWorkers, TakeLengthsApart)
{
    // A length is square_root squared times a square-free part, which stands in the middle of the
    // permutation: 360 = 6 * 6 * 10 gives 3, 2, 10, 2, 3. The primes of that part are listed as
    // free if there are several, so 60 has 3 and 5, while 539 = 7 * 7 * 11 has none.
    const struct {
        Integer n;
        List passes, permutation;
        Integer square_root;
        List free;
    } cases[] = {
        {2, {2}, {}, 1, {}},
        {4, {1, 4}, {2, 2}, 2, {}},
        {16, {1, 1, 8, 2}, {2, 2, 2, 2}, 4, {}},
        {30, {2, 3, 5}, {}, 1, {2, 3, 5}},
        {60, {2, 3, 5, 2}, {2, 15, 2}, 2, {3, 5}},
        {64, {1, 1, 8, 1, 1, 8}, {2, 2, 2, 2, 2, 2}, 8, {}},
        {360, {3, 1, 4, 5, 2, 3}, {3, 2, 10, 2, 3}, 6, {2, 5}},
        {539, {7, 11, 7}, {7, 11, 7}, 7, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.n);
        const InPlace factors(c.n);
        ASSERT_EQ(factors.fail.code, XE_NOERROR);
        EXPECT_EQ(list(factors.passes), c.passes);
        EXPECT_EQ(list(factors.permutation), c.permutation);
        EXPECT_EQ(factors.square_root, c.square_root);
        EXPECT_EQ(list(factors.free), c.free);
    }
    EXPECT_EQ(InPlace(46).fail.code, XE_C06_FACTOR_GT);
    EXPECT_EQ(InPlace(1 << 22).fail.code, XE_C06_TOO_MANY_FACTORS);

    for (const auto& [n, radices] :
         {std::pair<Integer, List>{1, {1}}, {48, {6, 4, 2}}, {60, {6, 2, 5}}, {77, {7, 11}}, {1 << 30, List(15, 4)}}) {
        // 30 slots suffice for any 32-bit length, as 2^30 has 30 factors even when taken singly.
        // This list has a count and no terminating zero.
        Integer count, radix[30];
        c06fpz(n, &count, radix);
        EXPECT_EQ(List(radix, radix + count), radices);
    }
}

TEST(FourierWorkers, TransformOneSequenceInPlace)
{
    // 67830 and 510510 are products of different primes, which only the second phase of the reordering touches.
    for (const Integer n : {2, 3, 5, 6, 8, 11, 12, 30, 49, 64, 180, 360, 400, 539, 1729, 67830, 510510}) {
        SCOPED_TRACE(n);
        const InPlace f(n);
        // The workers leave out the factor 1 / sqrt n that the public transforms apply.
        const double scale = 1 / std::sqrt(static_cast<double>(n));
        const Row x = random_row(n, 1), y = random_row(n, 2);

        Row re = x, im = y, true_re = x, true_im = y;
        // For complex data the passes come first and leave the elements in permuted order, which
        // c06ecy then puts right.
        c06ecw(re.data(), im.data(), n, f.passes);
        c06ecy(re.data(), im.data(), n, f.permutation, f.square_root, f.free);
        c06ecc(n, true_re.data(), true_im.data(), nullptr);
        expect_close(re, true_re, scale);
        expect_close(im, true_im, scale);

        Row real = x, true_real = x;
        // Real data is reordered before its passes, the other way round from the complex and
        // Hermitian cases. With the steps exchanged, the passes would combine the wrong elements.
        c06eay(real.data(), n, f.permutation, f.square_root, f.free);
        c06eaw(real.data(), n, f.passes);
        c06eac(n, true_real.data(), nullptr);
        expect_close(real, true_real, scale);

        Row hermitian = x, true_hermitian = x;
        // The Hermitian transform runs the real one backwards, so its reordering comes last.
        c06ebw(hermitian.data(), n, f.passes);
        c06eay(hermitian.data(), n, f.permutation, f.square_root, f.free);
        c06ebc(n, true_hermitian.data(), nullptr);
        expect_close(hermitian, true_hermitian, scale);
    }
}

// Every radix, with odd and even numbers of twiddle factors, and a radix above 19.
TEST(FourierWorkers, PassesForManySequencesMakeUpTheTransforms)
{
    const Integer m = 3;
    for (const Integer n : {12, 48, 90, 154, 1225, 29 * 31}) {
        SCOPED_TRACE(n);
        Row trig(2 * n);
        c06gzc(n, trig.data(), nullptr);
        Integer count, radix[30];
        c06fpz(n, &count, radix);

        const Row x = random_row(m * n, 1), y = random_row(m * n, 2);
        Row re = x, im = y, real = x, hermitian = x;
        c06frc(m, n, re.data(), im.data(), trig.data(), nullptr);
        c06fpc(m, n, real.data(), trig.data(), nullptr);
        c06fqc(m, n, hermitian.data(), trig.data(), nullptr);

        const auto interleaved = [&](const Row& rows) {
            Row result(m * n), unused(m * n);
            // c06fuz rearranges two arrays at a time. The same rows are passed twice and the
            // second result is dropped.
            c06fuz(rows.data(), rows.data(), result.data(), unused.data(), m, n);
            return result;
        };
        Row halved = x, to_re(m * n), to_im(m * n);
        // Prepares the Hermitian rows for their passes, whose results come out at half size. The
        // factor 2 * scale in the last comparison makes up for it.
        c06fqq(halved.data(), m, n);
        Row from_re = interleaved(x), from_im = interleaved(y), from_real = from_re,
            from_hermitian = interleaved(halved);

        using ComplexPass = decltype(&c06frw);
        using RealPass = decltype(&c06fpw);
        // Indexed by radix - 2, for radices 2 to 6. Larger ones go to a general pass that is told
        // its radix.
        const ComplexPass complex_passes[] = {c06frw, c06frv, c06fru, c06frt, c06frs};
        const RealPass real_passes[] = {c06fpw, c06fpv, c06fpu, c06fpt, c06fps};
        const RealPass hermitian_passes[] = {c06fqw, c06fqv, c06fqu, c06fqt, c06fqs};
        for (Integer f = 0, before = 1; f < count; before *= radix[f++]) {
            // before is the product of the radices already done and l that of those still to come.
            // For n = 48 = 6 * 4 * 2, l is 8, 2, 1 and lanes 3, 18, 72.
            const Integer p = radix[f], l = n / before / p, lanes = m * before;
            // A pass uses (p - 1) * l entries, so its part of the table starts at n - n / before.
            // For n = 48 the starts are 0, 40 and 46, and entry 47 is left for the marker. The
            // sines lie n further on.
            const double *wr = &trig[n - n / before], *wi = wr + n;
            if (p <= 6) {
                complex_passes[p - 2](&from_re[0], &from_im[0], &to_re[0], &to_im[0], lanes, l, wr, wi);
                // The output becomes the input of the next pass. The swap must come before the
                // Hermitian pass, which borrows to_re for its output and would otherwise overwrite
                // this result.
                from_re.swap(to_re);
                from_im.swap(to_im);
                hermitian_passes[p - 2](&from_hermitian[0], &to_re[0], lanes, l, wr, wi);
            } else {
                c06frr(&from_re[0], &from_im[0], &to_re[0], &to_im[0], lanes, p, l, wr, wi);
                from_re.swap(to_re);
                from_im.swap(to_im);
                c06fqr(&from_hermitian[0], &to_re[0], lanes, p, l, wr, wi);
            }
            from_hermitian.swap(to_re);
        }
        // Real data takes the passes from last to first, so here l is the product of the radices
        // already done. Each pass still finds its own factors: for n = 48 the starts are 46, 40
        // and 0.
        for (Integer f = count - 1, l = 1; f >= 0; l *= radix[f--]) {
            const Integer p = radix[f], lanes = m * (n / l / p);
            const double *wr = &trig[n - p * l], *wi = wr + n;
            if (p <= 6) real_passes[p - 2](&from_real[0], &to_re[0], lanes, l, wr, wi);
            else c06fpr(&from_real[0], &to_re[0], lanes, p, l, wr, wi);
            from_real.swap(to_re);
        }
        const double scale = 1 / std::sqrt(static_cast<double>(n));
        expect_close(from_re, interleaved(re), scale);
        expect_close(from_im, interleaved(im), scale);
        expect_close(from_real, interleaved(real), scale);
        expect_close(from_hermitian, interleaved(hermitian), 2 * scale);
    }
}

// One pass after another of radix 3, beside both in one call.
TEST(FourierWorkers, SinglePassesAreThoseOfWholeTransforms)
{
    // 2520 is divisible by 3 times each radix tried below, from 2 to 8.
    const Integer n = 2520, three[] = {3, 0};
    const Out x(random_row(n, 1)), y(random_row(n, 2));
    Out real = x, hermitian = x, re = x, im = y;
    // The first pass is done once, here, and its result is what each single pass below starts
    // from. The expected value runs both passes in one call, and the two must agree to the last
    // bit.
    c06eaw(real.elements.data(), n, three);
    c06ebw(hermitian.elements.data(), n, three);
    c06ecw(re.elements.data(), im.elements.data(), n, three);
    const auto o = nullptr;  // the views of further slots, which aren't read

    // The last argument is the product of the radices before this pass, here 3. Each slot after
    // the first has a view and an offset: one pair for radix 2, two for radix 3.
    EXPECT_EQ(left_by(c06eav, real, n, o, 0, 3), left_by(c06eaw, x, n, List{3, 2, 0}));
    EXPECT_EQ(left_by(c06eau, real, n, o, 0, o, 0, 3), left_by(c06eaw, x, n, List{3, 3, 0}));
    EXPECT_EQ(left_by(c06eat, real, n, o, 0, o, 0, o, 0, 3), left_by(c06eaw, x, n, List{3, 4, 0}));
    EXPECT_EQ(left_by(c06eas, real, n, o, 0, o, 0, o, 0, o, 0, 3), left_by(c06eaw, x, n, List{3, 5, 0}));
    // The general pass takes the radix itself after the spacing, and no views.
    EXPECT_EQ(left_by(c06eaq, real, n, 3, 7), left_by(c06eaw, x, n, List{3, 7, 0}));
    EXPECT_EQ(left_by(c06ear, real, n, o, 0, o, 0, o, 0, o, 0, o, 0, o, 0, o, 0, 3),
              left_by(c06eaw, x, n, List{3, 8, 0}));

    // Hermitian passes work from wide spacing to narrow, so the last argument is n divided by all
    // radices up to and including this one: 2520 / 6 = 420.
    EXPECT_EQ(left_by(c06ebv, hermitian, n, o, 0, n / 6), left_by(c06ebw, x, n, List{3, 2, 0}));
    EXPECT_EQ(left_by(c06ebu, hermitian, n, o, 0, o, 0, n / 9), left_by(c06ebw, x, n, List{3, 3, 0}));
    EXPECT_EQ(left_by(c06ebt, hermitian, n, o, 0, o, 0, o, 0, n / 12), left_by(c06ebw, x, n, List{3, 4, 0}));
    EXPECT_EQ(left_by(c06ebs, hermitian, n, o, 0, o, 0, o, 0, o, 0, n / 15), left_by(c06ebw, x, n, List{3, 5, 0}));
    EXPECT_EQ(left_by(c06ebq, hermitian, n, n / 21, 7), left_by(c06ebw, x, n, List{3, 7, 0}));
    EXPECT_EQ(left_by(c06ebr, hermitian, n, o, 0, o, 0, o, 0, o, 0, o, 0, o, 0, o, 0, n / 24),
              left_by(c06ebw, x, n, List{3, 8, 0}));

    // The spacing is that of the Hermitian passes, but a slot has two views, for real and
    // imaginary parts, and one offset.
    EXPECT_EQ(left_by(c06ecv, re, im, n, o, o, 0, n / 6), left_by(c06ecw, x, y, n, List{3, 2, 0}));
    EXPECT_EQ(left_by(c06ecu, re, im, n, o, o, 0, o, o, 0, n / 9), left_by(c06ecw, x, y, n, List{3, 3, 0}));
    EXPECT_EQ(left_by(c06ect, re, im, n, o, o, 0, o, o, 0, o, o, 0, n / 12), left_by(c06ecw, x, y, n, List{3, 4, 0}));
    EXPECT_EQ(left_by(c06ecs, re, im, n, o, o, 0, o, o, 0, o, o, 0, o, o, 0, n / 15),
              left_by(c06ecw, x, y, n, List{3, 5, 0}));
    EXPECT_EQ(left_by(c06ecq, re, im, n, n / 21, 7), left_by(c06ecw, x, y, n, List{3, 7, 0}));
    EXPECT_EQ(left_by(c06ecr, re, im, n, o, o, 0, o, o, 0, o, o, 0, o, o, 0, o, o, 0, o, o, 0, o, o, 0, n / 24),
              left_by(c06ecw, x, y, n, List{3, 8, 0}));
}

TEST(FourierWorkers, StandUnderThePublicTransforms)
{
    const Integer m = 3, n = 360;
    std::vector<double> trig(2 * n);
    c06gzc(n, trig.data(), nullptr);
    List radices(30);
    Integer count;
    c06fpz(n, &count, radices.data());
    const Out x(random_row(m * n, 1)), y(random_row(m * n, 2));
    const Out<Integer> failword(1);
    // These workers get the factors and the table from their caller. They are compared exactly and
    // without a factor, so the scaling by 1 / sqrt n is already part of them.
    EXPECT_EQ(left_by(c06frx, x, y, m, n, radices, count, trig, failword),
              left_by(c06frc, m, n, x, y, trig, ErrorRecord()));
    EXPECT_EQ(left_by(c06fpx, x, m, n, radices, count, trig, failword), left_by(c06fpc, m, n, x, trig, ErrorRecord()));
    EXPECT_EQ(left_by(c06fqx, x, m, n, radices, count, trig, failword), left_by(c06fqc, m, n, x, trig, ErrorRecord()));

    // Without free factors, the first phase of the reordering is all of it.
    const InPlace f(n);
    // A square root of 1 and a list with just its terminating zero leave c06eay nothing to do in
    // its second phase.
    EXPECT_EQ(left_by(c06eax, x, n, f.permutation), left_by(c06eay, x, n, f.permutation, 1, List{0}));
    EXPECT_EQ(left_by(c06ecx, x, y, n, f.permutation), left_by(c06ecy, x, y, n, f.permutation, 1, List{0}));
}
