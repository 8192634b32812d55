// e04hcz: the directions along which derivatives are checked.
#include "optim/smooth/promised_changes.hpp"
#include "xel/internal/e04.h"

void e04hcz(Integer n, double a[], double b[]) { xel::optim::test_directions(n, a, b); }
