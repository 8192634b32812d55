// What the kinds of linear and quadratic problems stand for.
#pragma once

#include <iterator>

#include "xel/e04.h"

namespace xel::optim {

struct ObjectiveKind {
    const char* option;  // "Xel_LS2"
    const char* name;    // "FP", "LP", "QP" or "LS"
    bool has_linear_term = false;
    bool is_factored = false;  // the matrix is given by a triangular factor

    bool has_matrix() const { return name[0] == 'Q' || name[1] == 'S'; }
    bool is_least_squares() const { return name[1] == 'S'; }
    bool takes_any_rows() const { return is_least_squares() && !is_factored; }
};

inline ObjectiveKind kind_of(Integer prob)
{
    constexpr bool linear_term = true, factored = true;
    constexpr ObjectiveKind kinds[] = {
        {"Xel_FP", "FP"},
        {"Xel_LP", "LP", linear_term},
        {"Xel_QP1", "QP"},
        {"Xel_QP2", "QP", linear_term},
        {"Xel_QP3", "QP", false, factored},
        {"Xel_QP4", "QP", linear_term, factored},
        {"Xel_LS1", "LS"},
        {"Xel_LS2", "LS", linear_term},
        {"Xel_LS3", "LS", false, factored},
        {"Xel_LS4", "LS", linear_term, factored},
    };
    static_assert(std::size(kinds) == Xel_LS4 - Xel_FP + 1);
    return kinds[prob - Xel_FP];
}

}  // namespace xel::optim
