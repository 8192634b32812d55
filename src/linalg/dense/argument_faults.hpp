// The checks of a worker with a failure indicator: each fault is reported and counted, not only the first one.
#pragma once

#include "frame/ifail.hpp"

namespace xel {

class ArgumentFaults {
public:
    // routine: the worker's name as it is printed.
    ArgumentFaults(const char* routine, const IfailReport& report) : routine_(routine), report_(report) {}

    ArgumentFaults& require(bool legal, const char* name, Integer value)
    {
        if (!legal) p01aby_f(value, name, report_.asked(), &count_, routine_);
        return *this;
    }
    ArgumentFaults& require(bool legal, const char* name, const char* text)
    {
        if (!legal) p01abw_f(text, name, report_.asked(), &count_, routine_);
        return *this;
    }

    // Whether there were any faults, which ends the call with the error number. mark leads the message.
    bool refuse(Integer number, const char* mark = "   ") const
    {
        if (count_ > 0) report_.error(number, "%s The input parameters contained %2ld error(s)", mark, count_);
        return count_ > 0;
    }

private:
    const char* routine_;
    const IfailReport& report_;
    Integer count_ = 0;
};

}  // namespace xel
