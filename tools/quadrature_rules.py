#!/usr/bin/env python3
"""Writes the tables of the quadrature rules, src/quadrature/*_tables.hpp: quadrature_rules.py [table...]

All is computed in 50 digits. Symmetric rules are written from the outermost node to the centre. A new table needs a
function that yields its lines, and an entry in `tables`.
"""
import pathlib
import sys

from mpmath import cos, fprod, fsum, lu_solve, matrix, mp, mpf, pi

mp.dps = 50


def legendre(n, x):
    """The Legendre polynomials of degree 0 .. n at x."""
    p = [mpf(1), x]
    for k in range(1, n):
        p.append(((2 * k + 1) * x * p[k] - k * p[k - 1]) / (k + 1))
    return p[:n + 1]


def gauss(n):
    """Nodes, in descending order, and weights of the n-point Gauss-Legendre rule."""
    nodes, weights = [], []
    for i in range(1, n + 1):
        x = cos(pi * (4 * i - 1) / (4 * n + 2))
        for _ in range(7):
            p = legendre(n, x)
            slope = n * (p[n - 1] - x * p[n]) / (1 - x * x)
            x -= p[n] / slope
        nodes.append(x if 2 * i != n + 1 else mpf(0))
        weights.append(2 / ((1 - x * x) * slope ** 2))
    return nodes, weights


def extended(nodes):
    """The n + 1 further nodes that do most for the n given symmetric ones: one in each gap, all with the old ones.

    The polynomial E that vanishes at them is orthogonal, with the old nodes' polynomial as a weight, to all lower ones.
    """
    n = len(nodes)
    degrees = range((n + 1) % 2, n + 1, 2)  # of E's terms below the leading one, in Legendre polynomials
    points, weights = gauss(3 * n // 2 + 2)
    sampled = [(w * fprod(x - t for t in nodes), legendre(n + 1, x)) for x, w in zip(points, weights)]
    tests = range(1, n + 1, 2)  # for even polynomials the condition holds by symmetry

    def product(i, j):
        return fsum(w * p[i] * p[j] for w, p in sampled)

    system = matrix([[product(i, j) for j in degrees] for i in tests])
    terms = lu_solve(system, matrix([-product(i, n + 1) for i in tests]))

    def e(x):
        p = legendre(n + 1, x)
        return p[n + 1] + fsum(c * p[j] for c, j in zip(terms, degrees))

    added = [mp.findroot(e, gap, solver="anderson")
             for gap in zip([mpf(1), *nodes], [*nodes, mpf(-1)])]
    return sorted([*nodes, *(x if abs(x) > mpf(10) ** -40 else mpf(0) for x in added)], reverse=True)


def interpolatory_weights(nodes):
    """The weights that integrate the interpolating polynomial on [-1, 1]."""
    points, weights = gauss(len(nodes) // 2 + 1)
    return [fsum(w * fprod((x - t) / (s - t) for t in nodes if t != s) for x, w in zip(points, weights))
            for s in nodes]


def constants(values, per_line=4):
    """The values as lines of an initialiser, to 21 digits."""
    texts = [mp.nstr(mpf(v), 21, min_fixed=-5) for v in values]
    for i in range(0, len(texts), per_line):
        yield "    " + ", ".join(texts[i:i + per_line]) + ","


def gauss_kronrod_tables():
    for n in (7, 10, 30):
        nodes, weights = gauss(n)
        all_nodes = extended(nodes)
        columns = all_nodes, interpolatory_weights(all_nodes), [weights[i // 2] if i % 2 else 0 for i in range(n + 1)]
        yield f"inline constexpr KronrodPair<{2 * n + 1}> kronrod_{2 * n + 1}{{"
        for values in columns:
            yield from ("{", *constants(values[:n + 1]), "},")
        yield "};"


def chebyshev_tables():
    yield from ("// cos(k pi / 24), k = 0 .. 12.", "inline constexpr double cosines[13] = {")
    yield from constants([1, *(cos(k * pi / 24) for k in range(1, 12)), 0])
    yield "};"


# The header that each table needs, and its lines.
tables = {"gauss_kronrod": ("quadrature/gauss_kronrod.hpp", gauss_kronrod_tables), "chebyshev": (None, chebyshev_tables)}

for name in sys.argv[1:] or tables:
    header, lines = tables[name]
    path = pathlib.Path(__file__).parent.parent / "src/quadrature" / f"{name}_tables.hpp"
    path.write_text("// Written by tools/quadrature_rules.py.\n#pragma once\n\n" +
                    (f'#include "{header}"\n\n' if header else "") +
                    "// clang-format off\nnamespace xel {\n\n" + "\n".join(lines()) + "\n\n}  // namespace xel\n")
