// Sorting and ranking beside the standard library's ways of doing the same.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <random>
#include <vector>

#include "xel/m01.h"

namespace {

// Times the library's sorts and ranking against std::sort, qsort and std::stable_sort on a million
// elements. One generator makes the records in four arrangements, and the plain numbers are the
// keys of the random one. Each benchmark wraps its sort in a lambda and gives it to measure, which
// restores the unsorted input outside the timed part.
constexpr int count = 1000000;

// The comparison reads the key alone; tag holds the starting position and adds to the bytes that a
// sort must move.
struct Record {
    double key;
    int tag;
};

// The values index pattern_names and are passed as benchmark arguments, so both lists must keep
// the same order, with random_order first and all_equal last.
enum Pattern { random_order, sorted, reversed, all_equal };
const char* const pattern_names[] = {"random", "sorted", "reversed", "equal"};

std::vector<Record> records(Pattern pattern)
{
    std::vector<Record> v(count);
    // The default seed makes the same sequence on each call, so competing sorts get equal input.
    std::mt19937 random;
    for (int i = 0; i < count; ++i)
        v[i] = {pattern == random_order ? std::uniform_real_distribution<>()(random)
                : pattern == sorted     ? i
                : pattern == reversed   ? -i
                                        : 1.0,
                i};
    return v;
}

// Called by address on both sides.
template <class Result>
[[gnu::noinline]] Result compare(const void* a, const void* b)
{
    const double x = static_cast<const Record*>(a)->key, y = static_cast<const Record*>(b)->key;
    // Gives -1, 1 or, for equal keys, 0 from the converted comparison x > y.
    return x < y ? -1 : x > y;
}

// Runs work on a fresh copy of the input each time.
template <class T, class Work>
void measure(benchmark::State& state, const std::vector<T>& input, Work work)
{
    // The copy made here has the full size already, so the assignments in the loop reuse its
    // storage.
    std::vector<T> v = input;
    for (auto _ : state) {
        // Without the pause the copying would count as sorting time.
        state.PauseTiming();
        v = input;
        state.ResumeTiming();
        work(v);
        benchmark::DoNotOptimize(v.data());
    }
}

std::vector<double> numbers()
{
    std::vector<double> v;
    for (const Record& r : records(random_order)) v.push_back(r.key);
    return v;
}

void numbers_m01cac(benchmark::State& state)
{
    measure(state, numbers(), [](auto& v) { m01cac(v.data(), v.size(), Xel_Ascending, nullptr); });
}
void numbers_std_sort(benchmark::State& state)
{
    measure(state, numbers(), [](auto& v) { std::sort(v.begin(), v.end()); });
}

void records_m01csc(benchmark::State& state)
{
    const auto pattern = static_cast<Pattern>(state.range(0));
    state.SetLabel(pattern_names[pattern]);
    measure(state, records(pattern), [](auto& v) {
        m01csc(v.data(), v.size(), sizeof(Record), sizeof(Record), compare<Integer>, Xel_Ascending, nullptr);
    });
}
void records_qsort(benchmark::State& state)
{
    const auto pattern = static_cast<Pattern>(state.range(0));
    state.SetLabel(pattern_names[pattern]);
    measure(state, records(pattern), [](auto& v) { std::qsort(v.data(), v.size(), sizeof(Record), compare<int>); });
}

void ranks_m01dsc(benchmark::State& state)
{
    // Allocated once outside the timed work and overwritten by each run.
    std::vector<Integer> ranks(count);
    measure(state, records(random_order), [&](auto& v) {
        m01dsc(v.data(), v.size(), sizeof(Record), compare<Integer>, Xel_Ascending, ranks.data(), nullptr);
    });
}
void indices_std_stable_sort(benchmark::State& state)
{
    std::vector<Integer> indices(count);
    measure(state, records(random_order), [&](auto& v) {
        // Must be done anew, since the run before left the indices sorted; its time is counted.
        std::iota(indices.begin(), indices.end(), 0);
        // Only the indices move; the comparison looks up the records through them.
        std::stable_sort(indices.begin(), indices.end(),
                         [&](Integer i, Integer j) { return compare<Integer>(&v[i], &v[j]) < 0; });
    });
}

}  // namespace

BENCHMARK(numbers_m01cac)->Unit(benchmark::kMillisecond);
BENCHMARK(numbers_std_sort)->Unit(benchmark::kMillisecond);
// DenseRange includes both ends, so this runs the four patterns 0 to 3.
BENCHMARK(records_m01csc)->DenseRange(random_order, all_equal)->Unit(benchmark::kMillisecond);
BENCHMARK(records_qsort)->DenseRange(random_order, all_equal)->Unit(benchmark::kMillisecond);
BENCHMARK(ranks_m01dsc)->Unit(benchmark::kMillisecond);
BENCHMARK(indices_std_stable_sort)->Unit(benchmark::kMillisecond);
