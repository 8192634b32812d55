// The nodes of a branch-and-bound search that wait for their turn.
#pragma once

#include <cstddef>

#include "xel/h02.h"

namespace xel::optim {

// A decision of the search, one in a chain that leads back to the root: a variable gets a new bound.
struct Branch {
    Branch* parent;  // NULL: the root, where nothing is decided
    Integer depth;
    std::ptrdiff_t variable;
    double bound;
    bool is_upper;
    int uses;  // by a node of its own, and by the branches that follow; without any it is gone
};

// A relaxation, solved or not. Until it is, it has its parent's solution.
struct SearchNode {
    SearchNode *next, *previous;
    std::ptrdiff_t number;  // of all nodes, counted from 0
    Branch* branch;
    Xel_NodeState status;
    double objective;
    Integer key;  // which relaxation its solution is of, counted from 1
    double *x, *lambda;
    Integer* state;
};

// One of the nodes is being looked at: the one that was added as the root or selected last. The others wait.
class NodeList {
public:
    // The relaxations have n variables and count bounds.
    NodeList(Integer n, std::ptrdiff_t count) : n_(n), count_(count) {}
    ~NodeList();
    NodeList(const NodeList&) = delete;
    NodeList& operator=(const NodeList&) = delete;

    bool empty() const { return first_ == nullptr; }

    // The root, with x = 0. NULL: no memory.
    SearchNode* add_root();
    // Divides a solved node: one child stays in its place, to be solved next, and the other one waits. In one of them
    // the variable is at most value, in the other one at least value + 1. False: no memory.
    [[nodiscard]] bool divide(SearchNode& node, std::ptrdiff_t variable, double value, bool down_first);

    // The node that was looked at waits again, or is gone.
    void put_back(SearchNode& node);
    void remove(SearchNode& node);
    // Removes all nodes whose objective isn't below the limit, the one being looked at among them.
    void remove_from(double limit);

    // rule: one of the three that don't change.
    SearchNode& select(Xel_NodeSelection rule);

private:
    SearchNode* add(Branch* branch);
    SearchNode& deepest() const;
    bool comes_first(const SearchNode& a, const SearchNode& b) const;
    // The order of nodes as the standard's heaps want it, with the first one on top.
    auto order() const
    {
        return [this](const SearchNode* a, const SearchNode* b) { return comes_first(*b, *a); };
    }
    void sort_anew();

    const Integer n_;
    const std::ptrdiff_t count_;
    SearchNode* first_ = nullptr;  // the latest one
    std::ptrdiff_t added_ = 0, length_ = 0;

    // The nodes that wait, as a heap, once there is a rule that asks for the best of them all.
    Xel_NodeSelection rule_ = Xel_Deep_Search;
    SearchNode** waiting_ = nullptr;
    std::ptrdiff_t waiting_count_ = 0, room_ = 0;
};

}  // namespace xel::optim
