// Normal deviates from comparisons of uniforms, without a logarithm or a root.
#pragma once

#include "random/generator.hpp"

namespace xel::random {

// Brent's algorithm GRAND (Communications of the ACM 17, 1974, algorithm 488).
double standard_normal(Generator& generator);

}  // namespace xel::random
