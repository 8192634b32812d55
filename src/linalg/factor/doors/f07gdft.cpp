// f07gdf_f: Cholesky factorisation of a packed matrix.
#include "linalg/factor/info.hpp"
#include "linalg/factor/packed_cholesky.hpp"
#include "xel/internal/f07.h"

// Lets a refused argument end the call before ap is touched, then factorises in place and stores
// the outcome in info.
void f07gdf_f(const char* uplo, Integer n, double ap[], Integer* info, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    if (xel::worker_refuses("F07GDF/DPPTRF", xel::Check().triangle(1, triangle).sizes(2, n), info)) return;

    *info = xel::factorise_packed(triangle, n, ap);
}
