// g01emw_c to g01emz_c, g01emw_f to g01emz_f: limits and integrands of the studentized range's lower tail.
#include "stats/basic/range_integral.hpp"

using namespace xel::stats;

namespace {

// user must point to a Xel_RangeBlock that outlives the integration; the cast cannot check this.
const Xel_RangeBlock& range_in(void* user) { return *static_cast<const Xel_RangeBlock*>(user); }

}  // namespace

// These four get their parameters through the pointer, so integrations with separate blocks do not
// disturb one another.
double g01emw_c(double s, void* user) { return upper_limit(range_in(user), s); }
double g01emx_c(double s, void* user) { return lower_limit(range_in(user), s); }
double g01emy_c(double z, double s, void* user) { return integrand(range_in(user), z, s); }
double g01emz_c(double z, Xel_Comm* comm) { return integrand_for_known_deviation(range_in(comm->user_data), z); }

// These have no argument for a block and read integral_of_this_thread instead. It must be filled
// before the integration, on the thread that calls them.
double g01emw_f(double s) { return upper_limit(integral_of_this_thread, s); }
double g01emx_f(double s) { return lower_limit(integral_of_this_thread, s); }
double g01emy_f(double z, double s) { return integrand(integral_of_this_thread, z, s); }
double g01emz_f(double z) { return integrand_for_known_deviation(integral_of_this_thread, z); }
