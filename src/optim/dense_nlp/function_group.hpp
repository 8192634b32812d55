// The functions of a nonlinear problem as its solvers see them: in groups that the caller evaluates together.
#pragma once

#include <cstddef>
#include <functional>

#include "frame/finite.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "optim/smooth/units.hpp"
#include "xel/e04.h"

namespace xel::optim {

// The mark of a derivative that the caller doesn't supply.
inline constexpr double unset_element = -11111.0;

// The objective, the residuals of a sum of squares, or the nonlinear constraints.
class FunctionGroup {
public:
    const Integer rows, n;

    // The caller's array of derivatives. An element may be set each time, once and for all, or never.
    const MatrixView<double> given;
    // The derivatives at x, complete: with estimates for what the caller leaves unset.
    MatrixView<double> jacobian{};
    double* values = nullptr;                      // at x
    double *nearby = nullptr, *further = nullptr;  // at other points
    Integer* needed = nullptr;                     // which functions the next call is about
    std::ptrdiff_t unset = 0;                      // elements that have to be estimated

    // The variables' bounds, in any unit; NULL: there are none.
    const double *bl = nullptr, *bu = nullptr;

    // Residuals are asked for one by one while their derivatives are checked and the intervals of differences searched
    // for: the one that the next call is about, from 1 on, or 0.
    bool come_one_by_one = false;
    Integer only = 0;
    bool is_checked = false;  // the next calls check derivatives

    // The caller's record shows the evaluations as well, but callers may write there.
    Integer calls = 0, uncounted = 0;
    Integer evaluations() const { return calls - uncounted; }

    explicit operator bool() const { return static_cast<bool>(memory_); }

    // Where the caller may leave derivatives out, those that aren't finite are estimated as well. Some callers write
    // them in each call: then only jacobian tells what was infinite at x.
    bool is_unset(std::ptrdiff_t i, std::ptrdiff_t j) const
    {
        return is_missing(given(i, j)) || is_missing(jacobian(i, j));
    }

    void count_unset()
    {
        unset = 0;
        for_each_element(rows, n, jacobian, [this](double element) { unset += is_missing(element); });
    }

    // Derivatives by a variable that can't move matter to its multiplier alone: those that aren't finite count as 0.
    void clear_fixed(const MatrixView<double>& derivatives) const
    {
        for (std::ptrdiff_t j = 0; j < n && bl != nullptr; ++j)
            for (std::ptrdiff_t i = 0; i < rows && bl[j] == bu[j]; ++i)
                if (!is_finite(derivatives(i, j))) derivatives(i, j) = 0.0;
    }

    void mark_unset() const
    {
        fill_region(whole_matrix, rows, n, unset_element, unset_element, given.first, given.down);
    }
    void need_all() const { std::fill_n(needed, rows, 1); }
    void keep_derivatives() const { copy_region(whole_matrix, rows, n, given.first, given.down, jacobian.first, n); }
    void return_derivatives() const { copy_region(whole_matrix, rows, n, jacobian.first, n, given.first, given.down); }

    // The functions at a point, and their derivatives in given. False when the caller wants to stop.
    bool evaluate(const double at[], double results[]) { return rows == 0 || ask(at, results, 0); }
    bool evaluate_with_derivatives(const double at[], double results[]) { return rows == 0 || ask(at, results, 2); }

    // From now on points and derivatives come in these units of the variables, until leave_units(). The caller's
    // functions see none of them: their points stand in an array of n elements.
    void enter_units(const Units& units, double point[])
    {
        units_ = &units;
        point_ = point;
        take_given();
        units.take_jacobian(rows, jacobian, jacobian);
    }
    void leave_units()
    {
        return_given();
        units_->return_jacobian(rows, jacobian, jacobian);
        units_ = nullptr;
    }

protected:
    FunctionGroup(Integer rows, Integer n, const MatrixView<double>& given, Xel_Comm* comm)
        : rows(rows),
          n(n),
          given(given),
          comm_(comm),
          memory_(array(jacobian.first, rows, n), array(values, rows), array(nearby, rows), array(further, rows),
                  array(needed, rows))
    {
        jacobian = {jacobian.first, n};
        if (!memory_) return;
        fill_region(whole_matrix, rows, n, 0.0, 0.0, jacobian.first, n);
        std::fill_n(values, rows, 0.0);
    }
    ~FunctionGroup() = default;

    virtual void call(const double at[], double results[]) = 0;

    Xel_Comm* const comm_;

private:
    bool ask(const double at[], double results[], Integer flag)
    {
        comm_->flag = flag;
        ++calls;
        if (units_ == nullptr) {
            call(at, results);
        } else {
            units_->return_variables(at, point_);
            return_given();
            call(point_, results);
            take_given();
        }
        if (!is_checked) clear_fixed(given);  // checks leave out what isn't finite
        return comm_->flag >= 0;
    }

    static bool is_missing(double element) { return element == unset_element || !is_finite(element); }

    // The mark has no unit.
    template <class Change>
    void change_given(Change change) const
    {
        for (std::ptrdiff_t i = 0; i < rows; ++i)
            for (std::ptrdiff_t j = 0; j < n; ++j)
                if (given(i, j) != unset_element) given(i, j) = change(given(i, j), (*units_)[j]);
    }
    void take_given() const { change_given(std::multiplies<>()); }
    void return_given() const { change_given(std::divides<>()); }

    const Units* units_ = nullptr;  // NULL: the caller's
    double* point_ = nullptr;

    const WorkArrays memory_;
};

class NonlinearConstraints final : public FunctionGroup {
public:
    NonlinearConstraints(Xel_Constraints function, Integer ncnlin, Integer n, double conjac[], Xel_Comm* comm)
        : FunctionGroup(ncnlin, n, {conjac, n}, comm), function_(function)
    {
    }

private:
    void call(const double at[], double results[]) override
    {
        function_(n, rows, needed, at, results, given.first, comm_);
    }

    const Xel_Constraints function_;
};

}  // namespace xel::optim
