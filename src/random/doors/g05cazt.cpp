// g05caz: the addresses of the calling thread's generator.
#include <cstddef>

#include "random/generator.hpp"
#include "xel/internal/g05.h"

using namespace xel::random;

// What callers reach beyond the addresses that they are given.
static_assert(offsetof(Generator, spare) == offsetof(Generator, digits) + 4 * Generator::slots * sizeof(Integer));
static_assert(offsetof(Generator, carried_gamma) == offsetof(Generator, carried_uniform) + sizeof(double));
static_assert(offsetof(Generator, index) == offsetof(Generator, batch) + Generator::batch_size * sizeof(double));

void g05caz(Boolean* first, Integer** digits, double** pair, double** batch, double** carried_normal)
{
    Generator& generator = this_thread_generator();
    *first = FALSE;
    *digits = generator.digits[0];
    *pair = &generator.carried_uniform;
    *batch = generator.batch;
    *carried_normal = &generator.carried_normal;
}
