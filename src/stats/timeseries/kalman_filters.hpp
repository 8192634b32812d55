// One step of the square-root Kalman filters for x' = A x + B w, y = C x + v. The arguments are those of the public
// functions.
#pragma once

#include "frame/report.hpp"

namespace xel::stats {

struct CovarianceStep {
    Integer n, m, p;
    double* s;
    Integer tds;
    const double* a;
    Integer tda;
    const double* b;
    Integer tdb;
    const double* q;
    Integer tdq;
    const double* c;
    Integer tdc;
    const double* r;
    Integer tdr;
    double* k;
    Integer tdk;
    double* h;
    Integer tdh;
    double tol;

    // Checks the arguments, makes the step and reports how it went; in_observer_form: A and C are in lower observer
    // form.
    void run(const Report& report, bool in_observer_form) const;

private:
    bool accepts(const Report& report) const;
};

struct InformationStep {
    Integer n, m, p;
    double* t;
    Integer tdt;
    const double* a_inv;
    Integer tda;
    const double* b;  // B, or with b_is_product the inverse of A times B
    Integer tdb;
    const char* tdb_name;
    bool b_is_product;
    const double* r_inv;
    Integer tdr;
    const double* c;
    Integer tdc;
    const double* q_inv;
    Integer tdq;
    double* x;
    const double *r_inv_y, *z;
    double tol;

    // in_controller_form: the inverse of A and its product with B are in upper controller form.
    void run(const Report& report, bool in_controller_form) const;

private:
    bool accepts(const Report& report) const;
};

}  // namespace xel::stats
