// y90wac: whether two characters are the same, letters in either case.
#include "frame/letters.hpp"
#include "xel/y90.h"

Boolean y90wac(char a, char b) { return xel::same_letter(a, b); }
