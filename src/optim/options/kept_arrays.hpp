// The arrays that the library keeps in a caller's options record, between the runs of a solver and after them.
#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <string_view>
#include <type_traits>

#include "frame/workspace.hpp"
#include "optim/options/members.hpp"

namespace xel::optim {

// Frees an array, with the texts of names, which are one block.
template <class T>
void release_with_texts(T*& array)
{
    if constexpr (std::is_same_v<T, char*>)
        if (array != nullptr) xel::release(array[0]);
    xel::release(array);
}

// One array: its pointer, the copy that equals it as long as the library owns the array, and its elements then.
template <class T>
struct KeptArray {
    T*& pointer;
    T*& shadow;
    std::ptrdiff_t& length;

    bool owned() const { return shadow != nullptr && shadow == pointer; }

    void release() const
    {
        if (!owned()) return;
        release_with_texts(pointer);
        shadow = nullptr;
        length = 0;
    }

    // Puts cleared elements in place of what the library had here; false when there is no memory for them.
    bool renew(std::ptrdiff_t elements) const
    {
        if (owned() && length == elements) {
            std::fill_n(pointer, elements, T{});
            return true;
        }
        release();
        if (elements == 0) return true;
        pointer = allocate_zeros<T>(elements);
        if (pointer == nullptr) return false;
        shadow = pointer;
        length = elements;
        return true;
    }
};

// Calls visit(name, array) for each array of a record, in the order in which they are freed; with more records,
// visit(name, array of the first, array of the second).
template <class Visit, std::same_as<Xel_Optim_Options>... Records>
void each_array(Visit&& visit, Records&... o)
{
    visit("s", KeptArray<double>{o.s, o.s_shadow, o.s_length}...);
    visit("v", KeptArray<double>{o.v, o.v_shadow, o.v_length}...);
    visit("hesl", KeptArray<double>{o.hesl, o.hesl_shadow, o.hesl_length}...);
    visit("hesd", KeptArray<double>{o.hesd, o.hesd_shadow, o.hesd_length}...);
    visit("state", KeptArray<Integer>{o.state, o.state_shadow, o.state_length}...);
    visit("delta", KeptArray<double>{o.delta, o.delta_shadow, o.delta_length}...);
    visit("ax", KeptArray<double>{o.ax, o.ax_shadow, o.ax_length}...);
    visit("lambda", KeptArray<double>{o.lambda, o.lambda_shadow, o.lambda_length}...);
    visit("conf", KeptArray<double>{o.conf, o.conf_shadow, o.conf_length}...);
    visit("conjac", KeptArray<double>{o.conjac, o.conjac_shadow, o.conjac_length}...);
    visit("h", KeptArray<double>{o.h, o.h_shadow, o.h_length}...);
    visit("names", KeptArray<char*>{o.crnames, o.crnames_shadow, o.crnames_length}...);
}
template <class Visit, std::same_as<Xel_IP_Options>... Records>
void each_array(Visit&& visit, Records&... o)
{
    visit("state", KeptArray<Integer>{o.state, o.state_shadow, o.state_length}...);
    visit("lambda", KeptArray<double>{o.lambda, o.lambda_shadow, o.lambda_length}...);
    visit("lower", KeptArray<double>{o.lower, o.lower_shadow, o.lower_length}...);
    visit("upper", KeptArray<double>{o.upper, o.upper_shadow, o.upper_length}...);
    visit("crnames", KeptArray<char*>{o.crnames, o.crnames_shadow, o.crnames_length}...);
}

template <class Options>
void free_arrays(Options& options)
{
    each_array([](const char*, const auto& array) { array.release(); }, options);
}

// Makes the arrays of a record also those of another one, which must not free them. Names are an option besides, and in
// force only where a solver has taken them.
template <class Options>
void share_arrays(Options& from, Options& to)
{
    each_array(
        []<class T>(const char*, const KeptArray<T>& source, const KeptArray<T>& target) {
            if constexpr (std::is_same_v<T, char*>) return;
            target.pointer = source.pointer;
            target.shadow = source.shadow;
            target.length = source.length;
        },
        from, to);
}

// What a record holds under the name of an array.
struct ArrayState {
    const void* pointer;
    bool owned;
    std::ptrdiff_t length;  // of one that the library owns
};
template <class Options>
ArrayState look_at(Options& options, std::string_view name)
{
    ArrayState state{};
    each_array(
        [&](const char* other, const auto& array) {
            if (name == other) state = {array.pointer, array.owned(), array.length};
        },
        options);
    return state;
}

}  // namespace xel::optim
