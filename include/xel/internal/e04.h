/* The workers under the optimisers. Where nothing else is said they check nothing and report nothing. */
#ifndef XEL_INTERNAL_E04_H
#define XEL_INTERNAL_E04_H

#include "xel/e04.h"
#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Options from files ----

   Each solver has a pair: one function tells whether a word of length characters is an option that a file can set, and
   stores its number (0: unknown); the other one looks at the value that a file gave to the option with that number. It
   lists it through outrec as printctl says, or reports it to fail, if given, and unsets the option. */
#define XEL_OPTION_FILE_WORKERS(match, assign)                                           \
    XEL_API Boolean match(const char* token, Integer length, Integer* option);           \
    XEL_API void assign(Integer option, Xel_Optim_Options* options, Xel_OutFile* outrec, \
                        const Xel_PrintControl* printctl, XelError* fail);
XEL_OPTION_FILE_WORKERS(e04xxp, e04xyp) /* e04ccc */
XEL_OPTION_FILE_WORKERS(e04xxs, e04xys) /* e04dgc */
XEL_OPTION_FILE_WORKERS(e04xxt, e04xyt) /* e04fcc */
XEL_OPTION_FILE_WORKERS(e04xxu, e04xyu) /* e04gbc */
XEL_OPTION_FILE_WORKERS(e04xxv, e04xyv) /* e04jbc */
XEL_OPTION_FILE_WORKERS(e04xxw, e04xyw) /* e04kbc */
XEL_OPTION_FILE_WORKERS(e04xxm, e04xym) /* e04lbc */
XEL_OPTION_FILE_WORKERS(e04xxx, e04xyx) /* e04mfc */
XEL_OPTION_FILE_WORKERS(e04xxj, e04xyj) /* e04mzc */
XEL_OPTION_FILE_WORKERS(e04xxq, e04xyq) /* e04ncc */
XEL_OPTION_FILE_WORKERS(e04xxy, e04xyy) /* e04nfc */
XEL_OPTION_FILE_WORKERS(e04xxk, e04xyk) /* e04nkc */
XEL_OPTION_FILE_WORKERS(e04xxr, e04xyr) /* e04ucc */
XEL_OPTION_FILE_WORKERS(e04xxn, e04xyn) /* e04unc */
XEL_OPTION_FILE_WORKERS(e04xxo, e04xyo) /* e04ugc */
XEL_OPTION_FILE_WORKERS(e04xxl, e04xyl) /* e04xac */
#undef XEL_OPTION_FILE_WORKERS

/* Writes into message, of 512 characters, that the solver doesn't take the named value of this option, and unsets it. */
XEL_API void e04xya(Integer option, Xel_Optim_Options* options, char* message);

/* ---- Checks of derivatives ---- */

/* a and b := the two directions of n elements along which derivatives are checked. They are the same at each call,
   orthogonal, and b has no zero element; a is zero for n = 1. */
XEL_API void e04hcz(Integer n, double a[], double b[]);

/* g := the gradient 2 J' f of the sum of squares f' f, where J, m by n with rows tdfjac apart, is the Jacobian of f. */
XEL_API void e04hez(Integer m, Integer n, const double f[], const double fjac[], Integer tdfjac, double g[]);

#ifdef __cplusplus
}
#endif

#endif
