// Orthogonal matrices of order 2 or 3 that act on neighbouring lines of a matrix, each a line further on than the one
// before. What lies far from the place where they arise gets a whole chain at once: then a line is read only once for
// all that act on it.
#pragma once

#include <cmath>
#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"

namespace xel {

template <int order>
struct Turn {
    double at[order][order];

    // The same turn for the lines in reverse.
    Turn reversed() const
    {
        Turn result;
        for (int i = 0; i < order; ++i)
            for (int j = 0; j < order; ++j) result.at[i][j] = at[order - 1 - i][order - 1 - j];
        return result;
    }
};

template <int order>
constexpr Turn<order> no_turn()
{
    Turn<order> identity{};
    for (int i = 0; i < order; ++i) identity.at[i][i] = 1.0;
    return identity;
}

template <int order>
bool is_zero(const double (&u)[order])
{
    for (const double x : u)
        if (x != 0.0) return false;
    return true;
}

// The reflection that takes u to (-r, 0, ...), where r is its length with the sign of its first element; no turn for
// zeros.
template <int order>
Turn<order> reflection_of(const double (&u)[order])
{
    double size = 0.0;
    for (const double x : u) size += std::fabs(x);
    if (size == 0.0) return no_turn<order>();

    double direction[order], squares = 0.0;
    for (int i = 0; i < order; ++i) {
        direction[i] = u[i] / size;
        squares += direction[i] * direction[i];
    }
    const double r = direction[0] < 0.0 ? -std::sqrt(squares) : std::sqrt(squares);
    for (double& x : direction) x /= r;

    Turn<order> h = no_turn<order>();
    for (int i = 0; i < order; ++i) h.at[0][i] = h.at[i][0] = -direction[i];
    for (int i = 1; i < order; ++i)
        for (int j = 1; j < order; ++j) h.at[i][j] -= direction[i] * direction[j] / (1.0 + direction[0]);
    return h;
}

// Turns the first rows of a in some columns.
template <int order>
void turn_rows(const Turn<order>& turn, std::ptrdiff_t columns, const MatrixView<double>& a)
{
    for (std::ptrdiff_t j = 0; j < columns; ++j) {
        double x[order];
        for (int i = 0; i < order; ++i) x[i] = a(i, j);
        for (int i = 0; i < order; ++i) {
            double sum = turn.at[i][0] * x[0];
            for (int k = 1; k < order; ++k) sum += turn.at[i][k] * x[k];
            a(i, j) = sum;
        }
    }
}

template <int order>
struct TurnChain {
    static constexpr int most = 32;
    int count = 0;
    bool acts = false;  // not all of them are the identity
    Turn<order> turns[most];

    void add(const Turn<order>& turn)
    {
        acts = true;
        turns[count++] = turn;
    }
    void add_identity() { turns[count++] = no_turn<order>(); }
};

// The first turn acts on the first rows of a, the second one begins with its second row, and so on.
template <int order>
void turn_rows(const TurnChain<order>& chain, std::ptrdiff_t columns, const MatrixView<double>& a);

// What turn_rows takes to turn the columns of a from (i, j) on, or its rows or columns in reverse, the one of (i, j)
// first.
inline MatrixView<double> columns_from(const MatrixView<double>& a, std::ptrdiff_t i, std::ptrdiff_t j)
{
    return a.from(i, j).transposed();
}
inline MatrixView<double> rows_back_from(const MatrixView<double>& a, std::ptrdiff_t i, std::ptrdiff_t j)
{
    return {&a(i, j), -a.down, a.across};
}
inline MatrixView<double> columns_back_from(const MatrixView<double>& a, std::ptrdiff_t i, std::ptrdiff_t j)
{
    return {&a(i, j), -a.across, a.down};
}

}  // namespace xel
