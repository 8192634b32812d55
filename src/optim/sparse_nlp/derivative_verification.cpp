/*
 * Compares the derivatives that a caller's functions return with finite differences, for the
 * constraints first and then for the objective. A cheap pass moves along one or two directions,
 * and a pass column by column can follow; both share scratch arrays and one trial point, so each
 * evaluation overwrites the one before. A difference that matches clears a derivative, while a
 * mismatch is a mere doubt, to be settled by evaluations with derivatives at other points. Two
 * results travel separately: whether the evaluations worked, and whether the derivatives are
 * right.
 */
#include "optim/sparse_nlp/derivative_verification.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "linalg/kernels/vectors.hpp"
#include "optim/options/precision_powers.hpp"
#include "optim/smooth/promised_changes.hpp"

namespace xel::optim::sparse {
namespace {

// This marker is found with ==, so an element that the caller leaves alone has to keep exactly
// this value.
constexpr double unset = NonlinearFunctions::unset;
// An absolute limit, for rows without an element in the column: there is no derivative to relate
// the difference to.
constexpr double negligible_element = eps_08;
// About 6.4e-4, as a limit for relative_error(). For an element of 3 the difference may be off by
// 4 * 6.4e-4, about 2.6e-3, before the row becomes a suspect.
constexpr double tolerated = 0x1.51dc274eebdbcp-11;  // and to the power 0.2

// Derivatives may be wrong by that part of a function's terms. Those of rows have to lead to a feasible point only.
constexpr double margin_of_rows = 1e-2, margin_of_objective = 1e-3;

// The 1 in the divisor makes the error absolute for small elements and relative for large ones: 0
// against 0.001 gives 0.001, and 999 against 1000 gives 1 / 1000.
double relative_error(double element, double difference)
{
    return std::fabs(difference - element) / (1.0 + std::fabs(element));
}

// An element can be bad without failing the check, for which its error has to be 1 or more, or no
// number. An element of 1 against a difference of 1.5 has the error 0.25 and is just bad; against
// 3.5 the error is 1.25 and the check fails.
struct Tally {  // of an element-by-element comparison
    Integer good = 0, bad = 0, row = 0, column = 0;
    double worst = 0.0;
    bool fails = false;

    // Returns the element's label.
    const char* count(double error, Integer i, Integer j, bool is_good)
    {
        // Negated so that an error that is no number is recorded, too. If the errors are all 0,
        // row and column stay 0.
        if (!(error <= worst)) {
            worst = error;
            row = i;
            column = j;
        }
        ++(is_good ? good : bad);
        fails = fails || !(is_good || error < 1.0);
        return is_good ? "OK  " : "BAD?";
    }
};

// Compares the derivatives of the constraints with differences, or those of the objective: a single row with all
// elements.
class Verification {
public:
    // The flag are_rows fixes the sizes for the life of the object: njnln variables and ncnln
    // functions, or nonln variables and one function. The object has to be tested with operator
    // bool before run(), since the arrays may be lacking.
    Verification(const GivenNonlinearProgram& program, NonlinearFunctions& functions, const VerificationRules& rules,
                 const double x[], const FunctionValues& at, const LinePrinter& print, bool are_rows)
        : p_(program),
          functions_(functions),
          rules_(rules),
          x_(x),
          at_(at),
          print_(print),
          are_rows_(are_rows),
          n_(are_rows ? program.njnln : program.nonln),
          count_(are_rows ? program.ncnln : 1),
          changes_({n_, x, program.bl, program.bu, rules.f_prec, are_rows ? margin_of_rows : margin_of_objective},
                   count_),
          memory_(array(moved_, program.nonlinear_variables()), array(along_, n_), array(other_, n_),
                  array(slopes_, count_), array(left_, count_), array(is_suspect_, count_),
                  array(there_.g, program.nonln), array(there_.c, program.ncnln),
                  array(there_.jacobian, program.jacobian_elements()))
    {
    }
    explicit operator bool() const { return memory_ && changes_; }
    Evaluation run(bool& right);

private:
    // At a point, as promised_changes.hpp takes functions.
    struct Functions {
        const GivenNonlinearProgram& program;
        bool are_rows;
        Integer count;
        // Pointers, not copies: an object made once shows what later evaluations write to the same
        // place.
        const double *values, *derivatives;

        template <class Use>
        void each_derivative(Use use) const
        {
            if (are_rows)
                program.each_derivative(
                    [&](Integer i, Integer j, Integer element) { use(i, j, derivatives[element]); });
            else
                for (Integer j = 0; j < program.nonln; ++j) use(0, j, derivatives[j]);
        }
    };
    Functions functions_at(const FunctionValues& at) const
    {
        return {p_, are_rows_, count_, are_rows_ ? at.c : &at.f, are_rows_ ? at.jacobian : at.g};
    }
    // Stops at the first row beyond ncnln, which is right because nonlinear rows lead in these
    // columns; nonlinear_rows_lead() refuses other orders. Rows count from 1 in ha and from 0 in
    // use().
    template <class Use>
    void each_element(Integer column, Use&& use) const  // use(row, its derivative)
    {
        if (!are_rows_) return use(0, at_.g[column], column);
        for (Integer k = p_.ka[column]; k < p_.ka[column + 1] && p_.ha[k] <= p_.ncnln; ++k) {
            // The Jacobian has column starts of its own, but the offset within a column is common
            // to both. With ka[column] = 10, k = 12 and a Jacobian start of 6, the element is 6 +
            // 2 = 8.
            const Integer element = functions_.jacobian_starts()[column] + (k - p_.ka[column]);
            use(p_.ha[k] - 1, at_.jacobian[element], element);
        }
    }

    bool evaluate(const double point[], bool derivatives);
    Evaluation outcome(PromisedChanges::Outcome found) const
    {
        if (found == PromisedChanges::Outcome::stopped) return Evaluation::stopped;
        // Without any value they agree only where the bounds hold all that would move.
        const bool is_known = is_defined_ || found == PromisedChanges::Outcome::agree;
        return is_known ? Evaluation::done : Evaluation::undefined;
    }
    template <class Change>
    const double* move(Change&& change)
    {
        // All nonlinear variables are copied, not just the n_ that may move, as the functions take
        // a whole point. The result is moved_ itself and lasts until the next call.
        std::copy_n(x_, p_.nonlinear_variables(), moved_);
        for (Integer j = 0; j < n_; ++j) moved_[j] += change(j);
        return moved_;
    }
    // For x = (3, 4) the factor is 1 + 7 / sqrt(2), about 5.95. The divisor can't be 0, because
    // verify_derivatives() passes over a part in which no element is set.
    double interval() const { return rules_.interval * (1.0 + absolute_sum(n_, x_) / std::sqrt(1.0 * n_)); }

    Evaluation check_rows_along(bool elements_follow, bool& right);
    Evaluation check_objective_along(bool& right);
    Evaluation settle_doubts(bool& right);
    Evaluation check_elements(Integer first, Integer last, bool& right);
    Evaluation find_suspects(Integer column);

    const GivenNonlinearProgram& p_;
    NonlinearFunctions& functions_;
    const VerificationRules& rules_;
    const double* const x_;
    const FunctionValues& at_;
    const LinePrinter& print_;
    const bool are_rows_;
    const Integer n_, count_;  // of variables and functions
    PromisedChanges changes_;
    double *moved_, *along_, *other_, *slopes_, *left_;
    bool* is_suspect_;
    FunctionValues there_{};   // at other points
    bool is_defined_ = false;  // what is checked is defined at one of these
    // Has to stay behind there_: its initialiser stores array addresses in there_, and the braces
    // of there_ would wipe them if they ran later.
    const WorkArrays memory_;
};

// Finds the functions at another point, and the derivatives that the caller sets. Returns whether the run goes on.
// Where functions aren't defined, they are no numbers, from which nothing follows.
bool Verification::evaluate(const double point[], bool derivatives)
{
    Evaluation answer;
    if (!derivatives) {
        answer = are_rows_ ? functions_.constraints_at(point, there_.c) : functions_.objective_at(point, there_.f);
    } else if (are_rows_) {
        std::copy_n(at_.jacobian, p_.jacobian_elements(), there_.jacobian);  // constant elements stand there, too
        answer = functions_.constraints_into(point, there_);
    } else {
        // Elements that the caller doesn't set keep the marker this way, instead of values from an
        // earlier point.
        std::copy_n(at_.g, n_, there_.g);
        answer = functions_.objective_into(point, there_);
    }
    is_defined_ = is_defined_ || answer == Evaluation::done;
    // The inner assignment sets f, and its value then fills the rows of c.
    if (answer == Evaluation::undefined) std::fill_n(there_.c, p_.ncnln, there_.f = std::nan(""));
    return answer != Evaluation::stopped;
}

// ---- Along directions ----

Evaluation Verification::settle_doubts(bool& right)
{
    // Agreement needs no second look. Otherwise the question is decided anew, so a doubt from a
    // coarse difference can still be lifted. A disagreement at defined points returns done and
    // leaves right false.
    if (right) return Evaluation::done;
    const auto found = changes_.follow_both(functions_at(at_), functions_at(there_),
                                            [this](const double point[]) { return evaluate(point, true); });
    right = found == PromisedChanges::Outcome::agree;
    return outcome(found);
}

Evaluation Verification::check_rows_along(bool elements_follow, bool& right)
{
    // For n_ = 4 this gives about 0.25, -0.2499975, 0.249995, -0.2499925. The factor keeps equal
    // errors in two neighbouring columns from cancelling exactly.
    along_[0] = 1.0 / n_;
    for (Integer j = 1; j < n_; ++j) along_[j] = -0.99999 * along_[j - 1];
    std::copy_n(along_, n_, other_);
    const double h = interval();
    // If no variable can move within its bounds, the untouched direction is used after all, and
    // the step leaves the bounds.
    if (turn_inwards(n_, x_, p_.bl, p_.bu, h, along_) == 0) std::copy_n(other_, n_, along_);
    // One missing element holds the whole variable still: its share of the change would show in
    // the differences with no derivative to set against it.
    for (Integer j = 0; j < n_; ++j)
        each_element(j, [&](Integer, double g, Integer) {
            if (g == unset) along_[j] = 0.0;
        });
    if (std::all_of(along_, along_ + n_, [](double d) { return d == 0.0; })) {
        if (!elements_follow) print_("\n XXX Every column of the Jacobian contains a missing element. Test abandoned.");
        return Evaluation::done;
    }
    if (!evaluate(move([&](Integer j) { return h * along_[j]; }), false)) return Evaluation::stopped;
    // What the derivatives don't explain ends up in left_. A slope of 2.5 against a product of 2.4
    // leaves 0.1, printed as 0.1 / 3.5, about 2.9e-2. The verdict comes from confirm(), not from
    // these figures.
    for (Integer i = 0; i < count_; ++i) left_[i] = slopes_[i] = (there_.c[i] - at_.c[i]) / h;
    for (Integer j = 0; j < n_; ++j) each_element(j, [&](Integer i, double g, Integer) { left_[i] -= g * along_[j]; });
    Integer worst = 0;
    for (Integer i = 1; i < count_; ++i)
        if (!(std::fabs(left_[i]) <= std::fabs(left_[worst]))) worst = i;

    const Functions here = functions_at(at_);
    changes_.measure(here);
    changes_.keep_to(along_);
    right = changes_.confirm(here, there_.c, along_, h, along_);
    if (const Evaluation answer = settle_doubts(right); answer != Evaluation::done) return answer;
    print_(right ? "\n The Jacobian seems to be OK." : "\n XXX The Jacobian seems to be incorrect.");
    print_("\n The largest discrepancy was%12.2e  in constraint%6ld.\n",
           std::fabs(left_[worst]) / (1.0 + std::fabs(slopes_[worst])), worst + 1);
    return Evaluation::done;
}

Evaluation Verification::check_objective_along(bool& right)
{
    const Integer n = n_;
    // For n = 4 along_ is -0.5, 0.25, -1, 0.25. For n = 3 the divisor is 2 and the last entry is
    // dropped, which gives -0.833, 0.5, 0. All entries of other_ are 1 / n, except for unset
    // elements.
    for (Integer j = 0; j < n; ++j) {
        other_[j] = at_.g[j] == unset ? 0.0 : 1.0 / n;
        along_[j] = at_.g[j] == unset ? 0.0 : 1.0 / (n % 2 == 1 && n > 1 ? n - 1 : n);
        if (j % 2 == 0 && along_[j] != 0.0) along_[j] = -along_[j] - (j + 1.0) / n;
    }
    if (n % 2 == 1) along_[n - 1] = 0.0;
    const double h = interval();
    // The sum makes both calls happen; a short-circuit operator could leave one direction without
    // its turn. It is enough if one of them still moves.
    if (turn_inwards(n_, x_, p_.bl, p_.bu, h, along_) + turn_inwards(n_, x_, p_.bl, p_.bu, h, other_) == 0) {
        print_("\n XXX Cannot find a feasible step - objective gradients not verified.");
        return Evaluation::done;
    }
    const Functions here = functions_at(at_);
    changes_.measure(here);
    changes_.keep_to(other_);
    double expected[2], found[2] = {};
    for (const int which : {0, 1}) {
        const double* const direction = which == 0 ? along_ : other_;
        expected[which] = dot(n, at_.g, direction);
        // For a single variable along_ is 0 and would lead back to x itself, so found[0] stays 0.
        if (n == 1 && which == 0) continue;
        if (!evaluate(move([&](Integer j) { return h * direction[j]; }), false)) return Evaluation::stopped;
        found[which] = (there_.f - at_.f) / h;
        // The evaluation comes before this test, so both differences are there for the printout
        // even if the first direction has raised a doubt.
        right = right && changes_.confirm(here, &there_.f, direction, h, direction);
    }
    if (const Evaluation answer = settle_doubts(right); answer != Evaluation::done) return answer;
    print_(right ? "\n The objective gradients seem to be OK."
                 : "\n XXX The objective gradients seem to be incorrect.");
    print_(" Gradient projected in two directions%20.11e%20.11e\n Difference approximations           %20.11e%20.11e",
           expected[0], expected[1], found[0], found[1]);
    return Evaluation::done;
}

// ---- Element by element ----

// Marks the rows whose derivatives by this variable don't follow from the functions: slopes_ has the differences.
Evaluation Verification::find_suspects(Integer column)
{
    // Starts as if no row had an element in this column. The walk below replaces the mark for rows
    // that have one, which leaves marks on the others where the function changes all the same.
    std::transform(slopes_, slopes_ + count_, is_suspect_,
                   [](double slope) { return !(std::fabs(slope) <= negligible_element); });
    each_element(column, [&](Integer i, double g, Integer) {
        // An unset element is no suspect. For g = 2 a difference of 2.001 gives 3.3e-4 and passes;
        // 2.01 gives 3.3e-3 and is looked at again.
        is_suspect_[i] = g != unset && !(relative_error(g, slopes_[i]) <= tolerated);
    });
    if (std::find(is_suspect_, is_suspect_ + count_, true) == is_suspect_ + count_) return Evaluation::done;
    std::fill_n(other_, n_, 0.0);
    other_[column] = 1.0;
    const auto found = changes_.follow(
        other_, functions_at(at_), functions_at(there_), [this](const double point[]) { return evaluate(point, true); },
        [this](std::ptrdiff_t i) { return is_suspect_[i]; });
    // A mark survives only if the closer look confirms it for this row.
    for (Integer i = 0; i < count_; ++i)
        is_suspect_[i] = found == PromisedChanges::Outcome::disagree && !changes_.agrees(i);
    return outcome(found);
}

Evaluation Verification::check_elements(Integer first, Integer last, bool& right)
{
    print_(are_rows_
               ? "\n\n Column      x[j-1]      dx[j-1]   Element no.    Row    Jacobian value    Difference approx."
               : "\n\n      j      x[j-1]      dx[j-1]         g[j-1]        Difference approx.\n");
    Tally tally;
    const Functions here = functions_at(at_), there = functions_at(there_);
    changes_.measure(here);
    for (Integer j = first - 1; j < last; ++j) {
        bool is_set = false;
        each_element(j, [&](Integer, double g, Integer) { is_set |= g != unset; });
        if (!is_set) continue;
        // Each variable has a step for its own size: 4 times the interval at x = 3, the interval
        // itself at x = 0.
        double h = rules_.interval * (1.0 + std::fabs(x_[j]));
        // At or beyond the upper bound the step for rows goes back. A fixed variable keeps the
        // forward step, since it has no inner side.
        if (are_rows_ && p_.bl[j] < p_.bu[j] && x_[j] >= p_.bu[j]) h = -h;
        // Without this, a defined value in an earlier column would hide that the functions are
        // undefined throughout this one.
        is_defined_ = false;
        if (!evaluate(move([&](Integer k) { return k == j ? h : 0.0; }), false)) return Evaluation::stopped;
        // Stored before find_suspects(), whose evaluations overwrite there_.
        for (Integer i = 0; i < count_; ++i) slopes_[i] = (there.values[i] - here.values[i]) / h;
        if (const Evaluation answer = find_suspects(j); answer != Evaluation::done) return answer;
        bool is_first = true;
        each_element(j, [&](Integer i, double g, Integer e) {
            const double d = slopes_[i];
            if (g == unset) return;
            const char* const label = tally.count(relative_error(g, d), i + 1, j + 1, !is_suspect_[i]);
            // Cleared so that the loop below meets just the rows outside the sparse structure.
            is_suspect_[i] = false;
            if (!are_rows_) print_("%7ld%16.8e%10.2e%18.8e%18.8e  %4.4s", j + 1, x_[j], h, g, d, label);
            else if (std::exchange(is_first, false))
                print_("\n%7ld%16.8e%10.2e%10ld%10ld%18.8e%18.8e  %4.4s", j + 1, x_[j], h, e + 1, i + 1, g, d, label);
            else print_("                                 %10ld%10ld%18.8e%18.8e  %4.4s", e + 1, i + 1, g, d, label);
        });
        for (Integer i = 0; i < count_; ++i) {
            if (!is_suspect_[i]) continue;
            // The element counts as 0, for which relative_error() would also give |slope|: a slope
            // of 0.5 is bad, one of 2 fails the check.
            const char* const label = tally.count(std::fabs(slopes_[i]), i + 1, j + 1, false);
            print_("         Non-zero not in sparse structure ??    %6ld                  %18.8e  %4.4s", i + 1,
                   slopes_[i], label);
        }
    }
    if (tally.bad == 0)
        print_("\n%7ld  %s%6ld  through%6ld  seem to be OK.", tally.good,
               are_rows_ ? "Jacobian elements in cols " : "objective gradients out of", first, last);
    else
        print_("\n XXX There seem to be%6ld  incorrect %s in cols%6ld  through%6ld.", tally.bad,
               are_rows_ ? "Jacobian elements" : "objective gradients", first, last);
    if (are_rows_)
        print_("\n The largest relative error was%12.2e   in row%6ld,  column%6ld.", tally.worst, tally.row,
               tally.column);
    else print_("\n The largest relative error was%12.2e   in column%6ld.", tally.worst, tally.column);
    // Nothing here sets right to true, so rows found wrong along the direction stay wrong even if
    // their elements pass.
    if (tally.fails) right = false;
    return Evaluation::done;
}

Evaluation Verification::run(bool& right)
{
    const VerificationRules::Range& range = are_rows_ ? rules_.constraints : rules_.objective;
    // With n_ = 5 a range of 3 to 100 becomes 3 to 5. An empty range leaves the cheap test alone.
    const Integer first = std::max(1, range.first), last = std::min(n_, range.last);
    const bool elements = range.elements && first <= last;
    const char* const function = are_rows_ ? "confun" : "objfun";
    constexpr char dashes[] = "------------------------------------------------------------------";
    const char* const rule = dashes + (are_rows_ ? 0 : 1);  // as long as the line that it frames
    print_("\n %s\n Verification of %s gradients returned by subroutine %s\n %s", rule,
           are_rows_ ? "constraint" : "objective", function, rule);
    if (!elements) print_("\n Cheap test on %s...", function);
    Evaluation answer = are_rows_ ? check_rows_along(elements, right) : check_objective_along(right);
    // Rows are looked at one by one even after a failed cheap test, which shows where the error
    // lies. For the objective that failure ends the check.
    if (answer == Evaluation::done && elements && (are_rows_ || right)) answer = check_elements(first, last, right);
    if (answer == Evaluation::undefined)
        print_(are_rows_ ? "\n XXX Constraint functions are undefined during gradient checking."
                         : "\n XXX Objective function is undefined during gradient checking.");
    return answer;
}

// How many elements the caller has set.
Integer count_set(const double element[], Integer count)
{
    return count - static_cast<Integer>(std::count(element, element + count, unset));
}

}  // namespace

Integer turn_inwards(Integer n, const double x[], const double bl[], const double bu[], double h, double direction[])
{
    Integer count = 0;
    for (Integer j = 0; j < n; ++j) {
        double& d = direction[j];
        // Only the bound ahead counts, so that a variable outside may come back.
        const auto fits = [&](double change) { return change > 0.0 ? x[j] + change <= bu[j] : x[j] + change >= bl[j]; };
        if (bl[j] == bu[j]) d = 0.0;
        else if (d != 0.0 && !fits(h * d)) d = fits(-h * d) ? -d : 0.0;
        count += d != 0.0;
    }
    return count;
}

Outcome verify_derivatives(const GivenNonlinearProgram& program, NonlinearFunctions& functions,
                           const VerificationRules& rules, const double x[], FunctionValues& at,
                           const LinePrinter& print)
{
    const Integer elements = program.jacobian_elements(), set_jacobian = count_set(at.jacobian, elements),
                  set_g = count_set(at.g, program.nonln);
    // Gaps are filled with constants only if the caller claims a full Jacobian. Otherwise they
    // keep the marker, and the comparisons leave them out.
    const bool takes_constants = set_jacobian < elements && rules.claims_jacobian;
    if (program.ncnln > 0) print("\n confun  sets%8ld   out of%8ld   constraint gradients.", set_jacobian, elements);
    if (takes_constants) print("\n XXX Some constraint derivatives are missing (assumed constant).");
    if (program.nonln > 0) {
        if (program.ncnln == 0) print("");
        print(" objfun  sets%8ld   out of%8ld   objective  gradients.", set_g, program.nonln);
        if (set_g < program.nonln && rules.claims_gradient)
            print("\n XXX Some objective derivatives are missing.\n\n XXX options.%s changed from TRUE to FALSE.",
                  "obj_deriv");
    }
    if (takes_constants) {
        // Once more, with the constants in place beneath what the caller sets.
        functions.take_constants(at);
        const Evaluation answer = functions.constraints_into(x, at);
        if (answer != Evaluation::done) return outcome_of(answer);
    }
    // A wrong Jacobian is returned before the objective is looked at. Each turn has its own
    // arrays, released before the next.
    for (const bool are_rows : {true, false}) {
        // Constants are in force even where the caller sets nothing.
        const Integer in_force = are_rows ? count_set(at.jacobian, elements) : set_g;
        if (!rules.verifies || in_force == 0) continue;
        Verification verification(program, functions, rules, x, at, print, are_rows);
        if (!verification) return Outcome::no_memory;
        bool right = true;
        const Evaluation answer = verification.run(right);
        if (answer != Evaluation::done) return outcome_of(answer);
        if (!right) return are_rows ? Outcome::wrong_jacobian : Outcome::wrong_gradient;
    }
    return Outcome::optimal;
}

}  // namespace xel::optim::sparse
