// g01bju to g01bjz, g01bkw to g01bkz, g01blw to g01blz: what the distributions of counts are made of.
#include <cmath>

#include "stats/basic/counts.hpp"
#include "stats/basic/incomplete_beta.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

namespace {

// Supplies the pieces of beta, Poisson and hypergeometric probabilities: logarithms of a density
// or point probability, sums of term ratios for either side, and complete tails. Beta and Poisson
// arithmetic sits in the _f functions; their namesakes forward to them and set the flag to 0 where
// they take one. Hypergeometric entries first turn counts into four cells: k = 2, n = 10, l = 4, m
// = 5 gives 2, 2, 3, 3. No argument is checked here.
FourCells cells_of_counts(Integer k, Integer n, Integer l, Integer m)
{
    const auto real = [](Integer count) { return static_cast<double>(count); };
    return {real(k), real(l - k), real(m - k), real(n - l - (m - k))};
}

}  // namespace

double g01bju_f(double x) { return std::log1p(x); }
double g01bju(double x, Integer* flag) { return *flag = 0, g01bju_f(x); }

double g01bjv_f(double x) { return std::log(factorial_factor(x)); }
double g01bjv(double x, Integer* flag) { return *flag = 0, g01bjv_f(x); }

void g01bjw_f(double x, double a, double b, double* lndens)
{
    // Since x + y = 1, a - size * x and b - size * y are equal and opposite, so one excess serves
    // both divergences: a = 2, b = 3, x = 0.5 gives -0.5 and 0.5.
    const double size = a + b, y = 1.0 - x, excess = beta_point(a, b, x).excess;
    const double depth = divergence(a, size * x, -excess) + divergence(b, size * y, excess);
    const double factor = factorial_factor(size) / factorial_factor(a) / factorial_factor(b);
    *lndens = std::log(factor * (a / x) * (b / y) / size) - depth;
}
void g01bjw(double x, double a, double b, double* lndens, Integer* flag)
{
    *flag = 0;
    g01bjw_f(x, a, b, lndens);
}

void g01bjy_f(double x, double a, double b, double* sum)
{
    // For a = 2, b = 3, x = 0.5 the factors at j = 1 to 4 are 1.5, 2/3, 1/4 and 0; a whole b gives
    // a zero factor at j = b + 1.
    const double odds = x / (1.0 - x);
    *sum = (1.0 - x) / b * sum_of_products([=](double j) { return odds * (b - j + 1.0) / (a + j - 1.0); });
}
void g01bjy(double x, double a, double b, double* sum) { g01bjy_f(x, a, b, sum); }

// Equals g01bjy_f with x replaced by 1 - x and a and b exchanged, so change the two together.
void g01bjx_f(double x, double a, double b, double* sum)
{
    const double odds = (1.0 - x) / x;
    *sum = x / a * sum_of_products([=](double j) { return odds * (a - j + 1.0) / (b + j - 1.0); });
}
void g01bjx(double x, double a, double b, double* sum) { g01bjx_f(x, a, b, sum); }

void g01bjz_f(double x, double a, double b, double* px, double* qx, double* dens)
{
    const BetaTails beta = beta_tails(a, b, beta_point(a, b, x));
    *px = beta.lower;
    *qx = beta.upper;
    *dens = beta.height / x / (1.0 - x);
}
void g01bjz(double x, double a, double b, double* px, double* qx, double* dens, Integer* flag)
{
    *flag = 0;
    g01bjz_f(x, a, b, px, qx, dens);
}

void g01bkw_f(double rlamda, double m, double* lnp)
{
    // The count is one less than m: m = 4 asks for the probability of 3. g01bkz_f shifts m
    // likewise.
    const double k = m - 1.0;
    *lnp = -std::log(factorial_factor(k)) - divergence(k, rlamda, k - rlamda);
}
void g01bkw(double rlamda, double m, double* lnp, Integer* flag)
{
    *flag = 0;
    g01bkw_f(rlamda, m, lnp);
}

// The leading 1 is the term of count m - 1 itself, which g01bky_f leaves out because it sums the
// counts above.
void g01bkx_f(double rlamda, double m, double* sum)
{
    *sum = 1.0 + sum_of_products([=](double i) { return (m - i) / rlamda; });
}
void g01bkx(double rlamda, double m, double* sum) { g01bkx_f(rlamda, m, sum); }

void g01bky_f(double rlamda, double m, double* sum)
{
    *sum = sum_of_products([=](double i) { return rlamda / (m + i - 1.0); });
}
void g01bky(double rlamda, double m, double* sum) { g01bky_f(rlamda, m, sum); }

void g01bkz_f(double rlamda, double m, double* pgt, double* ple, double* peq)
{
    // The upper tail goes out first here, whereas g01blz puts the lower one first.
    const CountTails tails = poisson_tails(rlamda, m - 1.0);
    *pgt = tails.upper;
    *ple = tails.lower;
    *peq = tails.at;
}
void g01bkz(double rlamda, double m, double* pgt, double* ple, double* peq, Integer* flag)
{
    *flag = 0;
    g01bkz_f(rlamda, m, pgt, ple, peq);
}

void g01blw(Integer k, Integer n, Integer l, Integer m, double* lnp, Integer* flag)
{
    *flag = 0;
    *lnp = table_probability(cells_of_counts(k, n, l, m)).logarithm();
}
void g01blx(Integer k, Integer n, Integer l, Integer m, double* sum)
{
    *sum = 1.0 + larger_first_cells(cells_of_counts(k, n, l, m).mirrored());
}
void g01bly(Integer k, Integer n, Integer l, Integer m, double* sum)
{
    *sum = larger_first_cells(cells_of_counts(k, n, l, m));
}
void g01blz(Integer k, Integer n, Integer l, Integer m, double* ple, double* pgt, double* peq, Integer* flag)
{
    *flag = 0;
    const CountTails tails = hypergeometric_tails(cells_of_counts(k, n, l, m));
    *ple = tails.lower;
    *pgt = tails.upper;
    *peq = tails.at;
}
