/*
 * Leaves all the listed functions out of the sweep, since they handle text and files.
 */
#include "xel/y07.h"

#include "sweep/sweep.hpp"
#include "xel/y99.h"

SWEEP("y07", "y99")
{
    for (const char* name : {"y07aac", "y07abc", "y07acc", "y07adc", "y07aec", "y99aac", "y99abc"})
        leave_out(name, "texts and files");
}
