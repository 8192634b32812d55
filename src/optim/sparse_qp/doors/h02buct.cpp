// h02buc: reads a mixed-integer program from a file in the MPS format, as h02bbc takes it.
#include "optim/options/solvers.hpp"
#include "optim/sparse_qp/mps_call.hpp"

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
    MpsProblem problem(request_of(call.options));
    const bool is_standard = mpsfile == nullptr || std::strcmp(mpsfile, "stdin") == 0;
    if (!read_problem(is_standard ? nullptr : mpsfile, problem, call, report)) return;

    const MpsRows rows{problem, false};
    const std::ptrdiff_t columns = problem.columns.size(), count = columns + rows.count();
    xel::Workspace<double> matrix(rows.count(), columns), objective(columns), lower(count), upper(count),
        start(columns);
    xel::Workspace<Boolean> integers(columns);
    MpsNames names(rows);
    if (!matrix || !objective || !lower || !upper || !start || !integers || !names) return report.out_of_memory();

    std::fill_n(matrix.data(), rows.count() * columns, 0.0);
    rows.for_each([&](std::ptrdiff_t k, const auto& record) {
        lower[k] = record.lower;
        upper[k] = record.upper;
    });
    for (std::ptrdiff_t j = 0; j < columns; ++j) {
        objective[j] = 0.0;
        for (const auto* element = problem.begin(j); element != problem.end(j); ++element)
            if (element->row == problem.objective_row) objective[j] = minimize ? element->value : -element->value;
            else matrix[rows.place_of(element->row) * columns + j] = element->value;
        integers[j] = problem.columns[j].is_integer;
        start[j] = std::max(std::min(upper[j], 0.0), lower[j]);
    }

    *n = static_cast<Integer>(columns);
    *m = static_cast<Integer>(rows.count());
    if (rows.count() > 0) *a = matrix.release();
    *bl = lower.release();
    *bu = upper.release();
    *intvar = integers.release();
    *cvec = objective.release();
    *x = start.release();
    return_names(problem, names, options);
    if (options != nullptr) options->nint = problem.integers;
    report.success();
}
