// Receives what a set-up function allocates, and frees it.
#pragma once

#include <vector>

#include "xel/frame.h"

namespace xel::test {

class Reference {
public:
    Reference() = default;
    Reference(const Reference&) = delete;
    Reference& operator=(const Reference&) = delete;
    ~Reference()
    {
        void* block = r_;
        x04bdc(&block);
    }
    double** operator&() { return &r_; }
    operator const double*() const { return r_; }
    std::vector<double> elements(int n) const { return {r_, r_ + n}; }

private:
    double* r_ = nullptr;
};

}  // namespace xel::test
