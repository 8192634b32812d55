#!/usr/bin/env python3
"""Writes the approximation tables of src/special/: special_tables.py [family...]

Each table is a function on an interval, cut into equal cells. A cell's polynomial is the function's Chebyshev expansion
there, computed in 40 digits, cut where its terms no longer show in a double, and rearranged into powers of the distance
from the cell's middle. Ends and widths of cells are short binary fractions, so that the middles are exact. A new
function needs a line in `families`.
"""
import pathlib
import sys

from mpmath import (airyai, airybi, besseli, besselj, besselk, bessely, ci, cos, e1, erf, erfc, euler, exp, expjpi,
                    fresnelc, fresnels, gamma, hyp0f1, ln, loggamma, mp, mpc, mpf, pi, psi, si, sin, sqrt)

mp.dps = 40
NODES = 48
TOLERANCE = mpf(2) ** -57


def chebyshev_coefficients(f, lower, upper):
    """The expansion of f on an interval, its first coefficient not halved."""
    middle, half = (lower + upper) / 2, (upper - lower) / 2
    angles = [pi * (2 * i + 1) / (2 * NODES) for i in range(NODES)]
    values = [f(middle + half * cos(a)) for a in angles]
    size = max(abs(v) for v in values)
    result = [2 * sum(v * cos(r * a) for v, a in zip(values, angles)) / NODES for r in range(NODES)]
    result[0] /= 2
    return result, size


def needed_terms(coefficients, size):
    tail, terms = mpf(0), len(coefficients)
    while terms > 1 and tail + abs(coefficients[terms - 1]) < TOLERANCE * size:
        tail += abs(coefficients[terms - 1])
        terms -= 1
    return terms


def powers(coefficients, half):
    """Rearranges a Chebyshev sum into powers of the distance from the middle of the interval."""
    n = len(coefficients)
    result = [mpf(0)] * n
    before, current = [mpf(1)] + [mpf(0)] * (n - 1), [mpf(0), mpf(1)] + [mpf(0)] * (n - 1)
    for c in coefficients:
        for i in range(n):
            result[i] += c * before[i]
        before, current = current[:n], [2 * s - b for s, b in zip([mpf(0)] + current[:n - 1], before)] + [mpf(0)]
    return [c / half ** i for i, c in enumerate(result)]


def table(name, meaning, f, lower, upper, cells, slack=1):
    lower, width = mpf(lower), (mpf(upper) - mpf(lower)) / cells
    expansions = [chebyshev_coefficients(f, lower + i * width, lower + (i + 1) * width) for i in range(cells)]
    terms = max(needed_terms(c, slack * size) for c, size in expansions)
    print(f"  {name}: {cells} x {terms}", file=sys.stderr)
    rows = []
    for coefficients, _ in expansions:
        numbers = [mp.nstr(c, 20, min_fixed=0, max_fixed=0) for c in powers(coefficients[:terms], width / 2)]
        lines = ["     " + ", ".join(numbers[i:i + 4]) for i in range(0, terms, 4)]
        rows.append("    {" + ",\n".join(lines).lstrip() + "},")
    return (f"// {meaning}\ninline constexpr Piecewise<{cells}, {terms}> {name}{{{float(lower)}, {float(width)}, {{\n"
            + "\n".join(rows) + "\n}};\n")


# ---- Functions that mpmath has not, or not in the form that is tabulated ----


def hankel_parts(order):
    """P and Q of the Hankel form of the Bessel functions, as functions of u = (8/x)^2; Q over 8/x."""
    def parts(u):
        x = 8 / sqrt(u)
        phase = x - order * pi / 2 - pi / 4
        scale = sqrt(pi * x / 2)
        j, y = besselj(order, x), bessely(order, x)
        return (scale * (j * cos(phase) + y * sin(phase)), scale * (y * cos(phase) - j * sin(phase)) * x / 8)
    return (lambda u: parts(u)[0]), (lambda u: parts(u)[1])


def auxiliary_f(u):
    """x f(x), u = (8/x)^2, with Ci = f sin - g cos and Si = pi/2 - f cos - g sin."""
    x = 8 / sqrt(u)
    return x * (ci(x) * sin(x) + (pi / 2 - si(x)) * cos(x))


def auxiliary_g(u):
    x = 8 / sqrt(u)
    return x * x * ((pi / 2 - si(x)) * sin(x) - ci(x) * cos(x))


def airy_argument(zeta):
    """x with zeta = (2/3) x^(3/2)."""
    return (3 * zeta / 2) ** (mpf(2) / 3)


def airy_growth(f, sign, power):
    def scaled(v):
        x = airy_argument(5 / v)
        return f(x) * exp(sign * 5 / v) * x ** (mpf(power) / 4)
    return scaled


def airy_waves(derivative):
    """The amplitudes of the sine and cosine of zeta + pi/4 in Ai(-x) and Ai'(-x), as functions of (15/zeta)^2; the second
    over 15/zeta."""
    def parts(w):
        v = sqrt(w)
        x, theta = airy_argument(15 / v), 15 / v + pi / 4
        a, b = airyai(-x, derivative=derivative), airybi(-x, derivative=derivative)
        if derivative == 0:
            return ((a * sin(theta) + b * cos(theta)) * x ** 0.25, (b * sin(theta) - a * cos(theta)) * x ** 0.25 / v)
        return ((b * sin(theta) - a * cos(theta)) / x ** 0.25, -(a * sin(theta) + b * cos(theta)) / x ** 0.25 / v)
    return (lambda w: parts(w)[0]), (lambda w: parts(w)[1])


def log_gamma_ratio(x):
    return loggamma(x) / ((x - 1) * (x - 2))


def stirling_rest(u):
    x = 8 / sqrt(u)
    return x * (loggamma(x) - (x - 0.5) * ln(x) + x - ln(2 * pi) / 2)


def log_free_k0(square, turn=0):
    """K0(z) + ln|z| I0(z), an entire function of z^2 for z of the angle `turn`."""
    total = (ln(2) - euler - mpc(0, turn)) * hyp0f1(1, square / 4)
    term, harmonic = mpf(1), mpf(0)
    for k in range(1, 60):
        term *= square / (4 * k * k)
        harmonic += mpf(1) / k
        total += harmonic * term
    return total


def log_free_k1(square):
    """(K1(x) - 1/x - ln x I1(x)) / x, an entire function of x^2."""
    total, term = mpf(0), mpf(1)
    for k in range(60):
        total += (psi(0, k + 1) + psi(0, k + 2)) * term
        term *= square / (4 * (k + 1) * (k + 2))
    return -ln(2) * hyp0f1(2, square / 4) / 2 - total / 4


def kelvin_first(x):
    """ber x + i bei x"""
    return besselj(0, x * expjpi(0.75))


def kelvin_decay(w):
    """sqrt(x) e^z K0(z) for z = x e^(i pi/4), x = 1/w"""
    z = expjpi(0.25) / w
    return exp(z) * besselk(0, z) / sqrt(w)


def fresnel_auxiliary(w):
    """x f(x) and x^3 g(x), w = (3/x)^4, with S = 1/2 - f cos - g sin and C = 1/2 + f sin - g cos of pi x^2/2."""
    x = 3 / w ** 0.25
    s, c = 0.5 - fresnels(x), 0.5 - fresnelc(x)
    cosine, sine = cos(pi * x * x / 2), sin(pi * x * x / 2)
    return x * (s * cosine - c * sine), x ** 3 * (c * cosine + s * sine)


psi_zero = mp.findroot(lambda x: psi(0, x), 1.46)

p0, q0 = hankel_parts(0)
p1, q1 = hankel_parts(1)
ap, aq = airy_waves(0)
dp, dq = airy_waves(1)

# name, meaning, function, lower end, upper end, cells, and by how much its error may exceed a unit in its last place
families = {
    "integrals": [
        ("e1_regular", "E1(x) + ln x", lambda x: e1(x) + ln(x), 0, 1, 2),
        ("e1_scaled", "x e^x E1(x), of 1/x", lambda w: exp(1 / w) * e1(1 / w) / w, 0, 1, 8),
        ("si_over_x", "Si(x)/x", lambda x: si(x) / x, 0, 8, 8),
        ("ci_regular", "Ci(x) - ln x", lambda x: ci(x) - ln(x), 0, 2, 2),
        ("ci_middle", "Ci(x)", ci, 2, 8, 12),
        ("auxiliary_f", "x f(x), of (8/x)^2, where Ci = f sin - g cos and Si = pi/2 - f cos - g sin", auxiliary_f,
         0, 1, 4),
        ("auxiliary_g", "x^2 g(x), of (8/x)^2", auxiliary_g, 0, 1, 4),
    ],
    "gamma": [
        ("gamma_middle", "Gamma(x)", gamma, 1, 8, 14),
        ("gamma_stirling", "Gamma(x) e^x / x^(x - 1/2), of 8/x",
         lambda v: gamma(8 / v) * exp(8 / v) / (8 / v) ** (8 / v - 0.5), 0, 1, 1),
        ("log_gamma_ratio", "ln Gamma(x) / ((x - 1) (x - 2))", log_gamma_ratio, 1, 8, 14),
        ("log_gamma_stirling", "x (ln Gamma(x) - (x - 1/2) ln x + x - ln(2 pi)/2), of (8/x)^2", stirling_rest, 0, 1, 1),
        ("psi_ratio", "psi(x) / (x - x0), x0 the positive zero", lambda x: psi(0, x) / (x - psi_zero), 1, 8, 14),
        ("psi_rest", "x^2 (ln x - 1/(2x) - psi(x)), of (8/x)^2",
         lambda u: 64 / u * (ln(64 / u) / 2 - sqrt(u) / 16 - psi(0, 8 / sqrt(u))), 0, 1, 1),
        ("gamma_slope", "(Gamma(1 + a) - 1) / a", lambda a: (gamma(1 + a) - 1) / a, 0, 2, 4),
        ("log_remainder_over_square", "(t - ln(1 + t)) / t^2", lambda t: (t - ln(1 + t)) / t ** 2, -0.5, 0.5, 4),
    ],
    "error_function": [
        ("erf_over_x", "erf(x)/x, of x^2", lambda u: erf(sqrt(u)) / sqrt(u), 0, 1, 1),
        ("erfc_middle", "erfc(x)", erfc, 0.5, 2, 6),
        ("erfc_scaled", "e^(x^2) erfc(x)", lambda x: exp(x * x) * erfc(x), 0, 8, 16),
        ("erfc_scaled_tail", "x e^(x^2) erfc(x), of (8/x)^2",
         lambda u: 8 / sqrt(u) * exp(64 / u) * erfc(8 / sqrt(u)), 0, 1, 1),
    ],
    "bessel": [
        ("j0_middle", "J0(x)", lambda x: besselj(0, x), 0, 8, 8),
        ("j1_over_x", "J1(x)/x", lambda x: besselj(1, x) / x, 0, 8, 8),
        ("y0_regular", "Y0(x) - (2/pi) ln x J0(x)", lambda x: bessely(0, x) - 2 / pi * ln(x) * besselj(0, x), 0, 2, 2),
        ("y1_regular", "(Y1(x) - (2/pi) (ln x J1(x) - 1/x)) / x",
         lambda x: (bessely(1, x) - 2 / pi * (ln(x) * besselj(1, x) - 1 / x)) / x, 0, 2, 2),
        ("y0_middle", "Y0(x)", lambda x: bessely(0, x), 2, 8, 12),
        ("y1_middle", "Y1(x)", lambda x: bessely(1, x), 2, 8, 12),
        # Q is added to P, which is 32 times as large and more.
        ("hankel_p0", "P0(x), of (8/x)^2", p0, 0, 1, 1),
        ("hankel_q0", "(x/8) Q0(x), of (8/x)^2", q0, 0, 1, 1, 32),
        ("hankel_p1", "P1(x), of (8/x)^2", p1, 0, 1, 1),
        ("hankel_q1", "(x/8) Q1(x), of (8/x)^2", q1, 0, 1, 1, 32),
    ],
    "airy": [
        ("ai_middle", "Ai(x)", airyai, -8, 4, 12),
        ("bi_middle", "Bi(x)", airybi, -8, 4, 12),
        ("ai_derivative_middle", "Ai'(x)", lambda x: airyai(x, derivative=1), -8, 4, 12),
        ("bi_derivative_middle", "Bi'(x)", lambda x: airybi(x, derivative=1), -8, 4, 12),
        ("ai_decay", "x^(1/4) e^zeta Ai(x), of 5/zeta", airy_growth(airyai, 1, 1), 0, 1, 4),
        ("bi_growth", "x^(1/4) e^-zeta Bi(x), of 5/zeta", airy_growth(airybi, -1, 1), 0, 1, 4),
        ("ai_derivative_decay", "x^(-1/4) e^zeta Ai'(x), of 5/zeta",
         airy_growth(lambda x: airyai(x, derivative=1), 1, -1), 0, 1, 4),
        ("bi_derivative_growth", "x^(-1/4) e^-zeta Bi'(x), of 5/zeta",
         airy_growth(lambda x: airybi(x, derivative=1), -1, -1), 0, 1, 4),
        ("airy_wave", "The amplitude of sin(zeta + pi/4) in x^(1/4) Ai(-x), of (15/zeta)^2", ap, 0, 1, 1),
        ("airy_wave_rest", "That of -cos(zeta + pi/4), over 15/zeta", aq, 0, 1, 1),
        ("airy_derivative_wave", "The amplitude of -cos(zeta + pi/4) in x^(-1/4) Ai'(-x), of (15/zeta)^2", dp, 0, 1, 1),
        ("airy_derivative_wave_rest", "That of -sin(zeta + pi/4), over 15/zeta", dq, 0, 1, 1),
    ],
    # A cell around 0 makes the value there exact.
    "modified_bessel": [
        ("i0_of_square", "I0(x), of x^2", lambda u: hyp0f1(1, u / 4), -16, 16, 1),
        ("i1_over_x_of_square", "I1(x)/x, of x^2", lambda u: hyp0f1(2, u / 4) / 2, -16, 16, 1),
        ("i0_scaled", "sqrt(x) e^-x I0(x), of 1/x", lambda w: exp(-1 / w) * besseli(0, 1 / w) / sqrt(w), 0, 0.25, 8),
        ("i1_scaled", "sqrt(x) e^-x I1(x), of 1/x", lambda w: exp(-1 / w) * besseli(1, 1 / w) / sqrt(w), 0, 0.25, 8),
        ("k0_regular", "K0(x) + ln x I0(x), of x^2", lambda u: log_free_k0(u).real, -1, 1, 1),
        ("k1_regular", "(K1(x) - 1/x - ln x I1(x)) / x, of x^2", log_free_k1, -1, 1, 1),
        ("k0_scaled", "sqrt(x) e^x K0(x), of 1/x", lambda w: exp(1 / w) * besselk(0, 1 / w) / sqrt(w), 0, 1, 8),
        ("k1_scaled", "sqrt(x) e^x K1(x), of 1/x", lambda w: exp(1 / w) * besselk(1, 1 / w) / sqrt(w), 0, 1, 8),
    ],
    "kelvin": [
        ("ber", "ber x", lambda x: kelvin_first(x).real, -0.5, 45.5, 46),
        ("bei_over_square", "bei x / x^2", lambda x: kelvin_first(x).imag / x ** 2, -0.5, 45.5, 46),
        ("ker_regular", "ker x + ln x ber x, of x^2", lambda u: log_free_k0(mpc(0, u), pi / 4).real, -1, 1, 1),
        ("kei_regular", "kei x + ln x bei x, of x^2", lambda u: log_free_k0(mpc(0, u), pi / 4).imag, -1, 1, 1),
        ("kelvin_decay_re", "The real part of sqrt(x) e^z K0(z), z = x e^(i pi/4), of 1/x",
         lambda w: kelvin_decay(w).real, 0, 1, 4),
        ("kelvin_decay_im", "The imaginary part", lambda w: kelvin_decay(w).imag, 0, 1, 4),
    ],
    "fresnel": [
        ("fresnel_s_over_cube", "S(x)/x^3", lambda x: fresnels(x) / x ** 3, -0.25, 3.25, 7),
        ("fresnel_c_over_x", "C(x)/x", lambda x: fresnelc(x) / x, -0.25, 3.25, 7),
        # Both add to 1/2.
        ("fresnel_f", "x f(x), of (3/x)^4, where S = 1/2 - f cos - g sin and C = 1/2 + f sin - g cos of pi x^2/2",
         lambda w: fresnel_auxiliary(w)[0], 0, 1, 1, 4),
        ("fresnel_g", "x^3 g(x), of (3/x)^4", lambda w: fresnel_auxiliary(w)[1], 0, 1, 1, 128),
    ],
}

if __name__ == "__main__":
    folder = pathlib.Path(__file__).parent.parent / "src/special"
    for family in sys.argv[1:] or families:
        print(family, file=sys.stderr)
        text = "\n".join(table(*entry) for entry in families[family])
        (folder / f"{family}_tables.hpp").write_text(
            "// Written by tools/special_tables.py.\n#pragma once\n\n#include \"special/piecewise.hpp\"\n\n"
            "// clang-format off\nnamespace xel::special {\n\n" + text + "\n}  // namespace xel::special\n")
