#!/usr/bin/env python3
"""Writes tests/stats/basic/references.inc: tail probabilities in high precision.

A line is {"function", {arguments}, lower, upper}: both tails, for Student's t P(|X| <= |t|) and P(|X| > |t|), for the
non-central distributions the lower tail and 0. The sums run over positive terms, or with as many digits more as their
terms cancel.
"""
import math
import pathlib
import random

from mpmath import diff, erfc, exp, ln, loggamma, mp, mpf, pi, quad, sqrt, workdps

mp.dps = 45
random.seed(1)
SMALL = mpf(10) ** -42


def scales(lower, upper):
    return math.exp(random.uniform(math.log(lower), math.log(upper)))


def rising_sum(first, ratio):
    """first (1 + r(0) + r(0) r(1) + ...), the ratios falling below 1."""
    term = total = mpf(1)
    n = 0
    while True:
        r = ratio(n)
        term *= r
        total += term
        n += 1
        if term * r < SMALL * total * (1 - r):
            return first * total


def beta_tails(a, b, x, y):
    if x * (a + b) > a:
        return beta_tails(b, a, y, x)[::-1]
    if b * 20 < a and a * y < 900 and y < 0.5:
        # P(X > x) by a sum whose terms reach e^(a y).
        with workdps(360 + int(a * y)):
            term, total, n = mpf(1), mpf(1), 0
            while n < a * y or abs(term) > mpf(10) ** (-mp.dps):
                n += 1
                term *= (n - a) * y / n
                total += b * term / (b + n)
            upper = exp(b * ln(y) + loggamma(a + b) - loggamma(b + 1) - loggamma(a)) * total
            return 1 - upper, upper
    first = exp(a * ln(x) + b * ln(y) + loggamma(a + b) - loggamma(a + 1) - loggamma(b))
    lower = rising_sum(first, lambda n: x * (a + b + n) / (a + 1 + n))
    return lower, 1 - lower


def gamma_tails(a, x):
    first = exp(a * ln(x) - x - loggamma(a + 1))
    if x <= a + 1:
        lower = rising_sum(first, lambda n: x / (a + 1 + n))
        return lower, 1 - lower
    # Legendre's continued fraction, from its end.
    fraction = mpf(0)
    for k in range(3000, 0, -1):
        fraction = k * (k - a) / (x + 2 * k + 1 - a - fraction)
    upper = first * a / (x + 1 - a - fraction)
    return 1 - upper, upper


def normal_tails(x):
    return erfc(-x / sqrt(2)) / 2, erfc(x / sqrt(2)) / 2


def f_tails(f, df1, df2):
    return beta_tails(df1 / 2, df2 / 2, df1 * f / (df1 * f + df2), df2 / (df1 * f + df2))


def t_tails(t, df):
    within, beyond = beta_tails(mpf(1) / 2, df / 2, t * t / (df + t * t), df / (df + t * t))
    return within, beyond / 2


def poisson_average(mu, lower_tail, first_drop, ratio):
    """The sum of Poisson weights times tails that fall by known amounts."""
    with workdps(400):
        weight, tail, drop, total, j = exp(-mu), lower_tail, first_drop, mpf(0), 0
        while j < mu or weight * tail > total * mpf(10) ** -50:
            total += weight * tail
            tail, drop, j = tail - drop, drop * ratio(j), j + 1
            weight *= mu / j
        return total, mpf(0)


def noncentral_chi_square(x, df, la):
    with workdps(400):
        a, h = df / 2, x / 2
        first = exp(a * ln(h) - h - loggamma(a + 1))
        lower = first * sum_of_powers(h, a)
        return poisson_average(la / 2, lower, first, lambda j: h / (a + j + 1))


def sum_of_powers(h, a):
    term = total = mpf(1)
    n = 0
    while term > total * mpf(10) ** -mp.dps:
        n += 1
        term *= h / (a + n)
        total += term
    return total


def noncentral_beta(x, a, b, la):
    with workdps(400):
        y = 1 - x
        first = exp(a * ln(x) + b * ln(y) + loggamma(a + b) - loggamma(a + 1) - loggamma(b))
        term = total = mpf(1)
        n = 0
        while term > total * mpf(10) ** -mp.dps:
            term *= x * (a + b + n) / (a + 1 + n)
            total += term
            n += 1
        return poisson_average(la / 2, first * total, first, lambda j: x * (a + b + j) / (a + j + 1))


def noncentral_t(t, df, delta):
    """P(Z + delta <= t s) over the density of the standard deviation s."""
    log_factor = ln(2) + df / 2 * ln(df / 2) - loggamma(df / 2)
    density = lambda s: exp(log_factor + (df - 1) * ln(s) - df * s * s / 2)
    ends = {mpf(k) / 8 for k in range(0, 65)} | {delta / t + k / t / 2 for k in range(-20, 21)}
    return quad(lambda s: density(s) * normal_tails(t * s - delta)[0], sorted(e for e in ends if 0 <= e <= 8)), mpf(0)


def bivariate_normal(a, b, rho):
    """The density of X times the probability of Y given X, which is log-concave."""
    s = sqrt(1 - rho * rho)
    log_f = lambda x: -x * x / 2 + ln(normal_tails((b - rho * x) / s)[0])
    slope = lambda x: diff(log_f, x)
    peak, below = a, a - 60
    if slope(a) < 0:
        for _ in range(60):
            middle = (peak + below) / 2
            below, peak = (middle, peak) if slope(middle) > 0 else (below, middle)
    width = 1 / max(abs(slope(peak)), sqrt(abs(diff(log_f, peak, 2))))
    ends = sorted({min(peak + 4 * k * width, a) for k in range(-30, 31)})
    top = log_f(peak)  # quad's tolerance is absolute
    return exp(top) * quad(lambda x: exp(log_f(x) - top), ends) / sqrt(2 * pi), mpf(0)


def count_tails(probability, first, last, k):
    return (sum((probability(i) for i in range(first, k + 1)), mpf(0)),
            sum((probability(i) for i in range(k + 1, last + 1)), mpf(0)))


def binomial_tails(n, p, k):
    n, k = int(n), int(k)
    return count_tails(lambda i: math.comb(n, i) * p ** i * (1 - p) ** (n - i), 0, n, k)


def hypergeometric_tails(n, l, m, k):
    n, l, m, k = map(int, (n, l, m, k))
    return count_tails(lambda i: mpf(math.comb(l, i) * math.comb(n - l, m - i)) / math.comb(n, m), max(0, l + m - n),
                       min(l, m), k)


def binomial_arguments():
    n, p = int(scales(1, 3000)), random.choice([random.random(), scales(1e-9, 1)])
    return n, p, random.choice([random.randint(0, n), min(n, int(n * p + scales(1, 1 + n / 10)))])


def hypergeometric_arguments():
    n = int(scales(2, 3000))
    l, m = random.randint(1, n), random.randint(1, n)
    first, last = max(0, l + m - n), min(l, m)
    return n, l, m, random.choice([random.randint(first, last), min(last, max(first, l * m // n + random.randint(-9, 9)))])


def beta_arguments():
    a, b = scales(1e-6, 1e6), scales(1e-6, 1e6)
    mean = a / (a + b)
    deviation = math.sqrt(mean * (1 - mean) / (a + b + 1))
    return random.choice([mean + deviation * random.gauss(0, 1), mean + deviation * random.gauss(0, 8),
                          mean * scales(1e-9, 1), random.random()]), a, b


# name, tails, arguments, cases
functions = [
    ("g01eac", normal_tails, lambda: (random.uniform(-37, 37),), 40),
    ("g01ebc", t_tails, lambda: (scales(1e-9, 1e9), scales(1, 1e3)), 40),
    ("g01ebc", t_tails, lambda: (scales(0.1, 30), scales(20, 1e7)), 20),
    ("g01ecc", lambda x, df: gamma_tails(df / 2, x / 2),
     lambda: (lambda df: (df * scales(1e-9, 20) + scales(1e-9, 300), df))(scales(1e-3, 300)), 40),
    ("g01ecc", lambda x, df: gamma_tails(df / 2, x / 2),
     lambda: (lambda df: (df + math.sqrt(2 * df) * random.gauss(0, 5), df))(scales(300, 1e6)), 20),
    ("g01edc", f_tails, lambda: (scales(1e-3, 1e3), scales(0.1, 1e3), scales(0.1, 1e3)), 40),
    ("g01edc", f_tails, lambda: (1 + random.gauss(0, 0.01), scales(1e3, 1e6), scales(1e3, 1e6)), 20),
    ("g01edc", f_tails, lambda: (scales(1e3, 1e25), scales(0.1, 1e3), scales(0.1, 10)), 20),
    ("g01eec", lambda x, a, b: beta_tails(a, b, x, 1 - x), beta_arguments, 150),
    ("g01gcc", noncentral_chi_square, lambda: (scales(0.1, 300), scales(0.1, 100), scales(0.1, 300)), 30),
    ("g01gec", noncentral_beta, lambda: (random.random(), scales(0.1, 100), scales(0.1, 100), scales(0.1, 300)), 30),
    ("g01gbc", noncentral_t, lambda: (scales(0.1, 30), scales(1, 100), scales(0.1, 10)), 20),
    ("g01hac", bivariate_normal, lambda: (random.gauss(0, 3), random.gauss(0, 3), random.uniform(-1, 1)), 25),
    ("g01hac", bivariate_normal, lambda: (-scales(0.1, 20), -scales(0.1, 20), 1 - scales(1e-5, 1)), 15),
    ("g01bjc", binomial_tails, binomial_arguments, 60),
    ("g01bkc", lambda mean, k: gamma_tails(k + 1, mean)[::-1],
     lambda: (lambda mean: (mean, int(mean + random.choice([0, 1, 3, 9]) * math.sqrt(mean))))(scales(1e-3, 1e5)), 40),
    ("g01blc", hypergeometric_tails, hypergeometric_arguments, 60),
]

if __name__ == "__main__":
    lines = []
    for name, tails, arguments, cases in functions:
        while cases > 0:
            given = arguments()
            if name == "g01eec" and not 0 < given[0] < 1:
                continue
            lower, upper = tails(*map(mpf, given))
            least = lower if upper == 0 else min(lower, upper)
            if least < mpf(10) ** -300:
                continue
            lines.append(f'{{"{name}", {{{", ".join(map(repr, given))}}}, {mp.nstr(lower, 21)}L, {mp.nstr(upper, 21)}L}},')
            cases -= 1
    path = pathlib.Path(__file__).parent.parent / "tests/stats/basic/references.inc"
    path.write_text("\n".join(lines) + "\n")
