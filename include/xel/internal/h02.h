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

#ifdef __cplusplus
}
#endif

#endif
