#include "linalg/dense/ql_iterations.hpp"

#include <algorithm>
#include <cmath>
#include <functional>

#include "frame/complex.hpp"
#include "frame/number_sort.hpp"
#include "linalg/factor/eigenpairs.hpp"
#include "linalg/kernels/rotations.hpp"

namespace xel {
namespace {

// Collects the rotations of a sweep, which come from right to left, and turns the columns of z by many at a time.
template <class T>
class ColumnTurns {
public:
    ColumnTurns(std::ptrdiff_t rows, const MatrixView<T>& z) : rows_(rows), z_(z) {}

    // Turns the columns i and i + 1.
    void add(Integer i, Rotation<double> rotation)
    {
        --begin_;
        c_[begin_] = rotation.c;
        s_[begin_] = -rotation.s;
        if (begin_ == 0) finish(i);
    }
    // i is the last column that was named.
    void finish(Integer i)
    {
        if (begin_ < most)
            rotate_neighbours(BackwardSequence, rows_, most - begin_, c_ + begin_, s_ + begin_, z_.from(0, i));
        begin_ = most;
    }

private:
    static constexpr Integer most = 128;

    std::ptrdiff_t rows_;
    MatrixView<T> z_;
    Integer begin_ = most;
    double c_[most], s_[most];
};

struct NoTurns {
    void add(Integer, Rotation<double>) {}
    void finish(Integer) {}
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

// One sweep over the rows l, ..., m. From here on e[k] couples the rows k and k + 1.
template <class Turns>
void sweep(Integer l, Integer m, double d[], double e[], Turns& turns)
{
    double p = d[m];
    Rotation<double> rotation{1.0, 0.0};
    for (Integer i = m - 1; i >= l; --i) {
        const auto [c, s] = rotation;
        const double g = c * e[i], h = c * p;
        if (std::fabs(p) >= std::fabs(e[i])) {
            // Both can be zero.
            const double t = e[i] == 0.0 ? 0.0 : e[i] / p, r = std::sqrt(t * t + 1.0);
            e[i + 1] = s * p * r;
            rotation = {1.0 / r, t / r};
        } else {
            const double t = p / e[i], r = std::sqrt(t * t + 1.0);
            e[i + 1] = s * e[i] * r;
            rotation = {t / r, 1.0 / r};
        }
        p = rotation.c * d[i] - rotation.s * g;
        d[i + 1] = h + rotation.s * (rotation.c * g + rotation.s * d[i]);
        turns.add(i, rotation);
    }
    turns.finish(l);
    e[l] = rotation.s * p;
    d[l] = rotation.c * p;
}

// Isolates the eigenvalues from the first place on and returns how many it found.
template <class Turns>
Integer isolate(Integer n, double accuracy, double d[], double e[], Turns turns)
{
    std::copy(e + 1, e + n, e);
    e[n - 1] = 0.0;

    double shift = 0.0, negligible = 0.0;
    std::ptrdiff_t iterations = 0;
    for (Integer l = 0; l < n; ++l) {
        negligible = std::max(negligible, accuracy * (std::fabs(d[l]) + std::fabs(e[l])));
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
    const Integer found = isolate(n, accuracy, d, e, NoTurns());
    insertion_sort(d, d + found, std::less<>());
    return found == n;
}

template <class T>
bool find_eigensystem(Integer n, double accuracy, double d[], double e[], const MatrixView<T>& z)
{
    if (isolate(n, accuracy, d, e, ColumnTurns<T>(n, z)) < n) return false;
    sort_eigenpairs(n, d, n, z);
    return true;
}

template bool find_eigensystem(Integer, double, double[], double[], const MatrixView<double>&);
template bool find_eigensystem(Integer, double, double[], double[], const MatrixView<Complex>&);

}  // namespace xel
