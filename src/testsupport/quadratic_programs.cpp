/*
 * Builds a program around a chosen solution instead of solving one: x and the multipliers are
 * picked, and the linear term and bounds are computed to fit them. All random numbers are drawn at
 * once into the workspace, where Parts assigns them to multipliers, bounds and reflection vectors.
 * Constraints and Hessian start as diagonal blocks of given conditions, which reflections then
 * mix. Free variables come before fixed ones, and active constraints before inactive ones. The
 * linear term needs the matrices and x; the bounds need the multipliers' signs and the constraint
 * values.
 */
#include "testsupport/quadratic_programs.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "linalg/kernels/vectors.hpp"

namespace xel::testsupport {
namespace {

// The generator of Wichmann and Hill (1982), of three seeds, without products beyond 32 bits.
double next_random(Integer state[3])
{
    // The product factor * state is reduced in parts, with quotient = modulus / factor and rest =
    // modulus % factor. For state 177, 171 * 0 - 2 * 1 = -2, which becomes 30267 = 171 * 177.
    static constexpr struct {
        Integer factor, quotient, rest, modulus;
    } parts[] = {{171, 177, 2, 30269}, {172, 176, 35, 30307}, {170, 178, 63, 30323}};
    double sum = 0.0;
    for (int i = 0; i < 3; ++i) {
        const auto& p = parts[i];
        state[i] = p.factor * (state[i] % p.quotient) - p.rest * (state[i] / p.quotient);
        if (state[i] < 0) state[i] += p.modulus;
        sum += static_cast<double>(state[i]) / p.modulus;
    }
    return sum - std::floor(sum);
}

// The workspace. Random numbers fill all but the last part, in this order.
struct Parts {
    double *fixed_multipliers, *active_multipliers, *inactive_bounds, *free_bounds;
    double *active_rows, *inactive_rows, *free_columns;  // vectors of reflections
    double *fixed_columns, *inactive_fixed_columns, *fixed_hessian;
    double* scratch;

    // Each pointer builds on one declared before it, so the order of the members matters: moving
    // one could read a pointer not yet set.
    Parts(const ProgramRequest& r, double work[])
        : fixed_multipliers(work),
          active_multipliers(fixed_multipliers + r.nfix),
          inactive_bounds(work + r.n),
          free_bounds(inactive_bounds + r.ninactive()),
          active_rows(free_bounds + r.nfree()),
          inactive_rows(active_rows + r.nactive),
          free_columns(inactive_rows + r.ninactive()),
          fixed_columns(free_columns + r.nfree()),
          inactive_fixed_columns(fixed_columns + r.nfix),
          fixed_hessian(inactive_fixed_columns + r.nfix),
          scratch(fixed_hessian + r.nfix)
    {
    }
};

// Makes I - v v' a reflection.
void normalise_reflection(std::ptrdiff_t n, double v[])
{
    // I - v v' is a reflection when v'v = 2: for v = (3, 4) the norm is 5 and the factor
    // sqrt(2)/5. A zero vector stays zero and leaves the matrix alone.
    if (const double size = norm(n, v); size > 0.0) scale(n, std::sqrt(2.0) / size, v);
}

// a := (I - v v') a
void reflect(std::ptrdiff_t n, const double v[], std::ptrdiff_t columns, const MatrixView<double>& a)
{
    if (n < 1) return;
    for (std::ptrdiff_t j = 0; j < columns; ++j) {
        const Strided<double> x = column(a, 0, j);
        axpy(n, -dot(n, v, x), v, x);
    }
}
// a := (I - v v') a (I - w w')
void reflect_both(std::ptrdiff_t m, const double v[], std::ptrdiff_t n, const double w[], const MatrixView<double>& a)
{
    if (m < 1 || n < 1) return;
    reflect(m, v, n, a);
    reflect(n, w, m, a.transposed());
}

// Values that fall geometrically from first to first/condition.
void set_diagonal(std::ptrdiff_t n, double first, double condition, const MatrixView<double>& a)
{
    // For n = 3, first 1 and condition 100 this gives 1, 0.1, 0.01. The case i == 0 also keeps n =
    // 1 from dividing by 0.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        a(i, i) = i == 0 ? first : first * std::pow(condition, -static_cast<double>(i) / static_cast<double>(n - 1));
}

// Negates so many elements of the diagonal in turn between the active directions and the fixed variables, where the
// solution stays a minimum.
void negate_eigenvalues(const ProgramRequest& r, const MatrixView<double>& h)
{
    const std::ptrdiff_t begins[] = {0, r.nfree()}, counts[] = {r.nactive, r.nfix};
    std::ptrdiff_t used[] = {0, 0};
    // With nactive 1, nfix 3 and negative 3, one active direction and then two fixed variables are
    // negated: a side that is used up loses its turn.
    int turn = r.nactive > 0 ? 0 : 1;
    for (Integer k = 0; k < r.negative && used[0] + used[1] < counts[0] + counts[1]; ++k) {
        const std::ptrdiff_t i = begins[turn] + used[turn]++;
        h(i, i) = -h(i, i);
        if (used[1 - turn] < counts[1 - turn]) turn = 1 - turn;
    }
}

void build_hessian(const ProgramRequest& r, const Parts& parts, const MatrixView<double>& h)
{
    const std::ptrdiff_t nfree = r.nfree(), nfix = r.nfix, nactive = r.nactive;
    const MatrixView<double> fixed = h.from(nfree, nfree);
    if (nactive > 0) set_diagonal(nactive, 1.0, r.active_hessian_condition, h.reversed(nactive));
    set_diagonal(nfree - nactive, 1.0, r.free_hessian_condition, h.from(nactive, nactive));
    set_diagonal(nfix, nfree > 0 ? double{1.21f} : 1.0, r.fixed_hessian_condition, fixed);
    // The eigenvalues can be negated only here, while the blocks are still diagonal.
    negate_eigenvalues(r, h);
    // The constraints' columns are turned by the same vector, so the first nactive diagonal
    // entries still belong to the directions of the active constraints.
    reflect_both(nfree, parts.free_columns, nfree, parts.free_columns, h);
    reflect_both(nfix, parts.fixed_hessian, nfix, parts.fixed_hessian, fixed);
    // Without free variables there is nothing to tie to, and the divisions by nfree below would
    // fail.
    if (nfree == 0) return;

    // Each fixed variable is tied to a free one, so weakly that the signs of the eigenvalues stay.
    const double tie = 0.1 / std::sqrt(static_cast<double>(nfix / nfree + 1));
    // The tied blocks amount to a congruence with a unit triangular matrix, which keeps the
    // numbers of negative and zero eigenvalues. Both loops take their terms from the free block,
    // which they leave alone.
    for (std::ptrdiff_t j = 0; j < nfix; ++j) {
        for (std::ptrdiff_t i = 0; i < nfree; ++i) h(i, nfree + j) = h(nfree + j, i) = tie * h(i, j % nfree);
        for (std::ptrdiff_t i = 0; i < nfix; ++i) fixed(i, j) += tie * tie * h(i % nfree, j % nfree);
    }
}

// The inactive constraints share so many directions with the active ones, and with their null space.
struct SharedDirections {
    std::ptrdiff_t active, null_space;

    explicit SharedDirections(const ProgramRequest& r)
    {
        const std::ptrdiff_t rows = r.ninactive(), rest = rows - r.null_space();
        if (r.nfree() < rows) {
            active = r.nactive;
            null_space = r.null_space();
        } else {
            // first is the larger half of rows or nactive, whichever is smaller, and gives way to
            // rest if the null space can't hold the others. With 3 rows, nactive 4 and a null
            // space of 6, the rows split into 2 and 1.
            const std::ptrdiff_t first = rows < r.nactive ? rows - rows / 2 : r.nactive - r.nactive / 2;
            active = std::max(first, rest);
            null_space = std::min(r.null_space(), rows - first);
        }
    }
};

void build_constraints(const ProgramRequest& r, const Parts& parts, const MatrixView<double>& a)
{
    if (r.constraints == 0) return;
    const std::ptrdiff_t nfree = r.nfree(), nfix = r.nfix, nactive = r.nactive, ninactive = r.ninactive();
    const MatrixView<double> active_fixed = a.from(0, nfree), inactive = a.from(nactive, 0);
    const MatrixView<double> inactive_fixed = a.from(nactive, nfree);

    set_diagonal(nactive, 1.0, r.conditions[0], a);
    set_diagonal(std::min(nfix, nactive), 1.0, r.conditions[1], active_fixed);
    const SharedDirections shared(r);
    for (std::ptrdiff_t i = 0; i < shared.active; ++i) inactive(i, i) = 1.0;
    for (std::ptrdiff_t i = 0; i < shared.null_space; ++i)
        inactive(shared.active + i, nactive + i) = 1.0 / r.conditions[2];
    for (std::ptrdiff_t i = 0; i < std::min(nfix, ninactive); ++i)
        inactive_fixed(i, i) = i < shared.active ? 1.0 : 1.0 / r.conditions[3];

    reflect_both(nactive, parts.active_rows, nfree, parts.free_columns, a);
    reflect_both(nactive, parts.active_rows, nfix, parts.fixed_columns, active_fixed);
    reflect_both(ninactive, parts.inactive_rows, nfree, parts.free_columns, inactive);
    reflect_both(ninactive, parts.inactive_rows, nfix, parts.inactive_fixed_columns, inactive_fixed);
}

// Multipliers of either sign, in the order of the bounds, and the linear term that makes them right.
void choose_multipliers(const ProgramRequest& r, const Parts& parts, const Program& p)
{
    const double largest = r.spread * r.n, *const conditions = r.conditions;
    const double ratio = conditions[0] > conditions[1] ? conditions[0] / conditions[1] : 1.0;
    for (std::ptrdiff_t j = 0; j < r.nfix; ++j)
        p.multipliers[r.nfree() + j] = ratio * largest * (2.5 * parts.fixed_multipliers[j] - 1.25);

    double* const active = p.multipliers + r.n;
    for (std::ptrdiff_t i = 0; i < r.nactive; ++i) {
        // The growth by conditions[0] offsets the falling diagonal of the active rows, and the
        // reflection below cancels theirs, so their share of the linear term keeps an even size
        // over the free variables.
        const double exponent = i == 0 ? 0.0 : static_cast<double>(i) / (r.nactive - 1);
        active[i] = largest * parts.active_multipliers[i] * std::pow(conditions[0], exponent);
    }
    reflect(r.nactive, parts.active_rows, 1, {active, 1});

    for (std::ptrdiff_t j = 0; j < r.n; ++j) {
        // The sum makes H x + c equal to the bound multipliers plus A' times the constraint
        // multipliers; free variables have bound multiplier 0.
        p.linear_term[j] = p.multipliers[j];
        for (std::ptrdiff_t i = 0; i < r.nactive; ++i) p.linear_term[j] += p.a(i, j) * active[i];
        if (r.type == r.quadratic) p.linear_term[j] -= dot(r.n, row(p.h, j, 0), p.x);
    }
}

// Distances between bounds grow from one entry to the next in an order that mixes variables and constraints.
void choose_bounds(const ProgramRequest& r, const Parts& parts, const Program& p)
{
    const std::ptrdiff_t total = std::ptrdiff_t{r.n} + r.constraints;
    if (total == 0) return;
    // Step and total must share no factor: for 6 entries the step is 5 and the order 0, 5, 4, 3,
    // 2, 1.
    std::ptrdiff_t step = 2;
    while (std::gcd(step, total) != 1) ++step;  // so that every entry has its turn
    const double growth =
        total < 2 ? 1.0 : std::pow(r.longest_distance / r.shortest_distance, 1.0 / static_cast<double>(total - 1));

    for (std::ptrdiff_t k = 0, i = 0; k < total; ++k, i = (i + step) % total) {
        const bool variable = i < r.n;
        const double value = variable ? p.x[i] : p.ax[i - r.n];
        const double distance =
            r.shortest_distance * std::pow(growth, static_cast<double>(k)) * std::max(1.0, std::fabs(value));
        const bool on_bound = variable ? i >= r.nfree() : i < std::ptrdiff_t{r.n} + r.nactive;
        if (!on_bound) {
            const double part = variable ? parts.free_bounds[i] : parts.inactive_bounds[i - r.n - r.nactive];
            p.lower[i] = value - distance * part;
            p.upper[i] = p.lower[i] + distance;
        } else if (p.multipliers[i] >= 0.0) {
            // The sign picks the bound: a multiplier of at least 0 puts the value on the lower
            // one, a negative one on the upper.
            p.lower[i] = value;
            p.upper[i] = value + distance;
        } else {
            p.lower[i] = value - distance;
            p.upper[i] = value;
        }
    }
}

}  // namespace

void generate_program(const ProgramRequest& r, const Program& p, Integer state[3], double work[])
{
    const Parts parts(r, work);
    // The lambda copies the pointer, not the seeds, so the caller's state advances. Drawing comes
    // before the reflections are normalised, as that scales the numbers in place.
    std::generate(work, parts.scratch, [=] { return next_random(state); });
    normalise_reflection(r.nactive, parts.active_rows);
    normalise_reflection(r.ninactive(), parts.inactive_rows);
    normalise_reflection(r.nfree(), parts.free_columns);
    for (double* const v : {parts.fixed_columns, parts.inactive_fixed_columns, parts.fixed_hessian})
        normalise_reflection(r.nfix, v);

    // The solution grows along the even places first, so that neighbours differ much.
    double next = 0.0;
    // With n = 5 and spread 1 the even places get 0, 1, 2 and the odd ones 3, 4, so x is 0, 3, 1,
    // 4, 2.
    for (const std::ptrdiff_t first : {0, 1})
        for (std::ptrdiff_t i = first; i < r.n; i += 2, next += 1.0) p.x[i] = next * r.spread;

    for_each_element(r.constraints, r.n, p.a, [](double& element) { element = 0.0; });
    // The zeros matter: free variables get no multiplier later, yet the linear term starts from
    // the multiplier of each variable.
    std::fill_n(p.multipliers, std::ptrdiff_t{r.n} + r.constraints, 0.0);
    build_constraints(r, parts, p.a);
    if (r.type == r.quadratic) {
        for_each_element(r.n, r.n, p.h, [](double& element) { element = 0.0; });
        build_hessian(r, parts, p.h);
    }
    choose_multipliers(r, parts, p);
    for (std::ptrdiff_t i = 0; i < r.constraints; ++i) p.ax[i] = dot(r.n, row(p.a, i, 0), p.x);
    choose_bounds(r, parts, p);
}

double objective(const ProgramRequest& r, const Program& p)
{
    if (r.type == r.feasible_point) return 0.0;
    double value = dot(r.n, p.linear_term, p.x);
    // H is read only for a quadratic program, since generate_program doesn't fill it for the other
    // types.
    if (r.type == r.quadratic)
        for (std::ptrdiff_t i = 0; i < r.n; ++i) value += 0.5 * p.x[i] * dot(r.n, row(p.h, i, 0), p.x);
    return value;
}

}  // namespace xel::testsupport
