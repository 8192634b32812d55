// Clears the report that a solver hands to the caller's print function.
#include "xel/e04.h"

void e04paz(Xel_Search_Report* st)
{
    if (st == nullptr) return;
    *st = {};
    st->endstate = Xel_EndStateNotSet;
    st->node_state = Xel_NS_NotSet;
}
