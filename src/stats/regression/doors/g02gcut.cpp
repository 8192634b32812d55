// g02gcu, g02gcx, g02gcy, g02gbu, g02gbx, g02gby: starting values, derivatives and fitted values for the links.
#include "stats/regression/responses.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

// Regroups flat argument lists for the functions that give starting values, means and derivatives
// under a link, and does no arithmetic of its own. Starts go to fv and eta, find_means then takes
// eta to give fv, and find_derivatives reads eta to give dmu. The g02gb functions pass t, where
// the g02gc ones pass nullptr but add an exponent. Those ending in _f read just the first
// character of link.
void g02gcu(Integer n, Integer link, double a, const double y[], double fv[], double eta[], const double wt[],
            Integer nnz, double c_low, double c_zero)
{
    // The two constants change places: the group takes c_zero first. Both are doubles, so a mix-up
    // would still compile.
    start_at_responses({n, nullptr, wt, nnz}, {link, a}, y, {c_zero, c_low}, fv, eta);
}
void g02gcu_f(Integer n, const char* link, double a, const double y[], double fv[], double eta[], const double wt[],
              Integer nnz, double c_low, double c_zero, Integer)
{
    start_at_responses({n, nullptr, wt, nnz}, {*link, a}, y, {c_zero, c_low}, fv, eta);
}
void g02gbu(Integer n, Integer link, const double y[], const double t[], double fv[], double eta[], const double wt[],
            Integer nnz, Integer* ok)
{
    *ok = 1;
    start_at_counts({n, t, wt, nnz}, {link}, y, fv, eta);
}

// ex_power is read whatever the link, so it must point to a value; the unnamed array isn't used.
void g02gcy(Integer n, Integer link, double eta[], double fv[], double[], double* ex_power, const double wt[],
            Integer nnz, Integer* ok)
{
    *ok = find_means({n, nullptr, wt, nnz}, {link, *ex_power}, eta, fv);
}
void g02gcy_f(Integer n, const char* link, double eta[], double fv[], double[], double a, const double wt[],
              Integer nnz, Integer* ok, Integer)
{
    *ok = find_means({n, nullptr, wt, nnz}, {*link, a}, eta, fv);
}
void g02gby(Integer n, Integer link, double eta[], double fv[], double t[], double*, const double wt[], Integer nnz,
            Integer* ok)
{
    *ok = find_means({n, t, wt, nnz}, {link}, eta, fv);
}

void g02gcx(Integer n, Integer link, const double eta[], const double[], double dmu[], double ex_power,
            const double wt[], Integer nnz)
{
    find_derivatives({n, nullptr, wt, nnz}, {link, ex_power}, eta, dmu);
}
void g02gcx_f(Integer n, const char* link, const double eta[], const double[], double dmu[], double a,
              const double wt[], Integer nnz, Integer)
{
    find_derivatives({n, nullptr, wt, nnz}, {*link, a}, eta, dmu);
}
void g02gbx(Integer n, Integer link, const double eta[], const double t[], double dmu[], double, const double wt[],
            Integer nnz)
{
    find_derivatives({n, t, wt, nnz}, {link}, eta, dmu);
}
