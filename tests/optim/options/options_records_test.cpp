// The options records: what an initialised one holds, and who frees its arrays.
#include <gtest/gtest.h>

#include <cstring>

#include "frame/workspace.hpp"
#include "xel/h02.h"

namespace {

// Every byte is 0x5a, so a member that the initialiser passes over keeps a value that is neither
// zero nor a marker, and a pointer is not null.
template <class Record>
Record full_of_rubbish()
{
    Record record;
    std::memset(static_cast<void*>(&record), 0x5a, sizeof record);
    return record;
}

TEST(OptionsRecords, AnInitialisedRecordHasNoMemberSet)
{
    auto o = full_of_rubbish<Xel_Optim_Options>();
    e04xxc(&o);
    EXPECT_EQ(o.init1, -11111);
    EXPECT_EQ(o.init2, -23456);
    EXPECT_EQ(o.iter, 0);
    EXPECT_EQ(o.nf, 0);
    // The value -11111 marks a number as not given, for a solver to replace by its default; the
    // flags below hold TRUE or FALSE from the start.
    for (const Integer value : {o.grade, o.tdv, o.max_iter, o.minor_debug_iter, o.sparse_lim4, o.minor_iter_lim})
        EXPECT_EQ(value, -11111);
    for (const double value : {o.f_est, o.infinity, o.f_prec_used, o.nz_coef}) EXPECT_EQ(value, -11111.0);
    for (const Boolean value : {o.list, o.print_gcheck, o.local_search, o.obj_deriv, o.con_deriv, o.minimize,
                                o.print_80ch, o.deriv_linesearch})
        EXPECT_EQ(value, TRUE);
    for (const Boolean value :
         {o.min_infeas, o.h_unit_init, o.hessian, o.debug, o.mem_set, o.use_hfwd_init, o.feas_exit})
        EXPECT_EQ(value, FALSE);
    EXPECT_EQ(o.deriv_check, 145);
    EXPECT_EQ(o.direction, Xel_DirectionNotSet);
    EXPECT_STREQ(o.outfile, "");
    EXPECT_EQ(o.state, nullptr);
    EXPECT_EQ(o.print_fun, nullptr);

    auto h = full_of_rubbish<Xel_IP_Options>();
    h02xxc(&h);
    EXPECT_EQ(h.int_obj_bound, -1.1e25);
    EXPECT_EQ(h.max_nodes, -11111);
    EXPECT_EQ(h.nodsel, Xel_NodSel_NotSet);
    EXPECT_EQ(h.forced_end_state, Xel_EndStateNotSet);
    EXPECT_EQ(h.crnames_shadow, nullptr);

    // No expectation follows: returning at all shows that a null record is accepted.
    e04xxc(nullptr);
    h02xxc(nullptr);
}

TEST(OptionsRecords, OnlyTheLibrarysArraysAreFreed)
{
    Xel_Optim_Options o;
    e04xxc(&o);
    double callers[3] = {};
    o.lambda = callers;
    // An array counts as the library's when its shadow holds the same pointer; lambda gets no
    // shadow and so must survive.
    o.ax = o.ax_shadow = xel::allocate<double>(3);
    o.state = o.state_shadow = xel::allocate<Integer>(3);
    o.crnames = o.crnames_shadow = xel::allocate<char*>(2);
    o.crnames[0] = xel::allocate<char>(18);
    // Both names lie in one block of 18 characters, 9 for each, so only crnames[0] may be freed.
    o.crnames[1] = o.crnames[0] + 9;

    XelError fail = XEL_ERROR_INIT;
    e04xzc(&o, "STATE", &fail);
    EXPECT_EQ(fail.code, XE_STR_UNKNOWN);
    EXPECT_NE(std::strstr(fail.message, "string supplied, STATE, does not match"), nullptr);
    e04xzc(&o, "state", &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(o.state, nullptr);
    EXPECT_NE(o.ax, nullptr);
    // The first pass already empties the record, so the second shows that freeing again is no
    // error.
    for (const char* all : {"", "all"}) {
        e04xzc(&o, all, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        EXPECT_EQ(o.ax, nullptr);
        EXPECT_EQ(o.crnames, nullptr);
        EXPECT_EQ(o.lambda, callers);
    }

    e04xzc(nullptr, "all", &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // The pointers here are made of 0x5a bytes, so the call must find out that the record was
    // never initialised before it follows one.
    auto never_initialised = full_of_rubbish<Xel_IP_Options>();
    h02xzc(&never_initialised, "all", &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
}

TEST(OptionsRecords, AClearedReportHasNoState)
{
    auto report = full_of_rubbish<Xel_Search_Report>();
    e04paz(&report);
    EXPECT_EQ(report.endstate, Xel_EndStateNotSet);
    EXPECT_EQ(report.node_state, Xel_NS_NotSet);
    // Numbers are cleared to zero here, not to the -11111 of the options.
    EXPECT_EQ(report.f, 0.0);
    EXPECT_EQ(report.x, nullptr);
    EXPECT_EQ(report.posdef, FALSE);
    e04paz(nullptr);
}

}  // namespace
