/*
 * Minimises a function from its values alone by moving a simplex of n + 1 vertices downhill.
 * start() finds an edge for each variable and builds the simplex; each round of iterate() then
 * ranks the vertices, reports, and either doubts a level simplex through look_again() or lets
 * replace_worst() move it. Ranking comes first, since the later stages read best_, worst_ and
 * f_worst_. The arrays centre_, trial_ and edges_ are scratch that several stages overwrite. A
 * false result means that the caller's function asked for an end, and becomes XE_USER_STOP.
 */
#include "optim/small/simplex.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "frame/machine.hpp"
#include "optim/smooth/callers_report.hpp"

namespace xel::optim {

SimplexMethod::SimplexMethod(Xel_ObjectiveValue function, Integer n, double x[], Xel_Optim_Options& options,
                             const Monitor& monitor)
    : function_(function),
      n_(n),
      x_(x),
      options_(options),
      monitor_(monitor),
      memory_(array(vertices_, n_ + 1, n_), array(values_, n_ + 1), array(centre_, n_), array(reflected_, n_),
              array(trial_, n_), array(edges_, n_))
{
}

Integer SimplexMethod::run()
{
    const Integer code = iterate();
    // Before the first ranking there is no best vertex: x and f then keep the starting point and
    // its value.
    if (options_.iter > 0) {
        std::copy_n(vertex(best_), n_, x_);
        f = values_[best_];
    }
    if (code == XE_NOERROR) report(true);
    return code;
}

bool SimplexMethod::evaluate(const double at[], double& value)
{
    // The flag is set anew for each call, and a negative one afterwards asks for an end. The
    // evaluation counts even then.
    Xel_Comm& comm = *monitor_.comm;
    comm.flag = 2;
    comm.nfun = ++options_.nf;
    function_(static_cast<Integer>(n_), at, &value, &comm);
    comm.first = FALSE;
    // Where there is no value is no place to go.
    if (std::isnan(value)) value = std::numeric_limits<double>::infinity();
    return comm.flag >= 0;
}

// ---- The first simplex ----

Integer SimplexMethod::start()
{
    if (!evaluate(x_, f)) return XE_USER_STOP;
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        if (const Integer code = find_edge(i, edges_[i]); code != XE_NOERROR) return code;
    return build(x_) ? XE_NOERROR : XE_USER_STOP;
}

// The simplex with this vertex and the edges found. False when the caller's function asks for an end.
bool SimplexMethod::build(const double corner[])
{
    // Vertex 0 is the corner, and vertex k differs from it in variable k - 1 only: corner (1, 2)
    // with edges (0.5, -1) gives (1, 2), (1.5, 2) and (1, 1). The corner must not lie in
    // vertices_, which are overwritten here.
    for (std::ptrdiff_t k = 0; k <= n_; ++k) {
        std::copy_n(corner, n_, vertex(k));
        if (k > 0) vertex(k)[k - 1] += edges_[k - 1];
    }
    return evaluate_vertices();
}

// A coarse search along one variable: its edge leads about to the minimum there.
Integer SimplexMethod::find_edge(std::ptrdiff_t i, double& edge)
{
    struct Sample {
        double t, f;
    };
    const auto sample = [&](double t, Sample& result) {
        std::copy_n(x_, n_, trial_);
        trial_[i] += t;
        result.t = t;
        return evaluate(trial_, result.f);
    };
    Sample a{0.0, f}, b{}, c{};
    if (!sample(1.0, b) || !sample(2.0, c)) return XE_USER_STOP;
    constexpr double farthest = 5.0, shortest = 0.1;
    for (;;) {
        if (options_.nf > options_.max_iter) return XW_TOO_MANY_ITER;
        // The quotient below is negative where the parabola through the three samples opens
        // upwards. Values 2.25, 0.25, 0.25 at t = 0, 1, 2 give d = -2, a quotient of -1 and an
        // edge of 1.5.
        const double d = (b.t - c.t) * a.f + (c.t - a.t) * b.f + (a.t - b.t) * c.f;
        const bool has_parabola = std::isfinite(d);  // none runs through an infinite value
        if (has_parabola && std::fabs(d) >= precision && d / ((a.t - b.t) * (b.t - c.t) * (c.t - a.t)) < 0.0) {
            edge = 0.5 *
                   ((b.t * b.t - c.t * c.t) * a.f + (c.t * c.t - a.t * a.t) * b.f + (a.t * a.t - b.t * b.t) * c.f) / d;
            break;
        }
        // The middle sample is the best guess without a parabola, but at t = 0 it would be no
        // edge, so a short one towards the lower side is taken.
        if (!has_parabola && std::isfinite(b.f) && b.f <= std::min(a.f, c.f)) {
            edge = b.t != 0.0 ? b.t : a.f < c.f ? -shortest : shortest;
            break;
        }
        // The three samples move one unit towards the lower end, with one new evaluation; a tie
        // goes to the right. At 5 units from the start the search gives up and takes that length.
        if (a.f < c.f) {
            edge = -farthest;
            if (a.t <= -farthest) break;
            c = b;
            b = a;
            if (!sample(b.t - 1.0, a)) return XE_USER_STOP;
        } else {
            edge = farthest;
            if (c.t >= farthest) break;
            a = b;
            b = c;
            if (!sample(b.t + 1.0, c)) return XE_USER_STOP;
        }
    }
    // The length is kept within 0.1 and 5 and the sign stays, with 0 taken as positive: -0.03
    // becomes -0.1 and 7.2 becomes 5. An edge of 0 would leave the simplex flat.
    edge = std::copysign(std::clamp(std::fabs(edge), shortest, farthest), edge == 0.0 ? 1.0 : edge);
    return XE_NOERROR;
}

// ---- Iterations ----

Integer SimplexMethod::iterate()
{
    if (const Integer code = start(); code != XE_NOERROR) return code;
    for (;;) {
        rank_vertices();
        ++options_.iter;
        report(false);
        const bool is_level = options_.iter > 1 && spread() < options_.optim_tol;
        bool finds_lower = false;
        for (const double part : {0.01, 0.0001})  // the second for what goes in with a high power
            if (is_level && !finds_lower && !look_again(part, finds_lower)) return XE_USER_STOP;
        if (is_level && !finds_lower) return XE_NOERROR;
        // Tested after the verdict, so that a minimum confirmed by the last evaluations allowed
        // still counts as success.
        if (options_.nf >= options_.max_iter) return XW_TOO_MANY_ITER;
        // Where look_again() found a lower value it has built a new simplex already, which only
        // needs ranking.
        if (!is_level && !replace_worst()) return XE_USER_STOP;
    }
}

bool SimplexMethod::evaluate_vertices()
{
    for (std::ptrdiff_t k = 0; k <= n_; ++k)
        if (!evaluate(vertex(k), values_[k])) return false;
    return true;
}

void SimplexMethod::rank_vertices()
{
    best_ = std::min_element(values_, values_ + n_ + 1) - values_;
    worst_ = std::max_element(values_, values_ + n_ + 1) - values_;
    // Where a vertex stays the worst one, another gives way once, but never the best.
    constexpr Integer patience = 5;
    // The count is 0 when a vertex first becomes the worst and reaches 5 at its sixth ranking in a
    // row. stuck_at_ keeps the true worst vertex, so the count runs on past 5 and the exchange
    // isn't repeated at once.
    stuck_for_ = worst_ == stuck_at_ ? stuck_for_ + 1 : 0;
    stuck_at_ = worst_;
    if (stuck_for_ == patience)
        for (std::ptrdiff_t k = n_; k >= 0; --k)
            if (k != stuck_at_ && k != best_) worst_ = k;
    f_worst_ = values_[worst_];
}

// The standard deviation of the values: 1, 2 and 3 give the root of 2/3. An infinite value makes
// it NaN, which fails the comparison in iterate(), so such a simplex isn't level.
double SimplexMethod::spread() const
{
    double mean = 0.0, squares = 0.0;
    for (std::ptrdiff_t k = 0; k <= n_; ++k) mean += values_[k];
    mean /= static_cast<double>(n_ + 1);
    for (std::ptrdiff_t k = 0; k <= n_; ++k) squares += (values_[k] - mean) * (values_[k] - mean);
    return std::sqrt(squares / static_cast<double>(n_ + 1));
}

// Before success: a simplex that is tiny beside the numbers of a variable has hardly a spread anywhere. So each
// variable moves by this part of its own size, one way or the other. In a bent valley F rises both ways, although the
// best vertex isn't at the bottom: there the parabola through the three values tells where F is lower. False when the
// caller's function asks for an end.
bool SimplexMethod::look_again(double part, bool& finds_lower)
{
    const double f_best = values_[best_], tolerance = options_.optim_tol;
    std::copy_n(vertex(best_), n_, centre_);
    const auto is_lower = [&](double there) { return there < f_best - tolerance; };
    const auto look = [&](std::ptrdiff_t i, double edge, double& there) {
        std::copy_n(centre_, n_, trial_);
        trial_[i] += edge;
        if (!evaluate(trial_, there)) return false;
        if (is_lower(there)) {
            edges_[i] = edge;
            finds_lower = true;
        }
        return true;
    };
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const double distance = part * (centre_[i] != 0.0 ? centre_[i] : 1.0);
        double ahead = 0.0, behind = 0.0, between = 0.0;
        // A variable that finds nothing lower keeps this edge, so that the new simplex has an
        // extent in each direction.
        edges_[i] = distance;
        if (!look(i, distance, ahead)) return false;
        if (is_lower(ahead)) continue;
        if (!look(i, -distance, behind)) return false;
        // With u in units of distance, F is about f_best + slope u + bend u^2 / 2, lowest at u =
        // -slope / bend and lower there by slope^2 / (2 bend). For f_best = 1, ahead = 1.1 and
        // behind = 1.5, slope is -0.2 and bend 0.6, so u is 1/3 and the gain 0.033.
        const double slope = 0.5 * (ahead - behind), bend = ahead + behind - 2.0 * f_best;
        const bool rises_both_ways = 2.0 * std::fabs(slope) <= bend;
        const bool pays = rises_both_ways && slope * slope > 2.0 * bend * tolerance;
        if (pays && !look(i, -slope / bend * distance, between)) return false;
    }
    if (!finds_lower) return true;
    // build() puts the centre into vertex 0, so best_ has to move there first: run() copies that
    // vertex if the caller stops in between.
    values_[0] = values_[best_];
    best_ = 0;
    return build(centre_);
}

// False when the caller's function asks for an end.
bool SimplexMethod::replace_worst()
{
    std::fill_n(centre_, n_, 0.0);
    for (std::ptrdiff_t k = 0; k <= n_; ++k)
        for (std::ptrdiff_t i = 0; i < n_ && k != worst_; ++i) centre_[i] += vertex(k)[i];
    for (std::ptrdiff_t i = 0; i < n_; ++i) centre_[i] /= static_cast<double>(n_);

    const auto take = [&](const double at[], double value) {
        std::copy_n(at, n_, vertex(worst_));
        values_[worst_] = value;
    };
    double f_reflected = 0.0;
    // With the centre at 2 and the worst vertex at 1, the reflection is at 3 and the expansion
    // below at 5.
    mix(centre_, vertex(worst_), -1.0, reflected_);
    if (!evaluate(reflected_, f_reflected)) return false;
    if (f_reflected < values_[best_]) {
        double f_expanded = 0.0;
        mix(centre_, reflected_, 3.0, trial_);
        if (!evaluate(trial_, f_expanded)) return false;
        if (f_expanded < f_reflected) take(trial_, f_expanded);
        else take(reflected_, f_reflected);
        return true;
    }
    for (std::ptrdiff_t k = 0; k <= n_; ++k)
        if (k != worst_ && f_reflected < values_[k]) return take(reflected_, f_reflected), true;

    // Only the vertex moves, to contract on the better side; f_worst_ remains the value to beat.
    // The stale entry in values_ is replaced by take() or by the evaluations after shrinking.
    if (f_reflected <= f_worst_) std::copy_n(reflected_, n_, vertex(worst_));
    double f_contracted = 0.0;
    mix(centre_, vertex(worst_), 0.5, trial_);
    if (!evaluate(trial_, f_contracted)) return false;
    if (f_contracted < f_worst_) return take(trial_, f_contracted), true;

    // Nothing helps: the whole simplex shrinks towards its best vertex.
    std::copy_n(vertex(best_), n_, trial_);
    // The best vertex is read from its copy in trial_, as the loop writes to all vertices, itself
    // included. It stays where it is, while one at 10 moves to 7 if the best is at 4.
    for (std::ptrdiff_t k = 0; k <= n_; ++k) mix(vertex(k), trial_, 0.5, vertex(k));
    return evaluate_vertices();
}

// ---- Reports ----

void SimplexMethod::report(bool is_last)
{
    const Xel_PrintLevel level = monitor_.print_level;
    const double* const x = is_last ? x_ : vertex(best_);
    if (level == Xel_NoPrint) return;
    monitor_.comm->iter_report = !is_last;
    monitor_.comm->solution_report = is_last;
    if (monitor_.print_fun != nullptr) {
        Xel_Search_Report report = new_report(n_, x, options_);
        report.fmin = values_[best_];
        report.fmax = f_worst_;
        report.simplex = vertices_;
        return hand_over(report, monitor_);
    }
    if (is_last && level != Xel_Iter) {
        monitor_.print<XM_SOLN_RES>();
        monitor_.print<XM_SOLN_HEADINGS_SIMPLEX>();
        for (std::ptrdiff_t i = 0; i < n_; ++i) monitor_.print<XM_ITER_VALS_SIMPLEX_1>(x[i]);
        monitor_.print<XM_FUN_VAL_SIMPLEX>(f);
    }
    if (is_last || level == Xel_Soln) return;
    if (options_.iter == 1) {
        monitor_.print<XM_OPT_RES>(options_.name);
        monitor_.print<XM_ITER_RES>();
    }
    // The full level prints the simplex after each row, so the headings have to be repeated.
    if (options_.iter == 1 || level == Xel_Soln_Iter_Full) monitor_.print<XM_ITER_HEADINGS_SIMPLEX>();
    monitor_.print<XM_ITER_VALS_SIMPLEX>(options_.iter, options_.nf, values_[best_], f_worst_);
    if (level == Xel_Soln_Iter_Full) print_simplex();
}

void SimplexMethod::print_simplex() const
{
    monitor_.print<XM_ITER_HEADINGS_SIMPLEX_1>();
    for (std::ptrdiff_t i = 0; i < n_; ++i) monitor_.print<XM_ITER_VALS_SIMPLEX_1>(vertex(best_)[i]);
    monitor_.print<XM_ITER_HEADINGS_SIMPLEX_2>();
    // Vertices appear in the order of storage, not of their values, and are numbered from 1.
    for (std::ptrdiff_t k = 0; k <= n_; ++k) {
        monitor_.print<XM_ITER_VALS_SIMPLEX_2>(static_cast<Integer>(k + 1));
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            const bool ends_line = i % 4 == 3 && n_ % 4 != 0;
            monitor_.print<XM_ITER_VALS_SIMPLEX_3>(vertex(k)[i], ends_line ? "\n               " : "");
        }
        monitor_.print<XM_ITER_VALS_SIMPLEX_4>();
    }
}

}  // namespace xel::optim
