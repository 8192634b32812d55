// One call of a solver that takes an options record: all that such solvers have in common.
//
//     void e04mfc(Integer n, ..., Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
//     {
//         const Report report("e04mfc", fail);
//         if (!report.at_least("n", n, 1) || ...) return;                   the arguments
//
//         SolverCall call(linear_program, {.n = n, .nclin = nclin}, options, comm, report);
//         if (!call.take_options()) return;                                 checked, and in force in call.options
//         if (cvec == nullptr && call.options.prob == Xel_LP) return ...;   what depends on an option and an argument
//         if (!call.begin()) return;                                        output file, arrays, listing
//
//         ... solve, with call.options, call.output and call.comm, and put iter and nf into call.options ...
//         if (!call.stopped_by_user() && ...) report.warning<XW_...>();       the outcome
//         call.finish();                                                    success, unless something went wrong
//     }
//
// To add a solver, write its tables (solver.hpp) into one of the files beside this one and name them in solvers.def.
#pragma once

#include "optim/options/kept_arrays.hpp"
#include "optim/options/solver.hpp"

namespace xel::optim {

template <class Options>
class SolverCall {
public:
    SolverCall(const Solver& solver, const Sizes& sizes, Options* callers, Xel_Comm* comm, const Report& report);
    // Puts the results that the solver left in options into the caller's record: iter, nf, nf_con, major_iter, grade,
    // tdv, nsb and f_prec_used. Without such a record the arrays are freed.
    ~SolverCall();
    SolverCall(const SolverCall&) = delete;
    SolverCall& operator=(const SolverCall&) = delete;

    // Each of these returns false when it reported a fault; return then.

    // Checks the caller's options in the order of the table and brings them, or the defaults, into force. With a
    // member: only as far as that one; the next call goes on behind it. For solvers that check their arguments in
    // between.
    bool take_options(const Member* last = nullptr);

    // Checks that a warm start has its arrays and that the output file can be written. For solvers that have more to
    // check after that; for the others begin() does it.
    bool can_begin();

    // Provides the arrays, prepares the output and the caller's record, and lists the options.
    bool begin();

    // Lists the options, unless the caller doesn't want that; begin() does it for most solvers.
    void list(const Sizes& sizes);

    // Whether the caller's function asked for an end; it is reported then.
    bool stopped_by_user() const;

    // Reports an output that failed, and success when nothing was reported.
    void finish() const;

    // Whether the value is the caller's, not the default.
    bool sets(double Options::*member) const { return callers_ != nullptr && callers_->*member != unset_number; }

    // Checks the first states in options.state: those of a warm start, or that the caller supplied.
    bool states_within(Integer low, Integer high, std::ptrdiff_t count) const;

    Options options;     // in force; its arrays are those of the caller's record, if there is one
    Xel_Comm* comm;      // the caller's, or one of this call
    Xel_OutFile output;  // for all printing

private:
    bool has_arrays_to_read();
    bool provide_arrays();
    std::ptrdiff_t elements_of(const Array& array);

    const Solver& solver_;
    const Sizes sizes_;
    Options* const callers_;
    const Report report_;
    std::size_t next_ = 0;  // row of the table
    bool can_begin_ = false, begun_ = false;
    bool warm_ = true;  // arrays that hold data of an earlier run are there
    Xel_Comm own_comm_{};
};

extern template class SolverCall<Xel_Optim_Options>;
extern template class SolverCall<Xel_IP_Options>;

}  // namespace xel::optim
