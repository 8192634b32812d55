// Dense functions in a thread with little stack, as programs with many threads have them.
#include <gtest/gtest.h>
#include <pthread.h>

#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f01.h"
#include "xel/f02.h"
#include "xel/f04.h"

using namespace xel::test;

namespace {

// Large enough for every block and panel.
constexpr Integer n = 150;

// The lambdas below capture nothing, so they convert to plain function pointers and the table can
// be constexpr.
struct Call {
    const char* name;
    void (*run)(ErrorRecord& fail);
};
constexpr Call calls[] = {
    {"inverse",
     [](ErrorRecord& fail) {
         auto a = random_matrix<double>(n, n), inverse = a;
         f01aac(a.data(), n, n, inverse.data(), n, &fail);
     }},
    {"equations",
     [](ErrorRecord& fail) {
         auto a = random_matrix<double>(n, n), b = a, x = a;
         f04aac(a.data(), n, b.data(), n, n, n, x.data(), n, &fail);
     }},
    {"real eigenvectors",
     [](ErrorRecord& fail) {
         auto a = random_matrix<double>(n, n);
         auto v = random_matrix<Complex>(n, n);
         std::vector<Complex> w(n);
         Integer m;
         // All moduli from 0 to 1e6 are asked for, with room for n vectors, so m must come back as
         // n.
         f02ecc(Xel_Select_Modulus, n, a.data(), n, 0.0, 1e6, n, &m, w.data(), v.data(), n, &fail);
         EXPECT_EQ(m, n);
     }},
    {"complex eigenvectors",
     [](ErrorRecord& fail) {
         auto a = random_matrix<Complex>(n, n), v = a;
         std::vector<Complex> w(n);
         Integer m;
         f02gcc(Xel_Select_Modulus, n, a.data(), n, 0.0, 1e6, n, &m, w.data(), v.data(), n, &fail);
         EXPECT_EQ(m, n);
     }},
};

// Has the signature that pthread_create asks for. It returns a pointer, so it can use EXPECT but
// not ASSERT, which returns nothing.
void* run(void* call)
{
    ErrorRecord fail;
    static_cast<const Call*>(call)->run(fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    return nullptr;
}

TEST(DenseFunctions, RunInThreadsWithLittleStack)
{
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    // This is 262144 bytes. One complex matrix of order 150 takes 360000 and would not fit, so
    // large work arrays must come from elsewhere. The matrices of the calls keep their elements in
    // vectors, outside this stack.
    ASSERT_EQ(pthread_attr_setstacksize(&attributes, 1 << 18), 0);
    for (const Call& call : calls) {
        SCOPED_TRACE(call.name);
        pthread_t thread;
        ASSERT_EQ(pthread_create(&thread, &attributes, run, const_cast<Call*>(&call)), 0);
        // Waiting here runs the calls one after another, each on a new stack.
        pthread_join(thread, nullptr);
    }
    pthread_attr_destroy(&attributes);
}

}  // namespace
