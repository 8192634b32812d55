// Ten stiff systems: five of W. H. Enright, T. E. Hull and B. Lindberg, Comparing numerical methods for stiff systems
// of ODEs, 1975 (linear and nonlinear, with real and complex eigenvalues), and the chemical kinetics and the relaxation
// oscillations that are the usual test since then.
#pragma once

#include <cmath>
#include <vector>

#include "xel/d02.h"

namespace xel::test {

// One system with its start at t = 0 and the solution at t = length, for comparison with what an
// integrator finds. No system here depends on t explicitly.
struct StiffProblem {
    const char* name;
    // A plain function pointer, so the lambdas below cannot capture anything.
    Xel_ODE_System slopes;
    double length;
    std::vector<double> start, end;
    Integer size() const { return static_cast<Integer>(start.size()); }
};

// Solutions in closed form (A1, B1), or by an implicit Runge-Kutta method to 12 digits.
inline std::vector<StiffProblem> stiff_problems()
{
    // The first pair of B1 turns at 10 radians per unit of time, which makes 200 at the end of its
    // range of 20.
    const double c = std::cos(200.0), s = std::sin(200.0);
    return {
        {"A1, real eigenvalues",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             // Four independent decays. At t = 20 the last two are exp(-2000) and exp(-1800),
             // which are zero in double precision.
             d[0] = -0.5 * y[0];
             d[1] = -y[1];
             d[2] = -100.0 * y[2];
             d[3] = -90.0 * y[3];
         },
         20.0,
         {1.0, 1.0, 1.0, 1.0},
         {std::exp(-10.0), std::exp(-20.0), 0.0, 0.0}},
        {"B1, complex eigenvalues",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             // The eigenvalues are -1 +- 10 i here and -100 +- 100 i in the second pair, which has
             // also decayed to zero by the end.
             d[0] = -y[0] + y[1];
             d[1] = -100.0 * y[0] - y[1];
             d[2] = -100.0 * y[2] + y[3];
             d[3] = -10000.0 * y[2] - 100.0 * y[3];
         },
         20.0,
         {1.0, 0.0, 1.0, 0.0},
         {std::exp(-20.0) * c, -10.0 * std::exp(-20.0) * s, 0.0, 0.0}},
        {"C2, nonlinear coupling",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             // Each equation is driven by those before it. At rest y[0] is 2, so y[1] is 0.1 * 4 /
             // 10 = 0.04, close to the end value.
             d[0] = -y[0] + 2.0;
             d[1] = -10.0 * y[1] + 0.1 * y[0] * y[0];
             d[2] = -40.0 * y[2] + 0.4 * (y[0] * y[0] + y[1] * y[1]);
             d[3] = -100.0 * y[3] + y[0] * y[0] + y[1] * y[1] + y[2] * y[2];
         },
         20.0,
         {1.0, 1.0, 1.0, 1.0},
         {1.9999999979388463, 0.039999999908393175, 0.04001599991536469, 0.04003201271913862}},
        {"D1, a reactor",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             d[0] = 0.2 * (y[1] - y[0]);
             d[1] = 10.0 * y[0] - (60.0 - 0.125 * y[2]) * y[1] + 0.125 * y[2];
             // The third component is the time itself, which keeps the system free of t and ends
             // at 400.
             d[2] = 1.0;
         },
         400.0,
         {0.0, 0.0, 0.0},
         {22.242220106171764, 27.110713344843848, 400.0}},
        {"D4, three reactions",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             // Both rates reduce y[2], so y[0] + y[1] - y[2] keeps its initial value of 2. The end
             // values can be checked against that.
             const double a = 0.013 * y[0] + 1000.0 * y[0] * y[2], b = 2500.0 * y[1] * y[2];
             d[0] = -a;
             d[1] = -b;
             d[2] = -a - b;
         },
         50.0,
         {1.0, 1.0, 0.0},
         {0.59765469806558, 1.40234340854788, -1.8933865404351888e-06}},
        {"Robertson's reactions",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             d[0] = -0.04 * y[0] + 1e4 * y[1] * y[2];
             // Computed before d[1], which is derived from the other two. The slopes thus add up
             // to zero and the sum of the components stays 1.
             d[2] = 3e7 * y[1] * y[1];
             d[1] = -d[0] - d[2];
         },
         40.0,
         {1.0, 0.0, 0.0},
         {0.7158270687194186, 9.185534764558057e-06, 0.2841637457458151}},
        {"E5, slow reactions",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             // y[2] equals y[1] - y[3] throughout. The components end between 1e-3 and 1e-11, so
             // an absolute tolerance has to be far smaller than for the other systems.
             const double a = 7.89e-10 * y[0], b = 1.1e7 * y[0] * y[2], c = 1.13e9 * y[1] * y[2], e = 1.13e3 * y[3];
             d[0] = -a - b;
             d[1] = a - c;
             d[2] = a - b + e - c;
             d[3] = b - e;
         },
         1000.0,
         {1.76e-3, 0.0, 0.0, 0.0},
         {0.0016180769999071007, 1.3822370304971184e-10, 8.251573500710087e-12, 1.299721295495515e-10}},
        {"van der Pol's oscillator",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             d[0] = y[1];
             // The factor 1e6 pulls y[1] towards y[0] / (1 - y[0]^2). At the end that is 1.7062 /
             // -1.9110 = -0.8928, as listed.
             d[1] = 1e6 * ((1.0 - y[0] * y[0]) * y[1] - y[0]);
         },
         2.0,
         {2.0, 0.0},
         {1.706167732170483, -0.8928097010247975}},
        {"the oregonator",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             // Where y[1] is large, y[0] settles near 1 + 1 / y[1]. With 1228 that gives 1.0008,
             // the end value.
             d[0] = 77.27 * (y[1] + y[0] * (1.0 - 8.375e-6 * y[0] - y[1]));
             d[1] = (y[2] - (1.0 + y[0]) * y[1]) / 77.27;
             d[2] = 0.161 * (y[0] - y[2]);
         },
         360.0,
         {1.0, 2.0, 3.0},
         {1.000814870318523, 1228.178521549917, 132.0554942846706}},
        {"HIRES, a plant's response to light",
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             // The same rate enters three equations. The last two slopes cancel, so y[6] + y[7]
             // stays at 0.0057, which the end values confirm.
             const double r = 280.0 * y[5] * y[7];
             d[0] = -1.71 * y[0] + 0.43 * y[1] + 8.32 * y[2] + 0.0007;
             d[1] = 1.71 * y[0] - 8.75 * y[1];
             d[2] = -10.03 * y[2] + 0.43 * y[3] + 0.035 * y[4];
             d[3] = 8.32 * y[1] + 1.71 * y[2] - 1.12 * y[3];
             d[4] = -1.745 * y[4] + 0.43 * y[5] + 0.43 * y[6];
             d[5] = -r + 0.69 * y[3] + 1.71 * y[4] - 0.43 * y[5] + 0.69 * y[6];
             d[6] = r - 1.81 * y[6];
             d[7] = -r + 1.81 * y[6];
         },
         321.8122,
         {1.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0057},
         {0.0007371312573325668, 0.0001442485726316185, 0.00005888729740967575, 0.001175651343283149,
          0.002386356198831330, 0.006238968252742796, 0.002849998395185769, 0.002850001604814231}},
    };
}

}  // namespace xel::test
