// The print formats of the chapters, as exported data.
#include "frame/output.hpp"

// Builds a table of format strings per chapter by expanding its .def list, closed by an empty
// string. The macros are defined again because output.hpp undefines them.
#define XEL_FORMAT(key, text) #key ": " text,
// Adjacent literals join: key K with text "%s" gives "K:%s" here, "K: %s" above.
#define XEL_FORMAT_TIGHT(key, text) #key ":" text,

const char* const xel_e04mesg[] = {xel::e04_formats[XM_E04_DUMMY],
#include "xel/internal/print_formats/e04.def"
                                   ""};
// No leading entry here, so the list itself starts at index 0.
const char* const xel_g02mesg[] = {
#include "xel/internal/print_formats/g02.def"
    ""};
const char* const xel_g03mesg[] = {xel::g03_formats[XM_G03_DUMMY],
#include "xel/internal/print_formats/g03.def"
                                   ""};
const char* const xel_g12mesg[] = {xel::g12_formats[XM_G12_DUMMY],
#include "xel/internal/print_formats/g12.def"
                                   ""};
const char* const xel_g13mesg[] = {xel::g13_formats[XM_G13_DUMMY],
#include "xel/internal/print_formats/g13.def"
                                   ""};
const char* const xel_h02mesg[] = {xel::h02_formats[XM_H02_DUMMY],
#include "xel/internal/print_formats/h02.def"
                                   ""};
