// The columns that selected eigenvectors of a real matrix take: two for a conjugate pair, one for a real eigenvalue.
#pragma once

#include "xel/types.h"

namespace xel {

// Returns how many columns the selected eigenvectors take. columns_of(k) tells how many belong to the eigenvalue k,
// which begins a pair if they are two. One flag of a pair is enough; the first one is set then, and the other one
// cleared.
template <class ColumnsOf>
Integer count_selected_columns(Integer n, Boolean select[], ColumnsOf columns_of)
{
    Integer selected = 0;
    for (Integer k = 0, columns; k < n; k += columns) {
        columns = columns_of(k);
        // The last eigenvalue may lack its partner.
        if (columns == 2 && k + 1 < n) {
            select[k] = select[k] || select[k + 1];
            select[k + 1] = FALSE;
        }
        if (select[k]) selected += columns;
    }
    return selected;
}

}  // namespace xel
