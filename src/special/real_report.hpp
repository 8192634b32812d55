// The outcome of a function that returns its value.
#pragma once

#include "frame/report.hpp"

namespace xel::special {

class RealReport : public Report {
public:
    using Report::Report;

    // Reports x out of range; the message names what is bounded ("x", "|x|") and shows the bound as given. Returns the
    // function's value there.
    template <Integer Code>
    [[gnu::cold]] double refuse(const char* bounded, const char* bound, double x, double value) const
    {
        error<Code>(bounded, bound, "x", x);
        return value;
    }
    double success(double value) const
    {
        Report::success();
        return value;
    }
};

}  // namespace xel::special
