#!/usr/bin/env python3
"""Writes the approximation tables of the normal deviate, src/stats/basic/normal_tables.hpp."""
import pathlib

from mpmath import erfc, erfinv, exp, findroot, ln, mpf, sqrt

from special_tables import table


def central(square):
    """x / c where P(|X| <= x) = c, of c^2."""
    c = sqrt(square)
    return sqrt(2) * erfinv(c) / c


def tail(r):
    """x where P(X > x) = e^(-r^2/2)."""
    return findroot(lambda x: ln(erfc(x / sqrt(2)) / 2) + r * r / 2, sqrt(r * r - 2 * ln(r) - 1) if r > 3 else r - 0.8)


if __name__ == "__main__":
    text = "\n".join([
        table("deviate_over_within", "x / c where P(|X| <= x) = c, of c^2", central, 0, 0.5625, 6),
        table("deviate_beyond", "x where P(X > x) = e^(-r^2/2), near the middle", tail, 2, 4, 4),
        table("deviate_far_beyond", "The same, far out", tail, 4, 39, 7),
    ]).replace("constexpr Piecewise", "constexpr special::Piecewise")
    (pathlib.Path(__file__).parent.parent / "src/stats/basic/normal_tables.hpp").write_text(
        "// Written by tools/normal_deviate_tables.py.\n#pragma once\n\n#include \"special/piecewise.hpp\"\n\n"
        "// clang-format off\nnamespace xel::stats {\n\n" + text + "\n}  // namespace xel::stats\n")
