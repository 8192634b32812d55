/*
 * Carries one call of a solver from the caller's options to the results. take_options goes through
 * the solver's rows in order and puts the caller's value or the default into a separate record,
 * options; it can pause at a given member and resume at next_. begin then checks and provides the
 * arrays, resets comm and prepares the output, and finish reports success. Arrays belong to the
 * caller's record if there is one and are merely shared with options, so the destructor frees them
 * only when there is none, and otherwise hands back results.
 */
#include "optim/options/solver_call.hpp"

#include "frame/output.hpp"
#include "optim/options/checks.hpp"
#include "optim/options/listing.hpp"

namespace xel::optim {

namespace {

template <class Options>
constexpr const char* chapter = std::is_same_v<Options, Xel_IP_Options> ? "H02" : "E04";

// Whether the solver allows the caller's value of an option.
bool allowed(const Option& option, const Settings& in_force)
{
    // The value comes from the caller's record, but the bounds are worked out from the options in
    // force. A step_max is thus compared with optim_tol even if that is a default.
    const Settings callers = in_force.callers();
    const Member& m = *option.member;
    switch (m.kind) {
        case Member::integer:
        case Member::real:
            return option.range.holds(callers[m], in_force) || among(option.special.named, callers[m]);
        case Member::choice:
            // An empty list of choices means that any value will do.
            return option.choices.empty() || among(option.choices, callers[m]);
        case Member::text:
        case Member::truth:
        case Member::pointer:
            break;
    }
    // Texts, truth values and pointers aren't restricted here.
    return true;
}

// Both taken and passed_over let the call go on, the latter with the default; refused means that a
// fault has been reported and the call must end.
enum class Verdict { taken, passed_over, refused };

Verdict judge(const Option& option, const Settings& in_force, const Report& report)
{
    const Member& m = *option.member;
    const Special& special = option.special;
    if (!in_force.has_callers() || !in_force.callers().has(m)) return Verdict::passed_over;
    // The condition sees the options in force so far, so whatever it asks about needs an earlier
    // row.
    if (special.only_if != nullptr && !special.only_if(in_force)) return Verdict::passed_over;
    if (!allowed(option, in_force)) {
        // A silent fallback: an obj_check_start of 0 is out of range, and its default of 1 is
        // used.
        if (special.or_default) return Verdict::passed_over;
        if (m.kind == Member::integer || m.kind == Member::real)
            report_range(m, in_force.callers()[m], option.range, in_force, Place::call, report);
        else report.error<XE_BAD_PARAM>(Text("options.%s", m.name));
        return Verdict::refused;
    }
    // Only now is taken_if asked, so a value that won't be used must still be an allowed one.
    return special.taken_if == nullptr || special.taken_if(in_force) ? Verdict::taken : Verdict::passed_over;
}

void bring_into_force(const Option& option, bool callers_value, const Settings& in_force)
{
    const Member& m = *option.member;
    // Any nonzero truth value becomes 1, so later comparisons with TRUE hold.
    if (callers_value && m.kind == Member::truth) in_force.set(m, in_force.callers()[m] != 0);
    else if (callers_value) in_force.copy(m, in_force.callers());
    else if (m.kind == Member::text) in_force.set(m, option.preset_text);
    else in_force.set(m, option.preset.in(in_force));
}

// The counters are copied regardless. The members in the loop are copied only where the run has
// set them, so that an unset one doesn't overwrite what the caller's record holds.
void return_results(Xel_Optim_Options& options, Xel_Optim_Options& callers)
{
    callers.iter = options.iter;
    callers.nf = options.nf;
    callers.major_iter = options.major_iter;
    callers.nf_con = options.nf_con;
    const Sizes none;
    const Settings results(none, &options), record(none, &callers);
    for (const Member* const m : {&option::grade, &option::tdv, &option::nsb, &option::f_prec_used})
        if (results.has(*m)) record.copy(*m, results);
}

}  // namespace

// own_comm_ stands in for a missing comm, so the other methods can use the pointer without testing
// it.
template <class Options>
SolverCall<Options>::SolverCall(const Solver& solver, const Sizes& sizes, Options* callers, Xel_Comm* comm,
                                const Report& report)
    : comm(comm != nullptr ? comm : &own_comm_),
      output{},
      solver_(solver),
      sizes_(sizes),
      callers_(callers),
      report_(report)
{
    initialise(options);
}

template <class Options>
SolverCall<Options>::~SolverCall()
{
    // With a caller's record the arrays stay alive for a later warm start. Results go back only
    // after begin has succeeded; a call that fails earlier leaves these members of the record
    // alone.
    if (callers_ == nullptr) free_arrays(options);
    else if constexpr (std::is_same_v<Options, Xel_Optim_Options>)
        if (begun_) return_results(options, *callers_);
}

// With last given, it returns once that option is in force, before list, print_fun and outfile are
// taken over. A further call without last must follow to bring in the rest.
template <class Options>
bool SolverCall<Options>::take_options(const Member* last)
{
    if (next_ == 0 && callers_ != nullptr && !initialised(*callers_)) {
        report_.template error<XE_OPT_NOT_INIT>();
        return false;
    }
    const Settings in_force(sizes_, &options, callers_);
    while (next_ < solver_.options.size()) {
        // next_ moves on before the row is judged, so each row is handled once over all calls.
        const Option& option = solver_.options[next_++];
        if (option.check != nullptr) {
            // Such a check looks at the caller's values alone, so without a record there is
            // nothing to test.
            if (callers_ != nullptr && !option.check(in_force.callers(), report_)) return false;
            continue;
        }
        if (option.special.only_in_files) continue;
        const Verdict verdict = judge(option, in_force, report_);
        if (verdict == Verdict::refused) return false;
        bring_into_force(option, verdict == Verdict::taken, in_force);
        if (option.member == last) return true;
    }
    if (callers_ != nullptr) {
        options.list = callers_->list;
        options.print_fun = callers_->print_fun;
        x04caz(options.outfile, callers_->outfile, sizeof options.outfile - 1);
    }
    // This covers both a missing record and an empty file name in it.
    if (options.outfile[0] == '\0') x04caz(options.outfile, "stdout", sizeof options.outfile - 1);
    return true;
}

template <class Options>
bool SolverCall<Options>::can_begin()
{
    // The result is kept, so begin doesn't repeat checks that have passed. Without a caller's
    // record neither check is made.
    return can_begin_ = callers_ == nullptr || (has_arrays_to_read() && writable(options.outfile, report_));
}

template <class Options>
bool SolverCall<Options>::begin()
{
    if (!can_begin_ && !can_begin()) return false;
    if (!provide_arrays()) {
        report_.out_of_memory();
        return false;
    }
    // Both records are marked with the solver's names, the caller's only if there is one.
    for (Options* const record : {&options, callers_})
        if (record != nullptr) {
            record->name = solver_.name;
            record->long_name = solver_.long_name;
        }
    begun_ = true;

    // comm may come from an earlier call. A negative flag left in it would make stopped_by_user
    // end this run at once.
    comm->flag = 0;
    comm->first = TRUE;
    comm->nfun = comm->resid_index = 0;
    comm->last = FALSE;
    comm->iter_report = comm->major_report = comm->nlp_solution_report = comm->solution_report = comm->root_report =
        comm->node_report = comm->check_report = comm->multiplier_report = FALSE;

    x04caz(output.name, options.outfile, sizeof output.name - 1);
    output.chapter = chapter<Options>;
    if (!solver_.lists_itself) list(sizes_);
    return true;
}

// The sizes are a parameter because a solver that lists itself may know them better by now than at
// construction.
template <class Options>
void SolverCall<Options>::list(const Sizes& sizes)
{
    if (options.list) list_options(solver_, sizes, options, output);
}

// Whether the arrays that hold data of an earlier run fit this one, as far as their sizes are known. Where one isn't
// there, a cold start may do instead.
template <class Options>
bool SolverCall<Options>::has_arrays_to_read()
{
    // Built without the caller's record, since read_if is to judge the options in force.
    const Settings in_force(sizes_, &options);
    for (const Array& array : solver_.arrays) {
        if (array.read_if == nullptr || !array.read_if(in_force)) continue;
        const ArrayState there = look_at(*callers_, array.member.name);
        const std::ptrdiff_t elements = elements_of(array);
        // An array of no elements may be missing. Otherwise the policy decides: starts_cold gives
        // up the warm start, starts_cleared goes on, and refused ends the call.
        if (there.pointer == nullptr && elements > 0) {
            if (array.missing == Array::starts_cold) warm_ = false;
            if (array.missing != Array::refused) continue;
            report_.template error<XE_WARM_START>();
            return false;
        }
        // Lengths are known only for arrays of the library, and they must match exactly: 10
        // elements of hesl from 5 variables don't serve 4 variables, which need 6.
        if (there.owned && there.length != elements) {
            report_.template error<XE_ARRAY_CONS>(
                Text("options.%s", array.member.name),
                Text("the last run left %ld elements, a warm start of this problem needs %ld", there.length, elements));
            return false;
        }
    }
    // Not every record type needs a start member; the requires test leaves this out where there is
    // none.
    if constexpr (requires { options.start; })
        if (!warm_) options.start = Xel_Cold;
    return true;
}

template <class Options>
std::ptrdiff_t SolverCall<Options>::elements_of(const Array& array)
{
    const double elements = array.elements.in(Settings(sizes_, &options));
    // Converting a double that is too large would be undefined, so it is capped first. As a 64-bit
    // PTRDIFF_MAX rounds up to 2^63 in double, the comparison has to be strict.
    return elements < static_cast<double>(PTRDIFF_MAX) ? static_cast<std::ptrdiff_t>(elements) : PTRDIFF_MAX;
}

// Arrays of the caller's own stay as they are, and so does what a warm start reads.
template <class Options>
bool SolverCall<Options>::provide_arrays()
{
    const Settings in_force(sizes_, &options);
    Options& owner = callers_ != nullptr ? *callers_ : options;
    bool enough_memory = true;
    for (const Array& wanted : solver_.arrays) {
        const ArrayState there = look_at(owner, wanted.member.name);
        // Once warm_ is false, no array counts as holding data, and all of the library's are
        // renewed, even those that were present.
        const bool holds_data = warm_ && wanted.read_if != nullptr && wanted.read_if(in_force);
        if (there.pointer != nullptr && (!there.owned || holds_data)) continue;
        each_array(
            [&](const std::string_view name, const auto& array) {
                // After one failure the && skips the remaining requests, and the failure is kept
                // for the return value.
                if (name == wanted.member.name) enough_memory = enough_memory && array.renew(elements_of(wanted));
            },
            owner);
    }
    if (!solver_.arrays.empty()) owner.mem_set = TRUE;
    if (callers_ != nullptr) share_arrays(*callers_, options);
    return enough_memory;
}

// A negative comm->flag is a request to stop, and its value is passed on as the error number. Zero
// and positive values let the run go on.
template <class Options>
bool SolverCall<Options>::stopped_by_user() const
{
    if (comm->flag >= 0) return false;
    report_.errnum(comm->flag).template error<XE_USER_STOP>(comm->flag);
    return true;
}

// The results aren't copied here but when the call object is destroyed.
template <class Options>
void SolverCall<Options>::finish() const
{
    report_output(output, report_);
    report_.success();
}

// Both bounds are allowed values. The first state outside them is reported with its index, counted
// from 0, and ends the search; a count of 0 passes.
template <class Options>
bool SolverCall<Options>::states_within(Integer low, Integer high, std::ptrdiff_t count) const
{
    for (std::ptrdiff_t j = 0; j < count; ++j) {
        const Integer state = options.state[j];
        if (state >= low && state <= high) continue;
        report_.template error<XE_STATE_VAL>(j, j, state);
        return false;
    }
    return true;
}

// The template's methods are defined in this source file, so other sources can link to them only
// for the record types instantiated here.
template class SolverCall<Xel_Optim_Options>;
template class SolverCall<Xel_IP_Options>;

}  // namespace xel::optim
