// What an integration gives back.
#pragma once

#include "support/error_record.hpp"
#include "xel/d01.h"
#include "xel/frame.h"

namespace xel::test {

// Frees what the library leaves in the record.
struct Progress : Xel_Quad_Progress {
    Progress() : Xel_Quad_Progress{} {}
    Progress(const Progress&) = delete;
    ~Progress()
    {
        for (double* array : {sub_int_beg_pts, sub_int_end_pts, sub_int_result, sub_int_error}) {
            void* block = array;
            x04bdc(&block);
        }
    }
};

struct FourierProgress : Xel_Quad_Fourier_Progress {
    FourierProgress() : Xel_Quad_Fourier_Progress{} {}
    FourierProgress(const FourierProgress&) = delete;
    ~FourierProgress()
    {
        for (void* block : {static_cast<void*>(interval_error), static_cast<void*>(interval_result),
                            static_cast<void*>(interval_flag)})
            x04bdc(&block);
    }
};

template <class Record = Progress>
struct Answer {
    double result = -7.0, abserr = -7.0;  // as long as nothing is written
    Record qp;
    ErrorRecord fail;

    // Calls an integrator with the arguments before result.
    template <class Integrator, class... Arguments>
    void from(Integrator integrate, const Arguments&... arguments)
    {
        integrate(arguments..., &result, &abserr, &qp, &fail);
    }
    template <class Integrator, class... Arguments>
    void from_twin(Integrator integrate, Xel_Comm* comm, const Arguments&... arguments)
    {
        integrate(arguments..., &result, &abserr, &qp, comm, &fail);
    }
};
using FourierAnswer = Answer<FourierProgress>;

}  // namespace xel::test
