// Nonlinear programs of any size, whose structure stays the same.
#pragma once

#include "nonlinear_problem.hpp"

namespace xel::test {

// L. Luksan and J. Vlcek, Sparse and partially separable test problems, 1999, number 5.1: Rosenbrock's function
// chained, with equations that leave two degrees of freedom.
struct ChainedRosenbrock : NonlinearProblem {
    explicit ChainedRosenbrock(Integer size) : NonlinearProblem(size, size - 2, 0)
    {
        for (Integer i = 0; i < n - 2; ++i) {
            for (Integer j = i; j < i + 3; ++j) add(i, j);
            bound_row(i, 0, 0);
        }
        for (Integer j = 0; j < n; ++j) x[j] = j % 2 == 0 ? -1.2 : 1.0;
        objective = [this](const double v[], double g[]) {
            double sum = 0.0;
            std::fill_n(g, n, 0.0);
            for (Integer i = 0; i + 1 < n; ++i) {
                const double curve = v[i] * v[i] - v[i + 1];
                sum += 100 * curve * curve + (v[i] - 1) * (v[i] - 1);
                g[i] += 400 * curve * v[i] + 2 * (v[i] - 1);
                g[i + 1] -= 200 * curve;
            }
            return sum;
        };
        rows = [this](const double v[], double c[], const Derivative& set) {
            for (Integer k = 0; k < n - 2; ++k) {
                const double a = v[k], b = v[k + 1], d = v[k + 2], e = std::exp(a - b);
                c[k] = 3 * b * b * b + 2 * d - 5 + std::sin(b - d) * std::sin(b + d) + 4 * b - a * e - 3;
                set(k, k, -(1 + a) * e);
                set(k, k + 1, 9 * b * b + std::sin(2 * b) + 4 + a * e);
                set(k, k + 2, 2 - std::sin(2 * d));
            }
        };
    }
};

// A pendulum with friction is swung up with the least effort in 10 units of time, by a torque that is constant on each
// of 20 intervals. Angle and speed on every one of the steps are variables; the trapezoidal rule ties them together.
struct Pendulum : NonlinearProblem {
    static constexpr Integer levels = 20;

    explicit Pendulum(Integer steps, double strongest = 1.0)
        : NonlinearProblem(2 * steps + levels, steps - 1, steps - 1), steps(steps)
    {
        const double h = 10.0 / (steps - 1), pi = std::acos(-1.0);
        for (Integer k = 0; k < steps - 1; ++k) {
            // speed' = torque - sin(angle) - speed / 10, then angle' = speed
            for (const Integer j : {angle(k), angle(k + 1)}) add(k, j);
            add(k, speed(k), 1 - 0.05 * h);
            add(k, speed(k + 1), -1 - 0.05 * h);
            add(k, torque(k), h);
            add(steps - 1 + k, angle(k), 1);
            add(steps - 1 + k, angle(k + 1), -1);
            add(steps - 1 + k, speed(k), 0.5 * h);
            add(steps - 1 + k, speed(k + 1), 0.5 * h);
            bound_row(k, 0, 0);
            bound_row(steps - 1 + k, 0, 0);
        }
        for (Integer k = 0; k < steps; ++k) x[angle(k)] = pi * k / (steps - 1);
        for (Integer j = steps; j < steps + levels; ++j) bound(j, -strongest, strongest);
        for (const Integer j : {angle(0), speed(0), speed(steps - 1)}) bound(j, 0, 0);
        bound(angle(steps - 1), pi, pi);
        objective = [this](const double v[], double g[]) {
            double sum = 0.0;
            std::fill_n(g, objective_columns, 0.0);
            for (Integer j = this->steps; j < this->steps + levels; ++j) {
                sum += v[j] * v[j];
                g[j] = 2 * v[j];
            }
            return sum;
        };
        rows = [this, h](const double v[], double c[], const Derivative& set) {
            for (Integer k = 0; k + 1 < this->steps; ++k) {
                c[k] = -0.5 * h * (std::sin(v[angle(k)]) + std::sin(v[angle(k + 1)]));
                for (const Integer j : {angle(k), angle(k + 1)}) set(k, j, -0.5 * h * std::cos(v[j]));
            }
        };
        nonlinear_columns = steps;
        objective_columns = steps + levels;
    }

    const Integer steps;
    Integer angle(Integer k) const { return k; }
    Integer speed(Integer k) const { return levels + steps + k; }
    Integer torque(Integer k) const { return steps + k * levels / (steps - 1); }
};

// Brings an oscillator that excites itself to rest, at the least cost of its motion and of a bounded force.
struct Oscillator : NonlinearProblem {
    explicit Oscillator(Integer steps) : NonlinearProblem(3 * (steps + 1), 2 * steps, 0), h(5.0 / steps)
    {
        for (Integer k = 0; k < steps; ++k)
            for (Integer r = 0; r < 2; ++r) {
                for (Integer c = 0; c < 6; ++c) add(2 * k + r, 3 * k + c);
                bound_row(2 * k + r, 0, 0);
            }
        for (Integer k = 0; k <= steps; ++k) bound(3 * k + 2, -0.8, 1);
        bound(0, 0, 0);
        bound(1, 1, 1);
        objective = [this](const double v[], double g[]) {
            double sum = 0;
            for (Integer j = 0; j < n; ++j) {
                const double weight = j < 3 || j >= n - 3 ? 0.5 * h : h;
                sum += weight * v[j] * v[j];
                g[j] = 2 * weight * v[j];
            }
            return sum;
        };
        rows = [this](const double v[], double c[], const Derivative& set) {
            for (Integer i = 0; i < ncnln; ++i) {
                const Integer r = i % 2, first = 3 * (i / 2);
                c[i] = v[first + 3 + r] - v[first + r];
                for (const Integer at : {first, first + 3}) {
                    const double x = v[at], y = v[at + 1], sign = at == first ? -1 : 1;
                    c[i] -= 0.5 * h * (r == 0 ? y : (1 - x * x) * y - x + v[at + 2]);
                    set(i, at, (r == 0 ? sign : 0) - 0.5 * h * (r == 0 ? 0 : -2 * x * y - 1));
                    set(i, at + 1, (r == 1 ? sign : 0) - 0.5 * h * (r == 0 ? 1 : 1 - x * x));
                    set(i, at + 2, -0.5 * h * r);
                }
            }
        };
    }
    const double h;
};

// The surface of least area over the unit square, whose border is x^2 high at y = 0 and 1 and 0 and 1 at the sides. It
// must stay above a plate in the middle. Each square is cut into triangles along a diagonal.
struct MinimalSurface : NonlinearProblem {
    explicit MinimalSurface(Integer cells) : NonlinearProblem((cells + 1) * (cells + 1), 0, 1), cells(cells)
    {
        const Integer side = cells + 1;
        const double h = 1.0 / cells;
        for (Integer i = 0; i < side; ++i)
            for (Integer j = 0; j < side; ++j) {
                const Integer k = i * side + j;
                const double a = i * h, b = j * h;
                x[k] = a * a;
                if (i == 0 || j == 0 || i == cells || j == cells) bound(k, x[k], x[k]);
                else if (std::fabs(a - 0.5) <= 0.25 && std::fabs(b - 0.5) <= 0.25) bound(k, 1, none);
            }
        add(0, 0, 1);
        objective = [this, side, h](const double v[], double g[]) {
            double sum = 0.0;
            std::fill_n(g, n, 0.0);
            const auto triangle = [&](Integer corner, Integer a, Integer b) {
                const double da = (v[a] - v[corner]) / h, db = (v[b] - v[corner]) / h;
                const double root = std::sqrt(1 + da * da + db * db);
                sum += 0.5 * h * h * root;
                g[a] += 0.5 * h * da / root;
                g[b] += 0.5 * h * db / root;
                g[corner] -= 0.5 * h * (da + db) / root;
            };
            for (Integer i = 0; i < this->cells; ++i)
                for (Integer j = 0; j < this->cells; ++j) {
                    const Integer k = i * side + j;
                    triangle(k, k + 1, k + side);
                    triangle(k + side + 1, k + side, k + 1);
                }
            return sum;
        };
    }
    const Integer cells;
};

}  // namespace xel::test
