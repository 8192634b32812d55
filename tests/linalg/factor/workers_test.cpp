// Workers beside functions that do the same on other arguments.
#include <gtest/gtest.h>

#include <cmath>

#include "support/schur_problems.hpp"
#include "support/twins.hpp"
#include "xel/internal/f04.h"
#include "xel/internal/f07.h"
#include "xel/internal/f08.h"

using namespace xel::test;

namespace {

const std::vector<double> a = {4, 1, -2, 3, 0.5, 2, 7, -1, 6, 2, -3, 5};  // 3 by 4 by rows
const std::vector<double> a_by_columns = {4, 0.5, 6, 1, 2, 2, -2, 7, -3, 3, -1, 5};
// Out marks an array whose contents after the call become part of what left_by returns; plain
// vectors such as work don't. The estimator test shows it: first_step is passed to one of the two
// functions, and the results still compare equal.
const Out<Integer> info(1);
const std::vector<double> work(4);
const std::vector<Complex> complex_work(4);

}  // namespace

TEST(FactorWorkers, EstimateANormAsFarAsTheyCan)
{
    const std::vector<Integer> first_step = {0, 1, 0};  // the state that the first call leaves
    const Out x(std::vector<double>{3, -1, 2}), three(3), one(1);
    const Out<Integer> signs(3);
    // kase 0 must come before 1. f04ycf_f has no argument for the state, so its second call goes
    // on from what its first one left, while f04ycf_c gets that state in first_step.
    for (const Integer kase : {0, 1}) {
        const Out before(std::vector{kase});
        EXPECT_EQ(left_by(f04ycf_f, before, 3, x, one, three, signs, info),
                  left_by(f04ycf_c, before, 3, x, one, three, signs, first_step, info));
    }
}

TEST(FactorWorkers, ChoosePivotsByGivenSizesOfRows)
{
    // Of (4 1 9; 1 3 5). The second row counts as so small that its 1 is the pivot, not the 4.
    const Out sizes(std::vector{0.125, 1.0});
    // Scaled, the first column is 4 * 0.125 = 0.5 against 1 * 1 = 1, so the rows change places.
    // Then 1 - 4 * 3 = -11 is the second pivot, and (9 - 4 * 5) / -11 = 1 the last entry, as the
    // upper factor has the unit diagonal. The sizes come back overwritten by the pivots 2 and 2,
    // and info is 0.
    EXPECT_EQ(left_by(f07adh, 2, 3, Out(std::vector<double>{4, 1, 9, 1, 3, 5}), 3, sizes, info),
              numbers({1, 3, 5, 4, -11, 1, 2, 2, 0}));
    EXPECT_EQ(left_by(f07ad1, 2, 3, Out(std::vector<double>{4, 1, 1, 3, 9, 5}), 2, sizes, info),
              numbers({1, 4, 3, -11, 5, 1, 2, 2, 0}));
}

TEST(FactorWorkers, ApplyReflectors)
{
    // The same vector at steps 1 and 2; the nines in between must not count.
    const std::vector<double> v = {1, 0.5, -2}, strided = {1, 9, 0.5, 9, -2};
    const std::vector<Complex> u = {{1, 0}, {0.5, 2}, {-2, 1}}, tau = {{0.25, 0.5}};
    Out<Complex> c(12);
    for (int k = 0; k < 12; ++k) c.elements[k] = {a[k], a_by_columns[k]};

    EXPECT_EQ(left_by(f08pew, "l", 3, 4, v, 0.25, Out(a), 4, work),
              left_by(f08aew, LeftSide, 3, 4, v, 1, 0.25, Out(a), 4, work));
    EXPECT_EQ(left_by(f08pew, "r", 4, 3, v, 0.25, Out(a), 3, work),
              left_by(f08aew, RightSide, 4, 3, v, 1, 0.25, Out(a), 3, work));
    for (const char* const side : {"L", "R"}) {
        // The reflector has order 3, so C needs 3 rows when it stands on the left and 3 columns
        // when it stands on the right; 7 - m makes the other dimension 4.
        const Integer m = *side == 'L' ? 3 : 4, n = 7 - m;
        EXPECT_EQ(left_by(f08pew_f, side, m, n, v, 0.25, Out(a), m, work, 1),
                  left_by(f08aew_f, side, m, n, strided, 2, 0.25, Out(a), m, work, 1));
        EXPECT_EQ(left_by(f08psw, side, m, n, u, tau, c, n, complex_work),
                  left_by(f08asw, side, m, n, u, 1, tau, c, n, complex_work));
        // C H by columns is H C' by rows.
        EXPECT_EQ(left_by(f08aew_f, side, m, n, strided, 2, 0.25, Out(a), m, work, 1),
                  left_by(f08aew, m == 3 ? RightSide : LeftSide, n, m, strided, 2, 0.25, Out(a), m, work));
    }
    EXPECT_EQ(left_by(f08afz_f, 4, 3, 2, Out(a), 4, v, work, info),
              left_by(f08aff_f, 4, 3, 2, Out(a), 4, v, work, 3, info));
}

TEST(FactorWorkers, FindTheSchurFormWithoutVectors)
{
    const Matrix<double> h = upper_part(random_matrix<double>(4, 4), -1);
    const Matrix<Complex> g = upper_part(random_matrix<Complex>(4, 4), -1);
    const Out t(h.elements), t_by_columns(adjoint(h).elements), w(4);
    const Out complex_t(g.elements), complex_w(complex_work);
    // TRUE, FALSE ask for the Schur form without vectors, as do the letters S and N, so Z can be a
    // null pointer on both sides.
    EXPECT_EQ(left_by(f08pez, TRUE, FALSE, 4, 1, 4, t, 4, w, w, 1, 4, nullptr, 4, info),
              left_by(f08pef, "S", "N", 4, 1, 4, t, 4, w, w, nullptr, 4, work, 4, info));
    EXPECT_EQ(left_by(f08pez_f, TRUE, FALSE, 4, 1, 4, t_by_columns, 4, w, w, 1, 4, nullptr, 4, info),
              left_by(f08pef_f, "S", "N", 4, 1, 4, t_by_columns, 4, w, w, nullptr, 4, work, 4, info, 1, 1));
    EXPECT_EQ(left_by(f08psz, TRUE, FALSE, 4, 1, 4, complex_t, 4, complex_w, 1, 4, nullptr, 4, info),
              left_by(f08psf, "S", "N", 4, 1, 4, complex_t, 4, complex_w, nullptr, 4, complex_work, 4, info));
}

namespace {

// How far Z T Z' is from H after change(t, z, stride), which begins with H and the unit matrix.
template <class T, class Change>
double error_of_similarity(Order order, const Matrix<T>& h, Change change)
{
    // Z starts as the unit matrix, so it ends as the product of all that change multiplies into
    // it. Both matrices have the same shape and storage order, which lets one stride serve for
    // both.
    StoredMatrix<T> t = stored(order, h), z = stored(order, unit_matrix<T>(h.rows));
    change(t.data(), z.data(), z.stride());
    const Matrix<T> vectors = plain(z, h.rows, h.rows);
    return difference(vectors * plain(t, h.rows, h.rows) * adjoint(vectors), h);
}

}  // namespace

TEST(FactorWorkers, FindSchurVectors)
{
    // Rows 2 to 4 are active.
    Matrix<double> h = upper_part(random_matrix<double>(5, 5), -1);
    Matrix<Complex> g = upper_part(random_matrix<Complex>(5, 5), -1);
    // Cuts the active block off from row 1 above and row 5 below, as the range 2 to 4 in the calls
    // requires. Z is still updated in all its rows, 1 to 5.
    h(1, 0) = h(4, 3) = 0.0;
    g(1, 0) = g(4, 3) = {0.0, 0.0};
    double re[5], im[5];
    Complex w[5];
    Integer info = -1;
    for (const Order order : {Order::by_rows, Order::by_columns}) {
        const auto iterate = [&](double t[], double z[], Integer ld) {
            (order == Order::by_rows ? f08pez : f08pez_f)(TRUE, TRUE, 5, 2, 4, t, ld, re, im, 1, 5, z, ld, &info);
        };
        EXPECT_LE(error_of_similarity(order, h, iterate), 10.0);
    }
    const auto iterate = [&](Complex t[], Complex z[], Integer ld) {
        f08psz(TRUE, TRUE, 5, 2, 4, t, ld, w, 1, 5, z, ld, &info);
    };
    EXPECT_LE(error_of_similarity(Order::by_rows, g, iterate), 10.0);
}

TEST(FactorWorkers, ExchangeNeighbouringBlocks)
{
    Matrix<double> schur_form(4, 4);
    // The middle block (2 4; -1 2) has the eigenvalues 2 + 2i and 2 - 2i, so it can't be split in
    // real numbers and has to move as a whole.
    schur_form.elements = {1, 3, 4, 5, 0, 2, 4, 6, 0, -1, 2, 7, 0, 0, 0, 9};  // blocks of order 1, 2 and 1
    const Out by_columns(adjoint(schur_form).elements);
    const std::vector<Integer> from = {1}, to = {2};
    EXPECT_EQ(left_by(f08qfz_f, 0, 4, by_columns, 4, nullptr, 4, 1, 1, 2, work, info),
              left_by(f08qff_f, "N", 4, by_columns, 4, nullptr, 4, from, to, work, info, 1));
    const auto exchange = [](double t[], double q[], Integer ld) {
        Integer info;
        f08qfz_f(1, 4, t, ld, q, ld, 1, 1, 2, nullptr, &info);
    };
    EXPECT_LE(error_of_similarity(Order::by_columns, schur_form, exchange), 10.0);
}

TEST(FactorWorkers, BisectManyIntervals)
{
    // The eigenvalues are about 585.8, 2000 and 3414.2; e2 has the squares of the entries 1000
    // beside the diagonal.
    const double d[] = {2000, 2000, 2000}, e2[] = {1e6, 1e6}, root = 1000 * std::sqrt(2.0);
    const double eigenvalues[] = {2000 - root, 2000, 2000 + root};
    // Lower ends are in ab[0..3], upper ends in ab[4..7]: the intervals 0 to 1000 and 1500 to
    // 5000.
    double ab[] = {0, 1500, 0, 0, 1000, 5000, 0, 0}, c[4];
    Integer nab[8], targets[4], count = -1, info = -1;
    const auto run = [&](Integer ijob, Integer intervals) {
        f08jjz(ijob, 60, 3, 4, intervals, 0, 1e-6, 0.0, 1e-300, d, nullptr, e2, targets, ab, c, &count, nab, nullptr,
               nullptr, &info);
        EXPECT_EQ(info, 0);
    };
    run(1, 2);
    EXPECT_EQ(count, 3);
    // Eigenvalues below each end: 0 and 1 for the first interval, 1 and 3 for the second, so count
    // is 1 + 2 = 3.
    EXPECT_EQ(std::vector({nab[0], nab[1], nab[4], nab[5]}), (std::vector{0, 1, 1, 3}));
    // Goes on from the counts in nab that the first run left, and has to separate the two
    // eigenvalues of the second interval.
    run(2, 2);
    ASSERT_EQ(count, 3);
    // nab[k] is the number of eigenvalues below interval k, hence the index of the one inside it,
    // whatever order the intervals come in.
    for (int k = 0; k < 3; ++k) EXPECT_NEAR(ab[k], eigenvalues[nab[k]], 1e-6);

    // From 0 to 5000 to a place above the first eigenvalue.
    ab[0] = 0;
    ab[4] = 5000;
    nab[0] = 0;
    nab[4] = 3;
    // Asks for a point with one eigenvalue below it, starting at 4000, which has three. Any point
    // between 585.8 and 2000 will do.
    c[0] = 4000;
    targets[0] = 1;
    run(3, 1);
    EXPECT_EQ(nab[0], 1);
    EXPECT_GT(ab[0], eigenvalues[0]);
    EXPECT_LT(ab[0], eigenvalues[1]);
}
