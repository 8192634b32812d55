// f11baz: keeps the settings of a solve in its record, and how far it has come.
#include "linalg/sparse/settings.hpp"
#include "xel/internal/f11.h"

void f11baz(Integer job, Integer isave[], double rsave[], Xel_Sparse_Comm* comm, Integer* ierr)
{
    using xel::sparse::SavedSettings, xel::sparse::Stage, xel::sparse::Request;
    const SavedSettings callers(isave, rsave), kept(*comm);
    *ierr = 0;
    switch (job) {
        case 1:
            // The stage is set before the copy so that the kept record receives it too.
            callers.go_to(Stage::prepared);
            return kept.copy(callers);
        case 2:
            // Settings can be fetched for a solve once: the stage moves on, so a second fetch
            // without a new job 1 ends with *ierr = 1.
            if (kept.stage() != Stage::prepared) break;
            kept.go_to(Stage::solving);
            return callers.copy(kept);
        case 3:
            // The end is marked first, so that both records show it.
            if (callers.last_request() == Request::end) callers.go_to(Stage::ended);
            return kept.copy(callers);
        case 4:
            if (!kept.has_figures()) break;
            return callers.copy(kept);
        default:
            // An unknown job does nothing and leaves *ierr at 0.
            return;
    }
    *ierr = 1;
}
