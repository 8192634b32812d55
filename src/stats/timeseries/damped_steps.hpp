// The steps of a search for the least value of a function that is a sum of squares for the most part: damped after
// Levenberg (1944) and Marquardt (1963). Their matrix has the products of the derivatives and a part for what these
// miss, learnt from the steps (Dennis, Gay and Welsch 1981).
#pragma once

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel::stats {

// Solves L L' x = b in place.
void solve_with_factor(std::ptrdiff_t n, const MatrixView<const double>& l, double x[]);

class DampedSteps {
public:
    // The damping at the start, and the factor it changes by.
    DampedSteps(std::ptrdiff_t count, double damping, double factor);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // To be set at each new point: half the slopes of the function downwards, the products of the derivatives (the
    // lower triangle counts), and the squared lengths by which steps are damped.
    double *downhill, *lengths;
    double& product(std::ptrdiff_t i, std::ptrdiff_t j) { return products_[i * count_ + j]; }

    // After that: learns from the step that led there.
    void begin();
    // The next step to try. False if the equations have no solution.
    bool find();
    const double* step() const { return step_; }

    double strongest_damping() const;  // of any unknown, beside what the equations have for it
    bool is_exhausted() const;         // nothing moves any more
    void damp_less();
    void damp_more() { damping_ *= factor_; }
    // More damping for these alone, up to the next point.
    void restrain(std::ptrdiff_t first, std::ptrdiff_t count);

private:
    bool factorise(double damping);

    const std::ptrdiff_t count_;
    const double factor_;
    double damping_;
    double *products_, *curvature_, *matrix_;  // lower triangles
    double *step_, *last_downhill_, *work_;
    double* restraints_;  // how many times stronger the damping of an unknown is
    const WorkArrays memory_;
    int points_ = 0;
};

}  // namespace xel::stats
