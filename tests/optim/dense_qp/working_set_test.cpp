// The factorisation of the working set and all that follows it, after every change.
#include "optim/dense_qp/working_set.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <random>
#include <vector>

#include "optim/dense_qp/frame_change.hpp"

namespace {

using xel::MatrixView;
using xel::optim::Columns;
using xel::optim::HessianFactor;
using xel::optim::WorkingSet;
using Vector = std::vector<double>;

double dot(const Vector& x, const Vector& y) { return std::inner_product(x.begin(), x.end(), y.begin(), 0.0); }

// A working set with two vectors and the factor of a Hessian in its frame, and what these are in natural order.
class Followed {
public:
    // The set and the Hessian keep pointers into the vectors of this object, so these must have
    // their final size first and must not be resized later. A copy would still point into the
    // original.
    Followed(Integer n, Integer nclin, Integer rank)
        : n(n),
          a(n * nclin),
          r(rank * n),
          state(n + nclin),
          kx(n),
          work(2 * n),
          set(n, nclin, {a.data(), n}, state.data(), kx.data())
    {
        for (double& element : a) element = random();
        // All variables start free and in natural order. The frame is then the identity, which is
        // why the vectors can be copied into it unchanged below.
        std::iota(kx.begin(), kx.end(), 1);
        for (Integer i = 0; i < rank; ++i)
            for (Integer j = i; j < n; ++j) r[i * n + j] = random() + 2 * (i == j);
        hessian = {{r.data(), n}, rank, n, {}, work.data(), work.data() + n};
        for (int k : {0, 1}) {
            for (Integer j = 0; j < n; ++j) vectors[k].push_back(random());
            for (Integer i = 0; i < rank; ++i) residuals[k].push_back(random());
            // The copies are what the set and the Hessian update through their pointers. The
            // originals are never changed and serve for comparison.
            in_frame[k] = vectors[k];
            turned[k] = residuals[k];
            set.vectors[k] = in_frame[k].data();
            hessian.residuals[k] = turned[k].data();
        }
        set.hessian = &hessian;
        direction.resize(n);
        for (double& element : direction) element = random();
        // Taken before the first change of the set, these are the values that every later state
        // must reproduce.
        curvature = curvature_along(direction);
        for (int k : {0, 1}) slope[k] = slope_along(k, direction);
    }

    double random() { return std::uniform_real_distribution<>(-1, 1)(generator); }

    // R times the direction, given in natural order.
    Vector times_factor(Vector v)
    {
        // The factor belongs to the frame, so the vector has to be brought there first. It is a
        // copy, and the caller's stays in natural order.
        set.enter_frame(Columns::all, v.data());
        Vector product(hessian.rows);
        for (Integer i = 0; i < hessian.rows; ++i)
            for (Integer j = 0; j < n; ++j) product[i] += r[i * n + j] * v[j];
        return product;
    }
    double curvature_along(const Vector& v)
    {
        const Vector product = times_factor(v);
        return dot(product, product);
    }
    // A rotation of the rows of R turns the residuals as well. Their product with R x is the same
    // afterwards only if both were turned alike.
    double slope_along(int k, const Vector& v) { return dot(times_factor(v), turned[k]); }

    void expect_consistent()
    {
        // Every vector comes back from the frame, where it keeps its length.
        for (int k : {0, 1}) {
            Vector v = vectors[k];
            set.enter_frame(Columns::all, v.data());
            EXPECT_NEAR(dot(v, v), dot(vectors[k], vectors[k]), 1e-13);
            for (Integer j = 0; j < n; ++j) EXPECT_NEAR(in_frame[k][j], v[j], 1e-13);
            set.leave_frame(Columns::all, v.data());
            for (Integer j = 0; j < n; ++j) EXPECT_NEAR(v[j], vectors[k][j], 1e-13);
        }
        // Z changes no constraint of the set, and Y changes them by T.
        Vector along_z(n), along_y(n), change(set.nactiv);
        // The first nz() coordinates belong to Z and the other free ones to Y. Those of the fixed
        // variables stay 0, so both steps leave these variables where they are.
        for (Integer j = 0; j < set.nfree; ++j) (j < set.nz() ? along_z : along_y)[j] = random();
        // Leaving the frame overwrites along_y, and its coordinates are needed again after the
        // solution with T.
        const Vector coordinates = along_y;
        set.leave_frame(Columns::z, along_z.data());
        set.leave_frame(Columns::y, along_y.data());
        for (Integer k = 0; k < set.nactiv; ++k) {
            // kactiv holds the numbers of the constraints from 1, in the order in which the rows
            // of T belong to them.
            const Vector row(&a[(set.kactiv[k] - 1) * n], &a[(set.kactiv[k] - 1) * n] + n);
            EXPECT_NEAR(dot(row, along_z), 0.0, 1e-12);
            change[k] = dot(row, along_y);
        }
        // A step Y c changes the constraints by T c, so solving with T must give c back. The
        // solution magnifies rounding errors, hence the wider bound below.
        set.solve(change.data());
        for (Integer k = 0; k < set.nactiv; ++k) EXPECT_NEAR(change[k], coordinates[set.nz() + k], 1e-9);
        // R is triangular, and the Hessian is still the same.
        for (Integer i = 0; i < hessian.rows; ++i)
            for (Integer j = 0; j < i; ++j) EXPECT_EQ(r[i * n + j], 0.0);
        EXPECT_NEAR(curvature_along(direction), curvature, 1e-11);
        for (int k : {0, 1}) EXPECT_NEAR(slope_along(k, direction), slope[k], 1e-11);
    }

    // Members are initialised in the order of these declarations. The set takes the addresses of
    // a, state and kx, and so has to come after them.
    std::mt19937 generator;
    Integer n;
    Vector a, r;
    std::vector<Integer> state, kx;
    Vector work;
    WorkingSet set;
    HessianFactor hessian;
    Vector vectors[2], in_frame[2], residuals[2], turned[2], direction;
    double curvature, slope[2];
};

TEST(WorkingSet, KeepsItsFactorsThroughAnyChanges)
{
    // From no Hessian rows at all to a full triangle for 12 variables.
    for (const Integer rank : {0, 1, 5, 9, 12}) {
        Followed problem(12, 8, rank);
        WorkingSet& set = problem.set;
        problem.expect_consistent();
        const auto choose = [&](Integer count) { return static_cast<Integer>(problem.generator() % count); };
        // Steps 0 to 39 add with odds of 3 in 4, steps 40 to 79 with 1 in 4, and so on.
        for (int step = 0; step < 300; ++step) {
            SCOPED_TRACE(testing::Message() << "rank " << rank << ", step " << step);
            // In turns the set fills up and gets empty.
            const bool add = choose(4) < (step / 40 % 2 == 0 ? 3 : 1);
            const bool bound = choose(2) == 0;
            const Integer row = choose(set.nclin);
            // A constraint that is already in the set depends on itself and would be refused.
            const bool present = std::count(set.kactiv, set.kactiv + set.nactiv, row + 1) > 0;
            // Adding needs a column of Z that it can use up. A step whose choice is impossible
            // changes nothing and is checked all the same.
            if (add && set.nz() > 0 && bound) {
                set.fix_variable(set.kx[choose(set.nfree)] - 1);
            } else if (add && set.nz() > 0 && !present) {
                ASSERT_EQ(set.add_constraint(row, 1e8).outcome, WorkingSet::Outcome::done);
                EXPECT_EQ(set.kactiv[set.nactiv - 1], row + 1);
            } else if (!add && bound && set.nfree < set.n) {
                // This takes a position in kx, from nfree on, whereas fix_variable takes the
                // number of the variable from 0.
                ASSERT_TRUE(set.free_variable(set.nfree + choose(set.n - set.nfree)));
            } else if (!add && set.nactiv > 0) {
                // A position in kactiv, not the number of a constraint.
                set.remove_constraint(choose(set.nactiv));
            }
            // The part of Z in use may lag behind Z, and it catches up here at random moments.
            if (set.nrz < set.nz() && choose(3) == 0) set.extend_reduced_space();
            problem.expect_consistent();
            // Every step builds on the one before, so after the first failure the others would
            // only repeat it.
            if (testing::Test::HasFailure()) return;
        }

        // R without a frame.
        ASSERT_TRUE(leave_frame(set.frame(), problem.hessian, xel::optim::FactorOrder::natural));
        // R now applies to vectors in natural order, so the direction is multiplied as it stands
        // and must still give the curvature from the start.
        double curvature = 0.0;
        for (Integer i = 0; i < rank; ++i) {
            const double product =
                std::inner_product(problem.direction.begin(), problem.direction.end(), &problem.r[i * problem.n], 0.0);
            curvature += product * product;
        }
        EXPECT_NEAR(curvature, problem.curvature, 1e-11);
    }
}

TEST(WorkingSet, RefusesDependentConstraints)
{
    // The fourth row differs from the first by 1e-12 in the last variable, which neither of the
    // first two rows contains.
    const Vector a{1, 2, 0, 0, 1, 0, 2, 5, 0, 1, 2, 1e-12};  // the third row: twice the first, and the second
    std::vector<Integer> state(7), kx{1, 2, 3};
    WorkingSet set(3, 4, {a.data(), 3}, state.data(), kx.data());
    set.asize = 6.0;
    using Outcome = WorkingSet::Outcome;
    EXPECT_EQ(set.add_constraint(0, 1e8).outcome, Outcome::done);
    EXPECT_EQ(set.add_constraint(1, 1e8).outcome, Outcome::done);
    EXPECT_EQ(set.add_constraint(2, 1e8).outcome, Outcome::dependent);
    EXPECT_EQ(set.add_constraint(3, 1e8).outcome, Outcome::dependent);
    // The two refusals have left the set as it was.
    EXPECT_EQ(set.nactiv, 2);
    // The same row passes with a higher limit. What it has beyond the others is 1e-12, and dtmin
    // must take that value.
    EXPECT_EQ(set.add_constraint(3, 1e14).outcome, Outcome::done);
    EXPECT_NEAR(set.dtmin, 1e-12, 1e-15);
}

TEST(HessianFactor, TakesAProductOfTwoVectors)
{
    for (const Integer rows : {1, 4, 7}) {
        Followed problem(7, 1, rows);
        Vector v(rows), w(7), x = problem.direction;
        for (double& element : v) element = problem.random();
        for (double& element : w) element = problem.random();
        // ||(R + v w') x||
        Vector product = problem.times_factor(x);
        // Worked out with the old R, before add_product changes it: (R + v w') x is R x plus v
        // times w'x.
        for (Integer i = 0; i < rows; ++i) product[i] += v[i] * dot(w, x);
        problem.hessian.add_product(v.data(), w.data());
        // The update may turn the rows to keep R triangular, so the length of the product is
        // compared and not its elements.
        EXPECT_NEAR(problem.curvature_along(x), dot(product, product), 1e-12);
        for (Integer i = 0; i < rows; ++i)
            for (Integer j = 0; j < i; ++j) EXPECT_EQ(problem.r[i * 7 + j], 0.0);
    }
}

}  // namespace
