#include "optim/dense_qp/multipliers.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {
namespace {

class Judge {
public:
    Judge(const WorkingSet& set, const LinearConstraints& constraints, const Judgement& judgement)
        : set_(set), constraints_(constraints), by_(judgement)
    {
    }

    void look_at_columns(const double gradient[])
    {
        for (std::ptrdiff_t k = set_.nrz; k < set_.nz(); ++k)
            if (is_smallest(-std::fabs(gradient[k]), k)) {
                found_.column = k;
                found_.constraint = -1;
            }
    }

    void look_at_constraints(const double rlam[])
    {
        for (std::ptrdiff_t k = 0; k < set_.n - set_.nz(); ++k) {
            const std::ptrdiff_t j = set_.member(k);
            const Integer is = set_.state[j];
            const double multiplier = is == state::upper     ? -rlam[k]
                                    : is == state::equality  ? std::fabs(rlam[k])
                                    : is == state::temporary ? -std::fabs(rlam[k])
                                                             : rlam[k];
            if (is != state::equality && is_smallest(multiplier * constraints_.length(j), j)) {
                found_.constraint = j;
                found_.place = k;
                found_.column = -1;
            }
            if (by_.weight != nullptr && j >= by_.never_violated && multiplier / by_.weight[j] > found_.biggest) {
                found_.biggest = multiplier / by_.weight[j];
                found_.violable = j;
                found_.violable_place = k;
            }
        }
    }

    const Candidates& found() const { return found_; }

private:
    bool is_smallest(double multiplier, std::ptrdiff_t number)
    {
        if (multiplier < by_.least) ++found_.count;
        if (multiplier < found_.smallest) {
            found_.smallest = multiplier;
            return true;
        }
        if (multiplier >= by_.least && multiplier < found_.tiniest) {
            found_.tiniest = multiplier;
            found_.tiny = number;
        }
        return false;
    }

    const WorkingSet& set_;
    const LinearConstraints& constraints_;
    const Judgement& by_;
    Candidates found_{.smallest = by_.least, .tiniest = by_.negligible, .biggest = by_.negligible + 1.0};
};

}  // namespace

void estimate_multipliers(const WorkingSet& set, const double gradient[], double rlam[], double of_set[])
{
    const Integer nactiv = set.nactiv, n = set.n;
    std::copy(gradient + set.nz(), gradient + n, rlam);
    if (nactiv == 0) return;

    set.solve_transposed(rlam);
    if (set.nfree == n) return;
    std::fill_n(of_set, n, 0.0);
    for (std::ptrdiff_t k = 0; k < nactiv; ++k) axpy(n, rlam[k], &set.a(set.kactiv[k] - 1, 0), of_set);
    for (std::ptrdiff_t k = set.nfree; k < n; ++k) rlam[k - set.nz()] -= of_set[set.kx[k] - 1];
}

void spread_multipliers(const WorkingSet& set, const double rlam[], std::ptrdiff_t count, double lambda[])
{
    std::fill_n(lambda, count, 0.0);
    for (std::ptrdiff_t k = 0; k < set.n - set.nz(); ++k) lambda[set.member(k)] = rlam[k];
}

Candidates find_candidates(const WorkingSet& set, const LinearConstraints& constraints, const double gradient[],
                           const double rlam[], const Judgement& judgement)
{
    Judge judge(set, constraints, judgement);
    if (judgement.columns_first) judge.look_at_columns(gradient);
    judge.look_at_constraints(rlam);
    if (!judgement.columns_first) judge.look_at_columns(gradient);
    return judge.found();
}

}  // namespace xel::optim
