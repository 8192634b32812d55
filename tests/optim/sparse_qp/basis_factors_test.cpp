// The factors of a basis, against the basis itself.
#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

#include "optim/sparse_qp/basis_factors.hpp"

using namespace xel::optim::sparse;

// Half of the replacements repeat another column. The caller then factorises anew.
TEST(BasisFactors, TellWhenAColumnHasNoPivot)
{
    constexpr Integer m = 40;
    std::mt19937_64 generator{11};
    // The distribution is made anew for each draw, so the generator holds all the state and the
    // fixed seed repeats the run.
    const auto element = [&] { return std::normal_distribution<double>()(generator); };
    const auto chance = [&](double share) { return std::uniform_real_distribution<double>()(generator) < share; };
    std::vector<double> value(3 * m);
    std::vector<Integer> index(3 * m);
    // Each vector works on its own slice of m entries in the shared arrays, which therefore must
    // not be resized.
    const auto clear_vector = [&](Integer number) {
        SparseVector v{&value[number * m], &index[number * m]};
        v.begin(m);
        return v;
    };
    SparseVector v = clear_vector(0), x = clear_vector(1), spike = clear_vector(2);

    BasisFactors factors(m, m);
    ASSERT_TRUE(factors.reserve(5000));
    factors.settings.smallest_pivot = factors.settings.smallest_share = 1e-10;
    // A dense copy of the basis by columns. The diagonal is filled in every column, so the first
    // factorisation has an entry to pivot on in each row.
    std::vector<std::vector<double>> columns(m, std::vector<double>(m));
    for (Integer j = 0; j < m; ++j)
        for (Integer i = 0; i < m; ++i)
            if (i == j || chance(0.1)) columns[j][i] = element();
    const auto factorise = [&] {
        factors.start();
        for (Integer j = 0; j < m; ++j)
            for (Integer i = 0; i < m; ++i)
                if (columns[j][i] != 0.0) factors.add(i, j, columns[j][i]);
        return factors.factorise();
    };
    ASSERT_EQ(factorise(), LuInfo::done);
    for (Integer step = 0; step < 300; ++step) {
        // As 7 and 40 have no common factor, any 40 steps in a row visit every column. The other
        // column lies 1 to 5 places further on, so it can't be j: step 12 gives j = 4 and other =
        // 7.
        const Integer j = step * 7 % m, other = (j + 1 + step % 5) % m;
        const bool dependent = step % 2 == 0;
        std::vector<double> column(m);
        for (Integer i = 0; i < m; ++i) {
            column[i] = dependent ? 2.0 * columns[other][i] : columns[j][i] + (chance(0.1) ? element() : 0.0);
            if (column[i] != 0.0) v.add(i, column[i]);
        }
        factors.solve(v, x, &spike);
        // This is the factor by which the replacement multiplies the determinant. Twice another
        // column gives 2 at that column's place and, but for rounding, 0 here. It has to be read
        // before x is cleared.
        const double pivot = x.value[j];
        x.clear();
        // The spike comes from the solve just above, with the factors unchanged in between.
        const LuChange change = factors.replace(j, spike).change;
        if (std::fabs(pivot) < 1e-9) {
            EXPECT_EQ(change, LuChange::rank_fell) << step;
            // The dense copy still has the old column, so this goes back to the basis before the
            // failed replacement.
            ASSERT_EQ(factorise(), LuInfo::done);
        } else if (std::fabs(pivot) > 1e-3) {
            ASSERT_EQ(change, LuChange::done) << step;
            columns[j] = column;
        } else {
            // Between the two limits either outcome is accepted, and the old basis is factorised
            // again.
            ASSERT_EQ(factorise(), LuInfo::done);
        }
    }
}
