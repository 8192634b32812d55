/* The library's interface: all that an application calls. */
#ifndef XEL_H
#define XEL_H

#include "xel/a02.h"
#include "xel/frame.h"
#include "xel/types.h"

#endif
