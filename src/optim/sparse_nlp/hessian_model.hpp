// The model of the Lagrangian's Hessian, from the changes of its gradient (BFGS): as a full matrix, or as a diagonal
// and the last few changes, so that memory grows with the number of variables alone.
#pragma once

#include "frame/workspace.hpp"
#include "xel/types.h"

namespace xel::optim::sparse {

class HessianModel {
public:
    // most: changes that a limited model keeps, the newest ones, or updates of a matrix before it is simplified. Each
    // simplification lets a matrix last twice as long, as few updates after a diagonal never tell how neighbours are
    // coupled. Either form is also simplified once after as many as flush_after.
    HessianModel(Integer n, bool limited, Integer most, Integer flush_after);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    Integer columns() const { return n_; }
    bool is_limited() const { return limited_; }

    void multiply(const double v[], double hv[]) const;
    // x := about H^-1 v where only the variables with free[j] = 1 (not 0) can move; v is 0 for the others. A positive
    // definite operation, which changes v.
    void divide(double v[], const double free[], double x[]) const;

    void reset();

    // A direction, of which the step took a part, and how the gradient changed along it.
    struct Change {
        const double* direction;
        double step;
        double* product;   // of the model and the direction
        double curvature;  // of the model along it
        const double* y;   // the change of the gradient
        double slope;      // y times the direction
        double least;      // that this must reach to say anything

        bool is_good() const { return slope >= least && curvature > 0.0; }
    };
    struct Update {
        // H := scale H + y y' / of_change - (H d)(H d)' / of_model, where product holds the last H d. Or else it's
        // another matrix (simplified, multiplied, or on another diagonal), or still the same.
        bool is_plain = false;
        double scale = 1.0, of_change = 0.0, of_model = 0.0;
        bool was_scaled = false;
        bool is_another = false;
        char simplified = ' ';  // R: a matrix that was due, f: at the agreed time, r: after changes that said little
    };
    // varies: the multipliers of nonlinear rows change the function itself, so that what was learnt before may mislead.
    // After a few changes in succession that aren't good the model then is simplified, and a limited one also after as
    // many short steps as it remembers. A matrix lasts for 2 n updates at most, and a limited model's diagonal learns
    // only once the memory is full.
    Update update(const Change& change, bool varies);
    // H := factor H.
    Update multiply_by(double factor);

private:
    struct Pair {  // H has the terms v v' - u u'
        double *u, *v;
    };
    Pair pair(Integer k) const
    {
        double* const first = terms_ + 2 * std::ptrdiff_t{k} * n_;
        return {first, first + n_};
    }
    double* change(Integer k) const { return changes_ + std::ptrdiff_t{k} * n_; }  // of x, where v'change = 1
    double* row(Integer i) const { return full_ + std::ptrdiff_t{i} * n_; }
    bool is_due() const { return updates_ == flush_after_ && !has_flushed_; }
    void forget();
    char flush();
    void add_to_matrix(const Change& given, const Update& update);
    void remember(const Change& given, bool varies);
    void teach_diagonal(Integer newest);
    void scale(double factor);
    void keep_diagonal();

    const Integer n_;
    const bool limited_;
    Integer most_;
    const Integer flush_after_;
    Integer updates_ = 0;                     // that the model holds
    Integer rejected_ = 0, short_steps_ = 0;  // in succession
    bool has_flushed_ = false;
    double *full_, *diagonal_, *terms_, *changes_, *share_;
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
