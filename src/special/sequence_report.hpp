// What the workers of Bessel functions of complex argument check, and how they report.
#pragma once

#include "frame/ifail.hpp"
#include "frame/letters.hpp"
#include "special/complex_bessel.hpp"

namespace xel::special {

inline bool is_scaled(const char* scale) { return is_letter(scale, 'S'); }

// The failures of a family of functions, numbered from overflow on: less than half precision (with results), out of
// range, not converged. Each text takes a size and its limit.
struct SequenceFailures {
    Integer overflow;
    const char *imprecise_size, *imprecise_order;
    const char *size_beyond, *order_beyond;
};

class SequenceReport : public IfailReport {
public:
    SequenceReport(const char* routine, Integer* ifail, const SequenceFailures& failures)
        : IfailReport(routine, ifail), failures_(failures)
    {
    }

    // Checks of the arguments: false after the report of a fault.
    bool accepts(double order, const char* scale, Integer n) const
    {
        if (!(order >= 0.0)) return error(1, " ** On entry, FNU .LT. 0: FNU = %13.5e", order), false;
        if (!is_letter(scale, 'U') && !is_letter(scale, 'S'))
            return error(1, " ** On entry, SCALE has an illegal value: SCALE = '%1.1s'", scale), false;
        if (n <= 0) return error(1, " ** On entry, N .LE. 0: N = %16ld", n), false;
        return true;
    }
    bool accepts_nonzero(Complex z) const
    {
        if (z == Complex{0.0, 0.0}) return error(1, " ** On entry, Z = (0.0,0.0)"), false;
        return true;
    }
    // Functions with a pole at 0 overflow near it.
    bool clear_of_0(Complex z, const char* text) const
    {
        const double size = modulus(z);
        if (size < nearest_to_pole) return error(2, text, size, nearest_to_pole), false;
        return true;
    }
    bool in_range(Complex z, double highest_order) const
    {
        const double size = modulus(z);
        if (!(size <= whole_range))
            return error(failures_.overflow + 2, failures_.size_beyond, size, whole_range), false;
        if (!(highest_order <= whole_range))
            return error(failures_.overflow + 2, failures_.order_beyond, highest_order, whole_range), false;
        return true;
    }

    // Reports on a computation that went through: imprecise for large arguments and orders, else successful.
    void finish(Complex z, double highest_order) const
    {
        const double size = modulus(z);
        if (size > precise_range) error(failures_.overflow + 1, failures_.imprecise_size, size, precise_range);
        else if (highest_order > precise_range)
            error(failures_.overflow + 1, failures_.imprecise_order, highest_order, precise_range);
        else success();
    }

    // Reports a negative outcome of the computation; the text and its values are those of an overflow.
    template <class... Values>
    bool failed(Integer outcome, const char* overflow_text, Values... values) const
    {
        if (outcome >= 0) return false;
        if (outcome == bessel_overflow) error(failures_.overflow, overflow_text, values...);
        else error(failures_.overflow + 3, " ** No computation - algorithm termination condition not met.");
        return true;
    }

private:
    const SequenceFailures& failures_;
};

}  // namespace xel::special
