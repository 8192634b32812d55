/*
 * Prints one major iteration, or gives it to the caller's print function, and then prints nothing
 * itself. Otherwise the print level decides the parts: a short or a long line first, then the
 * variables and constraints with their states, and last the diagonals of the two factors. The
 * messages depend on ncnlin, since columns about nonlinear constraints drop out where there are
 * none. Printer refers to the iteration and the monitor without copying them, so both must outlive
 * it.
 */
#include "optim/dense_nlp/sequential_report.hpp"

#include "optim/smooth/callers_report.hpp"

namespace xel::optim {
namespace {

class Printer {
public:
    Printer(const Xel_Search_Report& iteration, const Monitor& monitor)
        : at_(iteration),
          monitor_(monitor),
          letters_{letter(at_.event_m, 'M'), letter(at_.event_i, 'I'), letter(at_.event_c, 'C'),
                   letter(at_.event_l, 'L'), letter(at_.event_r, 'R')}
    {
    }

    void short_line(bool with_heading) const
    {
        if (at_.ncnlin > 0) {
            if (with_heading) monitor_.print<XM_QPNL_uct_prthdr_nlncon_def>();
            monitor_.print<XM_QPNL_uct_nlncon_def>(major(), minor(), at_.step, at_.merit, at_.violtn, at_.norm_gz,
                                                   at_.cond_hz, letters_);
        } else {
            if (with_heading) monitor_.print<XM_QPNL_uct_prthdr_Nnlncon_def>();
            monitor_.print<XM_QPNL_uct_Nnlncon_def>(major(), minor(), at_.step, at_.merit, at_.norm_gz, at_.cond_hz,
                                                    letters_);
        }
    }

    void long_line(bool with_heading) const
    {
        // Only the last three digits are kept, as in major() and minor(): 1234 evaluations appear
        // as 234.
        const Integer nf = at_.nf % 1000, nz = at_.nz % 1000;
        const auto truth = [](bool holds) { return holds ? "T" : "F"; };
        const char *const step = truth(at_.conv_1), *const gradient = truth(at_.conv_2), *const x = truth(at_.conv_3);
        if (at_.ncnlin > 0) {
            if (with_heading) monitor_.print<XM_QPNL_uct_prthdr_nlncon>();
            monitor_.print<XM_QPNL_uct_nlncon_line1>(
                major(), minor(), at_.step, nf, at_.merit, at_.violtn, at_.norm_gz, nz, at_.bnd, at_.lin, at_.nln,
                at_.penalty, at_.norm_gf, at_.cond_hess, at_.cond_hz, at_.cond_t, step, gradient, x, letters_);
        } else {
            if (with_heading) monitor_.print<XM_QPNL_uct_prthdr_Nlncon>();
            monitor_.print<XM_QPNL_uct_Nnlncon_line1>(major(), minor(), at_.step, nf, at_.merit, at_.norm_gz, nz,
                                                      at_.bnd, at_.lin, at_.norm_gf, at_.cond_hess, at_.cond_hz,
                                                      at_.cond_t, step, gradient, x, letters_);
        }
    }

    void constraints() const
    {
        const auto values = [&](Integer count, const double value[], const Integer state[]) {
            in_lines(count, [&](std::ptrdiff_t k) { monitor_.print<XM_QPNL_uct_cons_istate>(value[k], state[k]); });
        };
        monitor_.print<XM_QPNL_uct_ncnln_Nzero_obj>(at_.obj);
        if (at_.ncnlin > 0) monitor_.print<XM_QPNL_uct_ncnln_Nzero_cons>(at_.norm_nlc_viol);
        monitor_.print<XM_QPNL_uct_cons_head>();
        // state holds the variables first, then the linear and then the nonlinear constraints.
        // With n = 3 and nclin = 2 the first nonlinear one is state[5].
        values(at_.n, at_.x, at_.state);
        if (at_.nclin > 0) monitor_.print<XM_QPNL_uct_gen_cons_head>();
        values(at_.nclin, at_.ax, at_.state + at_.n);
        if (at_.ncnlin > 0) monitor_.print<XM_QPNL_uct_nlin_head>();
        values(at_.ncnlin, at_.conf, at_.state + at_.n + at_.nclin);
    }

    void diagonals() const
    {
        if (at_.nactiv > 0) monitor_.print<XM_QPNL_uct_diag_t_head>();
        // diag_t is read from its end: with nactiv = 3 the elements 2, 1, 0 are printed in this
        // order.
        in_lines(at_.nactiv,
                 [&](std::ptrdiff_t k) { monitor_.print<XM_QPNL_uct_diag_t_val>(at_.diag_t[at_.nactiv - 1 - k]); });
        monitor_.print<XM_QPNL_uct_diag_r_head>();
        in_lines(at_.n, [&](std::ptrdiff_t k) { monitor_.print<XM_QPNL_uct_diag_r_val>(at_.diag_r[k]); });
    }

private:
    static char letter(bool happened, char letter) { return happened ? letter : ' '; }
    Integer major() const { return at_.iter % 1000; }
    Integer minor() const { return at_.minor_iter % 1000; }

    template <class Print>
    void in_lines(std::ptrdiff_t count, Print print) const
    {
        for (std::ptrdiff_t k = 0; k < count; ++k) {
            print(k);
            // A line ends after five values and after the last one. Seven values give lines of 5
            // and 2, five give one line end and not two, and a count of 0 prints nothing.
            if (k % 5 == 4 || k == count - 1) monitor_.print<XM_END_LINE>();
        }
    }

    const Xel_Search_Report& at_;
    const Monitor& monitor_;
    // Five letters are set and the sixth element becomes 0, which ends them as a string.
    const char letters_[6];
};

}  // namespace

void report_iteration(const Xel_Search_Report& iteration, const Monitor& monitor, bool subproblems_too)
{
    if (monitor.print_fun != nullptr) {
        // The flags tell the print function which kind of report it gets. major_report has to be
        // down again afterwards, or a later report of another kind would pass for a major one.
        monitor.comm->iter_report = FALSE;
        monitor.comm->major_report = TRUE;
        hand_over(iteration, monitor);
        monitor.comm->major_report = FALSE;
        return;
    }
    const Printer printer(iteration, monitor);
    const bool prints_constraints = monitor.prints_constraints(), with_heading = subproblems_too || iteration.iter == 0;
    if (prints_constraints) monitor.print<XM_QPNL_uct_maj_iter_head>(iteration.iter);
    // The long line also gets a heading where constraints are listed, because the listings part
    // these lines.
    if (monitor.print_level == Xel_Iter || monitor.print_level == Xel_Soln_Iter) printer.short_line(with_heading);
    else printer.long_line(with_heading || prints_constraints);
    if (!prints_constraints) return;
    printer.constraints();
    if (monitor.print_level == Xel_Soln_Iter_Full) printer.diagonals();
    monitor.print<XM_QPNL_uct_dashed>();
}

}  // namespace xel::optim
