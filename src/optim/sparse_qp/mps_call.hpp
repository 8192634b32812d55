// What the public readers of files in the MPS format have in common.
#pragma once

#include <algorithm>
#include <cstring>

#include "frame/output.hpp"
#include "optim/options/kept_arrays.hpp"
#include "optim/options/solver_call.hpp"
#include "optim/sparse_qp/mps_problem.hpp"

namespace xel::optim {

// An argument that takes a result; type is what it should point to.
inline bool is_given(const Report& report, const char* name, const void* argument, const char* type)
{
    if (argument == nullptr) report.error<XE_NULL_ARGUMENT>(name, type);
    return argument != nullptr;
}

// Frees the arrays whose pointers stand at these places, as far as there are any.
template <class... Arrays>
void free_given(Arrays**... arrays)
{
    const auto free_one = [](auto** array) {
        if (array != nullptr) release(*array);
    };
    (free_one(arrays), ...);
}

template <class Options>
MpsRequest request_of(const Options& o)
{
    return {o.prob_name,      o.obj_name,       o.rhs_name, o.range_name,  o.bnd_name,
            o.col_lo_default, o.col_up_default, o.infinity, o.ncol_approx, o.nrow_approx};
}

// Frees the names that an earlier call left in the caller's record. False: they are his own, which is reported.
template <class Options>
bool forget_names(Options* options, const Report& report)
{
    if (options == nullptr || options->crnames == nullptr) return true;
    const KeptArray<char*> names{options->crnames, options->crnames_shadow, options->crnames_length};
    if (names.owned()) {
        names.release();
        return true;
    }
    report.error<XE_NAMES_NOT_XEL_MEM>();
    return false;
}

// Reads the problem from the file, NULL for the standard input, and prints as the options ask for it. False: a fault was
// reported.
template <class Options>
bool read_problem(const char* file_name, MpsProblem& problem, SolverCall<Options>& call, const Report& report)
{
    std::FILE* const file = file_name == nullptr ? stdin : std::fopen(file_name, "r");
    if (file == nullptr) {
        report.error<XE_NOT_READ_FILE>(file_name);
        return false;
    }
    call.list({});
    const Integer level = call.options.output_level;
    const bool done = problem.read(file, level == Xel_MPS_List ? &call.output : nullptr, report);
    if (file != stdin) std::fclose(file);
    if (done && level != Xel_NoOutput) print_summary(problem, call.output);
    report_output(call.output, report);
    return done && call.output.status == 0;
}

// The rows of the problem's matrix are those of the file, which may be without the objective.
struct MpsRows {
    const MpsProblem& problem;
    bool with_objective;

    std::ptrdiff_t count() const { return problem.rows.size() - !with_objective; }
    std::ptrdiff_t place_of(std::ptrdiff_t row) const { return row - (!with_objective && row > problem.objective_row); }

    // visit(place, record) for each column, then for each row, behind the columns.
    template <class Visit>
    void for_each(Visit visit) const
    {
        std::ptrdiff_t place = 0;
        for (const auto& column : problem.columns) visit(place++, column);
        for (std::ptrdiff_t i = 0; i < problem.rows.size(); ++i)
            if (with_objective || i != problem.objective_row) visit(place++, problem.rows[i]);
    }
};

// The names of columns and rows, in one block that the first pointer owns.
class MpsNames {
public:
    explicit MpsNames(const MpsRows& rows)
        : count_(rows.problem.columns.size() + rows.count()), names_(count_), block_(count_, sizeof MpsName::text)
    {
        if (*this)
            rows.for_each([&](std::ptrdiff_t k, const auto& record) {
                names_[k] = block_ + k * std::ptrdiff_t{sizeof MpsName::text};
                std::strcpy(names_[k], record.name.text);
            });
    }
    explicit operator bool() const { return names_ && block_; }

    template <class Options>
    void hand_to(Options& options)
    {
        block_.release();
        options.crnames = options.crnames_shadow = names_.release();
        options.crnames_length = count_;
    }

private:
    const std::ptrdiff_t count_;
    Workspace<char*> names_;
    Workspace<char> block_;
};

// The names that were chosen in the file, and those of columns and rows, for the caller.
template <class Options>
void return_names(const MpsProblem& problem, MpsNames& names, Options* options)
{
    if (options == nullptr) return;
    const auto give = [](char(&name)[9], const MpsChoice& chosen) {
        if (name[0] == '\0') std::strcpy(name, chosen.name.text);
    };
    give(options->prob_name, problem.problem);
    give(options->obj_name, problem.objective);
    give(options->rhs_name, problem.rhs);
    give(options->range_name, problem.ranges);
    give(options->bnd_name, problem.bounds);
    names.hand_to(*options);
}

}  // namespace xel::optim
