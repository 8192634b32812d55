// A C++ program as a user writes it.
#include <xel.h>

#include <cmath>
#include <cstdio>
#include <vector>

#include <pthread.h>

// Correlations of more data than are looked at together.
void* correlate(void* found)
{
    constexpr Integer n = 150, m = 70;
    std::vector<double> x(n * m), means(m), deviations(m), correlations(m * m), covariances(m * m);
    for (Integer i = 0; i < n * m; ++i) x[i] = std::sin(i);
    double weights;
    g02bxc(n, m, x.data(), m, nullptr, nullptr, &weights, means.data(), deviations.data(), correlations.data(), m,
           covariances.data(), m, nullptr);
    *static_cast<double*>(found) = weights;
    return nullptr;
}

// Some C libraries give a thread no more stack.
bool runs_in_little_stack()
{
    double weights = 0.0;
    pthread_t thread;
    pthread_attr_t little;
    pthread_attr_init(&little);
    pthread_attr_setstacksize(&little, 128 << 10);
    if (pthread_create(&thread, &little, correlate, &weights) != 0) return false;
    pthread_join(thread, nullptr);
    return weights == 150.0;
}

int main()
{
    const Complex root = a02dcc({-4.0, 0.0});
    if (root.re != 0.0 || root.im != 2.0 || 1.0 + x02ajc() == 1.0) return 1;
    if (!runs_in_little_stack()) return 1;
    std::puts("C++: ok");
}
