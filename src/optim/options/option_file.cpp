/*
 * Reads one solver's block from an option file into an options record. read_options opens the
 * files, finds the solver and prepares the record; find_block moves to the block, and read_block
 * takes it in pairs of keyword and value. For each pair find_keyword gives the option, store
 * converts the word and writes it into the record, and settle_value checks it there, so a refused
 * value has to be unset again. Words holds the position in the file for all of them, and faults go
 * to the report while reading continues where it can.
 */
#include "optim/options/option_file.hpp"

#include <cerrno>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <utility>

#include "frame/output.hpp"
#include "optim/options/checks.hpp"
#include "optim/options/shared_tables.hpp"
#include "optim/options/solver_call.hpp"
#include "optim/options/solvers.hpp"
#include "optim/options/words.hpp"

namespace xel::optim {

namespace {

// ---- What each record has ----

bool not_standard_input(const char* name) { return std::strcmp(name, "stdin") != 0; }

// What differs between the two records: the solvers that may be named, the rows that are valid for
// each of them, and the chapter of the output.
template <class Options>
struct Reading;
template <>
struct Reading<Xel_Optim_Options> {
    // The list of solvers is shared by both chapters; the empty second macro drops the other
    // chapter's entries.
    static constexpr const Solver* solvers[] = {
#define XEL_E04_SOLVER(solver, ...) &solver,
#define XEL_H02_SOLVER(...)
#include "optim/options/solvers.def"
#undef XEL_E04_SOLVER
#undef XEL_H02_SOLVER
    };
    // The listing is written to outfile, so standard input is refused as its name.
    static constexpr Option common[] = {{option::list, TRUE},
                                        {option::outfile, "", {.valid_text = not_standard_input}}};
    static constexpr const char* chapter = "E04";
};
template <>
struct Reading<Xel_IP_Options> {
    static constexpr const Solver* solvers[] = {&branch_and_bound, &integer_mps_reader};
    static constexpr Option common[] = {{ip_option::list, TRUE},
                                        {ip_option::outfile, "", {.valid_text = not_standard_input}}};
    static constexpr const char* chapter = "H02";
};

// ---- Values ----

// Stores what the word says; false, and the member as it was, when that is no value of its type.
bool store(const Option& option, const char* word, const Settings& record)
{
    const Member& m = *option.member;
    // Returns true so that it can end a chain of conditions: the member is written only once the
    // checks before it have passed.
    const auto accept = [&](double number) {
        record.set(m, number);
        return true;
    };
    // Named values come before the conversion, so a word can stand for a number in a numeric
    // option.
    for (const Choice& named : option.special.named)
        if (same_word(word, named.listed)) return accept(named.value);

    char* end;
    // strtod sets errno on a fault but doesn't clear it on success, so an old ERANGE would look
    // like an overflow.
    errno = 0;
    switch (m.kind) {
        case Member::integer:
        case Member::real: {
            const PlainNumbers plain;
            // Only digits in the rest lead to a refusal: 5x is read as 5. For an integer 1e3 gives
            // 1000, as strtod has read the exponent and nothing is left to cut off. With .5 the
            // second conversion finds no digits and leaves end at the word, which is refused
            // below.
            double number = std::strtod(word, &end);
            // Digits that it leaves belong to the number that was meant: 1,000 isn't 1, nor is 1d25.
            if (std::strpbrk(end, "0123456789") != nullptr) return false;
            // An Integer ends where its digits do: 1.5 is 1. But 1e3 isn't.
            if (m.kind == Member::integer && std::trunc(number) != number)
                number = static_cast<double>(std::strtoll(word, &end, 10));
            // ERANGE can also mean a number too close to zero. 1e-400 is accepted as the tiny
            // value or 0 that strtod returns, while 1e400 is refused.
            const bool overflow = errno == ERANGE && std::abs(number) > 1;
            using Range = std::numeric_limits<Integer>;
            // The comparison is made on the double, before the conversion to Integer that would be
            // undefined out of range.
            const bool fits = m.kind == Member::real || (number >= Range::min() && number <= Range::max());
            return end != word && !overflow && fits && accept(number);
        }
        case Member::truth:
            if (same_word(word, "TRUE")) return accept(TRUE);
            return same_word(word, "FALSE") && accept(FALSE);
        // Bit i of hidden_choices belongs to first + i. A hidden choice is refused like an unknown
        // word, though calls may use it.
        case Member::choice:
            for (Integer choice = m.first; choice <= m.last; ++choice)
                if (!(m.hidden_choices >> (choice - m.first) & 1) && same_word(word, name_of(choice)))
                    return accept(choice);
            return false;
        case Member::text:
            // Too long a text is refused rather than cut: a member of 512 bytes takes up to 511
            // characters.
            if (std::strlen(word) >= m.size) return false;
            record.set(m, word);
            return true;
        case Member::pointer:
            break;
    }
    return false;
}

void list_value(const Option& option, const Settings& read, const Echo& echo)
{
    const Member& m = *option.member;
    const double value = read[m];
    const char* text = nullptr;
    if (m.kind == Member::truth) text = value != 0 ? "TRUE" : "FALSE";
    if (m.kind == Member::choice) text = name_of(static_cast<Integer>(value));
    if (m.kind == Member::text) text = read.text(m);
    // Comes last so that a named value replaces the plain form, also for a number, which otherwise
    // has no text.
    for (const Choice& named : option.special.named)
        if (named.value == value) text = named.listed;

    if (text != nullptr) print<e04_formats, XM_SET_TEXT>(echo.file, echo.control, m.name, text);
    else if (m.kind == Member::real) print<e04_formats, XM_SET_DOUBLE>(echo.file, echo.control, m.name, value);
    else print<e04_formats, XM_SET_INT>(echo.file, echo.control, m.name, static_cast<Integer>(value));
}

// Whether the solver takes the value that was read; a fault is reported.
bool takes(const Option& option, const Settings& read, const Report& report)
{
    const Member& m = *option.member;
    const Special& special = option.special;
    // Such a check stands in for all the others below.
    if (special.checked_by != nullptr) return special.checked_by(read, report);

    const double value = read[m];
    // One bound for files is enough to replace the whole range: if only a low one is given there,
    // the high one of the ordinary range no longer counts.
    const Range& range = special.in_files.has_low || special.in_files.has_high ? special.in_files : option.range;
    const Choices choices = special.choices_in_files.empty() ? option.choices : special.choices_in_files;
    switch (m.kind) {
        case Member::integer:
        case Member::real:
            // A named value is accepted even when it lies outside the range.
            if (range.holds(value, read) || among(special.named, value)) return true;
            report_range(m, value, range, read, Place::file, report);
            return false;
        case Member::choice:
            // Without a list of choices, whatever store let through is accepted.
            if (choices.empty() || among(choices, value)) return true;
            return report.refuse<XE_INVALID_ENUM_RANGE>(name_of(static_cast<Integer>(value)), m.name);
        case Member::text:
            if (special.valid_text == nullptr || special.valid_text(read.text(m))) return true;
            return report.refuse<XE_INVALID_TEXT_RANGE>(read.text(m), m.name);
        case Member::truth:
        case Member::pointer:
            break;
    }
    return true;
}

// ---- The file ----

// The solver with this name, and the name as the library writes it.
template <class Options>
std::pair<const Solver*, const char*> find_solver(std::string_view wanted)
{
    // The name that matched is returned, not always the short one, so that messages use the name
    // the caller knows. If nothing matches, both pointers are NULL.
    for (const Solver* const solver : Reading<Options>::solvers)
        for (const char* const name : {solver->name, solver->long_name})
            if (same_word(name, wanted)) return {solver, name};
    return {};
}

// Goes to the first word of the solver's block.
bool find_block(Words& words, const Solver& solver, const Report& report)
{
    // named_next is updated after a word has been dealt with, so it is true just for the word
    // behind a "begin". If that word names another solver, it is reported and the search goes on
    // to the next "begin".
    for (bool named_next = false; words.next(); named_next = words.is("begin")) {
        if (!named_next) continue;
        if (words.is(solver.name) || words.is(solver.long_name)) return true;
        report.error<XE_INVALID_BEGIN>();
    }
    return false;
}

// A statement follows, or a value; not the end of the block.
bool next_in_block(Words& words) { return words.next() && !words.is("end") && !words.is("begin"); }

void report_keyword(const Words& words, const Member* member, const char* solver_name, const Report& report)
{
    const char first = words.text()[0];
    // A known member that files can't set gets a message of its own if it is a pointer or tdv.
    // Otherwise the first character decides: a letter or underscore makes it an unknown field,
    // anything else no name at all.
    if (member != nullptr && (member->kind == Member::pointer || member == &option::tdv))
        report.error<XE_INVALID_OPTION>(words.line(), words.text());
    else if (first == '_' || (first >= 'a' && first <= 'z') || (first >= 'A' && first <= 'Z'))
        report.error<XE_FIELD_UNKNOWN>(words.line(), words.text(), solver_name);
    else report.error<XE_INVALID_OPTION_NAME>(words.line(), words.text());
}

// A block of statements. Of several faults of a kind in one line only the first one is reported: the rest mostly follow
// from it.
template <class Options>
void read_block(Words& words, const Solver& solver, const char* solver_name, const Settings& record, const Echo& echo,
                const Report& report)
{
    Integer strange_line = 0, faulty_line = 0;
    // A status other than 0 in the output ends the block early.
    while (echo.file->status == 0 && next_in_block(words)) {
        const Keyword keyword = find_keyword<Options>(solver, words.too_long() ? "" : words.text());
        if (keyword.option == nullptr) {
            if (words.line() != std::exchange(strange_line, words.line()))
                report_keyword(words, keyword.member, solver_name, report);
            continue;
        }
        strange_line = 0;
        // A copy is needed because the next call moves words on to the value, while the messages
        // still have to quote the keyword.
        char as_written[Words::longest + 1];
        std::strcpy(as_written, words.text());
        // The block or the file ended where a value was due. If an open comment swallowed it,
        // read_options reports the comment, and a second message here would only mislead.
        if (!next_in_block(words)) {
            if (words.open_comment() == 0) report.error<XE_NO_VALUE>(words.line(), as_written);
            return;
        }
        if (words.too_long() || !store(*keyword.option, words.text(), record)) {
            if (words.line() != std::exchange(faulty_line, words.line()))
                report.error<XE_INVALID_VALUE>(words.line(), words.text(), as_written);
            continue;
        }
        faulty_line = 0;
        // For solvers with unchecked files the value stays as stored, and the statement is echoed
        // in the file's own words.
        if (!solver.files_unchecked) settle_value(*keyword.option, record, echo, report);
        else if (echo.control->print) {
            // Two words of the greatest length, " = ", the newline and the terminating null fit
            // into it.
            char line[2 * Words::longest + 8];
            std::snprintf(line, sizeof line, "%s = %s\n", as_written, words.text());
            write(*echo.file, line, "");
        }
    }
}

}  // namespace

template <class Options>
Keyword find_keyword(const Solver& solver, std::string_view word)
{
    // The solver's own rows come first, so its description of a member takes precedence over the
    // common one.
    for (const std::span<const Option> rows : {solver.options, std::span<const Option>(Reading<Options>::common)})
        for (const Option& option : rows) {
            const Member* const m = option.member;
            if (m == nullptr || m->number == 0 || !same_word(word, m->name)) continue;
            if (m->kind == Member::pointer) return {nullptr, m};
            // A row meant only for calls doesn't end the search, as a later row may describe the
            // same member for files.
            if (!option.special.only_in_calls) return {&option, m};
        }
    // From here on, a match only serves the message: the member is returned without an option, so
    // nothing can be stored in it.
    for (const Array& array : solver.arrays)
        if (same_word(word, array.member.name)) return {nullptr, &array.member};
    for (const Member* const m : solver.not_in_files)
        if (same_word(word, m->name)) return {nullptr, m};
    return {};
}

void settle_value(const Option& option, const Settings& read, const Echo& echo, const Report& report)
{
    const Member& m = *option.member;
    const Special& special = option.special;
    // A file can write the very number that means "not set": -11111 for an integer option is then
    // neither checked nor listed.
    if (!read.has(m)) return;
    if (!takes(option, read, report)) {
        // Some options keep even a refused value; the others go back to unset, as if the file
        // hadn't mentioned them.
        if (!special.stays) read.set(m, m.unset);
        return;
    }
    list_value(option, read, echo);
    // Another option may have to keep up with this one. If it holds 5 and 8 was read, it is raised
    // and the change listed; if it holds 8 or more, or isn't set, it stays as it is.
    if (special.raises == nullptr || !read.has(*special.raises) || !(read[*special.raises] < read[m])) return;
    const double before = read[*special.raises], after = special.raised_to(read[m]);
    read.set(*special.raises, after);
    const char* const other = special.raises->name;
    print<e04_formats, XM_RESET>(echo.file, echo.control, other, before, after, other, special.raised_range);
}

template <class Options>
void read_options(const char* solver_name, const char* option_file, Options& options, bool print_them,
                  const char* outfile, const Report& report)
{
    Xel_OutFile output{};
    output.chapter = Reading<Options>::chapter;
    const Xel_PrintControl control{marks[0], marks[1], 0, print_them, 0, 0, 0, nullptr};
    // An output that can't be written ends the call before the option file is opened or the record
    // touched.
    if (print_them) {
        if (outfile == nullptr) outfile = "stdout";
        if (!writable(outfile, report)) return;
        x04caz(output.name, outfile, sizeof output.name - 1);
    }
    const bool standard_input = std::strcmp(option_file, "stdin") == 0;
    std::FILE* const file = standard_input ? stdin : std::fopen(option_file, "r");
    if (file == nullptr) return report.error<XE_NOT_READ_FILE>(option_file);

    const auto [solver, name] = find_solver<Options>(solver_name);
    if (solver == nullptr) report.error<XE_NOT_FUN_NAME>(solver_name);
    else {
        // A record that already has its marks keeps its values, so several files can be read into
        // it one after the other.
        if (!initialised(options)) initialise(options);
        options.name = solver->name;
        options.long_name = solver->long_name;
        const Echo echo{&output, &control};
        print<e04_formats, XM_INTRO>(&output, &control, solver->name, option_file);

        Words words(file);
        // The problem isn't known yet while a file is read, so the sizes are all 0. Settings
        // refers to this object, which must outlive it.
        const Sizes unknown;
        if (find_block(words, *solver, report))
            read_block<Options>(words, *solver, name, Settings(unknown, &options), echo, report);
        if (words.open_comment() != 0) report.error<XE_UNBALANCED_COMMENT>(words.open_comment());
        // Who reads on in standard input starts with the line after the block.
        if (standard_input) words.finish_line();
        // A read error can look like the end of the file to the loops above, so it is asked for
        // separately, and before fclose ends the use of the stream.
        if (std::ferror(file)) report.error<XE_NOT_READ_FILE>(option_file);
    }
    // Standard input belongs to the caller and stays open.
    if (!standard_input && std::fclose(file) != 0) report.error<XE_NOT_CLOSE_FILE>(option_file);
    report_output(output, report);
    report.success();
}

// The templates are defined in this file, so other files can link only to the instances made here.
template void read_options(const char*, const char*, Xel_Optim_Options&, bool, const char*, const Report&);
template void read_options(const char*, const char*, Xel_IP_Options&, bool, const char*, const Report&);
template Keyword find_keyword<Xel_Optim_Options>(const Solver&, std::string_view);
template Keyword find_keyword<Xel_IP_Options>(const Solver&, std::string_view);

}  // namespace xel::optim
