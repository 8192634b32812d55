#include "optim/sparse_nlp/derivative_verification.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/finite.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim::sparse {
namespace {

constexpr double unset = NonlinearFunctions::unset;
constexpr double negligible_element = 0x1.84539978p-43;  // the machine precision to the power 0.8
constexpr double tolerated = 0x1.51dc274eebdbcp-11;      // and to the power 0.2

double square(double x) { return x * x; }

struct Tally {  // of an element-by-element comparison
    Integer good = 0, bad = 0, row = 0, column = 0;
    double worst = 0.0;

    // Returns the element's label.
    const char* count(double error, Integer i, Integer j, bool may_be_good = true)
    {
        if (!(error <= worst)) {
            worst = error;
            row = i;
            column = j;
        }
        const bool is_good = may_be_good && error <= tolerated;
        ++(is_good ? good : bad);
        return is_good ? "OK  " : "BAD?";
    }
    bool fails() const { return !(worst < 1.0); }
};

class Verification {
public:
    Verification(const NonlinearProgram& program, NonlinearFunctions& functions, const VerificationRules& rules,
                 const double x[], FunctionValues& at, const LinePrinter& print)
        : p_(program),
          functions_(functions),
          rules_(rules),
          x_(x),
          at_(at),
          print_(print),
          elements_(program.jacobian_elements()),
          memory_(array(moved_, program.nonlinear_variables()), array(along_, program.nonlinear_variables()),
                  array(other_, program.nonlinear_variables()), array(c_, program.ncnln), array(left_, program.ncnln),
                  array(behind_, program.ncnln))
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
    // The slopes c_ of the rows, or that of the objective, along a direction of which h is the step. Where a forward
    // difference doesn't agree with the derivatives, both sides are looked at: curvature looks like an error, too.
    template <class Direction, class Agrees>
    Evaluation find_slopes(double h, Direction&& direction, Agrees&& agrees);
    template <class Direction, class Agrees>
    Evaluation find_slope(double h, Direction&& direction, double& slope, Agrees&& agrees);
    template <class Use>
    void each_element(Integer column, Use&& use) const  // use(row, element of the Jacobian)
    {
        for (Integer k = p_.ka[column]; k < p_.ka[column + 1] && p_.ha[k] <= p_.ncnln; ++k)
            use(p_.ha[k] - 1, element_of_[column] + (k - p_.ka[column]));
    }

    const NonlinearProgram& p_;
    NonlinearFunctions& functions_;
    const VerificationRules& rules_;
    const double* const x_;
    FunctionValues& at_;
    const LinePrinter& print_;
    const Integer elements_;
    Integer set_g_ = 0, set_jacobian_ = 0;
    const Integer* const element_of_ = functions_.jacobian_starts();
    double *moved_, *along_, *other_, *c_, *left_, *behind_;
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

template <class Direction, class Agrees>
Evaluation Verification::find_slopes(double h, Direction&& direction, Agrees&& agrees)
{
    const auto look = [&](double step, double c[]) {
        return functions_.constraints_at(move(p_.njnln, [&](Integer j) { return step * direction(j); }), c);
    };
    if (const Evaluation told = look(h, c_); told != Evaluation::done) return told;
    for (Integer i = 0; i < p_.ncnln; ++i) c_[i] = (c_[i] - at_.c[i]) / h;
    if (agrees()) return Evaluation::done;
    const Evaluation told = look(-h, behind_);
    if (told == Evaluation::stopped) return told;
    for (Integer i = 0; told == Evaluation::done && i < p_.ncnln; ++i)
        c_[i] = 0.5 * (c_[i] + (at_.c[i] - behind_[i]) / h);
    return Evaluation::done;
}

template <class Direction, class Agrees>
Evaluation Verification::find_slope(double h, Direction&& direction, double& slope, Agrees&& agrees)
{
    double f = at_.f;
    const auto look = [&](double step) {
        return functions_.objective_at(move(p_.nonln, [&](Integer j) { return step * direction(j); }), f);
    };
    if (const Evaluation told = look(h); told != Evaluation::done) return told;
    slope = (f - at_.f) / h;
    if (agrees()) return Evaluation::done;
    const Evaluation told = look(-h);
    if (told == Evaluation::done) slope = 0.5 * (slope + (at_.f - f) / h);
    return told == Evaluation::stopped ? told : Evaluation::done;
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
    Integer worst = 0;
    double discrepancy = 0.0;
    const auto agrees = [&] {
        std::copy_n(c_, p_.ncnln, left_);
        for (Integer j = 0; j < n; ++j)
            each_element(j, [&](Integer i, Integer e) { left_[i] -= at_.jacobian[e] * along_[j]; });
        worst = 0;
        for (Integer i = 1; i < p_.ncnln; ++i)
            if (!(std::fabs(left_[i]) <= std::fabs(left_[worst]))) worst = i;
        discrepancy = std::fabs(left_[worst]) / (1.0 + std::fabs(c_[worst]));
        return discrepancy <= 0.1;
    };
    const Evaluation told = find_slopes(
        h, [&](Integer j) { return along_[j]; }, agrees);
    if (told != Evaluation::done) return told;
    right = agrees();
    print_(right ? "\n The Jacobian seems to be OK." : "\n XXX The Jacobian seems to be incorrect.");
    print_("\n The largest discrepancy was%12.2e  in constraint%6ld.\n", discrepancy, worst + 1);
    return Evaluation::done;
}

Evaluation Verification::check_jacobian(Integer first, Integer last, bool& right)
{
    print_("\n\n Column      x[j-1]      dx[j-1]   Element no.    Row    Jacobian value    Difference approx.");
    Tally tally;
    for (Integer j = first - 1; j < last; ++j) {
        bool is_set = false;
        each_element(j, [&](Integer, Integer e) { is_set |= at_.jacobian[e] != unset; });
        if (!is_set) continue;
        double h = rules_.interval * (1.0 + std::fabs(x_[j]));
        if (p_.bl[j] < p_.bu[j] && x_[j] >= p_.bu[j]) h = -h;
        const auto error = [](double g, double d) { return std::fabs(d - g) / (1.0 + std::fabs(g)); };
        const auto agrees = [&] {
            bool all = true;
            each_element(j, [&](Integer i, Integer e) {
                all = all && (at_.jacobian[e] == unset || error(at_.jacobian[e], c_[i]) <= tolerated);
            });
            return all;
        };
        const Evaluation told = find_slopes(
            h, [&](Integer k) { return k == j ? 1.0 : 0.0; }, agrees);
        if (told != Evaluation::done) return told;
        bool is_first = true;
        each_element(j, [&](Integer i, Integer e) {
            const double g = at_.jacobian[e], d = std::exchange(c_[i], g == unset ? c_[i] : 0.0);
            if (g == unset) return;
            const char* const label = tally.count(error(g, d), i + 1, j + 1);
            if (std::exchange(is_first, false))
                print_("\n%7ld%16.8e%10.2e%10ld%10ld%18.8e%18.8e  %4.4s", j + 1, x_[j], h, e + 1, i + 1, g, d, label);
            else print_("                                 %10ld%10ld%18.8e%18.8e  %4.4s", e + 1, i + 1, g, d, label);
        });
        for (Integer i = 0; i < p_.ncnln; ++i) {
            if (std::fabs(c_[i]) <= negligible_element) continue;
            bool is_missing = false;  // rather than outside the structure
            each_element(j, [&](Integer row, Integer) { is_missing |= row == i; });
            if (is_missing) continue;
            const char* const label = tally.count(std::fabs(c_[i]), i + 1, j + 1, false);
            print_("         Non-zero not in sparse structure ??    %6ld                  %18.8e  %4.4s", i + 1, c_[i],
                   label);
        }
    }
    if (tally.bad == 0)
        print_("\n%7ld  Jacobian elements in cols %6ld  through%6ld  seem to be OK.", tally.good, first, last);
    else
        print_("\n XXX There seem to be%6ld  incorrect Jacobian elements in cols%6ld  through%6ld.", tally.bad, first,
               last);
    print_("\n The largest relative error was%12.2e   in row%6ld,  column%6ld.", tally.worst, tally.row, tally.column);
    if (tally.fails()) right = false;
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
    const Evaluation told = check_constraints_along(elements, right);
    return told == Evaluation::done && elements ? check_jacobian(first, last, right) : told;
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
    const double expected[] = {dot(n, at_.g, along_), dot(n, at_.g, other_)};
    double found[2];
    for (const int which : {0, 1}) {
        const double* const direction = which == 0 ? along_ : other_;
        const double allowed = h * (1.0 + expected[which] * expected[which]);
        const auto agrees = [&] { return square(found[which] - expected[which]) < allowed; };
        found[which] = 0.0;
        if (n > 1 || which == 1) {
            const Evaluation told = find_slope(
                h, [&](Integer j) { return direction[j]; }, found[which], agrees);
            if (told != Evaluation::done) return told;
        }
        right = right && agrees();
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
    for (Integer j = first - 1; j < last; ++j) {
        const double g = at_.g[j], h = rules_.interval * (1.0 + std::fabs(x_[j]));
        if (g == unset) continue;
        double d = 0.0;
        const auto error = [&] { return std::fabs(d - g) / (1.0 + std::fabs(g)); };
        const Evaluation told = find_slope(
            h, [&](Integer k) { return k == j ? 1.0 : 0.0; }, d, [&] { return error() <= tolerated; });
        if (told != Evaluation::done) return told;
        const char* const label = tally.count(error(), 0, j + 1);
        print_("%7ld%16.8e%10.2e%18.8e%18.8e  %4.4s", j + 1, x_[j], h, g, d, label);
    }
    if (tally.bad == 0)
        print_("\n%7ld  objective gradients out of%6ld  through%6ld  seem to be OK.", tally.good, first, last);
    else
        print_("\n XXX There seem to be%6ld  incorrect objective gradients in cols%6ld  through%6ld.", tally.bad, first,
               last);
    print_("\n The largest relative error was%12.2e   in column%6ld.", tally.worst, tally.column);
    if (tally.fails()) right = false;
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
    const Evaluation told = check_objective_along(right);
    return told == Evaluation::done && right && elements ? check_gradient(first, last, right) : told;
}

Verdict Verification::run()
{
    if (!memory_) return Verdict::no_memory;
    count();
    if (set_jacobian_ < elements_ && rules_.claims_jacobian) {
        // Once more, with the constants in place beneath what he sets.
        functions_.take_constants(at_);
        const Evaluation told = functions_.constraints_into(x_, at_);
        if (told != Evaluation::done) return told == Evaluation::stopped ? Verdict::stopped : Verdict::undefined;
    }
    if (!rules_.verifies) return Verdict::right;
    bool right = true;
    Evaluation told = check_constraints(right);
    if (told == Evaluation::undefined) print_("\n XXX Constraint functions are undefined during gradient checking.");
    if (told == Evaluation::done && !right) return Verdict::wrong_jacobian;
    if (told == Evaluation::done) {
        told = check_objective(right);
        if (told == Evaluation::undefined) print_("\n XXX Objective function is undefined during gradient checking.");
    }
    if (told != Evaluation::done) return told == Evaluation::stopped ? Verdict::stopped : Verdict::undefined;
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

Verdict verify_derivatives(const NonlinearProgram& program, NonlinearFunctions& functions,
                           const VerificationRules& rules, const double x[], FunctionValues& at,
                           const LinePrinter& print)
{
    return Verification(program, functions, rules, x, at, print).run();
}

}  // namespace xel::optim::sparse
