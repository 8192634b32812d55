// Linear and quadratic programs some of whose variables are to be integers.
#pragma once

#include "frame/report.hpp"
#include "optim/dense_qp/dense_program.hpp"
#include "xel/h02.h"

namespace xel::optim {

struct IntegerProgram {
    DenseProgram relaxation;        // without integers; x returns the solution
    const std::ptrdiff_t* integer;  // which variables are to be integers, in their order
    std::ptrdiff_t nint;
    const double* reference;  // for each of them, where to look first; NULL when that isn't asked for
};

enum class SearchFailure { none, out_of_memory, stopped_by_user, unknown_end };

struct SearchOutcome {
    SearchFailure failure = SearchFailure::none;
    Xel_EndState endstate = Xel_EndStateNotSet;
    double objf = 0.0;
};

// options: as they are in force, with their arrays. comm and output: for the reports. The relaxations have a record of
// their own, that of the Hessian if there is one.
SearchOutcome solve(const IntegerProgram& program, const Xel_IP_Options& options, Xel_Comm& comm, Xel_OutFile& output,
                    const Report& warnings);

}  // namespace xel::optim
