/*
 * Runs one step of an iterative solve and returns the next request to the caller. take_step checks
 * the record, works out which request has been served and whether the caller wants an end, then
 * calls the method that method_of picks. Each method goes through the template advance, which
 * rebuilds a solver from the record, lets it run to its next request and stores it again. Between
 * two calls the solve lives in the record and in work, so both must stay untouched until the end.
 */
#include "linalg/sparse/solve_step.hpp"

#include <cstring>
#include <type_traits>

#include "linalg/sparse/bicgstab.hpp"
#include "linalg/sparse/cgs.hpp"
#include "linalg/sparse/conjugate_gradients.hpp"
#include "linalg/sparse/gmres.hpp"
#include "linalg/sparse/lanczos.hpp"

namespace xel::sparse {
namespace {

// Takes what the method knows out of its place in the caller's record, and puts it back after the step.
template <class Iteration, std::size_t length>
Request advance(Request answered, const SavedSettings& saved, Call& call, double (&room)[length])
{
    // The bytes in room have this layout. They are written and read here with memcpy, so a solve
    // must go on with the Iteration that it began with.
    struct Memory {
        Progress progress;
        typename Iteration::State state;
    };
    static_assert(sizeof(Memory) <= sizeof room && std::is_trivially_copyable_v<Memory>);
    Memory memory{};
    const bool starts = answered == Request::none;
    if (starts) {
        static_cast<Settings&>(memory.progress) = saved.settings(Iteration::kind);
        static_cast<Figures&>(memory.progress) = saved.figures();
    } else {
        std::memcpy(&memory, room, sizeof memory);
    }
    // A wish to stop is kept in the record, since the next test may be several calls away: a 5
    // given in answer to a product still holds when the test comes.
    call.stop = memory.progress.stops = memory.progress.stops || call.stop;

    Iteration solver(memory.progress, memory.state, call);
    // While the norm of A is being estimated the method has no vectors of its own yet, so giving
    // up then shows the guess x instead of calling abandon.
    const bool begins = starts || solver.estimates_norm;
    Request request = Request::none;
    if (call.ending != Ending::converged) request = begins ? solver.end_at_guess() : solver.abandon(call.ending);
    else if (starts) request = solver.take_problem(Iteration::kind);
    else if (begins) request = solver.find_norms(Iteration::kind);
    else request = solver.advance();
    // At this point none means that the norms are known and nothing has been asked for, so the
    // method can begin. A right-hand side of norm zero needs no iteration.
    if (request == Request::none) request = solver.bnorm == 0.0 ? solver.end_at_zero() : solver.begin();

    memory = {solver, solver};  // either part of it, without what is only there during the call
    std::memcpy(room, &memory, sizeof memory);
    saved.store(solver, request);
    return request;
}

// No number is refused: for a general matrix 0 gives gmres and 7 gives bicgstab, for a symmetric
// one 0 gives lanczos.
Method method_of(Kind kind, Integer number)
{
    if (kind == Kind::symmetric) return number == 1 ? conjugate_gradients : lanczos;
    return number <= 1 ? gmres : number == 2 ? cgs : bicgstab;
}

// What keeps a record from starting a solve, or Ending::converged.
Ending find_fault(Integer irevcm, Integer lwork, const SavedSettings& saved, bool is_of_kind)
{
    // The order decides what is told. After an end, irevcm 4 gives ended_before, 1 gives
    // bad_request, and 0 gives not_prepared, because the stage is no longer prepared.
    if (saved.stage() == Stage::ended && irevcm == static_cast<Integer>(Request::end)) return Ending::ended_before;
    if (irevcm != static_cast<Integer>(Request::none)) return Ending::bad_request;
    if (saved.stage() != Stage::prepared || !is_of_kind) return Ending::not_prepared;
    return lwork < saved.work_length() ? Ending::bad_length : Ending::converged;
}

}  // namespace

Request gmres(Request answered, const SavedSettings& saved, Call& call)
{
    return advance<Gmres>(answered, saved, call, call.comm->gmres.room);
}
Request cgs(Request answered, const SavedSettings& saved, Call& call)
{
    return advance<Cgs>(answered, saved, call, call.comm->cgs.room);
}
Request bicgstab(Request answered, const SavedSettings& saved, Call& call)
{
    return advance<Bicgstab>(answered, saved, call, call.comm->bicgstab.room);
}
Request conjugate_gradients(Request answered, const SavedSettings& saved, Call& call)
{
    return advance<ConjugateGradients>(answered, saved, call, call.comm->conjugate_gradients.room);
}
Request lanczos(Request answered, const SavedSettings& saved, Call& call)
{
    return advance<Lanczos>(answered, saved, call, call.comm->lanczos.room);
}

Ending take_step(Kind kind, Integer* irevcm, double u[], double v[], double work[], Integer lwork,
                 Xel_Sparse_Comm& comm)
{
    const SavedSettings saved(comm);
    Call call{u, v, work, false, Ending::converged, &comm};
    Request answered = Request::none;
    const bool is_of_kind = comm.kind == static_cast<Integer>(kind);
    // A solve under way for the other kind of matrix comes here too, and find_fault turns it down.
    // The length of work is tested at the start and not again.
    if (saved.stage() != Stage::solving || !is_of_kind) {
        const Ending fault = find_fault(*irevcm, lwork, saved, is_of_kind);
        *irevcm = static_cast<Integer>(Request::end);
        // The settings of a solve that was started wrongly are not used for another try.
        if (fault == Ending::bad_request || fault == Ending::bad_length) saved.clear();
        if (fault != Ending::converged) return fault;
        saved.go_to(Stage::solving);
    } else {
        // The codes 5 and 6 don't say which request was served, so it is taken from the record,
        // where the last step stored it.
        answered = saved.last_request();
        call.stop = *irevcm == 5;
        if (*irevcm == 6) call.ending = Ending::abandoned;
        else if (!call.stop && Request{*irevcm} != answered) call.ending = Ending::bad_request;
    }
    const Request request = method_of(kind, saved.method())(answered, saved, call);
    *irevcm = static_cast<Integer>(request);
    if (request == Request::end) saved.go_to(Stage::ended);
    // Before the end, converged means no more than that the call was in order.
    return request == Request::end ? call.ending : Ending::converged;
}

void take_step_of(Method method, Integer* irevcm, const SavedSettings& saved, double u[], double v[], double work[],
                  Xel_Sparse_Comm& comm, Integer* ending)
{
    // Thus -10 is request -1 with a stop, and 200 is request 2 without one. What ends the solve at
    // once is a value in *ending other than converged.
    const Integer factor = std::abs(*irevcm) > 99 ? 100 : std::abs(*irevcm) > 9 ? 10 : 1;
    Call call{u, v, work, factor == 10, Ending{*ending}, &comm};
    *irevcm = static_cast<Integer>(method(Request{*irevcm / factor}, saved, call));
    *ending = static_cast<Integer>(call.ending);
}

}  // namespace xel::sparse
