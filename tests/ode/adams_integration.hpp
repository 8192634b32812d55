// An Adams integration of y = (sin t, cos t), on a record as uninitialised memory may look.
#pragma once

#include <cmath>
#include <cstring>

#include "support/error_record.hpp"
#include "xel/d02.h"

namespace xel::test {

// Holds the arguments of the setup and the integration with usable defaults, so that a test
// changes a few fields and calls set_up, then go_to.
struct AdamsIntegration {
    explicit AdamsIntegration(double start) : t(start), y{std::sin(start), std::cos(start)}
    {
        // The destructor releases this record even if no setup was done, so d02qyc has to cope
        // with these bytes.
        std::memset(&opt, 0xA5, sizeof opt);
    }
    ~AdamsIntegration() { d02qyc(&opt); }
    // A copy would share the arrays that opt points to, and both destructors would release them.
    AdamsIntegration(const AdamsIntegration&) = delete;

    static void circle(Integer, double, const double y[], double yp[], Xel_Comm*)
    {
        yp[0] = y[1];
        yp[1] = -y[0];
    }

    Integer set_up()
    {
        d02qwc(&state, neqf, vectol, atol, rtol, single_step, crit, tcrit, hmax, max_step, neqg, &alter_g, close_roots,
               &opt, &fail);
        return fail.code;
    }
    // Moves t and y in place, so the next call goes on from there.
    Integer go_to(double tout)
    {
        d02qfc(neqf, f, &t, y, tout, g, &comm, &opt, &fail);
        return fail.code;
    }
    // Only meaningful while f is circle and y has not been moved off that solution.
    double error() const { return std::hypot(y[0] - std::sin(t), y[1] - std::cos(t)); }

    Xel_Adams_State opt;
    ErrorRecord fail;
    Xel_Comm comm{};
    double t, y[2];
    Xel_ODE_System f = circle;
    Xel_ODE_Event g = nullptr;

    Xel_ODE_State state = Xel_NewStart;
    Integer neqf = 2;
    Boolean vectol = FALSE;
    double atol[2] = {1e-6, 1e-6}, rtol[2] = {1e-6, 1e-6};
    Boolean single_step = FALSE, crit = FALSE;
    double tcrit = 0.0, hmax = 0.0;
    Integer max_step = 0, neqg = 0;
    Boolean alter_g = FALSE, close_roots = FALSE;
};

}  // namespace xel::test
