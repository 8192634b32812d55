// One call of a solver, whichever method it uses.
#pragma once

#include "linalg/sparse/settings.hpp"

namespace xel::sparse {

// A method for one request after the other: all of them have this form. answered: the request that the caller has
// served, none to start. Returns the next one; call.ending is set with Request::end.
using Method = Request (*)(Request answered, const SavedSettings& saved, Call& call);

Request gmres(Request answered, const SavedSettings& saved, Call& call);
Request cgs(Request answered, const SavedSettings& saved, Call& call);
Request bicgstab(Request answered, const SavedSettings& saved, Call& call);
Request conjugate_gradients(Request answered, const SavedSettings& saved, Call& call);
Request lanczos(Request answered, const SavedSettings& saved, Call& call);

// Goes on with the solve that a record is prepared for. irevcm is what the caller was asked for last, 0 to start, or
// what the caller wants instead: 5, an end at the next test; 6, an end now. It returns the next request. Returns how
// the solve ended.
Ending take_step(Kind kind, Integer* irevcm, double u[], double v[], double work[], Integer lwork,
                 Xel_Sparse_Comm& comm);

// One call of a method alone, without the checks of take_step: a reply of the caller's is told by ten times the code of
// the last request, and an end at once by a hundred times.
void take_step_of(Method method, Integer* irevcm, const SavedSettings& saved, double u[], double v[], double work[],
                  Xel_Sparse_Comm& comm, Integer* ending);

}  // namespace xel::sparse
