// The settings of the stiff engine, and what it tells its caller: the first 50 numbers of its work array.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::ode {

struct StiffWords {
    double tcrit, mxstep, mxhnil, word4, h0, hmax, hmin;
    double size_wish, wished_size;  // 2 in the first asks for a next step of the size in the second
    double last_order, last_step, next_step, reached, tolsf;
    double hu, h, hmin_now, hmax_now;  // at the end of a step
    double t_wanted;                   // where f is to be evaluated
    double l0;
    double integrator, constants_loaded, constants[6], functional, alt_test, method, qmax, ny2dim;
    double matrix_kind, matrix_state, word36, word37, jacobian_kind, word39;
    double continues;  // 0 for a new problem
    double word41[5], nwkjac, njcpvt, word48, norm, word50;

    static StiffWords& of(double rwk[]) { return *reinterpret_cast<StiffWords*>(rwk); }
};
static_assert(sizeof(StiffWords) == 50 * sizeof(double));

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
bool set_method(StiffWords& words, const MethodSettings& settings, Integer& solver);

// jacobian: 'A' from the caller, 'N' or 'D' by differences. nwkjac: the length of the matrix's array.
bool set_matrix(StiffWords& words, Integer neq, Integer neqmax, char jacobian, std::ptrdiff_t nwkjac);

}  // namespace xel::ode
