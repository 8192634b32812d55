// y91nfz: a linear or quadratic program with a known solution.
#include <algorithm>
#include <cmath>

#include "testsupport/program_report.hpp"
#include "testsupport/report_text.hpp"
#include "xel/y91.h"

namespace {

using xel::testsupport::print;
using xel::testsupport::ProgramRequest;

// The test is negated as a whole, so a NaN, an infinity and a value below 1 are all replaced.
void at_least_one(double& condition, double otherwise)
{
    if (!(condition >= 1.0 && std::isfinite(condition))) condition = otherwise;
}

void set_defaults(ProgramRequest& r, Integer seeds[], const char* file)
{
    constexpr Integer default_seeds[] = {29, 1415, 20033};
    // Each seed is judged by itself: 0, 500, 40000 become 29, 500, 20033.
    for (int i = 0; i < 3; ++i)
        if (seeds[i] < 1 || seeds[i] > 30000) seeds[i] = default_seeds[i];
    if (r.type < 1 || r.type > 3) r.type = r.linear;
    r.negative = std::max<Integer>(r.negative, 0);
    r.zero = std::max<Integer>(r.zero, 0);

    // The order matters: the repaired first value is the default for the other two, and the same
    // holds for conditions[0] below.
    at_least_one(r.free_hessian_condition, 10.0);
    at_least_one(r.active_hessian_condition, r.free_hessian_condition);
    at_least_one(r.fixed_hessian_condition, r.free_hessian_condition);
    at_least_one(r.conditions[0], 10.0);
    for (int i = 1; i < 4; ++i) at_least_one(r.conditions[i], r.conditions[0]);
    for (double* const positive : {&r.spread, &r.shortest_distance, &r.longest_distance})
        if (!(*positive > 0.0 && std::isfinite(*positive))) *positive = 1.0;
    // Both limits are positive by now; with the longer one not below the shorter, the growth
    // factor of the bound distances is at least 1.
    r.longest_distance = std::max(r.longest_distance, r.shortest_distance);

    if (r.type != r.quadratic) return;
    if (r.null_space() > std::ptrdiff_t{r.n} - r.negative - r.zero) {
        // Only the active directions and the fixed variables can carry negative eigenvalues, so
        // the reset takes exactly as many as there are of these.
        r.negative = r.nfix + r.nactive;
        r.zero = 0;
        print(file, "\nXXX Too many negative and zero eigenvalues specified for H. Values reset.\n");
    }
    if (r.active_hessian_condition > r.fixed_hessian_condition) {
        r.fixed_hessian_condition = r.active_hessian_condition;
        print(file, "\nXXX Conditioning of Hz and Hy exceeds that specified for H. Values reset\n");
    }
}

}  // namespace

// Gathers the arguments into one request, refuses it if the active set or the workspace doesn't
// fit, and otherwise completes it, writes the completed settings back and generates the program.
// seeds must hold six numbers.
void y91nfz(const char* file, Integer* ptype, Integer* inform, Integer* msglvl, Integer lda, Integer ldh, Integer n,
            Integer nclin, Integer nfix, Integer nactive, Integer nneg, Integer nzero, Integer seeds[], double* hycond,
            double* hzcond, double* hxcond, double* a1cond, double* a2cond, double* a3cond, double* a4cond,
            double* bndlow, double* bndupp, double* xspread, double a[], double ax[], double bl[], double bu[],
            double cvec[], double clamda[], double h[], double x[], double w[], Integer lenw)
{
    ProgramRequest request{.type = *ptype,
                           .n = n,
                           .constraints = nclin,
                           .nfix = nfix,
                           .nactive = nactive,
                           .negative = nneg,
                           .zero = nzero,
                           .active_hessian_condition = *hycond,
                           .free_hessian_condition = *hzcond,
                           .fixed_hessian_condition = *hxcond,
                           .conditions = {*a1cond, *a2cond, *a3cond, *a4cond},
                           .shortest_distance = *bndlow,
                           .longest_distance = *bndupp,
                           .spread = *xspread};
    *inform = 1;
    // inform is already 1 here, so each early return reports failure; only the end sets it to 0.
    if (!request.possible()) {
        print(file, "\nXXX Specified active set cannot be generated.\n");
        return print(file, "Fixed variables = %1ld  Active Linear constraints = %1ld\n", nfix, nactive);
    }
    const bool enough = lenw >= request.workspace();
    if (!enough || *msglvl > 0) {
        print(file, "Workspace provided is: w[%1ld]\n", lenw);
        print(file, "To generate problem need: w[%1ld]\n\n", request.workspace());
    }
    if (!enough) return print(file, "\n XXX Not enough workspace to store the problem.\n");

    if (*msglvl == -11111) *msglvl = 5;
    // Defaults are filled in only after both checks, so a refused call leaves the caller's
    // settings and seeds unchanged.
    set_defaults(request, seeds, file);
    *ptype = request.type;
    *hycond = request.active_hessian_condition;
    *hzcond = request.free_hessian_condition;
    *hxcond = request.fixed_hessian_condition;
    *a1cond = request.conditions[0];
    *a2cond = request.conditions[1];
    *a3cond = request.conditions[2];
    *a4cond = request.conditions[3];
    *bndlow = request.shortest_distance;
    *bndupp = request.longest_distance;
    *xspread = request.spread;
    // Printed after the defaults are in, so the report shows the values really used.
    if (*msglvl > 0) report_request(file, request, seeds);

    // The generator advances its seeds, so it works on the copy in the last three places, and the
    // first three still tell how to repeat the run.
    std::copy_n(seeds, 3, seeds + 3);
    const xel::testsupport::Program program{{a, lda}, {h, ldh}, x, ax, cvec, bl, bu, clamda};
    generate_program(request, program, seeds + 3, w);
    if (*msglvl > 0) report_solution(file, request, program);
    *inform = 0;
}
