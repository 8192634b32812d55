/*
 * Offers the sweep sound calls of the multivariate statistics functions, from principal components
 * and factor analysis to discrimination and clustering. No call uses another's results: where a
 * function wants the output of an earlier stage, such as distances, generated numbers of the right
 * length take its place. Most lengths follow from order(), so the same lines serve small and large
 * runs. Options records and the dendrogram's rows carry the function that releases what a call
 * leaves in them.
 */
#include "xel/g03.h"

#include "sweep/sweep.hpp"

SWEEP("g03")
{
    // A symmetric matrix without its diagonal has pairs different entries: for n = 5 that is 5 * 4
    // / 2 = 10.
    const Integer n = order(), pairs = n * (n - 1) / 2, many = n + 6;
    const auto all = [](Integer m) { return std::vector<Integer>(static_cast<std::size_t>(m), 1); };
    // e04xxc has to come first, as silent is uninitialised until then. Each use builds a record of
    // its own, whose release function hands what a call has left in it to e04xzc.
    const auto options = [] {
        Xel_Optim_Options silent;
        e04xxc(&silent);
        silent.list = FALSE;
        silent.print_level = Xel_NoPrint;
        return record(silent, [](Xel_Optim_Options& used) { e04xzc(&used, "", nullptr); });
    };
    CALL(g03zac, extent(n), extent(3), general(n, 3), extent(3), 3, all(3), numbers(3), numbers(3), out(3 * n),
         extent(3));
    for (const Xel_PcaMatrix matrix : {Xel_MatCorrelation, Xel_MatVarCovar})
        CALL(g03aac, matrix, Xel_ScoresEigenval, extent(n), extent(3), general(n, 3), extent(3), all(3), out(3),
             numbers(n), 3, out(18), extent(6), out(9), extent(3), out(3 * n), extent(3));
    std::vector<Integer> groups(static_cast<std::size_t>(many));
    // With many = 11 this puts six rows into group 1 and five into group 2.
    for (Integer i = 0; i < many; ++i) groups[static_cast<std::size_t>(i)] = 1 + i % 2;
    CALL(g03acc, Xel_Weightsvar, extent(many), extent(3), general(many, 3), extent(3), all(3), 3, groups, 2,
         numbers(many), out(2), out(6), extent(3), out(6), extent(6), out(), out(3), extent(1), 0.0, out());
    // Two positive flags and a negative one agree with the 2 and 1 that follow.
    CALL(g03adc, extent(many), extent(3), general(many, 3), extent(3), list(1, -1, 1), 2, 1, numbers(many), out(6),
         extent(6), out(), out(2), extent(1), out(1), extent(1), 0.0);
    CALL(g03bac, Xel_RoLoadStand, 1.0, extent(n), extent(2), general(n, 2), extent(2), out(2 * n), out(4), extent(2),
         1e-9, 100, work());
    for (const Xel_FactorInput matrix : {Xel_DataCorr, Xel_DataCovar})
        CALL(g03cac, matrix, extent(many), extent(4), general(many, 4), extent(4), 4, all(4), 1, numbers(many), out(4),
             out(4), out(4), out(4), out(6), out(4), extent(1), options(), 0.01);
    // The matrix itself is the input here, so there are n variables instead of 4, and out(6),
    // which was 4 * 3 / 2, becomes out(pairs).
    CALL(g03cac, Xel_MatCorr_Covar, extent(many), extent(n), definite(n), extent(n), n, all(n), 1, nullptr, out(n),
         out(4), out(n), out(n), out(pairs), out(n), extent(1), options(), 0.01);
    CALL(g03ccc, Xel_FacScoreBart, Xel_FacRotate, extent(n), extent(2), general(n, 2), extent(2), numbers(n),
         list(3, 2), general(2, 2), extent(2), out(2 * n), extent(2));
    CALL(g03bcc, Xel_OrigNormCentroid, Xel_LsqScale, extent(n), extent(2), general(n, 2), extent(2), general(n, 2),
         extent(2), out(2 * n), out(4), extent(2), out(), out(), out(n));
    CALL(g03fac, Xel_AllEigVals, extent(n), numbers(pairs), 2, out(2 * n), extent(2), out(n));
    for (const Xel_StressKind kind : {Xel_Stress, Xel_SStress})
        CALL(g03fcc, kind, extent(n), 2, numbers(pairs), general(n, 2), extent(2), out(), out(4 * pairs), options());
    CALL(g03dac, extent(many), extent(2), general(many, 2), extent(2), all(2), 2, groups, 2, numbers(many), out(2),
         out(4), extent(2), out(2), out(9), out(), out(), out());
    for (const Integer equal : {Xel_EqualCovar, Xel_NotEqualCovar}) {
        CALL(g03dbc, equal, Xel_SamplePoints, 2, 2, numbers(4), extent(2), numbers(9), extent(n), extent(2), all(2),
             general(n, 2), extent(2), out(2 * n), extent(2));
        // The user's priors must add up to 1, as 0.25 and 0.75 do.
        CALL(g03dcc, Xel_DiscrimPredict, equal, Xel_UserPrior, 2, 2, list(9, 8), numbers(4), extent(2), numbers(9),
             numbers(2), extent(n), extent(2), all(2), general(n, 2), extent(2), list(0.25, 0.75), out(2 * n),
             extent(2), out(n), TRUE, out(2 * n));
    }
    for (const Integer scale : {Xel_VarScaleStd, Xel_VarScaleRange})
        CALL(g03eac, Xel_NoMatUp, Xel_DistEuclid, scale, extent(n), extent(3), general(n, 3), extent(3), all(3), out(3),
             out(pairs));
    // An update reads the distances already there, so the array is numbers() and gets hostile
    // values, which the out() above doesn't.
    CALL(g03eac, Xel_MatUp, Xel_DistSquared, Xel_VarScaleUser, extent(n), extent(3), general(n, 3), extent(3), all(3),
         list(1, 2, 3), numbers(pairs));
    for (const Xel_LinkageMethod method : {Xel_SingleLink, Xel_CompleteLink, Xel_GroupAverage, Xel_MinVariance})
        CALL(g03ecc, method, extent(n), numbers(pairs), out(n - 1), out(n - 1), out(n - 1), out(n), out(n));
    // g03ehc allocates the rows, so their record frees them with g03xzc.
    CALL(g03ehc, Xel_DendWest, extent(4), list(1, 3, 2, 3), 0.0, 0.5, extent(8),
         record<char**>(nullptr, [](char**& rows) { g03xzc(&rows); }));
    CALL(g03xzc, record<char**>(nullptr));
    CALL(g03ejc, extent(4), list(1, 2, 3), list(1, 2, 3, 4), list(1, 3, 2, 3), 2, 0.0, out(4));
    CALL(g03efc, extent(n), extent(3), general(n, 3), extent(3), all(3), 3, 2, general(2, 3), extent(3), numbers(n),
         out(n), out(2), out(2), out(2), 10);
}
