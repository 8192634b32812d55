// A warning that comes while a solver runs.
#pragma once

#include <algorithm>
#include <iterator>

#include "frame/report.hpp"

namespace xel::optim {

// A warning that is reported at once, as the caller's record asks for, and stands in that record at the end unless
// something else has to.
struct EarlyWarning : SilentError {
    explicit EarlyWarning(const XelError* fail)
    {
        print = fail == nullptr || fail->print;
        if (fail != nullptr) handler = fail->handler;
    }

    void repeat_in(XelError* fail) const
    {
        if (fail == nullptr || !failed()) return;
        fail->code = code;
        fail->errnum = errnum;
        std::copy(std::begin(message), std::end(message), fail->message);
    }
};

}  // namespace xel::optim
