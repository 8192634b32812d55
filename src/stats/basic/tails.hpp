// What lies on either side of a point of a distribution, and which part of it a caller means.
#pragma once

#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"

namespace xel::stats {

// P(X <= x) and P(X > x). Each has its own digits, which 1 less the other would lose.
struct Tails {
    double lower, upper;

    double of(Xel_TailProbability tail) const { return tail == Xel_LowerTail ? lower : upper; }
    Tails swapped() const { return {upper, lower}; }
    // Whether one of the tails is too small for a number, or neither could be found. At an end of the distribution 0 is
    // right.
    bool underflow() const { return !(lower >= smallest && upper >= smallest); }
};
inline Tails tails_of_level(double p) { return {p, 1.0 - p}; }  // at the deviate for p

// P(|X| <= |x|) and P(X > |x|), X symmetric about 0.
struct SymmetricTails {
    double within, beyond;
};

inline double probability(const SymmetricTails& at, Xel_TailProbability tail, double x)
{
    switch (tail) {
        case Xel_LowerTail:
            return x < 0.0 ? at.beyond : 1.0 - at.beyond;
        case Xel_UpperTail:
            return x > 0.0 ? at.beyond : 1.0 - at.beyond;
        case Xel_TwoTailSignif:
            return 2.0 * at.beyond;
        default:
            return at.within;
    }
}

// The tails at the deviate whose chosen tail has the probability p; it is negative for one of lower and upper.
struct SymmetricLevel : SymmetricTails {
    bool negative;

    double place(double magnitude) const { return negative ? -magnitude : magnitude; }
};

inline SymmetricLevel symmetric_level(Xel_TailProbability tail, double p)
{
    switch (tail) {
        case Xel_LowerTail:
        case Xel_UpperTail:
            return {{std::fabs(1.0 - 2.0 * p), std::fmin(p, 1.0 - p)}, tail == Xel_LowerTail ? p < 0.5 : p > 0.5};
        case Xel_TwoTailSignif:
            return {{1.0 - p, 0.5 * p}, false};
        default:
            return {{p, 0.5 - 0.5 * p}, false};
    }
}

inline bool accepts_one_tail(const Report& report, Xel_TailProbability tail)
{
    return report.one_of("tail", tail, {Xel_LowerTail, Xel_UpperTail});
}
inline bool accepts_any_tail(const Report& report, Xel_TailProbability tail)
{
    return report.one_of("tail", tail, {Xel_LowerTail, Xel_UpperTail, Xel_TwoTailSignif, Xel_TwoTailConfid});
}

// The option for a worker's letter, upper or lower case: L, U, S or C; Xel_NoOption for others.
constexpr Xel_TailProbability tail_of_letter(const char* letter)
{
    switch (*letter) {
        case 'L':
        case 'l':
            return Xel_LowerTail;
        case 'U':
        case 'u':
            return Xel_UpperTail;
        case 'S':
        case 's':
            return Xel_TwoTailSignif;
        case 'C':
        case 'c':
            return Xel_TwoTailConfid;
        default:
            return Xel_NoOption;
    }
}
constexpr Xel_TailProbability one_tail_of_letter(const char* letter)
{
    const Xel_TailProbability tail = tail_of_letter(letter);
    return tail == Xel_LowerTail || tail == Xel_UpperTail ? tail : Xel_NoOption;
}

}  // namespace xel::stats
