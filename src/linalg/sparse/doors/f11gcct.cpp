// f11gcc, f11bcf: the figures of a solve, for a symmetric and for a general matrix.
#include "linalg/sparse/settings.hpp"
#include "xel/internal/f11.h"

void f11gcc(Integer* itn, double* stplhs, double* stprhs, double* anorm, double* sigmax, Integer* its, double* sigerr,
            Xel_Sparse_Comm* comm, Integer* ifail)
{
    const xel::sparse::SavedSettings saved(*comm);
    *ifail = saved.has_figures() ? 0 : 1;
    // The outputs are written even when there are no figures, from a fresh Figures, so only ifail
    // tells whether they mean anything. Calling figures() is left to the case in which
    // has_figures() is true.
    const xel::sparse::Figures figures = saved.has_figures() ? saved.figures() : xel::sparse::Figures{};
    *itn = figures.itn;
    *stplhs = figures.stplhs;
    *stprhs = figures.stprhs;
    *anorm = figures.anorm;
    *sigmax = figures.sigmax;
    *its = figures.its;
    *sigerr = figures.sigerr;
}

// Differs from f11gcc in that its and sigerr aren't handed out; the steps are the same, and a
// change to one usually belongs in both.
void f11bcf(Integer* itn, double* stplhs, double* stprhs, double* anorm, double* sigmax, Xel_Sparse_Comm* comm,
            Integer* ifail)
{
    const xel::sparse::SavedSettings saved(*comm);
    *ifail = saved.has_figures() ? 0 : 1;
    const xel::sparse::Figures figures = saved.has_figures() ? saved.figures() : xel::sparse::Figures{};
    *itn = figures.itn;
    *stplhs = figures.stplhs;
    *stprhs = figures.stprhs;
    *anorm = figures.anorm;
    *sigmax = figures.sigmax;
}
