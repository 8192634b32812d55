// e04mzc: reads a linear program from a file in the MPS format, as e04nkc takes it.
#include "optim/options/solvers.hpp"
#include "optim/sparse_qp/mps_call.hpp"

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
    MpsProblem problem(request_of(call.options));
    const bool is_standard = mpsfile == nullptr || *mpsfile == '\0' || std::strcmp(mpsfile, "stdin") == 0;
    if (!read_problem(is_standard ? nullptr : mpsfile, problem, call, report)) return;

    // An objective without coefficients is no row of the matrix.
    const std::ptrdiff_t elements = problem.elements_count, columns = problem.columns.size();
    const auto* const first = problem.elements.data();
    const MpsRows rows{problem, std::any_of(first, first + elements,
                                            [&](const auto& element) { return element.row == problem.objective_row; })};
    const std::ptrdiff_t count = columns + rows.count();
    xel::Workspace<double> values(elements), lower(count), upper(count), start(count);
    xel::Workspace<Integer> row_numbers(elements), starts(columns + 1);
    MpsNames names(rows);
    if (!values || !lower || !upper || !start || !row_numbers || !starts || !names || elements > INT32_MAX)
        return report.out_of_memory();

    for (std::ptrdiff_t k = 0; k < elements; ++k) {
        values[k] = first[k].value;
        row_numbers[k] = static_cast<Integer>(rows.place_of(first[k].row) + 1);
    }
    for (std::ptrdiff_t j = 0; j < columns; ++j) starts[j] = static_cast<Integer>(problem.columns[j].first);
    starts[columns] = static_cast<Integer>(elements);
    rows.for_each([&](std::ptrdiff_t k, const auto& record) {
        const double low = lower[k] = record.lower, up = upper[k] = record.upper;
        start[k] = std::min(std::max(low, 0.0), up);
    });

    *n = static_cast<Integer>(columns);
    *m = static_cast<Integer>(rows.count());
    *nnz = static_cast<Integer>(elements);
    *iobj = rows.with_objective ? static_cast<Integer>(problem.objective_row + 1) : 0;
    *a = values.release();
    *ha = row_numbers.release();
    *ka = starts.release();
    *bl = lower.release();
    *bu = upper.release();
    *xs = start.release();
    return_names(problem, names, options);
    report.success();
}
