#include "linalg/dense/ql_iterations.hpp"

#include <algorithm>
#include <cmath>
#include <functional>

#include "frame/complex.hpp"
#include "frame/number_sort.hpp"
#include "linalg/factor/eigenpairs.hpp"
#include "linalg/factor/tridiagonal_range.hpp"
#include "linalg/kernels/rotations.hpp"

namespace xel {
namespace {

// Stands for the eigenvectors where only eigenvalues are wanted.
struct NoTurns {
    void begin(SequenceOption, Integer, Integer) {}
    void add(Integer, Rotation<double>) {}
};

// How far 0 lies above the eigenvalue of (0 e; e p) that is closer to it.
double distance_of_eigenvalue(double e, double p)
{
    if (std::fabs(p) < std::fabs(e)) {
        const double t = 0.5 * p / e, r = std::sqrt(t * t + 1.0);
        return e / (t >= 0.0 ? t + r : t - r);
    }
    const double q = 2.0 * e / p;
    return q * e / (1.0 + std::sqrt(q * q + 1.0));
}

// Turns (a, b) into (r, 0). The larger of cosine and sine is positive, which settles the signs of the eigenvectors.
Rotation<double> turn_onto_larger(double& a, double b)
{
    const bool b_is_larger = std::fabs(a) < std::fabs(b);
    const Rotation<double> rotation = turn_onto(a, b);
    if (!b_is_larger || rotation.s >= 0.0) return rotation;
    a = -a;
    return {-rotation.c, -rotation.s};
}

// One sweep over the rows l, ..., m. From here on e[k] couples the rows k and k + 1.
template <class Turns>
void sweep(Integer l, Integer m, double d[], double e[], Turns& turns)
{
    turns.begin(BackwardSequence, l, m);
    double p = d[m];
    Rotation<double> rotation{1.0, 0.0};
    for (Integer i = m - 1; i >= l; --i) {
        const auto [c, s] = rotation;
        const double g = c * e[i], h = c * p;
        rotation = turn_onto_larger(p, e[i]);
        e[i + 1] = s * p;
        p = rotation.c * d[i] - rotation.s * g;
        d[i + 1] = h + rotation.s * (rotation.c * g + rotation.s * d[i]);
        turns.add(i, {rotation.c, -rotation.s});
    }
    e[l] = rotation.s * p;
    d[l] = rotation.c * p;
}

// Isolates the eigenvalues from the first place on and returns how many it found.
template <class Turns>
Integer isolate(Integer n, double accuracy, double d[], double e[], Turns& turns)
{
    const TridiagonalInRange in_range(n, d, e + 1);
    std::copy(e + 1, e + n, e);
    e[n - 1] = 0.0;

    double shift = 0.0, negligible = 0.0;
    std::ptrdiff_t iterations = 0;
    for (Integer l = 0; l < n; ++l) {
        const double size = std::fabs(d[l]) + std::fabs(e[l]);
        if (!std::isfinite(size)) return l;
        negligible = std::max(negligible, accuracy * size);
        const auto coupled = [&](Integer k) { return !(std::fabs(e[k]) <= negligible); };
        Integer m = l;
        while (m < n - 1 && coupled(m)) ++m;

        while (l < m && coupled(l)) {
            const double distance = distance_of_eigenvalue(e[l], d[l + 1] - d[l]), move = d[l] - distance;
            // Nothing converges once there is a NaN.
            if (iterations++ == most_iterations(n) || std::isnan(move)) return l;
            d[l] = distance;
            for (Integer k = l + 1; k < n; ++k) d[k] -= move;
            shift += move;
            sweep(l, m, d, e, turns);
        }
        d[l] += shift;
    }
    return n;
}

}  // namespace

bool find_eigenvalues(Integer n, double accuracy, double d[], double e[])
{
    NoTurns turns;
    const Integer found = isolate(n, accuracy, d, e, turns);
    insertion_sort(d, d + found, std::less<>());
    return found == n;
}

template <class T>
bool find_eigensystem(Integer n, double accuracy, double d[], double e[], const MatrixView<T>& z)
{
    ColumnTurns<T> turns(n, z);
    const Integer found = isolate(n, accuracy, d, e, turns);
    turns.flush();
    if (found < n) return false;
    sort_eigenpairs(n, d, n, z);
    return true;
}

template bool find_eigensystem(Integer, double, double[], double[], const MatrixView<double>&);
template bool find_eigensystem(Integer, double, double[], double[], const MatrixView<Complex>&);

}  // namespace xel
