/*
 * Looks for the best point with integers where they are wanted, by solving relaxations that differ
 * only in their bounds. The loop in run() lets visit judge one node and next_node supply another,
 * until an end state or a failure is set. The nodes own their points, states and multipliers,
 * while lower_, upper_ and ax_ are shared and hold what was worked out last, so a node's bounds
 * must be used before set_bounds is called for another. limit_ ties the nodes together: a new
 * solution lowers it, and it decides which nodes are still worth their work.
 */
#include "optim/dense_qp/branch_and_bound.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/search_nodes.hpp"
#include "optim/dense_qp/search_report.hpp"
#include "optim/dense_qp/tolerances.hpp"
#include "optim/options/members.hpp"
#include "optim/options/precision_powers.hpp"

namespace xel::optim {
namespace {

// Halves go up: 2.5 gives 3, and -2.5 gives -2.
double nearest_integer(double x) { return std::floor(x + 0.5); }
double distance_to_integer(double x) { return std::fabs(x - nearest_integer(x)); }

class Search {
public:
    Search(const IntegerProgram& program, const Xel_IP_Options& options, Xel_Comm& comm, Xel_OutFile& output,
           const Report& warnings)
        : program_(program),
          options_(options),
          comm_(comm),
          output_(output),
          warnings_(warnings),
          log_(program, options, comm, output),
          n_(program.relaxation.n),
          count_(std::ptrdiff_t{n_} + program.relaxation.nclin),
          nodes_(n_, count_),
          memory_(array(lower_, count_), array(upper_, count_), array(ax_, program.relaxation.nclin)),
          limit_(options.int_obj_bound)
    {
        // This needs count_ and ax_, so it has to follow the allocation. Whether that succeeded is
        // only tested in run().
        set_relaxation_options();
    }
    SearchOutcome run();

private:
    void set_relaxation_options();
    bool set_bounds(const SearchNode& node);
    Xel_EndState solve_relaxation(SearchNode& node);
    void keep(const SearchNode& node);

    void visit(SearchNode& node);
    void judge_unsolved(SearchNode& node, Xel_EndState endstate);
    Xel_EndState end_of_root(Xel_EndState endstate) const;
    void judge_solved(SearchNode& node);
    // A value that is no number is no solution.
    bool is_promising(const SearchNode& node) const { return node.objective < limit_; }
    // k is a place among the integer variables, not an index into x: with integer = {4, 7}, k = 1
    // looks at x[7].
    bool is_fractional(const SearchNode& node, std::ptrdiff_t k) const
    {
        return distance_to_integer(node.x[program_.integer[k]]) > options_.int_tol;
    }
    bool is_fractional(const SearchNode& node) const;
    double unit_of_objective(const SearchNode& node) const;
    void finish(SearchNode& node, Xel_NodeState status);
    void summarise(SearchNode& node, Xel_NodeState status) const;

    void judge_search();
    SearchNode* next_node();
    std::ptrdiff_t branching_variable(const SearchNode& node) const;
    bool goes_down_first(std::ptrdiff_t variable, double value) const;

    // The end of that name with a solution, or without one.
    void end(Xel_EndState with_solution, Xel_EndState without)
    {
        outcome_.endstate = has_solution_ ? with_solution : without;
    }
    void fail(SearchFailure failure) { outcome_.failure = failure; }
    // A failure leaves the end state as it was, so both have to be tested.
    bool is_over() const { return outcome_.endstate != Xel_EndStateNotSet || outcome_.failure != SearchFailure::none; }

    const IntegerProgram& program_;
    const Xel_IP_Options& options_;
    Xel_Comm& comm_;
    Xel_OutFile& output_;
    const Report& warnings_;
    const SearchLog log_;
    // The order of declaration counts from here on: n_ and count_ give nodes_ and memory_ their
    // sizes, and members are initialised in this order.
    const Integer n_;
    const std::ptrdiff_t count_;
    NodeList nodes_;
    double *lower_ = nullptr, *upper_ = nullptr;  // the bounds of the node that is looked at
    double* ax_ = nullptr;
    // Declared after the pointers that it sets. Before them, their initialisers would run later
    // and make them null again.
    const WorkArrays memory_;
    Xel_Optim_Options relaxation_;

    SearchOutcome outcome_;
    // The nodes that have been judged, including those whose bounds crossed so that nothing was
    // solved. It also numbers them.
    Integer visited_ = 0;
    double limit_;           // only a solution below it is of interest
    double x_before_ = 0.0;  // the value of the branching variable, before
    // has_solution_ speaks of integer solutions only; the root's point is kept without setting it.
    // was_cut_short_ means that a node below the root was given up as unbounded or at the
    // iteration limit, so that an empty tree doesn't prove the best solution.
    bool has_solution_ = false, was_cut_short_ = false;
};

// Where h02bbc has no option of its own, the usual value of e04nfc's.
void Search::set_relaxation_options()
{
    initialise(relaxation_);
    // 7 variables and constraints give 50, and 20 give 100. The value is a double until it has
    // been cut to INT32_MAX, because converting one that doesn't fit into an Integer is undefined.
    const double usual = std::max(50.0, 5.0 * static_cast<double>(count_));
    relaxation_.name = options_.name;
    relaxation_.fcheck = 50;
    relaxation_.reset_ftol = 5;
    relaxation_.crash_tol = 0.01;
    relaxation_.max_iter = options_.max_iter;
    relaxation_.fmax_iter = options_.prob == Xel_MILP
                              ? options_.max_iter
                              : std::max(options_.max_iter, static_cast<Integer>(std::min<double>(usual, INT32_MAX)));
    relaxation_.min_infeas = relaxation_.debug = FALSE;
    relaxation_.ftol = options_.feas_tol;
    relaxation_.optim_tol = eps_08;
    relaxation_.inf_bound = options_.inf_bound;
    relaxation_.inf_step = std::max(1e20, options_.inf_bound);
    relaxation_.max_df = options_.max_df;
    relaxation_.rank_tol = options_.rank_tol;
    // One array for all relaxations, so it tells about the latest one and not about the best.
    relaxation_.ax = ax_;
}

SearchOutcome Search::run()
{
    SearchNode* node = memory_ ? nodes_.add_root() : nullptr;
    if (node == nullptr) return {.failure = SearchFailure::out_of_memory};
    while (node != nullptr) {
        visit(*node);
        // visit may have ended the search already. judge_search could then replace its end state,
        // as that of an infeasible root by the one for too many nodes.
        if (!is_over()) judge_search();
        // judge_search ends the search when no nodes are left, so next_node has one to select
        // from.
        node = is_over() ? nullptr : next_node();
    }
    if (outcome_.failure == SearchFailure::none) {
        const DenseProgram& program = program_.relaxation;
        const MatrixView<const double> a{program.a, program.tda};
        // ax_ still belongs to the last node that was solved, which needn't be the solution. It is
        // formed again from the x that keep() has stored.
        for (std::ptrdiff_t i = 0; i < program.nclin; ++i) ax_[i] = dot(n_, &a(i, 0), program.x);
        log_.solution(outcome_.endstate, outcome_.objf, visited_, ax_);
    }
    return outcome_;
}

// ---- One node ----

// False: they cross. Where a branch's bound misses the caller's by no more than what counts as an integer anyway, as 3
// does 0.3 / 0.1, the caller's is the only value left.
bool Search::set_bounds(const SearchNode& node)
{
    // A node knows only the branch that led to it, so its bounds are put together afresh from the
    // caller's and from all branches up to the root. The root's own branch bounds nothing and ends
    // the loop. Where several bound the same variable the tightest wins: x <= 5 and further down x
    // <= 3 leave 3.
    std::copy_n(program_.relaxation.bl, count_, lower_);
    std::copy_n(program_.relaxation.bu, count_, upper_);
    for (const Branch* branch = node.branch; branch->parent != nullptr; branch = branch->parent) {
        const std::ptrdiff_t j = branch->variable;
        if (branch->is_upper) upper_[j] = std::min(upper_[j], branch->bound);
        else lower_[j] = std::max(lower_[j], branch->bound);
        if (lower_[j] - upper_[j] > options_.int_tol) return false;
        // The side that this branch has moved gives way. With a caller's upper bound of
        // 2.9999999999999996 and a branch x >= 3, lower becomes 2.9999999999999996 too, and the
        // variable is fixed there instead of having crossed bounds.
        if (branch->is_upper) upper_[j] = std::max(lower_[j], upper_[j]);
        else lower_[j] = std::min(lower_[j], upper_[j]);
    }
    return true;
}

// Solves a node's relaxation, from the solution of its parent.
Xel_EndState Search::solve_relaxation(SearchNode& node)
{
    const bool is_root = node.branch->parent == nullptr;
    // The copy differs in its bounds and in x. The caller's x is left alone, since it holds the
    // best point so far.
    DenseProgram program = program_.relaxation;
    program.bl = lower_;
    program.bu = upper_;
    program.x = node.x;
    relaxation_.state = node.state;
    relaxation_.lambda = node.lambda;

    // Without a Hessian there is no record to borrow, and the monitor gets this empty one.
    Xel_Comm own_comm{};
    const Monitor monitor{&output_, Xel_NoPrint, nullptr,
                          program.hessian != nullptr ? program.hessian->comm : &own_comm, warnings_};
    relaxation_.start = is_root ? Xel_Cold : Xel_Warm;
    ProgramOutcome outcome = solve(program, relaxation_, monitor);
    // One more try, warm and with doubled limits, before the node is given up. Limits of 50 and
    // 120 become 100 and 120. relaxation_ itself stays as it is for the other nodes.
    if (outcome.endstate == Xel_Too_Many_Iter) {
        Xel_Optim_Options patient = relaxation_;
        // Compared with half the maximum first, because doubling could overflow: 1500000000 gives
        // INT32_MAX.
        const auto twice = [](Integer limit) { return limit > INT32_MAX / 2 ? INT32_MAX : 2 * limit; };
        patient.start = Xel_Warm;
        patient.max_iter = twice(relaxation_.max_iter);
        patient.fmax_iter = std::max(patient.max_iter, relaxation_.fmax_iter);
        outcome = solve(program, patient, monitor);
    }
    node.objective = outcome.objf;
    if (outcome.stopped) {
        // The relaxation ran with a record of its own, so the user's flag has to be carried over
        // to the caller's.
        comm_.flag = monitor.comm->flag;
        fail(SearchFailure::stopped_by_user);
    } else if (outcome.endstate == Xel_EndStateNotSet) {
        fail(SearchFailure::out_of_memory);
    }
    // The relaxation has been solved by now; only the verdict is replaced, while point and
    // objective are real. force_root chooses between the root alone and all nodes but the root,
    // and force_delayed waits for a first integer solution. The comparison with FALSE turns any
    // other value into true, to match is_root.
    const bool is_forced =
        options_.force_end && (!options_.force_delayed || has_solution_) && (options_.force_root != FALSE) == is_root;
    return is_forced ? options_.forced_end_state : outcome.endstate;
}

// Keeps the node's point, bounds and multipliers as the solution.
void Search::keep(const SearchNode& node)
{
    outcome_.objf = node.objective;
    std::copy_n(node.x, n_, program_.relaxation.x);
    std::copy_n(node.lambda, count_, options_.lambda);
    std::copy_n(node.state, count_, options_.state);
    // These are still the node's bounds, because set_bounds hasn't been called since it was
    // solved.
    std::copy_n(lower_, count_, options_.lower);
    std::copy_n(upper_, count_, options_.upper);
}

void Search::visit(SearchNode& node)
{
    const bool is_root = node.branch->parent == nullptr;
    // The root has no branches, so set_bounds can't turn it down and it does get solved.
    const Xel_EndState endstate = set_bounds(node) ? solve_relaxation(node) : Xel_Infeasible;
    // A user who stops the root gets the point that it had reached. Further down, the one kept
    // before stays.
    if (is_root && outcome_.failure == SearchFailure::stopped_by_user) keep(node);
    if (outcome_.failure != SearchFailure::none) return;
    ++visited_;
    // Kept whether or not it is integer or even solved, so that the caller's arrays are filled if
    // no integer solution turns up.
    if (is_root) {
        keep(node);
        log_.root_solution(endstate, node.objective, ax_);
    }
    switch (endstate) {
        case Xel_Optimal:
        case Xel_Deadpoint:
        case Xel_Weakmin:
            return judge_solved(node);
        case Xel_Unbounded:
        case Xel_Infeasible:
        case Xel_Too_Many_Iter:
        case Xel_Hess_Too_Big:
            return judge_unsolved(node, endstate);
        default:
            // A forced end state that isn't among those above ends here too.
            return fail(SearchFailure::unknown_end);
    }
}

void Search::judge_unsolved(SearchNode& node, Xel_EndState endstate)
{
    const bool is_root = node.branch->parent == nullptr, is_infeasible = endstate == Xel_Infeasible;
    if (is_root) {
        outcome_.endstate = end_of_root(endstate);
    } else if (endstate == Xel_Hess_Too_Big) {
        end(Xel_MIP_Big_Hess_ISol, Xel_MIP_Big_Hess_No_ISol);
    } else {
        // Nothing is lost with an infeasible node, but one without a proper end might have held a
        // better solution.
        was_cut_short_ = was_cut_short_ || !is_infeasible;
        finish(node, is_infeasible ? Xel_NS_Infeasible : Xel_NS_Terminated);
    }
}

Xel_EndState Search::end_of_root(Xel_EndState endstate) const
{
    // visit passes on four end states, so the last branch is the Hessian that is too big.
    return endstate == Xel_Unbounded     ? Xel_MIP_Root_Unbounded
         : endstate == Xel_Infeasible    ? Xel_MIP_Root_Infeasible
         : endstate == Xel_Too_Many_Iter ? Xel_MIP_Root_Max_Itn
                                         : Xel_MIP_Root_Big_Hess;
}

void Search::judge_solved(SearchNode& node)
{
    // This comes before the test for integers, so that a fractional node which can't beat the
    // limit isn't kept for division.
    if (!is_promising(node)) return finish(node, Xel_NS_Bounded);
    if (is_fractional(node)) {
        summarise(node, Xel_NS_NotBranched);
        // Only after the report, which still shows the key that the node had before.
        node.key = visited_;
        nodes_.put_back(node);
        return;
    }
    has_solution_ = true;
    // With soln_tol = 1e-5, a unit of 1 and an objective of -20, others have to be below
    // -20.00001. A second solution of -20 isn't pursued.
    limit_ = node.objective - options_.soln_tol * unit_of_objective(node);
    keep(node);
    summarise(node, Xel_NS_Integer);
    if (options_.first_soln) outcome_.endstate = Xel_MIP_Stop_First_ISol;
    else nodes_.remove_from(limit_);
}

bool Search::is_fractional(const SearchNode& node) const
{
    for (std::ptrdiff_t k = 0; k < program_.nint; ++k)
        if (is_fractional(node, k)) return true;
    return false;
}

// What soln_tol is a multiple of: 1, unless the objective's terms are small. In a large unit all solutions differ by
// little.
double Search::unit_of_objective(const SearchNode& node) const
{
    // A tolerance that the caller has chosen is taken as it stands. For the default the size comes
    // from the terms as well as from their sum, as they may cancel: 1000 - 999.5 leaves 0.5, but
    // the size is 1000.
    if (!is_default_tolerance(options_.soln_tol)) return 1.0;
    double size = std::fabs(node.objective);
    for (std::ptrdiff_t j = 0; j < n_ && program_.relaxation.c != nullptr; ++j)
        size = std::max(size, std::fabs(program_.relaxation.c[j] * node.x[j]));
    return unit_for(size);
}

void Search::finish(SearchNode& node, Xel_NodeState status)
{
    // The report reads the node, so it has to come before the removal.
    summarise(node, status);
    nodes_.remove(node);
}

void Search::summarise(SearchNode& node, Xel_NodeState status) const
{
    node.status = status;
    // A node that no branching has led to may have a negative variable; the first one's bounds are
    // reported instead.
    const std::ptrdiff_t j = std::max<std::ptrdiff_t>(node.branch->variable, 0);
    log_.node({visited_, node.key, node, x_before_, lower_[j], upper_[j]});
}

// ---- The next node ----

void Search::judge_search()
{
    // Asked first: if the last node is used up just as max_nodes is reached, the search is
    // complete and not cut off.
    if (nodes_.empty()) {
        if (was_cut_short_) end(Xel_MIP_Max_Itn_ISol, Xel_MIP_Max_Itn_No_ISol);
        else end(Xel_MIP_Best_ISol, Xel_MIP_No_ISol);
    } else if (visited_ == options_.max_nodes) {
        end(Xel_MIP_Max_Nodes_ISol, Xel_MIP_Max_Nodes_No_ISol);
    }
}

// NULL: the search is over.
SearchNode* Search::next_node()
{
    Xel_NodeSelection rule = options_.nodsel;
    // The mixed rules dive until there is a solution, whose limit can then discard nodes, and
    // change over after that.
    if (rule == Xel_DeepBroad_Search) rule = has_solution_ ? Xel_Broad_Search : Xel_Deep_Search;
    if (rule == Xel_DeepMinObj_Search) rule = has_solution_ ? Xel_MinObj_Search : Xel_Deep_Search;
    SearchNode& node = nodes_.select(rule);
    if (node.status == Xel_NS_NotBranched) {
        const std::ptrdiff_t k = branching_variable(node), j = program_.integer[k];
        // With x[j] = 2.5 the floor is 2, and the halves are x[j] <= 2 and x[j] >= 3. Afterwards
        // node stands for the half to visit first, with a new branch but still the x of its
        // parent.
        if (!nodes_.divide(node, j, std::floor(node.x[j]), goes_down_first(k, node.x[j]))) {
            fail(SearchFailure::out_of_memory);
            return nullptr;
        }
        // Tested on the new branch: with max_depth = 10, nodes at depth 10 are visited, and the
        // first at depth 11 ends the search.
        if (node.branch->depth > options_.max_depth) {
            end(Xel_MIP_Max_Depth_ISol, Xel_MIP_Max_Depth_No_ISol);
            return nullptr;
        }
    }
    x_before_ = node.x[node.branch->variable];
    return &node;
}

// The variable to branch on: its place among the integer ones.
std::ptrdiff_t Search::branching_variable(const SearchNode& node) const
{
    // The first one wins a tie, as only a larger rank replaces it, and found < 0 lets in a rank of
    // zero or less. Distances 0.1, 0.5 and 0.5 choose the second. Priorities are looked up by
    // variable, not by place. next_node asks only about nodes with a fractional variable, so it
    // doesn't get -1.
    std::ptrdiff_t found = -1;
    double most = 0.0;
    for (std::ptrdiff_t k = 0; k < program_.nint; ++k) {
        if (!is_fractional(node, k)) continue;
        if (options_.varsel == Xel_First_Int) return k;
        const std::ptrdiff_t j = program_.integer[k];
        const double rank = options_.varsel == Xel_Use_Priority ? options_.priority[j] : distance_to_integer(node.x[j]);
        if (found < 0 || rank > most) {
            found = k;
            most = rank;
        }
    }
    return found;
}

bool Search::goes_down_first(std::ptrdiff_t k, double value) const
{
    // Towards the reference: from 4.5 with a reference of 2, x <= 4 comes first. The reference
    // counts by place among the integer variables, like k.
    return program_.reference != nullptr ? value > program_.reference[k] : options_.branch_dir != Xel_Branch_Right;
}

}  // namespace

SearchOutcome solve(const IntegerProgram& program, const Xel_IP_Options& options, Xel_Comm& comm, Xel_OutFile& output,
                    const Report& warnings)
{
    return Search(program, options, comm, output, warnings).run();
}

}  // namespace xel::optim
