/* The workers under integer programming. */
#ifndef XEL_INTERNAL_H02_H
#define XEL_INTERNAL_H02_H

#include "xel/frame.h"
#include "xel/h02.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Options from files ----

   As those of the optimisers (xel/internal/e04.h), with numbers of their own: first for h02bbc, then for h02buc. */
XEL_API Boolean h02xxx(const char* token, Integer length, Integer* option);
XEL_API void h02xyx(Integer option, Xel_IP_Options* options, Xel_OutFile* outrec, const Xel_PrintControl* printctl,
                    XelError* fail);
XEL_API Boolean h02xxy(const char* token, Integer length, Integer* option);
XEL_API void h02xyy(Integer option, Xel_IP_Options* options, Xel_OutFile* outrec, const Xel_PrintControl* printctl,
                    XelError* fail);
XEL_API void h02xya(Integer option, Xel_IP_Options* options, char* message);

/* ---- Problems from files in the MPS format ---- */

/* How a problem is read. Empty names stand for the first ones in the file. */
typedef struct MPS_options {
    char prob_name[9], bnd_name[9], obj_name[9], range_name[9], rhs_name[9];
    double col_lo_default, col_up_default; /* the bounds of a column for which the file has none */
    double infinity;                       /* limits of rows beyond it are cut to it */
    Integer ncol_approx, nrow_approx;      /* expected columns and rows */
    Boolean sparse;                        /* the matrix by columns, with the objective as one of its rows */
    double est_density;                    /* not used */
    Boolean mip;                           /* return which variables are integers */
    Xel_MPSOutput output_level;
    char outfile[512]; /* not used */
} MPS_options;

/* A problem that was read. Its arrays are the library's. */
typedef struct Xel_MIP_Problem {
    Integer init1, init2; /* marks of an initialised record */
    Boolean spare_flag;
    Xel_MIPKind prob;
    Integer nint;
    Integer* ivar; /* the nint integer variables, from 0 */
    Integer n, m;
    double *bl, *bu; /* the bounds of the n columns, then of the m rows */
    char** names;    /* the names of these, with 8 characters each */
    double* c;       /* the objective, where the matrix isn't sparse */
    double* h;       /* n by tdh: a Hessian, only made by h02bux */
    Integer tdh;
    void* spare_array;
    double* a; /* m by tda, or nnz elements by columns */
    Integer tda;
    char prob_name[9], bnd_name[9], obj_name[9], range_name[9], rhs_name[9]; /* those chosen in the file */
    Integer nnz;
    Integer iobj; /* the row of the objective in the file, from 1; 0 if a sparse matrix has none */
    Integer* ha;  /* the rows of the nnz elements, from 1 */
    Integer* ka;  /* where each column begins in a and ha, from 0, and nnz */
} Xel_MIP_Problem;

/* Initialises a record: nothing is set, no array there. It frees nothing. NULL is ignored. */
XEL_API void h02zxx(Xel_MIP_Problem* prob);

/* Reads a problem from an open file into an initialised record without arrays. It prints through outfile; faults are
   those of h02buc, reported under the name routine, and leave no arrays. */
XEL_API void h02buz(FILE* file, const MPS_options* mpsopts, const char* routine, Xel_MIP_Problem* prob,
                    Xel_OutFile* outfile, XelError* fail);

/* Allocates the arrays for n, m, nint and, if sparse, nnz. FALSE: there are none, and status is XE_ALLOC_FAIL, or
   XE_INTERNAL_ERROR for n < 1 or a negative number. h02buy reports such a status and frees all arrays. */
XEL_API Boolean h02bux(Boolean sparse, Boolean hessian, Xel_MIP_Problem* prob, Integer* status);
XEL_API void h02buy(Integer status, Xel_MIP_Problem* prob, const char* routine, XelError* fail);

/* Frees the array with the name of this member, or all for "all" or "". Refuses other names (XE_STR_UNKNOWN).
   NULL and a record that isn't initialised are left alone. */
XEL_API void h02zxy(Xel_MIP_Problem* prob, const char* member, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
