#include "optim/dense_qp/transportation.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

#include "frame/inner_product.hpp"
#include "frame/simd.hpp"
#include "frame/workspace.hpp"
#include "optim/dense_qp/tolerances.hpp"

namespace xel::optim {
namespace {

using Cell = TransportationCell;

constexpr double forbidden = std::numeric_limits<double>::infinity();

// The simplex method for this problem. The cells of a basis are the edges of a tree, whose nodes are the rows and,
// behind them, the columns.
class Transportation {
public:
    Transportation(const TransportationProblem& problem, Cell basis[])
        : problem_(problem),
          cells_(basis),
          count_(problem.cells()),
          nodes_(problem.rows + problem.columns),
          memory_(array(price_, nodes_), array(price_rest_, nodes_), array(joined_, nodes_), array(order_, nodes_),
                  array(sorted_, count_), array(adds_column_, count_))
    {
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    void make_basis();
    bool improve();  // false: the basis is optimal
    double cost();

private:
    double cost_of(const Cell& cell) const { return problem_.cost(cell.row, cell.column); }
    bool is_forbidden(const Cell& cell) const { return cost_of(cell) == forbidden; }
    bool needs_forbidden_route();
    std::ptrdiff_t node(const Cell& cell, bool of_column) const
    {
        return of_column ? problem_.rows + cell.column : cell.row;
    }

    void sort_cells();
    template <class Cost>
    void find_prices(Cost cost);
    template <class Cost>
    bool find_entering_cell(Cost cost, Cell& entering);
    void enter(const Cell& entering, bool gives_to_forbidden);

    const TransportationProblem& problem_;
    Cell* const cells_;
    const std::ptrdiff_t count_, nodes_;

    double* price_ = nullptr;           // of each node: a cell that is used costs as much as its row and column
    double* price_rest_ = nullptr;      // what rounding has cut off the price
    std::ptrdiff_t* joined_ = nullptr;  // the cell through which a node joins the tree; -1: it is the root
    std::ptrdiff_t* order_ = nullptr;   // working space
    Cell* sorted_ = nullptr;            // the same
    bool* adds_column_ = nullptr;       // whether a cell brings its column into the tree, or else its row
    std::ptrdiff_t next_row_ = 0;       // where the search for an entering cell goes on
    const WorkArrays memory_;
};

// ---- The first basis ----

// Rows or columns that no cell has exhausted yet.
struct Lines {
    std::ptrdiff_t* open;
    std::ptrdiff_t count;
    const double* amount;
    std::ptrdiff_t last = 0;  // taken

    void take(std::ptrdiff_t place)
    {
        last = open[place];
        open[place] = open[--count];
    }
};

// Makes the first basis: from a line to the cheapest one across it, and on from the one of both that has something
// left.
void Transportation::make_basis()
{
    Lines lines[] = {{order_, problem_.rows, problem_.available},
                     {order_ + problem_.rows, problem_.columns, problem_.required}};
    for (const Lines& side : lines) std::iota(side.open, side.open + side.count, 0);

    std::ptrdiff_t row = 0, column = 0;
    for (std::ptrdiff_t j = 0; j < problem_.columns; ++j)
        for (std::ptrdiff_t i = 0; i < problem_.rows; ++i)
            if (problem_.cost(i, j) < problem_.cost(row, column)) {
                row = i;
                column = j;
            }
    bool along_column = !(problem_.required[column] <= problem_.available[row]);
    std::ptrdiff_t line = along_column ? column : row;
    double left = lines[along_column].amount[line];
    lines[along_column].take(line);

    for (std::ptrdiff_t k = 0; k < count_; ++k) {
        if (lines[!along_column].count == 0) {
            along_column = !along_column;
            line = lines[along_column].last;
        }
        Lines& across = lines[!along_column];
        const auto cell_with = [&](std::ptrdiff_t other) {
            return along_column ? Cell{other, line, 0.0} : Cell{line, other, 0.0};
        };
        std::ptrdiff_t cheapest = 0;
        for (std::ptrdiff_t place = 1; place < across.count; ++place)
            if (cost_of(cell_with(across.open[place])) <= cost_of(cell_with(across.open[cheapest]))) cheapest = place;
        across.take(cheapest);

        Cell& cell = cells_[k] = cell_with(across.last);
        const double wanted = across.amount[across.last];
        cell.flow = left < wanted ? left : wanted;
        if (left < wanted) {
            left = wanted - left;
            line = across.last;
            along_column = !along_column;
        } else {
            left -= wanted;
        }
    }
}

// ---- Forbidden routes ----

// Whether the basis sends anything along one. What rounding errors leave there is nothing: each quantity is what others
// have left of the amounts of as many nodes.
bool Transportation::needs_forbidden_route()
{
    const double all = std::accumulate(problem_.available, problem_.available + problem_.rows, 0.0);
    const double negligible = (error_of_amounts + error_of_sum * static_cast<double>(nodes_)) * all;
    bool found = false;
    for (std::ptrdiff_t k = 0; k < count_; ++k) {
        if (!is_forbidden(cells_[k])) continue;
        if (std::fabs(cells_[k].flow) <= negligible) cells_[k].flow = 0.0;
        else found = true;
    }
    return found;
}

double Transportation::cost()
{
    if (needs_forbidden_route()) return forbidden;
    return std::accumulate(cells_, cells_ + count_, 0.0, [&](double sum, const Cell& cell) {
        return is_forbidden(cell) ? sum : sum + cell.flow * cost_of(cell);
    });
}

// ---- One improvement ----

// Infinite costs can't be compared. So the amount on forbidden routes is brought down first, as if nothing else cost
// anything; once it is zero, it stays so.
bool Transportation::improve()
{
    sort_cells();
    Cell entering;
    const bool avoids = needs_forbidden_route();
    const bool found = avoids ? find_entering_cell([](double cost) { return cost == forbidden ? 1.0 : 0.0; }, entering)
                              : find_entering_cell([](double cost) { return cost; }, entering);
    if (found) enter(entering, avoids);
    return found;
}

// Sorts the cells so that each is behind one that it hangs on. After the first time they are nearly in order already.
void Transportation::sort_cells()
{
    constexpr std::ptrdiff_t outside = -2, root = -1;
    std::fill_n(joined_, nodes_, outside);
    joined_[cells_[0].row] = root;
    std::ptrdiff_t *left = order_, remaining = count_, placed = 0;
    std::iota(left, left + remaining, 0);
    while (remaining > 0) {
        std::ptrdiff_t still = 0;
        for (std::ptrdiff_t k = 0; k < remaining; ++k) {
            const Cell& cell = cells_[left[k]];
            const bool has_row = joined_[node(cell, false)] != outside,
                       has_column = joined_[node(cell, true)] != outside;
            if (!has_row && !has_column) {
                left[still++] = left[k];
                continue;
            }
            joined_[node(cell, has_row)] = placed;
            adds_column_[placed] = has_row;
            sorted_[placed++] = cell;
        }
        remaining = still;
    }
    std::copy_n(sorted_, count_, cells_);
}

// In twice the digits: a price is a sum along the tree, and may be far smaller than its terms. Their rounding errors
// would differ from tree to tree, and cells would come back for ever.
template <class Cost>
void Transportation::find_prices(Cost cost)
{
    price_[cells_[0].row] = price_rest_[cells_[0].row] = 0.0;
    for (std::ptrdiff_t k = 0; k < count_; ++k) {
        const Cell& cell = cells_[k];
        const std::ptrdiff_t known = node(cell, !adds_column_[k]), added = node(cell, adds_column_[k]);
        PairSum price(-price_[known], -price_rest_[known]);
        const double costs = cost(cost_of(cell));
        // A forbidden route that is to stay empty may have any price.
        price.add_product(costs == forbidden ? 0.0 : costs, 1.0);
        price_[added] = price.value();
        price_rest_[added] = price.remainder();
    }
}

// Rounding errors of terms of that size save nothing: with them, cells of the basis would come back for ever.
bool saves(double change, double size) { return change < -error_of_sum * size; }

// The cell that saves most, compared with its prices: the first one by columns. In large problems a search ends once it
// has found one among enough cells, and the next one goes on from there: more iterations, but far shorter ones.
template <class Cost>
bool Transportation::find_entering_cell(Cost cost, Cell& entering)
{
    constexpr std::ptrdiff_t enough = 16000;
    find_prices(cost);
    double least = 0.0;
    entering = {0, 0, 0.0};
    const double* const prices = price_ + problem_.rows;
    with_wide_vectors(problem_.columns >= 16, [&, this] {
        for (std::ptrdiff_t rows = 0; rows < problem_.rows; ++rows) {
            if (least < 0.0 && rows * problem_.columns >= enough) break;
            const std::ptrdiff_t i = next_row_;
            next_row_ = i + 1 < problem_.rows ? i + 1 : 0;
            const double price = price_[i], *const costs = &problem_.cost(i, 0);
            const auto saving_at = [=](std::ptrdiff_t j) { return cost(costs[j]) - price - prices[j]; };
            // Most rows have no better cell, and counting, without a branch, finds that sooner than a look at each.
            std::ptrdiff_t better = 0;
            for (std::ptrdiff_t j = 0; j < entering.column; ++j) better += saving_at(j) <= least;
            for (std::ptrdiff_t j = entering.column; j < problem_.columns; ++j) better += saving_at(j) < least;
            if (better == 0) continue;
            for (std::ptrdiff_t j = 0; j < problem_.columns; ++j) {
                const double saving = saving_at(j);
                if (!(saving < least || (saving == least && j < entering.column))) continue;
                if (!saves(saving, std::fabs(cost(costs[j])) + std::fabs(price) + std::fabs(prices[j]))) continue;
                least = saving;
                entering = {i, j, 0.0};
            }
        }
    });
    return least < 0.0;
}

// The cell closes a cycle, around which quantities are given and taken in turn until one of the cells has none left, or
// until a forbidden route would be given some that isn't to have any.
void Transportation::enter(const Cell& entering, bool gives_to_forbidden)
{
    // Collects the cycle from both of the cell's ends towards the root, until they meet.
    std::ptrdiff_t *const first = order_, *const last = order_ + nodes_;
    std::ptrdiff_t *from_row = first, *from_column = last;
    std::ptrdiff_t a = node(entering, false), b = node(entering, true);
    while (a != b) {
        std::ptrdiff_t& later = joined_[a] > joined_[b] ? a : b;
        const std::ptrdiff_t k = joined_[later];
        if (&later == &a) *from_row++ = k;
        else *--from_column = k;
        later = node(cells_[k], !adds_column_[k]);
    }
    std::copy(from_column, last, from_row);
    const std::ptrdiff_t length = from_row - first + (last - from_column);

    std::ptrdiff_t leaving = first[0];
    for (std::ptrdiff_t k = 2; k < length; k += 2)
        if (cells_[first[k]].flow <= cells_[leaving].flow) leaving = first[k];
    for (std::ptrdiff_t k = 1; k < length && !gives_to_forbidden; k += 2)
        if (is_forbidden(cells_[first[k]])) leaving = first[k];
    const double flow = cells_[leaving].flow;
    for (std::ptrdiff_t k = 0; k < length; ++k) cells_[first[k]].flow += k % 2 == 0 ? -flow : flow;
    cells_[leaving] = {entering.row, entering.column, flow};
}

// There is no least cost where one is no number, or where a route earns without limit.
bool has_no_minimum(const TransportationProblem& problem)
{
    const auto spoils_it = [](double value) { return !(value > -forbidden); };
    bool found = std::any_of(problem.available, problem.available + problem.rows, spoils_it) ||
                 std::any_of(problem.required, problem.required + problem.columns, spoils_it);
    for (std::ptrdiff_t i = 0; i < problem.rows && !found; ++i)
        found = std::any_of(&problem.cost(i, 0), &problem.cost(i, 0) + problem.columns, spoils_it);
    return found;
}

}  // namespace

TransportationOutcome solve(const TransportationProblem& problem, std::ptrdiff_t limit, TransportationCell basis[])
{
    Transportation method(problem, basis);
    if (!method) return {0, 0.0, true};
    method.make_basis();
    if (has_no_minimum(problem)) return {1, std::numeric_limits<double>::quiet_NaN()};
    std::ptrdiff_t iterations = 1;
    for (bool is_optimal = false; !is_optimal && iterations <= limit; ++iterations) is_optimal = !method.improve();
    return {iterations, method.cost()};
}

}  // namespace xel::optim
