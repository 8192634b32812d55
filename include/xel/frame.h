/* What every chapter stands on: error reports, memory, printed output, machine constants, inner products,
   the clock. */
#ifndef XEL_FRAME_H
#define XEL_FRAME_H

#include <stdio.h>

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Errors ---- */

/* The message of each code, with its placeholders; the text at XE_CODE_COUNT is empty. */
XEL_API extern const char* const xel_errlist[XE_CODE_COUNT + 1];

/* Reports an outcome of the named routine into fail, as XelError describes.
   code: XE_NOERROR for success, else an XE_ or XW_ code. message: the filled-in text, or NULL for the list's own. It
   counts as an error or a warning by the XE or XW that it begins with; what the record can't hold is cut. */
XEL_API void p01acc(const char* message, Integer code, const char* routine, XelError* fail);

/* The value of the option with this name ("NoTranspose"), or -5438. */
XEL_API Integer x04mac(const char* name);

/* The code with this name ("XE_INT_ARG_LT"), or -5438. It doesn't know XE_S21_CONV, and XE_INPUT_NARMA only as
   "XE_ARIMA_INPUT_NPAR". */
XEL_API Integer x04mbc(const char* name);

/* ---- Memory and texts ---- */

/* Allocate, resize and free. Arrays that the library leaves to the caller are freed with x04bdc, which takes the
   address of the pointer and clears it; freeing a cleared pointer does nothing. */
XEL_API void* x04bbc(size_t size);
XEL_API void* x04bcc(void* block, size_t size);
XEL_API void x04bdc(void** block);

/* Convert a text to upper case (x04bbz) or lower case (x04bcz) in place. */
XEL_API void x04bbz(char* text);
XEL_API void x04bcz(char* text);

/* Copies at most n characters of source and ends them; destination holds n + 1, the unused ones cleared. */
XEL_API void x04caz(char* destination, const char* source, Integer n);

/* ---- Printed output ---- */

/* Where a solver's printout goes. Clear the record, copy the destination to name ("stdout", "stderr" or a file to
   append to, up to 511 characters: x04caz) and set the chapter's tag, which only x04baz reads. The first failure is
   kept in status and silences what follows; xel_errlist[status] is its message, with a place for the name. */
typedef struct Xel_OutFile {
    Boolean opened;
    Boolean to_stdout;
    Boolean to_stderr;
    char name[512];
    const char* chapter; /* "E04", "G02", "G03", "G12", "G13" or "H02" */
    Integer status;      /* 0, XE_NOT_APPEND_FILE, XE_NOT_CLOSE_FILE or XE_WRITE_ERROR */
} Xel_OutFile;

/* Allows or suppresses the messages of a chapter. */
typedef struct Xel_PrintControl {
    Integer init1, init2;
    Integer reserved1;
    Boolean print;
    Integer reserved2;
    Integer value;
    Integer reserved3;
    void (*callback)(char* message, Integer code, Integer value);
} Xel_PrintControl;

/* Write a text through the record, with a new line (x04bav) or without (x04baw). */
XEL_API void x04bav(Xel_OutFile* file, const char* text);
XEL_API void x04baw(Xel_OutFile* file, const char* text);

/* Writes a chapter's message, less the key before its colon. message: filled in by the caller, or NULL for entry code
   of the chapter's table. control may be NULL; its callback, when set, gets the whole message. */
XEL_API void x04baz(Xel_OutFile* file, const char* message, Integer code, const Xel_PrintControl* control);

/* Appends a text to the named file, or writes it on standard output for a NULL name. Ends the process on failure. */
XEL_API void x04bay(const char* file_name, const char* text);

/* Opens a file for reading, or returns standard input for a NULL name. Ends the process on failure. */
XEL_API FILE* x04bax(const char* file_name);

/* Closes a stream, unless it is standard input. Returns 0. */
XEL_API Integer x04bau(FILE* stream);

/* ---- Machine constants ---- */

XEL_API double x01aaf_f(void); /* pi */
XEL_API double x02ahc(void);   /* 2^64, the largest argument of some complex functions */
XEL_API double x02ajc(void);   /* the machine precision, 2^-53 (1 + 2^-10) */
XEL_API double x02akc(void);   /* the smallest positive normalised number */
XEL_API double x02alc(void);   /* the largest finite number */
XEL_API double x02amc(void);   /* the same as x02akc: its reciprocal does not overflow */
XEL_API double x02anc(void);   /* the same for complex arithmetic */
XEL_API Boolean x02dac(void);  /* FALSE */

/* ---- Inner products ---- */

/* d1 + d2 = c1 + c2 + the sum of a[i stepa] b[i stepb], i < n. With sw TRUE it is carried in twice the working
   precision, and d2 is what d1 rounds off; with sw FALSE it is an ordinary sum, without c2, and d2 is 0. na and nb, the
   lengths of a and b, are not used. Refuses steps below 1. */
XEL_API void x03aac(const double a[], Integer na, const double b[], Integer nb, Integer n, Integer stepa, Integer stepb,
                    double c1, double c2, double* d1, double* d2, Boolean sw, XelError* fail);

/* ---- The library and the clock ---- */

/* Print the four lines that name this library on standard output (a00aac), or append them to a file (a00abc; NULL for
   standard output). */
XEL_API void a00aac(void);
XEL_API void a00abc(const char* file_name);

/* The calendar time in seconds, folded into 0 .. 2^31 - 1. */
XEL_API Integer x05aac(void);

#ifdef __cplusplus
}
#endif

#endif
