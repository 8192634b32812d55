/*
 * Reports how the solver stands after an iteration, and its multipliers, in one of two ways.
 * Without a print function, a Printer writes lines through the monitor; with one, a
 * Xel_Search_Report is filled and handed over. Both ways read the solver's arrays as they are, so
 * gq, rlam and the record must be up to date before the call. The report is a local variable that
 * points into those arrays or into working space, so a print function has to copy what it wants to
 * keep.
 */
#include "optim/dense_qp/iteration_report.hpp"

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {
namespace {

// Holds nothing but references, so it must not outlive the program, the record and the monitor. It
// is made anew for a single report.
class Printer {
public:
    Printer(const LeastSquaresProgram& program, const IterationRecord& record, const Monitor& monitor)
        : program_(program), set_(program.set), record_(record), monitor_(monitor)
    {
    }

    // Any print level but Xel_NoPrint shows this, even one that has no lines for iterations.
    void warn() const
    {
        if (record_.misplaced && monitor_.print_level != Xel_NoPrint)
            monitor_.text("\n XXX Warning. Cannot satisfy the constraints to the accuracy requested.\n");
    }

    void iteration() const
    {
        if (!monitor_.prints_iterations()) return;
        if (monitor_.prints_constraints()) monitor_.print<XM_QPNL_ncj_iter>(program_.name, program_.iterations);
        if (monitor_.print_level == Xel_Iter || monitor_.print_level == Xel_Soln_Iter) short_line();
        else long_line();
        if (monitor_.prints_constraints()) constraints();
    }

    void multipliers() const
    {
        if (!monitor_.prints_constraints()) return;
        // The gradient's elements from nrz to nz() - 1 serve as multipliers of the artificial
        // constraints: gq[2] to gq[4] for nrz = 2 and nz() = 5.
        if (set_.nrz < set_.nz()) {
            monitor_.print<XM_QPNL_ncj_head6>();
            in_lines(4, set_.nz() - set_.nrz,
                     [&](std::ptrdiff_t k) { monitor_.print<XM_QPNL_ncj_gq_val>(program_.gq()[set_.nrz + k]); });
        }
        const auto list = [&](Integer count, const Integer index[], const double multiplier[]) {
            in_lines(4, count, [&](std::ptrdiff_t k) {
                monitor_.print<XM_QPNL_ncj_kx_free_k>(index[k]);
                monitor_.print<XM_QPNL_ncj_rlamda_activ>(multiplier[k]);
            });
        };
        if (set_.nfree < set_.n) {
            monitor_.print<XM_QPNL_ncj_head7>(program_.name);
            // rlam holds the general constraints first and the bounds after them, while kx lists
            // the fixed variables after the free ones. With n = 5, nfree = 3 and nactiv = 2, the
            // bounds are kx[3] and kx[4], with rlam[2] and rlam[3].
            list(set_.n - set_.nfree, set_.kx + set_.nfree, program_.rlam + set_.nactiv);
        }
        if (set_.nactiv > 0) {
            monitor_.print<XM_QPNL_ncj_head8>(program_.name);
            list(set_.nactiv, set_.kactiv, program_.rlam);
        }
    }

private:
    template <class Print>
    void in_lines(std::ptrdiff_t length, std::ptrdiff_t count, Print print) const
    {
        for (std::ptrdiff_t k = 0; k < count; ++k) {
            print(k);
            // The last item ends its line too, but never twice: 6 items in lines of 4 give breaks
            // after the 4th and the 6th, 8 items after the 4th and the 8th.
            if (k % length == length - 1 || k == count - 1) monitor_.text("\n");
        }
    }

    void short_line() const
    {
        if (program_.iterations == 0) monitor_.print<XM_QPNL_ncj_head3>();
        // The remainder keeps the number within four digits, so iteration 12345 appears as 2345.
        monitor_.print<XM_QPNL_ncj_iter_line_3>(program_.iterations % 10000, record_.alfa, program_.numinf,
                                                program_.value(), record_.grznrm);
    }

    void long_line() const
    {
        const bool has_factor = program_.nrank() > 0;
        // Where constraints are listed between the lines of two iterations, the heading is
        // repeated for each line.
        if (program_.iterations == 0 || monitor_.prints_constraints()) {
            if (has_factor) monitor_.print<XM_QPNL_ncj_head1>();
            else monitor_.print<XM_QPNL_ncj_head2>();
        }
        const Integer nart = set_.nz() - set_.nrz;
        // The format arrives as a type because the monitor's print takes it as a template
        // argument, and the value of a lambda's parameter is no constant. The pack takes cond_rz,
        // which is passed only if there is a factor.
        const auto print = [&](auto format, auto... last) {
            monitor_.print<decltype(format)::value>(
                program_.iterations % 10000, record_.shown_jdel(set_), record_.letter_of_jdel(), record_.jadd,
                record_.letter_of_jadd(set_.state), record_.alfa, program_.numinf, program_.value(),
                set_.n - set_.nfree, set_.nactiv, nart, set_.nrz % 10000, record_.grznrm, record_.gfnorm,
                record_.cond_t, last...);
        };
        if (has_factor) print(std::integral_constant<Integer, XM_QPNL_ncj_iter_line_1>(), record_.cond_rz);
        else print(std::integral_constant<Integer, XM_QPNL_ncj_iter_line_2>());
    }

    void constraints() const
    {
        const auto values = [&](Integer count, const double value[], const Integer state[]) {
            for (std::ptrdiff_t k = 0; k < count; ++k) {
                monitor_.print<XM_QPNL_ncj_state_1>(value[k], state[k]);
                if (k % 5 == 4) monitor_.text("\n");
            }
        };
        monitor_.print<XM_QPNL_ncj_head4>(program_.name);
        values(set_.n, program_.x, set_.state);
        if (program_.constraints.nclin > 0) {
            monitor_.print<XM_QPNL_ncj_head5>();
            // state covers the n variables first, then the general constraints.
            values(program_.constraints.nclin, program_.ax, set_.state + set_.n);
        }
        if (monitor_.print_level == Xel_Soln_Iter_Full) diagonals();
        monitor_.print<XM_QPNL_ncj_dash_1>();
    }

    void diagonals() const
    {
        const auto values = [&](Integer count, Strided<const double> diagonal) {
            in_lines(5, count, [&](std::ptrdiff_t k) { monitor_.print<XM_QPNL_ncj_work>(diagonal[k]); });
        };
        if (set_.nactiv > 0) {
            monitor_.print<XM_QPNL_ncj_work_set_fac1>(program_.name);
            values(set_.nactiv, set_.diagonal_of_t());
        }
        if (program_.nrank() > 0) {
            monitor_.print<XM_QPNL_ncj_diag_triang_r>(program_.name);
            values(program_.nrank(), program_.r().diagonal());
        }
    }

    const LeastSquaresProgram& program_;
    const WorkingSet& set_;
    const IterationRecord& record_;
    const Monitor& monitor_;
};

// What both kinds of reports to a print function hold.
Xel_Search_Report new_report(const LeastSquaresProgram& program)
{
    Xel_Search_Report report;
    e04paz(&report);
    const WorkingSet& set = program.set;
    report.n = set.n;
    report.nclin = program.constraints.nclin;
    report.tdr = static_cast<Integer>(program.r().r.down);
    report.prob_str = program.name;
    report.bnd = set.n - set.nfree;
    report.lin = set.nactiv;
    report.nart = set.nz() - set.nrz;
    return report;
}

void hand_over(const Xel_Search_Report& report, Boolean Xel_Comm::*kind, const Monitor& monitor)
{
    Xel_Comm& comm = *monitor.comm;
    // The flags tell the print function which kind of report it gets: exactly one of the three is
    // up during the call, and none after it.
    comm.solution_report = comm.iter_report = comm.multiplier_report = FALSE;
    comm.*kind = TRUE;
    monitor.print_fun(&report, &comm);
    comm.*kind = FALSE;
}

}  // namespace

void report_iteration(const LeastSquaresProgram& program, const IterationRecord& record, const Monitor& monitor)
{
    if (monitor.print_fun == nullptr) {
        const Printer printer(program, record, monitor);
        printer.warn();
        return printer.iteration();
    }
    if (!monitor.prints_iterations()) return;

    const WorkingSet& set = program.set;
    Xel_Search_Report report = new_report(program);
    report.first_report = program.iterations == 0;
    report.iter = program.iterations;
    report.jdel = record.jdel;
    report.jadd = record.jadd;
    report.step = record.alfa;
    report.f = program.value();
    report.nrank = program.nrank();
    report.ninf = program.numinf;
    report.nrz = set.nrz;
    report.norm_gz = record.grznrm;
    report.norm_gf = record.gfnorm;
    report.cond_t = record.cond_t;
    report.x = program.x;
    report.state = set.state;
    if (program.constraints.nclin > 0) report.ax = program.ax;
    if (set.nactiv > 0) {
        // The elements of the diagonal are a stride apart in T, so they are gathered in work for
        // the report. Whatever work held before is lost.
        copy(set.nactiv, set.diagonal_of_t(), program.work);
        report.diag_t = program.work;
    }
    if (program.nrank() > 0) {
        report.cond_rz = record.cond_rz;
        // This needs an array other than work, which may hold the diagonal of T for the same
        // report.
        copy(program.nrank(), program.r().diagonal(), monitor.comm->factor_diag);
        report.diag_r = monitor.comm->factor_diag;
    }
    hand_over(report, &Xel_Comm::iter_report, monitor);
}

void report_multipliers(const LeastSquaresProgram& program, const IterationRecord& record, const Monitor& monitor)
{
    if (monitor.print_fun == nullptr) {
        const Printer printer(program, record, monitor);
        printer.warn();
        return printer.multipliers();
    }
    // A print function gets the multipliers whenever iterations are reported, whereas
    // Printer::multipliers asks for a level that prints constraints.
    if (!monitor.prints_iterations()) return;

    const WorkingSet& set = program.set;
    Xel_Search_Report report = new_report(program);
    // Pointers are set only where their count is positive; the others keep what new_report left in
    // them.
    if (report.nart > 0) report.art_lambda = program.gq() + set.nrz;
    if (report.bnd > 0) {
        report.bnd_index = set.kx + set.nfree;
        report.bnd_lambda = program.rlam + set.nactiv;
    }
    if (report.lin > 0) {
        report.lin_index = set.kactiv;
        report.lambda = program.rlam;
    }
    hand_over(report, &Xel_Comm::multiplier_report, monitor);
}

}  // namespace xel::optim
