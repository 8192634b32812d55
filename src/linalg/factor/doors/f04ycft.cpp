// f04ycf_c, f04ycf_f: estimate the 1-norm of a matrix from products with vectors.
#include "frame/ifail.hpp"
#include "linalg/factor/norm_estimator.hpp"
#include "xel/internal/f04.h"

namespace {

// Makes one move of an estimate that the caller drives: kase 0 starts it, another value continues
// it from state, and the stage that comes back becomes the new kase. With n below 1 kase is set to
// 0 and the error reported.
void estimate(Integer* kase, const xel::NormEstimator& estimator, xel::EstimateState& state, Integer* ifail)
{
    const xel::IfailReport report("F04YCF", ifail);
    if (estimator.n < 1) {
        *kase = 0;
        return report.error(1, " ** On entry, N .lt. 1: N = %1ld", estimator.n);
    }
    *kase = static_cast<Integer>(*kase == 0 ? estimator.start(state) : estimator.step(state));
    report.success();
}

}  // namespace

void f04ycf_c(Integer* kase, Integer n, double x[], double* est, double v[], Integer isgn[], Integer state[],
              Integer* ifail)
{
    xel::EstimateState record{};
    // The caller's state is read only when an estimate is under way, so it needs no values before
    // the first call.
    if (*kase != 0) record = {state[0], static_cast<xel::EstimateStage>(state[1]), state[2]};
    estimate(kase, {n, x, v, est, isgn}, record, ifail);
    // After a refused n the caller's state stays untouched.
    if (n < 1) return;
    state[0] = record.units;
    state[1] = static_cast<Integer>(record.stage);
    state[2] = record.index;
}

void f04ycf_f(Integer* kase, Integer n, double x[], double* est, double v[], Integer isgn[], Integer* ifail)
{
    xel::EstimateState first_step{0, xel::EstimateStage::sign_sums, 0};
    estimate(kase, {n, x, v, est, isgn}, first_step, ifail);
}
