// What the methods for symmetric matrices share: the way in which they make sure of their convergence, and the estimate
// of the largest eigenvalue of the preconditioned matrix, from the tridiagonal one that their iterations bring about.
#pragma once

#include <algorithm>

#include "linalg/sparse/solver.hpp"
#include "linalg/sparse/spectral_estimate.hpp"

namespace xel::sparse {

struct SymmetricState {
    bool afresh;      // no iteration has been made since the recurrences started
    bool restart;     // they shall start again from the true residual
    bool passed;      // their own residual passed the last test
    Integer refuted;  // how often in succession the true one did not
    // Since the start: the norm of its iterate, and the largest right-hand side of a test.
    double first_xnorm, largest_bound;
    SpectralEstimate estimate;
};

template <class State>
class SymmetricSolver : public Solver, public State {
public:
    static constexpr Kind kind = Kind::symmetric;
    SymmetricSolver(const Progress& progress, const State& state, Call& call) : Solver(progress, call), State(state) {}

protected:
    using State::afresh, State::restart, State::passed, State::refuted, State::first_xnorm, State::largest_bound,
        State::estimate;

    void start_afresh()
    {
        afresh = true;
        restart = false;
        first_xnorm = xnorm = measure(n, x);
        largest_bound = right_side(tol);
    }

    // By how much an iterate must have cancelled for a restart: clearly where the true residual costs a product that
    // nothing else asks for, hardly where it is known already.
    static constexpr double clearly = 2.0, hardly = 1.0625;

    // Tests the recurrences' residual. True: whether to go on is for the true one to say, which is also what the last
    // iteration has to tell.
    bool wants_true_residual()
    {
        stprhs = right_side(tol);
        largest_bound = std::max(largest_bound, stprhs);
        if (!passed) refuted = 0;
        passed = is_met(stprhs);
        restart = !passed && is_met(largest_bound) && has_cancelled(clearly);
        return passed || restart || itn >= maxitn;
    }

    // Tests the true residual, in v, which may end the solve or ask for a restart.
    std::optional<Ending> test_true_residual()
    {
        stplhs = measure(n, v);
        stprhs = right_side(attainable_tolerance());
        if (is_met(stprhs)) return Ending::converged;
        if (passed && ++refuted > 1) return Ending::limit_of_accuracy;
        restart = restart || has_cancelled(hardly);
        return {};
    }

    // An iterate that is this much smaller than the first one has lost digits that the tolerance asks for.
    bool has_cancelled(double factor) const { return first_xnorm > factor * xnorm * (tol / precision); }

    bool is_pause_due() const { return !afresh && monit > 0 && itn % monit == 0; }

    // matrix: room for the tridiagonal one.
    void start_estimate(double first, double matrix[])
    {
        if (estimate_mode == 0 || (itn > 0 && estimate.mode == SpectralEstimate::Mode::done)) return;
        estimate.start(SpectralEstimate::Mode{estimate_mode}, maxits, sigtol, first, matrix);
        take_estimate(itn == 0);
    }
    void update_estimate(double diagonal, double beside, double matrix[])
    {
        if (!estimate.is_running()) return;
        estimate.update(diagonal, beside, matrix, matrix + maxits + 1);
        take_estimate(false);
    }

private:
    void take_estimate(bool first)
    {
        its = estimate.its;
        const bool is_bound = estimate_mode == static_cast<Integer>(SpectralEstimate::Mode::bound);
        if (!first && !(is_bound ? estimate.sigmax > sigmax : estimate.sigerr <= sigerr)) return;
        sigmax = estimate.sigmax;
        sigerr = estimate.sigerr;
    }
};

}  // namespace xel::sparse
