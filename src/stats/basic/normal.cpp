/*
 * Every probability here comes from a tail or an error function, with symmetry serving the other
 * side. A deviate is found from the probabilities within and beyond it, then placed by its level.
 */
#include "stats/basic/normal.hpp"

#include <cmath>

#include "frame/machine.hpp"
#include "stats/basic/normal_tables.hpp"

namespace xel::stats {

double normal_density(double x)
{
    constexpr double peak = 0.39894228040143267794;  // 1 / sqrt(2 pi)
    const double decay = std::exp(-0.5 * x * x);
    // The product 0.0 * decay keeps a NaN for a NaN x, where a plain 0.0 would hide it.
    return decay > smallest ? peak * decay : 0.0 * decay;
}

double normal_probability(Xel_TailProbability tail, double x)
{
    switch (tail) {
        case Xel_LowerTail:
            return normal_tail(-x);
        case Xel_UpperTail:
            return normal_tail(x);
        case Xel_TwoTailSignif:
            return 2.0 * normal_tail(std::fabs(x));
        default:
            return special::error_function(std::fabs(x) * std::sqrt(0.5));
    }
}

double normal_deviate(const SymmetricTails& at)
{
    if (at.within <= 0.75) return at.within * deviate_over_within(at.within * at.within);
    const double r = std::sqrt(-2.0 * std::log(at.beyond));
    // r < 4 means that more than e^-8, about 0.000335, lies beyond.
    return r < 4.0 ? deviate_beyond(r) : deviate_far_beyond(r);
}

double normal_deviate(double p)
{
    const SymmetricLevel level = symmetric_level(Xel_LowerTail, p);
    return level.place(normal_deviate(level));
}

}  // namespace xel::stats
