// x04baw: writes a text through an output-file record.
#include "frame/output.hpp"

void x04baw(Xel_OutFile* file, const char* text) { xel::write(*file, text, ""); }
