#include "optim/dense_nlp/sequential_report.hpp"

#include "linalg/kernels/vectors.hpp"
#include "optim/dense_nlp/model_hessian.hpp"
#include "optim/smooth/callers_report.hpp"

namespace xel::optim {
namespace {

double condition_of_t(const WorkingSet& set) { return set.nactiv > 0 ? bounded_quotient(set.dtmax, set.dtmin) : 0.0; }

class Printer {
public:
    Printer(const MajorIteration& iteration, const Monitor& monitor)
        : iteration_(iteration), program_(iteration.program), now_(iteration.convergence), monitor_(monitor)
    {
        const Events& events = iteration.events;
        letters_[0] = events.update_skipped ? 'M' : ' ';
        letters_[1] = events.infeasible ? 'I' : ' ';
        letters_[2] = events.central ? 'C' : ' ';
        letters_[3] = events.step_limited ? 'L' : ' ';
        letters_[4] = events.reset ? 'R' : ' ';
    }

    void short_line(bool with_heading) const
    {
        if (program_.ncnlin() > 0) {
            if (with_heading) monitor_.print<XM_QPNL_uct_prthdr_nlncon_def>();
            monitor_.print<XM_QPNL_uct_nlncon_def>(major(), minor(), iteration_.alfa, iteration_.merit, now_.violation,
                                                   now_.gradient, condition(iteration_.r, iteration_.set.nz()),
                                                   letters_);
        } else {
            if (with_heading) monitor_.print<XM_QPNL_uct_prthdr_Nnlncon_def>();
            monitor_.print<XM_QPNL_uct_Nnlncon_def>(major(), minor(), iteration_.alfa, iteration_.merit, now_.gradient,
                                                    condition(iteration_.r, iteration_.set.nz()), letters_);
        }
    }

    void long_line(bool with_heading) const
    {
        const WorkingSet& set = iteration_.set;
        const Integer nfun = iteration_.evaluations % 1000, nz = set.nz() % 1000, bounds = set.n - set.nfree;
        const auto truth = [](bool holds) { return holds ? "T" : "F"; };
        if (program_.ncnlin() > 0) {
            if (with_heading) monitor_.print<XM_QPNL_uct_prthdr_nlncon>();
            monitor_.print<XM_QPNL_uct_nlncon_line1>(
                major(), minor(), iteration_.alfa, nfun, iteration_.merit, now_.violation, now_.gradient, nz, bounds,
                iteration_.step.linear, iteration_.step.nonlinear, iteration_.penalty, now_.free_gradient,
                condition(iteration_.r, iteration_.set.n), condition(iteration_.r, iteration_.set.nz()),
                condition_of_t(iteration_.set), truth(now_.small_step), truth(now_.small_gradient),
                truth(now_.feasible), letters_);
        } else {
            if (with_heading) monitor_.print<XM_QPNL_uct_prthdr_Nlncon>();
            monitor_.print<XM_QPNL_uct_Nnlncon_line1>(
                major(), minor(), iteration_.alfa, nfun, iteration_.merit, now_.gradient, nz, bounds,
                iteration_.step.linear, now_.free_gradient, condition(iteration_.r, iteration_.set.n),
                condition(iteration_.r, iteration_.set.nz()), condition_of_t(iteration_.set), truth(now_.small_step),
                truth(now_.small_gradient), truth(now_.feasible), letters_);
        }
    }

    void constraints() const
    {
        const Integer n = program_.n(), nclin = program_.nclin(), ncnlin = program_.ncnlin();
        if (ncnlin > 0) {
            monitor_.print<XM_QPNL_uct_ncnln_Nzero_obj>(program_.f);
            monitor_.print<XM_QPNL_uct_ncnln_Nzero_cons>(now_.nonlinear_violation);
        } else {
            monitor_.print<XM_QPNL_uct_ncnln_zero_obj>(program_.f);
        }
        monitor_.print<XM_QPNL_uct_cons_head>();
        values<XM_QPNL_uct_cons_istate>(0, n);
        if (nclin > 0) monitor_.print<XM_QPNL_uct_gen_cons_head>();
        values<XM_QPNL_uct_gen_cons_istate>(n, nclin);
        if (ncnlin > 0) monitor_.print<XM_QPNL_uct_nlin_head>();
        values<XM_QPNL_uct_nlin_state>(n + nclin, ncnlin);
    }

    void diagonals() const
    {
        const WorkingSet& set = iteration_.set;
        if (set.nactiv > 0) {
            monitor_.print<XM_QPNL_uct_diag_t_head>();
            diagonal<XM_QPNL_uct_diag_t_val>(set.nactiv, set.diagonal_of_t().reversed(set.nactiv));
        }
        monitor_.print<XM_QPNL_uct_diag_r_head>();
        diagonal<XM_QPNL_uct_diag_r_val>(set.n, iteration_.r.diagonal());
    }

private:
    Integer major() const { return iteration_.number % 1000; }
    Integer minor() const { return iteration_.minor_iterations % 1000; }

    void end_of_line(std::ptrdiff_t k, std::ptrdiff_t count) const
    {
        if (k % 5 == 4 || k == count - 1) monitor_.print<XM_END_LINE>();
    }
    template <Integer Format>
    void values(Integer first, Integer count) const
    {
        for (std::ptrdiff_t k = 0; k < count; ++k) {
            const std::ptrdiff_t j = first + k;
            monitor_.print<Format>(j < program_.n() ? iteration_.x[j] : program_.value(j),
                                   iteration_.set.state[first + k]);
            end_of_line(k, count);
        }
    }
    template <Integer Format>
    void diagonal(Integer count, Strided<const double> elements) const
    {
        for (std::ptrdiff_t k = 0; k < count; ++k) {
            monitor_.print<Format>(elements[k]);
            end_of_line(k, count);
        }
    }

    const MajorIteration& iteration_;
    const SmoothProgram& program_;
    const Convergence& now_;
    const Monitor& monitor_;
    char letters_[6] = "";
};

void hand_over(const MajorIteration& iteration, const Monitor& monitor)
{
    const SmoothProgram& program = iteration.program;
    const WorkingSet& set = iteration.set;
    const Convergence& now = iteration.convergence;
    Xel_Comm& comm = *monitor.comm;
    Xel_Search_Report report;
    e04paz(&report);
    report.n = program.n();
    report.nclin = program.nclin();
    report.ncnlin = program.ncnlin();
    report.iter = iteration.number;
    report.minor_iter = iteration.minor_iterations;
    report.first_report = iteration.number == 0;
    report.step = iteration.alfa;
    report.nf = iteration.evaluations;
    report.merit = iteration.merit;
    report.obj = program.f;
    report.norm_gz = now.gradient;
    report.norm_gf = now.free_gradient;
    report.cond_hess = condition(iteration.r, set.n);
    report.cond_hz = condition(iteration.r, set.nz());
    report.cond_t = condition_of_t(set);
    report.conv_1 = now.small_step;
    report.conv_2 = now.small_gradient;
    report.conv_3 = report.feasible = now.feasible;
    report.event_m = iteration.events.update_skipped;
    report.event_i = iteration.events.infeasible;
    report.event_c = iteration.events.central;
    report.event_l = iteration.events.step_limited;
    report.event_r = iteration.events.reset;
    report.nz = set.nz();
    report.bnd = set.n - set.nfree;
    report.lin = iteration.step.linear;
    report.nactiv = set.nactiv;
    report.x = iteration.x;
    report.state = set.state;
    if (program.nclin() > 0) report.ax = program.ax;
    if (program.ncnlin() > 0) {
        report.nln = iteration.step.nonlinear;
        report.violtn = now.violation;
        report.penalty = iteration.penalty;
        report.conf = program.constraints.values;
        report.norm_nlc_viol = now.nonlinear_violation;
    }
    if (set.nactiv > 0) {
        copy(set.nactiv, set.diagonal_of_t(), iteration.work);
        report.diag_t = iteration.work;
    }
    copy(set.n, iteration.r.diagonal(), comm.factor_diag);
    report.diag_r = comm.factor_diag;

    comm.iter_report = FALSE;
    comm.major_report = TRUE;
    xel::optim::hand_over(report, monitor);
    comm.major_report = FALSE;
}

}  // namespace

void report_iteration(const MajorIteration& iteration, const Monitor& monitor, bool has_minor_reports)
{
    if (!monitor.prints_iterations()) return;
    if (monitor.print_fun != nullptr) return hand_over(iteration, monitor);

    const Printer printer(iteration, monitor);
    const bool prints_constraints = monitor.prints_constraints();
    const bool with_heading = has_minor_reports || iteration.number == 0;
    if (prints_constraints) monitor.print<XM_QPNL_uct_maj_iter_head>(iteration.number);
    if (monitor.print_level == Xel_Iter || monitor.print_level == Xel_Soln_Iter) printer.short_line(with_heading);
    else printer.long_line(with_heading || prints_constraints);
    if (!prints_constraints) return;
    printer.constraints();
    if (monitor.print_level == Xel_Soln_Iter_Full) printer.diagonals();
    monitor.print<XM_QPNL_uct_dashed>();
}

}  // namespace xel::optim
