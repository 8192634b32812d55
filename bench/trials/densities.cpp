// Densities in boxes that are far wider than they are, by adaptive cubature.
#include <algorithm>
#include <cmath>

#include "trials.hpp"
#include "xel/d01.h"

namespace xel::trials {
namespace {

struct Density {
    std::string name;
    Vector from, to;
    std::function<double(const double x[])> f;
    double integral;
};

// Of two variables with variance 1, somewhere near 0.
Density normal(double correlation, Random& random)
{
    const double width = between(6, 11, random), a = between(-1, 1, random), b = between(-1, 1, random);
    const double rest = 1 - correlation * correlation, scale = 1 / (2 * std::acos(-1.0) * std::sqrt(rest));
    return {"normal" + std::to_string(correlation).substr(0, 4), Vector(2, -width), Vector(2, width),
            [=](const double x[]) {
                const double u = x[0] - a, v = x[1] - b;
                return scale * std::exp(-0.5 * (u * u - 2 * correlation * u * v + v * v) / rest);
            },
            1.0};
}

double log_beta(double a, double b) { return std::lgamma(a) + std::lgamma(b) - std::lgamma(a + b); }

// What is known of a share after so many successes and failures.
struct Share {
    int a, b;  // both with 1 added

    double density(double t) const
    {
        return std::exp((a - 1) * std::log(t) + (b - 1) * std::log1p(-t) - log_beta(a, b));
    }
};

// How likely the second share is the larger one: over the first one as a part of the second.
Density comparison(Random& random)
{
    const double share = between(0.05, 0.8, random);
    const auto draw = [&] {
        const int tries = static_cast<int>(std::pow(10, between(1, 3, random)));
        const int successes = static_cast<int>(tries * std::min(1.0, share * between(0.8, 1.25, random)));
        return Share{successes + 1, tries - successes + 1};
    };
    const Share first = draw(), second = draw();
    double probability = 0.0;
    for (int i = 0; i < second.a; ++i)
        probability += std::exp(log_beta(first.a + i, first.b + second.b) - std::log(second.b + i) -
                                log_beta(1 + i, second.b) - log_beta(first.a, first.b));
    return {"shares", Vector(2), Vector(2, 1.0),
            [=](const double x[]) { return first.density(x[0] * x[1]) * second.density(x[1]) * x[1]; }, probability};
}

double at(Integer, const double x[], Xel_Comm* comm)
{
    ++calls;
    return static_cast<const Density*>(comm->user_data)->f(x);
}

Outcome solve(const Density& density, double eps)
{
    Xel_Comm comm{};
    comm.user_data = const_cast<Density*>(&density);
    Integer points = 0;
    double integral = NAN, error;
    XelError fail{};
    d01wcc(2, at, density.from.data(), density.to.data(), &points, 200000, eps, &integral, &error, &comm, &fail);
    return judge(fail, std::fabs(integral / density.integral - 1) / eps);
}

}  // namespace

std::vector<Family> densities()
{
    Family normals{"densities.normal", {}}, shares{"densities.shares", {}};
    Random random(1809);
    const auto add = [](Family& family, const Density& density, int k) {
        for (const double eps : {1e-2, 1e-3, 1e-4, 1e-5, 1e-6})
            family.cases.push_back({density.name + "-" + std::to_string(k) + "-" + std::to_string(eps),
                                    [=] { return solve(density, eps); }});
    };
    for (int k = 0; k < 10; ++k)
        for (const double correlation : {0.0, 0.3, 0.6, 0.8, 0.9, -0.5, -0.9})
            add(normals, normal(correlation, random), k);
    for (int k = 0; k < 70; ++k) add(shares, comparison(random), k);
    return {normals, shares};
}

}  // namespace xel::trials
