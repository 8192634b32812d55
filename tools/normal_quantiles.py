#!/usr/bin/env python3
"""Writes the table behind normal deviates, src/random/normal_quantiles.hpp."""
import pathlib

from mpmath import erfc, findroot, log, mp, mpf, sqrt

mp.dps = 40


def quantile(k):
    """x where P(|X| > x) = 2^-k."""
    return findroot(lambda x: log(erfc(x / sqrt(2))) + k * log(2), sqrt(2 * k * log(2)) * 0.9) if k else mpf(0)


numbers = [mp.nstr(quantile(k), 20, strip_zeros=False) for k in range(41)]
rows = ",\n    ".join(", ".join(numbers[i:i + 5]) for i in range(0, 41, 5))
(pathlib.Path(__file__).parent.parent / "src/random/normal_quantiles.hpp").write_text(
    "// Written by tools/normal_quantiles.py.\n#pragma once\n\n// clang-format off\nnamespace xel::random {\n\n"
    "// A deviate's absolute value lies between the elements k - 1 and k with probability 2^-k.\n"
    "constexpr double quantile[] = {\n    " + rows + "\n};\n\n}  // namespace xel::random\n")
