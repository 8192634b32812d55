// Where the reports of a dense solver go while it runs.
#pragma once

#include "frame/output.hpp"
#include "frame/report.hpp"
#include "optim/dense_qp/trace.hpp"
#include "xel/e04.h"

namespace xel::optim {

struct Monitor {
    Xel_OutFile* output;
    Xel_PrintLevel print_level;
    Xel_PrintFunction print_fun;  // takes the reports in place of output; NULL: none
    Xel_Comm* comm;
    const Report& warnings;  // of ill-conditioning, during the run
    Trace trace{};
    Integer debug_iter = 0;  // reports and traces begin with this iteration, unless it is 0

    bool prints_iterations() const { return print_level != Xel_NoPrint && print_level != Xel_Soln; }
    bool prints_constraints() const { return print_level == Xel_Soln_Iter_Const || print_level == Xel_Soln_Iter_Full; }

    template <Integer Format, class... Values>
    void print(Values... values) const
    {
        xel::print<e04_formats, Format>(output, nullptr, values...);
    }
    void text(const char* text) const { write(*output, text, ""); }
};

}  // namespace xel::optim
