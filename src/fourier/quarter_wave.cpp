#include "fourier/quarter_wave.hpp"

#include <algorithm>

#include "fourier/many_sequences.hpp"

namespace xel::fourier {
namespace {

void change_every_other_sign(Integer n, double* x)
{
    for (Integer k = 1; k < n; k += 2) x[k] = -x[k];
}

// The turns by pi k / (2 n) that lead from the frequencies 2 k + 1 to those of the Fourier transform and back. Element
// k and element n - k turn together; turn[k] is e^(-pi i k / (2 n)).
void turn_before(Integer n, const Root* turn, double* x)
{
    for (Integer k = 1; 2 * k <= n; ++k) {
        const double sum = x[k] + x[n - k], difference = x[k] - x[n - k];
        x[n - k] = turn[k].re * sum + turn[k].im * difference;
        x[k] = turn[k].re * difference - turn[k].im * sum;
    }
}
void turn_after(Integer n, const Root* turn, double* x)
{
    for (Integer k = 1; 2 * k <= n; ++k) {
        const double sum = 0.5 * (x[k] + x[n - k]), difference = 0.5 * (x[k] - x[n - k]);
        x[n - k] = -turn[k].im * sum - turn[k].re * difference;
        x[k] = turn[k].re * sum - turn[k].im * difference;
    }
}

// Results 2 k - 1 and 2 k are the difference and the sum of the real and the imaginary part of element k.
void unfold(Integer n, const double* z, double* x)
{
    x[0] = 0.5 * z[0];
    for (Integer k = 1; 2 * k < n; ++k) {
        x[2 * k - 1] = 0.5 * (z[k] - z[n - k]);
        x[2 * k] = 0.5 * (z[k] + z[n - k]);
    }
    if (n % 2 == 0) x[n - 1] = 0.5 * z[n / 2];
}
// The reverse of unfold, with the result conjugated.
void fold(Integer n, const double* x, double* z)
{
    z[0] = 2.0 * x[0];
    for (Integer k = 1; 2 * k < n; ++k) {
        z[k] = x[2 * k] + x[2 * k - 1];
        z[n - k] = x[2 * k - 1] - x[2 * k];
    }
    if (n % 2 == 0) z[n / 2] = 2.0 * x[n - 1];
}

}  // namespace

void quarter_wave(const Report& report, Wave wave, Xel_TransformDirection direct, Integer m, Integer n, double* x,
                  const double* trig)
{
    if (!report.one_of("direct", direct, {Xel_ForwardTransform, Xel_BackwardTransform}) || !accepts(report, m, n, trig))
        return;

    Transform transform(Values::real, n, m, trig);
    const Workspace<Root> turn(n / 2 + 1);
    const Workspace<double> copy(n);
    if (!transform || !turn || !copy) return report.out_of_memory();
    for (std::int64_t k = 0; 2 * k <= n; ++k) turn[k] = root_of_unity(k, 4 * std::int64_t{n});

    const auto each_row = [&](const auto& change) {
        for (std::ptrdiff_t row = 0; row < m; ++row) change(x + row * n);
    };
    if (direct == Xel_ForwardTransform) {
        each_row([&](double* row) {
            if (wave == Wave::sine) std::reverse(row, row + n);
            turn_before(n, turn, row);
        });
        transform.real_to_hermitian(m, x, unitary_scale(n));
        each_row([&](double* row) {
            std::copy_n(row, n, static_cast<double*>(copy));
            unfold(n, copy, row);
            if (wave == Wave::sine) change_every_other_sign(n, row);
        });
    } else {
        each_row([&](double* row) {
            if (wave == Wave::sine) change_every_other_sign(n, row);
            std::copy_n(row, n, static_cast<double*>(copy));
            fold(n, copy, row);
        });
        transform.hermitian_to_real(m, x, unitary_scale(n));
        each_row([&](double* row) {
            turn_after(n, turn, row);
            if (wave == Wave::sine) std::reverse(row, row + n);
        });
    }
    report.success();
}

}  // namespace xel::fourier
