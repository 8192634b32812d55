// Linear combinations of the slopes of a step's stages, in one pass over the vectors.
//
//     StageSum slope;
//     slope.add(1.0 / 3.0, k1);
//     slope.add(2.0 / 3.0, k2);
//     slope.with([&](auto sum) { for (std::ptrdiff_t k = 0; k < n; ++k) y_new[k] = y[k] + h * sum(k); });
#pragma once

#include <array>
#include <cstddef>
#include <utility>

namespace xel::ode {

class StageSum {
public:
    StageSum()
    {
        weights_[0] = 0.0;
        slopes_[0] = nullptr;
    }

    // Adds a term. A weight of zero leaves the slopes out, whatever they hold.
    void add(double weight, const double* slopes)
    {
        if (weight == 0.0) return;
        weights_[count_] = weight;
        slopes_[count_++] = slopes;
    }

    // Calls use(sum), where sum(k) is element k of the combination, in code that knows the number of its terms.
    template <class Use>
    auto with(const Use& use) const
    {
        return choose<1, most>(use);
    }

private:
    static constexpr int most = 13;

    template <int Least, int Most, class Use>
    auto choose(const Use& use) const
    {
        if constexpr (Least == Most) {
            return use(terms(std::make_index_sequence<Least - 1>()));
        } else {
            constexpr int middle = (Least + Most) / 2;
            return count_ <= middle ? choose<Least, middle>(use) : choose<middle + 1, Most>(use);
        }
    }

    template <std::size_t... Others>
    auto terms(std::index_sequence<Others...>) const
    {
        return [first = weights_[0], first_slopes = slopes_[0],
                weights = std::array<double, sizeof...(Others)>{weights_[Others + 1]...},
                slopes = std::array<const double*, sizeof...(Others)>{slopes_[Others + 1]...}](std::ptrdiff_t k) {
            double sum = first * first_slopes[k];
            ((sum += weights[Others] * slopes[Others][k]), ...);
            return sum;
        };
    }

    int count_ = 0;
    double weights_[most];
    const double* slopes_[most];
};

}  // namespace xel::ode
