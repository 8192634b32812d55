// g03ehc: a dendrogram drawn with characters.
#include <algorithm>
#include <cstring>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/units.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

namespace {

// One level of the distances, which lasts from low until high. A join next to a bound by rounding errors is on it.
struct Level {
    double low, high, blur;
    enum Place { below, within, above };
    // The level is half open: with low 1 and high 2, a height of 1 is within and a height of 2 is
    // above. The blur moves both bounds down a little. The test against high has to come first,
    // since a height above also passes the test against low.
    Place place(double height) const { return height + blur >= high ? above : height + blur >= low ? within : below; }
};

// Three characters for each object: stems, joins and where these end.
void draw_row(Integer n, const double height[], const Level& level, char* cell)
{
    // True while a horizontal line runs to the right. An object within the level starts it,
    // objects below are passed over, and the next object above ends it: within, below, above gives
    // "---", "---", "*  ". Outside a line, an object above has a stem and one below is blank, as
    // it has joined its neighbour already.
    bool joining = false;
    for (Integer i = 0; i < n; ++i, cell += 3) {
        const bool last = i == n - 1;
        const Level::Place place = level.place(height[i]);
        const char* drawn = "   ";
        if (joining) {
            joining = place != Level::above;
            drawn = joining ? "---" : "*  ";
        } else if (place != Level::below) {
            joining = place == Level::within;
            drawn = joining ? "---" : "I  ";
        }
        // Nothing stands to the right of the last object, so its line is cut to one dash. Copying
        // 3 characters leaves out the literal's terminator; the row has its own.
        std::memcpy(cell, last && joining ? "-  " : drawn, 3);
    }
}

// One character for each object, from one row to the next.
void draw_column(Integer n, const double height[], const Level& level, char bracket, char* cell, std::ptrdiff_t down)
{
    // As in draw_row, but the object that starts a join leaves its cell blank, and the bracket
    // runs from the next object to the one that ends the join. Cells that aren't written keep the
    // blanks put there by draw_tree.
    bool joining = false;
    for (Integer i = 0; i < n; ++i, cell += down) {
        const Level::Place place = level.place(height[i]);
        if (joining) *cell = bracket;
        else if (place == Level::above) *cell = '.';
        joining = joining ? place != Level::above : place == Level::within;
    }
}

void draw_tree(const xel::Report& report, Xel_DendrogramDirection orient, Integer n, const double dord[], double dmin,
               double dstep, Integer nsym, char*** rows)
{
    if (!report.at_least("n", n, 2) || !report.at_least("nsym", nsym, 1) ||
        !report.at_least("dmin", dmin, 0.0, "0.0") || !report.above("dstep", dstep, 0.0, "0.0") ||
        !report.one_of("orient", orient, {Xel_DendNorth, Xel_DendSouth, Xel_DendEast, Xel_DendWest}))
        return;
    // The last entry is taken as the height of the whole tree further down, so none may exceed it.
    // A NaN fails the comparison too.
    if (!std::all_of(dord, dord + n, [&](double height) { return height <= dord[n - 1]; }))
        return report.error<XE_DENDROGRAM_ARRAY>("n", n, "dord", n - 1, dord[n - 1],
                                                 "dord[n-1] >= dord[i-1], i=1,2,...,n-1");

    const bool upright = orient == Xel_DendNorth || orient == Xel_DendSouth;
    const bool backwards = orient == Xel_DendSouth || orient == Xel_DendEast;
    // For 4 objects and 10 levels, an upright tree has 10 rows of 13 characters and the others 4
    // rows of 11, terminators included. The wide type keeps 3 * n from overflowing.
    const std::ptrdiff_t count = upright ? nsym : n, length = (upright ? std::ptrdiff_t{3} * n : nsym) + 1;
    xel::Workspace<char> picture(count, length);
    xel::Workspace<char*> starts(count);
    if (!picture || !starts) return report.out_of_memory();
    std::memset(picture, ' ', static_cast<std::size_t>(count * length));
    for (std::ptrdiff_t r = 0; r < count; ++r) {
        // The rows share one block and the first starts it. g03xzc depends on this: it releases
        // the block through the first row and then the array of rows.
        starts[r] = picture + r * length;
        starts[r][length - 1] = '\0';
    }

    Level level{dmin, dmin + dstep, xel::stats::relative_blur * dstep};
    // Level t starts at dmin + t * dstep: with dmin 0 and dstep 2, level 4 runs from 8 to 10. The
    // bounds are repeated sums, so they carry rounding errors, which blur absorbs.
    for (Integer t = 0; t < nsym; ++t) {
        // The last level may end at the tree's height, or next to it by rounding errors: the last join is in it.
        if (t == nsym - 1 && dord[n - 1] <= level.high * (1.0 + xel::stats::relative_blur)) level.high = HUGE_VAL;
        // With 5 levels, level 0 is drawn in place 4 when backwards, so the small distances are at
        // the bottom or on the right.
        const Integer place = backwards ? nsym - 1 - t : t;
        if (upright) draw_row(n, dord, level, starts[place]);
        else draw_column(n, dord, level, orient == Xel_DendWest ? ')' : '(', picture + place, length);
        level.low += dstep;
        level.high += dstep;
    }
    // Both blocks go to the caller only here, so an earlier return frees them and leaves *rows as
    // it was. The address isn't lost, as starts[0] holds it.
    picture.release();
    *rows = starts.release();
    report.success();
}

}  // namespace

void g03ehc(Xel_DendrogramDirection orient, Integer n, const double dord[], double dmin, double dstep, Integer nsym,
            char*** rows, XelError* fail)
{
    draw_tree(xel::Report("g03ehc", fail), orient, n, dord, dmin, dstep, nsym, rows);
}

void g03ehf(const char* orient, Integer n, const double dord[], double dmin, double dstep, Integer nsym, char*** rows,
            Integer* ifail)
{
    const xel::stats::WorkerResult outcome("g03ehf");
    draw_tree(outcome.report(), xel::stats::option_of_letter(orient, "nsew", Xel_DendNorth), n, dord, dmin, dstep, nsym,
              rows);
    *ifail = outcome.number({{XE_DENDROGRAM_ARRAY}});
}
