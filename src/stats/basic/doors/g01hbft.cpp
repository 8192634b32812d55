// g01hbf_c: the probability of a box under a multivariate normal distribution.
#include <algorithm>

#include "frame/ifail.hpp"
#include "frame/ordinal_suffix.hpp"
#include "stats/basic/multivariate_normal.hpp"
#include "stats/basic/tails.hpp"

using namespace xel::stats;

namespace {

// Computes a box probability under a multivariate normal for callers that name the tail by a
// letter and expect ifail codes. The arguments are checked in a fixed order, the letter becomes a
// tail option, and multivariate_normal works in the block the caller supplies.
constexpr Integer faulty_argument = 1;

// Reads the first character alone and settles C in either case; other letters go to
// one_tail_of_letter.
Xel_TailProbability box_of_letter(const char* letter)
{
    return *letter == 'C' || *letter == 'c' ? Xel_Central : one_tail_of_letter(letter);
}

}  // namespace

double g01hbf_c(const char* tail, Integer n, const double a[], const double b[], const double mu[], const double sig[],
                Integer ldsig, double tol, Integer lwk, Integer* ifail, Xel_MvnBlock* block)
{
    const xel::IfailReport report("G01HBF", ifail);
    // Yields 0.0 so that each check can report and leave in one return.
    const auto refuse = [&](const char* format, auto... values) {
        report.error(faulty_argument, format, values...);
        return 0.0;
    };
    if (n < 1) return refuse(" ** On entry, N.lt.1 : N = %16ld", n);
    if (n > most_variables) return refuse(" ** On entry, N.gt.10 : N = %16ld", n);
    if (ldsig < n) return refuse(" ** On entry, LDSIG.lt.N : LDSIG = %16ld N = %16ld", ldsig, n);
    // lwk later serves as the limit on points, hence the same bound as maxpts in g01hbc: 12 for n
    // = 3.
    if (n >= 3 && lwk < 4 * n) return refuse(" ** On entry, LWK.lt.4*N : LWK = %16ld", lwk);
    if (lwk < 1) return refuse(" ** On entry, LWK.lt.1 : LWK = %16ld", lwk);
    if (n > 1 && !(tol > 0.0)) return refuse(" ** On entry, TOL.le.0.0 : TOL = %13.5e", tol);
    const Xel_TailProbability box = box_of_letter(tail);
    if (box == Xel_NoOption) return refuse(" ** On entry, TAIL is not valid : TAIL = %1.1s", tail);
    // With one variable the ends are not compared. A NaN end fails the comparison and is refused.
    for (Integer i = 0; box == Xel_Central && n > 1 && i < n; ++i) {
        if (a[i] < b[i]) continue;
        report.error(2,
                     " ** On entry, the %16ld%3.3s value in B is less than or equal to\n"
                     "    the corresponding value in A",
                     i + 1, xel::ordinal_suffix(i + 1));
        return 0.0;
    }

    // Steps of 1 and ldsig describe sig stored by columns.
    const MvnResult result = multivariate_normal({box, n, a, b, mu, {sig, 1, ldsig}, tol, lwk}, *block);
    // The enumerator's value is the ifail code, so renumbering MvnOutcome would change what
    // callers see.
    const Integer number = static_cast<Integer>(result.outcome);
    switch (result.outcome) {
        case MvnOutcome::found:
            report.success();
            break;
        case MvnOutcome::not_definite:
        case MvnOutcome::no_memory:
            report.error(number);
            break;
        case MvnOutcome::inaccurate:
            report.error(number, " ** Full accuracy not achieved, relative accuracy = %10.2e", result.error);
            break;
        case MvnOutcome::rounding_errors:
            report.error(number, " ** Accuracy requested by TOL is too strict: TOL = %13.5e", tol);
            break;
    }
    // Lifts a slightly negative probability to 0; a NaN passes through.
    return std::max(result.probability, 0.0);
}
