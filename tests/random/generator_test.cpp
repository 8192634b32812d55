// The uniform stream of a thread: its values, seeding, and saving it.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <thread>
#include <vector>

#include "random/generator.hpp"
#include "support/error_record.hpp"
#include "xel/frame.h"
#include "xel/internal/g05.h"

using namespace xel::random;
using xel::test::ErrorRecord;

namespace {

// The stream computed without digits or batches.
class PlainStream {
public:
    explicit PlainStream(std::uint64_t state) : state_(state) {}
    double next()
    {
        // The product wraps modulo 2^64, which 2^60 divides, so the remainder is still exact.
        state_ = state_ * 302875106592253 % (std::uint64_t{1} << 60);
        // A state close to 2^60 rounds to 1.0 when it becomes a double, so the result is held at
        // the largest double below 1.
        return std::min(std::ldexp(static_cast<double>(state_), -60), 1.0 - 0x1p-53);
    }

private:
    std::uint64_t state_;
};

constexpr std::uint64_t default_state = 1060485742695258666;

std::vector<double> uniforms(int n)
{
    std::vector<double> u(n);
    for (double& value : u) value = g05cac();
    return u;
}

struct SavedState {
    Integer istate[9];
    double xstate[4];
    SavedState() { g05cfc(istate, xstate); }
};

}  // namespace

TEST(Generator, EveryWayOfDrawingContinuesOneStream)
{
    g05cxc();
    PlainStream expected(default_state);
    double x[200];
    // With batches of 63 values, these sizes stop before, at and after the end of a batch. For
    // example, 1 + 1 + 61 values use up the first batch exactly, and the single draws that follow
    // begin the second.
    for (Integer n : {0, 1, 61, 1, 62, 63, 64, 0, 5, 126, 200}) {
        SCOPED_TRACE(n);
        g05fac(0.0, 1.0, n, x);
        for (Integer i = 0; i < n; ++i) ASSERT_EQ(x[i], expected.next()) << i;
        for (Integer i = 0; i < n % 7; ++i) ASSERT_EQ(g05cac(), expected.next()) << i;
    }

    // Computed with big integers.
    g05cxc();
    EXPECT_EQ(g05cac(), 0.18629807732689174);
    // One value is already drawn, so this is the millionth of the stream.
    EXPECT_EQ(uniforms(999999).back(), 0x1.d77d66675c358p-1);
}

TEST(Generator, DrawsTheSameOnEveryVectorUnit)
{
    Generator widest, narrowest;
    for (int i = 0; i < 100; ++i) {
        widest.refill();
        narrowest.refill_here();
        ASSERT_TRUE(std::ranges::equal(widest.batch, narrowest.batch)) << i;
    }
}

TEST(Generator, SeedsSkipOneValueAndIgnoreTheSign)
{
    // The state is 4 * |seed| + 2, so 123456789 gives 493827158. The magnitude of the smallest
    // Integer, 2^31, does not fit an Integer and still has to give 2^33 + 2.
    const struct {
        Integer seed;
        std::uint64_t state;
    } cases[] = {{0, 2}, {1, 6}, {-1, 6}, {123456789, 493827158}, {std::numeric_limits<Integer>::min(), 8589934594}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.seed);
        g05cbc(c.seed);
        PlainStream expected(c.state);
        expected.next();
        for (int i = 0; i < 70; ++i) ASSERT_EQ(g05cac(), expected.next()) << i;
    }
}

TEST(Generator, StaysBetweenZeroAndOne)
{
    // The states before the largest and the smallest one.
    const Integer before_largest[] = {1705, 831, 1961, 540, 171, 0, 0, 0},
                  before_smallest[] = {342, 3264, 2134, 3555, 3925, 0, 0, 0};
    const double nothing_carried[] = {256.0, 1.0, -1.0};
    // The five pieces hold half the state, highest first. One step turns them into 2^59 - 1, which
    // would round to 1.0, and below into 1, which gives 2^-59.
    g05cgz(before_largest, nothing_carried);
    EXPECT_EQ(g05cac(), 1.0 - 0x1p-53);
    g05cgz(before_smallest, nothing_carried);
    EXPECT_EQ(g05cac(), 0x1p-59);
}

TEST(Generator, ThreadsDrawTheSameStreamIndependently)
{
    g05cbc(99);
    std::vector<double> streams[8];
    std::vector<std::thread> threads;
    for (auto& stream : streams) threads.emplace_back([&stream] { stream = uniforms(100000); });
    for (auto& thread : threads) thread.join();

    // Seeding with 99 reached this thread alone; the others began with the default stream.
    EXPECT_NE(uniforms(1)[0], streams[0][0]);
    g05cxc();
    const std::vector<double> alone = uniforms(100000);
    for (const auto& stream : streams) EXPECT_EQ(stream, alone);
}

TEST(Generator, ClockSeedsDifferWithinOneSecond)
{
    // Finds the seed by its first value, so nothing may be drawn between seeding and this call. It
    // counts upward only and therefore starts below the clock. Afterwards the generator is seeded
    // with the result and one value further on.
    const auto seed_in_use = [] {
        const double u = g05cac();
        for (Integer seed = x05aac() - 2;; ++seed) {
            g05cbc(seed);
            if (g05cac() == u) return seed;
        }
    };
    g05ccc();
    const Integer first = seed_in_use();
    g05ccc();
    EXPECT_GT(seed_in_use(), first);
}

TEST(SavedState, HoldsTheLastStateInTwelveBitPieces)
{
    const auto expect = [](std::vector<Integer> istate, std::vector<double> xstate) {
        const SavedState saved;
        EXPECT_EQ(std::vector(saved.istate, saved.istate + 9), istate);
        EXPECT_EQ(std::vector(saved.xstate, saved.xstate + 4), xstate);
    };
    g05cxc();
    // istate[0] is the sum of the five pieces, and xstate[0] adds that sum over 4096 to the
    // carried values: 256 + 1 - 1 + 11268 / 4096 = 258.7509765625.
    expect({11268, 1883, 3281, 1287, 1468, 3349, 0, 0, 0}, {258.7509765625, 256.0, 1.0, -1.0});
    g05cbc(0);
    // Seeding has already skipped one value, so the pieces are those of 302875106592253, half the
    // state after 2.
    expect({4108, 1, 311, 1691, 572, 1533, 0, 0, 0}, {257.0029296875, 256.0, 1.0, -1.0});
}

TEST(SavedState, RestoresEveryCarriedValueAtEveryPlaceOfTheBatch)
{
    const auto draw = [] {
        std::vector<double> x(5);
        g05fdc(0.0, 1.0, 3, x.data());
        x[3] = g05ddc(0.0, 1.0);
        x[4] = g05dgc(0.5, 1.0, nullptr);
        x.push_back(g05cac());
        return x;
    };
    g05cxc();
    for (int place = 0; place < 130; ++place) {
        const SavedState saved;
        const auto first = draw();
        ErrorRecord fail;
        // A new thread has nothing left over from this one, so whatever draw needs must come from
        // the saved state.
        std::thread([&] {
            g05cgc(saved.istate, saved.xstate, &fail);
            EXPECT_EQ(draw(), first) << place;
        }).join();
        ASSERT_EQ(fail.code, XE_NOERROR);
        g05cgc(saved.istate, saved.xstate, &fail);
        if (place % 3 == 0) draw();
        g05cac();
    }
}

TEST(SavedState, IsRefusedOnceItHasChanged)
{
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // Changing a piece together with its sum leaves only xstate[0] to disagree. The three large
    // additions total 2^32, which a 32-bit sum loses.
    const struct {
        const char* what;
        void (*damage)(SavedState&, double nan);
    } cases[] = {
        {"a piece", [](SavedState& s, double) { ++s.istate[3]; }},
        {"a piece and its sum", [](SavedState& s, double) { ++s.istate[3], ++s.istate[0]; }},
        {"pieces whose sum wraps around",
         [](SavedState& s, double) { s.istate[3] += 1 << 30, s.istate[4] += 3 << 29, s.istate[5] += 3 << 29; }},
        {"a carried value", [](SavedState& s, double) { s.xstate[2] += 1e-12; }},
        {"a carried NaN", [](SavedState& s, double nan) { s.xstate[1] = nan; }},
        {"a check of NaN", [](SavedState& s, double nan) { s.xstate[0] = nan; }},
        {"a check of zero", [](SavedState& s, double) { s.xstate[0] = 0.0; }},
    };
    g05cbc(5);
    const double next = uniforms(1)[0];
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        g05cxc();
        SavedState saved;
        c.damage(saved, nan);
        // The saved state belongs to the default stream. Seeding again lets the last check show
        // that a refused state leaves the current stream where it was.
        g05cbc(5);
        ErrorRecord fail;
        g05cgc(saved.istate, saved.xstate, &fail);
        EXPECT_EQ(fail.code, XE_STATE_CORRUPT);
        EXPECT_EQ(g05cac(), next);
    }
}
