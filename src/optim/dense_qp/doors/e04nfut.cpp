// e04nfu: the product with a Hessian that e04nfc was given as an array.
#include "optim/dense_qp/hessian_product.hpp"
#include "optim/dense_qp/objective_kind.hpp"
#include "xel/internal/e04.h"

void e04nfu(Integer n, Integer jthcol, const double h[], Integer tdh, const double x[], double hx[], Xel_Comm* comm)
{
    using xel::optim::StoredHessian;
    const auto* const form = static_cast<const Integer*>(comm->solver_data);
    const Integer prob = form[0], hrows = form[1];
    if (prob < Xel_QP1 || prob > Xel_QP4) return;
    const StoredHessian hessian{n, hrows, xel::optim::kind_of(prob).is_factored, h, tdh};
    if (jthcol > 0) hessian.column(jthcol - 1, hx);
    else hessian.multiply(x, hx);
}
