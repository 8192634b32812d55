// The exact sign of a determinant, by sums of several doubles that don't overlap (J. R. Shewchuk, 1997).
#include "fitting/orientation.hpp"

#include <algorithm>

namespace xel::fitting {
namespace {

// An exact sum: its terms don't overlap, and ascend in size.
class ExactSum {
public:
    void add(double term)
    {
        for (int i = 0; i < count_; ++i) {
            const double sum = term + terms_[i], part = sum - term;
            terms_[i] = (term - (sum - part)) + (terms_[i] - part);  // what rounding took
            term = sum;
        }
        terms_[count_++] = term;
    }
    void add_product(double a, double b)
    {
        const double product = a * b;
        add(std::fma(a, b, -product));
        add(product);
    }
    int sign() const
    {
        for (int i = count_ - 1; i >= 0; --i)
            if (terms_[i] != 0.0) return terms_[i] > 0.0 ? 1 : -1;
        return 0;
    }

private:
    double terms_[12];
    int count_ = 0;
};

}  // namespace

int exact_orientation(Point a, Point b, Point c)
{
    double largest = 0.0;
    for (const double element : {a.x, a.y, b.x, b.y, c.x, c.y}) {
        if (!std::isfinite(element)) return 0;
        largest = std::max(largest, std::fabs(element));
    }
    if (largest == 0.0) return 0;
    // Lengths in a unit in which no product overflows, and none that matters underflows.
    const int shift = -std::ilogb(largest);
    for (Point* const point : {&a, &b, &c}) *point = {std::scalbn(point->x, shift), std::scalbn(point->y, shift)};
    ExactSum sum;
    sum.add_product(a.x, b.y);
    sum.add_product(-a.y, b.x);
    sum.add_product(b.x, c.y);
    sum.add_product(-b.y, c.x);
    sum.add_product(c.x, a.y);
    sum.add_product(-c.y, a.x);
    return sum.sign();
}

}  // namespace xel::fitting
