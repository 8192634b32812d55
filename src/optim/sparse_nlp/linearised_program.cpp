#include "optim/sparse_nlp/linearised_program.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

namespace xel::optim::sparse {

LinearisedProgram::LinearisedProgram(const NonlinearProgram& program, QuasiNewton& hessian, const SolverRules& rules,
                                     Monitor& monitor)
    : p_(program),
      hessian_(hessian),
      rules_(rules),
      monitor_(monitor),
      columns_(program.n + 2 * program.ncnln),
      rows_(program.m + 1),
      memory_(array(step, std::ptrdiff_t{columns_} + rows_), array(multipliers, std::ptrdiff_t{columns_} + rows_),
              array(state, std::ptrdiff_t{columns_} + rows_), array(activity, program.m), array(gradient, program.n),
              array(value_, std::ptrdiff_t{program.ka[program.n]} + program.n + 4 * std::ptrdiff_t{program.ncnln}),
              array(lower_, std::ptrdiff_t{columns_} + rows_), array(upper_, std::ptrdiff_t{columns_} + rows_),
              array(row_, std::ptrdiff_t{program.ka[program.n]} + program.n + 4 * std::ptrdiff_t{program.ncnln}),
              array(start_, std::ptrdiff_t{columns_} + 1))
{
    const Integer passing = program.ncnln > 0 ? 10 : 0;  // elastic variables
    rules_.most_superbasics = std::min(rules_.most_superbasics, columns_ - passing) + passing;
    // Where rows hardly couple the variables, a factor pays for few only.
    if (program.ncnln == 0 && hessian.is_limited())
        rules_.iterations.most_factored = std::min(rules_.iterations.most_factored, 100);
    if (memory_) build();
}

// Each column ends with its element of the gradient.
void LinearisedProgram::build()
{
    Integer end = 0;
    for (Integer j = 0; j < p_.n; ++j) {
        start_[j] = end;
        for (Integer k = p_.ka[j]; k < p_.ka[j + 1]; ++k) {
            value_[end] = p_.is_jacobian(j, k) ? 0.0 : p_.a[k];
            row_[end++] = p_.ha[k];
        }
        value_[end] = 0.0;
        row_[end++] = rows_;
    }
    for (Integer i = 0; i < p_.ncnln; ++i)
        for (const double sign : {1.0, -1.0}) {
            start_[p_.n + 2 * i + (sign < 0.0)] = end;
            value_[end] = sign;
            row_[end++] = i + 1;
            value_[end] = 0.0;
            row_[end++] = rows_;
        }
    start_[columns_] = end;
    std::fill_n(step, columns_ + rows_, 0.0);
    std::fill_n(multipliers, columns_ + rows_, 0.0);
    std::fill_n(state, columns_ + rows_, 0);
    state[columns_ + rows_ - 1] = 3;
}

void LinearisedProgram::multiply(const double dx[], double product[]) const
{
    std::fill_n(product, p_.m, 0.0);
    for (Integer j = 0; j < p_.n; ++j)
        for (Integer k = start_[j]; dx[j] != 0.0 && k < start_[j + 1] - 1; ++k)
            product[row_[k] - 1] += value_[k] * dx[j];
}

void LinearisedProgram::linearise(const FunctionValues& at, double sign, const double x[])
{
    // The activities have the nonlinear parts as they are, not their linearisations.
    std::copy_n(at.c, p_.ncnln, activity);
    std::fill_n(activity + p_.ncnln, p_.m - p_.ncnln, 0.0);
    Integer element = 0;
    for (Integer j = 0; j < p_.n; ++j) {
        gradient[j] = j < p_.nonln ? sign * at.g[j] : 0.0;
        for (Integer k = p_.ka[j], to = start_[j]; k < p_.ka[j + 1]; ++k, ++to) {
            if (p_.is_jacobian(j, k)) {
                value_[to] = at.jacobian[element++];
                continue;
            }
            activity[p_.ha[k] - 1] += p_.a[k] * x[j];
            if (p_.ha[k] == p_.iobj) gradient[j] += sign * p_.a[k];
        }
        value_[start_[j + 1] - 1] = gradient[j];
    }
    linear_objective = p_.iobj > 0 ? activity[p_.iobj - 1] : 0.0;
}

void LinearisedProgram::begin(const Integer callers_state[], bool warm)
{
    is_warm_ = warm;
    is_first_ = true;
    for (Integer j = 0; j < p_.n; ++j) state[j] = warm ? callers_state[j] : 0;
    for (Integer i = 0; i < p_.m; ++i) state[columns_ + i] = warm ? callers_state[p_.n + i] : 3;
}

SolverResult LinearisedProgram::solve(const double x[], const double shift[])
{
    const auto set = [&](Integer to, double bl, double bu, double from) {
        lower_[to] = bl > -p_.infinity ? bl - from : -rules_.infinity;
        upper_[to] = bu < p_.infinity ? bu - from : rules_.infinity;
    };
    for (Integer j = 0; j < p_.n; ++j) {
        set(j, p_.bl[j], p_.bu[j], x[j]);
        if (longest_ > 0.0) {
            const double most = longest_ * (1.0 + std::fabs(x[j]));
            lower_[j] = std::max(lower_[j], -most);
            upper_[j] = std::min(upper_[j], most);
        }
    }
    for (Integer i = 0; i < p_.m; ++i)
        set(columns_ + i, p_.bl[p_.n + i], p_.bu[p_.n + i],
            activity[i] + (shift != nullptr && i < p_.ncnln ? shift[i] : 0.0));
    lower_[columns_ + p_.m] = -rules_.infinity;
    upper_[columns_ + p_.m] = rules_.infinity;
    for (Integer e = p_.n; e < columns_; ++e) {
        lower_[e] = 0.0;
        upper_[e] = elastic_weight > 0.0 ? rules_.infinity : 0.0;
        value_[start_[e + 1] - 1] = elastic_weight;
    }
    SolverRules rules = rules_;
    rules.iterations.most_iterations = most_iterations;
    // A linear program finds its basis better on its own.
    const bool first = std::exchange(is_first_, false), is_linear = hessian_.columns() == 0;
    rules.warm = !first || is_warm_ || !is_linear;
    rules.renews_basis = first && !is_warm_;
    const SolverResult result =
        sparse::solve({columns_, rows_, value_, row_, start_, lower_, upper_, rows_, is_linear ? nullptr : &hessian_},
                      rules, step, state, multipliers, monitor_);
    rules_.memory.first_length = std::max(rules_.memory.first_length, result.factor_length);
    return result;
}

bool LinearisedProgram::stretches() const
{
    return std::any_of(step + p_.n, step + columns_, [&](double e) { return e > rules_.iterations.feasibility; });
}

double LinearisedProgram::reduced_cost(Integer j) const
{
    double sum = gradient[j];
    for (Integer k = start_[j]; k < start_[j + 1] - 1; ++k) sum -= value_[k] * multipliers[columns_ + row_[k] - 1];
    return sum;
}

}  // namespace xel::optim::sparse
