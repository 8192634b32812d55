// Matrix-matrix products, triangular solves and rank updates: every function against the definition that it promises,
// bit by bit and on every vector unit, and what it refuses.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <vector>

#include "frame/vector_unit.hpp"
#include "support/level3_reference.hpp"
#include "support/refusal.hpp"
#include "xel/internal/f06.h"

namespace {

using xel::MatrixView;
using xel::test::MatrixProblem;
namespace by_rows = xel::test::by_rows;
namespace by_columns = xel::test::by_columns;

// ---- The functions ----

enum Kind { general, symmetric, triangular, update };

// Joins a problem with the strides of its arrays, and hands each function its arguments in the
// form it takes: options as numbers or as words, arrays as pointers to their first element. The
// calls in the tables below are written with these accessors.
template <class T>
struct Arguments : MatrixProblem<T> {
    Integer lda, ldb, ldc;

    // An option as the word that its letter begins; the illegal one has a letter of no role.
    static const char* letter(Integer option)
    {
        // Indexed by the option's number, so the order must match the constants, and only 0 to 9
        // may be asked for. A spoilt option lands on a word that doesn't fit its role: side 7
        // gives N, uplo 0 gives a question mark.
        static const char* const words[] = {"?", "No", "t", "Conjugate", "Upper", "lower", "u", "N", "left", "R"};
        return words[option];
    }
    const char* x() const { return letter(this->transa); }
    const char* y() const { return letter(this->transb); }
    const char* u() const { return letter(this->uplo); }
    const char* d() const { return letter(this->diag); }
    const char* s() const { return letter(this->side); }
    T* at() const { return this->a.first; }
    T* bt() const { return this->b.first; }
    T* ct() const { return this->c.first; }
};

// One function under test: how it is called, what it refuses, and the definition that gives the
// expected result. by_columns() and is_worker() read the name, so a new entry in the tables needs
// a name of the same pattern.
template <class T>
struct Function {
    const char* name;    // as it reports itself
    // In suxdmn..a.b the letter a stands at place 9 and b at 11, and these are the numbers that a
    // refusal reports. h and z are transpose options that refuse Transpose and ConjugateTranspose
    // respectively.
    const char* checks;  // what it checks at each position of its argument list; dots for the rest
    Kind kind;
    // Both work in place on the arrays that the views refer to. The definition uses the views,
    // call uses pointers and strides.
    void (*definition)(MatrixProblem<T>&);
    void (*call)(const Arguments<T>&);

    bool checks_for(char argument) const { return std::strchr(checks, argument) != nullptr; }
    // f06yaf/dgemm has an f before the slash and works by columns, f06yac/dgemm has a c and works
    // by rows. Names with a capital F are settled first.
    bool by_columns() const { return is_worker() || std::strchr(name, '/')[-1] == 'f'; }
    bool is_worker() const { return name[0] == 'F'; }
};

// The real row-major functions compute the transposed problem by columns.
template <Kind kind, void (*definition)(MatrixProblem<double>&)>
void transposed(MatrixProblem<double>& p)
{
    // This copies the views, not the elements, so what the definition writes through q.c appears
    // in p.c.
    MatrixProblem<double> q = p;
    // The transpose of C = A B is C' = B' A', so A moves to the other side, and its upper triangle
    // becomes the lower one of the transposed view.
    q.side = p.left() ? RightSide : LeftSide;
    q.uplo = p.upper() ? LowerTriangle : UpperTriangle;
    q.a = p.a.transposed();
    q.b = p.b.transposed();
    q.c = p.c.transposed();
    // The result of a rank update is square, so the sizes stay, but A A' takes the form A' A when
    // A is seen transposed. In the other kinds an m by n matrix becomes n by m.
    if (kind == update) q.transa = p.plain() ? Transpose : NoTranspose;
    else std::swap(q.m, q.n);
    definition(q);
}
void general_by_columns(MatrixProblem<double>& p)
{
    // C' = op(B)' op(A)', so the factors, their options and the sizes m and n change places. k
    // stays, being the inner dimension.
    MatrixProblem<double> q{p.side,  p.uplo, p.transb,         p.transa,         p.diag,          p.n, p.m, p.k,
                            p.alpha, p.beta, p.b.transposed(), p.a.transposed(), p.c.transposed()};
    by_rows::general_product(q);
}

// clang-format off
const Function<double> real_functions[] = {
    {"f06yac/dgemm", "xymnk..a.b..c", general, by_rows::general_product,
     [](auto& p) { f06yac(p.transa, p.transb, p.m, p.n, p.k, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta, p.ct(), p.ldc); }},
    {"f06yaf/dgemm", "xymnk..a.b..c", general, general_by_columns,
     [](auto& p) { f06yaf(p.x(), p.y(), p.m, p.n, p.k, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta, p.ct(), p.ldc); }},
    {"F06YAF/DGEMM ", "xymnk..a.b..c", general, general_by_columns,
     [](auto& p) { f06yaf_f(p.x(), p.y(), p.m, p.n, p.k, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta, p.ct(), p.ldc, 1, 1); }},
    {"f06ycc/dsymm", "sumn..a.b..c", symmetric, transposed<symmetric, by_columns::symmetric_product>,
     [](auto& p) { f06ycc(p.side, p.uplo, p.m, p.n, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta, p.ct(), p.ldc); }},
    {"f06yfc/dtrmm", "suxdmn..a.b", triangular, transposed<triangular, by_columns::triangular_product>,
     [](auto& p) { f06yfc(p.side, p.uplo, p.transa, p.diag, p.m, p.n, p.alpha, p.at(), p.lda, p.bt(), p.ldb); }},
    {"F06YFF/DTRMM ", "suxdmn..a.b", triangular, by_columns::triangular_product,
     [](auto& p) { f06yff_f(p.s(), p.u(), p.x(), p.d(), p.m, p.n, p.alpha, p.at(), p.lda, p.bt(), p.ldb, 1, 1, 1, 1); }},
    {"f06yjc/dtrsm", "suxdmn..a.b", triangular, transposed<triangular, by_columns::triangular_solve>,
     [](auto& p) { f06yjc(p.side, p.uplo, p.transa, p.diag, p.m, p.n, p.alpha, p.at(), p.lda, p.bt(), p.ldb); }},
    {"f06yjf/dtrsm", "suxdmn..a.b", triangular, by_columns::triangular_solve,
     [](auto& p) { f06yjf(p.s(), p.u(), p.x(), p.d(), p.m, p.n, p.alpha, p.at(), p.lda, p.bt(), p.ldb); }},
    {"F06YJF/DTRSM ", "suxdmn..a.b", triangular, by_columns::triangular_solve,
     [](auto& p) { f06yjf_f(p.s(), p.u(), p.x(), p.d(), p.m, p.n, p.alpha, p.at(), p.lda, p.bt(), p.ldb, 1, 1, 1, 1); }},
    {"f06ypc/dsyrk", "uxnk..a..c", update, transposed<update, by_columns::rank_update<false>>,
     [](auto& p) { f06ypc(p.uplo, p.transa, p.n, p.k, p.alpha, p.at(), p.lda, p.beta, p.ct(), p.ldc); }},
    {"F06YPF/DSYRK ", "uxnk..a..c", update, by_columns::rank_update<false>,
     [](auto& p) { f06ypf_f(p.u(), p.x(), p.n, p.k, p.alpha, p.at(), p.lda, p.beta, p.ct(), p.ldc, 1, 1); }},
    {"f06yrc/dsyr2k", "uxnk..a.b..c", update, transposed<update, by_columns::rank_update<true>>,
     [](auto& p) { f06yrc(p.uplo, p.transa, p.n, p.k, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta, p.ct(), p.ldc); }},
    {"F06YRF/DSYR2K", "uxnk..a.b..c", update, by_columns::rank_update<true>,
     [](auto& p) { f06yrf_f(p.u(), p.x(), p.n, p.k, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta, p.ct(), p.ldc, 1, 1); }},
};
// These are compared with definitions by rows directly. zherk takes alpha and beta as real
// numbers, zher2k beta alone, so there the real parts are passed.
const Function<Complex> complex_functions[] = {
    {"f06zac/zgemm", "xymnk..a.b..c", general, by_rows::general_product,
     [](auto& p) { f06zac(p.transa, p.transb, p.m, p.n, p.k, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta, p.ct(), p.ldc); }},
    {"f06zcc/zhemm", "sumn..a.b..c", symmetric, by_rows::symmetric_product<true>,
     [](auto& p) { f06zcc(p.side, p.uplo, p.m, p.n, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta, p.ct(), p.ldc); }},
    {"f06ztc/zsymm", "sumn..a.b..c", symmetric, by_rows::symmetric_product<false>,
     [](auto& p) { f06ztc(p.side, p.uplo, p.m, p.n, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta, p.ct(), p.ldc); }},
    {"f06zfc/ztrmm", "suxdmn..a.b", triangular, by_rows::triangular_product,
     [](auto& p) { f06zfc(p.side, p.uplo, p.transa, p.diag, p.m, p.n, p.alpha, p.at(), p.lda, p.bt(), p.ldb); }},
    {"f06zjc/ztrsm", "suxdmn..a.b", triangular, by_rows::triangular_solve,
     [](auto& p) { f06zjc(p.side, p.uplo, p.transa, p.diag, p.m, p.n, p.alpha, p.at(), p.lda, p.bt(), p.ldb); }},
    {"f06zpc/zherk", "uhnk..a..c", update, by_rows::rank_update<true, false>,
     [](auto& p) { f06zpc(p.uplo, p.transa, p.n, p.k, p.alpha.re, p.at(), p.lda, p.beta.re, p.ct(), p.ldc); }},
    {"f06zrc/zher2k", "uhnk..a.b..c", update, by_rows::rank_update<true, true>,
     [](auto& p) { f06zrc(p.uplo, p.transa, p.n, p.k, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta.re, p.ct(), p.ldc); }},
    {"f06zuc/zsyrk", "uznk..a..c", update, by_rows::rank_update<false, false>,
     [](auto& p) { f06zuc(p.uplo, p.transa, p.n, p.k, p.alpha, p.at(), p.lda, p.beta, p.ct(), p.ldc); }},
    {"f06zwc/zsyr2k", "uznk..a.b..c", update, by_rows::rank_update<false, true>,
     [](auto& p) { f06zwc(p.uplo, p.transa, p.n, p.k, p.alpha, p.at(), p.lda, p.bt(), p.ldb, p.beta, p.ct(), p.ldc); }},
};
// clang-format on

// ---- Problems ----

constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
constexpr double infinity = std::numeric_limits<double>::infinity();

template <class T>
T number(double value, double other)
{
    if constexpr (std::is_same_v<T, Complex>) return {value, other};
    else return value;
}

// Numbers without a pattern, whose sums depend on the order of their terms.
class Numbers {
public:
    // In doubles 1e16 + 1 - 1e16 is 0, but 1e16 - 1e16 + 1 is 1. Sums of these numbers change with
    // the order of their terms, so a comparison of bits finds a changed order.
    template <class T>
    T any()
    {
        static constexpr double values[] = {1e16, 1.0, -1e16, 3.0, 0.7, -1.0 / 3.0, -1.0, 1e-3};
        return number<T>(values[next() % 8], values[next() % 8]);
    }
    // The first part lies between 0.5 and 1.499, the second between -0.5 and 0.499; fill mixes
    // zeros and infinities in where they are wanted.
    template <class T>
    T modest()
    {
        return number<T>(0.5 + next() % 1000 * 1e-3, next() % 1000 * 1e-3 - 0.5);
    }
    // Unsigned arithmetic wraps around, which a generator of this kind relies on. The shift drops
    // the low bits, whose patterns repeat soonest.
    unsigned next() { return (state_ = state_ * 1664525u + 1013904223u) >> 16; }

private:
    // The fixed start gives the same arrays for the same problem, since make_arrays begins with
    // its own Numbers at each call.
    unsigned state_ = 1;
};

enum class Data { finite, with_zeros, with_infinities };

// The three arrays, with NaN wherever nothing may be read.
template <class T>
struct Arrays {
    std::vector<T> a, b, c;
    Integer lda, ldb, ldc;                    // between the lines
    Integer least_lda, least_ldb, least_ldc;  // the least that the function accepts
};

template <class T>
void fill(std::vector<T>& array, Integer& stride, Integer& least, bool by_columns, Integer rows, Integer columns,
          Numbers& numbers, Data data)
{
    // A line is a column or a row, depending on the order. For an empty matrix the least stride is
    // still 1.
    least = std::max(1, by_columns ? rows : columns);
    // Three entries between the lines stay NaN. By columns, 7 rows and 5 columns give a least
    // stride of 7, a stride of 10 and 51 elements; the extra one at the end keeps the array from
    // being empty when the matrix is.
    stride = least + 3;
    array.assign(std::size_t(stride) * (by_columns ? columns : rows) + 1, number<T>(not_a_number, not_a_number));
    for (Integer i = 0; i < rows; ++i)
        for (Integer j = 0; j < columns; ++j) {
            T& x = array[by_columns ? i + std::size_t(j) * stride : j + std::size_t(i) * stride];
            x = data == Data::finite ? numbers.any<T>() : numbers.modest<T>();
            if (data == Data::finite) continue;
            // On average 12 of 64 elements become zero, half of them negative, and one becomes
            // infinite if that is asked for. A shortcut that skips zeros then shows, because 0
            // times infinity is NaN.
            const unsigned dice = numbers.next() % 64;
            if (dice < 12) x = number<T>(dice < 6 ? 0.0 : -0.0, 0.0);
            else if (data == Data::with_infinities && dice == 12) x = number<T>(infinity, 0.0);
        }
}

template <class T>
Arrays<T> make_arrays(const Function<T>& f, const MatrixProblem<T>& p, Data data)
{
    Numbers numbers;
    Arrays<T> s;
    // A symmetric or triangular A has the order of the side of B it stands on. Otherwise op(A) is
    // rows by k, so A itself is k by rows if it is transposed; for an update, rows is n.
    const Integer order = p.left() ? p.m : p.n, rows = f.kind == update ? p.n : p.m;
    const bool square = f.kind == symmetric || f.kind == triangular, columns = f.by_columns();
    const Integer a_rows = square ? order : p.plain() ? rows : p.k, a_columns = square ? order : p.plain() ? p.k : rows;
    const bool b_plain = p.transb == NoTranspose;
    fill(s.a, s.lda, s.least_lda, columns, a_rows, a_columns, numbers, data);
    // op(B) must be k by n in a product. In an update B has the shape of A, and elsewhere it is m
    // by n.
    if (f.kind == general)
        fill(s.b, s.ldb, s.least_ldb, columns, b_plain ? p.k : p.n, b_plain ? p.n : p.k, numbers, data);
    else if (f.kind == update) fill(s.b, s.ldb, s.least_ldb, columns, a_rows, a_columns, numbers, data);
    else fill(s.b, s.ldb, s.least_ldb, columns, p.m, p.n, numbers, data);
    // Made even for the triangular kind, whose functions take no C, so that its view is valid;
    // there it must come back unchanged.
    fill(s.c, s.ldc, s.least_ldc, columns, rows, p.n, numbers, data);
    return s;
}

template <class T>
MatrixView<T> view(const Function<T>& f, std::vector<T>& array, Integer stride)
{
    return f.by_columns() ? MatrixView<T>{array.data(), 1, stride} : MatrixView<T>{array.data(), stride, 1};
}

// Hides what the function must not read: the other triangle and the diagonal of a unit one, the imaginary diagonal of a
// Hermitian matrix, and a result that beta = 0 clears.
template <class T>
void hide(const Function<T>& f, const MatrixProblem<T>& p)
{
    const T hidden = number<T>(not_a_number, not_a_number);
    const bool hermitian = std::strstr(f.name, "/zhe") != nullptr;
    // Writes through the views into the arrays, though p itself is const.
    const auto hide_triangle = [&](const MatrixView<T>& x, Integer order) {
        for (Integer i = 0; i < order; ++i) {
            for (Integer j = 0; j < order; ++j)
                if (p.upper() ? j < i : j > i) x(i, j) = hidden;
            if constexpr (std::is_same_v<T, Complex>)
                if (hermitian) x(i, i).im = not_a_number;
            if (f.kind == triangular && p.unit()) x(i, i) = hidden;
        }
    };
    const Integer order = p.left() ? p.m : p.n;
    if (f.kind == symmetric || f.kind == triangular) hide_triangle(p.a, order);
    // With beta = 1 the other triangle keeps its numbers, so that a change to them shows; on a
    // NaN, scaling would leave no trace.
    if (f.kind == update && !(p.beta == number<T>(1.0, 0.0))) hide_triangle(p.c, p.n);
    // beta = 0 means that C is set, not scaled: 0 times NaN would be NaN, and the comparison would
    // find it.
    if (f.kind != triangular && p.beta == T{})
        for (Integer i = 0; i < (f.kind == update ? p.n : p.m); ++i)
            for (Integer j = 0; j < p.n; ++j) p.c(i, j) = hidden;
}

// Bits are compared, so 0.0 and -0.0 differ, but two NaN are equal whatever their bits.
bool same(double a, double b) { return std::memcmp(&a, &b, sizeof a) == 0 || (a != a && b != b); }
bool same(Complex a, Complex b) { return same(a.re, b.re) && same(a.im, b.im); }
template <class T>
bool same(const Arrays<T>& a, const Arrays<T>& b)
{
    // Whole arrays are compared, with the NaN between the lines and with all three matrices, so a
    // number written outside the result is found as well.
    const auto equal = [](const std::vector<T>& x, const std::vector<T>& y) {
        return std::equal(x.begin(), x.end(), y.begin(), y.end(), [](T x, T y) { return same(x, y); });
    };
    return equal(a.a, b.a) && equal(a.b, b.b) && equal(a.c, b.c);
}

// The views point into s, which must outlive them and keep its size; each copy of the arrays needs
// a call of its own.
template <class T>
Arguments<T> arguments(const Function<T>& f, const MatrixProblem<T>& p, Arrays<T>& s)
{
    Arguments<T> result{p, s.lda, s.ldb, s.ldc};
    result.a = view(f, s.a, s.lda);
    result.b = view(f, s.b, s.ldb);
    result.c = view(f, s.c, s.ldc);
    return result;
}

// ---- Tests ----

// Chooses a vector unit for a while.
struct VectorUnit {
    // The destructor sets the width to 0, not to what it was, so these don't nest. It runs even
    // when an ASSERT leaves the function early.
    explicit VectorUnit(int width) { xel::chosen_vector_width = width; }
    ~VectorUnit() { xel::chosen_vector_width = 0; }
};

template <class T>
void expect_definition(const Function<T>& f, const MatrixProblem<T>& p, Data data)
{
    // The order of steps matters: hide first, then keep a copy as the input for each width, and
    // only then let the definition overwrite expected.
    Arrays<T> expected = make_arrays(f, p, data);
    hide(f, arguments(f, p, expected));
    // An ASSERT leaves this function but not the loops around it, so the cases after a failure end
    // here.
    if (testing::Test::HasFatalFailure()) return;
    const Arrays<T> given = expected;
    Arguments<T> defined = arguments(f, p, expected);
    f.definition(defined);
    for (int width : {8, 4, 2}) {
        const VectorUnit unit(width);
        Arrays<T> result = given;
        f.call(arguments(f, p, result));
        ASSERT_TRUE(same(result, expected))
            << f.name << " side " << p.side << " uplo " << p.uplo << " trans " << p.transa << ' ' << p.transb
            << " diag " << p.diag << " m " << p.m << " n " << p.n << " k " << p.k << " alpha "
            << *reinterpret_cast<const double*>(&p.alpha) << " data " << int(data) << " vectors " << width;
    }
}

template <class T>
void expect_definition(const Function<T>& f)
{
    // The last ones reach beyond each kind of block.
    constexpr Integer sizes[][3] = {{0, 3, 2},  {3, 0, 2},    {3, 4, 0},    {1, 1, 1},     {2, 3, 4},    {7, 5, 9},
                                    {9, 16, 8}, {33, 17, 40}, {14, 50, 20}, {70, 66, 200}, {150, 20, 5}, {5, 270, 4}};
    // Covers alpha and beta of 0 and 1, which invite shortcuts, and an infinite alpha, which gives
    // NaN with the zeros in the data.
    const struct {
        T alpha, beta;
        Data data;
    } settings[] = {{number<T>(1.0, 0.0), number<T>(1.0, 0.0), Data::finite},
                    {number<T>(-0.7, 0.3), number<T>(0.0, 0.0), Data::with_zeros},
                    {number<T>(1.0, 0.0), number<T>(-0.3, 0.1), Data::with_infinities},
                    {number<T>(0.0, 0.0), number<T>(0.5, 0.0), Data::finite},
                    {number<T>(infinity, 0.0), number<T>(1.0, 0.0), Data::with_zeros}};
    // An option that the function doesn't take gets its first value alone, so that the same case
    // isn't run again.
    const auto choices = [&](char argument, std::initializer_list<Integer> all) {
        return f.checks_for(argument) ? std::vector<Integer>(all) : std::vector<Integer>{*all.begin()};
    };
    const std::vector<Integer> transa = f.checks_for('h') ? std::vector<Integer>{NoTranspose, ConjugateTranspose}
                                      : f.checks_for('z') ? std::vector<Integer>{NoTranspose, Transpose}
                                                          : choices('x', {NoTranspose, Transpose, ConjugateTranspose});
    for (const auto& [m, n, k] : sizes)
        for (const auto& [alpha, beta, data] : settings)
            for (Integer side : choices('s', {LeftSide, RightSide}))
                for (Integer uplo : choices('u', {UpperTriangle, LowerTriangle}))
                    for (Integer trans : transa)
                        for (Integer transb : choices('y', {NoTranspose, Transpose, ConjugateTranspose}))
                            for (Integer diag : choices('d', {NotUnitTriangular, UnitTriangular}))
                                expect_definition(
                                    f, {side, uplo, trans, transb, diag, m, n, k, alpha, beta, {}, {}, {}}, data);
}

TEST(MatrixMatrix, EqualsItsDefinitionBitByBitOnEveryVectorUnit)
{
    for (const auto& f : real_functions) expect_definition(f);
    for (const auto& f : complex_functions) expect_definition(f);
}

// An upper triangle is solved row after row, in panels that get narrower until none fits.
template <class T>
void expect_long_solution(const Function<T>& f)
{
    for (Integer order : {1100, 2100, 4200}) {
        for (SideOption side : {LeftSide, RightSide}) {
            // X A' = B is the same as A X' = B', so both sides come down to a system with a plain
            // upper triangle and 9 right-hand sides.
            const bool left = side == LeftSide;
            MatrixProblem<T> p{side,
                               UpperTriangle,
                               left ? NoTranspose : Transpose,
                               NoTranspose,
                               UnitTriangular,
                               left ? order : 9,
                               left ? 9 : order,
                               0,
                               number<T>(1.0, 0.0),
                               {},
                               {},
                               {},
                               {}};
            // Dividing A by the order keeps its real entries below 1.5 / order, so over all the
            // steps a real solution grows by a factor of no more than about e to the power 1.5, or
            // 4.5.
            Arrays<T> expected = make_arrays(f, p, Data::with_zeros);
            // Far from overflow.
            for (T& x : expected.a) x *= 1.0 / order;
            Arrays<T> result = expected;
            Arguments<T> defined = arguments(f, p, expected);
            f.definition(defined);
            f.call(arguments(f, p, result));
            EXPECT_TRUE(same(result, expected)) << f.name << " order " << order << " side " << side;
        }
    }
}

TEST(MatrixMatrix, SolvesWithLargeTriangles)
{
    for (const auto& f : real_functions)
        if (std::strcmp(f.name, "f06yjc/dtrsm") == 0) expect_long_solution(f);
    for (const auto& f : complex_functions)
        if (std::strcmp(f.name, "f06zjc/ztrsm") == 0) expect_long_solution(f);
}

// Spoils the arguments from a position on: the first of them is reported, and nothing is written.
template <class T>
void expect_refusals(const Function<T>& f)
{
    const T one = number<T>(1.0, 0.0);
    const MatrixProblem<T> p{
        LeftSide, UpperTriangle, NoTranspose, NoTranspose, NotUnitTriangular, 3, 3, 3, one, one, {}, {}, {}};
    const int length = static_cast<int>(std::strlen(f.checks));
    // The arguments before first are right and the checked ones from there on are wrong, so the
    // function has to check in the order of its list. With uxnk..a..c and first = 6 both strides
    // are spoilt, and 7 must be reported, not 10.
    for (int first = 0; first < length; ++first) {
        if (f.checks[first] == '.') continue;
        Arrays<T> s = make_arrays(f, p, Data::finite);
        const Arrays<T> before = s;
        Arguments<T> bad = arguments(f, p, s);
        for (int i = first; i < length; ++i) {
            switch (f.checks[i]) {
                case 's':
                    bad.side = 7;
                    break;
                case 'u':
                    bad.uplo = 0;
                    break;
                case 'x':
                    bad.transa = 4;
                    break;
                case 'h':
                    // Legal for other functions, but a Hermitian update takes only NoTranspose and
                    // ConjugateTranspose.
                    bad.transa = Transpose;
                    break;
                case 'z':
                    bad.transa = ConjugateTranspose;
                    break;
                case 'y':
                    bad.transb = 0;
                    break;
                case 'd':
                    bad.diag = 5;
                    break;
                case 'm':
                    bad.m = -1;
                    break;
                case 'n':
                    bad.n = -1;
                    break;
                case 'k':
                    bad.k = -1;
                    break;
                case 'a':
                    bad.lda = s.least_lda - 1;
                    break;
                case 'b':
                    bad.ldb = s.least_ldb - 1;
                    break;
                case 'c':
                    bad.ldc = s.least_ldc - 1;
                    break;
            }
        }
        xel::test::expect_refusal(f.name, first + 1, f.is_worker(), [&] { f.call(bad); });
        // Numbers and NaN are all as before, so the refusal came before anything was written.
        EXPECT_TRUE(same(s, before)) << f.name;
    }
}

TEST(MatrixMatrix, ReportsTheFirstIllegalArgument)
{
    for (const auto& f : real_functions) expect_refusals(f);
    for (const auto& f : complex_functions) expect_refusals(f);
}

}  // namespace
