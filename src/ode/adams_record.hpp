// The vectors of an Adams integration, and what the engine asks its caller for.
#pragma once

#include <cstddef>

#include "ode/system.hpp"

namespace xel::ode {

// What an Adams integration asks its caller for, in the codes of the interface: the caller answers and calls again. The
// vectors are those of AdamsVectors.
enum class AdamsRequest : Integer {
    none = 0,               // the call is over
    slopes = 1,             // f(y) into yp_out: at the start,
    slopes_beyond = 2,      // and at the point of output behind the last step
    start_slopes = 3,       // for the first step: f(y_curr) into column 6 of phi
    start_perturbed = 4,    // f(column 4) into column 5
    start_moved = 5,        // the same, at a displaced t
    predicted_slopes = 6,   // f(predicted) into yp
    corrected_slopes = 7,   // f(y_curr) into yp
    all_events = 9,         // all event functions into g_left
    all_events_ahead = 10,  // all event functions, just after a restart
    event = 11,             // one event function
    event_at_end = 12,      // one event function, where the integration stopped short of its end
};

struct AdamsVectors {
    AdamsVectors() = default;
    // Lays out the vectors in one array.
    AdamsVectors(double* work, std::ptrdiff_t n)
        : n(n),
          yp_out(work),
          yp(work + n),
          y(work + 2 * n),
          weights(work + 3 * n),
          predicted(work + 4 * n),
          phi(work + 5 * n)
    {
    }
    // Column j, counted from 1, of the modified divided differences.
    double* column(Integer j) const { return phi + (j - 1) * n; }

    static constexpr Integer count = 21;

    std::ptrdiff_t n;
    double* yp_out;     // the derivative at the point where the last call ended
    double *yp, *y;     // at the end of the last step
    double* weights;    // the error that each component may have
    double* predicted;  // the predicted solution; after a step, the solution where it began
    double* phi;        // the modified divided differences, column after column
};

}  // namespace xel::ode
