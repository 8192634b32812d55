/*
 * Prints the options in force by letting the text of each line ask for its own values.
 * list_options goes through the solver's lines and cuts them at their placeholders: label_of takes
 * the label in front of one, find looks up what belongs to that label, and fill formats the piece
 * and moves the format pointer behind it. The wording of the formats is therefore tied to the
 * labels and member names used here; if one changes alone, the value is no longer found.
 */
#include "optim/options/listing.hpp"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <string_view>

#include "frame/machine.hpp"
#include "frame/output.hpp"
#include "optim/options/kept_arrays.hpp"

namespace xel::optim {

namespace {

// What stands in place of a placeholder: its letter tells which of the two.
struct Shown {
    double number = 0;
    const char* text = "";
};

// The words that belong to the placeholder behind them: "max_df" of "\n max_df.................. ".
std::string_view label_of(std::string_view before)
{
    // Cutting at the last dot drops whatever stands between the dots and the placeholder. Without
    // a dot, only the blanks at the end go.
    const std::size_t dots = before.rfind('.');
    if (dots != before.npos) before = before.substr(0, dots);
    before = before.substr(0, before.find_last_not_of(". ") + 1);
    // Several labels can share a line: of "  Integers   Reals..... " only "Reals" is left.
    for (const std::string_view gap : {"\n", "  "})
        if (const std::size_t at = before.rfind(gap); at != before.npos) before = before.substr(at + gap.size());
    return before.substr(before.find_first_not_of(' '));
}

// A listed name for the value wins over its plain form. " TRUE" has a blank in front so that it is
// as wide as "FALSE".
const char* words(const Option& option, const Settings& in_force)
{
    const Member& m = *option.member;
    const double value = in_force[m];
    for (const Choices choices : {option.choices, option.special.named})
        for (const Choice& choice : choices)
            if (choice.value == value) return choice.listed;
    return m.kind == Member::text ? in_force.text(m) : value != 0 ? " TRUE" : "FALSE";
}

template <class Options>
Shown find(std::string_view label, const Solver& solver, const Sizes& sizes, Options& in_force)
{
    const double nonlinear = std::max(sizes.nonln, sizes.njnln);
    // The factor 1.0 turns an Integer into a double, which braces wouldn't do without an error.
    // With n = 10, nonln = 3 and njnln = 5, there are 5 nonlinear and 5 linear variables.
    const struct {
        const char* label;
        double number;
    } numbers[] = {
        {"Number of variables", 1.0 * sizes.n},
        {"Variables", 1.0 * sizes.n},
        {"Nonlinear variables", nonlinear},
        {"Linear variables", sizes.n - nonlinear},
        {"Nonlinear objective vars", 1.0 * sizes.nonln},
        {"Nonlinear Jacobian vars", 1.0 * sizes.njnln},
        {"Number of integer variables", 1.0 * sizes.nint},
        {"Number of residuals", 1.0 * sizes.m},
        {"Objective matrix rows", 1.0 * sizes.m},
        {"Hessian columns", 1.0 * sizes.ncolh},
        {"Linear constraints", 1.0 * sizes.nclin},
        {"Nonlinear constraints", 1.0 * sizes.ncnlin},
        {"Integers", 1.0 * sizes.integers},
        {"Reals", 1.0 * sizes.reals},
        {"machine precision", precision},
        {"eps (machine precision)", precision},
    };
    for (const auto& entry : numbers)
        if (label == entry.label) return {.number = entry.number};
    if (label == "Parameters to") return {.text = solver.name};
    if (label == "outfile") return {.text = in_force.outfile};
    // These labels differ from the names of their members. They are only translated here; the
    // search through the options below then finds the value.
    const struct {
        const char *label, *member;
    } other_labels[] = {
        {"Problem type", "prob"},
        {"Names", "crnames"},
        {"Start obj check at col", "obj_check_start"},
        {"Stop obj check at col", "obj_check_stop"},
        {"Start con check at col", "con_check_start"},
        {"Stop con check at col", "con_check_stop"},
    };
    for (const auto& entry : other_labels)
        if (label == entry.label) label = entry.member;

    const Settings settings(sizes, &in_force);
    // Number and text are both filled in, since only the letter of the placeholder decides which
    // one is printed.
    for (const Option& option : solver.options)
        if (option.member != nullptr && label == option.member->name)
            return {.number = settings[*option.member], .text = words(option, settings)};

    // What is no option of the solver is looked up as an array, and the answer tells whose memory
    // it is.
    const ArrayState array = look_at(in_force, label);
    return {.number = unset_number, .text = array.pointer == nullptr ? "Null" : array.owned ? " Xel" : "User"};
}

// The format up to the end of its first placeholder, filled in; moves on behind it.
int fill(char* place, std::size_t room, const char*& format, const char* placeholder, const Shown& shown)
{
    // Flags, width, precision and the l are passed over: in "%5ld" this stops at d. The cast to
    // long below relies on that l.
    const char* end = placeholder + 1;
    while (!std::isalpha(static_cast<unsigned char>(*end)) || *end == 'l') ++end;
    const char letter = *end++;
    char piece[128];
    x04caz(piece, format, static_cast<Integer>(std::min<std::ptrdiff_t>(end - format, sizeof piece - 1)));
    format = end;
    if (letter == 's') return std::snprintf(place, room, piece, shown.text);
    if (letter == 'd') return std::snprintf(place, room, piece, static_cast<long>(shown.number));
    return std::snprintf(place, room, piece, shown.number);
}

}  // namespace

template <class Options>
void list_options(const Solver& solver, const Sizes& sizes, Options& in_force, Xel_OutFile& output)
{
    const char* const* const formats = std::is_same_v<Options, Xel_IP_Options> ? xel_h02mesg : xel_e04mesg;
    const PlainNumbers plain;
    for (const Line& line : solver.listing) {
        if (line.when != nullptr && !line.when(Settings(sizes, &in_force))) continue;
        // A message from the table must contain ": "; the listing starts behind it.
        const char* format = line.text != nullptr ? line.text : std::strstr(formats[line.format], ": ") + 2;

        char text[1024];  // a file name has up to 511 characters, the rest is short
        std::size_t length = 0;
        // Each % counts as the start of a placeholder, so a format can't contain a literal %%.
        while (const char* const placeholder = std::strchr(format, '%')) {
            const Shown shown = find(label_of({format, placeholder}), solver, sizes, in_force);
            length += static_cast<std::size_t>(fill(text + length, sizeof text - length, format, placeholder, shown));
            // snprintf returns the length that the whole text would have had. If that were 1100,
            // length becomes 1023, so the room left stays at least 1 and the subtraction can't
            // wrap around.
            length = std::min(length, sizeof text - 1);
        }
        std::snprintf(text + length, sizeof text - length, "%s", format);
        write(output, text, "");
    }
}

template void list_options(const Solver&, const Sizes&, Xel_Optim_Options&, Xel_OutFile&);
template void list_options(const Solver&, const Sizes&, Xel_IP_Options&, Xel_OutFile&);

}  // namespace xel::optim
