#include "optim/sparse_nlp/derivative_verification.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "linalg/kernels/vectors.hpp"
#include "optim/options/precision_powers.hpp"
#include "optim/smooth/promised_changes.hpp"

namespace xel::optim::sparse {
namespace {

constexpr double unset = NonlinearFunctions::unset;
constexpr double negligible_element = eps_08;
constexpr double tolerated = 0x1.51dc274eebdbcp-11;  // and to the power 0.2

// Derivatives may be wrong by that part of a function's terms. Those of rows have to lead to a feasible point only.
constexpr double margin_of_rows = 1e-2, margin_of_objective = 1e-3;

double relative_error(double element, double difference)
{
    return std::fabs(difference - element) / (1.0 + std::fabs(element));
}

struct Tally {  // of an element-by-element comparison
    Integer good = 0, bad = 0, row = 0, column = 0;
    double worst = 0.0;
    bool fails = false;

    // Returns the element's label.
    const char* count(double error, Integer i, Integer j, bool is_good)
    {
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

// The nonlinear rows as promised_changes.hpp takes functions.
struct Rows {
    const GivenNonlinearProgram& program;
    Integer count;
    const double *values, *jacobian;

    template <class Use>
    void each_derivative(Use use) const
    {
        program.each_derivative([&](Integer i, Integer j, Integer element) { use(i, j, jacobian[element]); });
    }
};

class Verification {
public:
    Verification(const GivenNonlinearProgram& program, NonlinearFunctions& functions, const VerificationRules& rules,
                 const double x[], FunctionValues& at, const LinePrinter& print)
        : p_(program),
          functions_(functions),
          rules_(rules),
          x_(x),
          at_(at),
          print_(print),
          elements_(program.jacobian_elements()),
          changes_of_rows_({program.njnln, x, program.bl, program.bu, rules.f_prec, margin_of_rows}, program.ncnln),
          changes_of_objective_({program.nonln, x, program.bl, program.bu, rules.f_prec, margin_of_objective}, 1),
          memory_(array(moved_, program.nonlinear_variables()), array(along_, program.nonlinear_variables()),
                  array(other_, program.nonlinear_variables()), array(slopes_, program.ncnln),
                  array(left_, program.ncnln), array(is_suspect_, program.ncnln), array(there_.g, program.nonln),
                  array(there_.c, program.ncnln), array(there_.jacobian, elements_))
    {
    }
    Verdict run();

private:
    void count();
    Evaluation check_constraints(bool& right);
    Evaluation check_constraints_along(bool elements_follow, bool& right);
    Evaluation check_jacobian(Integer first, Integer last, bool& right);
    Evaluation check_objective(bool& right);
    Evaluation check_objective_along(bool& right);
    Evaluation check_gradient(Integer first, Integer last, bool& right);
    Integer turn_inwards(Integer n, double h, double direction[]) const
    {
        return sparse::turn_inwards(n, x_, p_.bl, p_.bu, h, direction);
    }
    double interval(Integer n) const { return rules_.interval * (1.0 + absolute_sum(n, x_) / std::sqrt(1.0 * n)); }
    template <class Change>
    const double* move(Integer n, Change&& change)
    {
        std::copy_n(x_, p_.nonlinear_variables(), moved_);
        for (Integer j = 0; j < n; ++j) moved_[j] += change(j);
        return moved_;
    }
    Rows rows(const FunctionValues& at) const { return {p_, p_.ncnln, at.c, at.jacobian}; }
    DifferentiatedFunctions objective(const FunctionValues& at) const { return {1, p_.nonln, &at.f, {at.g, p_.nonln}}; }
    // Whether the run goes on from what the caller tells of a point in there_. Where functions aren't defined, they are no
    // numbers, from which nothing follows.
    bool note(Evaluation answer)
    {
        is_defined_ = is_defined_ || answer == Evaluation::done;
        if (answer == Evaluation::undefined) std::fill_n(there_.c, p_.ncnln, there_.f = std::nan(""));
        return answer != Evaluation::stopped;
    }
    Evaluation outcome(PromisedChanges::Outcome found) const
    {
        if (found == PromisedChanges::Outcome::stopped) return Evaluation::stopped;
        return is_defined_ ? Evaluation::done : Evaluation::undefined;
    }
    auto evaluation_of_rows()
    {
        return [this](const double point[], const StepLength&) {
            // Constant elements stand there, too.
            std::copy_n(at_.jacobian, elements_, there_.jacobian);
            return note(functions_.constraints_into(point, there_));
        };
    }
    auto evaluation_of_objective()
    {
        return [this](const double point[], const StepLength&) {
            std::copy_n(at_.g, p_.nonln, there_.g);
            return note(functions_.objective_into(point, there_));
        };
    }

    template <class Use>
    void each_element(Integer column, Use&& use) const  // use(row, element of the Jacobian)
    {
        for (Integer k = p_.ka[column]; k < p_.ka[column + 1] && p_.ha[k] <= p_.ncnln; ++k)
            use(p_.ha[k] - 1, element_of_[column] + (k - p_.ka[column]));
    }

    const GivenNonlinearProgram& p_;
    NonlinearFunctions& functions_;
    const VerificationRules& rules_;
    const double* const x_;
    FunctionValues& at_;
    const LinePrinter& print_;
    const Integer elements_;
    Integer set_g_ = 0, set_jacobian_ = 0;
    const Integer* const element_of_ = functions_.jacobian_starts();
    PromisedChanges changes_of_rows_, changes_of_objective_;
    double *moved_, *along_, *other_, *slopes_, *left_;
    bool* is_suspect_;
    FunctionValues there_{};   // at other points
    bool is_defined_ = false;  // what is checked is defined at one of these
    const WorkArrays memory_;
};

void Verification::count()
{
    if (p_.ncnln > 0) {
        set_jacobian_ = elements_ - static_cast<Integer>(std::count(at_.jacobian, at_.jacobian + elements_, unset));
        print_("\n confun  sets%8ld   out of%8ld   constraint gradients.", set_jacobian_, elements_);
        if (set_jacobian_ < elements_ && rules_.claims_jacobian)
            print_("\n XXX Some constraint derivatives are missing (assumed constant).");
    }
    if (p_.nonln == 0) return;
    set_g_ = p_.nonln - static_cast<Integer>(std::count(at_.g, at_.g + p_.nonln, unset));
    if (p_.ncnln == 0) print_("");
    print_(" objfun  sets%8ld   out of%8ld   objective  gradients.", set_g_, p_.nonln);
    if (set_g_ == p_.nonln || !rules_.claims_gradient) return;
    print_("\n XXX Some objective derivatives are missing.");
    print_("\n XXX options.%s changed from TRUE to FALSE.", "obj_deriv");
}

// ---- The constraints ----

Evaluation Verification::check_constraints_along(bool elements_follow, bool& right)
{
    const Integer n = p_.njnln;
    along_[0] = 1.0 / n;
    for (Integer j = 1; j < n; ++j) along_[j] = -0.99999 * along_[j - 1];
    std::copy_n(along_, n, other_);
    const double h = interval(n);
    if (turn_inwards(n, h, along_) == 0) std::copy_n(other_, n, along_);
    for (Integer j = 0; j < n; ++j)
        each_element(j, [&](Integer, Integer e) {
            if (at_.jacobian[e] == unset) along_[j] = 0.0;
        });
    if (std::all_of(along_, along_ + n, [](double d) { return d == 0.0; })) {
        if (!elements_follow) print_("\n XXX Every column of the Jacobian contains a missing element. Test abandoned.");
        return Evaluation::done;
    }
    const double* const point = move(n, [&](Integer j) { return h * along_[j]; });
    is_defined_ = false;
    if (!note(functions_.constraints_at(point, there_.c))) return Evaluation::stopped;
    for (Integer i = 0; i < p_.ncnln; ++i) left_[i] = slopes_[i] = (there_.c[i] - at_.c[i]) / h;
    for (Integer j = 0; j < n; ++j)
        each_element(j, [&](Integer i, Integer e) { left_[i] -= at_.jacobian[e] * along_[j]; });
    Integer worst = 0;
    for (Integer i = 1; i < p_.ncnln; ++i)
        if (!(std::fabs(left_[i]) <= std::fabs(left_[worst]))) worst = i;

    const Rows here = rows(at_);
    changes_of_rows_.measure(here);
    changes_of_rows_.keep_to(along_);
    right = changes_of_rows_.confirm(here, there_.c, along_, h, along_);
    if (!right) {
        const auto found = changes_of_rows_.follow_both(here, rows(there_), evaluation_of_rows());
        if (const Evaluation answer = outcome(found); answer != Evaluation::done) return answer;
        right = found == PromisedChanges::Outcome::agree;
    }
    print_(right ? "\n The Jacobian seems to be OK." : "\n XXX The Jacobian seems to be incorrect.");
    print_("\n The largest discrepancy was%12.2e  in constraint%6ld.\n",
           std::fabs(left_[worst]) / (1.0 + std::fabs(slopes_[worst])), worst + 1);
    return Evaluation::done;
}

Evaluation Verification::check_jacobian(Integer first, Integer last, bool& right)
{
    print_("\n\n Column      x[j-1]      dx[j-1]   Element no.    Row    Jacobian value    Difference approx.");
    Tally tally;
    changes_of_rows_.measure(rows(at_));
    for (Integer j = first - 1; j < last; ++j) {
        bool is_set = false;
        each_element(j, [&](Integer, Integer e) { is_set |= at_.jacobian[e] != unset; });
        if (!is_set) continue;
        double h = rules_.interval * (1.0 + std::fabs(x_[j]));
        if (p_.bl[j] < p_.bu[j] && x_[j] >= p_.bu[j]) h = -h;
        is_defined_ = false;
        const double* const point = move(p_.njnln, [&](Integer k) { return k == j ? h : 0.0; });
        if (!note(functions_.constraints_at(point, there_.c))) return Evaluation::stopped;
        for (Integer i = 0; i < p_.ncnln; ++i) {
            slopes_[i] = (there_.c[i] - at_.c[i]) / h;
            is_suspect_[i] = !(std::fabs(slopes_[i]) <= negligible_element);
        }
        each_element(j, [&](Integer i, Integer e) {
            const double g = at_.jacobian[e];
            is_suspect_[i] = g != unset && !(relative_error(g, slopes_[i]) <= tolerated);
        });
        if (std::find(is_suspect_, is_suspect_ + p_.ncnln, true) != is_suspect_ + p_.ncnln) {
            std::fill_n(other_, p_.njnln, 0.0);
            other_[j] = 1.0;
            const auto found = changes_of_rows_.follow(other_, rows(at_), rows(there_), evaluation_of_rows(),
                                                       [this](std::ptrdiff_t i) { return is_suspect_[i]; });
            if (const Evaluation answer = outcome(found); answer != Evaluation::done) return answer;
            for (Integer i = 0; i < p_.ncnln; ++i)
                is_suspect_[i] = found == PromisedChanges::Outcome::disagree && !changes_of_rows_.agrees(i);
        }
        bool is_first = true;
        each_element(j, [&](Integer i, Integer e) {
            const double g = at_.jacobian[e], d = slopes_[i];
            if (g == unset) return;
            const char* const label = tally.count(relative_error(g, d), i + 1, j + 1, !is_suspect_[i]);
            is_suspect_[i] = false;
            if (std::exchange(is_first, false))
                print_("\n%7ld%16.8e%10.2e%10ld%10ld%18.8e%18.8e  %4.4s", j + 1, x_[j], h, e + 1, i + 1, g, d, label);
            else print_("                                 %10ld%10ld%18.8e%18.8e  %4.4s", e + 1, i + 1, g, d, label);
        });
        for (Integer i = 0; i < p_.ncnln; ++i) {
            if (!is_suspect_[i]) continue;
            const char* const label = tally.count(std::fabs(slopes_[i]), i + 1, j + 1, false);
            print_("         Non-zero not in sparse structure ??    %6ld                  %18.8e  %4.4s", i + 1,
                   slopes_[i], label);
        }
    }
    if (tally.bad == 0)
        print_("\n%7ld  Jacobian elements in cols %6ld  through%6ld  seem to be OK.", tally.good, first, last);
    else
        print_("\n XXX There seem to be%6ld  incorrect Jacobian elements in cols%6ld  through%6ld.", tally.bad, first,
               last);
    print_("\n The largest relative error was%12.2e   in row%6ld,  column%6ld.", tally.worst, tally.row, tally.column);
    if (tally.fails) right = false;
    return Evaluation::done;
}

Evaluation Verification::check_constraints(bool& right)
{
    if (p_.ncnln == 0 || set_jacobian_ == 0) return Evaluation::done;
    const Integer first = std::max(1, rules_.constraints.first), last = std::min(p_.njnln, rules_.constraints.last);
    const bool elements = rules_.constraints.elements && first <= last;
    print_(
        "\n ------------------------------------------------------------------\n"
        " Verification of constraint gradients returned by subroutine confun\n"
        " ------------------------------------------------------------------");
    if (!elements) print_("\n Cheap test on confun...");
    const Evaluation answer = check_constraints_along(elements, right);
    return answer == Evaluation::done && elements ? check_jacobian(first, last, right) : answer;
}

// ---- The objective ----

Evaluation Verification::check_objective_along(bool& right)
{
    const Integer n = p_.nonln;
    for (Integer j = 0; j < n; ++j) {
        other_[j] = at_.g[j] == unset ? 0.0 : 1.0 / n;
        along_[j] = at_.g[j] == unset ? 0.0 : 1.0 / (n % 2 == 1 && n > 1 ? n - 1 : n);
        if (j % 2 == 0 && along_[j] != 0.0) along_[j] = -along_[j] - (j + 1.0) / n;
    }
    if (n % 2 == 1) along_[n - 1] = 0.0;
    const double h = interval(n);
    if (turn_inwards(n, h, along_) + turn_inwards(n, h, other_) == 0) {
        print_("\n XXX Cannot find a feasible step - objective gradients not verified.");
        return Evaluation::done;
    }
    const DifferentiatedFunctions here = objective(at_);
    changes_of_objective_.measure(here);
    changes_of_objective_.keep_to(other_);
    is_defined_ = false;
    double expected[2], found[2] = {};
    for (const int which : {0, 1}) {
        const double* const direction = which == 0 ? along_ : other_;
        expected[which] = dot(n, at_.g, direction);
        if (n == 1 && which == 0) continue;
        const double* const point = move(n, [&](Integer j) { return h * direction[j]; });
        if (!note(functions_.objective_at(point, there_.f))) return Evaluation::stopped;
        found[which] = (there_.f - at_.f) / h;
        right = right && changes_of_objective_.confirm(here, &there_.f, direction, h, direction);
    }
    if (!right) {
        const auto agreement = changes_of_objective_.follow_both(here, objective(there_), evaluation_of_objective());
        if (const Evaluation answer = outcome(agreement); answer != Evaluation::done) return answer;
        right = agreement == PromisedChanges::Outcome::agree;
    }
    print_(right ? "\n The objective gradients seem to be OK."
                 : "\n XXX The objective gradients seem to be incorrect.");
    print_(" Gradient projected in two directions%20.11e%20.11e\n Difference approximations           %20.11e%20.11e",
           expected[0], expected[1], found[0], found[1]);
    return Evaluation::done;
}

Evaluation Verification::check_gradient(Integer first, Integer last, bool& right)
{
    print_("\n\n      j      x[j-1]      dx[j-1]         g[j-1]        Difference approx.\n");
    Tally tally;
    changes_of_objective_.measure(objective(at_));
    for (Integer j = first - 1; j < last; ++j) {
        const double g = at_.g[j], h = rules_.interval * (1.0 + std::fabs(x_[j]));
        if (g == unset) continue;
        is_defined_ = false;
        const double* const point = move(p_.nonln, [&](Integer k) { return k == j ? h : 0.0; });
        if (!note(functions_.objective_at(point, there_.f))) return Evaluation::stopped;
        const double d = (there_.f - at_.f) / h, error = relative_error(g, d);
        bool is_good = error <= tolerated;
        if (!is_good) {
            std::fill_n(other_, p_.nonln, 0.0);
            other_[j] = 1.0;
            const auto found =
                changes_of_objective_.follow(other_, objective(at_), objective(there_), evaluation_of_objective(),
                                             [](std::ptrdiff_t) { return true; });
            if (const Evaluation answer = outcome(found); answer != Evaluation::done) return answer;
            is_good = found == PromisedChanges::Outcome::agree;
        }
        print_("%7ld%16.8e%10.2e%18.8e%18.8e  %4.4s", j + 1, x_[j], h, g, d, tally.count(error, 0, j + 1, is_good));
    }
    if (tally.bad == 0)
        print_("\n%7ld  objective gradients out of%6ld  through%6ld  seem to be OK.", tally.good, first, last);
    else
        print_("\n XXX There seem to be%6ld  incorrect objective gradients in cols%6ld  through%6ld.", tally.bad, first,
               last);
    print_("\n The largest relative error was%12.2e   in column%6ld.", tally.worst, tally.column);
    if (tally.fails) right = false;
    return Evaluation::done;
}

Evaluation Verification::check_objective(bool& right)
{
    if (p_.nonln == 0 || set_g_ == 0) return Evaluation::done;
    const Integer first = std::max(1, rules_.objective.first), last = std::min(p_.nonln, rules_.objective.last);
    const bool elements = rules_.objective.elements && first <= last;
    print_(
        "\n -----------------------------------------------------------------\n"
        " Verification of objective gradients returned by subroutine objfun\n"
        " -----------------------------------------------------------------");
    if (!elements) print_("\n Cheap test on objfun...");
    const Evaluation answer = check_objective_along(right);
    return answer == Evaluation::done && right && elements ? check_gradient(first, last, right) : answer;
}

Verdict Verification::run()
{
    if (!memory_ || !changes_of_rows_ || !changes_of_objective_) return Verdict::no_memory;
    count();
    if (set_jacobian_ < elements_ && rules_.claims_jacobian) {
        // Once more, with the constants in place beneath what he sets.
        functions_.take_constants(at_);
        const Evaluation answer = functions_.constraints_into(x_, at_);
        if (answer != Evaluation::done) return answer == Evaluation::stopped ? Verdict::stopped : Verdict::undefined;
    }
    if (!rules_.verifies) return Verdict::right;
    bool right = true;
    Evaluation answer = check_constraints(right);
    if (answer == Evaluation::undefined) print_("\n XXX Constraint functions are undefined during gradient checking.");
    if (answer == Evaluation::done && !right) return Verdict::wrong_jacobian;
    if (answer == Evaluation::done) {
        answer = check_objective(right);
        if (answer == Evaluation::undefined) print_("\n XXX Objective function is undefined during gradient checking.");
    }
    if (answer != Evaluation::done) return answer == Evaluation::stopped ? Verdict::stopped : Verdict::undefined;
    return right ? Verdict::right : Verdict::wrong_gradient;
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

Verdict verify_derivatives(const GivenNonlinearProgram& program, NonlinearFunctions& functions,
                           const VerificationRules& rules, const double x[], FunctionValues& at,
                           const LinePrinter& print)
{
    return Verification(program, functions, rules, x, at, print).run();
}

}  // namespace xel::optim::sparse
