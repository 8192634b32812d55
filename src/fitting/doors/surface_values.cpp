// e02dec, e02dfc, e02dbc, e02zac: values of bicubic splines, at points, on a grid, and panel by panel.
#include <array>

#include "fitting/bicubic_spline.hpp"
#include "fitting/surface_record.hpp"

namespace {

// One direction of a spline, with the names that messages give it.
struct SurfaceAxis {
    Integer n;
    // Points into the spline's own record, so an axis mustn't outlive the knots it was made from.
    const double* t;
    const char *count_name, *name, *first_constraint, *last_constraint;
};
SurfaceAxis axis_x(const Xel_2dSpline& spline)
{
    return {spline.nx,
            spline.lamda,
            "spline.nx",
            "spline.lamda",
            "spline.lamda[3] < spline.lamda[4]",
            "spline.lamda[spline.nx-4] > spline.lamda[spline.nx-5]"};
}
SurfaceAxis axis_y(const Xel_2dSpline& spline)
{
    return {spline.ny,
            spline.mu,
            "spline.ny",
            "spline.mu",
            "spline.mu[3] < spline.mu[4]",
            "spline.mu[spline.ny-4] > spline.mu[spline.ny-5]"};
}

bool are_ascending(const xel::Report& report, const char* name, const double t[], Integer first, std::ptrdiff_t end)
{
    // Starts by comparing t[first] with t[first-1], so first must be at least 1. Equal knots pass,
    // and a NaN is refused.
    for (std::ptrdiff_t j = first; j < end; ++j) {
        if (t[j] >= t[j - 1]) continue;
        return report.refuse<XE_NOT_INCREASING>(name, name, j - 1, t[j - 1], name, j, t[j]);
    }
    return true;
}

// Reads t[3], t[4], t[n-5] and t[n-4], so the count must already be known to be at least 8.
bool accept_surface_knots(const xel::Report& report, const SurfaceAxis& axis)
{
    const Integer n = axis.n;
    const double* const t = axis.t;
    if (!xel::fitting::has_array(report, axis.name, t)) return false;
    if (!(t[3] < t[4]))
        return report.refuse<XE_END_KNOTS_CONS>(axis.first_constraint, axis.name, 3, t[3], axis.name, 4, t[4]);
    // With 8 knots, n - 4 is 4 and n - 5 is 3, so the test that follows would repeat the last one.
    // The order of the remaining knots isn't checked in this case.
    if (n == 8) return true;
    if (!(t[n - 4] > t[n - 5]))
        return report.refuse<XE_END_KNOTS_CONS>(axis.last_constraint, axis.name, n - 4, t[n - 4], axis.name, n - 5,
                                                t[n - 5]);
    return are_ascending(report, axis.name, t, 1, n);
}
bool accept_surface(const xel::Report& report, const Xel_2dSpline& spline)
{
    return accept_surface_knots(report, axis_x(spline)) && accept_surface_knots(report, axis_y(spline));
}
bool accept_knot_counts(const xel::Report& report, const Xel_2dSpline& spline, const char* nx, const char* ny)
{
    return report.at_least(nx, spline.nx, 8) && report.at_least(ny, spline.ny, 8);
}

// The lines of a grid; their texts are those of x or of y.
bool accept_grid_lines(const xel::Report& report, const SurfaceAxis& axis, const char* name, const char* first_name,
                       const char* first_constraint, const char* last_constraint, Integer m, const double x[])
{
    const double first = axis.t[3], last = axis.t[axis.n - 4];
    // Each line is checked on its own, since their order is tested only afterwards. The message
    // quotes the first and last line, whichever one was outside.
    for (Integer i = 0; i < m; ++i) {
        if (first <= x[i] && x[i] <= last) continue;
        return report.refuse<XE_KNOTS_COORD_CONS>(first_constraint, last_constraint, xel::Text("%s[3]", axis.name),
                                                  first, first_name, x[0], name, m - 1, x[m - 1], axis.name, axis.n - 4,
                                                  last);
    }
    return xel::fitting::strictly_increasing(report, name, m, x);
}

bool accept_multiplicities(const xel::Report& report, const char* name, Integer n, const double t[])
{
    // Five equal knots would leave a cubic B-spline with an empty support and zero divisors.
    // Comparing only the outer two of the five is enough because the callers have checked the
    // order before.
    for (Integer i = 0; i < n - 4; ++i) {
        if (t[i] != t[i + 4]) continue;
        return report.refuse<XE_KNOTS_COINCIDE>(name);
    }
    return true;
}

}  // namespace

void e02dec(Integer m, const double x[], const double y[], double ff[], const Xel_2dSpline* spline, XelError* fail)
{
    const xel::Report report("e02dec", fail);
    if (!report.at_least("m", m, 1) || !accept_knot_counts(report, *spline, "spline.nx", "spline.ny") ||
        !accept_surface(report, *spline))
        return;
    // All points are checked before the first value is written, so a refused point leaves ff as it
    // was.
    for (Integer i = 0; i < m; ++i)
        if (!xel::fitting::accept_point(report, *spline, i, x[i], y[i])) return;
    if (!xel::fitting::has_array(report, "spline.c", spline->c)) return;
    // The pieces found for one point are where the search for the next begins, which makes runs of
    // nearby points cheap.
    std::ptrdiff_t kx = 0, ky = 0;
    for (Integer i = 0; i < m; ++i) ff[i] = xel::fitting::bicubic_value(*spline, x[i], y[i], kx, ky);
    report.success();
}

void e02dfc(Integer mx, Integer my, const double x[], const double y[], double ff[], const Xel_2dSpline* spline,
            XelError* fail)
{
    const xel::Report report("e02dfc", fail);
    if (!accept_knot_counts(report, *spline, "spline.nx", "spline.ny") || !report.at_least("mx", mx, 1) ||
        !report.at_least("my", my, 1) || !accept_surface(report, *spline) ||
        !accept_grid_lines(report, axis_x(*spline), "x", "x[0]", "spline.lamda[3] <= x[0]",
                           "x[mx-1] <= spline.lamda[spline.nx-4]", mx, x) ||
        !accept_grid_lines(report, axis_y(*spline), "y", "y[0]", "spline.mu[3] <= y[0]",
                           "y[my-1] <= spline.mu[spline.ny-4]", my, y) ||
        !xel::fitting::has_array(report, "spline.c", spline->c))
        return;

    // The coefficients lie row by row, one row for each B-spline in x, with ny - 4 entries for
    // those in y.
    const std::ptrdiff_t columns = std::ptrdiff_t{spline->ny} - 4;
    std::array<double, 4>* basis;
    Integer* pieces;
    double* sums;  // of the coefficients, along one grid line
    const xel::WorkArrays memory(xel::array(basis, my), xel::array(pieces, my), xel::array(sums, columns));
    if (!memory) return report.out_of_memory();
    std::ptrdiff_t k = 0;
    // The B-splines in y are the same for every x, so they are worked out once, ahead of the loop
    // over the rows. Each search starts from the previous piece, as the lines ascend.
    for (Integer j = 0; j < my; ++j) {
        k = xel::fitting::piece_near(spline->mu, spline->ny, y[j], k);
        pieces[j] = static_cast<Integer>(k);
        basis[j] = xel::fitting::cubic_basis(spline->mu + k, y[j]);
    }
    k = 0;
    for (std::ptrdiff_t i = 0; i < mx; ++i) {
        k = xel::fitting::piece_near(spline->lamda, spline->nx, x[i], k);
        const auto along_x = xel::fitting::cubic_basis(spline->lamda + k, x[i]);
        const double* const c = spline->c + k * columns;
        // Sums over x first, leaving a spline in y alone, so that a grid point then costs 4
        // products instead of 16. Piece q uses the coefficients q to q + 3, and the pieces ascend
        // with y, so only the columns between the first and last are needed: for pieces 0 to 1
        // these are columns 0 to 4. This relies on the order that accept_grid_lines checks.
        for (std::ptrdiff_t q = pieces[0]; q < pieces[my - 1] + 4; ++q)
            sums[q] = along_x[0] * c[q] + along_x[1] * c[columns + q] + along_x[2] * c[2 * columns + q] +
                      along_x[3] * c[3 * columns + q];
        // The values for one x lie together, with y varying fastest.
        double* const row = ff + i * my;
        for (Integer j = 0; j < my; ++j) {
            const double* const s = sums + pieces[j];
            row[j] = basis[j][0] * s[0] + basis[j][1] * s[1] + basis[j][2] * s[2] + basis[j][3] * s[3];
        }
    }
    report.success();
}

void e02zac(Integer nx, Integer ny, const double lamda[], const double mu[], Integer m, const double x[],
            const double y[], Integer point[], Integer tail[], XelError* fail)
{
    const xel::Report report("e02zac", fail);
    // Only the interior knots, from index 4 to nx - 5, are compared. With nx below 10 the loop
    // makes no turn, so lamda isn't read before nx itself has been checked; the same holds for mu.
    if (!are_ascending(report, "lamda", lamda, 5, std::ptrdiff_t{nx} - 4) ||
        !are_ascending(report, "mu", mu, 5, std::ptrdiff_t{ny} - 4) || !report.above("m", m, 0) ||
        !report.at_least("nx", nx, 8) || !report.at_least("ny", ny, 8))
        return;
    xel::fitting::sort_into_panels(nx, ny, lamda, mu, m, x, y, point, tail);
    report.success();
}

void e02dbc(Integer m, const double x[], const double y[], double ff[], const Integer point[],
            const Xel_2dSpline* spline, XelError* fail)
{
    const xel::Report report("e02dbc", fail);
    const Integer nx = spline->nx, ny = spline->ny;
    // The order of these checks matters: the counts bound the reads of the knots, and
    // accept_multiplicities relies on ascending knots.
    if (!report.above("m", m, 0) || !accept_knot_counts(report, *spline, "spline.px", "spline.py") ||
        !xel::fitting::has_array(report, "spline.lamda", spline->lamda) ||
        !xel::fitting::has_array(report, "spline.mu", spline->mu) ||
        !are_ascending(report, "spline.lamda", spline->lamda, 1, nx) ||
        !are_ascending(report, "spline.mu", spline->mu, 1, ny) ||
        !accept_multiplicities(report, "spline.lamda", nx, spline->lamda) ||
        !accept_multiplicities(report, "spline.mu", ny, spline->mu))
        return;
    for (Integer i = 0; i < m; ++i)
        if (!xel::fitting::accept_point(report, *spline, i, x[i], y[i])) return;
    if (!xel::fitting::has_array(report, "spline.c", spline->c)) return;

    // Lists that lead elsewhere, or go round in circles, don't belong to these points.
    const std::ptrdiff_t columns = std::ptrdiff_t{ny} - 7, panels = (std::ptrdiff_t{nx} - 7) * columns;
    // Points are counted from 1, and 0 ends a list. point[m+p] is the first point of panel p, and
    // point[i-1] the one after point i. With m = 3 and point = {3, 0, 0, 1, 2}, panel 0 holds
    // points 1 and 3, and panel 1 holds point 2. n knots leave n - 7 intervals in each direction,
    // and panels are numbered with y fastest.
    Integer visited = 0;
    for (std::ptrdiff_t p = 0; p < panels; ++p) {
        for (Integer i = point[m + p]; i != 0; i = point[i - 1]) {
            // The range is tested before i is used as an index. The count runs across all panels,
            // so a circle, or a point met in two lists, soon exceeds m and ends the walk.
            if (i < 0 || i > m || ++visited > m) return report.error<XE_PANEL_ORDER>("point");
            std::ptrdiff_t kx = p / columns, ky = p % columns;
            ff[i - 1] = xel::fitting::bicubic_value(*spline, x[i - 1], y[i - 1], kx, ky);
            // bicubic_value starts from the panel of the list and moves kx and ky to the one where
            // the point lies, so a change shows that the point is in the wrong list. Its value,
            // and those before it, have been written by then.
            if (kx != p / columns || ky != p % columns) return report.error<XE_PANEL_ORDER>("point");
        }
    }
    report.success();
}
