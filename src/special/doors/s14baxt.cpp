// s14bax: t - ln(1 + t).
#include "special/incomplete_gamma.hpp"
#include "xel/internal/s14.h"

using namespace xel::special;

double s14bax(double lambda) { return log_remainder(lambda); }
