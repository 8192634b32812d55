/* The library's interface: all that an application calls.

   What holds in every chapter:

   - Matrices are stored row by row. An argument such as tda is the trailing dimension of a matrix a: the distance from
     one row to the next, at least the number of columns. Element (i, j), counted from 0, is a[i * tda + j].
   - A' is the transpose of A, and x := y gives x the value of y.
   - An array that a call neither reads nor sets may be NULL.
   - Results need arrays of their own, unless a description lets two arguments share one: else many functions, such as
     f01aac, tell success and return nonsense.
   - What a call both reads and returns holds its result afterwards: set it before each call, unless the next is to go
     on from there.
   - Some functions also have a long name, such as xel_opt_nlp for e04ucc, which messages and option files use as well.
   - Arrays that the library allocates for its caller are freed with x04bdc, unless another function is named. It takes
     the address of the pointer: x04bdc((void**)&spline.c).
   - Results count only after success. A warning, whose code and message begin with XW_, leaves them as well, with the
     reservation that its message names; an error, XE_, leaves none unless the function says so. Without a record (fail
     NULL) both print their message and end the program: pass one where a warning may come.
   - An error record begins as XelError fail = XEL_ERROR_INIT; without that the first call may crash.
   - NaN isn't a missing value: data that hold one are refused, or the results are NaN. Leave such observations out, or
     give them the weight 0 and any number where there are weights. From a series leave nothing out: see g13bec.
   - The processor must round to nearest and trap no floating-point exceptions, since the library divides by zero. Where
     feenableexcept or gfortran's -ffpe-trap is in force, call fedisableexcept(FE_ALL_EXCEPT) first.
   - Include this header before those of X11, which define a macro Complex; #undef it after them to use the type.
     X11/Intrinsic.h has another Boolean: include it in other source files.
   - XelError, which reports failures, and Xel_Comm, which reaches the caller's functions, are described in xel/types.h;
     xel/options.def lists the options that each type of argument takes.

   Threads and the caller's functions:

   - Several threads may call the library at once, and a function that it calls may call it in turn. But a record serves
     one call at a time: each thread, and each such function, needs an XelError, an Xel_Comm (user_data may be the
     same), options and states, such as an Xel_RK_State, of its own. Otherwise a success may be wrong, or the program
     crashes.
   - Printouts of several threads mix: each needs an outfile of its own, or none at all.
   - Options and states that hold arrays aren't to be copied: the copy would share them.
   - The caller's functions may throw C++ exceptions, but for the handler of an XelError. No memory is lost, but what
     the call returns or changes is void then, and a state needs a new setup. Leaving them by longjmp loses memory. */
#ifndef XEL_H
#define XEL_H

#include "xel/a02.h"
#include "xel/c02.h"
#include "xel/c05.h"
#include "xel/c06.h"
#include "xel/d01.h"
#include "xel/d02.h"
#include "xel/e01.h"
#include "xel/e02.h"
#include "xel/e04.h"
#include "xel/f01.h"
#include "xel/f02.h"
#include "xel/f03.h"
#include "xel/f04.h"
#include "xel/f06.h"
#include "xel/f07.h"
#include "xel/f11.h"
#include "xel/frame.h"
#include "xel/g01.h"
#include "xel/g02.h"
#include "xel/g03.h"
#include "xel/g04.h"
#include "xel/g05.h"
#include "xel/g07.h"
#include "xel/g08.h"
#include "xel/g10.h"
#include "xel/g11.h"
#include "xel/g12.h"
#include "xel/g13.h"
#include "xel/h02.h"
#include "xel/h03.h"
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
#include "xel/y07.h"
#include "xel/y90.h"
#include "xel/y91.h"
#include "xel/y99.h"

#endif
