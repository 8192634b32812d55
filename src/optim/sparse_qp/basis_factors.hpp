// The factors of a square basis as the simplex steps use them: with lists of nonzeros throughout, so that a solve costs
// what it changes, not the size of the basis (J. R. Gilbert and T. Peierls, Sparse partial pivoting in time
// proportional to arithmetic operations, SIAM Journal on Scientific and Statistical Computing 9 (1988), 862-874).
#pragma once

#include <optional>

#include "frame/workspace.hpp"
#include "linalg/sparse/lu_factorisation.hpp"
#include "linalg/sparse/lu_replacement.hpp"
#include "linalg/sparse/upper_columns.hpp"
#include "optim/sparse_qp/sparse_vector.hpp"

namespace xel::optim::sparse {

using xel::sparse::LuChange;
using xel::sparse::LuFactors;
using xel::sparse::LuInfo;
using xel::sparse::LuReplacement;
using xel::sparse::LuSettings;
using xel::sparse::LuStatistics;

class BasisFactors {
public:
    // Prepares for bases of m columns, and for matrices of m columns and up to rows rows whose order of pivots is
    // wanted.
    BasisFactors(Integer m, Integer rows);
    // Room for la elements; the factors are lost. False: there is no memory, here or for the constructor.
    bool reserve(Integer la);

    // The matrix, element by element; then its factorisation.
    void start() { elements_ = 0; }
    void add(Integer row, Integer column, double value)
    {
        const Integer place = elements_++;
        if (place >= f_.la) return;  // counted all the same
        val_[place] = value;
        rowidx_[place] = row;
        colidx_[place] = column;
    }
    LuInfo factorise();
    // Finds only the pivots' order and the rank, of a matrix with this many rows. Nearly dependent columns show as
    // small pivots only where the multipliers are small; what that fills in matters less, since these factors aren't
    // kept.
    static constexpr double small_multiplier = 1.9;
    LuInfo find_order(Integer rows);

    // x := B^-1 v. v, by rows, is used up; x, by columns, comes clear. spike takes L^-1 v, for a replacement.
    void solve(SparseVector& v, SparseVector& x, SparseVector* spike = nullptr);
    // y := B^-T c. c, by columns, is used up; y, by rows, comes clear.
    void solve_transposed(SparseVector& c, SparseVector& y);
    // v := L^-1 v
    void solve_l(SparseVector& v) const;

    // The factors of the basis with another column, given by what solve left in spike.
    LuReplacement replace(Integer column, const SparseVector& spike);

    Integer elements() const { return elements_; }
    const LuFactors& factors() const { return f_; }
    const LuStatistics& statistics() const { return statistics_; }
    const double* colmax() const { return colmax_; }
    LuSettings settings;

private:
    void list_columns();
    void list_l_by_rows();
    template <class Next>
    Integer reach(const SparseVector& from, Next&& next);
    void solve_u(SparseVector& v, SparseVector& x);
    void solve_u_transposed(SparseVector& c, SparseVector& y);
    void solve_l_transposed(SparseVector& y) const;

    // The eliminations in one row that a replacement added to L.
    struct RowChange {
        Integer row, start, end;
    };
    static constexpr Integer most_changes = 2000;  // far beyond what the updates between two factorisations need
    bool list_changes(Integer before);

    const Integer m_;
    Integer elements_ = 0;
    LuFactors f_;
    xel::sparse::UpperColumns columns_{};
    LuStatistics statistics_;

    // L of the factorisation by rows: those that have elements, from the last pivot to the first.
    Integer l_rows_ = 0;

    Integer changes_ = 0;
    RowChange* change_;

    // What a solve reaches.
    Integer round_ = 0;

    double *colmax_, *val_ = nullptr, *columns_val_ = nullptr, *l_val_ = nullptr;
    Integer *rowperm_, *colperm_, *colcount_, *rowcount_, *colstart_, *rowstart_;
    xel::sparse::LuScratch scratch_;
    Integer *columns_start_, *columns_count_, *row_of_, *column_of_;
    Integer *l_row_, *l_start_;
    Integer *order_, *stack_, *next_, *mark_;
    Integer *rowidx_ = nullptr, *colidx_ = nullptr, *columns_row_ = nullptr, *l_column_ = nullptr;
    WorkArrays by_order_;
    std::optional<WorkArrays> by_elements_;
};

}  // namespace xel::optim::sparse
