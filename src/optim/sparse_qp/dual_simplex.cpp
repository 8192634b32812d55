#include "optim/sparse_qp/dual_simplex.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "optim/sparse_qp/row_copy.hpp"

namespace xel::optim::sparse {
namespace {

// Where a nonbasic variable can go: up from its lower bound, down from its upper one. Basic and fixed ones stay.
using Way = signed char;
constexpr Way stays = 0, up = 1, down = -1, both = 2;

// Costs are about 1, and so are the elements of the scaled matrix.
constexpr double cost_change = 5e-7;      // relative to 1 + the cost: more than rounding, and half the usual tolerance
constexpr double least_dual_step = 1e-9;  // so that no step is without length
constexpr double nothing = 1e-14;         // in a row of the inverse
constexpr double smallest_pivot = 1e-9;   // less may be a rounding error of the factors
constexpr double pivot_agreement = 1e-7;  // between row and column, relative to 1 + the pivot
constexpr double least_weight = 1e-4;     // squared length of an edge; updates may bring it to 0
constexpr double similar = 0.1;           // a pivot that isn't much smaller than the best one
constexpr double far = 1000.0;            // in the first program, for variables without bounds
constexpr Integer most_updates = 100;     // between factorisations

class DualSimplex {
public:
    DualSimplex(const Program& program, const double cost[], const DualRules& rules, Basis& basis,
                SimplexMonitor& monitor);
    DualResult run();

private:
    struct Candidate {
        Integer j;
        double rate;  // at which the reduced cost loses its sign, positive
        double size;  // of the reduced cost
    };
    struct Pivot {
        Integer row = none;
        double target = 0.0;  // the bound to which the leaving variable goes
        Integer entering = none;
        double element = 0.0;  // of the row in the entering column
        double dual_step = 0.0;
    };

    // The two programs that are solved: one whose optimum has reduced costs of the right signs, if there are any, and
    // the true one.
    void set_first_bounds();
    void set_true_bounds();
    void free_objective();
    void perturb_costs();
    void place_nonbasics();
    bool has_wrong_signs() const;

    DualEnding iterate();
    bool refresh();
    void correct_signs();
    void compute_duals();
    void compute_basics();

    Integer choose_row() const;
    void compute_row(Integer row);
    void choose_column(Pivot& pivot, double excess);
    Integer list_candidates(double direction);
    void pass_candidates(Integer count, double slope, Pivot& pivot);
    bool solve_columns(const Pivot& pivot);
    void flip_passed();
    void update_duals(const Pivot& pivot);
    void update_basics(const Pivot& pivot);
    void exchange(const Pivot& pivot);
    void note(const Pivot& pivot, double step);
    void tell();

    double wrong_by(Integer j) const  // how far a reduced cost is on the wrong side
    {
        return way_[j] == both ? std::fabs(d_[j]) : -d_[j] * way_[j];
    }
    bool is_boxed(Integer j) const { return lower_[j] > -p_.infinity && upper_[j] < p_.infinity; }
    Way way_of(Integer j) const
    {
        if (position_[j] != none || lower_[j] == upper_[j]) return stays;
        if (lower_[j] <= -p_.infinity && upper_[j] >= p_.infinity) return both;
        return x_[j] == lower_[j] ? up : down;
    }
    void note_excess(Integer k)
    {
        const double most = std::max(lower_basic_[k] - x_basic_[k], x_basic_[k] - upper_basic_[k]);
        excess_[k] = most > rules_.feasibility ? most * most : 0.0;
    }
    double random()  // from 0 to 1
    {
        seed_ = seed_ * 1664525u + 1013904223u;
        return (seed_ >> 8) * 0x1p-24;
    }

    const Program& p_;
    const double* const true_cost_;
    const DualRules& rules_;
    Basis& room_;  // of the factors
    BasisFactors& factors_;
    SimplexMonitor& monitor_;
    Integer* const basis_;
    double* const x_;
    const Integer m_, n_, all_;

    RowCopy rows_;  // with the nonbasic columns that can move in front
    double *lower_, *upper_, *cost_, *d_;
    Integer* position_;  // in the basis
    Way* way_;
    double *x_basic_, *lower_basic_, *upper_basic_;
    double *weight_, *excess_;  // of the rows: squared lengths of their edges, and squared infeasibilities
    SparseVector edge_, row_, column_, weights_change_, flips_, work_, spike_;
    Candidate* candidates_;
    WorkArrays arrays_;

    Integer passed_count_ = 0;  // so many candidates, the first ones, go to their other bounds
    Integer iterations_ = 0, updates_ = 0;
    Integer reported_at_ = none;  // the iteration that was the last one in a report
    IterationNote note_{};
    bool stale_ = true;  // the factors no longer serve
    std::uint32_t seed_ = 1;
};

DualSimplex::DualSimplex(const Program& program, const double cost[], const DualRules& rules, Basis& basis,
                         SimplexMonitor& monitor)
    : p_(program),
      true_cost_(cost),
      rules_(rules),
      room_(basis),
      factors_(basis.factors),
      monitor_(monitor),
      basis_(program.listed),
      x_(program.x),
      m_(program.a.m),
      n_(program.a.n),
      all_(program.a.variables()),
      rows_(program.a),
      arrays_(array(lower_, all_), array(upper_, all_), array(cost_, all_), array(d_, all_), array(position_, all_),
              array(way_, all_), array(x_basic_, m_), array(lower_basic_, m_), array(upper_basic_, m_),
              array(weight_, m_), array(excess_, m_), array(edge_.value, m_), array(edge_.index, m_),
              array(row_.value, n_), array(row_.index, n_), array(column_.value, m_), array(column_.index, m_),
              array(weights_change_.value, m_), array(weights_change_.index, m_), array(flips_.value, m_),
              array(flips_.index, m_), array(work_.value, m_), array(work_.index, m_), array(spike_.value, m_),
              array(spike_.index, m_), array(candidates_, all_ + std::ptrdiff_t{1}))
{
}

DualResult DualSimplex::run()
{
    if (!arrays_ || !rows_) return {DualEnding::no_memory, 0};
    for (SparseVector* v : {&edge_, &column_, &weights_change_, &flips_, &work_, &spike_}) v->begin(m_);
    row_.begin(n_);
    std::fill_n(position_, all_, none);
    for (Integer k = 0; k < m_; ++k) position_[basis_[k]] = k;
    for (Integer k = 0; k < m_; ++k) weight_[k] = 1.0;
    std::copy_n(true_cost_, all_, d_);  // for a basis of slacks without costs these are the reduced costs
    set_true_bounds();
    perturb_costs();
    place_nonbasics();
    if (has_wrong_signs()) {
        set_first_bounds();
        place_nonbasics();
        const DualEnding ending = iterate();
        set_true_bounds();
        place_nonbasics();
        if (ending != DualEnding::optimal && ending != DualEnding::infeasible) return {ending, iterations_};
    }
    const DualEnding ending = iterate();
    for (Integer k = 0; k < m_; ++k) x_[basis_[k]] = x_basic_[k];
    return {ending, iterations_};
}

// ---- The programs ----

void DualSimplex::set_true_bounds()
{
    std::copy_n(p_.lower, all_, lower_);
    std::copy_n(p_.upper, all_, upper_);
    free_objective();
}

// Lets the objective's slack move freely: it never leaves the basis, from where the later iterations read the costs.
void DualSimplex::free_objective()
{
    if (p_.objective == none) return;
    lower_[p_.objective] = -HUGE_VAL;
    upper_[p_.objective] = HUGE_VAL;
}

// A reduced cost on the wrong side costs as much as it is wrong.
void DualSimplex::set_first_bounds()
{
    for (Integer j = 0; j < all_; ++j) {
        const bool below = p_.has_lower(j), above = p_.has_upper(j);
        lower_[j] = below ? 0.0 : above ? -1.0 : -far;
        upper_[j] = above ? 0.0 : below ? 1.0 : far;
    }
    free_objective();
}

// Small changes that keep or give reduced costs their signs, so that few of them vanish together.
void DualSimplex::perturb_costs()
{
    for (Integer j = 0; j < all_; ++j) {
        cost_[j] = true_cost_[j];
        if (j >= n_ || lower_[j] == upper_[j]) continue;
        const double change = cost_change * (1.0 + random()) * (1.0 + std::fabs(cost_[j]));
        const bool below = lower_[j] > -p_.infinity, above = upper_[j] < p_.infinity;
        if (below && above) cost_[j] += cost_[j] >= 0.0 ? change : -change;
        else if (below) cost_[j] += change;
        else if (above) cost_[j] -= change;
    }
}

// Nonbasic variables go to the bound that their reduced cost wants, or to the one there is.
void DualSimplex::place_nonbasics()
{
    rows_.want_all();
    for (Integer j = 0; j < all_; ++j) {
        if (position_[j] == none) {
            const bool below = lower_[j] > -p_.infinity, above = upper_[j] < p_.infinity;
            x_[j] = below && !(above && d_[j] < 0.0) ? lower_[j] : above ? upper_[j] : 0.0;
        }
        way_[j] = way_of(j);
        if (j < n_ && way_[j] == stays) rows_.drop(j);
    }
    stale_ = true;
}

bool DualSimplex::has_wrong_signs() const
{
    for (Integer j = 0; j < all_; ++j)
        if (way_[j] != stays && wrong_by(j) > rules_.optimality) return true;
    return false;
}

// ---- Fresh numbers ----

bool DualSimplex::refresh()
{
    LuInfo info;
    do {
        factors_.start();
        for (Integer k = 0; k < m_; ++k)
            p_.a.each(basis_[k], [&](Integer i, double value) { factors_.add(i, k, value); });
        info = factors_.factorise();
    } while (info == LuInfo::too_short && room_.grow());
    if (info != LuInfo::done) return false;
    updates_ = 0;
    stale_ = false;
    compute_duals();
    correct_signs();
    compute_basics();
    return true;
}

void DualSimplex::compute_duals()
{
    for (Integer k = 0; k < m_; ++k)
        if (cost_[basis_[k]] != 0.0) work_.add(k, cost_[basis_[k]]);
    factors_.solve_transposed(work_, edge_);
    for (Integer j = 0; j < all_; ++j) d_[j] = position_[j] != none ? 0.0 : cost_[j] - p_.a.times(j, edge_.value);
    edge_.clear();
}

// Variables with two bounds go to the other one; for the rest the cost is changed, until the end.
void DualSimplex::correct_signs()
{
    for (Integer j = 0; j < all_; ++j) {
        if (way_[j] == stays || !(wrong_by(j) > 0.0)) continue;
        if (is_boxed(j)) {
            x_[j] = d_[j] < 0.0 ? upper_[j] : lower_[j];
            way_[j] = d_[j] < 0.0 ? down : up;
        } else {
            cost_[j] -= std::exchange(d_[j], 0.0);
        }
    }
}

void DualSimplex::compute_basics()
{
    for (Integer j = 0; j < all_; ++j)
        if (position_[j] == none && x_[j] != 0.0)
            p_.a.each(j, [&](Integer i, double value) { work_.add(i, -value * x_[j]); });
    factors_.solve(work_, column_);
    std::fill_n(x_basic_, m_, 0.0);
    column_.each([&](Integer k, double value) { x_basic_[k] = value; });
    column_.clear();
    for (Integer k = 0; k < m_; ++k) {
        lower_basic_[k] = lower_[basis_[k]];
        upper_basic_[k] = upper_[basis_[k]];
        note_excess(k);
    }
}

// ---- The iterations ----

DualEnding DualSimplex::iterate()
{
    for (;;) {
        if ((stale_ || updates_ >= most_updates) && !refresh()) return DualEnding::trouble;
        if (iterations_ >= rules_.most_iterations) return DualEnding::iteration_limit;
        if (std::exchange(reported_at_, iterations_) != iterations_ && monitor_.wants_iterations()) tell();
        const Integer r = choose_row();
        if (r == none) return DualEnding::optimal;

        Pivot pivot;
        pivot.row = r;
        pivot.target = x_basic_[r] < lower_basic_[r] ? lower_basic_[r] : upper_basic_[r];
        compute_row(r);
        choose_column(pivot, x_basic_[r] - pivot.target);
        if (pivot.entering != none && solve_columns(pivot)) {
            update_duals(pivot);
            update_basics(pivot);
            ++iterations_;
        } else if (updates_ > 0) {
            stale_ = true;  // once more, with fresh factors
        } else if (pivot.entering == none) {
            return DualEnding::infeasible;
        } else {
            excess_[r] = 0.0;  // until the next factorisation
        }
        column_.clear();
        edge_.clear();
        row_.clear();
    }
}

// The row whose infeasibility is the largest in the length of its edge.
Integer DualSimplex::choose_row() const
{
    Integer best = none;
    double most = 0.0;
    for (Integer k = 0; k < m_; ++k)
        if (excess_[k] > most * weight_[k]) {
            most = excess_[k] / weight_[k];
            best = k;
        }
    return best;
}

// edge_ := row r of the basis's inverse, row_ := its product with the nonbasic columns.
void DualSimplex::compute_row(Integer r)
{
    work_.add(r, 1.0);
    factors_.solve_transposed(work_, edge_);
    double length = 0.0;
    edge_.each([&](Integer, double y) { length += y * y; });
    weight_[r] = length;  // exactly, now that it is known
    if (edge_.has_many()) row_.count = SparseVector::unlisted;
    edge_.each([&](Integer i, double y) {
        if (std::fabs(y) < nothing) return;
        if (row_.is_listed()) rows_.each_wanted(i, [&](Integer j, double value) { row_.add(j, value * y); });
        else rows_.each_wanted(i, [&](Integer j, double value) { row_.value[j] += value * y; });
    });
}

// excess: how far, and to which side, the leaving variable is beyond its bound.
void DualSimplex::choose_column(Pivot& pivot, double excess)
{
    const double direction = excess < 0.0 ? -1.0 : 1.0;
    pass_candidates(list_candidates(direction), std::fabs(excess), pivot);
    if (pivot.entering == none) return;
    const Integer q = pivot.entering;
    pivot.element = q < n_ ? row_.value[q] : -edge_.value[q - n_];
    pivot.dual_step = d_[q] / pivot.element;
    // Steps without length may lead back to where they began.
    const double least = least_dual_step * (1.0 + random());
    if (direction * pivot.dual_step >= least) return;
    pivot.dual_step = direction * least;
    cost_[q] += pivot.dual_step * pivot.element - d_[q];
}

Integer DualSimplex::list_candidates(double direction)
{
    Integer count = 0;
    // Every variable is written down as a candidate. Most are written over by the next one, which is cheaper than to
    // guess which.
    const auto consider = [&](Integer j, double element) {
        const double rate = way_[j] == both ? std::fabs(element) : direction * way_[j] * element;
        candidates_[count].j = j;
        candidates_[count].rate = rate;
        count += rate > smallest_pivot;
    };
    if (row_.is_listed()) row_.each(consider);
    else
        for (Integer j = 0; j < n_; ++j) consider(j, row_.value[j]);
    edge_.each([&](Integer i, double y) { consider(n_ + i, -y); });
    for (Candidate* c = candidates_; c != candidates_ + count; ++c) c->size = std::fabs(d_[c->j]);
    return count;
}

// The dual objective grows with the step at the rate slope. Each variable whose reduced cost changes its sign takes
// some of that away by going to its other bound, until nothing is left: one of the last group, those that change sign
// together within the tolerance, enters the basis, the one with the largest pivot.
void DualSimplex::pass_candidates(Integer count, double slope, Pivot& pivot)
{
    Candidate *first = candidates_, *const end = candidates_ + count;
    double best_rate = 0.0;
    passed_count_ = 0;
    while (first != end && slope > 0.0) {
        double step = INFINITY;
        for (const Candidate* c = first; c != end; ++c) step = std::min(step, (c->size + rules_.optimality) / c->rate);
        Candidate* const next = std::partition(first, end, [&](const Candidate& c) { return c.size <= step * c.rate; });
        const Candidate* const largest =
            std::max_element(first, next, [](const Candidate& a, const Candidate& b) { return a.rate < b.rate; });
        // A much smaller pivot isn't worth the longer step.
        if (largest->rate >= similar * best_rate) {
            passed_count_ = static_cast<Integer>(first - candidates_);
            best_rate = largest->rate;
            pivot.entering = largest->j;
        }
        for (const Candidate* c = first; c != next; ++c)
            slope -= is_boxed(c->j) ? c->rate * (upper_[c->j] - lower_[c->j]) : INFINITY;
        first = next;
    }
}

// column_ := the entering column. False: it disagrees with the row.
bool DualSimplex::solve_columns(const Pivot& pivot)
{
    p_.a.each(pivot.entering, [&](Integer i, double value) { work_.add(i, value); });
    factors_.solve(work_, column_, &spike_);
    const double element = column_.value[pivot.row];
    return std::fabs(element - pivot.element) <= pivot_agreement * (1.0 + std::fabs(element)) &&
           std::fabs(element) > smallest_pivot;
}

void DualSimplex::update_duals(const Pivot& pivot)
{
    const double step = pivot.dual_step;
    flip_passed();
    // What the tolerance lets through is made good by a change of the cost.
    const auto change = [&](Integer j, double element) {
        if (way_[j] == stays) return;
        d_[j] -= step * element;
        if (wrong_by(j) > 0.0) cost_[j] -= std::exchange(d_[j], 0.0);
    };
    if (step == 0.0) return;
    row_.each(change);
    edge_.each([&](Integer i, double y) { change(n_ + i, -y); });
}

void DualSimplex::flip_passed()
{
    for (Integer k = 0; k < passed_count_; ++k) {
        const Integer j = candidates_[k].j;
        const double to = way_[j] == up ? upper_[j] : lower_[j], change = to - x_[j];
        p_.a.each(j, [&](Integer i, double value) { work_.add(i, -value * change); });
        x_[j] = to;
        way_[j] = way_[j] == up ? down : up;
    }
    if (work_.count == 0) return;
    factors_.solve(work_, flips_);
    flips_.each([&](Integer k, double value) {
        x_basic_[k] += value;
        note_excess(k);
    });
    flips_.clear();
}

void DualSimplex::update_basics(const Pivot& pivot)
{
    const Integer r = pivot.row;
    const double element = column_.value[r];
    const double step = (x_basic_[r] - pivot.target) / element;

    work_.copy(edge_);
    factors_.solve(work_, weights_change_);
    const double weight = weight_[r];
    column_.each([&](Integer k, double value) {
        x_basic_[k] -= step * value;
        note_excess(k);
        const double share = value / element;
        weight_[k] = std::max(weight_[k] + share * (share * weight - 2.0 * weights_change_.value[k]), least_weight);
    });
    weights_change_.clear();
    weight_[r] = std::max(weight / (element * element), least_weight);
    note(pivot, step);
    x_basic_[r] = x_[pivot.entering] + step;
    exchange(pivot);
}

void DualSimplex::exchange(const Pivot& pivot)
{
    const Integer r = pivot.row, entering = pivot.entering, leaving = basis_[r];
    basis_[r] = entering;
    position_[entering] = r;
    position_[leaving] = none;
    lower_basic_[r] = lower_[entering];
    upper_basic_[r] = upper_[entering];
    note_excess(r);
    x_[leaving] = pivot.target;
    d_[leaving] = -pivot.dual_step;
    d_[entering] = 0.0;
    way_[entering] = stays;
    way_[leaving] = way_of(leaving);
    if (entering < n_) rows_.drop(entering);
    if (leaving < n_ && way_[leaving] != stays) rows_.take_back(leaving);
    ++updates_;
    const LuChange change = factors_.replace(r, spike_).change;
    if (change == LuChange::too_short) room_.grow();
    stale_ = stale_ || change != LuChange::done;
}

void DualSimplex::note(const Pivot& pivot, double step)
{
    note_.reduced_cost = pivot.dual_step * pivot.element;
    note_.entered = note_.left_superbasics = pivot.entering + 1;
    note_.left_basis = basis_[pivot.row] + 1;
    note_.step = std::fabs(step);
    note_.pivot = pivot.element;
}

void DualSimplex::tell()
{
    const LuFactors& f = factors_.factors();
    note_.aim = Aim::linear;
    note_.iteration = rules_.earlier + iterations_;
    note_.infeasible = 0;
    note_.value = 0.0;
    for (Integer k = 0; k < m_; ++k) {
        note_.infeasible += excess_[k] > 0.0;
        note_.value += std::sqrt(excess_[k]);
    }
    note_.l = f.l;
    note_.u = f.u;
    note_.compressions = f.compressions;
    note_.since = updates_;
    monitor_.iteration(note_);
}

}  // namespace

DualResult solve_dual(const Program& program, const double cost[], const DualRules& rules, Basis& basis,
                      SimplexMonitor& monitor)
{
    return DualSimplex(program, cost, rules, basis, monitor).run();
}

}  // namespace xel::optim::sparse
