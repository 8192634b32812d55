// g03xzc: releases the rows of a dendrogram.
#include "frame/workspace.hpp"
#include "xel/g03.h"

void g03xzc(char*** rows)
{
    if (*rows == nullptr) return;
    xel::release(**rows);
    xel::release(*rows);
}
