// Matrix-vector products, triangular solves and rank updates: every function against the definition that it promises,
// bit by bit, and what it refuses.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <type_traits>
#include <vector>

#include "support/level2_reference.hpp"
#include "support/refusal.hpp"
#include "xel/internal/f06.h"

namespace {

using xel::test::Problem;
namespace by_rows = xel::test::by_rows;
namespace by_columns = xel::test::by_columns;

// Marks whatever a function must not read. A NaN that enters a sum stays in it, so one forbidden
// read spoils a result that should be an ordinary number.
constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
constexpr double infinity = std::numeric_limits<double>::infinity();

// ---- The functions ----

enum Storage { rows, columns, band, packed_rows, packed_columns, diagonals };

// One bundle of arguments for all functions; each entry of the tables picks what its own list
// needs. The pointers lead into an Arrays object, which must outlive the call and is written
// through them.
template <class T>
struct Arguments {
    TransposeOption trans;
    TriangleOption uplo;
    DiagonalOption diag;
    // k is the larger of below and above. A triangle has one of the two set to zero, so k is then
    // the width of its band.
    Integer m, n, below, above, k;
    T alpha, beta;
    T* a;
    Integer ld;
    T* x;
    Integer incx;
    T* y;
    Integer incy;

    // An option as the word that its letter begins; the illegal one has a letter of no role.
    static const char* letter(Integer option)
    {
        // Indexed by the value of the option, so the options must be numbered 1 to 7 in this
        // order. The illegal values of expect_refusals land on words that fit no role there: trans
        // 4 is "Upper", diag 5 is "lower" and uplo 0 is "?". Upper and lower case and longer words
        // are mixed on purpose: the first letter alone must decide.
        static const char* const words[] = {"?", "No", "t", "Conjugate", "Upper", "lower", "u", "N"};
        return words[option];
    }
};

template <class T>
struct Function {
    // Trailing blanks belong to the name; is_worker() compares the whole string.
    const char* name;    // as it reports itself
    // Letters: t, u, d for the options, m and n for the sizes, k, l (below) and h (above) for band
    // widths, s for ld, x and y for the increments. In "tmn..s.x..y" the s stands sixth, so a bad
    // ld must be reported as argument 6. The same string tells make_problem what kind of matrix
    // and vectors the function takes, so a wrong letter changes the problems too.
    const char* checks;  // what it checks at each position of its argument list; dots for the rest
    Storage storage;
    // Works in place: the problem holds the input before and the expected result after.
    void (*definition)(Problem<T>&);
    void (*call)(const Arguments<T>&);

    // A 'u' means that one triangle represents the matrix, a 'd' that its diagonal may be implied,
    // a 't' that the operation may be transposed.
    bool checks_for(char argument) const { return std::strchr(checks, argument) != nullptr; }
    // Names in capitals belong to those with a failure indicator, but for three.
    bool is_worker() const { return name[0] == 'F' && storage != rows && std::strcmp(name, "F06PSF/DSPR2 ") != 0; }
};

// clang-format off
const Function<double> real_functions[] = {
    {"f06pac/dgemv", "tmn..s.x..y", rows, by_rows::general_product,
     [](auto& p) { f06pac(p.trans, p.m, p.n, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"F06PAF/DGEMV ", "tmn..s.x..y", columns, by_columns::general_product,
     [](auto& p) { f06paf_f(p.letter(p.trans), p.m, p.n, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy, 1); }},
    {"f06pbc/dgbmv", "tmnlh..s.x..y", band, by_rows::general_product,
     [](auto& p) { f06pbc(p.trans, p.m, p.n, p.below, p.above, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"f06pcc/dsymv", "un..s.x..y", rows, by_rows::symmetric_product,
     [](auto& p) { f06pcc(p.uplo, p.n, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"F06PCF/DSYMV ", "un..s.x..y", columns, by_columns::symmetric_product,
     [](auto& p) { f06pcf_f(p.letter(p.uplo), p.n, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy, 1); }},
    {"F06PCF/DSYMV ", "un..s.x..y", rows, by_columns::symmetric_product,
     [](auto& p) { f06pcf(p.letter(p.uplo), p.n, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"f06pdc/dsbmv", "unk..s.x..y", band, by_rows::symmetric_product,
     [](auto& p) { f06pdc(p.uplo, p.n, p.k, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"f06pec/dspmv", "un...x..y", packed_rows, by_rows::symmetric_product,
     [](auto& p) { f06pec(p.uplo, p.n, p.alpha, p.a, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"f06pef/dspmv", "un...x..y", packed_columns, by_columns::symmetric_product,
     [](auto& p) { f06pef(p.uplo, p.n, p.alpha, p.a, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"f06pfc/dtrmv", "utdn.s.x", rows, by_rows::triangular_product,
     [](auto& p) { f06pfc(p.uplo, p.trans, p.diag, p.n, p.a, p.ld, p.x, p.incx); }},
    {"F06PFF/DTRMV ", "utdn.s.x", columns, by_columns::triangular_product,
     [](auto& p) { f06pff_f(p.letter(p.uplo), p.letter(p.trans), p.letter(p.diag), p.n, p.a, p.ld, p.x, p.incx, 1, 1, 1); }},
    {"f06pgc/dtbmv", "utdnk.s.x", band, by_rows::triangular_product,
     [](auto& p) { f06pgc(p.uplo, p.trans, p.diag, p.n, p.k, p.a, p.ld, p.x, p.incx); }},
    {"f06phc/dtpmv", "utdn..x", packed_rows, by_rows::triangular_product,
     [](auto& p) { f06phc(p.uplo, p.trans, p.diag, p.n, p.a, p.x, p.incx); }},
    {"F06PHF/DTPMV ", "utdn..x", packed_columns, by_columns::triangular_product,
     [](auto& p) { f06phf_f(p.letter(p.uplo), p.letter(p.trans), p.letter(p.diag), p.n, p.a, p.x, p.incx, 1, 1, 1); }},
    {"f06phf/dtpmv", "utdn..x", packed_columns, by_columns::triangular_product,
     [](auto& p) { f06phf(p.uplo, p.trans, p.diag, p.n, p.a, p.x, p.incx); }},
    {"f06pjc/dtrsv", "utdn.s.x", rows, by_rows::triangular_solve<double, true>,
     [](auto& p) { f06pjc(p.uplo, p.trans, p.diag, p.n, p.a, p.ld, p.x, p.incx); }},
    {"F06PJF/DTRSV ", "utdn.s.x", columns, by_columns::triangular_solve,
     [](auto& p) { f06pjf_f(p.letter(p.uplo), p.letter(p.trans), p.letter(p.diag), p.n, p.a, p.ld, p.x, p.incx, 1, 1, 1); }},
    {"f06pkc/dtbsv", "utdnk.s.x", band, by_rows::triangular_solve,
     [](auto& p) { f06pkc(p.uplo, p.trans, p.diag, p.n, p.k, p.a, p.ld, p.x, p.incx); }},
    {"f06pkf/dtbsv", "utdnk.s.x", diagonals, by_columns::triangular_solve,
     [](auto& p) { f06pkf(p.uplo, p.trans, p.diag, p.n, p.k, p.a, p.ld, p.x, p.incx); }},
    {"f06plc/dtpsv", "utdn..x", packed_rows, by_rows::triangular_solve,
     [](auto& p) { f06plc(p.uplo, p.trans, p.diag, p.n, p.a, p.x, p.incx); }},
    {"F06PLF/DTPSV ", "utdn..x", packed_columns, by_columns::triangular_solve,
     [](auto& p) { f06plf_f(p.letter(p.uplo), p.letter(p.trans), p.letter(p.diag), p.n, p.a, p.x, p.incx, 1, 1, 1); }},
    {"f06plf/dtpsv", "utdn..x", packed_columns, by_columns::triangular_solve,
     [](auto& p) { f06plf(p.uplo, p.trans, p.diag, p.n, p.a, p.x, p.incx); }},
    {"f06pmc/dger", "mn..x.y.s", rows, by_rows::rank_one,
     [](auto& p) { f06pmc(p.m, p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a, p.ld); }},
    {"F06PMF/DGER  ", "mn..x.y.s", columns, by_columns::rank_one,
     [](auto& p) { f06pmf_f(p.m, p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a, p.ld); }},
    {"f06ppc/dsyr", "un..x.s", rows, by_rows::symmetric_rank_one,
     [](auto& p) { f06ppc(p.uplo, p.n, p.alpha, p.x, p.incx, p.a, p.ld); }},
    {"f06pqc/dspr", "un..x", packed_rows, by_rows::symmetric_rank_one,
     [](auto& p) { f06pqc(p.uplo, p.n, p.alpha, p.x, p.incx, p.a); }},
    {"F06PQF/DSPR  ", "un..x", packed_columns, by_columns::symmetric_rank_one,
     [](auto& p) { f06pqf_f(p.letter(p.uplo), p.n, p.alpha, p.x, p.incx, p.a, 1); }},
    {"f06pqf/dspr", "un..x", packed_columns, by_columns::symmetric_rank_one,
     [](auto& p) { f06pqf(p.uplo, p.n, p.alpha, p.x, p.incx, p.a); }},
    {"f06prc/dsyr2", "un..x.y.s", rows, by_rows::symmetric_rank_two,
     [](auto& p) { f06prc(p.uplo, p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a, p.ld); }},
    {"F06PRF/DSYR2 ", "un..x.y.s", columns, by_columns::symmetric_rank_two,
     [](auto& p) { f06prf_f(p.letter(p.uplo), p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a, p.ld, 1); }},
    {"F06PRF/DSYR2 ", "un..x.y.s", rows, by_columns::symmetric_rank_two,
     [](auto& p) { f06prf(p.letter(p.uplo), p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a, p.ld); }},
    {"f06psc/dspr2", "un..x.y", packed_rows, by_rows::symmetric_rank_two,
     [](auto& p) { f06psc(p.uplo, p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a); }},
    {"F06PSF/DSPR2 ", "un..x.y", packed_columns, by_columns::symmetric_rank_two,
     [](auto& p) { f06psf(p.uplo, p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a); }},
};
// The lambdas capture nothing, so each converts to the plain pointer in Function, which also fixes
// the type of its parameter. The rank-one updates f06spc and f06sqc take a real alpha and get only
// its real part. A definition is named with explicit template arguments where the function needs
// another variant of it, as f06snc, which conjugates y, does beside f06smc.
const Function<Complex> complex_functions[] = {
    {"f06sac/zgemv", "tmn..s.x..y", rows, by_rows::general_product,
     [](auto& p) { f06sac(p.trans, p.m, p.n, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"f06sbc/zgbmv", "tmnlh..s.x..y", band, by_rows::general_product,
     [](auto& p) { f06sbc(p.trans, p.m, p.n, p.below, p.above, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"f06scc/zhemv", "un..s.x..y", rows, by_rows::symmetric_product,
     [](auto& p) { f06scc(p.uplo, p.n, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"f06sdc/zhbmv", "unk..s.x..y", band, by_rows::symmetric_product,
     [](auto& p) { f06sdc(p.uplo, p.n, p.k, p.alpha, p.a, p.ld, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"f06sec/zhpmv", "un...x..y", packed_rows, by_rows::symmetric_product<Complex, true>,
     [](auto& p) { f06sec(p.uplo, p.n, p.alpha, p.a, p.x, p.incx, p.beta, p.y, p.incy); }},
    {"f06sfc/ztrmv", "utdn.s.x", rows, by_rows::triangular_product,
     [](auto& p) { f06sfc(p.uplo, p.trans, p.diag, p.n, p.a, p.ld, p.x, p.incx); }},
    {"f06sgc/ztbmv", "utdnk.s.x", band, by_rows::triangular_product,
     [](auto& p) { f06sgc(p.uplo, p.trans, p.diag, p.n, p.k, p.a, p.ld, p.x, p.incx); }},
    {"f06shc/ztpmv", "utdn..x", packed_rows, by_rows::triangular_product,
     [](auto& p) { f06shc(p.uplo, p.trans, p.diag, p.n, p.a, p.x, p.incx); }},
    {"f06sjc/ztrsv", "utdn.s.x", rows, by_rows::triangular_solve,
     [](auto& p) { f06sjc(p.uplo, p.trans, p.diag, p.n, p.a, p.ld, p.x, p.incx); }},
    {"f06skc/ztbsv", "utdnk.s.x", band, by_rows::triangular_solve,
     [](auto& p) { f06skc(p.uplo, p.trans, p.diag, p.n, p.k, p.a, p.ld, p.x, p.incx); }},
    {"f06slc/ztpsv", "utdn..x", packed_rows, by_rows::triangular_solve,
     [](auto& p) { f06slc(p.uplo, p.trans, p.diag, p.n, p.a, p.x, p.incx); }},
    {"f06smc/zgeru", "mn..x.y.s", rows, by_rows::rank_one,
     [](auto& p) { f06smc(p.m, p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a, p.ld); }},
    {"f06snc/zgerc", "mn..x.y.s", rows, by_rows::rank_one<Complex, true>,
     [](auto& p) { f06snc(p.m, p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a, p.ld); }},
    {"f06spc/zher", "un..x.s", rows, by_rows::symmetric_rank_one,
     [](auto& p) { f06spc(p.uplo, p.n, p.alpha.re, p.x, p.incx, p.a, p.ld); }},
    {"f06sqc/zhpr", "un..x", packed_rows, by_rows::symmetric_rank_one,
     [](auto& p) { f06sqc(p.uplo, p.n, p.alpha.re, p.x, p.incx, p.a); }},
    {"f06src/zher2", "un..x.y.s", rows, by_rows::symmetric_rank_two,
     [](auto& p) { f06src(p.uplo, p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a, p.ld); }},
    {"f06ssc/zhpr2", "un..x.y", packed_rows, by_rows::symmetric_rank_two,
     [](auto& p) { f06ssc(p.uplo, p.n, p.alpha, p.x, p.incx, p.y, p.incy, p.a); }},
};
// clang-format on

// ---- Problems ----

template <class T>
T number(double re, double im)
{
    // The real case drops the imaginary part, so one list of settings and numbers serves both
    // element types.
    if constexpr (std::is_same_v<T, Complex>) return {re, im};
    else return re;
}

// Numbers in an order without a pattern, whose sums depend on the order of their terms.
class Numbers {
public:
    template <class T>
    T vector_element()
    {
        // 1e16 + 1 rounds back to 1e16, so 1e16 + 1 - 1e16 gives 0 while 1e16 - 1e16 + 1 gives 1:
        // a changed order of summation shows in the result. Zero is listed twice to make skipped
        // terms frequent.
        static constexpr double values[] = {1e16, 1.0, -1e16, 3.0, 0.0, -1.0 / 3.0, 0.0};
        const double value = values[next() % 7];
        // A zero real part gets a negative zero beside it, so that the whole element still
        // compares equal to zero, while its sign can show in a comparison of bits.
        return number<T>(value, value == 0.0 ? -0.0 : values[next() % 7]);
    }
    template <class T>
    T matrix_element()
    {
        // No zeros and nothing large here; make_problem places zeros and infinities itself, and
        // only when asked.
        static constexpr double values[] = {1.0, -1.0, 0.5, -0.75, 1.0 / 3.0};
        return number<T>(values[next() % 5], values[next() % 5]);
    }
    // A linear congruential generator that relies on unsigned wraparound. It returns the high bits
    // because the low ones repeat after short periods. The seed is fixed, and every problem starts
    // its own generator, so a failure can be repeated.
    unsigned next() { return (state_ = state_ * 1664525u + 1013904223u) >> 16; }

private:
    unsigned state_ = 1;
};

// below and above count the diagonals on either side of the main one; they matter only for banded
// storage.
struct Shape {
    Integer m, n, below, above;
};
// Includes no rows, no columns, a single element, and bands wider than the matrix: 40 diagonals
// below in 18 rows, 70 above in 66 columns. Functions on a triangle use n for both sizes.
constexpr Shape shapes[] = {{0, 3, 1, 0}, {3, 0, 0, 1},   {1, 1, 0, 0},    {5, 3, 1, 0},
                            {7, 9, 2, 3}, {21, 10, 0, 4}, {18, 37, 40, 1}, {50, 66, 5, 70}};

// Parts that the function must not read hold NaN: the diagonal of a unit triangle, the imaginary one of a Hermitian
// matrix, a y that beta = 0 clears. Infinities and zeros on the diagonal show which lines are skipped.
template <class T>
Problem<T> make_problem(const Function<T>& f, const Shape& shape, T alpha, T beta, TransposeOption trans,
                        TriangleOption uplo, DiagonalOption diag, bool infinities)
{
    const bool triangle = f.checks_for('u'), unit = f.checks_for('d') && diag == UnitTriangular;
    const bool banded = f.storage == band || f.storage == diagonals;
    Problem<T> p{trans, uplo, diag, shape.m, shape.n, shape.below, shape.above, alpha, beta, {}, {}, {}};
    // These three steps depend on their order. The matrix becomes square first, then a full matrix
    // gets a band that covers every element, and last the side opposite the triangle is closed.
    // For the shape {7, 9, 2, 3}, a banded upper triangle ends as 9 by 9 with below 0 and above 3,
    // a lower one with below 2 and above 0.
    if (triangle) p.m = p.n;
    if (!banded) p.below = p.above = std::max(p.m, p.n);
    if (triangle) (p.upper() ? p.below : p.above) = 0;

    Numbers numbers;
    p.a.resize(p.m * p.n);
    for (Integer i = 0; i < p.m; ++i) {
        for (Integer j = 0; j < p.n; ++j) {
            // Elements outside the band or triangle are drawn as well; store() leaves them out of
            // the array, where NaN takes their place.
            T& a = p.at(i, j) = numbers.matrix_element<T>();
            // Off the diagonal, about one element in 16 becomes infinite if asked. Zero times
            // infinity is NaN, so a function that multiplies by a zero of x where the definition
            // skips it, or the reverse, gives a different result.
            if (i == j && unit) a = number<T>(not_a_number, not_a_number);
            else if (i == j && triangle && !f.checks_for('d')) a = number<T>(0.75, not_a_number);
            else if (infinities && numbers.next() % 16 == 0) a = number<T>(i == j ? 0.0 : infinity, 0.0);
        }
    }
    const bool transposed = f.checks_for('t') && trans != NoTranspose;
    const bool update = !f.checks_for('t');  // or a symmetric product, whose vectors are as long
    // An update adds x times y to A, so x has m elements and y has n. A product without
    // transposition takes x of length n and gives y of length m; transposition swaps them. For 7
    // by 9, x has 9 elements in a plain product but 7 in a transposed one or in a rank-one update.
    p.x.resize(update || transposed ? p.m : p.n);
    p.y.resize(update || transposed ? p.n : p.m);
    for (T& x : p.x) x = numbers.vector_element<T>();
    // With beta zero, functions that have a transpose option get a y of NaN: they must overwrite
    // it, as multiplying it by zero would keep the NaN.
    for (T& y : p.y) y = update || !(beta == T{}) ? numbers.vector_element<T>() : number<T>(not_a_number, 0.0);
    // An infinite last element meets the zeros of the other vector, which shows whether the update
    // skips them. The test for emptiness comes first because back() needs an element.
    if (infinities && update && !p.x.empty() && !p.y.empty()) p.x.back() = p.y.back() = number<T>(infinity, 0.0);
    return p;
}

// ---- Storage ----

// The arrays of a problem, with NaN wherever it has no element.
template <class T>
struct Arrays {
    std::vector<T> a, x, y;
    // least_ld is the smallest legal ld; expect_refusals goes one below it.
    Integer ld, least_ld;
};

// Index in the array of element (i, j), which must be a stored one.
template <class T>
std::ptrdiff_t position(const Function<T>& f, const Problem<T>& p, Integer ld, Integer i, Integer j)
{
    const bool upper = p.upper();
    switch (f.storage) {
        case rows:
            return i * ld + j;
        case columns:
            return i + j * ld;
        case band:
            // Each row holds its band only, with the diagonal in column p.below.
            return i * ld + p.below + j - i;
        case packed_rows:
            // The upper triangle row by row: row i starts after rows of n, n - 1, ... elements.
            // For n = 3, element (1, 2) is at 2 + 1 * 4 / 2 = 4. In the lower one, (2, 1) is at 3
            // + 1 = 4. The halved products are always even.
            return upper ? j + i * (2 * p.n - i - 1) / 2 : i * (i + 1) / 2 + j;
        case packed_columns:
            return upper ? i + j * (j + 1) / 2 : i + j * (2 * p.n - j - 1) / 2;
        default:
            // Each diagonal is a row of the array, indexed by column j. The main diagonal is row
            // p.above for an upper triangle and row 0 for a lower one.
            return (upper ? p.above + i - j : i - j) * ld + j;
    }
}

template <class T>
std::vector<T> spread(const std::vector<T>& v, Integer increment)
{
    // The extra element keeps the array non-empty for an empty vector and puts a NaN behind the
    // last element.
    const std::size_t step = std::abs(increment), n = v.size();
    std::vector<T> x(n * step + 1, number<T>(not_a_number, not_a_number));
    // A negative increment stores the vector backwards from the start of the array. With three
    // elements and increment -2, v[0] goes to index 4, v[1] to 2 and v[2] to 0.
    for (std::size_t k = 0; k < n; ++k) x[(increment > 0 ? k : n - 1 - k) * step] = v[k];
    return x;
}

// Lays out a problem as the function expects it. The tests use it twice, for the input and for the
// expected result, so both have the same layout and the same NaN in the gaps.
template <class T>
Arrays<T> store(const Function<T>& f, Problem<T>& p, Integer incx, Integer incy, Integer gap)
{
    // For diagonals a row must hold n columns, but ld may not be less than the width of the band
    // either. Packed storage has no ld, and its width only helps to size the array.
    const Integer width = f.storage == band      ? p.below + p.above + 1
                        : f.storage == columns   ? p.m
                        : f.storage == diagonals ? std::max(p.n, p.below + p.above + 1)
                                                 : p.n;
    // ld is at least 1 even for an empty matrix; gap adds unused elements to each row or column.
    Arrays<T> s{{}, spread(p.x, incx), spread(p.y, incy), std::max(1, width) + gap, std::max(1, width)};
    // The second factor is at least the number of rows, columns or diagonals, whichever the
    // storage lines up, so there is NaN behind the last element too and a stray write there shows.
    s.a.assign(s.ld * (p.m + p.n + p.below + p.above + 1), number<T>(not_a_number, not_a_number));
    for (Integer i = 0; i < p.m; ++i)
        for (Integer j = 0; j < p.n; ++j)
            if (p.stored(i, j)) s.a[position(f, p, s.ld, i, j)] = p.at(i, j);
    return s;
}

template <class T>
Arguments<T> arguments(const Problem<T>& p, Arrays<T>& s, Integer incx, Integer incy)
{
    // Positional: the order must follow the members of Arguments.
    return {p.trans, p.uplo, p.diag,     p.m,  p.n,        p.below, p.above,    std::max(p.below, p.above),
            p.alpha, p.beta, s.a.data(), s.ld, s.x.data(), incx,    s.y.data(), incy};
}

// Comparing bytes tells -0.0 from 0.0, which == would not. Any NaN matches any other, since their
// sign and payload are not part of the promise.
bool same(double a, double b) { return std::memcmp(&a, &b, sizeof a) == 0 || (a != a && b != b); }
bool same(Complex a, Complex b) { return same(a.re, b.re) && same(a.im, b.im); }
template <class T>
bool same(const std::vector<T>& a, const std::vector<T>& b)
{
    // The form with both ends also fails on different lengths.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](T a, T b) { return same(a, b); });
}
template <class T>
bool same(const Arrays<T>& a, const Arrays<T>& b)
{
    return same(a.a, b.a) && same(a.x, b.x) && same(a.y, b.y);
}

// ---- Tests ----

template <class T>
void expect_definition(const Function<T>& f)
{
    // Beyond plain values, these cover beta = 0, strides and reversed vectors, gaps and
    // infinities. With alpha 1e300 the product with 1e16 overflows, so it matters whether alpha
    // multiplies a term or the finished sum. The last two have alpha zero, once as -0.0, which
    // must count as zero as well.
    const struct {
        T alpha, beta;
        Integer incx, incy, gap;
        bool infinities;
    } settings[] = {{number<T>(1.0, 0.0), number<T>(1.0, 0.0), 1, 1, 0, false},
                    {number<T>(-1.0 / 3.0, 2.0), number<T>(0.0, 0.0), -1, 2, 2, false},
                    {number<T>(0.7, -0.1), number<T>(-0.3, 0.1), 3, -2, 1, true},
                    {number<T>(2.0, 1.0), number<T>(1.0, 0.0), 1, 1, 3, true},
                    {number<T>(1e300, 0.0), number<T>(1.0, 0.0), 1, 1, 0, false},
                    {number<T>(-0.0, 0.0), number<T>(0.5, 0.0), 1, 1, 0, false},
                    {number<T>(0.0, 0.0), number<T>(1.0, -0.0), 1, 1, 0, false}};
    // All options run for each function, even those it ignores: 8 shapes, 7 settings and 12
    // combinations of options make 672 problems each.
    for (const auto& shape : shapes)
        for (const auto& s : settings)
            for (TransposeOption trans : {NoTranspose, Transpose, ConjugateTranspose})
                for (TriangleOption uplo : {UpperTriangle, LowerTriangle})
                    for (DiagonalOption diag : {UnitTriangular, NotUnitTriangular}) {
                        Problem<T> p = make_problem(f, shape, s.alpha, s.beta, trans, uplo, diag, s.infinities);
                        // Must precede the definition, which overwrites p with the expected
                        // result.
                        Arrays<T> result = store(f, p, s.incx, s.incy, s.gap);
                        f.call(arguments(p, result, s.incx, s.incy));
                        f.definition(p);
                        // Compares all of a, x and y, so an input that was changed or a write into
                        // a gap fails as well. A failure leaves only this function; the calling
                        // loop goes on with the next one.
                        ASSERT_TRUE(same(result, store(f, p, s.incx, s.incy, s.gap)))
                            << f.name << " m " << shape.m << " n " << shape.n << " trans " << trans << " uplo " << uplo
                            << " diag " << diag << " setting " << &s - settings;
                    }
}

TEST(MatrixVector, EqualsItsDefinitionBitByBit)
{
    for (const auto& f : real_functions) expect_definition(f);
    for (const auto& f : complex_functions) expect_definition(f);
}

// Spoils the arguments from a position on: the first of them is reported, and nothing is written.
template <class T>
void expect_refusals(const Function<T>& f)
{
    const T one = number<T>(1.0, 0.0);
    // The sizes are legal and nonzero, so nothing but the spoiled arguments can cause a refusal.
    Problem<T> p = make_problem(f, {3, 3, 1, 1}, one, one, NoTranspose, UpperTriangle, NotUnitTriangular, false);
    const Arrays<T> before = store(f, p, 1, 1, 0);
    using A = Arguments<T>;
    const struct {
        char check;
        // One member pointer type serves all faults because the options have the same type as
        // Integer.
        Integer A::*argument;
        Integer illegal;
    } faults[] = {{'t', &A::trans, 4},  {'u', &A::uplo, 0},   {'d', &A::diag, 5},
                  {'m', &A::m, -1},     {'n', &A::n, -1},     {'k', &A::k, -1},
                  {'l', &A::below, -1}, {'h', &A::above, -1}, {'s', &A::ld, before.least_ld - 1},
                  {'x', &A::incx, 0},   {'y', &A::incy, 0}};

    // For "tmn..s.x..y" the first round spoils everything and expects argument 1; the second
    // leaves trans legal and expects 2; the last spoils only incy and expects 11.
    for (const char* first = f.checks; *first != '\0'; ++first) {
        if (*first == '.') continue;
        // A fresh copy, so that a write in one round cannot hide or cause a failure in the next.
        Arrays<T> s = before;
        A bad = arguments(p, s, 1, 1);
        // Searches from the current position on, so arguments before it stay legal.
        for (const auto& fault : faults)
            if (std::strchr(first, fault.check) != nullptr) bad.*fault.argument = fault.illegal;
        xel::test::expect_refusal(f.name, static_cast<int>(first - f.checks) + 1, f.is_worker(), [&] { f.call(bad); });
        EXPECT_TRUE(same(s, before)) << f.name;
    }
}

TEST(MatrixVector, ReportsTheFirstIllegalArgument)
{
    for (const auto& f : real_functions) expect_refusals(f);
    for (const auto& f : complex_functions) expect_refusals(f);
}

// The definitions above are our own reading; these results are known without them.
TEST(MatrixVector, SolvesUndoProducts)
{
    constexpr Integer n = 30;
    std::vector<double> a(n * n), ap, x(n, 1.0);
    std::vector<Complex> c(n * n), z(n, Complex{1.0, -2.0});
    for (Integer i = 0; i < n; ++i) {
        for (Integer j = 0; j < n; ++j) {
            // Not symmetric, so a mistaken transposition shows: a(0, 1) is 1/5 and a(1, 0) is 1/4.
            // The diagonal of 2 outweighs the single elements beside it, which keeps the solves
            // accurate.
            a[i * n + j] = i == j ? 2.0 : 1.0 / (3 + i + 2 * j);
            c[i * n + j] = {a[i * n + j], 0.5 * a[i * n + j]};
            // The lower triangle row by row, 465 elements. The packed calls below read the same
            // array as an upper or a lower triangle by columns. Those are different matrices, but
            // a product and its solve need only agree with each other.
            if (j <= i) ap.push_back(a[i * n + j]);
        }
    }
    for (TransposeOption trans : {NoTranspose, Transpose, ConjugateTranspose}) {
        for (TriangleOption uplo : {UpperTriangle, LowerTriangle}) {
            // Each product is undone at once by the solve with the same options. The vectors carry
            // on through all six rounds, so the rounding errors add up and an error in any pair
            // remains visible at the end.
            f06pfc(uplo, trans, NotUnitTriangular, n, a.data(), n, x.data(), 1);
            f06pjc(uplo, trans, NotUnitTriangular, n, a.data(), n, x.data(), 1);
            f06phf(uplo, trans, UnitTriangular, n, ap.data(), x.data(), 1);
            f06plf(uplo, trans, UnitTriangular, n, ap.data(), x.data(), 1);
            f06sfc(uplo, trans, NotUnitTriangular, n, c.data(), n, z.data(), 1);
            f06sjc(uplo, trans, NotUnitTriangular, n, c.data(), n, z.data(), 1);
        }
    }
    for (double value : x) EXPECT_NEAR(value, 1.0, 1e-13);
    for (Complex value : z) EXPECT_NEAR(std::hypot(value.re - 1.0, value.im + 2.0), 0.0, 1e-13);
}

TEST(MatrixVector, ConjugatesWhatTheOperationNames)
{
    const Complex one{1.0, 0.0}, zero{0.0, 0.0}, i{0.0, 1.0};
    // Exact comparison is fine because all values are small integers. Unlike same(), it takes -0.0
    // and 0.0 as equal.
    const auto expect = [](const char* what, Complex result, double re, double im) {
        EXPECT_EQ(result.re, re) << what;
        EXPECT_EQ(result.im, im) << what;
    };

    Complex y = zero;
    f06sac(ConjugateTranspose, 1, 1, one, &i, 1, &one, 1, zero, &y, 1);
    expect("conj(i)", y, 0.0, -1.0);

    // A = (0, i; -i, 0) from its upper triangle.
    const Complex hermitian[] = {zero, i, {9.0, 9.0}, zero}, x[] = {one, zero};
    // Needs no starting value: beta is zero, so the product must not read it.
    Complex product[2];
    // x selects the first column of A. Its second element must come from the conjugate of the i
    // above the diagonal, not from the stored 9 + 9i.
    f06scc(UpperTriangle, 2, one, hermitian, 2, x, 1, zero, product, 1);
    expect("(A x)_0", product[0], 0.0, 0.0);
    expect("(A x)_1", product[1], 0.0, -1.0);

    Complex a = zero;
    f06smc(1, 1, one, &i, 1, &i, 1, &a, 1);
    expect("i i", a, -1.0, 0.0);
    // Adds to the -1 left by the call before: i times conj(i) is 1, which brings a back to zero.
    f06snc(1, 1, one, &i, 1, &i, 1, &a, 1);
    expect("i i + i conj(i)", a, 0.0, 0.0);

    const Complex v{1.0, 1.0};
    // The imaginary part 5 on the diagonal must be dropped, since a Hermitian diagonal is real.
    a = {2.0, 5.0};
    f06spc(UpperTriangle, 1, 1.0, &v, 1, &a, 1);
    expect("2 + |1 + i|^2", a, 4.0, 0.0);
    // Starts from the 4 above. The two terms are conjugates of each other and add 2 Re(i - 1) =
    // -2, leaving 2.
    f06src(UpperTriangle, 1, i, &v, 1, &one, 1, &a, 1);
    expect("4 + 2 Re(i (1 + i))", a, 2.0, 0.0);
}

}  // namespace
