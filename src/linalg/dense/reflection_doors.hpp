// What the real and the complex functions on a finished factorisation have in common. Which of their checks come first
// differs between them.
#pragma once

#include <algorithm>
#include <cstddef>

#include "frame/report.hpp"
#include "linalg/dense/rq_factorisation.hpp"
#include "linalg/dense/stored_reflections.hpp"

namespace xel {

// Callers run this before wheret is used, since place_of_scalars takes every value but
// Xel_ElementsIn to mean the separate array.
inline bool knows_place(const Report& report, Xel_ReflectorScalars wheret)
{
    return report.one_of("wheret", wheret, {Xel_ElementsIn, Xel_ElementsSeparate});
}

// Scalars kept inside the matrix lie on its diagonal, tda + 1 elements apart: with tda = 5, scalar
// 2 is a[12]. The argument scalars is then not read.
template <class T>
Strided<const T> place_of_scalars(Xel_ReflectorScalars wheret, const T* a, Integer tda, const T* scalars)
{
    if (wheret == Xel_ElementsIn) return {a, std::ptrdiff_t{tda} + 1};
    return scalars;
}

template <class T>
void multiply_by_factor(const Report& report, TransposeOption trans, Xel_ReflectorScalars wheret, Integer m, Integer n,
                        const T* a, Integer tda, const T* scalars, Integer ncolb, T* b, Integer tdb)
{
    // The first refused argument ends the chain. wheret isn't among the checks, so the caller has
    // to have settled it.
    if (!report.at_least("m", m, "n", n) || !report.at_least("n", n, 0) || !report.spans("tda", tda, "n", n) ||
        !report.at_least("ncolb", ncolb, 0) || !report.spans("tdb", tdb, "ncolb", ncolb))
        return;
    const StoredReflections<T> q{m, n, {a, tda}, place_of_scalars(wheret, a, tda, scalars)};
    if (!multiply_by_reflections<T>(trans, q, ncolb, {b, tdb})) return report.out_of_memory();
    report.success();
}

inline bool accepts_columns(const Report& report, Integer m, Integer n, Integer ncolq)
{
    return report.at_least("m", m, "n", n) && report.at_least("n", n, 0) && report.at_least("ncolq", ncolq, 0) &&
           report.at_most("ncolq", ncolq, "m", m);
}

// Checks no arguments: accepts_columns and the test of tda belong before it.
template <class T>
void form_columns_of_factor(const Report& report, Xel_ReflectorScalars wheret, Integer m, Integer n, Integer ncolq,
                            T* a, Integer tda, const T* scalars)
{
    // Reflection k leaves the first k unit vectors alone, so those from ncolq on can't change the
    // columns asked for. With n = 5 and ncolq = 2, two are applied.
    const StoredReflections<T> q{m, std::min(n, ncolq), {a, tda}, place_of_scalars<T>(wheret, a, tda, scalars)};
    if (!form_reflected_columns<T>(q, ncolq, {a, tda})) return report.out_of_memory();
    report.success();
}

template <class T>
void form_rows_of_factor(const Report& report, const char* nrowp_name, Xel_ReflectorScalars wheret, Integer m,
                         Integer n, Integer nrowp, T* a, Integer tda, const T* scalars)
{
    if (!knows_place(report, wheret) || !report.at_least("m", m, 0) || !report.at_least("n", n, "m", m) ||
        !report.at_least(nrowp_name, nrowp, 0) || !report.at_most(nrowp_name, nrowp, "n", n) ||
        !report.spans("tda", tda, "n", n))
        return;
    // form_rq_rows needs room for at least m rows, so with m = 4 and nrowp = 2 four rows of a are
    // overwritten. With nrowp = 0 the matrix isn't touched. Scalars on the diagonal of a are no
    // trouble, as they are copied before a changes.
    if (nrowp > 0 && !form_rq_rows<T>(m, n, std::max(m, nrowp), a, tda, place_of_scalars<T>(wheret, a, tda, scalars)))
        return report.out_of_memory();
    report.success();
}

}  // namespace xel
