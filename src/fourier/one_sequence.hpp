// What the transforms of one sequence share: the lengths they accept, and what they do when there is no memory.
#pragma once

#include "fourier/in_place.hpp"
#include "fourier/transform.hpp"
#include "frame/report.hpp"

namespace xel::fourier {

// The length of one sequence: at least 2, with at most 20 prime factors, none above 19.
class SequenceLength {
public:
    // Reports what is wrong with n.
    SequenceLength(const Report& report, Integer n) : n_(n), valid_(accept(report)) {}
    explicit operator bool() const { return valid_; }
    Integer n() const { return n_; }
    const InPlaceFactors& factors() const { return factors_; }

private:
    bool accept(const Report& report);

    Integer n_;
    InPlaceFactors factors_;
    bool valid_;
};

// The engine for one sequence. Without memory the transforms are made in place, so that they can't fail.
class OneSequence {
public:
    OneSequence(Values values, const SequenceLength& length)
        : n_(length.n()), factors_(length.factors()), engine_(values, n_, 1)
    {
    }
    void complex_to_complex(double* x, double* y, double scale);
    void real_to_hermitian(double* x, double scale);
    void hermitian_to_real(double* x, double scale);

private:
    Integer n_;
    const InPlaceFactors& factors_;
    CallTransform engine_;
};

}  // namespace xel::fourier
