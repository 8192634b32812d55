// e01sac, e01sbc, e01szc: surfaces through scattered points.
#include <algorithm>
#include <cmath>

#include "fitting/local_quadratics.hpp"
#include "fitting/triangle_surface.hpp"
#include "frame/finite.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "xel/e01.h"

namespace {

// Marks that e01sac leaves in the record. The first two are set before its arguments are checked
// and the third only after the surface is complete, so e01sbc can tell a record that was never set
// up from one whose setup failed.
constexpr Integer seen1 = -11111, seen2 = -23456, is_ready = -11111;

// A view of the record's arrays, without a copy. triang holds 7m integers for this method: 6m for
// the first part of the triangulation and m for the second, split just as in prepare_triangles.
xel::fitting::Triangulation triangulation_of(const Xel_E01_Comm& comm)
{
    // m is widened before the multiplication, so that 6m can't overflow an Integer.
    return {comm.m, comm.x, comm.y, comm.triang, comm.triang + 6 * std::ptrdiff_t{comm.m}};
}
xel::fitting::Nodes nodes_of(const Xel_E01_Comm& comm) { return {comm.m, comm.x, comm.y, comm.f}; }

void release_surface(Xel_E01_Comm& comm)
{
    // The record has either shep_coef or grads, by its method; the other is still null from the
    // clearing in e01sac, and is passed to release all the same.
    for (double** const array : {&comm.x, &comm.y, &comm.f, &comm.shep_coef, &comm.grads}) xel::release(*array);
    xel::release(comm.triang);
    comm.allocated = FALSE;
}

bool store_data(const double x[], const double y[], const double f[], Xel_E01_Comm& comm)
{
    // The surface keeps its own copies, so the caller may change or free x, y and f once e01sac
    // has returned.
    const std::ptrdiff_t m = comm.m;
    double** const copies[] = {&comm.x, &comm.y, &comm.f};
    const double* const originals[] = {x, y, f};
    bool complete = true;
    // A failed allocation doesn't end the loop. The outcome is gathered in complete and dealt with
    // in one place at the end, which works because e01sac has set all the pointers to null
    // beforehand.
    for (int i = 0; i < 3; ++i) {
        *copies[i] = xel::allocate<double>(m);
        if (*copies[i] != nullptr) std::copy_n(originals[i], m, *copies[i]);
        else complete = false;
    }
    // Triangles need 7m integers and two gradient components for each point; the other method
    // needs the cell lists and 5 coefficients for each point.
    if (comm.method == Xel_RC) {
        comm.triang = xel::allocate_zeros<Integer>(7 * m);
        comm.grads = xel::allocate_zeros<double>(2 * m);
        complete = complete && comm.grads != nullptr;
    } else {
        comm.triang = xel::allocate<Integer>(xel::fitting::Cells::length(m));
        comm.shep_coef = xel::allocate_zeros<double>(5 * m);
        complete = complete && comm.shep_coef != nullptr;
    }
    complete = complete && comm.triang != nullptr;
    // Everything is given back on failure, so allocated is true only for a record with its full
    // set of arrays.
    if (!complete) release_surface(comm);
    comm.allocated = complete;
    return complete;
}

void report_same_points(const xel::Report& report, Integer i, Integer j, const Xel_E01_Comm& comm)
{
    report.error<XE_DATA_NOT_UNIQUE>(i, i, j, j, comm.x[i], comm.y[i]);
}

bool prepare_triangles(const xel::Report& report, Xel_E01_Comm& comm)
{
    using enum xel::fitting::Triangulated;
    const std::ptrdiff_t m = comm.m;
    // Works on the copies in the record, not on the caller's arrays. The gradients come afterwards
    // because they are estimated from the finished triangulation.
    const auto outcome = xel::fitting::triangulate(m, comm.x, comm.y, comm.triang, comm.triang + 6 * m);
    switch (outcome.code) {
        case no_memory:
            report.out_of_memory();
            return false;
        case collinear:
            report.error<XE_ALL_DATA_COLLINEAR>();
            return false;
        case not_unique:
            report_same_points(report, outcome.i, outcome.j, comm);
            return false;
        case done:
            break;
    }
    xel::fitting::estimate_gradients(triangulation_of(comm), comm.f, comm.grads);
    return true;
}

// The radii as they were given, or so that they take in the wanted numbers of points of an even spread.
bool choose_radii(const xel::Report& report, Integer m, double diameter, Xel_E01_Opt& radii)
{
    // A positive rnq means that the radii are given. The numbers of points then play no part and
    // are set to 0; rnw must lie above 0 and not exceed rnq.
    if (radii.rnq > 0.0) {
        radii.nw = radii.nq = 0;
        if (0.0 < radii.rnw && radii.rnw <= radii.rnq) return true;
        return report.refuse<XE_RAD_PARAM_INVALID>(radii.rnq, radii.rnw);
    }
    // No wanted numbers were given, so the defaults are used, and whatever nw held is replaced.
    if (radii.nq <= 0) {
        radii.nw = 9;
        radii.nq = 18;
    } else if (!(0 < radii.nw && radii.nw <= radii.nq)) {
        return report.refuse<XE_NUM_PARAM_INVALID>(radii.nq, radii.nw);
    }
    // With m points spread evenly over a circle of the given diameter, a circle of radius r takes
    // in 4m(r/diameter)^2 of them; setting that to nw and solving gives r. For m = 100, diameter
    // 10 and nw = 9, rnw = 10 * sqrt(9/400) = 1.5, and with nq = 18, rnq = 1.5 * sqrt(2), about
    // 2.12.
    radii.rnw = diameter * std::sqrt(radii.nw / (4.0 * m));
    radii.rnq = radii.rnw * std::sqrt(static_cast<double>(radii.nq) / radii.nw);
    return true;
}

bool prepare_quadratics(const xel::Report& report, Xel_E01_Comm& comm, Xel_E01_Opt& radii)
{
    // One pass serves two ends: it finds coincident points, and it gives the diameter from which
    // choose_radii works out its defaults.
    const auto spread = xel::fitting::spread_of(nodes_of(comm));
    if (spread.code == spread.not_unique) {
        report_same_points(report, spread.i, spread.j, comm);
        return false;
    }
    if (spread.code == spread.no_memory) {
        report.out_of_memory();
        return false;
    }
    // The chosen radii and numbers are written into radii, which is the caller's own structure
    // when one was passed to e01sac.
    if (!choose_radii(report, comm.m, spread.diameter, radii)) return false;
    if (!xel::fitting::fit_quadratics(nodes_of(comm), radii.rnq, comm.shep_coef, radii.nq_min)) {
        report.out_of_memory();
        return false;
    }
    // The cells are sorted for this radius, and e01sbc evaluates with the one kept here, so the
    // two must stay equal.
    comm.rnw = radii.rnw;
    xel::fitting::Cells::sort(nodes_of(comm), comm.rnw, comm.triang);
    // Too few points near some node is only a warning: the function still returns true and the
    // surface becomes ready for use.
    if (radii.nq_min < 6) report.warning<XW_SPARSE_DATA_FIT>(radii.nq_min, radii.rnq, radii.rnw, radii.nq, radii.nw);
    return true;
}

bool has_finite_points(const xel::Report& report, Integer m, const double x[], const double y[])
{
    // Only the coordinates are tested, not f. The second look at x happens only after a failure,
    // to name the array at fault.
    if (xel::all_finite(m, x) && xel::all_finite(m, y)) return true;
    return report.refuse<XE_BAD_PARAM>(xel::all_finite(m, x) ? "y" : "x");
}

void evaluate_triangles(const xel::Report& report, const Xel_E01_Comm& comm, Integer n, const double px[],
                        const double py[], double pf[])
{
    const auto triangulation = triangulation_of(comm);
    Integer start = 1;
    for (Integer i = 0; i < n; ++i) {
        const auto result = xel::fitting::surface_value(triangulation, comm.f, comm.grads, {px[i], py[i]}, start);
        pf[i] = result.value;
        // A search that finds no triangle ends the call, while a point outside the triangulation
        // gets an extrapolated value and a warning, and the loop goes on.
        if (!result.is_found) return report.error<XE_STRUCT_CORRUPT>("comm", "e01sac");
        if (!result.is_inside) report.warning<XW_VALUE_EXTRAPOLATED>(px[i], py[i], pf[i]);
    }
    report.success();
}

void evaluate_quadratics(const xel::Report& report, const Xel_E01_Comm& comm, Integer n, const double px[],
                         const double py[], double pf[])
{
    using xel::fitting::Cells;
    const auto nodes = nodes_of(comm);
    const Integer* cells = comm.triang;
    // The record is const here, so cells that it lacks are sorted into a workspace that lasts for
    // this call only, with the same nodes and radius as in e01sac. When the record has them, the
    // length is 0, and such a workspace must still test as good on the next line.
    const xel::Workspace<Integer> own_cells(cells == nullptr ? Cells::length(comm.m) : 0);
    if (!own_cells) return report.out_of_memory();
    if (cells == nullptr) {
        Cells::sort(nodes, comm.rnw, own_cells);
        cells = own_cells;
    }
    // Built once for all n points, as it depends on the nodes and the radius but not on where the
    // surface is evaluated.
    xel::fitting::Neighbourhood near(nodes, comm.rnw, cells);
    if (!near) return report.out_of_memory();
    for (Integer i = 0; i < n; ++i)
        if (!xel::fitting::mean_of_quadratics(nodes, comm.shep_coef, comm.rnw, near, {px[i], py[i]}, pf[i]))
            return report.error<XE_BAD_INTERPOLANT>(px[i], py[i], comm.rnw);
    report.success();
}

}  // namespace

void e01sac(Xel_2dScatMethod method, Integer m, const double x[], const double y[], const double f[],
            Xel_E01_Comm* comm, Xel_E01_Opt* optional, XelError* fail)
{
    const xel::Report report("e01sac", fail);
    *comm = {};
    // The record was cleared just above, before any check, so e01szc finds allocated false after a
    // refused call and does nothing.
    comm->init1 = seen1;
    comm->init2 = seen2;
    if (!report.one_of("method", method, {Xel_RC, Xel_Shep}) || !report.at_least("m", m, 3) ||
        !has_finite_points(report, m, x, y))
        return;
    comm->method = method;
    comm->m = m;
    if (!store_data(x, y, f, *comm)) return report.out_of_memory();

    Xel_E01_Opt defaults = {};
    const bool is_prepared = method == Xel_RC
                               ? prepare_triangles(report, *comm)
                               : prepare_quadratics(report, *comm, optional != nullptr ? *optional : defaults);
    // The arrays stay in the record when the preparation fails; allocated is still true, so the
    // caller must hand the record to e01szc in this case too.
    if (!is_prepared) return;
    comm->status = is_ready;
    report.success();
}

void e01sbc(const Xel_E01_Comm* comm, Integer n, const double px[], const double py[], double pf[], XelError* fail)
{
    const xel::Report report("e01sbc", fail);
    if (comm->init1 != seen1 || comm->init2 != seen2) return report.error<XE_NO_SETUP>("e01sac");
    if (comm->status != is_ready) return report.error<XE_SETUP_ERROR>("e01sac");
    // n is checked only for a known method; with an unknown one the record is reported as corrupt,
    // whatever n is.
    const bool has_method = comm->method == Xel_RC || comm->method == Xel_Shep;
    if (has_method && !report.at_least("n", n, 1)) return;
    if (!has_method || comm->m < 3 || comm->x == nullptr || comm->y == nullptr || comm->f == nullptr)
        return report.error<XE_STRUCT_CORRUPT>("comm", "e01sac");
    if (comm->method == Xel_RC) evaluate_triangles(report, *comm, n, px, py, pf);
    else evaluate_quadratics(report, *comm, n, px, py, pf);
}

void e01szc(Xel_E01_Comm* comm)
{
    // Reads the flag, so the record must have been through e01sac, or have been cleared, before it
    // comes here.
    if (comm->allocated) release_surface(*comm);
}
