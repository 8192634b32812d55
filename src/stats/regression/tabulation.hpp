// A table of totals, averages and the like, to which observations can be added from one call to the next.
#pragma once

#include <algorithm>

#include "frame/workspace.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/classified_table.hpp"
#include "stats/regression/observations.hpp"

namespace xel::stats {

struct Tabulation {
    Xel_TableStats stat;
    Integer cells;
    double *table, *weights, *means;  // weights and means run along with an average or a variance
    Integer* counts;
    bool by_weight;  // divisors of variances are sums of weights

    bool has_means() const { return stat == Xel_TableStatsAv || stat == Xel_TableStatsVar; }

    double divisor(Integer c) const { return freedom_left(by_weight ? weights[c] : counts[c], 1.0, counts[c]); }

    void clear() const
    {
        std::fill_n(table, cells, 0.0);
        std::fill_n(counts, cells, 0);
        if (has_means()) std::fill_n(weights, cells, 0.0);
        if (stat == Xel_TableStatsVar) std::fill_n(means, cells, 0.0);
    }

    // Turns variances back into sums of squares, so that observations can be added. Nothing changes for what no call
    // can have left.
    enum Reopening { reopened, weights_changed, table_changed };
    Reopening reopen() const
    {
        if (!has_means()) return reopened;
        for (Integer c = 0; c < cells; ++c) {
            if (table[c] > 0.0 && weights[c] <= 0.0) return weights_changed;
            if (stat == Xel_TableStatsVar && (table[c] > 0.0 ? divisor(c) <= 0.0 : table[c] < 0.0 && divisor(c) > 0.0))
                return table_changed;
        }
        for (Integer c = 0; c < cells && stat == Xel_TableStatsVar; ++c)
            table[c] = table[c] > 0.0 ? table[c] * divisor(c) : -table[c];
        return reopened;
    }

    // moves: how far the means have moved from where the call found them, or from the first value, see approach().
    void add(std::ptrdiff_t c, double y, double w, double moves[]) const
    {
        double& value = table[c];
        const bool first = counts[c]++ == 0;
        switch (stat) {
            case Xel_TableStatsNObs:
                value += 1.0;
                break;
            case Xel_TableStatsTotal:
                value += y * w;
                break;
            case Xel_TableStatsAv:
                weights[c] += w;
                if (first) value = y;
                else approach(y, w / weights[c], value, moves[c]);
                break;
            case Xel_TableStatsVar: {
                const double before = weights[c];
                weights[c] += w;
                if (first) means[c] = y;
                const double distance = approach(y, w / weights[c], means[c], moves[c]);
                value += distance * (before * (w / weights[c]) * distance);
                break;
            }
            case Xel_TableStatsLarge:  // a NaN stays
                if (first || y > value || y != y) value = y;
                break;
            default:
                if (first || y < value || y != y) value = y;
        }
    }

    Workspace<double> no_moves() const { return Workspace<double>(allocate_zeros<double>(has_means() ? cells : 0)); }

    void add_all(const Classification& classes, const double y[], const double wt[], double moves[]) const
    {
        for (std::ptrdiff_t i = 0; i < classes.n; ++i) {
            const double w = wt == nullptr ? 1.0 : wt[i];
            if (w > 0.0) add(classes.cell(i), stat == Xel_TableStatsNObs ? 0.0 : y[i], w, moves);
        }
        if (!has_means()) return;
        double* const found = stat == Xel_TableStatsAv ? table : means;
        for (Integer c = 0; c < cells; ++c) found[c] += moves[c];
    }

    // Turns sums of squares into variances. False: a variance has no divisor.
    bool close() const
    {
        bool all = true;
        for (Integer c = 0; c < cells && stat == Xel_TableStatsVar; ++c) {
            const bool has_divisor = divisor(c) > 0.0;
            table[c] = has_divisor ? table[c] / divisor(c) : -table[c];
            all = all && has_divisor;
        }
        return all;
    }
};

}  // namespace xel::stats
