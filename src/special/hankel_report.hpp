// The failures of the Hankel functions, which Y passes on.
#pragma once

#include "special/sequence_report.hpp"

namespace xel::special {

// Gives the shared sequence checks the message texts for these functions, and adds a check that z
// isn't too near 0.
class HankelReport : public SequenceReport {
public:
    HankelReport(const char* routine, Integer* ifail) : SequenceReport(routine, ifail, failures) {}

    bool in_range(Complex z, double highest_order) const
    {
        // The check near 0 runs only once the shared one has passed. Unqualified, the first call
        // would recurse without end.
        return SequenceReport::in_range(z, highest_order) &&
               clear_of_0(z, " ** No computation because abs(Z) = %13.5e .LT. %13.5e");
    }
    bool failed(Integer outcome, double highest_order) const
    {
        return SequenceReport::failed(outcome, " ** No computation because FNU+N-1 = %13.5e is too large.",
                                      highest_order);
    }

private:
    // Static, because the base constructor receives it before any member of this class exists.
    static constexpr SequenceFailures failures{
        3,
        " ** Results lack precision because abs(Z) = %13.5e .GT.%13.5e",
        " ** Results lack precision, FNU+N-1 = %13.5e .GT.%13.5e",
        " ** No computation because abs(Z) =%13.5e .GT.%13.5e",
        " ** No computation because FNU+N-1 = %13.5e .GT.%13.5e",
    };
};

}  // namespace xel::special
