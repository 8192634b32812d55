/*
 * Makes a library call again and again under spoiled conditions and reports to gtest what goes
 * wrong. sweep() hands the call to try_everything(), which runs Trials in a forked child, or,
 * while compare_vector_units() is at work, to compare_units(). Both go through run(), which makes
 * the call once in a new thread and returns an Outcome to judge. They share global state: answers
 * steers what the caller's functions return, comparing_units sets the mode and the problem size,
 * and called collects the names for uncovered(), which therefore has to come after the sweeps, in
 * the same process.
 */
#include "sweep/sweep.hpp"

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <set>
#include <sstream>
#include <thread>

#include "frame/vector_unit.hpp"
#include "sweep/core/memory.hpp"

namespace xel::sweep {
namespace {

constexpr unsigned patience = 60;  // seconds for all that one function is put to

std::set<std::string> called;
bool comparing_units = false;

// ---- What the caller's functions answer ----

struct Answers {
    int sound = -1;  // how many are right; -1: all
    double then = 0.0;
};
// Set by run() before its thread starts and counted down in that thread, which is why it can't be
// thread_local.
Answers answers;

// ---- One call ----

struct Outcome {
    enum class Ending { success, failure, exit } ending = Ending::success;
    std::vector<Result> results;  // of each argument, and at last the function's own
    Memory memory;
};

// In a thread of its own, so that it finds nothing that an earlier call has kept, and leaves nothing behind.
Outcome run(const Call& call, Answers given = {}, long failing_allocation = -1)
{
    Outcome outcome;
    answers = given;
    outcome.results.resize(call.arguments.size() + 1);
    outcome.memory.failing = failing_allocation;
    std::thread([&] {
        outcome.memory.begin();
        XelError fail = XEL_ERROR_INIT;
        try {
            call.run(call.reports ? &fail : nullptr, outcome.results.back());
            if (fail.code != XE_NOERROR) outcome.ending = Outcome::Ending::failure;
        } catch (const Exit&) {
            outcome.ending = Outcome::Ending::exit;
        }
        for (std::size_t i = 0; i < call.arguments.size(); ++i) {
            call.arguments[i]->store_result(outcome.results[i]);
            call.arguments[i]->free();
        }
    }).join();
    return outcome;
}

void reset(const Call& call)
{
    for (Argument* const argument : call.arguments) argument->reset();
}

// ---- Judgement ----

bool same_bits(const Outcome& a, const Outcome& b)
{
    return std::equal(a.results.begin(), a.results.end(), b.results.begin(),
                      [](const Result& x, const Result& y) { return x.bits == y.bits; });
}

bool has_numbers(const Outcome& a)
{
    return std::any_of(a.results.begin(), a.results.end(), [](const Result& r) { return !r.numbers.empty(); });
}
bool all_finite(const Outcome& a)
{
    return std::all_of(a.results.begin(), a.results.end(), [](const Result& r) {
        return std::all_of(r.numbers.begin(), r.numbers.end(), [](double x) { return std::isfinite(x); });
    });
}
bool close(const Outcome& a, const Outcome& b)
{
    // Each result has its own scale: where the largest number of a is 2, those of b may be off by
    // up to 0.0002.
    return std::equal(a.results.begin(), a.results.end(), b.results.begin(), [](const Result& x, const Result& y) {
        double largest = 0.0, difference = 0.0;
        for (std::size_t i = 0; i < x.numbers.size(); ++i) {
            largest = std::max(largest, std::fabs(x.numbers[i]));
            difference = std::max(difference, std::fabs(x.numbers[i] - y.numbers[i]));
        }
        return difference <= 1e-4 * largest;
    });
}

// ---- All that a function is put to ----

// What the child process tells, also when it doesn't live to the end.
struct Notes {
    int trial;
    char what[256];
    char faults[4096];
};

class Trials {
public:
    Trials(const Call& call, Notes& notes, int first) : call_(call), notes_(notes), first_(first) {}

    // The order of trials has to be the same in each child, as a trial is known by its number
    // alone.
    void run_all()
    {
        begin("the sound call");
        reset(call_);
        sound_ = run(call_);
        if (call_.reports && sound_.ending != Outcome::Ending::success) fault("fails");
        check_memory(sound_);
        fail_allocations();
        for (std::size_t i = 0; i < call_.arguments.size(); ++i) spoil_argument(i);
        spoil_answers();
    }

private:
    // Whether this trial is still to be made.
    bool begin(const std::string& what)
    {
        // The sound call is always made, since later trials are judged by it. With first_ = 3,
        // trial 1 runs, 2 and 3 are skipped, 3 being the one that ended the last child, and 4 is
        // the next to run.
        if (trial_++ < first_ && trial_ > 1) return false;
        notes_.trial = trial_;
        std::snprintf(notes_.what, sizeof notes_.what, "%s", what.c_str());
        return true;
    }
    void fault(const char* what)
    {
        const std::size_t length = std::strlen(notes_.faults);
        std::snprintf(notes_.faults + length, sizeof notes_.faults - length, "%s: %s %s\n", call_.name, notes_.what,
                      what);
    }
    void check_memory(const Outcome& outcome)
    {
        if (outcome.memory.kept != 0) fault("leaves memory behind");
        if (outcome.memory.would_abort) fault("would end the process, as a thread's destructors can't be registered");
    }

    void fail_allocations()
    {
        for (long k = 0; k < sound_.memory.allocations; ++k) {
            if (!begin("without memory at allocation " + std::to_string(k + 1))) continue;
            reset(call_);
            const Outcome outcome = run(call_, {}, k);
            check_memory(outcome);
            // To fail or exit is a fair answer to missing memory; to succeed is one only with the
            // sound numbers.
            if (outcome.ending == Outcome::Ending::success && !close(outcome, sound_))
                fault("succeeds with another result");
        }
    }
    void spoil_argument(std::size_t i)
    {
        Argument& argument = *call_.arguments[i];
        for (int k = 0; !argument.trusted && k < argument.variants(); ++k) {
            reset(call_);
            // Taken even if the trial is then skipped, as its description comes from here.
            const std::string what = argument.take_variant(k);
            if (begin("with argument " + std::to_string(i + 1) + " (" + what + ")"))
                judge(run(call_), argument.judged && what.find("NaN") != std::string::npos);
        }
    }
    void spoil_answers()
    {
        // Spoils the answers from the first on, or after five right ones. A function that calls
        // nothing back gives the sound result again, which judge() lets pass.
        for (const int sound : {0, 5})
            for (const double then : {double(NAN), double(INFINITY)}) {
                if (!begin("with answers that become " + std::to_string(then) + " after " + std::to_string(sound)))
                    continue;
                reset(call_);
                judge(run(call_, {sound, then}), std::isnan(then));
            }
    }
    // Infinities and other values may have finite results that are right, a NaN can't.
    void judge(const Outcome& outcome, bool has_nan)
    {
        check_memory(outcome);
        if (has_nan && outcome.ending == Outcome::Ending::success && has_numbers(outcome) && all_finite(outcome) &&
            !close(outcome, sound_))
            fault("succeeds with a finite result that isn't that of the sound call");
    }

    const Call& call_;
    Notes& notes_;
    const int first_;  // those before it are known
    int trial_ = 0;
    Outcome sound_;
};

// What a kernel says about its arguments is no news here.
void silence_library() { stdout = stderr = std::fopen("/dev/null", "w"); }

void try_everything(const Call& call)
{
    // Shared, so that what the child wrote is still there for the parent after a crash.
    void* const shared = mmap(nullptr, sizeof(Notes), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    ASSERT_NE(shared, MAP_FAILED);
    Notes& notes = *new (shared) Notes{};
    for (bool ended = false; !ended;) {
        // Empties the buffers before they are copied into the child, or their text could come out
        // twice.
        std::fflush(nullptr);
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0) {
            silence_library();
            alarm(patience);
            // notes.trial is 0 for the first child and afterwards the trial that ended the last
            // one. It is passed by value because begin() overwrites it.
            Trials(call, notes, notes.trial).run_all();
            // Skips the exit handlers and static destructors, which belong to the parent's test
            // run.
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        ended = WIFEXITED(status) && WEXITSTATUS(status) == 0;
        if (ended) break;
        const bool late = WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM;
        ADD_FAILURE() << call.name << ": " << notes.what << (late ? " doesn't end" : " crashes");
        // If the sound call itself ends the child, a new one would likely end the same way, as
        // that trial is never skipped.
        if (notes.trial <= 1) break;
    }
    if (notes.faults[0] != '\0') ADD_FAILURE() << notes.faults;
    munmap(shared, sizeof(Notes));
}

void compare_units(const Call& call)
{
    Outcome first;
    // Runs in this process, with width 8 first as the one the others are held to, bit for bit.
    for (const int width : {8, 4, 2}) {
        chosen_vector_width = width;
        reset(call);
        const Outcome outcome = run(call);
        if (width == 8) first = outcome;
        else EXPECT_TRUE(same_bits(outcome, first)) << call.name << " with vectors of " << width;
    }
    chosen_vector_width = 0;
}

}  // namespace

// ---- For the lines ----

Integer order() { return comparing_units ? 75 : 4; }

// With sound = 5, five calls give x back, and from the sixth on they return then. Below 0 nothing
// is counted and x comes back each time.
double answer(double x)
{
    if (answers.sound == 0) return answers.then;
    if (answers.sound > 0) --answers.sound;
    return x;
}

// The same numbers on each call, with real parts from 1 to below 2, so never 0: the first two are
// 1.618034 and 1.236068.
Values numbers(Integer n)
{
    Values values;
    for (Integer i = 0; i < n; ++i)
        values.elements.push_back({1.0 + std::fmod(0.618034 * (i + 1), 1.0), std::fmod(0.41421 * i, 1.0)});
    return values;
}
Values general(Integer m, Integer n)
{
    auto a = test::random_matrix<Complex>(m, n);
    for (Integer i = 0; i < std::min(m, n); ++i) a(i, i).re += 2.0 * std::sqrt(double(std::max(m, n)));
    return {a.elements};
}
Values definite(Integer n) { return {test::definite_matrix<Complex>(test::Kind::random, n).elements}; }
Values triangle(Integer n)
{
    Values a = general(n, n);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < i; ++j) a.elements[std::size_t(i) * n + j] = {0.0, 0.0};
    return a;
}

// ---- The sweep itself ----

void sweep(const Call& call)
{
    called.insert(call.name);
    if (comparing_units) compare_units(call);
    else try_everything(call);
}

// Counts as called, so that uncovered() doesn't name it.
void leave_out(const char* name, const char*) { called.insert(name); }

std::string uncovered(std::initializer_list<const char*> headers)
{
    std::string missing;
    for (const char* const header : headers) {
        std::ifstream file(std::string(XEL_INCLUDE "/xel/") + header + ".h");
        if (!file) missing += std::string("(no header ") + header + ") ";
        std::stringstream text;
        text << file.rdbuf();
        const std::string declarations = text.str();
        for (std::size_t at = declarations.find("XEL_API "); at != std::string::npos;
             at = declarations.find("XEL_API ", at + 1)) {
            // In XEL_API void f(int), the name stands between the last blank or star and the
            // bracket. A semicolon that comes before any bracket shows that there are no
            // parameters.
            const std::size_t end = declarations.find_first_of("(;", at);
            if (declarations[end] == ';') continue;  // data
            const std::size_t begin = declarations.find_last_of(" *", end) + 1;
            const std::string name = declarations.substr(begin, end - begin);
            if (!called.contains(name)) missing += name + ' ';
        }
    }
    return missing;
}

void compare_vector_units(void (*lines)())
{
    // Set before lines() runs, as the lines may size their arguments by order().
    comparing_units = true;
    lines();
    comparing_units = false;
}

}  // namespace xel::sweep
