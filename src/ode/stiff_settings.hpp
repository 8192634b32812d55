// The settings of the stiff engine, and what it and its caller tell each other.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::ode {

struct StiffSettings {
    // ---- The method and its limits ----
    bool has_method = false;
    Integer method = 0;                         // 1 Adams methods, 2 backward differentiation
    Integer qmax = 0, ny2dim = 0;               // the highest order, and the columns of the history
    bool functional = false, alt_test = false;  // iterates without a matrix; one more iteration before the error test
    double constants[6] = {};  // a step's most growth after failures, else, at first; caution for 3 orders
    Integer norm = 0;
    double tcrit = 0.0, h0 = 0.0, hmax = 0.0, hmin = 0.0;
    Integer mxstep = 0, mxhnil = 0;

    // ---- The matrix ----
    bool has_matrix = false;
    bool is_callers_matrix = false;
    std::ptrdiff_t nwkjac = 0;  // the length of the matrix's array

    // ---- What the caller wants ----
    bool continues = false;  // not a new problem
    static constexpr Integer no_wish = 1, wish_for_size = 2;
    Integer wish = no_wish;  // for the size of the next step, once
    double wished_size = 0.0;

    // ---- What the engine tells ----
    double t_wanted = 0.0, h = 0.0, l0 = 0.0;  // where f is to be evaluated, and for the matrix I - h l0 J
    Integer last_order = 0;  // of the step that has ended, whose size is hu; the caller may change the others
    double hu = 0.0, hmin_now = 0.0, hmax_now = 0.0;
    double last_step = 0.0, next_step = 0.0, reached = 0.0, tolsf = 0.0;  // at the end of a call
};

// The first letter of a word, as a capital.
char initial_of(const char* word);

struct MethodSettings {
    Integer neq, ny2dim, qmax;
    Boolean alt_test;
    double* constants;  // six of them; 0 stands for the default, which takes its place
    double tcrit, hmin, hmax, h0;
    Integer mxstep, mxhnil;
    char norm;  // 'M' root of the mean square, 'A' or 'D' largest
};
// solver: 1 Adams methods, 2 backward differentiation, both by Newton's method; 10 and 20 the same by functional
// iteration. Any other becomes 1. False for settings that can't be used.
bool set_method(StiffSettings& settings, const MethodSettings& wanted, Integer& solver);

// jacobian: 'A' from the caller, 'N' or 'D' by differences. nwkjac: the length of the matrix's array.
bool set_matrix(StiffSettings& settings, Integer neq, Integer neqmax, char jacobian, std::ptrdiff_t nwkjac);

}  // namespace xel::ode
