// The size of the first step, from a look at how fast f changes with t and y (H. A. Watts, Starting step size for an
// ODE solver, 1983). Sizes are those of the largest component in terms of its weight, the error that it may have.
//
//   begin, take_slopes_ahead    f a little later: how fast it changes with t
//   perturb, take_perturbed...  f with y moved along f itself, then by the changes that this made, at last by the
//                               weights: how fast it changes with y
//   step                        the shortest of: the range; the h for which h^2 / 2 times the second derivative is 1,
//                               the error of one weight; the h for which h df/dy is 1
#pragma once

#include "ode/adams_record.hpp"

namespace xel::ode {

class AdamsStart {
public:
    struct Vectors {
        const double *y, *yp, *weights;
        double *spread, *perturbed, *slopes, *slopes_ahead;  // scratch
    };
    AdamsStart(Integer n, const Vectors& at, Integer order, double tiniest, double big, Xel_Adams_Start& saved)
        : n_(n), at_(at), order_(order), tiniest_(tiniest), big_(big), s_(saved)
    {
    }

    // begin starts a step from t towards b. Both return what is needed next, at t; with none, h is the step.
    AdamsRequest begin(double& t, double b);
    AdamsRequest go_on(AdamsRequest answered, double& t, double& h);

private:
    void take_slopes_ahead();
    AdamsRequest perturb(double& t);
    bool take_perturbed_slopes(AdamsRequest answered);
    void choose_direction(double change);
    double step() const;

    double weight(std::ptrdiff_t j) const { return order_ == 1 ? at_.weights[j] : std::pow(at_.weights[j], s_.power); }
    double norm(const double v[]) const
    {
        return largest_of(n_, [=](std::ptrdiff_t j) { return v[j]; });
    }

    std::ptrdiff_t n_;
    Vectors at_;
    Integer order_;
    double tiniest_, big_;  // the machine precision, and what stands for infinity
    Xel_Adams_Start& s_;
};

}  // namespace xel::ode
