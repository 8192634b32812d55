// The names of a test program's files, and the buffer of y99abc.
#include "xel/y99.h"

const char* global_resfile = nullptr;
const char* global_datafile = nullptr;
char y99_buf[512];
