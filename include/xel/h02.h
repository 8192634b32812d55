/* Integer programming: the options record and option files. */
#ifndef XEL_H02_H
#define XEL_H02_H

#include "xel/e04.h"

#ifdef __cplusplus
extern "C" {
#endif

enum { ALL_NODES = -999 }; /* max_nodes: no limit */

/* The options of branch and bound, and of the reader of integer problems. It works as Xel_Optim_Options does. */
typedef struct Xel_IP_Options {
    const char *name, *long_name; /* the function that used the record last, or whose options were read last */
    Xel_MIPKind prob;
    Integer init1, init2; /* marks of an initialised record */
    Boolean mem_set;      /* the library allocated arrays */
    Boolean list;         /* print the options in force */
    Xel_PrintLevel print_level;
    Xel_PrintFunction print_fun;
    char outfile[512]; /* printout is appended to it; "" or "stdout" for standard output */
    Integer max_iter;
    double inf_bound, feas_tol;
    Integer hrows, max_df;
    double rank_tol;
    Boolean first_soln;
    Integer max_depth, max_nodes;
    double int_obj_bound; /* -1.1e25 while not set */
    double soln_tol;
    double int_tol;
    Xel_NodeSelection nodsel;
    Xel_VarSelection varsel;
    Xel_BranchDirection branch_dir;
    double* priority;

    /* Results: the bounds of the solution's node, the multipliers and the states. */
    double *lower, *upper, *lambda;
    Integer* state;
    double *lower_shadow, *upper_shadow;
    Integer* state_shadow;
    double* lambda_shadow;

    /* Problems from a file. */
    char prob_name[9], obj_name[9], bnd_name[9], rhs_name[9], range_name[9];
    char **crnames, **crnames_shadow; /* the names of the columns, then of the rows */
    double col_lo_default, col_up_default, infinity;
    Integer ncol_approx, nrow_approx;
    Xel_MPSOutput output_level;

    /* For tests of the search: relaxations end as forced_end_state says. */
    Boolean force_end, force_root, force_delayed;
    Xel_EndState forced_end_state;

    Integer nint; /* result of the reader: integer variables */

    /* Elements of the arrays that the library allocated. */
    ptrdiff_t lower_length, upper_length, lambda_length, state_length, crnames_length;
} Xel_IP_Options;

/* Initialises a record: no member is set, no array there. It frees nothing. NULL is ignored. */
XEL_API void h02xxc(Xel_IP_Options* options);

/* Reads the options from a file, as e04xyc does, for "h02bbc" ("xel_ip_bb") or "h02buc" ("xel_ip_mps_read"). */
XEL_API void h02xyc(const char* name, const char* optfile, Xel_IP_Options* options, Boolean print, const char* outfile,
                    XelError* fail);

/* Frees the arrays that the library allocated in the record: "state", "lambda", "lower", "upper" or "crnames", or all
   of them for "all" or "". Refuses other names (XE_STR_UNKNOWN); a NULL or uninitialised record is left alone. */
XEL_API void h02xzc(Xel_IP_Options* options, const char* member, XelError* fail);

/* ---- Branch and bound ----

   Minimises c'x or a convex quadratic function F(x) subject to bl <= (x, A x) <= bu, where some of the variables are to
   be integers. options->prob chooses F: Xel_MILP (default) c'x, and Xel_MIQP1 to Xel_MIQP4 what Xel_QP1 to Xel_QP4 are
   for e04nfc (xel/e04.h), whose arguments these are but for:

     m          rows of A
     intvar     TRUE for the n variables that are to be integers
     x          returns the best integer solution; without one, the solution without integers. Integers may be rounding
                errors off: take lrint(x[j]), not (int)x[j]. What it holds before counts only for Xel_Branch_InitX
     options    NULL for the defaults, or these below. Returns the arrays lower, upper (the bounds that the search ended
                with for this solution), state and lambda (as those of e04mfc)

   Options, besides list, outfile and print_fun (xel/e04.h; so are the ranges to be read):

     prob                           Xel_MILP      what to minimise (above)
     first_soln                     FALSE         TRUE: stops at the first integer solution
     max_nodes         >= 1         ALL_NODES     the most nodes; by default there is no limit
     max_depth         >= 2         1.5 n         the most branches above a node; by default at least 10
     int_tol           (0, 1)       1e-5          what is this close to an integer counts as one
     soln_tol          >= 0         1e-8          the next integer solution must be better by more than this. Unless
                                                  set, it is less where the objective's terms are far below 1
     int_obj_bound                  1e20          nodes at or above it are cut off
     nodsel                     Xel_MinObj_Search the node to go on with (below)
     varsel                         Xel_First_Int the variable to branch on (below)
     branch_dir                   Xel_Branch_Left its side that comes first (below)
     priority                       NULL          for Xel_Use_Priority: a number for each variable
     feas_tol          > 0          1e-8          how far a constraint may be violated, as ftol of e04mfc
     max_iter          >= 0         5 (n + m)     the most iterations at a node; by default at least 50
     inf_bound         > 0          1e20          a bound of this size is none
     hrows             [0, n]       n             of quadratic problems, as for e04nfc: the rows of h,
     max_df            [1, n]       hrows + 1     the most variables that H can leave free at a time,
     rank_tol          [0, 1)       1.1e-14       and the part of the largest curvature that is none
     crnames                        NULL          names of the variables, then the rows, for the printout
     print_level                    Xel_Soln_Iter the solution (Xel_Soln), each node (Xel_Iter), both or Xel_NoPrint
                                    (below). In the comm of print_fun node_report announces one

   The next node is the one with the least objective (Xel_MinObj_Search), the deepest (Xel_Deep_Search) or the one
   nearest to the root (Xel_Broad_Search); or the deepest until there is a solution, and then one of the others
   (Xel_DeepMinObj_Search, Xel_DeepBroad_Search). It branches on the first variable that isn't an integer
   (Xel_First_Int), the one nearest to a half (Xel_Nearest_Half) or the one with the largest priority
   (Xel_Use_Priority). First comes the lower side (Xel_Branch_Left), the upper one (Xel_Branch_Right) or that of the x
   given (Xel_Branch_InitX).

   Programs with equations, or with integers that have wide ranges, often need a deeper search than max_depth allows by
   default, and end with a warning. Set it to 1000 for them.

   If the objective is always a whole number, as where rolls are counted that others are cut from, set soln_tol to 0.999
   and nodsel to Xel_DeepMinObj_Search: else the search may go on almost without end among solutions that are no better.

   Where y, 0 or 1, permits an amount x by x <= M y, make M as small as the data allow, and write a row for each such x
   rather than one for their sum. Either may save nine tenths of the time.

   Some 50 variables that are 0 or 1, as in the schedule of a day, may take minutes or hours.

   With the print levels Xel_Soln_Root and Xel_Soln_Root_Iter the solution without integers is printed as well.

   XW_MIP_NO_INT_SOL: there is no integer solution. Other warnings tell which limit ended the search, and whether a
   solution was found before. XE_MIP_ROOT_INFEAS, XE_MIP_ROOT_UNBOUNDED: so it is even without integers. XE_USER_STOP:
   qphess ended the search, and x is the best solution so far; or print_fun set a negative flag, which didn't end it. */
XEL_API void h02bbc(Integer n, Integer m, const double a[], Integer tda, const double bl[], const double bu[],
                    const Boolean intvar[], const double cvec[], const double h[], Integer tdh,
                    Xel_HessianProduct qphess, double x[], double* objf, Xel_IP_Options* options, Xel_Comm* comm,
                    XelError* fail);
#define xel_ip_bb h02bbc

/* Reads a mixed-integer linear program from a file as e04mzc does (xel/e04.h), but into a dense matrix, as h02bbc takes
   it: a is m by n, without the objective, whose coefficients are in cvec, negated unless minimize is TRUE; intvar tells
   the integer variables, and options->nint their number. With m = 0 there is no a. h02bvc frees the arrays and clears
   their pointers; h02xzc frees the names.

   Names may hold the same signs as there: - + * : $ . , & / and no others; those of rows don't begin with $. The
   options are those of e04mzc but for est_density; ncol_approx and nrow_approx are 100 unless set. With list FALSE and
   output_level Xel_NoOutput nothing is printed. */
XEL_API void h02buc(const char* mpsfile, Boolean minimize, Integer* n, Integer* m, double** a, double** bl, double** bu,
                    Boolean** intvar, double** cvec, double** x, Xel_IP_Options* options, XelError* fail);
#define xel_ip_mps_read h02buc
XEL_API void h02bvc(double** a, double** bl, double** bu, Boolean** intvar, double** cvec, double** x);

#ifdef __cplusplus
}
#endif

#endif
