// The checks of arguments that several public functions have in common.
#pragma once

#include <algorithm>

#include "frame/permutation.hpp"
#include "frame/report.hpp"
#include "linalg/sparse/coordinates.hpp"

namespace xel::sparse {

inline bool accepts_entry_count(const Report& report, Kind kind, Integer n, Integer nnz)
{
    if (nnz >= 1 && nnz <= most_entries(n, kind)) return true;
    return report.refuse<XE_INT_2>("nnz", nnz, "n", n,
                                   kind == Kind::general ? "1 <= nnz <= n * n" : "1 <= nnz <= n*(n+1)/2");
}

// Room for the entries of the matrix and as many of its factors.
inline bool accepts_length(const Report& report, Integer la, Integer nnz, const char* bound)
{
    if (la >= 2 * std::int64_t{nnz}) return true;
    return report.refuse<XE_2_INT_ARG_LT>("la", la, "nnz", nnz, "la", bound);
}

// The restart length of GMRES, or the degree of Bi-CGSTAB. The names are those of the largest ones in the message.
inline bool accepts_m(const Report& report, Xel_SparseNsym_Method method, Integer n, Integer m, const char* name_50,
                      const char* name_10)
{
    const bool gmres = method == Xel_SparseNsym_RGMRES;
    const Integer most = std::min(n, gmres ? 50 : 10);
    if ((!gmres && method != Xel_SparseNsym_BiCGSTAB) || (m >= 1 && m <= most)) return true;
    return report.refuse<XE_INT_2>("m", m, gmres ? name_50 : name_10, most,
                                   gmres ? "0 < m <= min(n,50) when method = Xel_SparseNsym_RGMRES"
                                         : "0 < m <= min(n,10) when method = Xel_SparseNsym_BiCGSTAB");
}

inline bool accepts_factorisation(const Report& report, Kind kind, Integer n, Integer nnz, Integer la, Integer lfill,
                                  double dtol)
{
    if (!report.at_least("n", n, 1) || !accepts_entry_count(report, kind, n, nnz) ||
        !accepts_length(report, la, nnz, kind == Kind::general ? "2*nnz" : "2 * nnz"))
        return false;
    if (lfill >= 0 || dtol >= 0.0) return true;
    return report.refuse<XE_REAL_INT_ARG_CONS>("dtol", dtol, "lfill", lfill, "dtol >= 0.0 if lfill < 0");
}

}  // namespace xel::sparse
