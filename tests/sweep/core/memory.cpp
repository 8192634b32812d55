/*
 * Counts the allocations and frees of a thread that called begin(), and makes a chosen allocation
 * fail. The __wrap_ functions stand in for the usual ones: those that allocate ask allows() first,
 * then go on to the __real_ ones. In a thread without a Memory they only pass the call on.
 */
#include "sweep/core/memory.hpp"

#include <cstddef>
#include <cstdint>

namespace xel::sweep {
namespace {

constexpr std::size_t largest_block = std::size_t{1} << 28;  // more isn't to be had on this machine

constinit thread_local Memory* watched = nullptr;

bool allows(std::size_t size)
{
    // The number is taken before it is raised, so failing = 0 is the first allocation and -1 is
    // none. Refused requests count too.
    return watched == nullptr || (watched->allocations++ != watched->failing && size <= largest_block);
}
void* counted(void* block)
{
    if (watched != nullptr && block != nullptr) ++watched->kept;
    return block;
}

}  // namespace

void Memory::begin() { watched = this; }

}  // namespace xel::sweep

using namespace xel::sweep;

extern "C" {

void* __real_malloc(std::size_t);
void* __real_calloc(std::size_t, std::size_t);
void* __real_realloc(void*, std::size_t);
void __real_free(void*);
[[noreturn]] void __real_exit(int);
int __real___cxa_thread_atexit(void (*)(void*), void*, void*);

void* __wrap_malloc(std::size_t size) { return allows(size) ? counted(__real_malloc(size)) : nullptr; }
void* __wrap_calloc(std::size_t n, std::size_t size)
{
    // The + 1 keeps size 0 from a division by zero. A product that would overflow is asked for as
    // SIZE_MAX, which a watched thread is refused.
    return allows(n > SIZE_MAX / (size + 1) ? SIZE_MAX : n * size) ? counted(__real_calloc(n, size)) : nullptr;
}
void* __wrap_realloc(void* block, std::size_t size)
{
    if (!allows(size)) return nullptr;
    void* const moved = __real_realloc(block, size);
    // A block that only moves is counted already, so only one that starts from null adds to kept.
    return block == nullptr ? counted(moved) : moved;
}
void __wrap_free(void* block)
{
    if (watched != nullptr && block != nullptr) --watched->kept;
    __real_free(block);
}

[[noreturn]] void __wrap_exit(int status)
{
    if (watched != nullptr) throw Exit();
    __real_exit(status);
}

// The language has no way to say that this failed, and ends the process.
int __wrap___cxa_thread_atexit(void (*destructor)(void*), void* object, void* handle)
{
    if (!allows(0)) watched->would_abort = true;
    return __real___cxa_thread_atexit(destructor, object, handle);
}
}
