// The multipliers of a working set, and what they tell about it.
#pragma once

#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

// rlam := the multipliers of the members of the set, from the gradient in its frame. of_set is working space of n
// elements.
void estimate_multipliers(const WorkingSet& set, const double gradient[], double rlam[], double of_set[]);

// lambda := the multipliers in the order of all constraints, of which there are count; 0 for those outside of the set.
void spread_multipliers(const WorkingSet& set, const double rlam[], std::ptrdiff_t count, double lambda[]);

// How multipliers are judged.
struct Judgement {
    double least = 0.0;       // a smaller one lets its constraint go
    double negligible = 0.0;  // a size that counts as nearly zero
    // The weights of the violations, while there are any, else NULL: a constraint whose multiplier outweighs its
    // violation may go as well, but the first ones never.
    const double* weight = nullptr;
    Integer never_violated = 0;
};

// What may leave the working set: the constraint whose multiplier has the wrong sign most clearly, or a column of Z
// that steps don't use yet, of which one is told; and a constraint whose violation would make up for itself.
class Candidates {
public:
    explicit Candidates(const Judgement& judgement = {})
        : smallest(judgement.least), tiniest(judgement.negligible), biggest(judgement.negligible + 1.0), by_(judgement)
    {
    }
    // In either order: of two candidates alike the first one stays.
    void look_at_columns(const WorkingSet& set, const double gradient[]);
    void look_at_constraints(const WorkingSet& set, const LinearConstraints& constraints, const double rlam[]);
    bool none() const { return constraint < 0 && column < 0; }

    std::ptrdiff_t constraint = -1, column = -1, violable = -1;
    std::ptrdiff_t place = -1, violable_place = -1;  // of their multipliers in rlam
    std::ptrdiff_t tiny = -1;                        // one whose multiplier is nearly zero
    double smallest, tiniest, biggest;
    Integer count = 0;  // of the multipliers below the least

private:
    bool note(double multiplier, std::ptrdiff_t number);  // true: it is the smallest so far

    Judgement by_;
};

}  // namespace xel::optim
