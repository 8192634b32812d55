/*
 * Keeps the open nodes of a tree search in a doubly linked list, the latest first, and picks the
 * next one by a rule. The list owns the nodes; for rules other than depth first, a heap of
 * pointers to the waiting nodes stands beside it. What led to a node is a chain of branches that
 * nodes share and that lives by counted uses. A node that select hands out has left the heap but
 * not the list, so it must be put back, divided or removed before the next selection.
 */
#include "optim/dense_qp/search_nodes.hpp"

#include <algorithm>
#include <tuple>

#include "frame/workspace.hpp"

namespace xel::optim {
namespace {

// A new branch with one use, for the node that it is made for.
Branch* new_branch(Branch* parent, std::ptrdiff_t variable, double bound, bool is_upper)
{
    Branch* const branch = allocate<Branch>(1);
    if (branch == nullptr) return nullptr;
    *branch = {parent, parent != nullptr ? parent->depth + 1 : 0, variable, bound, is_upper, 1};
    // The child's hold on its parent, which drop gives back when the child goes.
    if (parent != nullptr) ++parent->uses;
    return branch;
}

// Gives back one use, and goes on to the parent only when the branch itself is released. A root
// that has been divided has two uses, one by each child's branch; it goes with the second of them.
void drop(Branch* branch)
{
    while (branch != nullptr && --branch->uses == 0) {
        Branch* const parent = branch->parent;
        release(branch);
        branch = parent;
    }
}

// Leaves the branch alone: whoever calls this has to drop the node's use of it.
void free_node(SearchNode* node)
{
    release(node->x);
    release(node->lambda);
    release(node->state);
    release(node);
}

}  // namespace

NodeList::~NodeList()
{
    while (first_ != nullptr) remove(*first_);
    release(waiting_);
}

// Takes over the caller's use of the branch, on failure too, where it is dropped. A NULL branch
// gives NULL, so the result of new_branch can be passed on unchecked. The arrays of the new node
// are not filled yet.
SearchNode* NodeList::add(Branch* branch)
{
    // Makes room in the heap for as many nodes as the list has, 64, then 192, then 448, so that
    // put_back needs no memory and cannot fail.
    if (length_ == room_ && resize(waiting_, 2 * room_ + 64)) room_ = 2 * room_ + 64;
    SearchNode* const node = branch != nullptr && length_ < room_ ? allocate<SearchNode>(1) : nullptr;
    if (node != nullptr) {
        *node = {.next = first_,
                 .previous = nullptr,
                 .number = added_++,
                 .branch = branch,
                 .status = Xel_NS_NotSolved,
                 .objective = 0.0,
                 .key = 0,
                 .x = allocate<double>(n_),
                 .lambda = allocate<double>(count_),
                 .state = allocate<Integer>(count_)};
        if (node->x != nullptr && node->lambda != nullptr && node->state != nullptr) {
            if (first_ != nullptr) first_->previous = node;
            ++length_;
            return first_ = node;
        }
        free_node(node);
    }
    drop(branch);
    return nullptr;
}

SearchNode* NodeList::add_root()
{
    SearchNode* const root = add(new_branch(nullptr, -1, 0.0, false));
    if (root != nullptr) {
        std::fill_n(root->x, n_, 0.0);
        std::fill_n(root->lambda, count_, 0.0);
        std::fill_n(root->state, count_, 0);
    }
    return root;
}

// With value = 2 and down_first, the new node gets the lower bound 3 and waits, while the given
// one gets the upper bound 2. The given node must not be in the heap, since its rank changes here.
bool NodeList::divide(SearchNode& node, std::ptrdiff_t variable, double value, bool down_first)
{
    const auto child = [&](bool down) { return new_branch(node.branch, variable, down ? value : value + 1.0, down); };
    SearchNode* const other = add(child(!down_first));
    if (other == nullptr) return false;
    other->objective = node.objective;
    other->key = node.key;
    std::copy_n(node.x, n_, other->x);
    std::copy_n(node.lambda, count_, other->lambda);
    std::copy_n(node.state, count_, other->state);
    put_back(*other);

    Branch* const branch = child(down_first);
    if (branch == nullptr) return false;
    // Only now, as both children had to be linked to the old branch. Their uses keep it alive.
    drop(node.branch);
    node.branch = branch;
    node.status = Xel_NS_NotSolved;
    return true;
}

// Doesn't look into the heap: a node that waits there may be removed only if the heap is sorted
// anew before its next use, as remove_from does.
void NodeList::remove(SearchNode& node)
{
    (node.previous != nullptr ? node.previous->next : first_) = node.next;
    if (node.next != nullptr) node.next->previous = node.previous;
    --length_;
    drop(node.branch);
    free_node(&node);
}

void NodeList::remove_from(double limit)
{
    for (SearchNode *node = first_, *next; node != nullptr; node = next) {
        next = node->next;
        if (node->objective >= limit) remove(*node);
    }
    // The heap may still point to nodes that are gone. Every node left enters it, the one being
    // looked at too if its objective is below the limit.
    sort_anew();
}

// ---- Selection ----

// Whether node a comes before b by the rule; of nodes alike the later one does.
bool NodeList::comes_first(const SearchNode& a, const SearchNode& b) const
{
    if (rule_ == Xel_MinObj_Search)
        return a.objective < b.objective || (a.objective == b.objective && a.number > b.number);
    // A node that waits for its solution counts with its parent.
    const auto rank = [](const SearchNode& node) {
        // The smallest depth comes first, then the earliest solution. An unsolved node at depth 3
        // ranks with the solved ones at depth 2.
        return std::tuple(node.branch->depth - (node.status == Xel_NS_NotSolved), node.key, -node.number);
    };
    return rank(a) < rank(b);
}

void NodeList::put_back(SearchNode& node)
{
    // Depth first searches the list itself and needs no heap.
    if (rule_ == Xel_Deep_Search) return;
    waiting_[waiting_count_++] = &node;
    std::push_heap(waiting_, waiting_ + waiting_count_, order());
}

void NodeList::sort_anew()
{
    waiting_count_ = 0;
    for (SearchNode* node = first_; node != nullptr; node = node->next) put_back(*node);
}

SearchNode& NodeList::select(Xel_NodeSelection rule)
{
    // The heap is ordered by the old rule, or empty after depth first, so it is built from the
    // whole list.
    if (rule != rule_) {
        rule_ = rule;
        sort_anew();
    }
    // Few nodes wait in such a search.
    if (rule_ == Xel_Deep_Search) return deepest();
    // At least one node must be waiting here.
    std::pop_heap(waiting_, waiting_ + waiting_count_, order());
    return *waiting_[--waiting_count_];
}

// Of two siblings, the one that waits for its solution comes first, or else the one that was solved first.
SearchNode& NodeList::deepest() const
{
    SearchNode *found = first_, *sibling = nullptr;
    for (SearchNode* node = first_->next; node != nullptr; node = node->next) {
        if (node->branch->depth > found->branch->depth) {
            found = node;
            sibling = nullptr;
        } else if (node->branch->depth == found->branch->depth && node->branch->parent == first_->branch->parent) {
            // Only a sibling of the latest node gets here, and only while that node is the deepest
            // found: a deeper one differs in depth from the latest node's siblings.
            sibling = node;
        }
    }
    if (sibling == nullptr || found->status == Xel_NS_NotSolved) return *found;
    return sibling->status == Xel_NS_NotSolved || sibling->key < found->key ? *sibling : *found;
}

}  // namespace xel::optim
