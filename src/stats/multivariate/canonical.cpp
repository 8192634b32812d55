/*
 * Reduces sets of variables to orthonormal bases and takes correlations from the singular values
 * of products with those bases. A Basis must have been found before its rank, coordinates or way
 * back to the variables mean anything. For groups, the basis is multiplied by contrasts between
 * their means; for two sets, the two bases are multiplied with each other. The singular vectors,
 * scaled to the wanted variance, become loadings. The correlations go into column 0 of the table,
 * from which test_correlations derives the other columns.
 */
#include "stats/multivariate/canonical.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "linalg/dense/numerical_rank.hpp"
#include "linalg/dense/singular_values.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/multivariate/centred_data.hpp"

namespace xel::stats {
namespace {

// Written so that a NaN, which fails the comparison, gets the default too.
double usable_tolerance(double tolerance) { return tolerance >= precision ? tolerance : std::sqrt(precision); }

// How many correlations, which descend, aren't 0. Beside the largest, rounding errors would count where all are 0.
Integer count_correlations(Integer n, const double r[], double tolerance)
{
    // Stops at the first correlation that isn't above the threshold, which counts them rightly
    // because they descend: 0.9, 0.5 and 0 give 2.
    Integer count = 0;
    while (count < n && r[count] > relative_threshold(tolerance)) ++count;
    return count;
}

// 1 - r^2. What rounding has left of it for a correlation of 1 counts as 0.
double unexplained(double r)
{
    // The product keeps digits that 1 - r * r would lose near 1, where r * r is rounded first. For
    // 0.6 it is 0.4 * 1.6 = 0.64. An r that rounding has put above 1 makes it negative, which
    // gives 0 as well.
    const double rest = (1.0 - r) * (1.0 + r);
    return rest > 64.0 * precision ? rest : 0.0;
}

// An orthonormal basis of p centred variables, and the way back from it. The variables are brought to the same length
// first, so that their units have no say in what counts as dependent.
class Basis {
public:
    Basis(Integer n, Integer p)
        : n_(n),
          p_(p),
          memory_(array(q_, n_, p_), array(right_, p_, p_), array(length_, p_), array(singular_, p_), array(work_, p_))
    {
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    Integer find(const Observations& data, double sum_of_weights, double tolerance)
    {
        // The means go to work_, where the decomposition may overwrite them: nothing here needs
        // them afterwards.
        centre(data, sum_of_weights, work_, {q_, p_});
        return find(tolerance);
    }
    Integer find(const double centred[], double tolerance)
    {
        // The columns must be centred already. They are copied because normalising and decomposing
        // overwrite q_.
        std::copy_n(centred, n_ * p_, q_);
        return find(tolerance);
    }

    Integer variables() const { return p_; }
    Integer rank() const { return rank_; }
    // The coordinates of each observation, times the root of its weight.
    MatrixView<const double> coordinates() const { return {q_, p_}; }

    // to = the combinations of variables that have the coordinates `from`, column by column.
    void to_variables(Integer columns, const MatrixView<const double>& from, const MatrixView<double>& to) const
    {
        for (Integer k = 0; k < columns; ++k)
            for (Integer j = 0; j < p_; ++j) {
                // The variables, divided by their lengths, are q * s * right, so a coordinate goes
                // back by dividing by s, multiplying by right and dividing by the length. A single
                // variable of length 5 has s = 1: with right = 1, the coordinate 2 becomes 2 / 1 /
                // 5 = 0.4. Ending at rank_ keeps singular values that count as 0 from being
                // divisors.
                double sum = 0.0;
                for (Integer r = 0; r < rank_; ++r) sum += right_[r * p_ + j] * (from(r, k) / singular_[r]);
                to(j, k) = sum / length_[j];
            }
    }

private:
    Integer find(double tolerance)
    {
        for (Integer j = 0; j < p_; ++j) {
            // A constant variable has the length 0 and remains a column of zeros. The 1 put in its
            // place keeps to_variables from dividing by 0.
            length_[j] = normalise(static_cast<Integer>(n_), {q_ + j, p_});
            if (length_[j] == 0.0) length_[j] = 1.0;
        }
        // The left vectors replace the variables in q_ and serve as coordinates; the right ones
        // stand in the rows of right_.
        const BidiagonalOutcome outcome =
            general_svd<double>(n_, p_, q_, p_, {}, {true}, singular_, {true, right_, p_}, work_);
        if (!outcome.success()) return outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_NOT_CONV;
        // Two proportional variables have become columns that are equal but for the sign, with the
        // singular values sqrt(2) and 0: the rank is 1, and the second column of q_ is left out of
        // use.
        rank_ = numerical_rank(p_, singular_, tolerance);
        return XE_NOERROR;
    }

    std::ptrdiff_t n_;
    Integer p_, rank_ = 0;
    double *q_ = nullptr, *right_ = nullptr, *length_ = nullptr, *singular_ = nullptr, *work_ = nullptr;
    // Has to follow the pointers: members are initialised in the order of their declaration, so
    // the null initialisers would otherwise undo what array() has stored in them.
    WorkArrays memory_;
};

// The groups' totals in the basis; an empty group's row is 0. Returns the number of groups with members.
Integer add_up_groups(const Observations& data, const Groups& groups, const Basis& basis, double weights[],
                      const MatrixView<double>& totals)
{
    std::fill_n(weights, groups.count, 0.0);
    // Clears the columns beyond the rank too, since the matrix is the caller's array of means.
    for_each_element(groups.count, basis.variables(), totals, [](double& element) { element = 0.0; });
    for (Integer i = 0; i < data.n; ++i) {
        if (!data.takes_part(i)) continue;
        const Integer group = groups.of[i] - 1;
        weights[group] += data.weight(i);
        // The coordinates contain the root of the weight once; the second root makes this a
        // weighted total. With weight 4, a deviation z stands there as 2z and adds 4z.
        const double root = std::sqrt(data.weight(i));
        for (Integer r = 0; r < basis.rank(); ++r) totals(group, r) += root * basis.coordinates()(i, r);
    }
    return static_cast<Integer>(
        std::count_if(groups.size, groups.size + groups.count, [](Integer n) { return n > 0; }));
}

// Each group's mean against that of all before it: contrasts of length 1 if there is no difference between groups but
// chance. Leaves the groups' means in place of their totals.
void contrast_groups(const Groups& groups, Integer rank, const double weights[], const MatrixView<double>& totals,
                     double before[], const MatrixView<double>& contrasts)
{
    std::fill_n(before, rank, 0.0);
    double weight_before = 0.0;
    Integer column = 0;
    for (Integer group = 0; group < groups.count; ++group) {
        if (groups.size[group] == 0) continue;
        const double weight = weights[group], ratio = weight_before / weight;
        // With W and w for the weights before and of this group, the contrast is (mean before -
        // mean of group) * sqrt(W * w / (W + w)). For W = w = 2 and totals 2 and 6, the ratio is 1
        // and the factor 0.5, so it is (2 - 6) * 0.5 = -2. For the first group with members the
        // factor is infinite, and isn't used.
        const double factor = 1.0 / std::sqrt((ratio + 1.0) * weight_before);
        for (Integer r = 0; r < rank; ++r) {
            double& total = totals(group, r);
            // Comes before the two updates below: it needs the sum without this group, and the
            // group's total rather than its mean.
            if (weight_before > 0.0) contrasts(r, column) = (before[r] - total * ratio) * factor;
            before[r] += total;
            total /= weight;
        }
        // The first group with members has nothing to be compared with, so the contrasts have one
        // column fewer than there are such groups.
        column += weight_before > 0.0;
        weight_before += weight;
    }
}

// What Bartlett's test takes off the number of observations, for sets of these ranks.
double bartlett_correction(Integer rank, Integer other) { return 0.5 * (static_cast<double>(rank) + other + 3.0); }

}  // namespace

Integer test_correlations(const MatrixView<double>& table, double count, Integer ncv, Integer rows, Integer rank,
                          Integer other)
{
    for (Integer k = ncv; k < rows; ++k) {
        table(k, 1) = table(k, 2) = table(k, 3) = 0.0;
        // The table can have more rows than either dimension allows correlations, and the
        // differences would then be negative. The product is formed in double, where it can't
        // overflow an Integer.
        table(k, 4) = static_cast<double>(std::max(rank - k, 0)) * std::max(other - k, 0);
        table(k, 5) = 1.0;
    }
    double total = 0.0, logs = 0.0;
    for (Integer k = 0; k < ncv; ++k) {
        const double rest = unexplained(table(k, 0));
        // Leaves at once, with the eigenvalues of the rows before filled in but not the other
        // columns of the first ncv rows.
        if (rest == 0.0) return XE_CANON_CORR_1;
        table(k, 1) = table(k, 0) * table(k, 0) / rest;
        total += table(k, 1);
    }
    // Runs backwards so that logs covers the correlations from k to the last, as the test of row k
    // needs. One correlation of 0.6 with count 20, rank 2 and other 1 gives -(20 - 3) * log(0.64)
    // = 7.59 with 2 degrees of freedom, and a significance of 0.023.
    for (Integer k = ncv - 1; k >= 0; --k) {
        table(k, 2) = table(k, 1) / total;
        logs += std::log1p(-table(k, 0) * table(k, 0));
        table(k, 3) = -(count - bartlett_correction(rank, other)) * logs;
        table(k, 4) = static_cast<double>(rank - k) * (other - k);
        // A statistic below 0, from a count smaller than the correction, becomes a NaN, which the
        // next line turns into an error.
        table(k, 5) = table(k, 3) >= 0.0 ? chi_square_tails(table(k, 3), table(k, 4)).upper : std::nan("");
        if (std::isnan(table(k, 5))) return XE_INTERNAL_ERROR;
    }
    return XE_NOERROR;
}

Integer find_variates(const Observations& data, const Groups& groups, const CanonicalVariates& result)
{
    const double tolerance = usable_tolerance(result.tolerance);
    const Integer p = data.variables(), most = groups.count;
    Basis basis(data.n, p);
    double *contrasts, *square, *correlations, *weights, *work;
    const WorkArrays memory(array(contrasts, p, most), array(square, p, p), array(correlations, p),
                            array(weights, most), array(work, std::max(p, most)));
    if (!basis || !memory) return XE_ALLOC_FAIL;
    const double total = sum_of_weights(data);
    if (const Integer failure = basis.find(data, total, tolerance); failure != XE_NOERROR) return failure;
    // Stored before the check, so the caller sees the rank 0 as well.
    const Integer rank = *result.rank = basis.rank();
    if (rank == 0) return XE_RANK_ZERO;

    // result.means is working storage until the end: it holds totals, then means in the basis,
    // then means of the variates. Hence it needs p columns, however few variates there are.
    const Integer filled = add_up_groups(data, groups, basis, weights, result.means);
    const double observations = groups.weights_are_variances ? data.effective_n() : total;
    // Weights may stand for fewer observations than the groups' means take, or the test of the correlations.
    const double taken = std::max<double>(filled, bartlett_correction(rank, filled - 1));
    // For rank 2 and 3 groups with members, the correction of 3.5 outweighs the 3 means.
    if (freedom_left(observations, taken, data.n) == 0.0) return XE_GROUPS;
    contrast_groups(groups, rank, weights, result.means, work, {contrasts, most});
    const Integer count = std::min(rank, filled - 1);
    // Basis and contrasts are both orthonormal, so the singular values of their products are the
    // canonical correlations, and the left vectors are the variates' coordinates in the basis.
    const BidiagonalOutcome outcome =
        general_svd<double>(rank, filled - 1, contrasts, most, {}, {true, square, p}, correlations, {}, work);
    if (!outcome.success()) return outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_NOT_CONV;
    // With fewer rows than columns the left vectors are in square, otherwise they have replaced
    // the contrasts.
    const MatrixView<double> directions =
        rank < filled - 1 ? MatrixView<double>{square, p} : MatrixView<double>{contrasts, most};
    const Integer rows = std::min(p, most - 1);
    for (Integer k = 0; k < rows; ++k) result.table(k, 0) = k < count ? correlations[k] : 0.0;

    // Variates have the variance 1 within groups.
    Integer ncv = count_correlations(count, correlations, tolerance), separated = XE_NOERROR;
    for (Integer k = 0; k < ncv; ++k) {
        const double rest = unexplained(correlations[k]);
        // Without variance within groups there is nothing to scale by. Since the correlations
        // descend, this happens at k = 0, before any scaling: one variate is returned, with
        // coordinates of length 1, and the tests are skipped.
        if (rest == 0.0) {
            separated = XE_CANON_CORR_1;
            ncv = 1;
            break;
        }
        // A direction of length 1 has the sum of squares 1 - r^2 within groups. For r = 0.6, 20
        // observations and 4 groups, the factor is sqrt(16 / 0.64) = 5, and 0.64 * 25 / 16 = 1.
        const double factor = std::sqrt((observations - filled) / rest);
        for (Integer r = 0; r < rank; ++r) directions(r, k) *= factor;
    }
    *result.ncv = ncv;
    for (Integer group = 0; group < groups.count; ++group) {
        // The row is copied because the variates' means overwrite it while its elements are still
        // needed.
        std::copy_n(&result.means(group, 0), rank, work);
        for (Integer k = 0; k < ncv; ++k) result.means(group, k) = dot(rank, work, column(directions, 0, k));
        for (Integer k = ncv; k < p; ++k) result.means(group, k) = 0.0;
    }
    basis.to_variables(ncv, directions, result.loadings);
    return separated != XE_NOERROR ? separated
                                   : test_correlations(result.table, observations, ncv, rows, rank, filled - 1);
}

namespace {

// The correlations between two sets whose variables are orthonormal within each set, and the loadings of variates whose
// length is given.
Integer correlate_bases(const Basis& x, const Basis& y, Integer n, double length, const CanonicalCorrelations& result)
{
    const Integer most = std::max(x.variables(), y.variables()), least = std::min(x.variables(), y.variables());
    double *products, *right, *correlations, *work;
    const WorkArrays memory(array(products, most, most), array(right, most, most), array(correlations, most),
                            array(work, most));
    if (!memory) return XE_ALLOC_FAIL;
    result.ranks[0] = x.rank();
    result.ranks[1] = y.rank();
    // The decomposition is that of a matrix with no more columns than rows.
    const bool swapped = x.rank() < y.rank();
    // The first basis has the higher rank, so checking the second for rank 0 covers both.
    const Basis &first = swapped ? y : x, &second = swapped ? x : y;
    if (second.rank() == 0) return XE_MAT_RANK_ZERO;
    general_matrix_product<double>(Transpose, NoTranspose, first.rank(), second.rank(), n, 1.0, first.coordinates(),
                                   second.coordinates(), 0.0, {products, most});
    const BidiagonalOutcome outcome = general_svd<double>(first.rank(), second.rank(), products, most, {}, {true},
                                                          correlations, {true, right, most}, work);
    if (!outcome.success()) return outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_NOT_CONV;
    for (Integer k = 0; k < least; ++k) result.table(k, 0) = k < second.rank() ? correlations[k] : 0.0;
    const Integer ncv = *result.ncv =
        count_correlations(second.rank(), correlations, usable_tolerance(result.tolerance));

    // The left vectors are columns of products, the right ones rows of right, so ncv limits the
    // columns here and the rows below.
    scale_matrix<double>(whole_matrix, first.rank(), ncv, length, {products, most});
    scale_matrix<double>(whole_matrix, ncv, second.rank(), length, {right, most});
    first.to_variables(ncv, {products, most}, swapped ? result.y_loadings : result.x_loadings);
    // The steps 1 and most show right transposed, so that its rows are read as columns.
    second.to_variables(ncv, {right, 1, most}, swapped ? result.x_loadings : result.y_loadings);
    return XE_NOERROR;
}

}  // namespace

Integer find_correlations(const Observations& x, const Observations& y, const CanonicalCorrelations& result)
{
    // Both sets come from the same observations, so the weights of x serve for y too.
    const double tolerance = usable_tolerance(result.tolerance), total = sum_of_weights(x);
    Basis x_basis(x.n, x.variables()), y_basis(y.n, y.variables());
    if (!x_basis || !y_basis) return XE_ALLOC_FAIL;
    Integer failure = x_basis.find(x, total, tolerance);
    if (failure == XE_NOERROR) failure = y_basis.find(y, total, tolerance);
    // Variates have the variance 1.
    if (failure == XE_NOERROR) failure = correlate_bases(x_basis, y_basis, x.n, std::sqrt(total - 1.0), result);
    return failure != XE_NOERROR
             ? failure
             : test_correlations(result.table, total, *result.ncv, std::min(x.variables(), y.variables()),
                                 x_basis.rank(), y_basis.rank());
}

Integer correlate_centred(Integer n, Integer p, Integer q, const double x[], const double y[], double length,
                          const CanonicalCorrelations& result)
{
    const double tolerance = usable_tolerance(result.tolerance);
    Basis x_basis(n, p), y_basis(n, q);
    if (!x_basis || !y_basis) return XE_ALLOC_FAIL;
    Integer failure = x_basis.find(x, tolerance);
    if (failure == XE_NOERROR) failure = y_basis.find(y, tolerance);
    // No test follows, as no number of observations is given: n is merely the number of rows.
    return failure != XE_NOERROR ? failure : correlate_bases(x_basis, y_basis, n, length, result);
}

}  // namespace xel::stats
