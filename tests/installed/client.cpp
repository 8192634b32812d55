// A C++ program as a user writes it.
#include <xel.h>

#include <cstdio>

int main()
{
    const Complex root = a02dcc({-4.0, 0.0});
    if (root.re != 0.0 || root.im != 2.0 || 1.0 + x02ajc() == 1.0) return 1;
    std::puts("C++: ok");
}
