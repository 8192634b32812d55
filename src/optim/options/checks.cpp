/*
 * Tests option values against ranges and lists of choices, and words the report of a value that
 * fails. The limits of a range may depend on other settings, so they are worked out from the
 * settings in force, for the test and again for the report. There code_of picks the error code,
 * and report_range builds the texts and hands over the arguments that the code's message takes.
 */
#include "optim/options/checks.hpp"

namespace xel::optim {

namespace {

// The codes tell a bound such as 0 or 1 (F) from one such as the machine precision (E).
Integer code_of(const Range& range, bool whole, Place place)
{
    // A range's own code counts on calls only; a value from a file gets a general one. For reals,
    // 0 <= x < 1 gives FF, and a fractional lower limit with x < 1 gives EF.
    if (range.code != 0 && place == Place::call) return range.code;
    if (whole) return range.has_high ? XE_INVALID_INT_RANGE_2 : XE_INVALID_INT_RANGE_1;
    const bool low = range.low.is_whole_number(), high = range.high.is_whole_number();
    if (!range.has_high) return low ? XE_INVALID_REAL_RANGE_F : XE_INVALID_REAL_RANGE_E;
    return low  ? high ? XE_INVALID_REAL_RANGE_FF : XE_INVALID_REAL_RANGE_FE
         : high ? XE_INVALID_REAL_RANGE_EF
                : XE_INVALID_REAL_RANGE_EE;
}

}  // namespace

bool Range::holds(double x, const Settings& in_force) const
{
    const double least = low.in(in_force), most = high.in(in_force);
    // A NaN fails each comparison, so a range with a limit on either side refuses it.
    return (!has_low || (above_low ? x > least : x >= least)) && (!has_high || (below_high ? x < most : x <= most));
}

bool among(Choices choices, double x)
{
    for (const Choice& choice : choices)
        if (choice.value == x) return true;
    return false;
}

void report_range(const Member& m, double x, const Range& range, const Settings& in_force, Place place,
                  const Report& report)
{
    const bool whole = m.kind == Member::integer;
    const double low = range.low.in(in_force), high = range.high.in(in_force);
    const auto integer = [](double number) { return static_cast<std::ptrdiff_t>(number); };

    // subject and relation may point into these texts, which therefore have to live until the
    // report is made. For 0 <= crash_tol <= 1 the relation is "<= crash_tol <=", and the limits go
    // along as numbers.
    const Text name("%s%s", place == Place::call ? "options." : "", m.name);
    const char* const subject = range.subject != nullptr ? range.subject : static_cast<const char*>(name);
    const Text between("%s %s %s", range.above_low ? "<" : "<=", m.name, range.below_high ? "<" : "<=");
    const Text beyond("%s %s", m.name, range.above_low ? ">" : ">=");
    const char* const made_up = range.has_high ? between : beyond;
    const char* const relation = range.relation != nullptr ? range.relation : made_up;

    // error takes the code as a template argument, so each code needs a case of its own. One
    // without a case ends as XE_BAD_PARAM, which is given the subject alone.
    switch (code_of(range, whole, place)) {
        case XE_INVALID_INT_RANGE_1: {
            const Text spaced("%.120s%s", relation, place == Place::call ? " " : "");  // messages about calls have it
            return report.error<XE_INVALID_INT_RANGE_1>(integer(x), subject, spaced, integer(low));
        }
        case XE_INVALID_INT_RANGE_2:
            return report.error<XE_INVALID_INT_RANGE_2>(integer(x), subject, integer(low), relation, integer(high));
        case XE_INVALID_REAL_RANGE_E:
            return report.error<XE_INVALID_REAL_RANGE_E>(x, subject, relation, low);
        case XE_INVALID_REAL_RANGE_F:
            return report.error<XE_INVALID_REAL_RANGE_F>(x, subject, relation, low);
        case XE_INVALID_REAL_RANGE_EE:
            return report.error<XE_INVALID_REAL_RANGE_EE>(x, subject, low, relation, high);
        case XE_INVALID_REAL_RANGE_EF:
            return report.error<XE_INVALID_REAL_RANGE_EF>(x, subject, low, relation, high);
        case XE_INVALID_REAL_RANGE_FE:
            return report.error<XE_INVALID_REAL_RANGE_FE>(x, subject, low, relation, high);
        case XE_INVALID_REAL_RANGE_FF:
            return report.error<XE_INVALID_REAL_RANGE_FF>(x, subject, low, relation, high);

        // The next two messages name what the option must not be less than.
        case XE_INT_OPT_ARG_LT:
            return report.error<XE_INT_OPT_ARG_LT>(subject, integer(x), range.relation != nullptr ? relation : m.name,
                                                   Text("%ld", integer(low)));
        case XE_2_REAL_ARG_LT:
            return report.error<XE_2_REAL_ARG_LT>(subject, x, Text("options.%.99s", relation), low, m.name, relation);
        default:
            return report.error<XE_BAD_PARAM>(subject);
    }
}

}  // namespace xel::optim
