/* The workers of the frame that are exported for the library's other languages and tools. */
#ifndef XEL_INTERNAL_FRAME_H
#define XEL_INTERNAL_FRAME_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Reports of workers with a failure indicator ----

   A worker takes IFAIL by address. On entry it says what becomes of a failure: 1 returns silently, -1 reports and
   returns, -13 prints only the worker's own text and returns, 0 reports and ends the process. Otherwise the units digit
   1 asks for a return and a nonzero tens digit for a report; negative values are silent. On exit it is the worker's
   error number, 0 for success.
   Callers append the length of each text argument as a further Integer; it is not read. */

/* Reports error ierror of the routine srname as ifail asks, and returns ierror. rec: the message, if nrec is not 0. */
XEL_API Integer p01abf_f(Integer ifail, Integer ierror, const char* srname, Integer nrec, const char* rec, ...);

/* Reports a failure as p01abf_f does, naming the variable that carries the error number; the message goes to
   standard error. */
XEL_API Integer p01acf_f(Integer ifail, Integer ierror, const char* srname, const char* varbl, Integer nrec,
                         const char* rec, ...);

/* Report an invalid character or integer argument and add 1 to the count at ierr. */
XEL_API void p01abw_f(const char* cvalue, const char* name, Integer ifail, Integer* ierr, const char* srname, ...);
XEL_API void p01aby_f(Integer ivalue, const char* name, Integer ifail, Integer* ierr, const char* srname, ...);

/* Ends the process with status 1. */
XEL_API void p01abz_f(void) __attribute__((noreturn));

/* Units: 0 reads the error unit (x04aaf_f) or the advisory unit (x04abf_f); 1 sets the advisory unit, of the whole
   process. A negative unit silences what is printed on it. */
XEL_API void x04aaf_f(Integer iflag, Integer* nerr);
XEL_API void x04abf_f(Integer iflag, Integer* nadv);

/* Prints the first len characters of rec, less trailing blanks, as one line. */
XEL_API void x04baf_f(Integer nout, const char* rec, Integer len);

/* ---- Printed output ---- */

/* The print formats of the chapters that monitor their work. Each is a key, a colon, a blank and the text; each table
   ends in an empty text. The keys name the indices. */
XEL_API extern const char* const xel_e04mesg[];
XEL_API extern const char* const xel_g02mesg[];
XEL_API extern const char* const xel_g03mesg[];
XEL_API extern const char* const xel_g12mesg[];
XEL_API extern const char* const xel_g13mesg[];
XEL_API extern const char* const xel_h02mesg[];

#define XEL_FORMAT(key, text) key,
#define XEL_FORMAT_TIGHT(key, text) key,
enum {
    XM_E04_DUMMY,
#include "xel/internal/print_formats/e04.def"
    XM_E04_COUNT
};
enum {
#include "xel/internal/print_formats/g02.def"
    XM_G02_COUNT
};
enum {
    XM_G03_DUMMY,
#include "xel/internal/print_formats/g03.def"
    XM_G03_COUNT
};
enum {
    XM_G12_DUMMY,
#include "xel/internal/print_formats/g12.def"
    XM_G12_COUNT
};
enum {
    XM_G13_DUMMY,
#include "xel/internal/print_formats/g13.def"
    XM_G13_COUNT
};
enum {
    XM_H02_DUMMY,
#include "xel/internal/print_formats/h02.def"
    XM_H02_COUNT
};
#undef XEL_FORMAT
#undef XEL_FORMAT_TIGHT

/* Appends a text to the file XelDebug_file in the current directory; a failure is ignored. */
XEL_API void x04aaz(const char* text);

/* Does nothing. */
XEL_API void x04bat(void);

/* ---- Machine constants ---- */

/* Base, digits, precision, its root, safe minimum, its root, their reciprocals, 0. */
XEL_API void x02zaz(double r[9]);

/* ---- Inner products ---- */

/* The sum of x03aac with sw TRUE, unchecked. */
XEL_API void x03aay(const double a[], const double b[], Integer n, Integer stepa, Integer stepb, double c1, double c2,
                    double* d1, double* d2);

/* ---- A table of names ----

   Maps texts to the caller's records. It stores addresses only: names and records stay where the caller has them. The
   fields are the library's; the caller owns the table record and leaves it alone. */

typedef struct Xel_HashNode {
    void* value; /* NULL in an empty node */
    const char* name;
    struct Xel_HashNode* next;
} Xel_HashNode;

typedef struct Xel_HashTable {
    Xel_HashNode* buckets;     /* size nodes, each the first of its chain */
    Xel_HashNode* first_block; /* further nodes, in blocks of block_size */
    Xel_HashNode* next_free;
    Integer block_size;
    Integer used;          /* of the further nodes */
    Xel_HashNode** blocks; /* the blocks after the first */
    Integer capacity;      /* further nodes in all blocks */
    Integer nblocks;
    Integer blocks_capacity;
    Integer size;
} Xel_HashTable;

/* Creates a table for about n names, which grows beyond them; free it through x04fah. Xel_HashTableTooBig: there is no
   memory for it, and nothing to free. */
XEL_API Xel_HashStatus x04fag(Xel_HashTable* table, Integer n);

/* Frees what the table holds; it takes no names until it is created again. */
XEL_API void x04fah(Xel_HashTable* table);

/* The value stored under name (the first, where there are several), or NULL. */
XEL_API void* x04faj(const Xel_HashTable* table, const char* name);

/* Stores value, not NULL, under name, even if the name is there already. status: Xel_HashOK, or Xel_HashTableTooBig
   when memory ran out and nothing was stored. */
XEL_API void x04fak(Xel_HashTable* table, void* value, const char* name, Xel_HashStatus* status);

/* The value stored under name; where there is none, stores value as x04fak does and returns NULL. */
XEL_API void* x04fal(Xel_HashTable* table, void* value, const char* name, Xel_HashStatus* status);

/* Follows the caller's records, each with its name offset bytes from its start, from old_base to new_base. */
XEL_API void x04fam(Xel_HashTable* table, const void* old_base, const void* new_base, Integer offset);

#ifdef __cplusplus
}
#endif

#endif
