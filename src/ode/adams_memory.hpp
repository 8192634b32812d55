// The arrays that an Adams integration keeps in its caller's record.
#pragma once

#include <algorithm>
#include <type_traits>

#include "frame/workspace.hpp"
#include "ode/adams_record.hpp"

namespace xel::ode {

// Whether a setup has written this record; without one nothing else in it means anything.
inline bool is_known(const Xel_Adams_State& s) { return s.marker1 == -11111 && s.marker2 == -23456; }
// Whether a setup has written this record and its memory is still there.
inline bool is_set_up(const Xel_Adams_State& s) { return is_known(s) && s.work != nullptr; }

inline void forget_arrays(Xel_Adams_State& s)
{
    s.work = s.ev_reals5 = s.ev_reals9 = s.atol = s.rtol = nullptr;
    s.ev_ints = s.ev_ints3 = s.ev_state = nullptr;
    s.ev_values = s.ypout = s.y_curr = s.y_prev = s.phi = nullptr;
}

inline void release_arrays(Xel_Adams_State& s)
{
    release(s.work);
    release(s.ev_reals5);
    release(s.ev_reals9);
    release(s.ev_ints);
    release(s.ev_ints3);
    forget_arrays(s);
}

// Where the tolerances stand in the work array, rtol before atol.
inline std::ptrdiff_t tolerances(const Xel_Adams_State& s) { return s.vectol ? s.neqf : 1; }
inline std::ptrdiff_t work_length(const Xel_Adams_State& s)
{
    return std::ptrdiff_t{AdamsVectors::count} * s.neqf + 2 * tolerances(s);
}

// Provides the arrays of neqg event functions. Arrays that are there stay if they fit; fresh tells whether any is new.
inline bool provide_event_arrays(Xel_Adams_State& s, Integer neqg, Boolean close_roots, bool& fresh)
{
    const bool same = s.neqg == neqg;
    const auto provide = [&](auto*& array, std::ptrdiff_t length, bool wanted) {
        if (same && (!wanted || array != nullptr)) return true;
        release(array);  // also when it isn't wanted now: later it would have the wrong length
        if (!wanted) return true;
        array = allocate<std::remove_reference_t<decltype(*array)>>(neqg, length);
        fresh = true;
        if (array != nullptr) std::fill_n(array, neqg * length, 0);  // no function has had an event
        return array != nullptr;
    };
    s.neqg = neqg;
    s.close_roots = close_roots;
    return provide(s.ev_reals5, 5, true) && provide(s.ev_reals9, 9, close_roots) && provide(s.ev_ints, 1, true) &&
           provide(s.ev_ints3, 3, close_roots);
}

}  // namespace xel::ode
