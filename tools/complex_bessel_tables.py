#!/usr/bin/env python3
"""Writes src/special/complex_bessel_tables.hpp: the series behind the Bessel functions of complex argument.

The uniform expansions for large order (DLMF 10.20 and 10.41) are built from exact fractions. With v = 1 - t^2 and
w = sqrt(v), zeta^(3/2) = w^3 (3/2) sum v^i / (2i + 3); the coefficient functions A_k and B_k are sums of negative powers
of w that cancel at the turning point v = 0. That they do to the last one proves the expansion right; it costs as many
terms of the series, hence `SPARE`.
"""
import pathlib
from fractions import Fraction
from math import factorial, prod

from mpmath import cbrt, mp, mpf, rgamma, taylor

mp.dps = 60
DEBYE_TERMS = 15
AIRY_ORDERS = 7  # of A_k and B_k
TERMS = 30
SPARE = 40
LENGTH = TERMS + SPARE


def next_debye(u):
    """u_(k+1) from u_k, polynomials as {power: coefficient}."""
    result = {}
    for power, c in u.items():
        result[power + 1] = result.get(power + 1, 0) + c * (Fraction(power, 2) + Fraction(1, 8 * (power + 1)))
        result[power + 3] = result.get(power + 3, 0) - c * (Fraction(power, 2) + Fraction(5, 8 * (power + 3)))
    return result


debye = [{0: Fraction(1)}]
while len(debye) < DEBYE_TERMS:
    debye.append(next_debye(debye[-1]))

airy_lambda = [Fraction(prod(range(2 * k + 1, 6 * k, 2)), factorial(k) * 144 ** k) for k in range(DEBYE_TERMS - 1)]
airy_mu = [-Fraction(6 * k + 1, 6 * k - 1) * c for k, c in enumerate(airy_lambda)]


def power(series, exponent):
    """A series that begins with 1, to a fractional power."""
    result = [Fraction(1)]
    for n in range(1, LENGTH):
        result.append(sum((exponent * k - (n - k)) * series[k] * result[n - k] for k in range(1, n + 1)) / n)
    return result


cube = [Fraction(3, 2 * i + 3) for i in range(LENGTH)]  # 2 zeta^(3/2) / w^3


def coefficient_function(order, constants, extra_root):
    """sum_s constants_s zeta^(-3s/2) u_(order - s)(1/w), times (2 zeta)^(-1/2) where extra_root."""
    result = [Fraction(0)] * TERMS
    negative = {}
    for s in range(order + 1):
        factor = power(cube, Fraction(-s) - (Fraction(1, 3) if extra_root else 0))
        for p, c in debye[order - s].items():
            start = -(3 * s + p + extra_root)
            assert start % 2 == 0
            for i, f in enumerate(factor):
                at = start // 2 + i
                term = 2 ** s * constants[s] * c * f
                if at < 0:
                    negative[at] = negative.get(at, 0) + term
                elif at < TERMS:
                    result[at] += term
    assert not any(negative.values())
    return result


def number(x):
    x = mpf(x.numerator) / x.denominator if isinstance(x, Fraction) else x
    return mp.nstr(x, 20, min_fixed=0, max_fixed=0)


def lines(values, indent):
    return f",\n{indent}".join(", ".join(number(v) for v in values[i:i + 4]) for i in range(0, len(values), 4))


def table(name, values):
    return f"inline constexpr double {name}[{len(values)}] = {{\n    {lines(values, '    ')}}};\n"


def table_of_rows(name, rows):
    text = "".join("    {" + lines(row, "     ") + "},\n" for row in rows)
    return f"inline constexpr double {name}[{len(rows)}][{len(rows[0])}] = {{\n{text}}};\n"


if __name__ == "__main__":
    a = [coefficient_function(2 * k, airy_mu, 0) for k in range(AIRY_ORDERS)]
    b = [[-cbrt(2) * c.numerator / c.denominator for c in coefficient_function(2 * k + 1, airy_lambda, 1)]
         for k in range(AIRY_ORDERS)]
    zeta = [c.numerator / cbrt(4) / c.denominator for c in power(cube, Fraction(2, 3))[:TERMS]]
    gamma = taylor(rgamma, 1, 25)
    text = "\n".join([
        "// The Debye polynomials u_0, u_1, ... one after another: u_k(p) / p^k in rising powers of p^2.",
        table("debye_polynomials", [u[p] for u in debye for p in sorted(u)]),
        "// The asymptotic series of the Airy function, in powers of zeta^(-3/2), and of its derivative.",
        table("airy_lambda", airy_lambda) + table("airy_mu", airy_mu),
        "// zeta / v in powers of v = 1 - t^2.",
        table("zeta_over_v", zeta),
        "// The coefficient functions A_k and B_k of the expansion in Airy functions, in powers of v.",
        table_of_rows("airy_a", a) + table_of_rows("airy_b", b),
        "// 1 / Gamma(1 + d) for |d| <= 1/2: its even part, and its odd part over d, in powers of d^2.",
        table("reciprocal_gamma_even", gamma[0:24:2]) + table("reciprocal_gamma_odd", gamma[1:24:2]),
    ])
    pathlib.Path(__file__).parent.parent.joinpath("src/special/complex_bessel_tables.hpp").write_text(
        "// Written by tools/complex_bessel_tables.py.\n#pragma once\n\n// clang-format off\n"
        "namespace xel::special {\n\n" + text + "\n}  // namespace xel::special\n")
