#include "stats/multivariate/hierarchy.hpp"

#include <algorithm>

#include "frame/workspace.hpp"

namespace xel::stats {
namespace {

// The clusters that still exist, each with the closest one among those before it. Since a merge changes few of these,
// the whole takes a time of n^2 instead of n^3.
class Clusters {
public:
    Clusters(std::ptrdiff_t n, double d[])
        : n_(n), d_(d), memory_(array(alive_, n), array(size_, n), array(nearest_, n), array(gap_, n))
    {
        if (!memory_) return;
        for (Integer i = 0; i < n; ++i) {
            alive_[i] = i;
            size_[i] = 1;
        }
        for (std::ptrdiff_t i = 1; i < n; ++i) find_nearest(i);
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    struct Pair {
        std::ptrdiff_t low, high;
        double distance;
    };
    Pair closest() const
    {
        std::ptrdiff_t best = alive_[1];
        for (std::ptrdiff_t a = 2; a < n_; ++a)
            if (gap_[alive_[a]] <= gap_[best]) best = alive_[a];
        return {nearest_[best], best, gap_[best]};
    }

    void merge(Xel_LinkageMethod method, const Pair& pair)
    {
        const auto [low, high, between] = pair;
        n_ = std::remove(alive_, alive_ + n_, high) - alive_;
        for (std::ptrdiff_t a = 0; a < n_; ++a) {
            const std::ptrdiff_t k = alive_[a];
            if (k == low) continue;
            double& distance = at(k, low);
            distance = merged_distance(method, distance, at(k, high), between, size_[low], size_[high], size_[k]);
            if (k > low) update_nearest(k, low, high, distance);
        }
        if (low > 0) find_nearest(low);
        size_[low] += size_[high];
    }

private:
    double& at(std::ptrdiff_t i, std::ptrdiff_t k) const { return d_[i > k ? pair_index(i, k) : pair_index(k, i)]; }

    // Finds the cluster that is closest to cluster i; of equal distances the last one, here as everywhere.
    void find_nearest(std::ptrdiff_t i)
    {
        const double* const row = d_ + pair_index(i, 0);
        Integer best = alive_[0];
        double gap = row[best];
        for (std::ptrdiff_t a = 1; alive_[a] < i; ++a) {
            const double distance = row[alive_[a]];
            if (distance <= gap) {
                gap = distance;
                best = alive_[a];
            }
        }
        nearest_[i] = best;
        gap_[i] = gap;
    }

    void update_nearest(std::ptrdiff_t k, std::ptrdiff_t low, std::ptrdiff_t high, double distance)
    {
        const bool closer = distance < gap_[k] || (distance == gap_[k] && low >= nearest_[k]);
        if (closer) {
            nearest_[k] = static_cast<Integer>(low);
            gap_[k] = distance;
        } else if (nearest_[k] == low || nearest_[k] == high) {
            find_nearest(k);
        }
    }

    std::ptrdiff_t n_;                   // clusters left
    double* d_;                          // the distances between the clusters
    Integer *alive_, *size_, *nearest_;  // those left, in order; their objects; the closest one before each
    double* gap_;                        // the distance from nearest_
    WorkArrays memory_;
};

}  // namespace

double merged_distance(Xel_LinkageMethod method, double di, double dj, double between, double ni, double nj, double nk)
{
    const auto [least, most] = std::minmax(di, dj);
    const double n = ni + nj;
    // What lies between two numbers, or above them, must do so in spite of rounding: otherwise equal distances would
    // make a tree whose heights decrease.
    switch (method) {
        case Xel_SingleLink:
            return least;
        case Xel_CompleteLink:
            return most;
        case Xel_GroupAverage:
            return std::clamp((ni * di + nj * dj) / n, least, most);
        case Xel_Centroid:
            return (ni * di + nj * dj - between * ni * nj / n) / n;
        case Xel_Median:
            return 0.5 * di + 0.5 * dj - 0.25 * between;
        default: {
            const double distance = ((nk + ni) * di + (nk + nj) * dj - nk * between) / (n + nk);
            return between <= least ? std::max(distance, least) : distance;
        }
    }
}

Integer merge_all(Xel_LinkageMethod method, std::ptrdiff_t n, double d[], const Merges& merges)
{
    Clusters clusters(n, d);
    if (!clusters) return XE_ALLOC_FAIL;
    Integer outcome = XE_NOERROR;
    for (std::ptrdiff_t step = 0; step < n - 1; ++step) {
        const auto pair = clusters.closest();
        merges.low[step] = static_cast<Integer>(pair.low + 1);
        merges.high[step] = static_cast<Integer>(pair.high + 1);
        merges.distance[step] = pair.distance;
        if (step > 0 && !(pair.distance >= merges.distance[step - 1])) outcome = XE_DENDROGRAM;
        if (step < n - 2) clusters.merge(method, pair);
    }
    return outcome;
}

bool order_leaves(std::ptrdiff_t n, const KnownMerges& merges, Integer order[], double height[])
{
    // The merges into each object's cluster form a list, the earliest first; those not yet drawn begin at first.
    Integer *first, *next, *open;
    const WorkArrays memory(array(first, n + 1), array(next, n), array(open, n));
    if (!memory) return false;
    std::fill_n(first, n + 1, -1);
    for (std::ptrdiff_t step = n - 2; step >= 0; --step) {
        next[step] = first[merges.low[step]];
        first[merges.low[step]] = static_cast<Integer>(step);
    }
    order[0] = open[0] = 1;
    height[n - 1] = merges.distance[n - 2];
    std::ptrdiff_t depth = 0;
    for (std::ptrdiff_t placed = 1; placed < n;) {
        Integer& begin = first[open[depth]];
        if (begin < 0) {
            --depth;
            continue;
        }
        const Integer step = begin;
        begin = next[step];
        height[placed - 1] = merges.distance[step];
        order[placed++] = open[++depth] = merges.high[step];
    }
    return true;
}

}  // namespace xel::stats
