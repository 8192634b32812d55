#!/usr/bin/env python3
"""Writes tests/special/complex_bessel_references.inc: Bessel and Airy functions of complex argument, to 31 digits.

The modified functions I and K come from a grid of orders and moduli on both sides of every seam between the methods;
the other functions from points all over the plane. A line is {function, order, {z}, {value}}.
"""
import pathlib
import random
from math import inf, nextafter

from mpmath import (airyai, arg, besselj, bessely, cos, exp, expjpi, fabs, floor, hankel1, hankel2, mp, mpc, mpf, pi,
                    rgamma, sin, sqrt)

mp.dps = 40
random.seed(1)

ORDERS = [0, 1 / 3, 0.5, 1, 4.7, 13, 60.25, 85.9, 86.5, 100, 300.75, 1000]
MODULI = [1e-280, 1e-7, 0.7, 1.9, 2.1, 12, 21.7, 21.9, 50, 85, 87, 610, 25000]  # not near a zero on the imaginary axis
ANGLES = [0, 0.6, 1.045, 1.05, 1.5, 2]  # the seam of the uniform expansions is at pi/3; 2 stands for the imaginary axis


def first_kind(v, z):
    """I by its power series; the caller has set the digits that cancel."""
    square = z * z / 4
    term = total = mpf(1)
    k = 0
    while k < fabs(z) / 2 or fabs(term) > mp.eps * fabs(total):
        k += 1
        term *= square / (k * (v + k))
        total += term
    return (z / 2) ** v * rgamma(v + 1) * total


def far_pair(v, z):
    """I and K by Hankel's expansion, where its smallest term is small enough."""
    plain = alternating = term = mpf(1)
    k = 0
    while fabs(term) > mp.eps:
        k += 1
        factor = (4 * v * v - (2 * k - 1) ** 2) / (8 * k * z)
        assert fabs(factor) < 1
        term *= factor
        plain += term
        alternating += (-1) ** k * term
    side = -1 if z.imag < 0 else 1
    first = exp(z) * alternating + side * 1j * expjpi(side * v) * exp(-z) * plain
    return first / sqrt(2 * pi * z), sqrt(pi / (2 * z)) * exp(-z) * plain


def modified_pair(v, z):
    """I and K for Re z >= 0."""
    size = fabs(z)
    if size < 300 or v > 0.7 * size:
        with mp.workdps(60 + int(size)):
            first = first_kind(v, z)
        # An integer order is the limit of its neighbours, whose difference cancels.
        with mp.workdps(130 + int(size)):
            near = v + mpf(10) ** -45 if v == floor(v) else v
            second = pi / 2 * (first_kind(-near, z) - first_kind(near, z)) / sin(pi * near)
        return first, second
    with mp.workdps(80 + int(v * v / size)):
        fraction = v - floor(v)
        before, current = far_pair(fraction, z), far_pair(fraction + 1, z)
        for k in range(1, int(v - fraction) + 1):
            factor = 2 * (fraction + k) / z
            following = (before[0] - factor * current[0], before[1] + factor * current[1])
            before, current = current, following
        return before


def line(name, order, z, value):
    parts = [part if fabs(part) > 1e-40 * fabs(value) else mpf(0) for part in (value.real, value.imag)]
    number = ", ".join(mp.nstr(part, 31, strip_zeros=True) + "L" for part in parts)
    return f'{{"{name}", {float(order)!r}, {{{float(z.real)!r}, {float(z.imag)!r}}}, {{{number}}}}},\n'


def on_the_grid():
    for order in ORDERS:
        for modulus in MODULI:
            for angle in random.sample(ANGLES, 2):
                z = mpc(0, modulus) if angle == 2 else mpc(float(modulus * cos(angle)), float(modulus * sin(angle)))
                v = mpf(order)
                (first, second), (next_first, next_second) = modified_pair(v, z), modified_pair(v + 1, z)
                assert fabs(z * (first * next_second + next_first * second) - 1) < mpf(10) ** -33
                first *= exp(-z.real)
                second *= exp(z)
                if fabs(first) > 1e-300:
                    yield line("I", order, z, first)
                if fabs(second) < 1e300:
                    yield line("K", order, z, second)
    # Beside the end of the factorials.
    yield line("I", 169.5, mpc(22.5, 0), first_kind(mpf(169.5), mpc(22.5, 0)) * exp(-22.5))


def over_the_plane():
    functions = {"J": besselj, "Y": bessely, "H1": hankel1, "H2": hankel2}
    for name, f in functions.items():
        for order in (0, 0.5, 2, 11.3, 90.25):
            for _ in range(4):
                z = mpc(random.uniform(-30, 30), random.uniform(-30, 30))
                yield line(name, order, z, f(order, z))
            for x in (-7.25, 19.5):
                yield line(name, order, mpc(x, 0), mpc(f(order, mpc(x, 0))))
    # Half a turn from the imaginary axis of K, beyond the seam at 86, where an expansion alone loses digits.
    yield line("H2", 26.5, mpc(-94.875, 0), hankel2(26.5, mpc(-94.875, 0)))
    for name, derivative in (("Ai", 0), ("Ai'", 1)):
        for z in ([mpc(random.uniform(-12, 12), random.uniform(-12, 12)) for _ in range(12)] +
                  [mpc(x, 0) for x in (-80.3, -6.5, -0.9, 0.3, 1.5, 100)] + [mpc(0.3, 0.4), mpc(-0.6, -0.6)]):
            yield line(name, 0, z, mpc(airyai(z, derivative=derivative)))


if __name__ == "__main__":
    pathlib.Path(__file__).parent.parent.joinpath("tests/special/complex_bessel_references.inc").write_text(
        "".join(on_the_grid()) + "".join(over_the_plane()))
