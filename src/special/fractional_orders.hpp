// Bessel functions of fractional order at a real argument, one or a sequence: the common part of eight functions and
// their workers.
#pragma once

#include "frame/ifail.hpp"
#include "frame/report.hpp"
#include "special/complex_bessel.hpp"

namespace xel::special {

// Evaluates at one argument, and remembers what went wrong by the numbers that the workers report.
class BesselAtReal {
public:
    enum Outcome : Integer { fine = 0, overflow = 2, imprecise = 3, out_of_range = 4, unconverged = 5 };

    explicit BesselAtReal(double x) : z_{x, 0.0} {}

    // These functions fill y with the orders order, order + 1, ... and return how many members came out before a
    // failure.
    std::size_t i(double order, bool scaled, std::span<Complex> y);
    std::size_t k(double order, bool scaled, std::span<Complex> y);
    std::size_t j(double order, std::span<Complex> y);
    std::size_t y(double order, std::span<Complex> y);

    Outcome outcome() const { return outcome_; }
    bool failed() const { return outcome_ != fine && outcome_ != imprecise; }

private:
    template <class Function>
    std::size_t evaluate(double order, std::span<Complex> y, Function function);
    bool at_pole() const { return modulus(z_) < nearest_to_pole; }

    Complex z_;
    Outcome outcome_ = fine;
};

// Reports how a worker has ended. work: "Evaluation" or "Computation".
void finish(const IfailReport& report, BesselAtReal::Outcome outcome, const char* work);

// Reports how a public function has ended whose worker found no fault in the arguments.
void finish(const Report& report, Integer ifail);

// Orders nu/4, nu = -3, -2, -1, 1, 2, 3: the workers, and how the public functions report.
double quarter_order_i(const char* routine, double x, Integer nu, bool scaled, Integer* ifail);
double quarter_order_k(const char* routine, double x, Integer nu, bool scaled, Integer* ifail);
void finish_quarter_order_i(const Report& report, Integer ifail, double x, Integer nu);
void finish_quarter_order_k(const Report& report, Integer ifail, double x, Integer nu);

// K of the orders ia/ja, ia/ja + 1, ..., ia/ja + nl.
void sequence_of_k(const char* routine, double x, Integer ia, Integer ja, Integer nl, bool scaled, double b[],
                   Integer* ifail);
void finish_sequence_of_k(const Report& report, Integer ifail, double x, Integer ia, Integer ja, Integer nl);

// I or J of the orders a, a + 1, ..., a + nl, or down to a - |nl|.
enum class FirstKind { i, j };
void sequence_of_first_kind(const char* routine, FirstKind kind, double x, double a, Integer nl, Complex b[],
                            Integer* ifail);
void finish_sequence_of_first_kind(const Report& report, Integer ifail, double x, double a, Integer nl);

}  // namespace xel::special
