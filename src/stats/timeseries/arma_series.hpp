// Random series of a mixed autoregressive and moving average process, in pieces that join.
#pragma once

#include <cstddef>

#include "random/generator.hpp"
#include "xel/types.h"

namespace xel::stats {

// y_t = mean + u_t - theta_1 u_{t-1} - ..., where u_t = phi_1 u_{t-1} + ... + e_t and e_t has the given variance.
struct ArmaProcess {
    Integer p, q;
    const double *phi, *theta;
    double mean, variance;
};

// The caller's record of where a series stands: work space, the last values of u in a ring, and the process itself.
// What stands where is an interface.
class ArmaRecord {
public:
    ArmaRecord(const ArmaProcess& process, double r[]);

    // Draws the first history from the exact distribution of u. False if the process isn't stationary.
    bool begin(random::Generator& generator);
    // Looks whether the record continues this process: XE_NOERROR, XE_START_P_Q or XE_REF_VEC.
    Integer resume();
    void draw(random::Generator& generator, Integer n, double w[]);
    void save() const;

private:
    std::ptrdiff_t older(std::ptrdiff_t place) const { return place == first_ ? last_ : place - 1; }

    const ArmaProcess& process_;
    double* r_;
    std::ptrdiff_t first_, last_, newest_;  // the ring's ends, and where u_{t-1} stands
};

}  // namespace xel::stats
