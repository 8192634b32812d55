/*
 * Turns a linear or integer program read from an MPS file into the record that callers get.
 * read_record parses the file into a temporary MpsProblem, and fill then sets the sizes, has
 * make_arrays allocate to them, and copies names, bounds and coefficients. MpsRows settles which
 * rows of the file the matrix keeps, so that bounds, names and elements agree on the numbering.
 * The record must have gone through initialise first, since make_arrays makes just the arrays that
 * the form needs and leaves the other pointers as they were.
 */
#include "optim/sparse_qp/mps_record.hpp"

#include <algorithm>
#include <cstring>

namespace xel::optim {

// The assignment clears all pointers, so that arrays that are not made later stay null. The sizes
// then get the same mark as init1, which tells a size that was not set.
void initialise(Xel_MIP_Problem& record)
{
    record = {};
    record.init1 = marks[0];
    record.init2 = marks[1];
    record.prob = Xel_MIP_TypeNotSet;
    record.nint = record.n = record.m = record.tdh = record.tda = record.nnz = record.iobj = marks[0];
}

Integer make_arrays(Xel_MIP_Problem& p, bool sparse, bool hessian)
{
    // Nothing has been allocated yet, so this return has nothing to free.
    if (p.n < 1 || p.m < 0 || p.nint < 0) return XE_INTERNAL_ERROR;
    const std::ptrdiff_t n = p.n, all = n + p.m;
    bool done = true;
    // Goes on after a failure and remembers it in done; one check at the end then frees whatever
    // was made.
    const auto make = [&]<class T>(T*& array, std::ptrdiff_t rows, std::ptrdiff_t columns = 1) {
        array = allocate<T>(rows, columns);
        done = done && array != nullptr;
    };
    make(p.bl, all);
    make(p.bu, all);
    if (sparse) {
        make(p.a, p.nnz);
        make(p.ha, p.nnz);
        make(p.ka, n + 1);
    } else {
        // The rows of a lie n elements apart. Without rows, a stays null.
        p.tda = p.n;
        make(p.c, n);
        if (p.m > 0) make(p.a, p.m, n);
    }
    if (p.nint > 0) make(p.ivar, p.nint);
    if (hessian) {
        p.tdh = p.n;
        make(p.h, n, n);
    }
    make(p.names, all);
    // All names share one block of text, which belongs to names[0]; the other pointers lead into
    // it and must not be freed one by one.
    if (p.names != nullptr) make(p.names[0], all, sizeof MpsName::text);
    if (!done) {
        free_arrays(p);
        return XE_ALLOC_FAIL;
    }
    // Has to follow the check of done, because it starts from names[0].
    for (std::ptrdiff_t k = 1; k < all; ++k) p.names[k] = p.names[k - 1] + sizeof MpsName::text;
    for (std::ptrdiff_t k = 0; k < all; ++k) p.names[k][0] = '\0';
    return XE_NOERROR;
}

namespace {

// The rows of the problem's matrix are those of the file, which may be without the objective.
struct MpsRows {
    const MpsProblem& problem;
    bool with_objective;

    std::ptrdiff_t count() const { return problem.rows.size() - !with_objective; }
    // Rows behind a left-out objective move up by one: if that is row 2, row 3 gets place 2 and
    // row 1 keeps its own. The left-out row itself has no place and must not be asked for.
    std::ptrdiff_t place_of(std::ptrdiff_t row) const { return row - (!with_objective && row > problem.objective_row); }

    // visit(place, record) for each column, then for each row, behind the columns.
    template <class Visit>
    void for_each(Visit visit) const
    {
        std::ptrdiff_t place = 0;
        for (const auto& column : problem.columns) visit(place++, column);
        for (std::ptrdiff_t i = 0; i < problem.rows.size(); ++i)
            if (with_objective || i != problem.objective_row) visit(place++, problem.rows[i]);
    }
};

// The matrix by rows, and the objective apart from it.
void fill_dense(Xel_MIP_Problem& record, const MpsRows& rows)
{
    const MpsProblem& problem = rows.problem;
    const std::ptrdiff_t columns = record.n;
    // The file holds just some of the elements, so the rest must be zero beforehand.
    std::fill_n(record.c, columns, 0.0);
    std::fill_n(record.a, record.m * columns, 0.0);
    for (std::ptrdiff_t j = 0; j < columns; ++j)
        for (const auto* element = problem.begin(j); element != problem.end(j); ++element)
            if (element->row == problem.objective_row) record.c[j] = element->value;
            else record.a[rows.place_of(element->row) * columns + j] = element->value;
}

// The elements already lie column by column, so they are copied in order. Row numbers in ha count
// from 1, while the starts in ka count from 0; ka[n] closes the last column.
void fill_sparse(Xel_MIP_Problem& record, const MpsRows& rows)
{
    for (Integer k = 0; k < record.nnz; ++k) {
        const auto& element = rows.problem.elements[k];
        record.a[k] = element.value;
        record.ha[k] = static_cast<Integer>(rows.place_of(element.row) + 1);
    }
    for (Integer j = 0; j < record.n; ++j) record.ka[j] = static_cast<Integer>(rows.problem.columns[j].first);
    record.ka[record.n] = record.nnz;
}

// Returns XE_NOERROR or the fault.
Integer fill(Xel_MIP_Problem& record, const MpsProblem& problem, MpsForm form)
{
    // A sparse matrix has a row for an objective with coefficients.
    const auto* const first = problem.elements.data();
    const MpsRows rows{problem,
                       form.is_sparse && std::any_of(first, first + problem.elements_count, [&](const auto& element) {
                           return element.row == problem.objective_row;
                       })};
    // Must come before the casts to Integer. Rows and columns need no such test, as NamedRecords
    // refuses to grow beyond INT32_MAX.
    if (problem.elements_count > INT32_MAX) return XE_ALLOC_FAIL;
    record.n = static_cast<Integer>(problem.columns.size());
    record.m = static_cast<Integer>(rows.count());
    record.nint = form.has_integers ? problem.integers : 0;
    // A matrix by rows may have more elements than this can tell; nobody needs it there.
    record.nnz = static_cast<Integer>(form.is_sparse ? problem.elements_count
                                                     : std::min(1.0 * record.n * record.m, 1.0 * INT32_MAX));
    // Counted from 1, with 0 for a sparse matrix that has no such row. In the dense form it is the
    // row's number in the file, though the row is not in a.
    record.iobj = form.is_sparse && !rows.with_objective ? 0 : static_cast<Integer>(problem.objective_row + 1);
    if (const Integer fault = make_arrays(record, form.is_sparse, false); fault != XE_NOERROR) return fault;

    std::strcpy(record.prob_name, problem.problem.name.text);
    std::strcpy(record.bnd_name, problem.bounds.name.text);
    std::strcpy(record.obj_name, problem.objective.name.text);
    std::strcpy(record.range_name, problem.ranges.name.text);
    std::strcpy(record.rhs_name, problem.rhs.name.text);
    rows.for_each([&](std::ptrdiff_t k, const auto& of_file) {
        record.bl[k] = of_file.lower;
        record.bu[k] = of_file.upper;
        std::strcpy(record.names[k], of_file.name.text);
    });
    // Ends by the count of integer columns, so problem.integers must match the marks in the
    // columns. The numbers in ivar count from 0.
    for (Integer j = 0, k = 0; k < record.nint; ++j)
        if (problem.columns[j].is_integer) record.ivar[k++] = j;
    if (form.is_sparse) fill_sparse(record, rows);
    else fill_dense(record, rows);
    return XE_NOERROR;
}

}  // namespace

bool read_record(std::FILE* file, const MpsRequest& request, MpsForm form, Xel_MPSOutput level, Xel_OutFile* output,
                 const Report& report, Xel_MIP_Problem& record)
{
    MpsProblem problem(request);
    if (!problem.read(file, level == Xel_MPS_List ? output : nullptr, report)) return false;
    if (const Integer fault = fill(record, problem, form); fault != XE_NOERROR) return report.refuse(fault);
    // output must be given for each level but Xel_NoOutput. The summary comes last, so a failed
    // read prints none.
    if (level != Xel_NoOutput) print_summary(problem, *output);
    return true;
}

}  // namespace xel::optim
