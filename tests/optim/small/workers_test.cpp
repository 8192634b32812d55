// The exported stages of the solvers, each on numbers small enough to check by hand or by what they must fulfil.
#include <gtest/gtest.h>

#include <array>
#include <vector>

#include "xel/internal/e04.h"

namespace {

using V = std::vector<double>;

// The calls hand on their results in v, s, b, diagonal and r, and some of them overwrite these, so
// their order matters.
TEST(SquaresWorkers, MakeUpAStep)
{
    constexpr Integer m = 4, n = 3;
    const V jacobian{3, 1, 0, 1, 2, 1, 0, 1, 1, 2, 0, 1}, f{1, -2, 0.5, 3};
    V v(n * n), s(n), b(m), w(n + m * n);
    Integer fault = -1;
    e04gdx(&fault, m, n, jacobian.data(), n, v.data(), n, f.data(), s.data(), TRUE, b.data(), w.data());
    ASSERT_EQ(fault, 0);
    // J'f = V S U'f
    V expected(n), found(n), scaled(n);
    for (Integer i = 0; i < m; ++i)
        for (Integer j = 0; j < n; ++j) expected[j] += jacobian[i * n + j] * f[i];
    for (Integer k = 0; k < n; ++k) scaled[k] = s[k] * b[k];
    // v changes in place here. From now on its columns are the singular vectors that the checks
    // below read.
    e04gdv(n, v.data(), n);
    e04gdr(n, n, v.data(), n, scaled.data(), found.data());
    for (Integer j = 0; j < n; ++j) EXPECT_NEAR(found[j], expected[j], 1e-14);
    // The gradient of a sum of squares is 2 J'f, here 14 and -5 for the first two columns.
    e04hez(m, 2, f.data(), jacobian.data(), n, found.data());
    EXPECT_EQ(V(found.begin(), found.begin() + 2), (V{2 * expected[0], 2 * expected[1]}));

    // The one great drop is from 7 to 0.05, so two values count as large, whether grade comes up
    // from 0 or down from 4.
    const V values{8, 7, 0.05, 0.04};
    Integer grade = 0;
    e04gdw(4, values.data(), &grade);
    EXPECT_EQ(grade, 2);
    grade = 4;
    e04gdu(values.data(), &grade);
    EXPECT_EQ(grade, 2);

    // H = 2 I + 1 1' over the last two columns of v, and with their singular values as factors.
    const V h{3, 1, 1, 3, 1, 3}, p{1, 0, -1};
    double lower = 0, diagonal[2], r[2];
    e04hey(n, 2, 1, v.data(), n, p.data(), &lower, diagonal, r, h.data(), w.data());
    const auto sum = [&](Integer k) { return v[k] + v[n + k] + v[2 * n + k]; };
    EXPECT_NEAR(lower, sum(1) * sum(2), 1e-14);
    EXPECT_NEAR(diagonal[1], 2 + sum(2) * sum(2), 1e-14);
    EXPECT_NEAR(r[0], 2 * (v[1] - v[2 * n + 1]), 1e-14);
    // Taken before e04gds, which adds the squares of the singular values to the diagonal and then
    // puts pivots and a new r in place of the old ones. The product of the pivots is the
    // determinant.
    const double determinant = (diagonal[0] + s[1] * s[1]) * (diagonal[1] + s[2] * s[2]) - lower * lower, old_r = r[0];
    e04gds(2, 1, 1e-16, b.data(), s.data(), &lower, diagonal, r);
    EXPECT_NEAR(diagonal[0] * diagonal[1], determinant, 1e-12 * determinant);
    EXPECT_NEAR(r[0], s[1] * b[1] - old_r, 1e-14);

    // J'J + H maps the step to half the change of the gradient.
    V learnt(6), work(m + 2 * n);
    const V g{4, 2, 1}, old_g{1, 1, 3};
    e04gbz(m, n, learnt.data(), 0.5, p.data(), g.data(), old_g.data(), jacobian.data(), n, work.data());
    const double full[n][n] = {
        {learnt[0], learnt[1], learnt[2]}, {learnt[1], learnt[3], learnt[4]}, {learnt[2], learnt[4], learnt[5]}};
    for (Integer i = 0; i < n; ++i) {
        double mapped = 0;
        // p[1] is 0, so the middle column of the Jacobian drops out of J p.
        for (Integer k = 0; k < m; ++k)
            mapped += jacobian[k * n + i] * (jacobian[k * n] * p[0] + jacobian[k * n + 2] * p[2]);
        for (Integer j = 0; j < n; ++j) mapped += full[i][j] * p[j];
        EXPECT_NEAR(0.5 * mapped, 0.5 * (g[i] - old_g[i]), 1e-13) << i;
    }
}

TEST(BoundWorkers, FollowTheFreeVariables)
{
    constexpr Integer n = 5;
    constexpr double tol = 1e-8;
    V x{-3, 0.5, 2, 7, 1}, bl(n), bu(n);
    double none = 0;
    e04lbz(n, 2, &none, bl.data(), bu.data());
    EXPECT_EQ(none, 1e10);
    EXPECT_EQ(bl, V(n, 0));
    EXPECT_EQ(bu, V(n, 1e10));
    // x[0] = -3 lies below its range and moves to 0, x[3] sits on its upper bound, and variable 4
    // has equal bounds. They get the states -2, -1 and -3, while the free ones are numbered 1 and
    // 2.
    bu = {1, 1, 3, 7, 1};
    bl[4] = 1;
    using States = std::vector<Integer>;
    States state(n);
    Integer nf = 0, fixed = 0;
    e04lby(n, tol, x.data(), bl.data(), bu.data(), &nf, state.data(), &fixed);
    EXPECT_EQ(state, (States{-2, 1, 2, -1, -3}));
    EXPECT_EQ(x, (V{0, 0.5, 2, 7, 1}));
    EXPECT_EQ(nf, 2);
    EXPECT_EQ(fixed, 1);

    States given = state;
    Integer mode = 3, free = 0;
    e04jbz(n, tol, x.data(), bl.data(), bu.data(), &free, &fixed, given.data(), &mode);
    EXPECT_EQ(mode, 3);
    EXPECT_EQ(free, 2);
    // Calling variable 4 free, although its bounds are equal, turns mode 2 into -2 and mode 3 into
    // -3. Putting variable 0 at its upper bound 1, while x[0] is 0, turns mode 2 into -3.
    for (const auto& [wanted, becomes, variable] : {std::array{2, -2, 4}, {3, -3, 4}, {2, -3, 0}}) {
        given = state;
        given[variable] = variable == 4 ? 3 : -1;
        mode = wanted;
        e04jbz(n, tol, x.data(), bl.data(), bu.data(), &free, &fixed, given.data(), &mode);
        EXPECT_EQ(mode, becomes);
    }

    // The first variable would rather rise; the fourth one doesn't care.
    V g{-5, 0.1, 0.2, 0, 1};
    V z(n), p(n);
    double squares = 0;
    e04jby(n, nf, state.data(), g.data(), z.data(), &squares);
    EXPECT_DOUBLE_EQ(squares, 0.05);
    // These flags start as the opposite of what is expected, so a call that leaves them alone
    // fails the test.
    Boolean clear = TRUE, converged = TRUE, moved = TRUE;
    Integer release = 0, marked = 0;
    // The root mean square of the free slopes 0.1 and 0.2 is 0.158.
    g[0] = -0.16;  // hardly steeper than the free ones: these come first
    e04kbx(n, nf, tol, state.data(), g.data(), &clear, &release, &marked);
    EXPECT_EQ(release, 0);
    e04lbu(n, &marked, state.data());
    g[0] = -5;
    e04kbx(n, nf, tol, state.data(), g.data(), &clear, &release, &marked);
    EXPECT_EQ(release, 1);
    EXPECT_EQ(marked, 0);
    EXPECT_FALSE(clear);
    // release counts from 1, so 1 means x[0]. That variable takes the next place, 3.
    e04lbh(n, release, &converged, state.data(), &nf);
    EXPECT_FALSE(converged);
    e04kbx(n, nf, tol, state.data(), g.data(), &clear, &release, &marked);
    EXPECT_EQ(release, 0);
    EXPECT_EQ(marked, 1);
    e04lbu(n, &marked, state.data());
    EXPECT_EQ(state, (States{3, 1, 2, -1, -3}));

    // z is in the order of the places.
    e04jby(n, nf, state.data(), g.data(), z.data(), &squares);
    // By places z is {0.1, 0.2, -5}. The factor -1 turns it round, state spreads it over the
    // variables, and held ones get 0.
    e04lbv(n, state.data(), z.data(), -1, p.data());
    EXPECT_EQ(p, (V{5, -0.1, -0.2, 0, 0}));
    double longest = 10;
    // x[0] reaches its upper bound after 1 / 5 = 0.2, while the other two would need 5 and 10 to
    // come down to 0.
    e04lbm(n, &longest, 1e-16, x.data(), bl.data(), bu.data(), p.data());
    EXPECT_DOUBLE_EQ(longest, 0.2);
    for (Integer i = 0; i < n; ++i) x[i] += longest * p[i];
    e04lbl(n, &nf, tol, state.data(), x.data(), bl.data(), bu.data(), p.data(), &moved);
    EXPECT_EQ(state, (States{-1, 1, 2, -1, -3}));
    EXPECT_FALSE(moved);
}

TEST(HessianFactorWorkers, SolveAndLimit)
{
    // The Hessian of four variables, of which the second one is held.
    std::vector<Integer> state{4, -1, 1, 2};
    V hesd{1, 2, 3, 4}, hesl{10, 20, 30, 40, 50, 60}, z(4);
    const V g{5, 6, 7, 8};
    Integer elements = 0;
    // The results go into the arrays they are read from. Only the sign of a state counts here: z
    // is {5, 7, 8} in the order of the variables, not {7, 8, 5} by places.
    e04lbx(4, state.data(), g.data(), hesd.data(), hesl.data(), z.data(), hesd.data(), hesl.data(), &elements);
    EXPECT_EQ(elements, 3);
    EXPECT_EQ(V(hesl.begin(), hesl.begin() + 3), (V{20, 40, 60}));
    EXPECT_EQ(V(hesd.begin(), hesd.begin() + 3), (V{1, 3, 4}));
    EXPECT_EQ(V(z.begin(), z.begin() + 3), (V{5, 7, 8}));

    // Row 2 times the free part of a step; then that variable joins the factor of the others, which is the identity.
    const V whole{1, 2, 3, 4, 5, 6}, diagonal{1, 200, 1, 1}, step{1, 100, 2, 3};
    double change = 0, least = 1e-10;
    // Beside the diagonal, row 2 consists of 1 from the row itself and 3 and 5 from its column
    // further down. The step of 100 belongs to the held variable and must not count.
    e04lbk(4, 2, &change, -1, state.data(), whole.data(), 6, step.data());
    EXPECT_EQ(change, -(1 * 1 + 3 * 2 + 5 * 3));
    V joined{0, 0, 0, 0, 0, 0}, its_pivots{1, 1, 1, 0}, free_g(4), scratch(4);
    state[1] = 4;
    Integer raised = -1;
    // With an identity as the factor, the new row stays {1, 3, 5}. The pivot of 165 is far above
    // least, so nothing is raised.
    e04lbn(4, 4, 2, state.data(), g.data(), diagonal.data(), whole.data(), 6, free_g.data(), its_pivots.data(),
           joined.data(), &least, &raised, &elements, scratch.data());
    EXPECT_EQ(joined, (V{0, 0, 0, 1, 3, 5}));
    EXPECT_EQ(its_pivots[3], 200 - 1 - 9 - 25);
    EXPECT_EQ(free_g[3], 6);
    EXPECT_EQ(raised, 0);
    EXPECT_EQ(elements, 6);

    const V l{2, 3, 4}, b{1, 2, 3};  // L = {1; 2 1; 3 4 1}
    e04lbd(3, 3, l.data(), b.data(), z.data());
    EXPECT_EQ(V(z.begin(), z.begin() + 3), (V{1, 0, 0}));
    // This solves L'z = {0, 0, 1} from the end: 1, then -4 * 1, then -2 * (-4) - 3 * 1 = 5. The
    // former z plays no part.
    e04lbb(3, 3, 3, l.data(), z.data());
    EXPECT_EQ(V(z.begin(), z.begin() + 3), (V{5, -4, 1}));

    double condition = 0;
    Integer fails = -1;
    V d{1e-3, 10, 1};
    e04lbw(d.data(), 3, 1e3, &fails, &condition);
    EXPECT_EQ(fails, 1);
    // The condition returned is that from before the change, 10 / 1e-3. Only the next call sees
    // the pivots brought within 1e2.
    e04kbz(3, 1e2, d.data(), &condition);
    EXPECT_DOUBLE_EQ(condition, 1e4);
    e04lbw(d.data(), 3, 1e3, &fails, &condition);
    EXPECT_EQ(fails, 0);
    EXPECT_NEAR(condition, 1e2, 1e-12 * 1e2);
    e04jbx(2, d.data(), 3, hesl.data(), &condition);
    EXPECT_EQ(d, (V{1, 1, 0}));
    EXPECT_EQ(condition, 1);
    EXPECT_EQ(e04jbw(0), 0);
    EXPECT_DOUBLE_EQ(e04jbw(4), 0.005 / x02ajc());

    // After the step s = 0.5 p the Hessian maps s to the change of the gradient.
    const V p{1, -2};
    V factor{3}, pivots{2, 5}, work(3);  // H = {2 6; 6 23}
    const V old_z{10, 40}, new_z{11, 38};
    // The numbers -70 and -65 are the slopes p'old_z and p'new_z.
    e04kby(2, 0.5, -70, old_z.data(), -65, new_z.data(), work.data(), z.data(), pivots.data(), factor.data(), &fails);
    EXPECT_EQ(fails, 1);
    // Worked out before e04jbu changes the pivots. Once the first variable is taken out, h11 is
    // the only pivot left.
    const double h01 = pivots[0] * factor[0], h11 = pivots[1] + h01 * factor[0];
    EXPECT_NEAR(0.5 * (pivots[0] * p[0] + h01 * p[1]), 1, 1e-13);
    EXPECT_NEAR(0.5 * (h01 * p[0] + h11 * p[1]), -2, 1e-13);
    e04jbu(1, 1, factor.data(), pivots.data(), &elements, work.data(), &fails);
    EXPECT_EQ(fails, 0);
    EXPECT_NEAR(pivots[0], h11, 1e-13);

    // v'H v, with the Hessian given as a whole.
    const V hdiag{2, 3}, v{1, -2};
    double beside = 5, curvature = 0;
    // The 5 beside the diagonal counts twice in v'H v, as 2 * 5 * 1 * (-2) = -20. z receives H v.
    e04hdz(2, 1, &beside, hdiag.data(), v.data(), z.data(), &curvature);
    EXPECT_EQ(curvature, 2 + 12 - 20);
    EXPECT_EQ(z[1], 5 - 6);
}

TEST(FirstSteps, ReachTheExpectedValue)
{
    // From 3 down to 2.875 at slope -1 the step is 2 * 0.125 / 1 = 0.25. It is cut to 1 at most,
    // and to the last argument if that is less.
    for (const auto first : {e04jbt, e04dgw}) {
        EXPECT_EQ(first(3, -11111, -1, 10), 1);
        EXPECT_EQ(first(3, 2.875, -1, 10), 0.25);
        EXPECT_EQ(first(3, 2.875, -1, 0.125), 0.125);
    }
}

}  // namespace
