// x04bav: writes a line through an output-file record.
#include "frame/output.hpp"

void x04bav(Xel_OutFile* file, const char* text) { xel::write(*file, text, "\n"); }
