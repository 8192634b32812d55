// g10cao to g10caz: the steps of smoothing by running medians.
#include <algorithm>
#include <cmath>

#include "stats/basic/units.hpp"
#include "stats/regression/running_medians.hpp"
#include "xel/internal/g10.h"

using namespace xel::stats;

namespace {

// Only ever raises the flag, so one flag can gather the changes of several steps. The caller has
// to clear it before the first.
void note(bool change, Boolean* changed)
{
    if (change) *changed = TRUE;
}

// Step is a member of the smoother.
template <class Step>
void smooth_by_root(double y[], Integer n, Step step)
{
    // These functions have no way to report an error, so if the smoother can't be set up, all of y
    // becomes NaN.
    const RootSmoother root(n, y);
    if (root) (root.*step)(y);
    else std::fill_n(y, n, std::nan(""));
}

}  // namespace

// The scratch arrays in this and later signatures are unnamed because the steps do not use them.
void g10cao(double y[], Integer n, Integer span, double[], Integer[]) { take_running_medians(n, y, span); }

void g10cap(double a, double b, double c, double* out, Boolean* changed)
{
    *out = median(a, b, c);
    // Compared with b, the middle one in position: 3, 9, 5 gives 5 and raises the flag, while 3,
    // 5, 9 leaves it alone.
    note(*out != b, changed);
}

void g10caw(double y[], Integer n, Boolean* changed) { note(take_medians_of_three(n, y), changed); }
// blur_of is worked out from y before split_plateaus starts to change it.
void g10caq(double y[], Integer n, Boolean* changed) { note(split_plateaus(n, y, blur_of(n, y)), changed); }
void g10car(double y[], Integer n) { smooth_ends(n, y); }
void g10cat(double y[], Integer n) { take_weighted_means(n, y); }

// The value put in last is meant for g10cax, which takes it when the means of two follow the
// medians of four.
void g10cav(double y[], Integer n, double* last, double[]) { *last = take_medians_of_four(n, y); }
void g10cax(double y[], Integer n, double last) { take_means_of_two(n, y, last); }
void g10cau(double y[], Integer n, double[]) { take_medians_of_five(n, y); }

void g10cas(double y[], Integer n) { smooth_by_root(y, n, &RootSmoother::settle); }
void g10cay(double y[], Integer n) { smooth_by_root(y, n, &RootSmoother::smooth); }
void g10caz(double y[], Integer n) { smooth_by_spans(n, y); }
