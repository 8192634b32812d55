/* Kelvin functions of order 0. */
#ifndef XEL_S19_H
#define XEL_S19_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ber x, bei x. They refuse |x| >= 44.625 (XE_REAL_ARG_GT, return 0). */
XEL_API double s19aac(double x, XelError* fail);
XEL_API double s19abc(double x, XelError* fail);

/* ker x for 0 < x <= 997.26, kei x for 0 <= x <= 997.26. They refuse others (XE_REAL_ARG_GT above, XE_REAL_ARG_LE for
   ker and XE_REAL_ARG_LT for kei below, return 0). */
XEL_API double s19acc(double x, XelError* fail);
XEL_API double s19adc(double x, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
