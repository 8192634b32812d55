/* The library's interface: all that an application calls. */
#ifndef XEL_H
#define XEL_H

#include "xel/a02.h"
#include "xel/c02.h"
#include "xel/c05.h"
#include "xel/c06.h"
#include "xel/d01.h"
#include "xel/f01.h"
#include "xel/f02.h"
#include "xel/f03.h"
#include "xel/f04.h"
#include "xel/f06.h"
#include "xel/f07.h"
#include "xel/frame.h"
#include "xel/g05.h"
#include "xel/m01.h"
#include "xel/s01.h"
#include "xel/s07.h"
#include "xel/s10.h"
#include "xel/s11.h"
#include "xel/s13.h"
#include "xel/s14.h"
#include "xel/s15.h"
#include "xel/s17.h"
#include "xel/s18.h"
#include "xel/s19.h"
#include "xel/s20.h"
#include "xel/s21.h"
#include "xel/s22.h"
#include "xel/types.h"

#endif
