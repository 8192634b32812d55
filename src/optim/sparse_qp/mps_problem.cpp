/*
 * Turns the lines of an MPS file into rows, columns and their elements, and chooses one problem,
 * objective and set of each kind by name or by first appearance. The reader is driven by its
 * current section: a line with something in column 1 may move it on, while other lines go to the
 * function for that section. Those functions hand back a fault code instead of reporting it. The
 * first fault ends the loop and is reported once, while the card still holds the line that caused
 * it. Rows must be complete before columns, and right-hand sides before ranges, because later
 * sections look up or build on what earlier ones stored.
 */
#include "optim/sparse_qp/mps_problem.hpp"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "frame/output.hpp"

namespace xel::optim {
namespace {

// In the order in which a file has them. Outside of the chosen problem there is none.
enum class Section { none, name, rows, columns, rhs, ranges, bounds, end };
// Stands in the order of Section, because a position found here is cast to a Section and a Section
// is used as an index. The texts are literals, so data() also serves as a C string in messages.
constexpr std::string_view keywords[] = {"", "NAME", "ROWS", "COLUMNS", "RHS", "RANGES", "BOUNDS", "ENDATA"};

// The columns in which the fields begin.
constexpr int field_2 = 5, field_3 = 15, field_4 = 25, field_5 = 40;

class MpsReader {
public:
    MpsReader(MpsProblem& problem, Xel_OutFile* echo, const Report& report) : to_(problem), echo_(echo), report_(report)
    {
    }
    bool read(std::FILE* file);

private:
    // Each of these functions returns XE_NOERROR or the fault.
    Integer take_card();
    Integer take_indicator();
    Integer close_section() const;
    Integer take_data();
    Integer take_row();
    Integer take_column();
    Integer take_marker();
    Integer take_limits();
    Integer take_bound();

    struct Pair {
        MpsName row;
        double value;
    };
    struct Pairs {
        int count = 0;
        Pair pair[2];
        const Pair* begin() const { return pair; }
        const Pair* end() const { return pair + count; }
    };
    Integer read_pairs(Pairs& pairs) const;
    Integer add_element(const MpsProblem::Row& row, double value);
    void make_integer(MpsProblem::Column& column);
    bool is_chosen(MpsChoice& set) const;
    void report(Integer code) const;

    MpsProblem& to_;
    Xel_OutFile* const echo_;
    const Report& report_;
    MpsCard card_;
    Section section_ = Section::none;
    bool has_content_ = false;   // a line that is neither blank nor a comment has come
    bool has_integers_ = false;  // the columns that come now are integer ones
};

// Stops at the first fault, at ENDATA or at the end of the file. The section is tested before the
// next read, so what follows ENDATA stays unread in the stream.
bool MpsReader::read(std::FILE* file)
{
    if (echo_ != nullptr) print<h02_formats, XM_H02_NEWLINE>(echo_, nullptr);
    Integer fault = XE_NOERROR;
    while (fault == XE_NOERROR && section_ != Section::end && card_.read(file)) {
        // The echo comes before the line is examined, so a line with a fault is printed too.
        if (echo_ != nullptr) {
            print<h02_formats, XM_MPS_ECHO_LINE>(echo_, nullptr, card_.line);
            print<h02_formats, XM_H02_NEWLINE>(echo_, nullptr);
        }
        fault = take_card();
    }
    to_.lines = card_.number;

    const auto is_missing = [](const MpsChoice& set) { return set.name && !set.is_found; };
    // A fault comes first, since it cuts the reading short and could make the other conditions
    // true merely as a consequence. A set is missing only if it has a name; with none asked for
    // and none in the file there is nothing to miss.
    if (fault != XE_NOERROR) report(fault);
    else if (!to_.problem.is_found) report_.error<XE_MPS_PROB_NOT_FOUND>();
    else if (is_missing(to_.rhs) || is_missing(to_.ranges) || is_missing(to_.bounds))
        report_.error<XE_MPS_RHS_RANGE_BND_NOT_FOUND>();
    else if (section_ != Section::end) report_.error<XE_MPS_ENDATA_NOT_FOUND>();
    else return true;
    return false;
}

Integer MpsReader::take_card()
{
    // This has to precede the test for blanks: a line whose text begins with a $ in field 3 or 5
    // looks blank in the columns but is a comment.
    if (card_.is_comment()) return XE_NOERROR;
    if (card_.is_blank(1, MpsCard::last)) return has_content_ ? XE_MPS_ILLEGAL_DATA_LINE : XE_NOERROR;
    has_content_ = true;
    if (card_[1] != ' ') return take_indicator();
    // Outside the chosen problem data lines are passed over without a check of their form.
    return section_ == Section::none ? XE_NOERROR : take_data();
}

// ---- Sections ----

Integer MpsReader::take_indicator()
{
    // The section that ends is checked before the new keyword is looked at, so an empty ROWS
    // section is reported as such even if the keyword is wrong as well.
    if (const Integer fault = close_section(); fault != XE_NOERROR) return fault;
    const std::string_view keyword = card_.keyword();
    // The first column behind the keyword, counted from 1: 5 for ROWS, which has four letters.
    const int after = static_cast<int>(keyword.size()) + 1;
    // Behind its name a problem may have a title.
    const bool is_name = keyword == "NAME";
    if (!card_.is_blank(after, is_name ? field_3 - 1 : MpsCard::last)) return XE_MPS_INVALID_INDICATOR;

    if (section_ == Section::none) {
        const MpsName name = card_.name(field_3);
        // Lines of other problems are skipped until the NAME that is wanted comes; without a wish
        // the first NAME is taken. The name is then stored as the chosen one.
        if (!is_name || (to_.problem.name && !(to_.problem.name == name))) return XE_NOERROR;
        to_.problem = {name, true};
        section_ = Section::name;
        return XE_NOERROR;
    }
    const auto found = std::find(std::begin(keywords), std::end(keywords), keyword);
    const auto next = static_cast<Section>(found - std::begin(keywords));
    // Up to RHS each section must follow directly on the one before. From RHS on, sections may be
    // left out but not repeated or turned back to: BOUNDS may follow RHS, but RANGES may not
    // follow BOUNDS. An unknown keyword is found at the end of the list, at 8, which would pass as
    // later and so needs its own test.
    const bool is_due = section_ < Section::rhs ? static_cast<int>(next) == static_cast<int>(section_) + 1
                                                : next > section_ && found != std::end(keywords);
    if (!is_due) return XE_MPS_INVALID_INDICATOR;
    section_ = next;
    return XE_NOERROR;
}

Integer MpsReader::close_section() const
{
    // An objective row below 0 means that no N row qualified, either because there was none or
    // because none had the wanted name.
    if (section_ == Section::rows) {
        if (to_.rows.size() == 0) return XE_MPS_NO_ROWS;
        if (to_.objective_row < 0) return XE_MPS_NO_OBJ;
    }
    return section_ == Section::columns && to_.columns.size() == 0 ? XE_MPS_NO_COLS : XE_NOERROR;
}

Integer MpsReader::take_data()
{
    switch (section_) {
        case Section::rows:
            return take_row();
        case Section::columns:
            // Neither a name nor a number may contain an apostrophe, so no valid line of
            // coefficients is taken for a marker. A marker with a flaw elsewhere still gets here
            // and is reported as one.
            return card_.columns(field_5, MpsCard::last).find("'INT") != std::string_view::npos ? take_marker()
                                                                                                : take_column();
        case Section::rhs:
        case Section::ranges:
            return take_limits();
        case Section::bounds:
            return take_bound();
        default:
            return XE_MPS_ILLEGAL_DATA_LINE;
    }
}

// ---- Rows ----

Integer MpsReader::take_row()
{
    if (card_[4] != ' ' || !card_.is_blank(13, MpsCard::last)) return XE_MPS_ILLEGAL_DATA_LINE;
    // Where the row's coefficients follow, a $ would begin a comment.
    if (!card_.has_type() || !card_.has_name(field_2) || card_[field_2] == '$') return XE_MPS_ILLEGAL_NAME;
    // The type may stand in column 2 or in column 3, but the next test refuses a line with both
    // filled.
    const char type = card_[2] == ' ' ? card_[3] : card_[2];
    if ((card_[2] != ' ' && card_[3] != ' ') || std::string_view("NGLE").find(type) == std::string_view::npos)
        return XE_MPS_INVALID_ROW_TYPE;

    const MpsName name = card_.name(field_2);
    if (to_.rows.find(name) != nullptr) return XE_MPS_REPEAT_ROW;
    // The objective is the N row with the wanted name, or the first N row without a wish. Further
    // N rows are stored as rows without limits. The size before the row is added is its index,
    // from 0.
    if (type == 'N' && to_.objective_row < 0 && (!to_.objective.name || to_.objective.name == name)) {
        to_.objective = {name, true};
        to_.objective_row = to_.rows.size();
    }
    const double infinity = to_.request.infinity;
    // The limits for a right-hand side of zero, which hold unless RHS changes them: G gives 0 to
    // infinity, L gives -infinity to 0, E gives 0 to 0.
    const bool has_lower = type == 'G' || type == 'E', has_upper = type == 'L' || type == 'E';
    return to_.rows.add({name, type, has_lower ? 0.0 : -infinity, has_upper ? 0.0 : infinity}) ? XE_NOERROR
                                                                                               : XE_ALLOC_FAIL;
}

// ---- Columns ----

// The one or two pairs of a line.
Integer MpsReader::read_pairs(Pairs& pairs) const
{
    // A name takes 8 columns, then come 2 blanks and 12 columns of number: 15 to 22 and 25 to 36
    // for the first pair, 40 to 47 and 50 to 61 for the second.
    for (const int from : {field_3, field_5}) {
        const bool is_first = from == field_3;
        const int number = from + 10, end = is_first ? 39 : MpsCard::last;
        // A pair without a name must be blank throughout. In COLUMNS the first pair is required;
        // in RHS and RANGES the second may stand alone.
        if (card_.is_blank(from, from + 7)) {
            if (!card_.is_blank(from, end) || (is_first && section_ == Section::columns))
                return XE_MPS_ILLEGAL_DATA_LINE;
            continue;
        }
        Pair& pair = pairs.pair[pairs.count++];
        if (!card_.is_blank(from + 8, from + 9) || (is_first && !card_.is_blank(number + 12, end)))
            return XE_MPS_ILLEGAL_DATA_LINE;
        if (!card_.has_name(from)) return XE_MPS_ILLEGAL_NAME;
        // Only the second number reaches the last column. If its digits go on behind column 61, it
        // is refused rather than read with its end cut off.
        if (!card_.has_number(number, pair.value) || (!is_first && card_.runs_over())) return XE_MPS_ILLEGAL_NUMBER;
        pair.row = card_.name(from);
    }
    return pairs.count > 0 ? XE_NOERROR : XE_MPS_ILLEGAL_DATA_LINE;
}

Integer MpsReader::take_column()
{
    if (!card_.is_blank(1, 4) || !card_.is_blank(13, 14)) return XE_MPS_ILLEGAL_DATA_LINE;
    if (!card_.has_name(field_2)) return XE_MPS_ILLEGAL_NAME;
    Pairs pairs;
    if (const Integer fault = read_pairs(pairs); fault != XE_NOERROR) return fault;

    const MpsName name = card_.name(field_2);
    NamedRecords<MpsProblem::Column>& columns = to_.columns;
    // The lines of a column must stand together, so only the column added last can go on. A name
    // known from further back means that the column was split.
    if (columns.size() == 0 || !(columns[columns.size() - 1].name == name)) {
        if (columns.find(name) != nullptr) return XE_MPS_SPLIT_COL;
        // The number of elements so far marks where those of this column begin. Together with the
        // rule against split columns this keeps the elements of each column in one unbroken run.
        if (!columns.add({name, to_.request.lower, to_.request.upper, to_.elements_count, has_integers_}))
            return XE_ALLOC_FAIL;
        to_.integers += has_integers_;
    }
    for (const Pair& pair : pairs) {
        const MpsProblem::Row* const row = to_.rows.find(pair.row);
        if (row == nullptr) return XE_MPS_UNKNOWN_ROWNAME;
        if (const Integer fault = add_element(*row, pair.value); fault != XE_NOERROR) return fault;
    }
    return XE_NOERROR;
}

Integer MpsReader::add_element(const MpsProblem::Row& row, double value)
{
    // Zeros are not stored, but the caller has looked up the row by then, so an unknown row name
    // is a fault even beside a zero.
    if (value == 0.0) return XE_NOERROR;
    if (!to_.elements.reserve(to_.elements_count + 1)) return XE_ALLOC_FAIL;
    // The index comes from the distance between pointers, so row must be a record inside to_.rows
    // and not a copy.
    to_.elements[to_.elements_count++] = {&row - to_.rows.begin(), value};
    return XE_NOERROR;
}

Integer MpsReader::take_marker()
{
    const bool opens = card_.has(field_5, "'INTORG'"), closes = card_.has(field_5, "'INTEND'");
    // Markers must alternate: inside a group of integer columns only 'INTEND' will do, outside
    // only 'INTORG'. What stands in columns 5 to 12 does not matter.
    if (!card_.is_blank(1, 4) || !card_.is_blank(13, 14) || !card_.has(field_3, "'MARKER'") ||
        !card_.is_blank(23, 39) || !card_.is_blank(48, MpsCard::last) || !(has_integers_ ? closes : opens))
        return XE_MPS_INVALID_INTORG_INTEND;
    has_integers_ = opens;
    return XE_NOERROR;
}

void MpsReader::make_integer(MpsProblem::Column& column)
{
    // Counts a column only when it changes, so one that a marker or an earlier bound made integer
    // is not counted twice.
    to_.integers += !column.is_integer;
    column.is_integer = true;
}

// ---- Limits and bounds ----

// Whether the line belongs to the set that counts: the one asked for, or the first.
bool MpsReader::is_chosen(MpsChoice& set) const
{
    const MpsName name = card_.name(field_2);
    // The first set seen becomes the choice if none was asked for, and from then on lines with
    // other names are left out.
    if (!set.name) set.name = name;
    if (!(set.name == name)) return false;
    set.is_found = true;
    return true;
}

Integer MpsReader::take_limits()
{
    if (!card_.is_blank(1, 4) || !card_.is_blank(13, 14)) return XE_MPS_ILLEGAL_DATA_LINE;
    if (!card_.has_name(field_2)) return XE_MPS_ILLEGAL_SETNAME;
    Pairs pairs;
    if (const Integer fault = read_pairs(pairs); fault != XE_NOERROR) return fault;

    const bool are_ranges = section_ == Section::ranges;
    // Lines of other sets must have the right form, but their row names are not looked up.
    if (!is_chosen(are_ranges ? to_.ranges : to_.rhs)) return XE_NOERROR;
    const double infinity = to_.request.infinity;
    const auto limited = [=](double value) { return std::max(-infinity, std::min(value, infinity)); };
    for (const Pair& pair : pairs) {
        MpsProblem::Row* const row = to_.rows.find(pair.row);
        if (row == nullptr) return XE_MPS_UNKNOWN_ROWNAME;
        const double value = limited(pair.value);
        if (row->type == 'N') continue;
        if (!are_ranges) {
            // L takes the value as its upper limit, G as its lower one, and E as both.
            if (row->type != 'L') row->lower = value;
            if (row->type != 'G') row->upper = value;
        } else if (row->type == 'G' || (row->type == 'E' && value >= 0.0)) {
            row->upper = limited(row->lower + std::fabs(value));
        } else {
            row->lower = limited(row->upper - std::fabs(value));
        }
    }
    return XE_NOERROR;
}

Integer MpsReader::take_bound()
{
    if (card_[4] != ' ' || !card_.is_blank(13, 14) || !card_.is_blank(23, 24) || !card_.is_blank(37, MpsCard::last))
        return XE_MPS_ILLEGAL_DATA_LINE;
    if (!card_.has_type()) return XE_MPS_ILLEGAL_NAME;
    if (!card_.has_name(field_2)) return XE_MPS_ILLEGAL_SETNAME;
    if (!card_.has_name(field_3)) return XE_MPS_ILLEGAL_NAME;
    double value = 0.0;
    // Whether the field is filled is kept apart from its value, since a written 0 is a value and a
    // blank is not.
    const bool has_value = !card_.is_blank(field_4, field_4 + 11);
    if (has_value && !card_.has_number(field_4, value)) return XE_MPS_ILLEGAL_NUMBER;
    if (!is_chosen(to_.bounds)) return XE_NOERROR;

    constexpr std::string_view with_value[] = {"LO", "UP", "FX", "UI"}, without[] = {"FR", "MI", "PL", "BV"};
    // Column 4 is known to be blank here, so comparing two characters from column 2 settles the
    // whole type.
    const auto is_among = [&](const auto& types) {
        return std::any_of(std::begin(types), std::end(types),
                           [&](std::string_view type) { return card_.has(2, type); });
    };
    const bool wants_value = is_among(with_value);
    if (!wants_value && !is_among(without)) return XE_MPS_INVALID_BND_TYPE;
    MpsProblem::Column* const column = to_.columns.find(card_.name(field_3));
    if (column == nullptr) return XE_MPS_UNKNOWN_COLNAME;
    // Types such as UP need a number, and types such as FR must not have one.
    if (wants_value != has_value) return XE_MPS_INVALID_BND_VAL;

    const double infinity = to_.request.infinity;
    const bool is_binary = card_.has(2, "BV"), is_whole = card_.has(2, "UI"), is_free = card_.has(2, "FR");
    // Each line changes only the limits that its type names and leaves the other as the request or
    // an earlier line set it. UI with 7 gives an integer column from 0 to 7, BV one from 0 to 1.
    if (card_.has(2, "LO") || card_.has(2, "FX")) column->lower = value;
    if (card_.has(2, "UP") || card_.has(2, "FX") || is_whole) column->upper = value;
    if (is_free || card_.has(2, "MI")) column->lower = -infinity;
    if (is_free || card_.has(2, "PL")) column->upper = infinity;
    if (is_binary) column->upper = 1.0;
    if (is_binary || is_whole) {
        column->lower = 0.0;
        make_integer(*column);
    }
    return XE_NOERROR;
}

// ---- Faults ----

// Reports the code among those whose message shows the line.
template <Integer... Codes>
bool report_line(Integer code, const MpsCard& card, const Report& report)
{
    // The codes are template arguments of error, so the code at run time is compared with each in
    // turn. The comma yields true after a report, which ends the chain; false means that no code
    // matched.
    return ((code == Codes && (report.error<Codes>(card.number, card.line), true)) || ...);
}

void MpsReader::report(Integer code) const
{
    // This fault can arise in COLUMNS, RHS and RANGES, so its message also names the section.
    if (code == XE_MPS_UNKNOWN_ROWNAME) {
        const char* const section = keywords[static_cast<int>(section_)].data();
        return report_.error<XE_MPS_UNKNOWN_ROWNAME>(section, card_.number, card_.line);
    }
    if (code == XE_MPS_ILLEGAL_NUMBER && card_.runs_over())
        return report_.error<XE_MPS_ILLEGAL_NUMBER>(card_.number, Text("%s\n  Numbers end in column 61.", card_.line));
    // What matches none of these is taken for XE_ALLOC_FAIL. A new fault code has to be added to
    // this list, or it will be reported as a lack of memory.
    if (!report_line<XE_MPS_ILLEGAL_DATA_LINE, XE_MPS_SPLIT_COL, XE_MPS_REPEAT_ROW, XE_MPS_ILLEGAL_NAME,
                     XE_MPS_ILLEGAL_SETNAME, XE_MPS_ILLEGAL_NUMBER, XE_MPS_INVALID_BND_TYPE, XE_MPS_INVALID_ROW_TYPE,
                     XE_MPS_INVALID_INTORG_INTEND, XE_MPS_INVALID_BND_VAL, XE_MPS_NO_COLS, XE_MPS_NO_OBJ,
                     XE_MPS_NO_ROWS, XE_MPS_UNKNOWN_COLNAME, XE_MPS_INVALID_INDICATOR>(code, card_, report_))
        report_.out_of_memory();
}

// An empty name must become a default MpsName, which tests as false and means no wish. The other
// constructor would pad it to eight blanks, which tests as true.
MpsChoice wanted(const char* name) { return {*name == '\0' ? MpsName() : MpsName(name)}; }

}  // namespace

MpsProblem::MpsProblem(const MpsRequest& request)
    : request(request),
      problem(wanted(request.problem)),
      objective(wanted(request.objective)),
      rhs(wanted(request.rhs)),
      ranges(wanted(request.ranges)),
      bounds(wanted(request.bounds)),
      rows(request.rows),
      columns(request.columns)
{
}

bool MpsProblem::read(std::FILE* file, Xel_OutFile* echo, const Report& report)
{
    return MpsReader(*this, echo, report).read(file);
}

void print_summary(const MpsProblem& problem, Xel_OutFile& output)
{
    const std::ptrdiff_t columns = problem.columns.size(), rows = problem.rows.size();
    if (problem.integers == 0) print<h02_formats, XM_MPS_FINISHED_READ>(&output, nullptr, problem.lines, columns, rows);
    else print<h02_formats, XM_MPS_FINISHED_READ_INT>(&output, nullptr, problem.lines, columns, problem.integers, rows);
    // Reading has replaced missing wishes by the names found, so these are the names in use. A set
    // that was neither asked for nor found shows as empty.
    print<h02_formats, XM_MPS_NAMES_SELECT>(&output, nullptr, problem.problem.name.text, problem.objective.name.text,
                                            problem.rhs.name.text, problem.ranges.name.text, problem.bounds.name.text);
    print<h02_formats, XM_MPS_DATA_ASSIGNED>(&output, nullptr);
}

}  // namespace xel::optim
