// The coefficients of the multistep methods in Nordsieck's form, for orders from 1 on: Adams-Moulton up to 12, backward
// differentiation up to 5 (C. W. Gear, 1971).
#pragma once

#include "xel/types.h"

namespace xel::ode {

struct MultistepTables {
    // Column j of the history, from 0 on, changes by correction[q - 1][j] for each unit in column 1.
    double correction[12][13];
    // The error of order q - 1, q and q + 1 is the correction, or its change, divided by test[q - 1][0], [1] and [2].
    double test[12][3];
};

constexpr MultistepTables backward_differentiation()
{
    MultistepTables tables{};
    double p[7] = {1.0};  // (x + 1) (x + 2) ... (x + q)
    double factorial = 1.0;
    for (int q = 1; q <= 5; ++q) {
        p[q] = 0.0;
        for (int j = q; j > 0; --j) p[j] = p[j - 1] + q * p[j];
        p[0] *= q;
        double* const k = tables.correction[q - 1];
        for (int i = 0; i <= q; ++i) k[i] = p[i] / p[1];
        k[1] = 1.0;
        tables.test[q - 1][0] = 1.0 / factorial;
        tables.test[q - 1][1] = (q + 1) / k[0];
        tables.test[q - 1][2] = (q + 2) / k[0];
        factorial *= q;
    }
    return tables;
}

constexpr MultistepTables adams_moulton()
{
    MultistepTables tables{};
    tables.correction[0][0] = tables.correction[0][1] = 1.0;
    tables.test[0][1] = 2.0;
    tables.test[1][0] = 1.0;
    double p[13] = {1.0};  // (x + 1) (x + 2) ... (x + q - 1)
    double r = 1.0;        // 1 / q!
    for (int q = 2; q <= 12; ++q) {
        const double before = r;
        r /= q;
        p[q - 1] = 0.0;
        for (int j = q - 1; j > 0; --j) p[j] = p[j - 1] + (q - 1) * p[j];
        p[0] *= q - 1;
        double integral = p[0], moment = p[0] / 2.0, sign = 1.0;  // from -1 to 0, of p and of x p
        for (int i = 1; i < q; ++i) {
            sign = -sign;
            integral += sign * p[i] / (i + 1);
            moment += sign * p[i] / (i + 2);
        }
        double* const k = tables.correction[q - 1];
        k[0] = integral * before;
        k[1] = 1.0;
        for (int i = 2; i <= q; ++i) k[i] = before * p[i - 1] / i;
        const double test = 1.0 / (r * moment);
        tables.test[q - 1][1] = test;
        if (q < 12) tables.test[q][0] = test * r / (q + 1);
        tables.test[q - 2][2] = test;
    }
    return tables;
}

enum class Multistep : Integer { adams = 1, backward = 2 };

inline constexpr MultistepTables multistep_tables[] = {adams_moulton(), backward_differentiation()};
inline constexpr Integer highest_orders[] = {12, 5};

inline const MultistepTables& tables_of(Integer method) { return multistep_tables[method - 1]; }

}  // namespace xel::ode
