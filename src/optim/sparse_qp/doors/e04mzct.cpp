// e04mzc: reads a linear program from a file in the MPS format, as e04nkc takes it.
#include "optim/options/solvers.hpp"
#include "optim/sparse_qp/mps_call.hpp"

// The results are set to zero and null before the file is read, and filled only when nothing can
// fail for lack of memory any more. So after an error in reading the caller holds no half-filled
// set of arrays. If one of the pointers is missing, none of the results is written.
void e04mzc(const char* mpsfile, Integer* n, Integer* m, Integer* nnz, Integer* iobj, double** a, Integer** ha,
            Integer** ka, double** bl, double** bu, double** xs, Xel_Optim_Options* options, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04mzc", fail);
    if (!is_given(report, "n", n, "Integer") || !is_given(report, "m", m, "Integer") ||
        !is_given(report, "nnz", nnz, "Integer") || !is_given(report, "iobj", iobj, "Integer") ||
        !is_given(report, "bl", bl, "double *") || !is_given(report, "bu", bu, "double *") ||
        !is_given(report, "a", a, "double *") || !is_given(report, "ha", ha, "Integer *") ||
        !is_given(report, "ka", ka, "Integer *") || !is_given(report, "xs", xs, "double *"))
        return;
    *n = *m = *nnz = *iobj = 0;
    *a = *bl = *bu = *xs = nullptr;
    *ha = *ka = nullptr;

    SolverCall call(mps_reader, {}, options, nullptr, report);
    if (!call.take_options() || !call.begin() || !forget_names(options, report)) return;
    const bool is_standard = mpsfile == nullptr || *mpsfile == '\0' || std::strcmp(mpsfile, "stdin") == 0;
    MpsRecord read;
    if (!read_problem(is_standard ? nullptr : mpsfile, {.is_sparse = true, .has_integers = false}, call, report, read))
        return;
    // The sum is formed in the wider type, as n + m may not fit an Integer.
    const std::ptrdiff_t count = std::ptrdiff_t{read.n} + read.m;
    xel::Workspace<double> start(count);
    if (!start) return report.out_of_memory();
    // The start is the point nearest to 0 within the bounds: 2 for bounds 2 and 5, -1 for -4 and
    // -1. Should the bounds be crossed, the upper one wins.
    for (std::ptrdiff_t k = 0; k < count; ++k) start[k] = std::min(std::max(read.bl[k], 0.0), read.bu[k]);

    *n = read.n;
    *m = read.m;
    *nnz = read.nnz;
    *iobj = read.iobj;
    *a = std::exchange(read.a, nullptr);
    *ha = std::exchange(read.ha, nullptr);
    *ka = std::exchange(read.ka, nullptr);
    *bl = std::exchange(read.bl, nullptr);
    *bu = std::exchange(read.bu, nullptr);
    *xs = start.release();
    return_names(read, options);
    report.success();
}
