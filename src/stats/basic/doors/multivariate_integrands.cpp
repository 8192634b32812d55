// g01hbz_c, g01hby_c: the integrands of the multivariate normal probability for three and for more variables.
#include "stats/basic/multivariate_normal.hpp"

using namespace xel::stats;

namespace {

const Xel_MvnBlock& block_in(const Xel_Comm* comm) { return *static_cast<const Xel_MvnBlock*>(comm->user_data); }

}  // namespace

double g01hbz_c(double x, Xel_Comm* comm) { return density_and_rest(1, &x, block_in(comm)); }

double g01hby_c(Integer ndim, const double x[], Xel_Comm* comm) { return density_and_rest(ndim, x, block_in(comm)); }
