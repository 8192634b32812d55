/*
 * Chooses among three builds of one kernel by the vector width asked for at each call, and passes
 * the arguments on unchanged.
 */
#include "linalg/dense/reflected_triangle.hpp"

#include "frame/vector_unit.hpp"

namespace xel {
namespace {

#define VECTOR_CODE "linalg/dense/reflected_triangle.inc"
#include "frame/each_vector_unit.inc"

}  // namespace

void update_and_multiply(std::ptrdiff_t n, double* a, std::ptrdiff_t tda, const double* u, const double* q,
                         const double* x, double* y)
{
    const int width = vector_width();
    // A width other than 8 or 4 takes the narrow build.
    const auto kernel = width == 8 ? widest::update_and_multiply
                      : width == 4 ? wide::update_and_multiply
                                   : narrow::update_and_multiply;
    kernel(n, a, tda, u, q, x, y);
}

}  // namespace xel
