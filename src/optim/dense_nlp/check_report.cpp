/*
 * Turns the results of a derivative check into printed text and leaves those results unchanged.
 * report_check builds one CheckReport, which prints the objective, then the constraints, then the
 * difference intervals. The first two compare the number of elements set with rows times n, report
 * the check along a direction and, if wanted, hand a Section to each_element, which tallies the
 * verdicts and passes constant zeros on to be listed. The record must be filled beforehand, as its
 * counts, levels and verdicts decide which messages appear.
 */
#include "optim/dense_nlp/check_report.hpp"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "frame/output.hpp"
#include "optim/dense_nlp/derivative_check.hpp"

namespace xel::optim {
namespace {

// A list of elements in lines. A line ends with the first item that starts at its limit or beyond.
struct ListStyle {
    // A printf format whose conversions must match the indices passed to add, all as long.
    const char* item;
    int first_limit, step;
    bool from_line_end;  // the next limit counts from there, not from the last one
};

// The number of items must be known in advance, as the last one gets a full stop. Positions run on
// across lines instead of starting anew. With " %2ld" and a limit of 70, items of up to two digits
// take 4 places and start at 2, 6, 10 and so on: the 18th starts at 70 and ends its line. The next
// one starts at 75, and the limit is then 140.
class List {
public:
    List(const ListStyle& style, Integer count, Xel_OutFile& output)
        : style_(style), left_(count), limit_(style.first_limit), output_(output)
    {
    }

    template <class... Index>
    void add(Index... index)
    {
        const PlainNumbers numbers;
        char item[64];
        // The 1 is for the comma or full stop after the item. The line break of a full line counts
        // as a place too, below.
        const int length = std::snprintf(item, sizeof item, style_.item, static_cast<long>(index)...) + 1;
        const bool is_full = position_ >= limit_;
        position_ += length + is_full;
        if (is_full) limit_ = style_.from_line_end ? position_ + style_.step : limit_ + style_.step;
        write(output_, item, --left_ == 0 ? ".\n" : is_full ? ",\n" : ",");
    }

private:
    const ListStyle& style_;
    Integer left_;
    int position_ = 2, limit_;
    Xel_OutFile& output_;
};

// One group of functions: what the report says of it.
struct Section {
    bool is_gradient;  // of one objective, whose elements go by one index
    Integer rows;
    MatrixView<const double> derivatives;
    // Stored row by row, n to a row, so element (i, j) is at i * n + j.
    const Xel_Deriv_Comp* elements;
    // Both count from 1 and are included, so loops run from first - 1 to just before last.
    Integer first, last;  // columns checked
    ListStyle list;
};

// Holds references to most of what it is given, so it must not outlive the constructor's
// arguments.
class CheckReport {
public:
    CheckReport(const Xel_CheckSpec& spec, const CheckedDerivatives& derivatives, const Xel_Deriv_Check& record,
                Xel_OutFile& output)
        : spec_(spec),
          wanted_(spec.verify_grad),
          at_(derivatives),
          record_(record),
          output_(output),
          full_(record.print_deriv == Xel_D_Full)
    {
    }

    void objective() const;
    void constraints() const;
    void intervals() const;

private:
    template <Integer Format, class... Values>
    void print(Values... values) const
    {
        xel::print<e04_formats, Format>(&output_, nullptr, values...);
    }

    void tell_level() const;
    template <Integer RelativeError>
    void along_direction(const Xel_DirCheck& along, Integer function) const;
    void each_element(const Section& section) const;
    void element(const Section& section, Integer i, Integer j) const;
    void constants(const Section& section, Integer count) const;

    const Xel_CheckSpec& spec_;
    const WantedChecks wanted_;
    const CheckedDerivatives& at_;
    const Xel_Deriv_Check& record_;
    Xel_OutFile& output_;
    // Adds the single elements, the places of constant zeros and the intervals to the summaries.
    const bool full_;
};

// Called where the level before allowed for gaps but none were found. The table relies on three
// consecutive enumerators in this order, starting at Xel_AllG_SomeJ; any other level prints
// nothing.
void CheckReport::tell_level() const
{
    constexpr const char* names[] = {"Xel_AllG_SomeJ", "Xel_SomeG_AllJ", "Xel_AllG_AllJ"};
    const Integer place = record_.level - Xel_AllG_SomeJ;
    if (place >= 0 && place < 3) print<XM_CHANGE_DER_LEVEL>(names[place]);
}

void CheckReport::objective() const
{
    if (!wanted_.objective) return;
    const bool is_gradient = at_.m == 0;
    const Integer rows = is_gradient ? 1 : at_.m;
    // The product is formed in std::ptrdiff_t, as rows * n may exceed a narrower Integer. With 3
    // residuals, 4 variables and 2 elements missing, all is 12 and set is 10.
    const std::ptrdiff_t all = std::ptrdiff_t{rows} * at_.n, set = all - record_.n_grad_missing;
    print<XM_OBJ_GRAD>();
    if (set == all) {
        print<XM_ALL_G_OBJ>();
        if (has_some_gradient(record_.level_before)) tell_level();
    } else if (has_some_gradient(record_.level)) {
        print<XM_SOME_G_OBJ>(set, all, all - set);
    }
    // The checker skips a group in which nothing is set, so there are no results to report.
    if (set == 0) return;

    const Xel_DirCheck& along = record_.f_simple;
    if (is_gradient) {
        if (!wanted_.each_element) print<XM_SIMPLE_CHECK>();
        if (along.ok) print<XM_OK_GRAD>();
        else print<XM_WRONG_GRAD>();
        print<XM_SIMPLE_G_RES>(along.dir_deriv, along.diff_approx);
    } else {
        along_direction<XM_SUBFUN_REL_ERR>(along, along.max_fun);
    }
    if (wanted_.each_element)
        each_element({is_gradient, rows, at_.objective, record_.f_comp, spec_.obj_check_start, spec_.obj_check_stop,
                      is_gradient ? ListStyle{" %2ld", 70, 70, false} : ListStyle{" (%ld,%ld)", 52, 50, true}});
}

void CheckReport::constraints() const
{
    if (at_.ncnlin == 0 || !wanted_.constraints) return;
    const std::ptrdiff_t all = std::ptrdiff_t{at_.ncnlin} * at_.n, set = all - record_.n_jac_missing;
    print<XM_CON_GRAD>();
    if (set == all) {
        print<XM_ALL_G_CON>();
        if (has_some_jacobian(record_.level_before)) tell_level();
    } else {
        print<XM_SOME_G_CON>(set, all, all - set);
    }
    // Without residuals the report goes on even if nothing is set: n_var is still 0 from
    // initialise, and along_direction then says that there was no such check.
    if (set == 0 && at_.m > 0) return;

    along_direction<XM_CON_REL_ERR>(record_.c_simple, record_.c_simple.max_con);
    if (wanted_.each_element)
        each_element({false, at_.ncnlin, at_.constraints, record_.c_comp, spec_.con_check_start, spec_.con_check_stop,
                      at_.m == 0 ? ListStyle{" %2ld,%2ld", 70, 70, false} : ListStyle{" (%ld,%ld)", 53, 51, false}});
}

template <Integer RelativeError>
void CheckReport::along_direction(const Xel_DirCheck& along, Integer function) const
{
    // A variable takes part only if its whole column can be checked. In a 2 by 2 Jacobian that
    // lacks both diagonal elements, two elements are set but n_var is 0. The default ok is false
    // then, so going on would report a failure.
    if (along.n_var == 0) return print<XM_NO_SIMPLE_CHECK>();
    if (!wanted_.each_element) print<XM_SIMPLE_CHECK>();
    if (along.ok) print<XM_JAC_OK>();
    else print<XM_JAC_NOK>();
    print<RelativeError>(along.max_err, function);
}

void CheckReport::each_element(const Section& section) const
{
    Integer checked = 0, bad = 0, small = 0, zeros = 0, worst_row = 1, worst_column = 1;
    double largest = 0.0;
    print<XM_COMP_CHECK>();
    if (full_ && section.is_gradient) print<XM_OBJ_COMP_HEADINGS>();
    for (Integer i = 0; i < section.rows; ++i) {
        if (full_ && !section.is_gradient) {
            if (section.elements == record_.f_comp) print<XM_SUBFUN_NO>(i + 1);
            else print<XM_CON_NO>(i + 1);
            print<XM_JAC_ELEM_HEAD>();
        }
        for (Integer j = section.first - 1; j < section.last; ++j) {
            const Xel_Deriv_Comp& result = section.elements[std::ptrdiff_t{i} * at_.n + j];
            if (!result.checked) continue;
            ++checked;
            bad += !result.ok;
            // Relies on the wording of verdict() in derivative_check.cpp, where "Small
            // derivative?" is the one text that starts like this. Change both together.
            small += !result.ok && std::strncmp(result.comment, "Small", 5) == 0;
            zeros += result.const_zero;
            if (full_ && !result.const_zero) element(section, i, j);
            // Of equal errors the first one stays. If all are 0, the place remains row 1, column
            // 1.
            if (result.rel_err <= largest) continue;
            largest = result.rel_err;
            worst_row = i + 1;
            worst_column = j + 1;
        }
    }
    if (zeros > 0) constants(section, zeros);

    if (section.is_gradient) {
        if (bad == 0) print<XM_ALL_OBJ_GOOD>(checked, checked, section.first, section.last);
        else if (bad == small) print<XM_SMALL_DERIV>(bad, checked);
        else print<XM_SOME_OBJ_WRONG>(bad, checked, section.first, section.last);
        print<XM_SIZE_ERROR>(largest, worst_column);
    } else if (checked > 0) {
        if (bad == 0) print<XM_ALL_JAC_GOOD>(checked, checked, section.first, section.last);
        else print<XM_SOME_JAC_WRONG>(bad, checked, section.first, section.last);
        print<XM_SIZE_JAC_ERROR>(largest, worst_row, worst_column);
    }
}

void CheckReport::element(const Section& section, Integer i, Integer j) const
{
    const Xel_Deriv_Comp& result = section.elements[std::ptrdiff_t{i} * at_.n + j];
    print<XM_COMP_VALS>(j + 1, at_.x[j], result.h_opt, section.derivatives(i, j), result.diff_approx,
                        result.ok ? "OK" : "BAD?", result.itns, result.ok ? "" : result.comment);
}

void CheckReport::constants(const Section& section, Integer count) const
{
    if (count == 1) print<XM_ZERO_ELEMENT>();
    else print<XM_ZERO_ELEMENTS>(count);
    if (!full_) return;
    if (count == 1) print<XM_ZERO_ELEMENT_IS>();
    else print<XM_ZERO_ELEMENTS_ARE>();

    List list(section.list, count, output_);
    for (Integer i = 0; i < section.rows; ++i)
        for (Integer j = section.first - 1; j < section.last; ++j) {
            // Must find as many elements as each_element counted, or the full stop is misplaced.
            // That one also asks for checked, but compare() sets const_zero together with checked,
            // so both agree.
            if (!section.elements[std::ptrdiff_t{i} * at_.n + j].const_zero) continue;
            if (section.is_gradient) list.add(j + 1);
            else list.add(i + 1, j + 1);
        }
}

void CheckReport::intervals() const
{
    const bool lacks_some = (record_.n_grad_missing > 0 && has_some_gradient(record_.level)) ||
                            (record_.n_jac_missing > 0 && has_some_jacobian(record_.level));
    if (!full_ || !lacks_some) return;
    const auto has_unchecked = [&](const Xel_Deriv_Comp elements[], Integer rows, Integer j) {
        for (std::ptrdiff_t i = 0; i < rows; ++i)
            if (!elements[i * at_.n + j].checked) return true;
        return false;
    };
    print<XM_FIN_DIFF_HEAD>();
    for (Integer j = 0; j < at_.n; ++j) {
        // A single gradient has m = 0 but still one row of elements. Without nonlinear constraints
        // c_comp may be null, but the loop over 0 rows doesn't read it.
        if (!has_unchecked(record_.f_comp, std::max(at_.m, 1), j) && !has_unchecked(record_.c_comp, at_.ncnlin, j))
            continue;
        const Xel_FD_Interval& found = record_.fd_int[j];
        print<XM_FIN_DIFF_INT>(j + 1, at_.x[j], found.h_forward, found.h_central, found.err_est);
    }
}

}  // namespace

void report_check(const Xel_CheckSpec& spec, const CheckedDerivatives& derivatives, const Xel_Deriv_Check& record,
                  Xel_OutFile& output)
{
    const CheckReport report(spec, derivatives, record, output);
    report.objective();
    report.constraints();
    report.intervals();
}

}  // namespace xel::optim
