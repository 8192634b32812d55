// f11bbz, f11bbt, f11bbp, f11gbz, f11gby: the methods by themselves.
#include "linalg/sparse/solve_step.hpp"
#include "xel/internal/f11.h"

// Each of these five makes one step and returns to the caller, who reads in *irevcm what is wanted
// and calls again. What the method has to remember lies outside the function, so the arrays and
// *comm must be passed on unchanged between calls.
void f11bbz(Integer* irevcm, Integer isave[], double rsave[], double u[], double v[], double work[], Integer,
            Xel_Sparse_Comm* comm, Integer* ierr)
{
    take_step_of(xel::sparse::gmres, irevcm, {isave, rsave}, u, v, work, *comm, ierr);
}
// The method is the only difference from f11bbz, so a change to the protocol belongs in
// take_step_of.
void f11bbt(Integer* irevcm, Integer isave[], double rsave[], double u[], double v[], double work[], Integer,
            Xel_Sparse_Comm* comm, Integer* ierr)
{
    take_step_of(xel::sparse::cgs, irevcm, {isave, rsave}, u, v, work, *comm, ierr);
}
void f11bbp(Integer* irevcm, Integer isave[], double rsave[], double u[], double v[], double work[], Integer,
            Xel_Sparse_Comm* comm, Integer* ierr)
{
    take_step_of(xel::sparse::bicgstab, irevcm, {isave, rsave}, u, v, work, *comm, ierr);
}
// The methods for symmetric matrices run through the same take_step_of as the general ones.
void f11gbz(Integer* irevcm, Integer isave[], double rsave[], double u[], double v[], double work[], Integer,
            Xel_Sparse_Comm* comm, Integer* ierr)
{
    take_step_of(xel::sparse::conjugate_gradients, irevcm, {isave, rsave}, u, v, work, *comm, ierr);
}
// A solve begun here has to go on here: another method wouldn't understand the saved state.
void f11gby(Integer* irevcm, Integer isave[], double rsave[], double u[], double v[], double work[], Integer,
            Xel_Sparse_Comm* comm, Integer* ierr)
{
    take_step_of(xel::sparse::lanczos, irevcm, {isave, rsave}, u, v, work, *comm, ierr);
}
