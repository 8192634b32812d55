/*
 * Runs the d01 integration routines on small fixed problems through the sweep's CALL. The
 * integrand is exp(-x²), which point feeds with a mix of two coordinates for the routines in
 * several dimensions. Many routines come in pairs, of which the second wants a function with a
 * trailing Xel_Comm pointer, so f_with_comm and point_with_comm drop that pointer and forward. The
 * records at the top of the sweep pair a structure with a function that frees its arrays, and the
 * calls below share them.
 */
#include "xel/d01.h"

#include <cmath>

#include "sweep/sweep.hpp"
#include "xel/frame.h"

namespace {

double f(double x) { return xel::sweep::answer(std::exp(-x * x)); }
double f_with_comm(double x, Xel_Comm*) { return f(x); }
// Reads two coordinates whatever ndim says, so x needs at least two elements. At the far corner
// (1, 2) of the box used below it gives f(1 + 0.6) = exp(-2.56).
double point(Integer, const double x[]) { return f(x[0] + 0.3 * x[1]); }
double point_with_comm(Integer ndim, const double x[], Xel_Comm*) { return point(ndim, x); }

void free_arrays(std::initializer_list<void*> arrays)
{
    // x04bdc wants the address of a pointer and gets that of the loop's copy, so the record's own
    // members keep their old addresses.
    for (void* array : arrays) x04bdc(&array);
}

}  // namespace

SWEEP("d01")
{
    const auto subintervals = record(Xel_Quad_Progress{}, [](Xel_Quad_Progress& qp) {
        free_arrays({qp.sub_int_beg_pts, qp.sub_int_end_pts, qp.sub_int_result, qp.sub_int_error});
    });
    const auto intervals = record(Xel_Quad_Fourier_Progress{}, [](Xel_Quad_Fourier_Progress& qp) {
        free_arrays({qp.interval_error, qp.interval_result, qp.interval_flag});
    });
    // Xel_MC_Work is itself a pointer, so the record is the one array to free.
    const auto memory = record(Xel_MC_Work{}, [](Xel_MC_Work& array) { free_arrays({array}); });
    const Values breaks = list(0.3, 0.7);
    const double abs = 1e-9, rel = 1e-9;

    CALL(d01ajc, f, 0.0, 1.0, abs, rel, 50, out(), work(), subintervals);
    CALL(d01sjc, f_with_comm, 0.0, 1.0, abs, rel, 50, out(), work(), subintervals, nullptr);
    CALL(d01akc, f, 0.0, 1.0, abs, rel, 50, out(), work(), subintervals);
    CALL(d01skc, f_with_comm, 0.0, 1.0, abs, rel, 50, out(), work(), subintervals, nullptr);
    CALL(d01alc, f, 0.0, 1.0, extent(2), breaks, abs, rel, 50, out(), work(), subintervals);
    CALL(d01slc, f_with_comm, 0.0, 1.0, extent(2), breaks, abs, rel, 50, out(), work(), subintervals, nullptr);
    CALL(d01amc, f, Xel_UpperSemiInfinite, 0.0, abs, rel, 50, out(), work(), subintervals);
    CALL(d01smc, f_with_comm, Xel_UpperSemiInfinite, 0.0, abs, rel, 50, out(), work(), subintervals, nullptr);
    CALL(d01anc, f, 0.0, 1.0, 20.0, Xel_Cosine, abs, rel, 50, out(), work(), subintervals);
    CALL(d01snc, f_with_comm, 0.0, 1.0, 20.0, Xel_Cosine, abs, rel, 50, out(), work(), subintervals, nullptr);
    CALL(d01apc, f, 0.0, 1.0, -0.5, 0.5, Xel_Alg_loga, abs, rel, 50, out(), work(), subintervals);
    CALL(d01spc, f_with_comm, 0.0, 1.0, -0.5, 0.5, Xel_Alg_loga, abs, rel, 50, out(), work(), subintervals, nullptr);
    CALL(d01aqc, f, 0.0, 1.0, 0.3, abs, rel, 50, out(), work(), subintervals);
    CALL(d01sqc, f_with_comm, 0.0, 1.0, 0.3, abs, rel, 50, out(), work(), subintervals, nullptr);
    // This pair takes a single tolerance, and the Fourier record with its three arrays instead of
    // subintervals.
    CALL(d01asc, f, 0.0, 2.0, Xel_Cosine, 50, 50, 1e-6, out(), work(), intervals);
    CALL(d01ssc, f_with_comm, 0.0, 2.0, Xel_Cosine, 50, 50, 1e-6, out(), work(), intervals, nullptr);

    CALL(d01bac, Xel_Legendre, f, 0.0, 1.0, 12);
    CALL(d01tac, Xel_Legendre, f_with_comm, 0.0, 1.0, 12, nullptr);
    CALL(d01bbc, Xel_Laguerre, 0.0, 1.0, 1, extent(12), out(12), out(12));
    CALL(d01gac, extent(5), list(0, 0.3, 0.7, 1.1, 2), numbers(5), out(), work());

    // Both corner lists have two elements, to match extent(2) and what point reads.
    CALL(d01fcc, extent(2), point, list(0, 0), list(1, 2), 100, 10000, 1e-6, out(), work());
    CALL(d01wcc, extent(2), point_with_comm, list(0, 0), list(1, 2), 100, 10000, 1e-6, out(), work(), nullptr);
    for (const Integer method : {Xel_ManyIterations, Xel_OneIteration}) {
        CALL(d01gbc, extent(2), point, method, Xel_Cold, list(0, 0), list(1, 2), 1000, extent(20000), 0.1, out(),
             work(), memory);
        CALL(d01xbc, extent(2), point_with_comm, method, Xel_Cold, list(0, 0), list(1, 2), 1000, extent(20000), 0.1,
             out(), work(), memory, nullptr);
    }
}
