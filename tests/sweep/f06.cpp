/*
 * Calls the f06 functions group by group: vectors, scalars and rotations, matrix with vector,
 * matrix with matrix, and lastly copies, norms and rotation sequences. The inputs are made from
 * order() and reused by real and complex functions alike, with 1.3 and 0.7 as real factors and z
 * and w as complex ones. Loops run through the options for side, triangle and transposition, so
 * one line can stand for several calls.
 */
#include "xel/f06.h"

#include "sweep/sweep.hpp"

SWEEP("f06")
{
    const Integer n = order(), m = n + 3;
    // The value rows equals ld, but it goes only to the last group, whose functions refuse
    // nothing; the groups before it that take a stride of n are given ld.
    const auto one = trusted(1), rows = trusted(n);
    const Extent ld = extent(n);
    const Values x = numbers(n), y = numbers(n), longer = numbers(m);
    const Complex z{1.3, 0.7}, w{0.4, -2.1};

    // Vectors.
    CALL(f06dbc, extent(n), 7, out(n), one);
    CALL(f06dfc, extent(n), x, one, out(n), one);
    CALL(f06eac, extent(n), x, one, y, one);
    CALL(f06ecc, extent(n), 1.3, x, one, y, one);
    CALL(f06edc, extent(n), 1.3, x, one);
    CALL(f06efc, extent(n), x, one, out(n), one);
    CALL(f06egc, extent(n), x, one, y, one);
    CALL(f06ejc, extent(n), x, one);
    CALL(f06ekc, extent(n), x, one);
    // The squares of 0.6 and 0.8 are 0.36 and 0.64 and add up to 1, as a cosine and sine must for
    // a true rotation.
    CALL(f06epc, extent(n), x, one, y, one, 0.6, 0.8);
    CALL(f06fbc, extent(n), 1.3, out(n), one);
    CALL(f06fcc, extent(n), x, one, y, one);
    CALL(f06fdc, extent(n), 1.3, x, one, out(n), one);
    CALL(f06fgc, extent(n), x, one);
    CALL(f06fjc, extent(n), x, one, 1.3, 0.7);
    CALL(f06flc, extent(n), x, one, out(), out());
    CALL(f06fpc, extent(n), x, one, y, one, 0.6, 0.8);
    CALL(f06jlc, extent(n), x, one);
    CALL(f06klc, extent(n), x, one, 0.3);
    CALL(f06gbc, extent(n), x, one, y, one);
    CALL(f06gcc, extent(n), z, x, one, y, one);
    CALL(f06gdc, extent(n), z, x, one);
    CALL(f06jdc, extent(n), 1.3, x, one);
    CALL(f06gfc, extent(n), x, one, out(n), one);
    CALL(f06ggc, extent(n), x, one, y, one);
    CALL(f06hbc, extent(n), z, out(n), one);
    CALL(f06hgc, extent(n), x, one);
    CALL(f06jjc, extent(n), x, one);
    CALL(f06jkc, extent(n), x, one);
    CALL(f06jmc, extent(n), x, one);
    CALL(f06kfc, extent(n), x, one, out(n), one);
    CALL(f06kjc, extent(n), x, one, 1.3, 0.7);

    // Scalars, rotations and reflections.
    CALL(f06blc, 1.3, 0.7, out());
    CALL(f06clc, 1.3, 0.7, 0.4, -2.1, out());
    CALL(f06bmc, 1.3, 0.7);
    CALL(f06bnc, 1.3, 0.7);
    CALL(f06aac, 1.3, 0.7, out(), out());
    CALL(f06bac, 1.3, 0.7, out(), out());
    CALL(f06cac, 1.3, 0.7, out(), out());
    CALL(f06bcc, 1.3, out(), out());
    CALL(f06ccc, z, out(), out());
    CALL(f06fqc, VariablePivot, BackwardSequence, extent(n), 1.3, x, one, out(n), out(n));
    CALL(f06hqc, FixedPivot, ForwardSequence, extent(n), 1.3, x, one, out(n), out(n));
    CALL(f06hpc, extent(n), x, one, y, one, z, w);
    CALL(f06frc, extent(n), 1.3, x, one, 0.0, out());
    CALL(f06ftc, extent(n), 1.3, x, one, 0.7, y, one);
    CALL(f06fsc, extent(n), 1.3, x, one, 0.0, out());
    CALL(f06fuc, extent(n), x, one, 0.7, 1.3, y, one);
    CALL(f06hrc, extent(n), 1.3, x, one, 0.0, out());

    // Matrix and vector. A band has two diagonals on each side.
    const Values a = general(n, n), tall = general(m, n), packed = numbers(n * (n + 1) / 2);
    // Each row of a band holds its diagonals side by side: two below, the main one and two above
    // make 5 columns, and a triangular band with two beside the main one makes 3. These are the
    // extents passed with them, so they change along with the 2 in the calls.
    const Values band = general(m, 5), triangular_band = general(n, 3);
    // Runs the given calls for the four pairs of triangle and transposition, the upper triangle
    // first. The callback must accept both values even where a call inside uses just one of them.
    const auto each_system = [&](auto run) {
        for (const Integer uplo : {UpperTriangle, LowerTriangle})
            for (const Integer trans : {NoTranspose, ConjugateTranspose}) run(uplo, trans);
    };
    for (const Integer trans : {NoTranspose, ConjugateTranspose}) {
        // With an m by n matrix the input vector has n elements and the result m; transposing
        // swaps them. For n = 4 and m = 7, the plain product reads 4 and updates 7, the transposed
        // one reads 7 and updates 4. Within this loop the name out means that vector and hides the
        // out(...) that makes result arrays elsewhere.
        const Values &in = trans == NoTranspose ? x : longer, &out = trans == NoTranspose ? longer : x;
        CALL(f06pac, trans, extent(m), n, 1.3, tall, ld, in, one, 0.7, out, one);
        CALL(f06sac, trans, extent(m), n, z, tall, ld, in, one, w, out, one);
        CALL(f06pbc, trans, extent(m), extent(n), 2, 2, 1.3, band, extent(5), in, one, 0.7, out, one);
        CALL(f06sbc, trans, extent(m), extent(n), 2, 2, z, band, extent(5), in, one, w, out, one);
    }
    each_system([&](Integer uplo, Integer trans) {
        CALL(f06pcc, uplo, n, 1.3, a, ld, x, one, 0.7, y, one);
        CALL(f06pdc, uplo, extent(n), 2, 1.3, triangular_band, extent(3), x, one, 0.7, y, one);
        // Packed storage keeps one triangle without gaps, n * (n + 1) / 2 numbers, which is 10 for
        // n = 4. No stride is passed with it.
        CALL(f06pec, uplo, extent(n), 1.3, packed, x, one, 0.7, y, one);
        CALL(f06scc, uplo, n, z, a, ld, x, one, w, y, one);
        CALL(f06sdc, uplo, extent(n), 2, z, triangular_band, extent(3), x, one, w, y, one);
        CALL(f06sec, uplo, extent(n), z, packed, x, one, w, y, one);
        CALL(f06pfc, uplo, trans, NotUnitTriangular, n, a, ld, x, one);
        CALL(f06pgc, uplo, trans, NotUnitTriangular, extent(n), 2, triangular_band, extent(3), x, one);
        CALL(f06phc, uplo, trans, NotUnitTriangular, extent(n), packed, x, one);
        // UnitTriangular has the diagonal taken as ones whatever the matrix holds, so these three
        // cover the setting that the other triangular calls leave out.
        CALL(f06sfc, uplo, trans, UnitTriangular, n, a, ld, x, one);
        CALL(f06sgc, uplo, trans, UnitTriangular, extent(n), 2, triangular_band, extent(3), x, one);
        CALL(f06shc, uplo, trans, UnitTriangular, extent(n), packed, x, one);
        CALL(f06pjc, uplo, trans, NotUnitTriangular, n, a, ld, x, one);
        CALL(f06pkc, uplo, trans, NotUnitTriangular, extent(n), 2, triangular_band, extent(3), x, one);
        CALL(f06plc, uplo, trans, NotUnitTriangular, extent(n), packed, x, one);
        CALL(f06sjc, uplo, trans, NotUnitTriangular, n, a, ld, x, one);
        CALL(f06skc, uplo, trans, NotUnitTriangular, extent(n), 2, triangular_band, extent(3), x, one);
        CALL(f06slc, uplo, trans, NotUnitTriangular, extent(n), packed, x, one);
    });
    // The update adds a column times a row, so the vector of m elements comes first and the one of
    // n second, to fit the m rows and n columns of tall.
    CALL(f06pmc, extent(m), n, 1.3, longer, one, x, one, tall, ld);
    CALL(f06smc, extent(m), n, z, longer, one, x, one, tall, ld);
    CALL(f06snc, extent(m), n, z, longer, one, x, one, tall, ld);
    for (const Integer uplo : {UpperTriangle, LowerTriangle}) {
        CALL(f06ppc, uplo, n, 1.3, x, one, a, ld);
        CALL(f06pqc, uplo, extent(n), 1.3, x, one, packed);
        // The factor is real although the matrix is complex: x times its own conjugate transpose
        // stays Hermitian only under a real factor. The update with two vectors, f06src, can take
        // the complex z, as it adds the conjugate transpose of its first product.
        CALL(f06spc, uplo, n, 1.3, x, one, a, ld);
        CALL(f06sqc, uplo, extent(n), 1.3, x, one, packed);
        CALL(f06prc, uplo, n, 1.3, x, one, y, one, a, ld);
        CALL(f06psc, uplo, extent(n), 1.3, x, one, y, one, packed);
        CALL(f06src, uplo, n, z, x, one, y, one, a, ld);
        CALL(f06ssc, uplo, extent(n), z, x, one, y, one, packed);
    }

    // Matrix and matrix.
    const Values b = general(n, n), c = definite(n);
    // All matrices here are n by n, so the sizes and the stride ld fit whichever way b is
    // transposed. The product is added to c, which is first scaled by 0.7 or w.
    for (const Integer transb : {NoTranspose, ConjugateTranspose}) {
        CALL(f06yac, NoTranspose, transb, extent(n), n, n, 1.3, a, ld, b, ld, 0.7, c, ld);
        CALL(f06zac, ConjugateTranspose, transb, extent(n), n, extent(n), z, a, ld, b, ld, w, c, ld);
    }
    // Two sides with four pairs of triangle and transposition make eight rounds. As b is square,
    // the same sizes serve on the left and on the right.
    for (const Integer side : {LeftSide, RightSide})
        each_system([&](Integer uplo, Integer trans) {
            CALL(f06ycc, side, uplo, extent(n), n, 1.3, a, ld, b, ld, 0.7, c, ld);
            CALL(f06zcc, side, uplo, extent(n), n, z, a, ld, b, ld, w, c, ld);
            CALL(f06ztc, side, uplo, extent(n), n, z, a, ld, b, ld, w, c, ld);
            CALL(f06yfc, side, uplo, trans, NotUnitTriangular, extent(n), n, 1.3, a, ld, b, ld);
            CALL(f06zfc, side, uplo, trans, NotUnitTriangular, extent(n), n, z, a, ld, b, ld);
            CALL(f06yjc, side, uplo, trans, NotUnitTriangular, extent(n), n, 1.3, a, ld, b, ld);
            CALL(f06zjc, side, uplo, trans, NotUnitTriangular, extent(n), n, z, a, ld, b, ld);
        });
    each_system([&](Integer uplo, Integer trans) {
        // The complex symmetric updates f06zuc and f06zwc work with the plain transpose and do not
        // accept the conjugate one. ConjugateTranspose therefore becomes Transpose for them, and
        // NoTranspose stays as it is.
        const Integer plain = trans == NoTranspose ? NoTranspose : Transpose;
        CALL(f06ypc, uplo, trans, n, extent(n), 1.3, a, ld, 0.7, c, ld);
        CALL(f06zuc, uplo, plain, n, extent(n), z, a, ld, w, c, ld);
        CALL(f06zpc, uplo, trans, n, extent(n), 1.3, a, ld, 0.7, c, ld);
        CALL(f06yrc, uplo, trans, n, extent(n), 1.3, a, ld, b, ld, 0.7, c, ld);
        CALL(f06zwc, uplo, plain, n, extent(n), z, a, ld, b, ld, w, c, ld);
        // The factor of the product may be complex here, but the factor of c is the real 0.7,
        // since a complex one would spoil the real diagonal of a Hermitian matrix.
        CALL(f06zrc, uplo, trans, n, extent(n), z, a, ld, b, ld, 0.7, c, ld);
    });

    // Copies, permutations, norms and updates, which refuse nothing.
    CALL(f06qfc, General, extent(m), extent(n), tall, rows, out(m * n), rows);
    CALL(f06tfc, General, extent(m), extent(n), tall, rows, out(m * n), rows);
    CALL(f06qhc, General, extent(m), extent(n), 1.3, 0.7, out(m * n), rows);
    CALL(f06thc, General, extent(m), extent(n), z, w, out(m * n), rows);
    // The list has the three entries that extent(3) announces. They name rows up to 3, so order()
    // must give at least that many.
    CALL(f06qjc, LeftSide, NoTranspose, extent(3), trusted(list(2, 3, 3)), extent(n), a, rows);
    CALL(f06qkc, LeftSide, NoTranspose, extent(3), trusted(list(2, 3, 3)), extent(n), a, rows);
    CALL(f06vkc, LeftSide, NoTranspose, extent(3), trusted(list(2, 3, 3)), extent(n), a, rows);
    for (const Integer norm : {MaxAbsValue, OneNorm, FrobeniusNorm}) {
        CALL(f06qgc, norm, General, extent(m), extent(n), tall, rows);
        CALL(f06vgc, norm, General, extent(m), extent(n), tall, rows);
        CALL(f06rac, norm, extent(m), extent(n), tall, rows, work(m));
    }
    // The options go in as one-letter strings here, not as the enumerators that the calls above
    // use.
    CALL(f06rjc, "1", "U", "N", extent(m), extent(n), tall, rows, work(m));

    const Values r = triangle(n), cosines = numbers(n), sines = numbers(n);
    for (const Integer side : {LeftSide, RightSide}) {
        // Since a is square, the planes from 1 to n suit rotations from the left and from the
        // right.
        CALL(f06qxc, side, VariablePivot, ForwardSequence, extent(n), extent(n), 1, extent(n), cosines, sines, a, rows);
        CALL(f06vxc, side, TopPivot, BackwardSequence, extent(n), extent(n), 1, extent(n), cosines, sines, a, rows);
        CALL(f06txc, side, BottomPivot, ForwardSequence, extent(n), extent(n), 1, extent(n), cosines, sines, a, rows);
        CALL(f06qvc, side, extent(n), 1, n, cosines, sines, r, rows);
        CALL(f06qwc, side, extent(n), 1, n, cosines, sines, r, rows);
        // This call and the next compute the cosines, so out(n) stands where the neighbouring
        // calls read them; the sines still go in as input.
        CALL(f06qrc, side, extent(n), 1, n, out(n), sines, r, rows);
        CALL(f06qsc, side, extent(n), 1, n, out(n), sines, r, rows);
        CALL(f06qtc, side, extent(n), 1, n, cosines, sines, r, rows);
        CALL(f06ttc, side, extent(n), 1, n, cosines, sines, r, rows);
        CALL(f06qnc, side, extent(n), 1, n, out(n), r, rows);
    }
    CALL(f06qqc, extent(n), 1.3, x, one, r, rows, out(n), out(n));
}
