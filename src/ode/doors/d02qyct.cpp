// d02qyc: frees what the record of an Adams integration holds.
#include "ode/adams_memory.hpp"

void d02qyc(Xel_Adams_State* opt)
{
    if (xel::ode::is_known(*opt)) xel::ode::release_arrays(*opt);
}
