// Cholesky factorisations, the inverses and the solutions from them, and triangular inverses, full and packed.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "support/matrices.hpp"
#include "support/refusal.hpp"
#include "support/stored_matrix.hpp"
#include "xel/f07.h"
#include "xel/internal/f07.h"

using namespace xel::test;

namespace {

// Checks Cholesky factors, inverses and solutions for triangles stored by rows, by columns or
// packed. StoredTriangle copies one triangle of a matrix into the chosen storage, hands its array
// to the routines and reads the result back as a plain matrix. The helpers factorise,
// invert_factorised and invert_triangle choose the routine for the storage and work in place, so a
// test that needs the input later must copy it first. for_each_storage runs a test body for each
// storage with either triangle.
enum class Storage { rows, columns, packed };

// A triangle whose surroundings hold NaNs, which must stay.
class StoredTriangle {
public:
    // n, upper and storage are declared before the arrays and so are set first, which the sizes
    // and the order of full_ and packed_ rely on. Both arrays are created whatever the storage is;
    // at() decides which one is used.
    StoredTriangle(Storage storage, bool upper, const Matrix<double>& a)
        : n(a.rows),
          upper(upper),
          storage(storage),
          full_(storage == Storage::rows ? Order::by_rows : Order::by_columns, n, n, NAN),
          packed_(n * (n + 1) / 2)
    {
        for_each([&](Integer i, Integer j) { at(i, j) = a(i, j); });
    }
    // What the triangle has become.
    Matrix<double> triangle()
    {
        Matrix<double> a(n, n);
        for_each([&](Integer i, Integer j) { a(i, j) = at(i, j); });
        return a;
    }
    // A lower triangle is transposed first, so symmetrised() is handed an upper one either way.
    Matrix<double> symmetric() { return symmetrised(upper ? triangle() : adjoint(triangle())); }
    void expect_surroundings_untouched()
    {
        // Elements of the chosen triangle pass at once; the others must still be the NaNs from
        // construction.
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < n; ++j) EXPECT_TRUE((upper ? i <= j : i >= j) || std::isnan(full_(i, j)));
    }

    // One word in full and one small letter, so that the routines have to go by the first letter
    // in either case.
    const char* uplo() const { return upper ? "Upper" : "l"; }
    double* data() { return storage == Storage::packed ? packed_.data() : full_.data(); }
    Integer stride() { return full_.stride(); }

    const Integer n;
    const bool upper;
    const Storage storage;

private:
    template <class Body>
    void for_each(Body body)
    {
        // Visits j from i to n - 1 for an upper triangle and from 0 to i for a lower one. The
        // packed formula in at() holds just for these pairs.
        for (Integer i = 0; i < n; ++i)
            for (Integer j = upper ? i : 0; j < (upper ? n : i + 1); ++j) body(i, j);
    }
    double& at(Integer i, Integer j)
    {
        if (storage != Storage::packed) return full_(i, j);
        // Packed by columns. In an upper triangle j * (j + 1) / 2 elements precede column j, so
        // (1,2) lies at 1 + 3 = 4. In a lower one of order 4, (2,1) lies at 2 + 1 * 6 / 2 = 5,
        // after the four of column 0 and (1,1). The product is even, as j and 2 * n - j - 1 differ
        // in parity.
        return packed_[upper ? i + j * (j + 1) / 2 : i + j * (2 * n - j - 1) / 2];
    }

    StoredMatrix<double> full_;
    std::vector<double> packed_;
};

// The row-major routine takes an enumerator for the triangle, the other two take text. The start
// value 7 shows up if a routine leaves info alone.
Integer factorise(StoredTriangle& a)
{
    Integer info = 7;
    switch (a.storage) {
        case Storage::rows:
            f07fdc(a.upper ? UpperTriangle : LowerTriangle, a.n, a.data(), a.stride(), &info);
            break;
        case Storage::columns:
            f07fdf_f(a.uplo(), a.n, a.data(), a.stride(), &info, 1);
            break;
        case Storage::packed:
            f07gdf_f(a.uplo(), a.n, a.data(), &info, 1);
    }
    return info;
}
// There is no branch for storage by rows: such a triangle would go to the column-major routine, so
// callers leave it out.
Integer invert_factorised(StoredTriangle& a)
{
    Integer info = 7;
    if (a.storage == Storage::packed) f07gjf_f(a.uplo(), a.n, a.data(), &info, 1);
    else f07fjf_f(a.uplo(), a.n, a.data(), a.stride(), &info, 1);
    return info;
}
// Here too the callers must leave out storage by rows. With unit true the routine takes the
// diagonal as ones and does not use the stored one.
Integer invert_triangle(StoredTriangle& a, bool unit)
{
    Integer info = 7;
    const char* const diag = unit ? "Unit" : "n";
    if (a.storage == Storage::packed) f07ujf_f(a.uplo(), diag, a.n, a.data(), &info, 1, 1);
    else f07tjf_f(a.uplo(), diag, a.n, a.data(), a.stride(), &info, 1, 1);
    return info;
}

template <class Body>
void for_each_storage(Body body)
{
    for (const Storage storage : {Storage::rows, Storage::columns, Storage::packed})
        for (const bool upper : {false, true}) {
            SCOPED_TRACE("storage " + std::to_string(int(storage)) + (upper ? ", upper" : ", lower"));
            body(storage, upper);
        }
}

}  // namespace

TEST(Cholesky, RestoresTheMatrixAndInvertsIt)
{
    for_each_storage([](Storage storage, bool upper) {
        for (const Kind kind : all_kinds)
            for (const Integer n : {1, 2, 17, 60, 200}) {
                SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", n " + std::to_string(n));
                const Matrix<double> a = definite_matrix<double>(kind, n);
                StoredTriangle factor(storage, upper, a);
                ASSERT_EQ(factorise(factor), 0);
                factor.expect_surroundings_untouched();
                // An upper factor U gives U'U, so its transpose takes the place of L and one
                // formula serves both triangles.
                const Matrix<double> l = upper ? adjoint(factor.triangle()) : factor.triangle();
                EXPECT_LE(difference(l * adjoint(l), a), 30.0);

                if (storage == Storage::rows) continue;
                ASSERT_EQ(invert_factorised(factor), 0);
                factor.expect_surroundings_untouched();
                // The inverse is judged as the solution X of A X = I.
                EXPECT_LE(residual(a, factor.symmetric(), unit_matrix<double>(n)), 30.0);
            }
    });
}

TEST(Cholesky, ReportsTheFirstMinorThatIsNotPositive)
{
    // place counts from 0 and the reported minor from 1, so a bad element at 70 must give 71. left
    // is the value the diagonal must still hold after the failure; a NaN in left accepts anything.
    for_each_storage([](Storage storage, bool upper) {
        const struct {
            const char* what;
            Integer n, place;
            double element, left;
        } cases[] = {{"zero", 1, 0, 0.0, 0.0},
                     {"negative", 1, 0, -3.0, -3.0},
                     {"in a late block", 100, 70, -2.0, -2.0},
                     {"NaN", 100, 70, NAN, NAN},
                     {"infinity", 5, 2, INFINITY, INFINITY}};
        for (const auto& c : cases) {
            SCOPED_TRACE(c.what);
            Matrix<double> a = unit_matrix<double>(c.n);
            a(c.place, c.place) = c.element;
            // Column 1 is finished before the bad place is reached. Its element 0.5 / 1 = 0.5
            // therefore has to be in the factor after the failure, and it alters the last pivot
            // alone, not the one at place.
            if (c.place > 1) a(c.n - 1, 1) = a(1, c.n - 1) = 0.5;
            StoredTriangle factor(storage, upper, a);
            EXPECT_EQ(factorise(factor), c.place + 1);
            const Matrix<double> l = upper ? adjoint(factor.triangle()) : factor.triangle();
            EXPECT_TRUE(l(c.place, c.place) == c.left || std::isnan(c.left));
            if (c.place > 1 && storage != Storage::packed) {
                EXPECT_EQ(l(c.n - 1, 1), 0.5);
            }
        }
        // The first column of the factor is 2 and 1, which leaves 1 - 1 * 1 = 0 for the second
        // pivot. A zero is as much a failure as a negative number.
        Matrix<double> singular(2, 2);
        singular.elements = {4, 2, 2, 1};
        StoredTriangle factor(storage, upper, singular);
        EXPECT_EQ(factorise(factor), 2);
    });
}

TEST(Cholesky, SolvesWithAPackedFactor)
{
    for (const bool upper : {false, true})
        for (const Integer n : {1, 30}) {
            const Matrix<double> a = definite_matrix<double>(Kind::defective, n), b = random_matrix<double>(n, 3);
            StoredTriangle factor(Storage::packed, upper, a);
            ASSERT_EQ(factorise(factor), 0);
            // The solver overwrites the right side, so it works on a copy of b.
            StoredMatrix<double> x = stored(Order::by_columns, b);
            Integer info = 7;
            f07gef_f(factor.uplo(), n, 3, factor.data(), x.data(), x.stride(), &info, 1);
            EXPECT_EQ(info, 0);
            EXPECT_LE(residual(a, plain(x, n, 3), b), 30.0);
        }
}

TEST(TriangularInverse, UndoesTheTriangle)
{
    for_each_storage([](Storage storage, bool upper) {
        if (storage == Storage::rows) return;
        for (const Integer n : {1, 2, 17, 60, 200})
            for (const bool unit : {false, true}) {
                SCOPED_TRACE(n);
                Matrix<double> a = random_matrix<double>(n, n);
                // The diagonal runs through 1, 2, 3 and the other elements are divided by n, which
                // keeps the inverse moderate even at order 200.
                for (Integer i = 0; i < n; ++i)
                    for (Integer j = 0; j < n; ++j) a(i, j) = i == j ? 1.0 + i % 3 : a(i, j) / n;
                StoredTriangle inverse(storage, upper, a);
                // Must be read before the inversion, which overwrites the storage.
                Matrix<double> t = inverse.triangle();
                EXPECT_EQ(invert_triangle(inverse, unit), 0);
                Matrix<double> x = inverse.triangle();
                // For a unit triangle the stored diagonal must come back untouched. Ones are then
                // put in both matrices, since that is the diagonal the routine worked with.
                for (Integer i = 0; unit && i < n; ++i) {
                    EXPECT_EQ(x(i, i), t(i, i));
                    x(i, i) = t(i, i) = 1.0;
                }
                EXPECT_LE(residual(t, x, unit_matrix<double>(n)), 30.0);

                if (storage != Storage::packed) continue;
                const Matrix<double> b = random_matrix<double>(n, 2);
                for (const bool transposed : {false, true}) {
                    // A fresh copy is needed because inverse no longer holds the original
                    // triangle.
                    StoredTriangle given(storage, upper, a);
                    StoredMatrix<double> solution = stored(Order::by_columns, b);
                    Integer info = 7;
                    f07uef_f(given.uplo(), transposed ? "T" : "N", unit ? "U" : "N", n, 2, given.data(),
                             solution.data(), solution.stride(), &info, 1, 1, 1);
                    EXPECT_EQ(info, 0);
                    EXPECT_LE(residual(transposed ? adjoint(t) : t, plain(solution, n, 2), b), 30.0);
                }
            }
    });
}

TEST(TriangularInverse, ReportsTheFirstZeroOnTheDiagonalAndChangesNothing)
{
    for_each_storage([](Storage storage, bool upper) {
        if (storage == Storage::rows) return;
        Matrix<double> a = unit_matrix<double>(4);
        // Two zeros stand at 2 and 3; the first counts, also as -0.0, and is reported as 3. The 2
        // in the first place would turn into 0.5 if the inversion began before the diagonal was
        // checked.
        a(2, 2) = -0.0;
        a(3, 3) = 0.0;
        a(0, 0) = 2.0;
        StoredTriangle t(storage, upper, a);
        EXPECT_EQ(invert_triangle(t, false), 3);
        EXPECT_EQ(invert_factorised(t), 3);
        EXPECT_EQ(t.triangle().elements, a.elements);
        // With a unit diagonal the stored zeros do not matter.
        EXPECT_EQ(invert_triangle(t, true), 0);
    });
    // There is no tolerance.
    double tiny = 1e-300;
    Integer info = 7;
    f07tjz_f("U", "N", 1, &tiny, 1, &info, 1, 1);
    EXPECT_EQ(info, 0);
    // 1 / 1e-300 is still a finite double, so it must be inverted and not be taken for zero.
    EXPECT_DOUBLE_EQ(tiny, 1e300);
}

TEST(Cholesky, RefusesIllegalArguments)
{
    // The number given to expect_info is the place of the refused argument: the leading dimension
    // 2 for order 3 is the sixth argument of f07gef_f.
    double a[9]{};
    expect_info("f07fdc", 1, [&](Integer* info) { f07fdc(6, 3, a, 3, info); });
    expect_info("f07fdz", 4, [&](Integer* info) { f07fdz(UpperTriangle, 3, a, 2, info); });
    expect_info("F07FDF/DPOTRF", 2, [&](Integer* info) { f07fdf_f("U", -1, a, 3, info, 1); });
    expect_info("F07FJF/DPOTRI", 1, [&](Integer* info) { f07fjf_f("x", 3, a, 3, info, 1); });
    expect_info("F07TJF/DTRTRI", 5, [&](Integer* info) { f07tjf_f("u", "n", 3, a, 2, info, 1, 1); });
    expect_info("F07GEF/DPPTRS", 6, [&](Integer* info) { f07gef_f("u", 3, 1, a, a, 2, info, 1); });
    expect_info("F07UEF/DTPTRS", 3, [&](Integer* info) { f07uef_f("u", "c", "x", 3, 1, a, a, 3, info, 1, 1, 1); });
    expect_info("F07UJF/DTPTRI", 3, [&](Integer* info) { f07ujf_f("u", "n", -1, a, info, 1, 1); });
}
