// What several public functions of this folder check.
#pragma once

#include "frame/report.hpp"

namespace xel::fitting {

// The share of an interval within which points count as one: it may be rounding errors that tell them apart, and a fit
// through both could lead anywhere.
constexpr double no_distance = 1e-10;

inline bool strictly_increasing(const Report& report, const char* name, Integer n, const double* x)
{
    for (Integer i = 1; i < n; ++i) {
        if (x[i] > x[i - 1]) continue;
        return report.refuse<XE_NOT_STRICTLY_INCREASING>(name, name, i - 1, x[i - 1], name, i, x[i]);
    }
    return true;
}

// Whether a spline's record has an array: a fit that failed leaves NULL.
inline bool has_array(const Report& report, const char* name, const double* array)
{
    return array != nullptr || report.refuse<XE_NULL_ARRAY>(name);
}

// ---- Smoothing fits ----

inline bool has_room_to_interpolate(const Report& report, double s, const char* room_name, Integer room,
                                    const char* size_name, Integer size, const char* constraint)
{
    if (s != 0.0 || room - 4 >= size) return true;
    return report.refuse<XE_SF_D_K_CONS>("s", s, room_name, room, size_name, size, constraint, "s = 0.0");
}

// What stands in a spline's record after a fit that can be continued.
constexpr Integer warm_mark1 = -11111, warm_mark2 = -23456;

// Whether the record holds a fit that can be continued. The marks don't count where its arrays have been freed since.
template <class Spline>
bool can_continue(const Spline& spline)
{
    return spline.init1 == warm_mark1 && spline.init2 == warm_mark2 && spline.lamda != nullptr && spline.c != nullptr;
}
inline bool has_history(const Xel_Comm& warm) { return warm.work_real != nullptr && warm.work_int != nullptr; }

}  // namespace xel::fitting
