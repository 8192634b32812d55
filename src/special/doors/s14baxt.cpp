// s14bax: t - ln(1 + t).
#include "special/incomplete_gamma.hpp"
#include "xel/internal/s14.h"

double s14bax(double lambda) { return xel::log_remainder(lambda); }
