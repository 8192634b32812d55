// The library's memory under control: the linker sends what it allocates, and its ends of the process, here.
#pragma once

namespace xel::sweep {

// What one thread does with memory. It watches the thread in which it begins, until that ends.
struct Memory {
    long failing = -1;  // the allocation that fails, from 0 on
    long allocations = 0;
    long kept = 0;             // blocks that were not freed
    bool would_abort = false;  // out of memory where the process can't go on

    void begin();
};

// Thrown where the library ends the process.
struct Exit {};

}  // namespace xel::sweep
