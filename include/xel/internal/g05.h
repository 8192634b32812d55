/* The workers of the random numbers: the calling thread's generator from inside. */
#ifndef XEL_INTERNAL_G05_H
#define XEL_INTERNAL_G05_H

#include "xel/g05.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The addresses of the generator's fields; first is set to FALSE.
   digits: 64 states, digit by digit (base 2^15, least significant first), then three reserved integers.
   pair: the values that g05ddc and g05dgc carry from call to call.
   batch: the 63 uniforms of the states 1 to 63, then, as an Integer, the index of the next one to hand out.
   carried_normal: the value that g05fdc carries from call to call, or 256. */
XEL_API void g05caz(Boolean* first, Integer** digits, double** pair, double** batch, double** carried_normal);

/* Computes the next batch; or, if reinit, the first one after state 0. */
XEL_API void g05cay(Boolean reinit);

/* Write and read a saved state, from the second element of each of its arrays on and without its checks. */
XEL_API void g05cfz(Integer* pieces, double* values);
XEL_API void g05cgz(const Integer* pieces, const double* values);

/* Completes a reference vector of nr elements. Its cumulative values stand at positions k0 .. nr, counted from 1;
   position q stands for the value q + o. */
XEL_API void g05exz(Integer o, Integer k0, double r[], Integer nr);

/* Copies of the carried values. */
typedef struct Xel_RandomPair {
    double uniform; /* of g05ddc */
    double gamma;   /* of g05dgc, or -1 */
} Xel_RandomPair;
typedef struct Xel_RandomCarry {
    double normal; /* of g05fdc, or 256 */
} Xel_RandomCarry;
XEL_API Xel_RandomPair get_bg05ca(void);
XEL_API Xel_RandomCarry get_dg05ca(void);

#ifdef __cplusplus
}
#endif

#endif
