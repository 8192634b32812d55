// x04bcz: converts a text to lower case.
#include <cctype>

#include "xel/frame.h"

void x04bcz(char* text)
{
    for (; *text != '\0'; ++text) *text = static_cast<char>(std::tolower(static_cast<unsigned char>(*text)));
}
