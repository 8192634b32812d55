/* The errors that test programs report. */
#ifndef XEL_Y99_H
#define XEL_Y99_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The name of the file that y99aac appends to; NULL, as at first, for standard output. The library sets neither name,
   and the second is for the test programs alone. */
XEL_API extern const char* global_resfile;
XEL_API extern const char* global_datafile;

/* What y99abc returns. One thread at a time. */
XEL_API extern char y99_buf[512];

/* Reports the message of a routine, unless code is XE_NOERROR. */
XEL_API void y99aac(const char* message, Integer code, const char* routine);

/* The name that a message of the error record begins with, such as "XE_INT_ARG_LT", in y99_buf. XE_CODE_NOT_SET: code
   says so, and NULL is returned. XE_ERR_MSG_STRING: there is no name; its message is returned. A success leaves fail
   alone. */
XEL_API char* y99abc(Integer code, const char* message, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
