// h03abc: the transportation problem.
#include <algorithm>
#include <cmath>

#include "frame/inner_product.hpp"
#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/transportation.hpp"
#include "xel/h03.h"

namespace {

// Decimal fractions have to balance as well, and plain sums of them seldom do.
double imbalance(const double avail[], Integer navail, const double req[], Integer nreq)
{
    const double one = 1.0, minus = -1.0;
    xel::PairSum available(0.0), required(0.0);
    available.add_products(navail, avail, 1, &one, 0);
    required.add_products(nreq, req, 1, &one, 0);
    xel::PairSum difference = available;
    difference.add_products(nreq, req, 1, &minus, 0);
    const double size = std::max(std::fabs(available.value()), std::fabs(required.value()));
    return size == 0.0 ? 0.0 : std::fabs(difference.value()) / size;
}

// What an amount is short of zero by may be rounding errors, beside the sum of them all.
bool has_negative(const double amounts[], Integer count)
{
    const double negligible = xel::optim::error_of_amounts * xel::absolute_sum(count, amounts);
    return std::any_of(amounts, amounts + count, [&](double amount) { return amount < -negligible; });
}

}  // namespace

void h03abc(const double cost[], Integer tdcost, const double avail[], Integer navail, const double req[], Integer nreq,
            Integer maxit, Integer* iters, double cell_flow[], Integer cell_row[], Integer cell_col[],
            double* total_cost, double cell_cost[], XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("h03abc", fail);
    if (!report.at_least("navail", navail, 1) || !report.at_least("nreq", nreq, 1) ||
        !report.at_least("maxit", maxit, 1) || !report.spans("tdcost", tdcost, "nreq", nreq))
        return;
    if (has_negative(avail, navail) || has_negative(req, nreq)) return report.error<XE_NEG_ELEMENT>();
    const double difference = imbalance(avail, navail, req, nreq);
    if (!(difference <= error_of_amounts)) report.error<XE_REQ_AVAIL>(difference, xel::precision);

    const TransportationProblem problem{navail, nreq, {cost, tdcost}, avail, req};
    const xel::Workspace<TransportationCell> basis(problem.cells());
    const TransportationOutcome outcome =
        basis ? solve(problem, maxit, basis) : TransportationOutcome{.iterations = 0, .out_of_memory = true};
    if (outcome.out_of_memory) return report.out_of_memory();

    for (std::ptrdiff_t k = 0; k < problem.cells(); ++k) {
        const auto& [row, column, flow] = basis[k];
        cell_row[k] = static_cast<Integer>(row + 1);
        cell_col[k] = static_cast<Integer>(column + 1);
        cell_flow[k] = flow;
        cell_cost[k] = problem.cost(row, column);
    }
    *iters = static_cast<Integer>(std::min<std::ptrdiff_t>(outcome.iterations, INT32_MAX));
    *total_cost = outcome.cost;
    if (outcome.iterations > maxit) return report.error<XE_TOO_MANY>(outcome.iterations);
    report.success();
}
