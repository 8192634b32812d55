#include "stats/basic/bivariate_normal.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "stats/basic/normal.hpp"

namespace xel::stats {
namespace {

// With X and Y made independent the corner (a, b) lies at a distance r from the origin, and the probability is that of
// the wedge between the two edges that meet there. Seen from the corner, the integral outwards along a ray leaves
// 1 - u M(u), where M is Mills' ratio and u = r cos(theta), theta the angle of the ray against the line from the
// origin: an integral over theta is left (Divgi, Annals of Statistics 7, 1979).
//
// As 1 - u M(u) falls from 1 like 1/u^2, tan(theta) = sqrt(1 + r^2) tan(tau) makes the integrand nearly constant.
double over_angles(double r, double from, double to)
{
    constexpr double node[] = {0.99312859918509492479, 0.96397192727791379127, 0.91223442825132590587,
                               0.83911697182221882339, 0.74633190646015079261, 0.63605368072651502545,
                               0.510867001950827098,   0.37370608871541956067, 0.22778585114164507808,
                               0.076526521133497333755};
    constexpr double weight[] = {0.017614007139152118312, 0.040601429800386941331, 0.06267204833410906357,
                                 0.083276741576704748725, 0.10193011981724043504,  0.11819453196151841731,
                                 0.1316886384491766269,   0.14209610931838205133,  0.14917298647260374679,
                                 0.1527533871307258507};
    const auto value = [r](double tau) {
        const double c = std::cos(tau), u = r * c / std::sqrt(1.0 + r * r * (1.0 - c * c));
        const double y = u * std::sqrt(0.5);
        return (1.0 + u * u) * (1.0 - std::sqrt(pi) * y * special::scaled_error_function(y));
    };
    const double middle = 0.5 * (from + to), half = 0.5 * (to - from);
    double sum = 0.0;
    for (int i = 0; i < 10; ++i) sum += weight[i] * (value(middle - half * node[i]) + value(middle + half * node[i]));
    return half * sum;
}

// What the wedge between an edge and the line from the origin through the corner holds: the integral up to tau, or if
// the edge turns back towards the origin, the half-plane beyond it less that integral.
struct Edge {
    double tau, half_plane;
    double sign;  // of the integral in the result

    // Along the edge one coordinate is x; ahead is positive if it leads away from the origin. s = sqrt(1 - rho^2) and
    // spread = sqrt(1 + r^2) make tan(tau) of the two.
    Edge(double x, double ahead, double s, double spread)
        : tau(std::atan2(std::fabs(x) * s, std::fabs(ahead) * spread)),
          half_plane(ahead < 0.0 ? normal_tail(std::fabs(x)) : 0.0),
          sign((x > 0.0) == (ahead < 0.0) ? 1.0 : -1.0)
    {
    }
};

// rho x - y without the cancellation near rho = 1 and -1.
double less_correlated(double x, double y, double rho)
{
    return rho > 0.0 ? (x - y) - (1.0 - rho) * x : (1.0 + rho) * x - (x + y);
}

}  // namespace

double bivariate_normal(double a, double b, double rho)
{
    if (std::isnan(a) || std::isnan(b)) return a + b;
    constexpr double end = 40.0;  // beyond there is nothing, and the squares stay within range
    a = std::clamp(a, -end, end);
    b = std::clamp(b, -end, end);
    if (rho == 1.0) return normal_tail(-std::min(a, b));
    if (rho == -1.0) return a > -b ? normal_tail(-a) - normal_tail(b) : 0.0;
    if (a == 0.0 && b == 0.0) return 0.25 + std::asin(rho) / (2.0 * pi);

    const double s = std::sqrt((1.0 - rho) * (1.0 + rho));
    const double square =
        a * b > 0.0 ? (a - b) * (a - b) + 2.0 * a * b * (1.0 - rho) : (a + b) * (a + b) - 2.0 * a * b * (1.0 + rho);
    const double r = std::sqrt(square) / s, spread = std::sqrt(1.0 + r * r);
    const Edge at_a(a, less_correlated(a, b, rho), s, spread), at_b(b, less_correlated(b, a, rho), s, spread);

    double p = a > 0.0 && b > 0.0 ? 1.0 : 0.0;
    p += (a > 0.0 ? -at_a.half_plane : at_a.half_plane) + (b > 0.0 ? -at_b.half_plane : at_b.half_plane);
    const double factor = std::exp(-0.5 * r * r) / (2.0 * pi * spread);
    if (factor != 0.0) {
        // Two integrals of opposite signs are one between their ends.
        const double integral = at_a.sign == at_b.sign ? over_angles(r, 0.0, at_a.tau) + over_angles(r, 0.0, at_b.tau)
                                                       : over_angles(r, at_b.tau, at_a.tau);
        p += at_a.sign * factor * integral;
    }
    return p < 0.0 ? 0.0 : p;
}

double bivariate_normal(const Span& x, const Span& y, double rho)
{
    // Mirrored, if need be, to the side where the probabilities to be subtracted are small.
    if (x.from + x.to > 0.0) return bivariate_normal({-x.to, -x.from}, y, -rho);
    if (y.from + y.to > 0.0) return bivariate_normal(x, {-y.to, -y.from}, -rho);
    const double p = bivariate_normal(x.to, y.to, rho) - bivariate_normal(x.from, y.to, rho) -
                     bivariate_normal(x.to, y.from, rho) + bivariate_normal(x.from, y.from, rho);
    return std::clamp(p, 0.0, 1.0);
}

}  // namespace xel::stats
