// Events of the Adams suite: each zero of each function is reported once, in order, for what it is.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <random>
#include <utility>
#include <vector>

#include "ode/adams_integration.hpp"

using xel::test::AdamsIntegration;

namespace {

constexpr double pi = 3.14159265358979323846;

using EventFunction = std::function<double(double)>;

// The suite's g callback: k counts from 1, and user_data must point to a vector of at least k
// functions. The solution and its derivative are ignored, so the place of an event depends on t
// alone.
double event(Integer, double t, const double[], const double[], Integer k, Xel_Comm* comm)
{
    ++comm->nfun;
    return (*static_cast<const std::vector<EventFunction>*>(comm->user_data))[k - 1](t);
}

// One event as reported by a return of go_to. A singularity carries function 0, which can't clash
// with a real function since those count from 1.
struct Event {
    Integer function;
    double t;
    Integer kind;
};

// All events between from and to, with points of output in between; t is NaN for a singularity.
std::vector<Event> find_events(const std::vector<EventFunction>& functions, double from, double to, bool close = false,
                               int points = 1, double hmax = 0.0)
{
    AdamsIntegration i(from);
    // The cast only serves the type of user_data: event reads the vector through a const pointer.
    // The caller's vector has to outlive the integration, which ends with this call.
    i.comm.user_data = const_cast<std::vector<EventFunction>*>(&functions);
    i.g = event;
    i.neqg = static_cast<Integer>(functions.size());
    i.close_roots = close;
    i.hmax = hmax;
    i.max_step = 1000000;
    EXPECT_EQ(i.set_up(), XE_NOERROR) << i.fail.message;
    std::vector<Event> events;
    for (int k = 1; k <= points; ++k) {
        // The last point is to itself, not the computed value, which rounding could move off it.
        // From 0 to 4 with 3 points the stops are 4/3, 8/3 and exactly 4.
        const double tout = k == points ? to : from + (to - from) * k / points;
        // go_to may return at an event before tout, so it is called until t equals tout exactly.
        // The cap of 300 events ends a run that tells events without getting on; the callers then
        // fail on the number of events.
        while (i.t != tout && events.size() < 300) {
            const Integer code = i.go_to(tout);
            // A singular point is an expected result here and the integration goes on behind it.
            // Any other code but XE_NOERROR fails the test.
            if (code == XE_SINGULAR_POINT) events.push_back({0, std::nan(""), 0});
            else EXPECT_EQ(code, XE_NOERROR) << i.fail.message;
            if (code == XE_NOERROR && i.opt.at_root) events.push_back({i.opt.root_index, i.t, i.opt.root_kind});
            // Checked after each return, so stopping at events or singular points must not spoil
            // the solution itself.
            EXPECT_LT(i.error(), 1e-4);
        }
    }
    return events;
}

// Its t is not compared: the loop over the found events goes on to the next one as soon as the
// expected function is 0.
constexpr Event singularity{0, 0.0, 0};

TEST(AdamsEvents, AreFoundForWhatTheyAre)
{
    // Events are listed by ascending t. The rows show the kinds: 1 for a plain change of sign,
    // however steep, 2 for a zero that is only touched, 3 for a flat crossing like a cube, 4 for a
    // jump.
    const struct {
        const char* what;
        std::vector<EventFunction> g;
        double from, to;
        bool close;
        std::vector<Event> events;
    } cases[] = {
        {"simple", {[](double t) { return std::sin(t); }}, 0.5, 7.0, false, {{1, pi, 1}, {1, 2 * pi, 1}}},
        {"of two functions",
         {[](double t) { return std::sin(t); }, [](double t) { return std::cos(t); }},
         0.5,
         5.0,
         false,
         {{2, pi / 2, 1}, {1, pi, 1}, {2, 1.5 * pi, 1}}},
        {"at the start", {[](double t) { return t - 0.5; }}, 0.5, 2.0, false, {{1, 0.5, 1}}},
        {"at the end", {[](double t) { return t - 2.0; }}, 0.5, 2.0, false, {{1, 2.0, 2}}},
        {"at the end, downwards", {[](double t) { return 2.0 - t; }}, 0.5, 2.0, false, {{1, 2.0, 2}}},
        {"at t = 0", {[](double t) { return t; }}, -1.0, 1.0, false, {{1, 0.0, 1}}},
        {"near t = 0", {[](double t) { return t - 1e-20; }}, -1.0, 1.0, false, {{1, 0.0, 1}}},
        {"flat", {[](double t) { return std::pow(t - 1.1, 3); }}, 0.0, 3.0, false, {{1, 1.1, 3}}},
        {"steep", {[](double t) { return std::tanh(1e6 * (t - 1.3)); }}, 0.0, 3.0, false, {{1, 1.3, 1}}},
        {"a jump", {[](double t) { return t < 1.3 ? -1.0 : 1.0; }}, 0.0, 3.0, false, {{1, 1.3, 4}}},
        {"a pole", {[](double t) { return 1.0 / (t - 1.1); }}, 0.0, 3.0, false, {singularity}},
        {"poles and zeros",
         {[](double t) { return std::tan(t); }},
         0.5,
         6.0,
         false,
         {singularity, {1, pi, 1}, singularity}},
        {"not a number from 1 on",
         {[](double t) { return t > 1.0 ? std::nan("") : 1.0; }},
         0.5,
         3.0,
         false,
         {singularity}},
        {"touching", {[](double t) { return (t - 1.3) * (t - 1.3); }}, 0.0, 3.0, true, {{1, 1.3, 2}}},
        {"touching at t = 0", {[](double t) { return t * t; }}, -1.0, 2.0, true, {{1, 0.0, 2}}},
        {"touching smoothly", {[](double t) { return 1.0 - std::sin(t); }}, 0.0, 3.0, true, {{1, pi / 2, 2}}},
        {"touching between unequal slopes",
         {[](double t) { return (t - 1.3) * (t - 1.3) * (1.0 + 0.3 * std::sin(t)); }},
         0.0,
         3.0,
         true,
         {{1, 1.3, 2}}},
        {"a close pair",
         {[](double t) { return (t - 1.7) * (t - 1.7) - 1e-6; }},
         0.0,
         3.0,
         true,
         {{1, 1.699, 1}, {1, 1.701, 1}}},
        {"a pair almost in one",
         {[](double t) { return (t - 1.7) * (t - 1.7) - 1e-12; }},
         0.0,
         3.0,
         true,
         {{1, 1.699999, 1}, {1, 1.700001, 1}}},
        {"a narrow miss", {[](double t) { return (t - 1.7) * (t - 1.7) + 1e-6; }}, 0.0, 3.0, true, {}},
        {"a pair between others",
         {[](double t) { return std::sin(3.0 * t + 0.5); }, [](double t) { return (t - 1.2) * (t - 1.2) - 1e-6; }},
         0.0,
         3.0,
         true,
         {{1, (pi - 0.5) / 3, 1}, {2, 1.199, 1}, {2, 1.201, 1}, {1, (2 * pi - 0.5) / 3, 1}, {1, pi - 0.5 / 3, 1}}},
    };
    for (const auto& c : cases)
        for (const bool backwards : {false, true}) {
            SCOPED_TRACE(c.what + std::string(backwards ? ", backwards" : ""));
            const auto found =
                backwards ? find_events(c.g, c.to, c.from, c.close) : find_events(c.g, c.from, c.to, c.close);
            // This has to be an ASSERT, because the loop below uses the number of found events to
            // index the expected ones.
            ASSERT_EQ(found.size(), c.events.size());
            for (std::size_t k = 0; k < found.size(); ++k) {
                // Backwards the events come in reverse: of three, the first found is compared with
                // the expected one at index 2.
                const Event& expected = c.events[backwards ? found.size() - 1 - k : k];
                EXPECT_EQ(found[k].function, expected.function);
                if (expected.function == 0) continue;
                // Only a plain crossing can be placed to nearly all digits. Around a double zero g
                // grows with the square of the distance, so 1e-8 beside it the value is about
                // 1e-16, as small as rounding errors of numbers near 1.
                EXPECT_NEAR(found[k].t, expected.t, expected.kind == 1 ? 1e-13 : 1e-7);
                // An end of the range is a sample; elsewhere the zero is looked for.
                const bool at_end = expected.t == c.from || expected.t == c.to;
                // Both ends are exempt since they change places when the case runs backwards.
                EXPECT_TRUE(at_end || found[k].kind == expected.kind) << found[k].kind;
            }
        }
}

// Steps may end anywhere beside the place, also right behind it.
TEST(AdamsEvents, TouchingZeroIsSeenWhereverAStepEnds)
{
    // The places run from 0.8 to 1.79, well inside the range from 0.3 to 2.5.
    for (int k = 0; k < 100; ++k) {
        const double place = 0.8 + 0.01 * k;
        // The cosine falls all the way from 0.3 to 2.5, so it equals cos(place) just once and the
        // square has a single zero.
        const auto cosine = [place](double t) { return std::pow(std::cos(t) - std::cos(place), 2); };
        const auto rounded = [place](double t) { return 1.0 - std::cos(t - place); };  // 0 for all t close to the place
        // The factor stays between 0.7 and 1.3: it makes the two flanks unequal but adds no zero.
        const auto uneven = [place](double t) { return std::pow(t - place, 2) * (1.0 + 0.3 * std::sin(5.0 * t)); };
        for (const EventFunction& g : {EventFunction(cosine), EventFunction(rounded), EventFunction(uneven)}) {
            const auto found = find_events({g}, 0.3, 2.5, true);
            ASSERT_EQ(found.size(), 1u) << place;
            // A closer match can't be asked of the rounded function, as its computed value is 0 up
            // to about 1e-8 on either side of the place.
            EXPECT_NEAR(found[0].t, place, 1e-7);
            EXPECT_EQ(found[0].kind, 2) << place;
        }
    }
}

// Around the regular events, samples of the other function crowd together.
TEST(AdamsEvents, AClosePairIsSeenBetweenRegularEvents)
{
    for (int k = 0; k < 100; ++k) {
        // The pair lies at place - 0.01 and place + 0.01, an odd number of hundredths, while the
        // regular zeros lie at multiples of 0.5, an even number. So they never coincide, but at
        // place = 1.5 the regular zero sits between the pair at 1.49 and 1.51.
        const double place = 0.8 + 0.02 * k;
        const auto pair = [place](double t) { return std::pow(t - place, 2) - 1e-4; };
        const auto regular = [](double t) { return std::sin(2.0 * pi * t); };
        const auto found = find_events({pair, regular}, 0.3, 3.8, true);
        EXPECT_EQ(std::count_if(found.begin(), found.end(), [](const Event& e) { return e.function == 1; }), 2)
            << place;
        // The sine has 7 zeros between 0.3 and 3.8, from 0.5 to 3.5 in steps of 0.5; with the pair
        // that makes 9.
        EXPECT_EQ(found.size(), 9u) << place;
    }
}

// Told at the start, and once more as doubtful; then never again.
TEST(AdamsEvents, FunctionThatStaysAtZeroLetsTheIntegrationGoOn)
{
    const auto found = find_events({[](double) { return 0.0; }}, 0.5, 3.0);
    ASSERT_EQ(found.size(), 2u);
    EXPECT_EQ(found[0].t, 0.5);
    // The second report may come only a tiny way behind the start. As just two events are found in
    // all, the rest of the way to 3.0 passes in silence.
    EXPECT_NEAR(found[1].t, 0.5, 1e-7);
    EXPECT_EQ(found[1].kind, 4);

    // The same for a short while, where zeros are looked for between the ends of steps.
    for (const auto& [place, half] : {std::pair{0.963, 2e-5}, {0.7537, 1e-7}}) {
        // fmax cuts the distance off at 0, so the function is exactly 0 over a stretch of 2 *
        // half, for the first pair from 0.96298 to 0.96302, and rises as a square on both sides.
        const auto contact = [=](double t) { return std::pow(std::fmax(std::fabs(t - place) - half, 0.0), 2); };
        EXPECT_LE(find_events({contact}, -2.0, 2.5, true).size(), 2u) << place;
    }
}

// Random trigonometric polynomials change their sign at the same places whoever looks; with steps shorter than the
// distance between two zeros none may be missed.
TEST(AdamsEvents, NoneIsMissedAndNoneReportedTwice)
{
    // With a fixed seed the sequence is the same in each run, so the trial number in the trace is
    // enough to find a failing case again.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> uniform(-1.0, 1.0);
    for (int trial = 0; trial < 60; ++trial) {
        SCOPED_TRACE(trial);
        std::vector<EventFunction> functions;
        const int count = 1 + trial % 3;
        for (int k = 0; k < count; ++k) {
            // Separate declarators are evaluated from left to right, so the order of the four
            // draws is fixed. As arguments of one call it would not be.
            const double a = uniform(random), b = uniform(random), c = uniform(random), d = uniform(random);
            functions.push_back(
                [=](double t) { return a + b * std::sin(2.0 * t) + c * std::cos(3.0 * t) + d * std::sin(5.0 * t); });
        }
        std::vector<double> expected;
        double nearest = 1.0;
        for (const EventFunction& g : functions) {
            // Lies so far back that the first zero of a function can't lower nearest, which starts
            // at 1.0. Distances are taken within one function only, not between zeros of different
            // ones.
            double last = -10.0;
            // The reference is a plain scan for changes of sign. It stores the left end of the
            // cell, up to 1e-4 before the zero, which the tolerance of 2e-4 below allows for.
            for (double t = 0.0; t < 4.0; t += 1e-4) {
                if ((g(t) > 0.0) == (g(t + 1e-4) > 0.0)) continue;
                expected.push_back(t);
                nearest = std::min(nearest, t - last);
                last = t;
            }
        }
        // The zeros were gathered function by function, but the integration tells them in the
        // order of t.
        std::sort(expected.begin(), expected.end());
        const bool backwards = trial % 2 == 1;
        // The trials mix direction, search for close events and 1 to 7 points of output. With hmax
        // at 0.9 of the smallest distance, say 0.18 for 0.2, no step can span two zeros of one
        // function, so each zero shows as a change of sign even without the close search.
        const auto found = find_events(functions, backwards ? 4.0 : 0.0, backwards ? 0.0 : 4.0, trial % 5 == 0,
                                       1 + trial % 7, 0.9 * nearest);
        ASSERT_EQ(found.size(), expected.size());
        for (std::size_t k = 0; k < found.size(); ++k)
            EXPECT_NEAR(found[k].t, expected[backwards ? found.size() - 1 - k : k], 2e-4);
    }
}

TEST(AdamsEvents, OfSeveralFunctionsAtOnceAreAllShown)
{
    // The first two share the zero at pi but cross it in opposite directions; the third has none
    // before 4.0.
    const std::vector<EventFunction> functions = {[](double t) { return std::sin(t); },
                                                  [](double t) { return -2.0 * std::sin(t); },
                                                  [](double t) { return t - 10.0; }};
    AdamsIntegration i(0.5);
    i.comm.user_data = const_cast<std::vector<EventFunction>*>(&functions);
    i.g = event;
    i.neqg = 3;
    i.set_up();
    ASSERT_EQ(i.go_to(4.0), XE_NOERROR);
    EXPECT_NEAR(i.t, pi, 1e-13);
    // The sign tells the direction: at pi the sine falls, its negative multiple rises, and the
    // third function has no event.
    EXPECT_EQ(i.opt.ev_state[0], -1);
    EXPECT_EQ(i.opt.ev_state[1], 1);
    EXPECT_EQ(i.opt.ev_state[2], 0);
    EXPECT_NEAR(i.opt.ev_values[2], pi - 10.0, 1e-12);
    // The event at pi must not be told again when the integration goes on from it.
    ASSERT_EQ(i.go_to(4.0), XE_NOERROR);
    EXPECT_FALSE(i.opt.at_root);
}

// The rest of the way to tcrit is too short for a step. The last of the functions with an event there is told.
TEST(AdamsEvents, AreSeenRightBehindTheLastStep)
{
    AdamsIntegration i(1.0);
    i.crit = TRUE;
    // The next double after 1.0, so there is no number between start and tcrit at which a step
    // could end.
    i.tcrit = std::nextafter(1.0, 2.0);
    // On this smallest of ways the first function jumps from -1 to 1, the second goes from just
    // below 0 to exactly 0, and the third does nothing. The second refers to i, which must
    // therefore be declared before it.
    const std::vector<EventFunction> functions = {[](double t) { return t > 1.0 ? 1.0 : -1.0; },
                                                  [&](double t) { return t - i.tcrit; }, [](double) { return 1.0; }};
    i.comm.user_data = const_cast<std::vector<EventFunction>*>(&functions);
    i.g = event;
    i.neqg = 3;
    i.set_up();
    ASSERT_EQ(i.go_to(i.tcrit), XE_NOERROR) << i.fail.message;
    EXPECT_EQ(i.t, i.tcrit);
    EXPECT_TRUE(i.opt.at_root);
    EXPECT_EQ(i.opt.root_index, 2);
    EXPECT_EQ(i.opt.root_kind, 1);
    // Here 1 marks the upward change of sign and 2 the function that is exactly 0 at the point
    // reached.
    EXPECT_EQ(std::vector<Integer>(i.opt.ev_state, i.opt.ev_state + 3), (std::vector<Integer>{1, 2, 0}));
}

// y[0]' = y[1], y[1]' = pull; each event turns the speed y[1].
struct Motion {
    // Constant acceleration. As g sees y and not t, the place of an event follows from the
    // computed solution, and turn alters that solution in place.
    double pull;
    std::function<double(const double y[])> g;
    std::function<void(double y[])> turn;
};

// How many events are told, with a restart after each, until t = 3 or most.
int count_events(Motion motion, double place, double speed, int most)
{
    AdamsIntegration i(0.0);
    i.y[0] = place;
    i.y[1] = speed;
    i.comm.user_data = &motion;
    // Neither lambda captures anything; both reach the motion through user_data, which points to
    // this function's own copy.
    i.f = [](Integer, double, const double y[], double yp[], Xel_Comm* comm) {
        yp[0] = y[1];
        yp[1] = static_cast<const Motion*>(comm->user_data)->pull;
    };
    i.g = [](Integer, double, const double y[], const double[], Integer, Xel_Comm* comm) {
        return static_cast<const Motion*>(comm->user_data)->g(y);
    };
    i.neqg = 1;
    int events = 0;
    // The order matters: set_up has to take in the restart before go_to is called again. A failure
    // of either ends the loop, as does reaching 3.0 without an event.
    while (i.t != 3.0 && events < most && i.set_up() == XE_NOERROR && i.go_to(3.0) == XE_NOERROR) {
        if (!i.opt.at_root) continue;
        ++events;
        motion.turn(i.y);
        // turn has made the solution jump, and a multistep method must not go on from values
        // before the jump.
        i.state = Xel_ReStart;
    }
    // Tells a loop that ended by an error from one that ended by its count or at t = 3.
    EXPECT_EQ(i.fail.code, XE_NOERROR) << i.fail.message;
    return events;
}

// A tank that leaks slowly is still full to all digits when its valve has closed.
TEST(AdamsEvents, AreToldOnceWhereTheFunctionTurnsBackSlowly)
{
    for (int k = 0; k < 50; ++k) {
        const double rate = 1.0 + 0.1 * k;
        for (const double leak : {1e-3, 1e-5, 1e-7}) {
            // At rate 1 the tank is full at t = 1 and with a leak of 1e-7 has lost only 2e-7 by t
            // = 3. A second report would open the valve again and lead to more events, up to the
            // limit of 20.
            const Motion tank{0.0, [](const double y[]) { return y[0] - 1.0; },
                              [=](double y[]) { y[1] = y[1] > 0.0 ? -leak * rate : rate; }};
            EXPECT_EQ(count_events(tank, 0.0, rate, 20), 1) << rate << ' ' << leak;
        }
    }
}

TEST(AdamsEvents, AreToldHoweverSoonTheyFollowARestart)
{
    // Puts the ball exactly on the zero of g with half the speed upwards. Each flight lasts half
    // as long as the one before: dropped from 1.0 it first lands after 0.45, and the flight before
    // the 15th landing takes only about 5.5e-5.
    const auto bounce = [](double y[]) { y[0] = 0.0, y[1] *= -0.5; };
    const Motion ball{-9.81, [](const double y[]) { return y[0]; }, bounce};
    // The same ball, but g jumps between 1 and -3 and is never 0; on the floor itself it counts as
    // below.
    const Motion seen_by_its_side{-9.81, [](const double y[]) { return y[0] > 0.0 ? 1.0 : -3.0; }, bounce};
    // The level depends on the direction: 1.0 going up, 1e-9 less going down. The way down at
    // speed 0.01 takes 1e-7, the way up at speed 1 only 1e-9.
    const Motion in_a_narrow_band{0.0, [](const double y[]) { return y[0] - (y[1] > 0.0 ? 1.0 : 1.0 - 1e-9); },
                                  [](double y[]) { y[1] = y[1] > 0.0 ? -0.01 : 1.0; }};
    for (int k = 0; k < 20; ++k) {
        EXPECT_EQ(count_events(ball, 1.0 + 0.1 * k, 0.0, 15), 15) << k;
        EXPECT_EQ(count_events(seen_by_its_side, 1.0 + 0.1 * k, 0.0, 15), 15) << k;
        EXPECT_EQ(count_events(in_a_narrow_band, 0.02 * k, 1.0, 15), 15) << k;
    }
}

TEST(AdamsEvents, FunctionsMayChange)
{
    std::vector<EventFunction> functions = {[](double t) { return t - 1.0; }};
    AdamsIntegration i(0.5);
    i.comm.user_data = &functions;
    i.g = event;
    i.neqg = 1;
    i.set_up();
    ASSERT_EQ(i.go_to(4.0), XE_NOERROR);
    EXPECT_NEAR(i.t, 1.0, 1e-14);

    // The new function is zero just here: that is told once.
    functions = {[t = i.t](double s) { return s - t; }, [](double t) { return t - 2.0; }};
    i.neqg = 2;
    // A changed number of functions is refused until alter_g announces it.
    EXPECT_EQ(i.set_up(), XE_NEQG_CHANGED);
    i.alter_g = TRUE;
    ASSERT_EQ(i.set_up(), XE_NOERROR);
    ASSERT_EQ(i.set_up(), XE_NOERROR);  // another change of the settings doesn't hide the first one
    const double before = i.t;
    ASSERT_EQ(i.go_to(4.0), XE_NOERROR);
    // The event is told without a step: t must be exactly where it was.
    EXPECT_EQ(i.t, before);
    EXPECT_EQ(i.opt.root_index, 1);
    ASSERT_EQ(i.go_to(4.0), XE_NOERROR);
    EXPECT_NEAR(i.t, 2.0, 1e-14);
    EXPECT_EQ(i.opt.root_index, 2);

    // After a restart the event is not seen again.
    i.state = Xel_ReStart;
    ASSERT_EQ(i.set_up(), XE_NOERROR);
    ASSERT_EQ(i.go_to(4.0), XE_NOERROR);
    EXPECT_EQ(i.t, 4.0);

    // Other functions at a restart: the next event is told once.
    functions[0] = [](double t) { return t - 4.5; };
    i.state = Xel_ReStart;
    i.alter_g = TRUE;
    ASSERT_EQ(i.set_up(), XE_NOERROR);
    // The first call stops at the event, the second goes on to the output point. 4.5 is exact in
    // binary, so equality can be asked for.
    for (const double reached : {4.5, 4.75}) {
        ASSERT_EQ(i.go_to(4.75), XE_NOERROR);
        EXPECT_EQ(i.t, reached);
    }

    // The search for close events finds room for as many functions as there are now.
    functions = {[](double t) { return t - 5.0; }};
    // The passes set up 1, 5000 and 5000 functions. The close search is first prepared for one
    // function, then switched off while the number grows, and has to fit all 5000 when it comes
    // back.
    for (const bool close : {true, false, true}) {
        i.close_roots = close;
        i.alter_g = TRUE;
        i.neqg = static_cast<Integer>(functions.size());
        ASSERT_EQ(i.set_up(), XE_NOERROR);
        functions.resize(5000, functions[0]);
    }
    ASSERT_EQ(i.go_to(6.0), XE_NOERROR);
    EXPECT_NEAR(i.t, 5.0, 1e-14);
}

}  // namespace
