// What branch and bound reports.
#pragma once

#include "optim/dense_qp/branch_and_bound.hpp"
#include "optim/dense_qp/search_nodes.hpp"

namespace xel::optim {

// A relaxation that was looked at.
struct NodeSummary {
    Integer number;  // counted from 1
    Integer parent;
    const SearchNode& node;
    double x_before;      // of the variable that got a new bound
    double lower, upper;  // its bounds
};

class SearchLog {
public:
    SearchLog(const IntegerProgram& program, const Xel_IP_Options& options, Xel_Comm& comm, Xel_OutFile& output)
        : program_(program), options_(options), comm_(comm), output_(output)
    {
    }

    void node(const NodeSummary& summary) const;
    // The solution stands in the program and in the options; ax are the values of its constraints. The one of the root
    // is told on its own.
    void root_solution(Xel_EndState endstate, double objective, double ax[]) const;
    void solution(Xel_EndState endstate, double objective, Integer nodes, double ax[]) const;

private:
    template <Integer Format, class... Values>
    void print(Values... values) const;
    void report(bool is_root, Xel_EndState endstate, double objective, Integer nodes, double ax[]) const;
    void table(bool is_root, Xel_EndState endstate, const double ax[]) const;
    void row(std::ptrdiff_t j, double value) const;
    void root_outcome(Xel_EndState endstate, double objective, Integer numinf) const;
    void outcome(Xel_EndState endstate, double objective, Integer nodes) const;
    void announce(Boolean Xel_Comm::*kind) const;

    const IntegerProgram& program_;
    const Xel_IP_Options& options_;
    Xel_Comm& comm_;
    Xel_OutFile& output_;
};

}  // namespace xel::optim
