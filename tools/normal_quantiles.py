#!/usr/bin/env python3
"""Prints the table of src/random/standard_normal.cpp: the normal quantiles at 1 - 2^-(k+1), k = 0..40."""
from mpmath import erfc, findroot, log, mp, mpf, sqrt

mp.dps = 40
for k in range(41):
    tail = mpf(2) ** -(k + 1)
    x = findroot(lambda x: log(erfc(x / sqrt(2)) / 2) - log(tail), sqrt(2 * k * log(2)) * 0.9) if k else mpf(0)
    print(mp.nstr(x, 20, strip_zeros=False), end=",\n" if k % 5 == 4 else ", ")
