#!/usr/bin/env python3
"""Writes the tables of the quadrature rules, src/quadrature/*_tables.hpp: quadrature_rules.py [table...]

All is computed in 50 digits. Symmetric rules are written from the outermost node to the centre. A new table needs a
function that yields its lines, and an entry in `tables`.
"""
import pathlib
import sys

from mpmath import cos, exp, fprod, fsum, lu_solve, matrix, mp, mpf, pi, sqrt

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


def gauss_of_weight(diagonal, off_diagonal, mass):
    """Nodes, in ascending order, and weights of the Gauss rule of a weight function with the given integral.

    diagonal and off_diagonal: of the matrix that multiplies its orthonormal polynomials by x.
    """
    n = len(diagonal)
    multiplication = matrix(n)
    for i in range(n):
        multiplication[i, i] = diagonal[i]
    for i in range(n - 1):
        multiplication[i, i + 1] = multiplication[i + 1, i] = off_diagonal[i]
    nodes = sorted(mp.eigsy(multiplication, eigvals_only=True))

    def weight(x):
        before, p = mpf(0), 1 / sqrt(mass)
        squares = p * p
        for i in range(n - 1):
            step = (x - diagonal[i]) * p - (off_diagonal[i - 1] * before if i else 0)
            before, p = p, step / off_diagonal[i]
            squares += p * p
        return 1 / squares

    return nodes, [weight(x) for x in nodes]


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


def gauss_rules_tables():
    counts = 1, 2, 3, 4, 5, 6, 8, 10, 12, 14, 16, 20, 24, 32, 48, 64
    legendre_rules, hermite_rules, laguerre_rules = [], [], []
    for n in counts:
        nodes, weights = gauss(n)
        legendre_rules += list(zip(nodes, weights))[:(n + 1) // 2]
        nodes, weights = gauss_of_weight([mpf(0)] * n, [sqrt(mpf(k) / 2) for k in range(1, n)], sqrt(pi))
        if n % 2:
            nodes[n // 2] = mpf(0)
        hermite_rules += reversed([(x, w * exp(x * x)) for x, w in zip(nodes, weights)][n // 2:])
        nodes, weights = gauss_of_weight([mpf(2 * k + 1) for k in range(n)], [mpf(k) for k in range(1, n)], mpf(1))
        laguerre_rules += [(x, w * exp(x)) for x, w in zip(nodes, weights)]
    yield f"inline constexpr Integer stored_counts[] = {{{', '.join(map(str, counts))}}};"
    for comment, name, rules in (
            ("For each count the nodes >= 0, in descending order.", "legendre_rules", legendre_rules),
            ("The same, with the weights times exp(x^2).", "hermite_rules", hermite_rules),
            ("For each count all nodes, in ascending order, with the weights times exp(x).", "laguerre_rules",
             laguerre_rules)):
        yield from ("", f"// {comment}", f"inline constexpr RulePoint {name}[{len(rules)}] = {{")
        yield from constants([value for point in rules for value in point])
        yield "};"


def nested_rules_tables():
    nodes, created, entries = gauss(3)[0], [], []
    while True:
        weights = dict(zip(nodes, interpolatory_weights(nodes)))
        entries += [weights[x] for x in created]
        for x in nodes[:len(nodes) // 2]:
            if x not in created:
                created.append(x)
                entries += [x, weights[x]]
        entries.append(weights[mpf(0)])
        if len(nodes) == 255:
            break
        nodes = extended(nodes)
    yield f"inline constexpr double nested_rules[{len(entries)}] = {{"
    yield from constants(entries)
    yield "};"


# The header that each table needs, and its lines.
tables = {
    "gauss_kronrod": ("quadrature/gauss_kronrod.hpp", gauss_kronrod_tables),
    "chebyshev": (None, chebyshev_tables),
    "gauss_rules": ("quadrature/gauss_rules.hpp", gauss_rules_tables),
    "nested_rules": (None, nested_rules_tables),
}

for name in sys.argv[1:] or tables:
    header, lines = tables[name]
    path = pathlib.Path(__file__).parent.parent / "src/quadrature" / f"{name}_tables.hpp"
    path.write_text("// Written by tools/quadrature_rules.py.\n#pragma once\n\n" +
                    (f'#include "{header}"\n\n' if header else "") +
                    "// clang-format off\nnamespace xel::quadrature {\n\n" + "\n".join(lines()) +
                    "\n\n}  // namespace xel::quadrature\n")
