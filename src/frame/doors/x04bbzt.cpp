// x04bbz: converts a text to upper case.
#include <cctype>

#include "xel/frame.h"

void x04bbz(char* text)
{
    for (; *text != '\0'; ++text) *text = static_cast<char>(std::toupper(static_cast<unsigned char>(*text)));
}
