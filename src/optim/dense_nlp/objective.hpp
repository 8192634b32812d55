// What the nonlinear solvers minimise, in terms of the caller's functions.
#pragma once

#include "optim/dense_nlp/function_group.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

class Objective : public FunctionGroup {
public:
    // The objective's value, given those of the functions; and its gradient, given their derivatives as well.
    virtual double value(const double results[]) const = 0;
    virtual void gradient(const double results[], const MatrixView<const double>& derivatives, double g[]) const = 0;

    // What rounding errors of the functions do to the objective, beyond those of a value of its size.
    virtual double rounding() const { return 0.0; }

    // How many functions are squared for it; 0 when it is a function itself.
    virtual Integer residuals() const { return 0; }

    // Some objectives tell more of their Hessian than an update learns: r := its factor in the frame of the working
    // set, every so many iterations, or 0. False: no memory.
    virtual Integer model_period() const { return 0; }
    [[nodiscard]] virtual bool model_hessian(const WorkingSet&, HessianFactor&) { return true; }

protected:
    using FunctionGroup::FunctionGroup;
    ~Objective() = default;
};

// One smooth function.
class SmoothFunction final : public Objective {
public:
    SmoothFunction(Xel_Objective function, Integer n, double g[], Xel_Comm* comm)
        : Objective(1, n, {g, n}, comm), function_(function)
    {
        // What the caller forgets to set fails the check.
        std::fill_n(g, n, -22222.0);
    }

    double value(const double results[]) const override { return results[0]; }
    void gradient(const double[], const MatrixView<const double>& derivatives, double g[]) const override
    {
        std::copy_n(derivatives.first, n, g);
    }

private:
    void call(const double at[], double results[]) override
    {
        comm_->nfun = evaluations();
        function_(n, at, results, given.first, comm_);
    }

    const Xel_Objective function_;
};

// Half the sum of squares of what m values f differ from y by, and its gradient, given their derivatives.
double half_squares(std::ptrdiff_t m, const double y[], const double f[]);
void gradient_of_half_squares(std::ptrdiff_t m, std::ptrdiff_t n, const double y[], const double f[],
                              const MatrixView<const double>& derivatives, double g[]);

// Half the sum of squares of what m residual functions f differ from y by.
class SumOfSquares final : public Objective {
public:
    // period: the iterations after which J'J takes the place of a Hessian that updates have made.
    SumOfSquares(Xel_Residuals function, Integer m, Integer n, const double y[], double fjac[], Integer tdfjac,
                 Integer period, Xel_Comm* comm);
    explicit operator bool() const { return Objective::operator bool() && memory_; }

    double value(const double results[]) const override { return half_squares(rows, y_, results); }
    void gradient(const double results[], const MatrixView<const double>& derivatives, double g[]) const override
    {
        gradient_of_half_squares(rows, n, y_, results, derivatives, g);
    }

    double rounding() const override;
    Integer residuals() const override { return rows; }
    Integer model_period() const override { return period_; }
    [[nodiscard]] bool model_hessian(const WorkingSet& set, HessianFactor& r) override;

private:
    void call(const double at[], double results[]) override
    {
        uncounted += is_checked;
        comm_->nfun = evaluations();
        comm_->resid_index = only;
        function_(rows, n, at, results, given.first, static_cast<Integer>(given.down), comm_);
    }

    const Xel_Residuals function_;
    const double* const y_;
    const Integer period_;
    double *triangle_ = nullptr, *beside_ = nullptr, *scalars_ = nullptr;
    const WorkArrays memory_;
};

}  // namespace xel::optim
