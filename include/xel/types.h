/* The types that every chapter shares: numbers, the error record, the record passed to callers' functions,
   the named options and the error codes. */
#ifndef XEL_TYPES_H
#define XEL_TYPES_H

#include <stddef.h>
#include <stdint.h>

#if defined(XEL_BUILDING_LIBRARY)
#define XEL_API __attribute__((visibility("default")))
#else
#define XEL_API
#endif

#ifdef __cplusplus
extern "C" {
#endif

typedef int32_t Integer; /* counts, sizes, indices and options; print it as (long) with "%ld" */

typedef unsigned char Boolean; /* nonzero counts as true; but d02qwc's crit and g13bec's cfixed are TRUE or FALSE */
#ifndef TRUE
#define TRUE 1
#endif
#ifndef FALSE
#define FALSE 0
#endif

typedef struct Complex {
    double re, im;
} Complex;

/* What a caller wants done with a failure, and what became of the last call.
   A function given no record (NULL) prints its message on standard error and ends the process on any error or
   warning. Given a record it stores the code and the message and returns. Set print and handler before the first
   call (XEL_ERROR_INIT clears all); one record serves any number of calls, one at a time. */
typedef struct XelError {
    Integer code;      /* XE_NOERROR, or the code of the failure */
    Boolean print;     /* print errors and warnings on standard error as well */
    char message[512]; /* the message of the last report */
    /* Called at every report, success included; code is already set then, message still the previous one.
       It must return (leaving it by longjmp or by an exception loses memory) and not write to the texts. */
    void (*handler)(char* message, Integer code, char* routine);
    Integer errnum; /* a second number, for the functions that store one beside the code; the others leave it */
} XelError;

/* clang-format off */
#define XEL_ERROR_INIT {0, 0, {0}, 0, 0}
/* clang-format on */

/* What a solver hands to the caller's functions. The caller owns it; the library passes user_data, int_data and
   real_data through untouched. A caller's function asks the solver to stop by setting flag to a negative value, which
   e04abc, e04bbc, e04nkc and chapters c05, d01 and d02 ignore; to e04ugc, -1 says that there is no value at x. Set by
   the option print_fun, such a value has no effect: the run goes on, and a finished one stays finished. But e04dgc
   stops, and h02bbc tells it in the end (XE_USER_STOP), with the solution that it has found. */
typedef struct Xel_Comm {
    Integer flag;  /* 2: values and derivatives are wanted; each solver says more */
    Boolean first; /* TRUE until the first call of a run has ended; only the optimisers set it */
    Boolean last;  /* TRUE in the final call of e04ugc, at the solution */
    Integer nfun;  /* objective evaluations so far */

    /* While a print function runs: which report it is given. */
    Boolean iter_report;
    Boolean major_report;
    Boolean nlp_solution_report;
    Boolean solution_report;
    Boolean root_report;
    Boolean node_report;
    Boolean check_report;
    Boolean multiplier_report;

    void* user_data;
    Integer* int_data;
    double* real_data;

    /* The solver's own; what they point to is gone when the solver returns. */
    double* work_real;
    Integer* work_int;
    void* solver_data;
    double* factor_diag;

    Integer resid_index; /* the residual wanted by this call, from 1; 0 for all of them */
    Integer nrestart;    /* restarts of the sparse solver with more storage */
} Xel_Comm;

/* The named options, such as NoTranspose or Xel_Ascending, and a type for each argument that takes them. options.def
   lists them by type. */
#define XEL_OPTION_TYPE(type) typedef Integer type;
#define XEL_OPTION(name, value)
#include "xel/options.def"
#undef XEL_OPTION_TYPE
#undef XEL_OPTION

enum {
#define XEL_OPTION_TYPE(type)
#define XEL_OPTION(name, value) name = value,
#include "xel/options.def"
#undef XEL_OPTION_TYPE
#undef XEL_OPTION
    Xel_NoOption = -1 /* never a valid choice */
};

/* The codes of errors (XE_) and warnings (XW_). */
enum {
#define XEL_MESSAGE(code, name, text) name = code,
#include "xel/messages.def"
#undef XEL_MESSAGE
    XE_CODE_COUNT = 701
};

#ifdef __cplusplus
}
#endif

#endif
