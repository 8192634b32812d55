// Problems with linear constraints: published and random ones, and the conditions that prove a solution, whatever the
// method.
#pragma once

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>
#include <vector>

#include "xel/e04.h"

namespace xel::test {

using Vector = std::vector<double>;

inline constexpr double none = 1e20;

// Silent, for one kind of problem.
struct SolverOptions : Xel_Optim_Options {
    explicit SolverOptions(Xel_ProblemKind kind)
    {
        e04xxc(this);
        prob = kind;
        list = FALSE;
        print_level = Xel_NoPrint;
    }
    ~SolverOptions() { e04xzc(this, "all", nullptr); }
};

// The largest error in: a feasible point, a gradient made up from the constraints' normals, multipliers of the right
// sign, and none where a constraint doesn't hold the point. A problem has n, nclin, a, bl and bu.
template <class Problem>
double optimality_error(const Problem& p, const Vector& x, Vector gradient, const double lambda[])
{
    double scale = 1.0, largest = 0.0;
    for (const double g : gradient) scale = std::max(scale, std::fabs(g));
    const auto note = [&](double error) { largest = std::isnan(error) ? error : std::max(largest, error); };
    for (Integer j = 0; j < p.n + p.nclin; ++j) {
        const double* const row = j < p.n ? nullptr : &p.a[(j - p.n) * p.n];
        const double value = j < p.n ? x[j] : std::inner_product(x.begin(), x.end(), row, 0.0);
        for (Integer k = 0; k < p.n; ++k) gradient[k] -= lambda[j] * (j < p.n ? k == j : row[k]);
        const double size = 1.0 + std::fabs(value);
        note((p.bl[j] - value) / size);
        note((value - p.bu[j]) / size);
        if (value - p.bl[j] > 1e-6 * size) note(lambda[j] / scale);
        if (p.bu[j] - value > 1e-6 * size) note(-lambda[j] / scale);
    }
    for (const double g : gradient) note(std::fabs(g) / scale);
    return largest;
}

// A unit for each variable, then for each row: its numbers are divided by that.
struct Units : Vector {
    using Vector::Vector;

    template <class Problem>
    Problem applied_to(Problem p) const
    {
        for (std::size_t j = 0; j < size(); ++j)
            for (double* const bound : {&p.bl[j], &p.bu[j]})
                if (std::fabs(*bound) < none) *bound /= at(j);
        for (Integer j = 0; j < p.n; ++j) {
            p.c[j] *= at(j);
            for (Integer i = 0; i < p.nclin; ++i) p.a[i * p.n + j] *= at(j) / at(p.n + i);
        }
        return p;
    }
};

// F(x) = constant + c'x + x'H x / 2, from where a search starts, and its minimum. Without H it is linear.
struct PublishedProblem {
    const char* name;
    Integer n, nclin;
    Vector a, bl, bu, c, hessian, start, x;
    double constant, f;
};

// Hock and Schittkowski's 21, 35 and 76, and Beale's linear program, on which the simplex method cycles.
inline const std::vector<PublishedProblem> published_problems{
    {"HS21", 2, 1, {10, -1}, {2, -50, 10}, {50, 50, none}, {0, 0}, {0.02, 0, 0, 2}, {-1, -1}, {2, 0}, -100, -99.96},
    {"HS35",
     3,
     1,
     {1, 1, 2},
     {0, 0, 0, -none},
     {none, none, none, 3},
     {-8, -6, -4},
     {4, 2, 2, 2, 4, 0, 2, 0, 2},
     {0.5, 0.5, 0.5},
     {4 / 3.0, 7 / 9.0, 4 / 9.0},
     9,
     1 / 9.0},
    {"HS76",
     4,
     3,
     {1, 2, 1, 1, 3, 1, 2, -1, 0, 1, 4, 0},
     {0, 0, 0, 0, -none, -none, 1.5},
     {none, none, none, none, 5, 4, none},
     {-1, -3, 1, -1},
     {2, 0, -1, 0, 0, 1, 0, 0, -1, 0, 2, 1, 0, 0, 1, 1},
     {0.5, 0.5, 0.5, 0.5},
     {3 / 11.0, 23 / 11.0, 0, 6 / 11.0},
     0,
     -103 / 22.0},
    {"Beale",
     4,
     3,
     {0.25, -60, -0.04, 9, 0.5, -90, -0.02, 3, 0, 0, 1, 0},
     {0, 0, 0, 0, -none, -none, -none},
     {none, none, none, none, 0, 0, 1},
     {-0.75, 150, -0.02, 6},
     {},
     {0, 0, 0, 0},
     {0.04, 0, 1, 0},
     0,
     -0.05},
};

class ProblemGenerator {
public:
    explicit ProblemGenerator(unsigned seed) : random_(seed), whole_numbers_(choose(2) == 0) {}
    Integer choose(Integer count) { return static_cast<Integer>(random_() % count); }
    // Small whole numbers make degenerate problems, and singular matrices.
    double number() { return whole_numbers_ ? choose(5) - 2.0 : std::uniform_real_distribution<>(-1, 1)(random_); }
    Vector numbers(Integer count)
    {
        Vector v(count);
        for (double& element : v) element = number();
        return v;
    }

    // Powers of ten: for the rows, for the variables, or the same one for all variables.
    Units units(Integer n, Integer nclin)
    {
        Units units(n + nclin, 1.0);
        const Integer kind = choose(3);
        if (kind == 0)
            for (Integer i = 0; i < nclin; ++i) units[n + i] = std::pow(10.0, choose(13) - 3);
        if (kind == 1)
            for (Integer j = 0; j < n; ++j) units[j] = std::pow(10.0, choose(7) - 3);
        if (kind == 2) std::fill_n(units.begin(), n, std::pow(10.0, choose(19) - 9));
        return units;
    }

    // With constraints that some point satisfies, unless they are meant to be contradictory, and c = 0.
    template <class Problem>
    Problem constraints(bool contradictory)
    {
        Problem p{1 + choose(12), choose(12)};
        p.a = numbers(p.n * p.nclin);
        if (p.nclin > 1 && choose(3) == 0) std::copy_n(p.a.begin(), p.n, p.a.end() - p.n);
        const Vector inside = numbers(p.n);
        for (Integer j = 0; j < p.n + p.nclin; ++j) {
            const double value =
                j < p.n ? inside[j] : std::inner_product(inside.begin(), inside.end(), &p.a[(j - p.n) * p.n], 0.0);
            const Integer kind = choose(6);
            p.bl.push_back(kind < 2 ? -none : kind == 2 ? value : value - std::fabs(number()));
            p.bu.push_back(kind == 0 || kind == 3 ? none : kind == 2 ? value : value + std::fabs(number()));
        }
        if (contradictory && p.nclin > 1) {
            std::copy_n(p.a.begin(), p.n, p.a.end() - p.n);
            p.bu[p.n] = 0.0;
            p.bl.back() = 0.5;
            p.bl[p.n] = -none;
            p.bu.back() = none;
        }
        p.c.assign(p.n, 0.0);
        return p;
    }

    // Rows that differ from the first one in their 2nd to 9th digits, with a point that satisfies all.
    template <class Problem>
    Problem nearly_parallel_rows()
    {
        Problem p{2 + choose(9), 3 + choose(9)};
        std::uniform_real_distribution<> any(-1, 1);
        const auto random = [&] { return any(random_); };
        Vector first(p.n), inside(p.n);
        for (double& element : first) element = random();
        for (double& element : inside) element = random();
        for (Integer i = 0; i < p.nclin; ++i) {
            const double difference = std::pow(10.0, -1 - choose(8));
            for (const double element : first) p.a.push_back(element + difference * random());
        }
        for (Integer j = 0; j < p.n + p.nclin; ++j) {
            const double value =
                j < p.n ? inside[j] : std::inner_product(inside.begin(), inside.end(), &p.a[(j - p.n) * p.n], 0.0);
            const Integer kind = choose(5);  // an equation, a bound that holds there, or one farther away
            p.bl.push_back(kind < 2 ? value : j < p.n || kind == 2 ? value - 1.0 - random() : -none);
            p.bu.push_back(kind == 0 || kind == 3 ? value : j < p.n || kind == 4 ? value + 1.0 + random() : none);
        }
        for (Integer j = 0; j < p.n; ++j) p.c.push_back(random());
        return p;
    }

    // A linear program where many more constraints meet in the origin than there are variables: dozens of changes of
    // the working set leave x there.
    template <class Problem>
    static Problem degenerate_vertex()
    {
        std::mt19937 generator(0);
        const auto random = [&] { return std::uniform_real_distribution<>(-1, 1)(generator); };
        Problem p{40, 480};
        p.c.resize(p.n);
        for (double& element : p.c) element = random();
        for (Integer i = 0; i < p.nclin; ++i) {
            Vector row(p.n);
            for (double& element : row) element = random();
            // The rows have a side of the vector (1, -1, 1, ...) in common.
            double side = 0.0;
            for (Integer j = 0; j < p.n; ++j) side += j % 2 == 0 ? row[j] : -row[j];
            for (const double element : row) p.a.push_back(side < 0.0 ? element : -element);
        }
        p.bl.assign(p.n, -1.0);
        p.bu.assign(p.n, 1.0);
        p.bl.resize(p.n + p.nclin, -none);
        p.bu.resize(p.n + p.nclin, 0.0);
        return p;
    }

    // Flows each way between the neighbours of a 5 x 5 grid, with a balance at each node. In all, as much has to flow
    // out as in; in a contradictory one it is 1 more.
    template <class Problem>
    Problem network(bool contradictory)
    {
        constexpr Integer side = 5, nodes = side * side, n = 4 * side * (side - 1);
        Problem p{n, nodes};
        p.a.assign(n * nodes, 0.0);
        Integer j = 0;
        const auto connect = [&](Integer from, Integer to) {
            p.a[from * n + j] = 1.0;
            p.a[to * n + j++] = -1.0;
        };
        for (Integer node = 0; node < nodes; ++node)
            for (const Integer other : {node + 1, node + side}) {
                if (other >= nodes || (other == node + 1 && other % side == 0)) continue;
                connect(node, other);
                connect(other, node);
            }
        p.bl.assign(n, 0.0);
        p.bu.assign(n, none);
        double rest = contradictory ? 1.0 : 0.0;
        for (Integer node = 1; node < nodes; ++node) {
            p.bl.push_back(choose(7) - 3.0);
            rest -= p.bl.back();
        }
        p.bl.push_back(rest);
        p.bu.insert(p.bu.end(), p.bl.begin() + n, p.bl.end());
        p.c.assign(n, 0.0);
        return p;
    }

private:
    std::mt19937 random_;
    bool whole_numbers_;
};

}  // namespace xel::test
