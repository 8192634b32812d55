/*
 * Prints a generated program in two steps: the settings before it is built, and the solution with
 * its bounds and multipliers afterwards. Both functions take their counts from the same request;
 * the second also reads the finished arrays, so it must follow the generation.
 */
#include "testsupport/program_report.hpp"

#include "frame/machine.hpp"
#include "testsupport/report_text.hpp"

namespace xel::testsupport {

void report_request(const char* file, const ProgramRequest& r, const Integer seeds[3])
{
    // The type picks the entry at type - 1, so it must lie between 1 and 3; the caller's defaults
    // see to that.
    const char* const types[] = {" FP", " LP", " QP"};
    print(file, "\n\n        XEL C Library Test Programs, Release 6.0\n");
    print(file, "        ========================================\n\n\n");
    print(file, "\nProblem specification\n\n");
    print(file, "Problem Type  %.3s\n", types[r.type - 1]);
    print(file, "Linear constraints %1ld\n", r.constraints);
    print(file, "Machine precision %12.5e\n", precision);
    print(file, "Number of variables %1ld\n", r.n);
    print(file, "Inactive bounds %1ld\n", r.nfree());
    print(file, "Active bounds %1ld\n", r.nfix);
    print(file, "Active linear constraints %1ld\n", r.nactive);
    print(file, "Condition number of A1 %12.5e\n", r.conditions[0]);
    print(file, "Condition number of A2 %12.5e\n", r.conditions[1]);
    print(file, "Inactive linear constraints %1ld\n", r.ninactive());
    print(file, "Condition number of A3 %12.5e\n", r.conditions[2]);
    print(file, "Condition number of A4 %12.5e\n", r.conditions[3]);
    print(file, "Spread of x-values %12.5e\n", r.spread);
    print(file, "Lower limit on bounds %12.5e\n", r.shortest_distance);
    print(file, "Upper limit on bounds %12.5e\n", r.longest_distance);
    print(file, "First seed %1ld\nSecond seed %1ld\nThird seed %1ld\n", seeds[0], seeds[1], seeds[2]);
    if (r.type != r.quadratic) return;
    print(file, "Condition of Hz %12.5e\n", r.free_hessian_condition);
    print(file, "Condition of Hy %12.5e\n", r.active_hessian_condition);
    print(file, "Condition of Hx %12.5e\n", r.fixed_hessian_condition);
    print(file, "Negative eigenvalues %1ld\nZero eigenvalues %1ld\n", r.negative, r.zero);
}

void report_solution(const char* file, const ProgramRequest& r, const Program& p)
{
    print(file, "Optimal objective value = %14.6e\n", objective(r, p));
    print(file, "\n   Solution value   Lower Bound  Upper Bound   Multiplier\n");
    for (std::ptrdiff_t j = 0; j < r.n; ++j) {
        // The fixed variables come last and sit on a bound, so only they get a multiplier printed;
        // the free ones have 0.
        if (j < r.nfree()) print(file, "%3ld %14.6e %13.5e %13.5e\n", j + 1, p.x[j], p.lower[j], p.upper[j]);
        else print(file, "%3ld %14.6e %13.5e %13.5e %13.5e\n", j + 1, p.x[j], p.lower[j], p.upper[j], p.multipliers[j]);
    }
    if (r.constraints < 1) return;
    print(file, "\n   Constraint value  Lower Bound  Upper Bound   Multiplier\n");
    // Bounds and multipliers hold the variables first and the constraints after them, so k runs n
    // places ahead of i.
    for (std::ptrdiff_t i = 0, k = r.n; i < r.constraints; ++i, ++k) {
        // Here the order is the other way round: the active constraints come first.
        if (i < r.nactive)
            print(file, "%3ld %14.6e  %13.5e %13.5e %13.5e\n", i + 1, p.ax[i], p.lower[k], p.upper[k],
                  p.multipliers[k]);
        else print(file, "%3ld %14.6e  %13.5e %13.5e\n", i + 1, p.ax[i], p.lower[k], p.upper[k]);
    }
}

}  // namespace xel::testsupport
