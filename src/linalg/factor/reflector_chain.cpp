/*
 * Applies a chain of reflectors with one of three builds of the same kernel source, chosen at run
 * time by the vector width of the machine.
 */
#include "linalg/factor/reflector_chain.hpp"

#include <utility>

#include "frame/vector_unit.hpp"

namespace xel {
namespace {

#define VECTOR_CODE "linalg/factor/reflector_chain.inc"
#include "frame/each_vector_unit.inc"

}  // namespace

template <class T>
void apply_chain(const ReflectorChain<T>& chain, std::ptrdiff_t columns, const MatrixView<T>& a)
{
    // Widths other than 8 and 4 get the narrow build.
    const int unit = vector_width();
    const auto apply = unit == 8 ? widest::apply<T> : unit == 4 ? wide::apply<T> : narrow::apply<T>;
    apply(chain, columns, a.first, a.down, a.across);
}

template void apply_chain(const ReflectorChain<double>&, std::ptrdiff_t, const MatrixView<double>&);
template void apply_chain(const ReflectorChain<Complex>&, std::ptrdiff_t, const MatrixView<Complex>&);

}  // namespace xel
