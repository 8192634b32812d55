// The basis of a sparse program: factorised when it must be, with dependent columns replaced by slacks, and checked
// against the rows.
#pragma once

#include <cmath>

#include "optim/sparse_qp/basis_factors.hpp"
#include "optim/sparse_qp/monitor.hpp"
#include "optim/sparse_qp/program.hpp"

namespace xel::optim::sparse {

// The memory of the factors grows when they don't fit.
struct FactorMemory {
    Integer first_length = 0;   // 0: computed
    Integer most_restarts = 0;  // how often it may grow; 0: always
    Integer most_compressions = 10;
    Integer restarts = 0;
    double elements_each = 3.0;  // that the computed length allows for each one of a typical basis
};

// Factors for terms that mustn't cancel, each from the last one: multiples of the golden ratio, whose fractions keep
// apart.
inline double next_factor(double last) { return std::fmod(last + 0.61803398874989485, 1.0); }

class Basis {
public:
    Basis(Program& program, Integer most_superbasics, SimplexMonitor& monitor);
    // False: there is no memory.
    bool begin(const FactorMemory& memory);
    // More room for the factors, which are lost. False: there is none.
    bool grow();

    // Factorises the basic variables and brings them onto the rows; first, if asked, with the best choice of them and
    // the superbasic ones.
    Halt factorise(Demand demand, bool choose = false);
    // Brings the basic variables onto the rows. False: these factors can't.
    bool correct();
    // Whether the point still satisfies the rows.
    bool is_accurate();
    // The largest difference in a row, beyond the rounding errors of its terms.
    double residual() { return largest_residual().visible; }
    // x := how far the basic variables move where each row is wrong by the size of its terms.
    void spread_errors(SparseVector& x);

    // x := B^-1 (column j). The next replace makes that column part of the basis.
    void solve_column(Integer j, SparseVector& x);
    // y := B^-T c; uses c up.
    void solve_transposed(SparseVector& c, SparseVector& y) { factors.solve_transposed(c, y); }
    // The column at this position becomes that of the last solve_column. False: the factors must be renewed.
    bool replace(Integer position);

    BasisFactors factors;
    const double* right_side = nullptr;         // of the rows, where it isn't zero
    static constexpr Integer usual_tries = 15;  // at a factorisation, before the basis counts as singular
    Integer most_tries = usual_tries;
    // What a correction may leave of the largest residual, or of 1: solves with sound factors leave far less.
    double row_tolerance = 1e-4;
    bool changed = false;                                // by the last factorisation: other variables are basic
    Integer factorisations = 0, since = 0, updates = 0;  // iterations and replacements since the last one
    Integer fresh_elements = 0;                          // of the factors then
    Integer objective_position = none;
    FactorMemory memory;

    SparseVector by_row, by_column;  // clear between uses

private:
    Halt begin_anew();
    Halt choose_basis();
    Halt factorise_current();
    void list_basics();
    Integer pivot_column(Integer row);
    void use_slacks();
    void drop_basic_superbasics();
    struct Residual {
        Integer row;
        double size;
        double visible;  // 0 where the rounding errors of the row's terms may be as large
    };
    Residual largest_residual();
    bool passes(const Residual& left, double before);

    Program& p_;
    SimplexMonitor& monitor_;
    bool began_anew_ = false;
    SparseVector spike_;
    double *residual_, *row_size_;
    Integer* order_;
    WorkArrays arrays_;
};

}  // namespace xel::optim::sparse
