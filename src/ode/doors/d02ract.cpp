// d02rac: solves a nonlinear boundary-value problem, if need be by way of easier ones.
#include <algorithm>

#include "ode/boundary_call.hpp"
#include "xel/d02.h"

namespace {

// The four derivative functions a caller may leave out; a null pointer stands for one that isn't
// given. GeneralProblem turns such a null into the answer false.
struct DerivativeFunctions {
    Xel_BVP_System jacobf;
    Xel_BVP_EndJacobians jacobg;
    Xel_BVP_System jaceps;
    Xel_BVP_Conditions jacgep;

    // The derivatives by the parameter are needed when the parameter is used and the other derivatives are given, and
    // only then.
    bool go_together(const xel::Report& report, double deleps) const
    {
        // Both ends are excluded, so 0.1 asks for continuation while 0.0, 1.0 and negative values
        // don't. d02rac repeats this test when it resets *deleps; the two have to agree.
        const bool continues = deleps > 0.0 && deleps < 1.0;
        const bool any = jaceps != nullptr || jacgep != nullptr, all = jaceps != nullptr && jacgep != nullptr;
        // The first test makes jacobf and jacobg come together, so the later ones need to look at
        // jacobf alone. With deleps = 0.1, both Jacobians and jaceps but no jacgep, any is true
        // and all is false, and the second test reports XE_INVALID_FUN_JAC_CONT.
        if ((jacobf == nullptr) != (jacobg == nullptr)) report.error<XE_INVALID_FUN_JAC>();
        else if (jacobf != nullptr && continues && !all) report.error<XE_INVALID_FUN_JAC_CONT>(deleps);
        else if (jacobf != nullptr && !continues && any) report.error<XE_INVALID_FUN_JAC_NO_CONT>(deleps);
        else if (jacobf == nullptr && continues && any) report.error<XE_INVALID_FUN_NO_JAC_CONT>(deleps);
        else return true;
        return false;
    }
};

// Lets the solver reach the caller's C functions through the virtual methods of BoundaryProblem.
// The base supplies n and parameter; parameter is read anew in each call, so a callback sees the
// value that holds at that moment. The function pointers and comm are borrowed and must outlive
// the solution.
class GeneralProblem : public xel::ode::BoundaryProblem {
public:
    GeneralProblem(Integer neq, Xel_BVP_System fcn, Xel_BVP_Conditions g, const DerivativeFunctions& derivatives,
                   Xel_Comm* comm)
        : BoundaryProblem(neq), neq_(neq), fcn_(fcn), g_(g), derivatives_(derivatives), comm_(comm)
    {
    }
    void slopes(double x, const double y[], double f[]) override { fcn_(neq_, x, parameter, y, f, comm_); }
    void conditions(const double ya[], const double yb[], double g[]) override
    {
        g_(neq_, parameter, ya, yb, g, comm_);
    }
    bool slope_jacobian(double x, const double y[], double jacobian[]) override
    {
        // An n by n matrix goes out here, while the two changes by the parameter below are vectors
        // of n values.
        return answer(derivatives_.jacobf, n * n, jacobian, x, parameter, y);
    }
    bool slope_change(double x, const double y[], double change[]) override
    {
        return answer(derivatives_.jaceps, n, change, x, parameter, y);
    }
    bool condition_change(const double ya[], const double yb[], double change[]) override
    {
        return answer(derivatives_.jacgep, n, change, parameter, ya, yb);
    }
    bool condition_jacobians(const double ya[], const double yb[], double by_start[], double by_end[]) override
    {
        // This can't go through answer, which passes on a single array of results. As there, a
        // null function leaves both matrices untouched.
        if (derivatives_.jacobg == nullptr) return false;
        std::fill_n(by_start, n * n, 0.0);
        std::fill_n(by_end, n * n, 0.0);
        derivatives_.jacobg(neq_, parameter, ya, yb, by_start, by_end, comm_);
        return true;
    }

private:
    // The caller need not fill in zeros.
    template <class Function, class... Place>
    bool answer(Function function, std::ptrdiff_t size, double values[], Place... place)
    {
        if (function == nullptr) return false;
        std::fill_n(values, size, 0.0);
        // The pack stands between neq and the results, so one template fits both signatures:
        // jacobf gets x, parameter, y and jacgep gets parameter, ya, yb.
        function(neq_, place..., values, comm_);
        return true;
    }

    const Integer neq_;
    Xel_BVP_System fcn_;
    Xel_BVP_Conditions g_;
    const DerivativeFunctions derivatives_;
    Xel_Comm* comm_;
};

// Checks the counts of conditions and reports the first failure only. For neq = 3 and numbeg = 1,
// nummix may be 0, 1 or 2; numbeg = 3 is refused, and so are two zeros.
bool conditions_have_order(const xel::Report& report, Integer neq, Integer numbeg, Integer nummix)
{
    if (numbeg < 0 || numbeg >= neq)
        report.error<XE_INT_RANGE_CONS>("numbeg", numbeg, "neq", neq, "numbeg", "0 <= numbeg < neq");
    else if (nummix < 0 || nummix > neq - numbeg)
        report.error<XE_INT_RANGE_CONS>("nummix", nummix, "neq-numbeg", neq - numbeg, "nummix",
                                        "0 <= nummix <= neq-numbeg");
    else if (numbeg == 0 && nummix == 0) report.error<XE_2_INT_ARG_ZERO>("numbeg", "nummix");
    else return true;
    return false;
}

// A mesh of the caller's is checked at all np points. For the default mesh only x[0] and x[np-1]
// have to be set, since d02rac fills in x from these two. np must have been checked before,
// because it serves as an index.
bool mesh_is_usable(const xel::Report& report, Xel_InitMesh init, Integer np, const double x[])
{
    if (!report.one_of("init", init, {Xel_UserInitMesh, Xel_DefInitMesh})) return false;
    if (init == Xel_UserInitMesh) return xel::ode::is_increasing(report, np, x);
    return report.above("x[np-1]", x[np - 1], "x[0]", x[0]);
}

Integer code_of(xel::ode::BoundaryOutcome outcome)
{
    using enum xel::ode::BoundaryOutcome;
    // Without a default label a compiler can warn when an outcome is added and not handled here.
    // The return behind the switch covers values outside the enumeration.
    switch (outcome) {
        case solved:
            return XE_NOERROR;
        case mesh_is_full:
            return XE_CONV_MESH;
        case no_convergence:
            return XE_CONV_CONT;
        case stalled:
            return XE_CONV_ROUNDOFF;
        case no_differences:
            return XE_INTERNAL_ERROR;
        case no_dependence:
            return XE_CONV_CONT_DEP;
        case singular_conditions:
            return XE_CONV_JACOBG;
        case parameter_is_stuck:
            return XE_CONV_CONT_DELEPS;
        case out_of_memory:
            return XE_ALLOC_FAIL;
    }
    return XE_INTERNAL_ERROR;
}

}  // namespace

void d02rac(Integer neq, double* deleps, Xel_BVP_System fcn, Integer numbeg, Integer nummix, Xel_BVP_Conditions g,
            Xel_InitMesh init, Integer mnp, Integer* np, double x[], double y[], double tol, double errest[],
            Xel_BVP_System jacobf, Xel_BVP_EndJacobians jacobg, Xel_BVP_System jaceps, Xel_BVP_Conditions jacgep,
            Xel_Comm* comm, XelError* fail)
{
    const xel::Report report("d02rac", fail);
    // The chain stops at the first failure, so one error is reported at most. mnp has to pass
    // before the next line uses it as the upper limit of *np.
    if (!report.at_least("neq", neq, 1) || !report.above("tol", tol, 0.0, "0.0") || !report.at_least("mnp", mnp, 32))
        return;
    if (*np < 4 || *np > mnp) return report.error<XE_INT_RANGE_CONS>("np", *np, "mnp", mnp, "np", "4 <= np <= mnp");
    const DerivativeFunctions derivatives{jacobf, jacobg, jaceps, jacgep};
    if (!conditions_have_order(report, neq, numbeg, nummix) || !mesh_is_usable(report, init, *np, x) ||
        !derivatives.go_together(report, *deleps))
        return;

    // The negated test also turns a NaN into 0.0. It comes after go_together, which needs the
    // caller's value for its message.
    if (!(*deleps > 0.0 && *deleps < 1.0)) *deleps = 0.0;
    if (init == Xel_DefInitMesh) {
        xel::ode::BoundaryRange::spread_evenly(*np, x, x[0], x[*np - 1]);
        // Component i begins at y[i * mnp], and only its first *np values are cleared. With mnp =
        // 40 and *np = 5, component 1 fills y[40] to y[44].
        for (std::ptrdiff_t i = 0; i < neq; ++i) std::fill_n(y + i * mnp, *np, 0.0);
    }
    GeneralProblem problem(neq, fcn, g, derivatives, comm);
    problem.left_conditions = numbeg;
    problem.mixed_conditions = nummix;
    report.conclude(code_of(solve_boundary_problem(problem, {mnp, *np, x, y}, tol, errest, *deleps)));
}
