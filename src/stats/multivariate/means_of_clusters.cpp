#include "stats/multivariate/means_of_clusters.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "frame/workspace.hpp"
#include "linalg/factor/working_scale.hpp"
#include "stats/basic/units.hpp"
#include "xel/types.h"

namespace xel::stats {
namespace {

struct Cluster {
    double weight;
    Integer size;
    bool changed;                // an observation came or went in the last round of quick transfers
    std::ptrdiff_t last_change;  // the step of the last transfer, from 1; -1 before the first round
    std::ptrdiff_t live_until;   // until that step the cluster is worth comparing with everything
};

struct Member {
    Integer own, second;  // the closest cluster and the next
    double leaving;       // by how much the sum of squares falls when the member leaves its cluster
};

class Search {
public:
    Search(const Observations& data, Integer k)
        : data_(data),
          n_(data.n),
          m_(data.variables()),
          k_(k),
          memory_(array(x_, n_, m_), array(origins_, m_), array(centres_, k, m_), array(members_, n_),
                  array(clusters_, k))
    {
        if (!memory_) return;
        double* origin = origins_;
        for (Integer j = 0; j < data.m; ++j)
            if (data.has_variable(j)) *origin++ = origin_of(j);
        double *to = x_, largest = 0.0;
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            origin = origins_;
            for (Integer j = 0; j < data.m; ++j) {
                if (!data.has_variable(j)) continue;
                *to = data.x(i, j) - *origin++;
                if (data.takes_part(i)) largest = std::max(largest, std::fabs(*to));
                ++to;
            }
        }
        scale_ = working_scale(largest);
        scale_matrix<double>(whole_matrix, n_, m_, scale_, {x_, m_});
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    Integer run(Integer rounds, const MeansOfClusters& result)
    {
        for (Integer l = 0; l < k_; ++l)
            for (std::ptrdiff_t j = 0; j < m_; ++j) centre(l)[j] = scale_ * (result.centres(l, j) - origins_[j]);
        assign();
        find_centres();
        for (Integer l = 0; l < k_; ++l)
            if (clusters_[l].size == 0) return XE_CLUSTER_EMPTY;
        const bool settled = transfer(rounds);
        find_centres();
        store(result);
        return settled ? XE_NOERROR : XE_TOO_MANY;
    }

private:
    double origin_of(Integer j) const
    {
        Extent extent;
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            if (!data_.takes_part(i)) continue;
            extent.add(data_.x(i, j));
            if (extent.is_wide()) return 0.0;
        }
        return extent.origin();
    }

    const double* at(std::ptrdiff_t i) const { return x_ + i * m_; }
    double* centre(std::ptrdiff_t l) const { return centres_ + l * m_; }

    // The squared distance, or some part of it that is at least the limit.
    double distance(std::ptrdiff_t i, std::ptrdiff_t l, double limit = std::numeric_limits<double>::infinity()) const
    {
        const double *const x = at(i), *const c = centre(l);
        double sum = 0.0;
        std::ptrdiff_t j = 0;
        for (; j + 4 <= m_; j += 4) {
            for (std::ptrdiff_t b = j; b < j + 4; ++b) sum += (x[b] - c[b]) * (x[b] - c[b]);
            if (sum >= limit) return sum;
        }
        for (; j < m_; ++j) sum += (x[j] - c[j]) * (x[j] - c[j]);
        return sum;
    }

    // What a squared distance adds to the sum of squares of a cluster, and what it takes away.
    double joining(std::ptrdiff_t i, std::ptrdiff_t l) const
    {
        const double w = data_.weight(i), all = clusters_[l].weight;
        return w * all / (all + w);
    }
    // Between clusters that are equally near, rounding errors would send a member to and fro for ever: it only leaves
    // for one that is clearly nearer.
    double leaving(std::ptrdiff_t i) const
    {
        constexpr double clearly = 1.0 - 1e-12;
        const Integer own = members_[i].own;
        const double w = data_.weight(i), all = clusters_[own].weight;
        return clearly * distance(i, own) * (w * all / (all - w));
    }
    // The last member stays; rounded sums of weights alone wouldn't tell.
    bool may_leave(std::ptrdiff_t i) const
    {
        const Cluster& own = clusters_[members_[i].own];
        return own.size > 1 && data_.weight(i) < own.weight;
    }

    void assign()
    {
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            if (!data_.takes_part(i)) continue;
            Integer own = 0, second = 1;
            double least = distance(i, 0), next = distance(i, 1);
            if (next < least) {
                std::swap(own, second);
                std::swap(least, next);
            }
            for (Integer l = 2; l < k_; ++l) {
                const double squared = distance(i, l, next);
                if (squared >= next) continue;
                next = squared;
                second = l;
                if (next < least) {
                    std::swap(own, second);
                    std::swap(least, next);
                }
            }
            members_[i] = {own, second, 0.0};
        }
    }

    void find_centres()
    {
        std::fill_n(centres_, k_ * m_, 0.0);
        std::fill_n(clusters_, k_, Cluster{0.0, 0, true, -1, 0});
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            if (!data_.takes_part(i)) continue;
            const Integer own = members_[i].own;
            const double w = data_.weight(i);
            clusters_[own].weight += w;
            ++clusters_[own].size;
            for (std::ptrdiff_t j = 0; j < m_; ++j) centre(own)[j] += w * at(i)[j];
        }
        for (std::ptrdiff_t l = 0; l < k_; ++l)
            for (std::ptrdiff_t j = 0; j < m_; ++j) centre(l)[j] /= clusters_[l].weight;
    }

    // Transfers observations between clusters, in at most so many rounds. Returns whether no transfer is left that
    // would help.
    bool transfer(Integer rounds)
    {
        quiet_steps_ = 0;
        for (Integer round = 0; round < rounds; ++round) {
            if (best_transfers()) return true;
            const bool quiet = quick_transfers();
            if (quiet && k_ == 2) return true;
            // After a stage that was cut short no member's cost is up to date.
            for (std::ptrdiff_t l = 0; l < k_; ++l) clusters_[l].last_change = quiet ? 0 : -1;
        }
        return false;
    }

    void move(std::ptrdiff_t i, Integer to)
    {
        const Integer from = members_[i].own;
        Cluster &old = clusters_[from], &now = clusters_[to];
        const double w = data_.weight(i), left = old.weight - w, grown = now.weight + w;
        for (std::ptrdiff_t j = 0; j < m_; ++j) {
            const double x = w * at(i)[j];
            centre(from)[j] = (centre(from)[j] * old.weight - x) / left;
            centre(to)[j] = (centre(to)[j] * now.weight + x) / grown;
        }
        old.weight = left;
        now.weight = grown;
        --old.size;
        ++now.size;
        members_[i].own = to;
        members_[i].second = from;
        quiet_steps_ = 0;
    }

    // Moves each observation to where it reduces the sum of squares most. Two clusters that haven't changed lately need
    // no comparison. Returns whether a whole round has passed without any transfer.
    bool best_transfers()
    {
        for (std::ptrdiff_t l = 0; l < k_; ++l)
            if (clusters_[l].changed) clusters_[l].live_until = n_ + 1;
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            ++quiet_steps_;
            if (data_.takes_part(i) && may_leave(i)) try_all(i);
            if (quiet_steps_ == n_) return true;
        }
        for (std::ptrdiff_t l = 0; l < k_; ++l) {
            clusters_[l].changed = false;
            clusters_[l].live_until -= n_;
        }
        return false;
    }

    void try_all(std::ptrdiff_t i)
    {
        Member& member = members_[i];
        const std::ptrdiff_t step = i + 1;
        const Integer own = member.own, second = member.second;
        if (clusters_[own].last_change != 0) member.leaving = leaving(i);
        Integer best = second;
        double cost = distance(i, second) * joining(i, second);
        const bool own_is_live = step < clusters_[own].live_until;
        for (Integer l = 0; l < k_; ++l) {
            if (l == own || l == second || !(own_is_live || step < clusters_[l].live_until)) continue;
            const double factor = joining(i, l), limit = cost / factor, squared = distance(i, l, limit);
            if (squared >= limit) continue;
            cost = squared * factor;
            best = l;
        }
        if (!(cost < member.leaving)) {
            member.second = best;
            return;
        }
        move(i, best);
        for (const Integer l : {own, best}) {
            clusters_[l].live_until = n_ + step;
            clusters_[l].last_change = step;
        }
    }

    // Swaps observations between their two closest clusters until nothing has moved for n steps. With ties, rounding
    // could let that go on for ever: it is cut short then, and the result false.
    bool quick_transfers()
    {
        std::ptrdiff_t quiet = 0;
        for (std::ptrdiff_t step = 1; step <= 50 * n_; ++step) {
            const std::ptrdiff_t i = (step - 1) % n_;
            if (data_.takes_part(i) && may_leave(i) && try_second(i, step)) quiet = 0;
            else ++quiet;
            if (quiet == n_) return true;
        }
        return false;
    }

    bool try_second(std::ptrdiff_t i, std::ptrdiff_t step)
    {
        Member& member = members_[i];
        const Integer own = member.own, second = member.second;
        if (step <= clusters_[own].last_change) member.leaving = leaving(i);
        if (step >= clusters_[own].last_change && step >= clusters_[second].last_change) return false;
        const double limit = member.leaving / joining(i, second);
        if (!(distance(i, second, limit) < limit)) return false;
        move(i, second);
        for (const Integer l : {own, second}) {
            clusters_[l].changed = true;
            clusters_[l].last_change = step + n_;
        }
        return true;
    }

    void store(const MeansOfClusters& result) const
    {
        for (std::ptrdiff_t l = 0; l < k_; ++l) {
            result.size[l] = clusters_[l].size;
            result.weight[l] = clusters_[l].weight;
            result.sum_of_squares[l] = 0.0;
            for (std::ptrdiff_t j = 0; j < m_; ++j) result.centres(l, j) = centre(l)[j] / scale_ + origins_[j];
        }
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            if (!data_.takes_part(i)) continue;
            const Integer own = members_[i].own;
            result.cluster[i] = own + 1;
            result.sum_of_squares[own] += data_.weight(i) * distance(i, own);
        }
        for (std::ptrdiff_t l = 0; l < k_; ++l) result.sum_of_squares[l] = result.sum_of_squares[l] / scale_ / scale_;
    }

    const Observations& data_;
    std::ptrdiff_t n_, m_;             // observations and variables
    Integer k_;                        // clusters
    std::ptrdiff_t quiet_steps_ = 0;   // since the last transfer
    double scale_ = 1.0;               // of x and the centres, so that squares are in range
    double *x_, *origins_, *centres_;  // the data seen from origins_, and the means of the clusters
    Member* members_;
    Cluster* clusters_;
    WorkArrays memory_;
};

}  // namespace

Integer find_clusters(const Observations& data, Integer rounds, const MeansOfClusters& clusters)
{
    Search search(data, clusters.k);
    return search ? search.run(rounds, clusters) : XE_ALLOC_FAIL;
}

}  // namespace xel::stats
