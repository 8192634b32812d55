/* Markers in the output of test programs, and their input line by line. */
#ifndef XEL_Y07_H
#define XEL_Y07_H

#include <stdio.h>

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Append ".++." and the lines that name this library, ".--." or ".+-." to outfile; NULL for standard output. */
XEL_API void y07aac(const char* outfile);
XEL_API void y07abc(const char* outfile);
XEL_API void y07acc(const char* outfile);

/* Skips the rest of a line, but not its end. Returns 0, or EOF. */
XEL_API int y07adc(FILE* stream);

/* Copies the next line, or 80 characters of it, to outfile. One blank line before it is passed over, as a formatted
   read leaves it behind. */
XEL_API void y07aec(FILE* stream, const char* outfile);

#ifdef __cplusplus
}
#endif

#endif
