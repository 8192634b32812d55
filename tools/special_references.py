#!/usr/bin/env python3
"""Writes tests/special/references.inc: values of the special functions, to 33 digits.

A line is {"function", {arguments}, value, size}. The error of a computed value counts in units in the last place of its
size: the value itself, or the amplitude of the wave around a zero.

A new function needs an entry in `functions`, with arguments on both sides of every seam between its methods, and one in
references_test.cpp. Put it at the end, so that the random arguments of those before it stay as they are.
"""
import math
import pathlib
import random

from mpmath import (acosh, airyai, airybi, asinh, atanh, bei, ber, besseli, besselj, besselk, bessely, binomial, ci,
                    cosh, cot, e1, ellipfun, elliprc, elliprd, elliprf, elliprj, erf, erfc, exp, expjpi, factorial, ff,
                    findroot, fresnelc, fresnels, gamma, jtheta, kei, ker, log, log1p, loggamma, mp, mpc, mpf, ncdf, pi,
                    polygamma, psi, re, si, sinh, sqrt, tan, tanh)

mp.dps = 50
random.seed(1)


def seams(*points):
    """Each point and its neighbours."""
    return [y for x in points for y in (math.nextafter(x, -math.inf), x, math.nextafter(x, math.inf))]


def spread(lower, upper, n):
    return [random.uniform(lower, upper) for _ in range(n)]


def scales(lower, upper, n):
    """Points that spread evenly over the orders of magnitude."""
    return [math.exp(random.uniform(math.log(lower), math.log(upper))) for _ in range(n)]


def both_signs(points):
    return [s * x for x in points for s in (1, -1)]


def bessel_amplitude(order, from_x):
    """The modulus of J + iY once the wave has begun."""
    return lambda x: sqrt(besselj(order, x) ** 2 + bessely(order, x) ** 2) if abs(x) > from_x else 0


def airy_amplitude(derivative):
    return lambda x: (sqrt(airyai(x, derivative=derivative) ** 2 + airybi(x, derivative=derivative) ** 2)
                      if x < 0 else 0)


def bessel_zero(a, s, mode):
    """Newton's method from McMahon's first term may miss the zero wanted: count sign changes instead."""
    f = {1: lambda x: besselj(a, x), 2: lambda x: bessely(a, x),
         3: lambda x: a / x * besselj(a, x) - besselj(a + 1, x),
         4: lambda x: a / x * bessely(a, x) - bessely(a + 1, x)}
    f = f[int(mode)]
    with mp.workdps(20):
        step = mpf("0.3")
        x = max(a, mpf(10) ** -8)
        found = 1 if a == 0 and mode == 3 else 0  # at 0
        while True:
            if f(x) * f(x + step) <= 0:
                found += 1
                if found == s:
                    break
            x += step
        start = findroot(f, (x, x + step), solver="anderson")
    return findroot(f, start)


def lower_gamma_ratio(a, x):
    """P(a, x) by its power series, whose terms are positive, with digits to spare for 1 - P."""
    with mp.workdps(450):
        total = term = mpf(1)
        n = 0
        while term > total * mpf(10) ** -440:
            n += 1
            term *= x / (a + n)
            total += term
        return total * x ** a * exp(-x) / gamma(a + 1)


def upper_gamma_ratio(a, x):
    with mp.workdps(450):
        return 1 - lower_gamma_ratio(a, x)


def complex_polygamma(x, y, k):
    z = mpc(x, y)
    if k == 0 and x < 0:
        return psi(0, 1 - z) - pi * cot(pi * z)  # near the real axis mpmath 1.2 finds no end
    return polygamma(int(k), z)


def polygamma_size(x, k):
    return abs(polygamma(int(k), 1 - x)) if x < 0 else 0


def kelvin_amplitude(function, angle, from_x):
    """The modulus of ber + i bei or ker + i kei once the wave has begun."""
    return lambda x: abs(function(0, x * expjpi(angle))) if abs(x) > from_x else 0


def principal_rj_terms(x, y, z, r):
    """The terms whose difference is the principal value."""
    return 3 * elliprf(x, y, z) / (sorted([x, y, z])[1] - r) if r < 0 else 0


def jacobi(name, part):
    return lambda x, y, m: getattr(ellipfun(name, mpc(x, y), m=m), part)


def jacobi_size(name):
    """The value, and what a rounding error of the argument makes of it near a pole."""
    def size(x, y, m):
        sn, cn, dn = (ellipfun(n, mpc(x, y), m=m) for n in ("sn", "cn", "dn"))
        value, slope = {"sn": (sn, cn * dn), "cn": (cn, sn * dn), "dn": (dn, m * sn * cn)}[name]
        return abs(value) + abs(mpc(x, y) * slope)
    return size


def theta(k, x, q):
    return jtheta(int(k) or 4, pi * x, q)


def theta_size(k, x, q):
    """The value, times the exponent by which it lies below the largest, since that exponent is rounded."""
    value = abs(theta(k, x, q))
    return value * (1 + log(jtheta(3, 0, q) / value))


def second_kind(x, y, k, a, b):
    """By Carlson's integrals, on the right side of the cuts along the imaginary axis."""
    z = mpc(x + mpf(10) ** -80, y)
    arguments = 1, 1 + (k * z) ** 2, 1 + z * z
    return a * z * elliprf(*arguments) + (b - a) * z ** 3 * elliprd(*arguments) / 3


def legendre(mode, x, m, n):
    """By derivatives of the power series in (1 - x)/2."""
    with mp.workdps(200):
        a, n = int(abs(m)), int(n)
        series = sum(binomial(n, k) * binomial(n + k, k) * (-1) ** k * ff(k, a) * ((1 - x) / 2) ** (k - a)
                     for k in range(a, n + 1))
        value = (1 - x * x) ** (mpf(a) / 2) * series / (-2) ** a
        ratio = factorial(n + a) / factorial(n - a)
        return value * sqrt((n + mpf("0.5")) / ratio) if mode == 2 else value / ratio if m < 0 else value


def legendre_size(mode, x, m, n):
    """The amplitude of the wave between -1 and 1, roughly."""
    ratio = factorial(n + abs(m)) / factorial(n - abs(m))
    return 1 if mode == 2 else (sqrt(ratio) if m >= 0 else 1 / sqrt(ratio)) / sqrt(n + 1)


polygamma_orders = [(x, k) for k in range(7) for x in
                    scales(1e-3, 50, 6) +
                    [1e-20, 0.75, 1.0, 1.4616321, 8.0, 15.5, 1e3, 1e12, -0.3, -1.5000001, -7.25, -2000.125]]
polygamma_orders += [(-5.176440882928134, 5)]
complex_points = [(x, y, k) for k in range(5) for x, y in
                  [(1, 0), (0.5, 0.5), (-0.5, 0.3), (100, 100), (-3.7, 0), (-3.7, 1e-3), (-6.25, 2), (-2.5, -9),
                   (-0.1, 60), (-40.2, 12), (0, 12), (0, -0.01), (14, 3), (1e-5, 1e-7), (-2.000001, 1e-7)]]
gamma_pairs = [(3, 1e-8), (5, 1), (2, 3), (0.5, 0.2), (0.1, 0.05), (1e-8, 0.7), (0.3, 1.5), (1.7, 1.5), (1e-8, 1.0),
               (0.4, 1.0), (1.2, 1.0), (0.7, 0.75), (3, 2.5), (12, 11), (0.01, 100), (30, 1e-5), (20, 14), (20, 13.9),
               (20, 28), (20, 28.1), (19.9, 20), (20, 20), (100, 100), (100, 69), (99, 150),
               (101, 150), (1000, 1010), (1000, 950), (1000, 650), (1e5, 1.001e5), (150, 20), (90, 300), (0.75, 0.01),
               (8, 1e-20), (10, 1e-18), (15, 1e-18)]
zero_cases = [(a, s, mode) for mode in (1, 2, 3, 4) for a, s in
              [(0, 1), (0, 7), (1e-6, 1), (0.1, 1), (0.3, 2), (0.5, 1), (1, 1), (2.7, 1), (3, 1), (3.3, 1),
               (3.3, 2), (10, 1), (10, 22), (10, 23), (57.25, 3)] if (a, s, mode) != (0, 1, 3)]

jacobi_points = [(x, y, m) for m in (0, 1e-20, 1e-3, 0.5, 0.99, 1) for x, y in
                 [(0.3, 0), (-1.7, 0.4), (2.5, -2.1), (1, 15), (1e-8, 1e-9), (5.5, 1.5), (0.7, -23.5)]]
theta_points = [(k, x, q) for k in range(5) for x, q in
                [(0.2, 1e-10), (0.45, 0.04), (-0.8, 0.0432139182637), (0.3, 0.0432139182638), (2.2, 0.05), (1e-9, 0.3),
                 (0.4999, 0.6), (-3.3, 0.8), (0.15, 0.93), (1e6 + 0.25, 0.5)]] + [(2, 3e-4, 0.99999)]
second_kind_points = [(x, y, k, a, b) for k in (0, 1e-4, 0.3, 0.5, 1, 1.5, 40) for x, y, a, b in
                      [(0.3, 0.2, 1, 2), (2, -3, 1, -0.5), (1e-9, 1e-9, 3, 2), (50, 7, 1, 0), (0, 0.7, 1, 1.5),
                       (0, 2, 1, 2), (0.01, -1.2, 2, 1), (1e20, 1e-20, 1, 2), (1e-3, 2e-3, 0, 1)]]
legendre_points = [(mode, x, m, n) for mode in (1, 2) for x in (-0.999, 0.05, 0.6, 0.99999) for m, n in
                   [(0, 1), (0, 7), (0, 100), (1, 1), (1, 54), (-2, 9), (27, 27), (-27, 28)]]

# name: function, arguments, amplitude
functions = {
    "s01bac": (log1p, scales(1e-300, 1e300, 20) + spread(-1, 1, 20)),
    "s07aac": (tan, both_signs(scales(1e-10, 1e10, 30))),
    "s10aac": (tanh, both_signs(scales(1e-10, 18, 15))),
    "s10abc": (sinh, both_signs(scales(1e-10, 708, 20)) + [708.0]),
    "s10acc": (cosh, both_signs(scales(1e-10, 708, 20)) + [708.0]),
    "s11aac": (atanh, both_signs(scales(1e-10, 1, 20)) + [0.999999999]),
    "s11abc": (asinh, both_signs(scales(1e-10, 1e300, 20))),
    "s11acc": (acosh, [1 + d for d in scales(1e-14, 1e300, 30)]),
    "s13aac": (e1, scales(1e-300, 700, 30) + spread(0, 10, 30) + seams(1.0, 2.0, 4.0, 8.0) + [708.2]),
    "s13acc": (ci, scales(1e-300, 1e15, 40) + spread(0, 20, 40) + seams(2.0, 8.0, 16.0),
               lambda x: min(1 / x, mpf("0.5")) if x > 0.4 else 0),
    "s13adc": (si, scales(1e-300, 1e16, 30) + spread(-20, 20, 30) + seams(8.0, 16.0)),
    "s14aac": (gamma, spread(0, 10, 30) + spread(10, 170, 30) + spread(-170, 0, 30) + seams(1.0, 8.0) +
               [-0.5, -1e-10, -3.0000000001, 170.0, -169.5, 1e-14]),
    "s14abc": (loggamma, spread(0, 10, 40) + scales(1e-14, 1e305, 40) + seams(1.0, 2.0, 8.0, 15.0) +
               [0.9999, 1.0001, 1.9999]),
    "s14aec": (lambda x, k: psi(0, x) if k == 0 else polygamma(int(k), x), polygamma_orders, polygamma_size),
    "s14afc.re": (lambda *a: complex_polygamma(*a).real, complex_points, lambda *a: abs(complex_polygamma(*a))),
    "s14afc.im": (lambda *a: complex_polygamma(*a).imag, complex_points, lambda *a: abs(complex_polygamma(*a))),
    "s14bac.p": (lower_gamma_ratio, gamma_pairs),
    "s14bac.q": (upper_gamma_ratio, gamma_pairs),
    "s15abc": (ncdf, spread(-37.6, 8.8, 40) + spread(-1, 1, 10) + scales(1e-10, 1, 5)),
    "s15acc": (lambda x: ncdf(-x), spread(-8.8, 37.6, 40) + seams(0.5 * math.sqrt(2), 8 * math.sqrt(2))),
    "s15adc": (erfc, spread(-6.2, 26.5, 50) + spread(-1, 1, 10) + seams(0.5, 2.0, 8.0) + [26.5]),
    "s15aec": (erf, spread(-6.2, 6.2, 40) + scales(1e-300, 1, 10) + seams(1.0)),
    "s17acc": (lambda x: bessely(0, x), scales(1e-300, 1e16, 40) + spread(0, 20, 50) + seams(2.0, 8.0),
               bessel_amplitude(0, 0.5)),
    "s17adc": (lambda x: bessely(1, x), scales(1e-300, 1e16, 40) + spread(0, 20, 50) + seams(2.0, 8.0),
               bessel_amplitude(1, 1)),
    "s17aec": (lambda x: besselj(0, x), scales(1e-10, 1e16, 40) + spread(-20, 20, 50) + seams(8.0),
               bessel_amplitude(0, 1)),
    "s17afc": (lambda x: besselj(1, x), scales(1e-300, 1e16, 40) + spread(-20, 20, 50) + seams(8.0),
               bessel_amplitude(1, 2)),
    "s17agc": (airyai, spread(-20, 20, 60) + spread(20, 103.8, 10) + seams(-8.0, 4.0) +
               [-x for x in scales(1, 5.6e10, 20)], airy_amplitude(0)),
    "s17ahc": (airybi, spread(-20, 20, 60) + spread(20, 104.1, 10) + seams(-8.0, 4.0) +
               [-x for x in scales(1, 5.6e10, 20)], airy_amplitude(0)),
    "s17ajc": (lambda x: airyai(x, derivative=1), spread(-20, 20, 60) + spread(20, 104.1, 10) + seams(-8.0, 4.0) +
               [-x for x in scales(1, 1.8e9, 20)], airy_amplitude(1)),
    "s17akc": (lambda x: airybi(x, derivative=1), spread(-20, 20, 60) + spread(20, 104.1, 10) + seams(-8.0, 4.0) +
               [-x for x in scales(1, 1.8e9, 20)], airy_amplitude(1)),
    "s17alc": (bessel_zero, zero_cases),
    "s18acc": (lambda x: besselk(0, x), scales(1e-300, 705, 30) + spread(0, 10, 20) + seams(1.0)),
    "s18adc": (lambda x: besselk(1, x), scales(1e-307, 705, 30) + spread(0, 10, 20) + seams(1.0)),
    "s18ccc": (lambda x: besselk(0, x) * exp(x), scales(1e-300, 1e300, 30) + spread(0, 10, 20) + seams(1.0)),
    "s18cdc": (lambda x: besselk(1, x) * exp(x), scales(1e-307, 1e300, 30) + spread(0, 10, 20) + seams(1.0) + [1e-9]),
    "s18aec": (lambda x: besseli(0, x), spread(-10, 10, 20) + spread(10, 711.6, 20) + seams(-4.0, 4.0) + [711.6]),
    "s18afc": (lambda x: besseli(1, x), scales(1e-300, 1, 10) + spread(-10, 10, 20) + spread(10, 711.6, 20) +
               seams(-4.0, 4.0) + [711.6]),
    "s18cec": (lambda x: besseli(0, x) * exp(-abs(x)), spread(-10, 10, 20) + scales(10, 1e300, 20) + seams(-4.0, 4.0)),
    "s18cfc": (lambda x: besseli(1, x) * exp(-abs(x)), scales(1e-300, 1, 10) + spread(-10, 10, 20) +
               scales(10, 1e300, 20) + seams(-4.0, 4.0)),
    "s19aac": (lambda x: ber(0, x), spread(-10, 10, 30) + spread(10, 44.6, 20) + seams(0.5, 43.5),
               kelvin_amplitude(besselj, 0.75, 1)),
    "s19abc": (lambda x: bei(0, x), scales(1e-150, 1, 10) + spread(-10, 10, 30) + spread(10, 44.6, 20) + seams(0.5),
               kelvin_amplitude(besselj, 0.75, 3)),
    "s19acc": (lambda x: ker(0, x), scales(1e-300, 990, 30) + spread(0, 10, 30) + seams(1.0),
               kelvin_amplitude(besselk, 0.25, 1)),
    "s19adc": (lambda x: kei(0, x), scales(1e-300, 990, 30) + spread(0, 10, 30) + seams(1.0),
               kelvin_amplitude(besselk, 0.25, 1)),
    "s20acc": (fresnels, scales(1e-100, 1e15, 40) + spread(-10, 10, 30) + seams(3.0)),
    "s20adc": (fresnelc, scales(1e-300, 1e15, 40) + spread(-10, 10, 30) + seams(3.0)),
    "s21bac": (elliprc, [(1, 1), (2.25, 2), (0, 0.25), (1, 1.01), (3, 0.001), (1e-8, 5), (1e-308, 1e308),
                         (1e308, 1e-308), (1e308, 1.5e308), (1e-308, 3e-308), (0.25, -2), (1e-8, -5), (3, -0.001),
                         (1e308, -1.5e308)]),
    "s21bbc": (elliprf, [(1, 2, 0), (0.5, 1, 0), (2, 3, 4), (1, 1.01, 0.99), (3, 1e-8, 1e9), (1e308, 1e-308, 2e-308),
                         (1e308, 1e-308, 1), (1e308, 2, 1.5e308), (2e-308, 3e-308, 1e-308), (7, 7, 1e-20)]),
    "s21bcc": (elliprd, [(0, 2, 1), (2, 3, 4), (1, 1.01, 0.99), (3, 1e-8, 1e9), (1e60, 1e-60, 1e-30), (1e-20, 7, 7),
                         (1e-205, 2e-205, 1.7e-205), (5e202, 0, 4e202)]),
    "s21bdc": (lambda *a: re(elliprj(*a)),
               [(0, 1, 2, 3), (2, 3, 4, 5), (1, 1.01, 0.99, 1.02), (2, 3, 4, -0.5), (2, 3, 4, -5), (0.1, 40, 3, -3),
                (1e-5, 1e5, 3, 1e-9), (4, 0, 9, 1e-7), (2, 3, 4, 4), (1e-102, 3e-102, 4e-102, 3e-102),
                (1e102, 0, 1.3e102, 1e102)], principal_rj_terms),
    **{f"s21cbc.{name}.{part}": (jacobi(name, part), jacobi_points, jacobi_size(name))
       for name in ("sn", "cn", "dn") for part in ("real", "imag")},
    "s21ccc": (theta, theta_points, theta_size),
    "s21dac.real": (lambda *a: second_kind(*a).real, second_kind_points, lambda *a: abs(second_kind(*a))),
    "s21dac.imag": (lambda *a: second_kind(*a).imag, second_kind_points, lambda *a: abs(second_kind(*a))),
    "s22aac": (legendre, legendre_points, legendre_size),
}


def lines(name, f, points, amplitude=None):
    for point in points:
        arguments = [float(a) for a in (point if isinstance(point, tuple) else (point,))]
        exact = [mpf(a) for a in arguments]
        value = re(f(*exact))
        size = abs(value)
        if amplitude is not None:
            size = max(size, re(amplitude(*exact)))
        yield (f'{{"{name}", {{{", ".join(map(repr, arguments))}}}, {mp.nstr(value, 33, strip_zeros=True)}L, '
               f'{mp.nstr(size, 5)}}},\n')


if __name__ == "__main__":
    text = "".join("".join(lines(name, *entry)) for name, entry in functions.items())
    pathlib.Path(__file__).parent.parent.joinpath("tests/special/references.inc").write_text(text)
