// h02zxx, h02buz, h02bux, h02buy, h02zxy: problems from open files in the MPS format, and the record that takes them.
#include "optim/options/free_by_name.hpp"
#include "optim/sparse_qp/mps_record.hpp"

using namespace xel::optim;

// A null prob is ignored.
void h02zxx(Xel_MIP_Problem* prob)
{
    if (prob != nullptr) initialise(*prob);
}

void h02buz(FILE* file, const MPS_options* mpsopts, const char* routine, Xel_MIP_Problem* prob, Xel_OutFile* outfile,
            XelError* fail)
{
    const xel::Report report(routine, fail);
    const MpsForm form{mpsopts->sparse != 0, mpsopts->mip != 0};
    // Success is reported only when read_record returns true. It gets the report as well, to tell
    // of a failure itself.
    if (read_record(file, request_of(*mpsopts), form, mpsopts->output_level, outfile, report, *prob)) report.success();
}

// status is written only on failure, so callers must go by the returned value and not read status
// after a success.
Boolean h02bux(Boolean sparse, Boolean hessian, Xel_MIP_Problem* prob, Integer* status)
{
    const Integer fault = make_arrays(*prob, sparse, hessian);
    if (fault != XE_NOERROR) *status = fault;
    return fault == XE_NOERROR;
}

void h02buy(Integer status, Xel_MIP_Problem* prob, const char* routine, XelError* fail)
{
    free_arrays(*prob);
    // A failed allocation keeps its own code; each other status is reported as an internal error.
    xel::Report(routine, fail).error(status == XE_ALLOC_FAIL ? XE_ALLOC_FAIL : XE_INTERNAL_ERROR);
}

void h02zxy(Xel_MIP_Problem* prob, const char* member, XelError* fail)
{
    free_by_name(prob, member, xel::Report("h02zxy", fail));
}
