// One sound call of each public function, a line apiece, which is then repeated with every argument hostile in turn
// and with every allocation failing in turn. Nothing may crash, leak or go on for ever; and no call may succeed with a
// result that the sound one wouldn't give.
//
//     SWEEP("f04")                                     // covers xel/f04.h: a function without a line is a failure
//     {
//         const Integer n = order();
//         CALL(f04arc, n, general(n, n), extent(n), numbers(n), out(n));
//         CALL(d01ajc, [](double x) { return answer(std::exp(x)); }, 0.0, 1.0, ...);
//     }
//
// The error record at the end is added by itself. What the arguments may be:
//     5, 0.5, Xel_Forward   a value, also where the function takes its address; an Integer becomes 0, -1, the largest
//                           and the smallest one
//     extent(n)             an Integer that tells how long the caller's arrays are, which the function can't know
//                           better; it doesn't grow. Rows, trailing dimensions, increments are of this kind, while an
//                           order that a trailing dimension bounds isn't
//     trusted(x)            any of these that the function is documented not to check
//     list(1, 2), numbers(n), general(m, n), definite(n), triangle(n), a std::vector
//                           an array of doubles, complex numbers or Integers; compared afterwards unless it is const
//     out(n), work(n)       an array for results, and one whose contents don't matter, as iteration counts and error
//                           estimates
//     returned<double>()    where the function is to leave a pointer to an array that it allocates
//     record(value, free)   a record of the library's; free(record) releases what a call has left in it
//     unjudged(x)           any of these: what comes of its hostile values is right as it is
//     a function, a text, nullptr
//
// order() is small here, and large where the same calls show that results have the same bits on every vector unit.
#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <cstring>
#include <functional>
#include <initializer_list>
#include <limits>
#include <memory>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "support/matrices.hpp"
#include "xel/frame.h"
#include "xel/types.h"

namespace xel::sweep {

// ---- For the lines ----

Integer order();

// What a caller's function returns: x, but for the calls in which the function goes wrong.
double answer(double x);

struct Values {
    std::vector<Complex> elements;  // of which a real array takes the real parts
};
template <class... Numbers>
Values list(Numbers... numbers)
{
    return {{Complex{static_cast<double>(numbers), 0.0}...}};
}
Values numbers(Integer n);             // irregular, between 1 and 2
Values general(Integer m, Integer n);  // a well-conditioned matrix
Values definite(Integer n);            // a Hermitian one
Values triangle(Integer n);            // an upper triangular one, with zeros beneath

struct Room {
    std::size_t length;
    bool compared;
};
inline Room out(std::ptrdiff_t n = 1) { return {static_cast<std::size_t>(n), true}; }
inline Room work(std::ptrdiff_t n = 1) { return {static_cast<std::size_t>(n), false}; }

struct Extent {
    Integer value;
};
inline Extent extent(Integer n) { return {n}; }

template <class T>
struct Trusted {
    T value;
};
template <class T>
Trusted<T> trusted(T value)
{
    return {value};
}

template <class T>
struct Record {
    T value;
    std::function<void(T&)> free;
};
template <class T, class Free>
Record<T> record(T value, Free free)
{
    return {value, free};
}
template <class T>
Record<T> record(T value)
{
    return {value, [](T&) {}};
}

template <class T>
struct Unjudged {
    T argument;
};
template <class T>
Unjudged<T> unjudged(T argument)
{
    return {argument};
}

// An array that the function allocates, for a T** argument.
template <class T>
Record<T*> returned()
{
    return {nullptr, [](T*& array) {
                void* block = array;
                x04bdc(&block);
                array = nullptr;
            }};
}

// ---- How they are bound to a function ----

// The bits of what a call has left in one place, and the numbers among them.
struct Result {
    std::vector<double> numbers;
    std::vector<unsigned char> bits;

    template <class T>
    void add(const T* first, std::size_t n)
    {
        const auto* const bytes = reinterpret_cast<const unsigned char*>(first);
        bits.insert(bits.end(), bytes, bytes + n * sizeof(T));
        if constexpr (std::is_same_v<T, double> || std::is_same_v<T, Complex>) {
            const auto* const parts = reinterpret_cast<const double*>(first);
            numbers.insert(numbers.end(), parts, parts + n * sizeof(T) / sizeof(double));
        }
    }
};

class Argument {
public:
    virtual ~Argument() = default;
    virtual void reset() {}                               // to what the line says
    virtual int variants() const { return 0; }            // hostile values that it can take
    virtual std::string take_variant(int) { return {}; }  // one of them, and how it is called
    virtual void store_result(Result&) const {}
    virtual void free() {}
    bool judged = true, trusted = false;
};

template <class T>
struct HostileValue {
    T value;
    const char* name;
};
template <class T>
std::vector<HostileValue<T>> hostile_values(bool may_grow)
{
    if constexpr (std::is_same_v<T, double>) {
        constexpr double infinity = std::numeric_limits<double>::infinity();
        return {{std::numeric_limits<double>::quiet_NaN(), "NaN"},
                {infinity, "infinite"},
                {-infinity, "-infinite"},
                {0.0, "0"},
                {-1.0, "-1"}};
    } else if constexpr (std::is_same_v<T, Boolean>) {
        return {{0, "FALSE"}, {255, "TRUE"}};
    } else {
        std::vector<HostileValue<T>> all = {{T{0}, "0"}};
        if (std::is_signed_v<T>) all.push_back({static_cast<T>(-1), "-1"});
        if (std::is_signed_v<T>) all.push_back({std::numeric_limits<T>::min(), "the smallest"});
        if (may_grow) all.push_back({std::numeric_limits<T>::max(), "the largest"});
        return all;
    }
}

// The hostile values that one element can take; of a complex number, each part.
template <class T>
class Spoiler {
public:
    explicit Spoiler(bool may_grow) : values_(hostile_values<Part>(may_grow)) {}
    int variants() const { return static_cast<int>(values_.size() * parts); }
    std::string spoil(T& element, int k) const
    {
        const auto& hostile = values_[k / parts];
        if constexpr (parts == 1) element = hostile.value;
        else (k % 2 == 0 ? element.re : element.im) = hostile.value;
        return hostile.name;
    }

private:
    static constexpr int parts = std::is_same_v<T, Complex> ? 2 : 1;
    using Part = std::conditional_t<parts == 2, double, T>;
    std::vector<HostileValue<Part>> values_;
};

template <class T>
class Value : public Argument {
public:
    Value(T value, bool may_grow) : given_(value), spoiler_(may_grow) {}
    void reset() override { value_ = given_; }
    int variants() const override { return spoiler_.variants(); }
    std::string take_variant(int k) override { return spoiler_.spoil(value_, k); }
    T get() { return value_; }

private:
    T given_, value_ = given_;
    Spoiler<T> spoiler_;
};

template <class T>
class Array : public Argument {
public:
    // The hostile values come first and last in it, but not in one that only receives.
    Array(std::vector<T> given, bool read, bool compared)
        : given_(std::move(given)), read_(read && !given_.empty()), compared_(compared)
    {
    }
    void reset() override
    {
        elements_ = std::make_unique<T[]>(given_.size());  // so that the sanitizer sees the first element beyond it
        std::copy(given_.begin(), given_.end(), elements_.get());
    }
    int variants() const override { return read_ ? 2 * spoiler_.variants() : 0; }
    std::string take_variant(int k) override
    {
        const bool first = k % 2 == 0;
        return (first ? "first element " : "last element ") +
               spoiler_.spoil(elements_[first ? 0 : given_.size() - 1], k / 2);
    }
    void store_result(Result& result) const override
    {
        if (compared_) result.add(elements_.get(), given_.size());
    }
    T* get() { return elements_.get(); }

private:
    std::vector<T> given_;
    std::unique_ptr<T[]> elements_;
    Spoiler<T> spoiler_{true};
    bool read_, compared_;
};

template <class T>
class RecordArgument : public Argument {
public:
    explicit RecordArgument(Record<T> record) : record_(std::move(record)) {}
    void reset() override { value_ = record_.value; }
    void free() override { record_.free(value_); }
    T* get() { return &value_; }

private:
    Record<T> record_;
    T value_{};
};

// What stays as it is: functions, texts and NULL.
template <class P>
class Fixed : public Argument {
public:
    explicit Fixed(P value) : value_(value) {}
    P get() { return value_; }

private:
    P value_;
};

template <class T>
std::vector<T> converted(const std::vector<Complex>& elements)
{
    std::vector<T> all;
    for (const Complex z : elements) {
        if constexpr (std::is_same_v<T, Complex>) all.push_back(z);
        else all.push_back(static_cast<T>(z.re));
    }
    return all;
}

template <class P>
using Element =
    std::conditional_t<std::is_void_v<std::remove_pointer_t<P>>, double, std::remove_const_t<std::remove_pointer_t<P>>>;

template <class P, class A>
auto bind(const A& given)
{
    constexpr bool is_result = !std::is_const_v<std::remove_pointer_t<P>>;
    if constexpr (std::is_same_v<A, Values>)
        return std::make_unique<Array<Element<P>>>(converted<Element<P>>(given.elements), true, is_result);
    else if constexpr (std::is_same_v<A, std::vector<Element<P>>>)
        return std::make_unique<Array<Element<P>>>(given, true, is_result);
    else if constexpr (std::is_pointer_v<P> && std::is_arithmetic_v<A>) return bind<P>(list(given));
    else if constexpr (std::is_same_v<A, Room>) {
        std::vector<Element<P>> room(given.length);
        std::memset(room.data(), 0x3f, given.length * sizeof room[0]);  // about 5e-4, or a large Integer
        return std::make_unique<Array<Element<P>>>(std::move(room), false, given.compared);
    } else if constexpr (std::is_same_v<A, Extent>) return std::make_unique<Value<P>>(P(given.value), false);
    else if constexpr (std::is_arithmetic_v<P> || std::is_same_v<P, Complex>)
        return std::make_unique<Value<P>>(P(given), true);
    else if constexpr (requires { given.free; }) return std::make_unique<RecordArgument<Element<P>>>(given);
    else return std::make_unique<Fixed<P>>(given);
}
template <class P, class A>
auto bind(const Trusted<A>& given)
{
    auto bound = bind<P>(given.value);
    bound->trusted = true;
    return bound;
}
template <class P, class A>
auto bind(const Unjudged<A>& given)
{
    auto bound = bind<P>(given.argument);
    bound->judged = false;
    return bound;
}

// ---- The sweep itself ----

struct Call {
    const char* name;
    std::vector<Argument*> arguments;
    std::function<void(XelError*, Result&)> run;
    bool reports;  // it has an error record
};
void sweep(const Call& call);

template <class R, class... P, class... A>
void call(const char* name, R (*function)(P...), const A&... given)
{
    using Parameters = std::tuple<P...>;
    constexpr bool reports = sizeof...(P) == sizeof...(A) + 1;
    static_assert(reports || sizeof...(P) == sizeof...(A), "as many arguments as the function takes, less the record");
    [&]<std::size_t... i>(std::index_sequence<i...>)
    {
        const auto bound = std::make_tuple(bind<std::tuple_element_t<i, Parameters>>(given)...);
        const auto run = [&](XelError* fail, Result& result) {
            const auto invoke = [&] {
                if constexpr (reports) return function(std::get<i>(bound)->get()..., fail);
                else return function(std::get<i>(bound)->get()...);
            };
            if constexpr (std::is_void_v<R>) invoke();
            else {
                const R value = invoke();
                result.add(&value, 1);
            }
        };
        sweep({name, {std::get<i>(bound).get()...}, run, reports});
    }
    (std::make_index_sequence<sizeof...(A)>());
}
// A function that the sweep can't call, and why.
void leave_out(const char* name, const char* reason);

// The functions that the header declares and no line has called.
std::string uncovered(std::initializer_list<const char*> headers);
void compare_vector_units(void (*lines)());

}  // namespace xel::sweep

#define CALL(function, ...) call(#function, function __VA_OPT__(, ) __VA_ARGS__)

#define SWEEP(...)                                                                                  \
    static void sweep_lines();                                                                      \
    TEST(Sweep, FailsOrAnswersAsItShould)                                                           \
    {                                                                                               \
        sweep_lines();                                                                              \
        EXPECT_EQ(xel::sweep::uncovered({__VA_ARGS__}), "") << "have no line";                      \
    }                                                                                               \
    TEST(Sweep, HasTheSameBitsOnEveryVectorUnit) { xel::sweep::compare_vector_units(sweep_lines); } \
    using namespace xel::sweep;                                                                     \
    static void sweep_lines()
