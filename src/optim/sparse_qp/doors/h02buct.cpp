// h02buc: reads a mixed-integer program from a file in the MPS format, as h02bbc takes it.
#include "optim/options/solvers.hpp"
#include "optim/sparse_qp/mps_call.hpp"

// The caller's pointers stay null until the file is read and both extra arrays are allocated, so
// an error on the way hands over nothing that has to be freed.
void h02buc(const char* mpsfile, Boolean minimize, Integer* n, Integer* m, double** a, double** bl, double** bu,
            Boolean** intvar, double** cvec, double** x, Xel_IP_Options* options, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("h02buc", fail);
    if (!is_given(report, "n", n, "Integer") || !is_given(report, "m", m, "Integer") ||
        !is_given(report, "a", a, "double*") || !is_given(report, "cvec", cvec, "double*") ||
        !is_given(report, "bl", bl, "double*") || !is_given(report, "bu", bu, "double*") ||
        !is_given(report, "x", x, "double*") || !is_given(report, "intvar", intvar, "Boolean*"))
        return;
    *n = *m = 0;
    *a = *bl = *bu = *cvec = *x = nullptr;
    *intvar = nullptr;

    SolverCall call(integer_mps_reader, {}, options, nullptr, report);
    if (!call.take_options() || !call.begin() || !forget_names(options, report)) return;
    // An empty name isn't taken for the standard input here, unlike in e04mzc.
    const bool is_standard = mpsfile == nullptr || std::strcmp(mpsfile, "stdin") == 0;
    MpsRecord read;
    if (!read_problem(is_standard ? nullptr : mpsfile, {.is_sparse = false, .has_integers = true}, call, report, read))
        return;
    xel::Workspace<double> start(read.n);
    xel::Workspace<Boolean> integers(read.n);
    if (!start || !integers) return report.out_of_memory();
    for (Integer j = 0; j < read.n; ++j) {
        integers[j] = FALSE;
        // The point nearest to 0 within the bounds: 2 for bounds 2 and 5, -1 for -4 and -1. Should
        // they be crossed, the lower one wins.
        start[j] = std::max(std::min(read.bu[j], 0.0), read.bl[j]);
        // Maximising becomes minimising the negated costs. The subtraction keeps a cost of 0 from
        // turning into -0.
        if (!minimize) read.c[j] = 0.0 - read.c[j];
    }
    // ivar numbers the columns from 0; the loop above must have cleared all flags before.
    for (Integer k = 0; k < read.nint; ++k) integers[read.ivar[k]] = TRUE;

    *n = read.n;
    *m = read.m;
    *a = std::exchange(read.a, nullptr);
    *bl = std::exchange(read.bl, nullptr);
    *bu = std::exchange(read.bu, nullptr);
    *intvar = integers.release();
    *cvec = std::exchange(read.c, nullptr);
    *x = start.release();
    return_names(read, options);
    if (options != nullptr) options->nint = read.nint;
    report.success();
}
