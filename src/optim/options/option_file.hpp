// Option files:
//
//     Comments /* may /* nest */ */ and stand anywhere.
//     begin e04mfc          or the solver's other name
//       max_iter = 100      blanks, new lines and = are the same, and so are capitals and small letters
//       print_level xel_soln
//     end
#pragma once

#include <string_view>

#include "optim/options/solver.hpp"

namespace xel::optim {

// Reads the first block for the named solver into the options, which it initialises if need be. A fault of the file is
// reported, leaves its option unset, and reading goes on. With print, what is accepted is listed in outfile.
template <class Options>
void read_options(const char* solver_name, const char* option_file, Options& options, bool print, const char* outfile,
                  const Report& report);

// Where accepted values are listed.
struct Echo {
    Xel_OutFile* file;
    const Xel_PrintControl* control;
};

// What a keyword means to a solver: an option, or only a member when files can't set it, or nothing.
struct Keyword {
    const Option* option = nullptr;
    const Member* member = nullptr;
};
template <class Options>
Keyword find_keyword(const Solver& solver, std::string_view word);

// Looks at the value that a file gave to an option. One that the solver doesn't take is reported and unset; the others
// are listed.
void settle_value(const Option& option, const Settings& read, const Echo& echo, const Report& report);

}  // namespace xel::optim
