// y90pmf_f: prints two complex vectors on standard output.
#include "testsupport/record_printers.hpp"
#include "xel/internal/y90.h"

void y90pmf_f(const char* title, const char* head1, const char* head2, Integer n, const Complex x[], Integer incx,
              const Complex y[], Integer incy)
{
    xel::testsupport::print_vector_records({title, head1, head2}, n, {x, incx}, {y, incy});
}
