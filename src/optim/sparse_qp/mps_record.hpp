// The record in which callers get a problem that was read from a file.
#pragma once

#include "frame/workspace.hpp"
#include "optim/options/kept_arrays.hpp"
#include "optim/sparse_qp/mps_problem.hpp"
#include "xel/internal/h02.h"

namespace xel::optim {

template <class T>
struct RecordArray {
    T*& pointer;
    void release() const { release_with_texts(pointer); }
};

// Calls visit(name, array) for each array, as kept_arrays.hpp does for records of options.
template <class Visit>
void each_array(Visit&& visit, Xel_MIP_Problem& p)
{
    visit("ivar", RecordArray<Integer>{p.ivar});
    visit("bl", RecordArray<double>{p.bl});
    visit("bu", RecordArray<double>{p.bu});
    visit("c", RecordArray<double>{p.c});
    visit("h", RecordArray<double>{p.h});
    visit("a", RecordArray<double>{p.a});
    visit("names", RecordArray<char*>{p.names});
    visit("ha", RecordArray<Integer>{p.ha});
    visit("ka", RecordArray<Integer>{p.ka});
}

void initialise(Xel_MIP_Problem& record);

// Makes the arrays that its sizes ask for. Returns XE_NOERROR or the fault, which leaves no arrays.
Integer make_arrays(Xel_MIP_Problem& record, bool sparse, bool hessian);

// The request in a record of options.
template <class Options>
MpsRequest request_of(const Options& o)
{
    return {o.prob_name,      o.obj_name,       o.rhs_name, o.range_name,  o.bnd_name,
            o.col_lo_default, o.col_up_default, o.infinity, o.ncol_approx, o.nrow_approx};
}

struct MpsForm {
    bool is_sparse;  // by columns, with the objective among the rows; else it stands apart from a matrix by rows
    bool has_integers;
};

// Reads a problem into an initialised record, and prints what level asks for. False: a fault was reported, and there
// are no arrays.
[[nodiscard]] bool read_record(std::FILE* file, const MpsRequest& request, MpsForm form, Xel_MPSOutput level,
                               Xel_OutFile* output, const Report& report, Xel_MIP_Problem& record);

// A record of our own, which frees what nobody took.
struct MpsRecord : Xel_MIP_Problem {
    MpsRecord() { initialise(*this); }
    ~MpsRecord() { free_arrays<Xel_MIP_Problem>(*this); }
    MpsRecord(const MpsRecord&) = delete;
    MpsRecord& operator=(const MpsRecord&) = delete;
};

}  // namespace xel::optim
