// The residuals of a sum of squares, and what is known of their derivatives.
#pragma once

#include <utility>

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "optim/smooth/units.hpp"
#include "xel/e04.h"

namespace xel::optim {

// Symmetric matrices by their diagonal and what is beneath it, row by row.
struct PackedCurvature {
    double *lower, *diagonal;
};

// T = f_1 f_1'' + ... + f_m f_m'' is what a sum of squares curves by beyond J'J. Wanted: V' T V and V' T p.
struct CurvatureRequest {
    const double *x, *f;
    double sum;  // of squares
    Integer q;
    MatrixView<const double> v;  // directions in its columns
    const double* p;             // null: zero
    PackedCurvature matrix;
    double* product;
};

// A step that was taken: x is length * p further.
struct TakenStep {
    double length;
    const double *p, *g, *old_g;
    MatrixView<const double> jacobian;
};

// T, as its upper triangle row by row, can be learnt from the changes of the gradient. work has room for n elements.
void project_curvature(Integer n, const double t[], const CurvatureRequest& request, double work[]);
// work has room for m + 2 n elements.
void learn_curvature(Integer m, Integer n, double t[], const TakenStep& step, double work[]);

// All numbers here count in its units. Only the caller's function sees the caller's own.
class ResidualModel {
public:
    const Integer m, n;
    Units units;
    virtual explicit operator bool() const { return curvature_memory_ && units; }  // there was memory

    // The values of the caller's flag.
    enum Request : Integer { values = 0, jacobian = 1, both = 2 };  // jacobian: f is known

    // The next three functions return false when the caller's function asks for an end. x is displaced for a while.
    virtual bool evaluate(Request request, double x[], double f[], const MatrixView<double>& jacobian) = 0;
    // T as the steps so far have shown it.
    virtual bool find_curvature(const CurvatureRequest& request);

    // Begins at a point, all in units that may be new: differences, which are a part of them, are then taken anew.
    virtual bool begin(bool in_new_units, double x[], double f[], const MatrixView<double>& jacobian);
    void learn(const TakenStep& step) { learn_curvature(m, n, t_, step, work_); }
    // Whether it may take calls to find the curvature.
    virtual bool has_costly_curvature() const { return false; }
    // From now on the residuals may have as few digits as single precision leaves. False: that changes nothing.
    virtual bool expect_few_digits() { return false; }

    // The length of a gradient that counts as zero, for a sum of squares of order 1.
    virtual double negligible_gradient(double optim_tol) const = 0;
    // The part of a column of the Jacobian that may be errors.
    virtual double jacobian_error() const = 0;

    // How much the residuals may change by the last digits of variables far from the origin, such as dates.
    double errors_by_dates(const MatrixView<const double>& jacobian) const;

    Integer evaluations = 0;  // of the residuals, with those before the run

protected:
    ResidualModel(Integer m, Integer n, Xel_Comm* comm);
    ~ResidualModel() = default;

    Xel_Comm* const comm_;

private:
    double *t_ = nullptr, *work_ = nullptr;
    const WorkArrays curvature_memory_;
};

// Residuals known from values alone: derivatives by differences.
class DifferencedResiduals final : public ResidualModel {
public:
    DifferencedResiduals(Xel_ResidualValues function, Integer m, Integer n, Xel_Comm* comm)
        : ResidualModel(m, n, comm), function_(function), memory_(array(displaced_f_, m), array(point_, n))
    {
    }
    explicit operator bool() const override { return memory_ && ResidualModel::operator bool(); }

    bool evaluate(Request request, double x[], double f[], const MatrixView<double>& jacobian) override;
    bool find_curvature(const CurvatureRequest& request) override;
    bool begin(bool in_new_units, double x[], double f[], const MatrixView<double>& jacobian) override
    {
        return ResidualModel::begin(in_new_units, x, f, jacobian) &&
               (!in_new_units || evaluate(Request::jacobian, x, f, jacobian));
    }
    bool has_costly_curvature() const override { return true; }
    double negligible_gradient(double optim_tol) const override { return negligible_gradient_length + optim_tol; }
    bool expect_few_digits() override { return std::exchange(errors_, few_digits) != few_digits; }
    double jacobian_error() const override { return 3.0 * std::sqrt(errors_); }  // some times that of a difference

private:
    bool call(const double x[], double f[]);
    // Column j of the Jacobian, by a displacement of x_j.
    bool displace(std::ptrdiff_t j, double h, double x[], const double f[], const MatrixView<double>& jacobian);
    double root_of_errors() const;  // the part of x's size that second differences go over

    // The part of the residuals that may be errors, and what it is in single precision.
    double errors_ = precision;
    static constexpr double few_digits = 1e-7;

    const Xel_ResidualValues function_;
    double *displaced_f_ = nullptr, *point_ = nullptr;
    const WorkArrays memory_;
};

// Residuals with a Jacobian of the caller's.
class DifferentiableResiduals final : public ResidualModel {
public:
    DifferentiableResiduals(Xel_Residuals function, Integer m, Integer n, Xel_Comm* comm)
        : ResidualModel(m, n, comm), function_(function)
    {
    }

    bool evaluate(Request request, double x[], double f[], const MatrixView<double>& jacobian) override;
    double negligible_gradient(double) const override { return negligible_gradient_length; }
    double jacobian_error() const override { return rounding; }

private:
    const Xel_Residuals function_;
};

}  // namespace xel::optim
