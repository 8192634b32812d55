/* Finds two tones that are buried in noise: draws the noise, transforms the signal and ranks the frequencies by their
   power. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { SAMPLES = 4096, RATE = 4096 };

static Integer compare_numbers(const void* a, const void* b)
{
    const double x = *(const double*)a, y = *(const double*)b;
    return (x > y) - (x < y);
}

int main(void)
{
    const double pi = acos(-1.0);
    static double signal[SAMPLES], noise[SAMPLES], power[SAMPLES / 2];
    static Integer order[SAMPLES / 2];
    XelError fail = XEL_ERROR_INIT;

    g05cbc(2024);
    g05fdc(0.0, 2.0, SAMPLES, noise);
    for (int i = 0; i < SAMPLES; ++i) {
        const double t = (double)i / RATE;
        signal[i] = 0.5 * sin(2.0 * pi * 440.0 * t) + 0.4 * sin(2.0 * pi * 587.0 * t) + noise[i];
    }

    /* The real part of frequency k is left in signal[k], its imaginary part in signal[SAMPLES - k]. */
    c06eac(SAMPLES, signal, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    for (int k = 1; k < SAMPLES / 2; ++k) power[k] = signal[k] * signal[k] + signal[SAMPLES - k] * signal[SAMPLES - k];

    /* Ranks say where each frequency stands; turned round, they list the frequencies in their order. */
    m01dsc(power, SAMPLES / 2, sizeof power[0], compare_numbers, Xel_Descending, order, &fail);
    m01zac(order, SAMPLES / 2, &fail);
    puts("The strongest frequencies in a noisy signal, which holds tones of 440 and 587 Hz");
    for (int i = 0; i < 4; ++i) printf("  %4d Hz   power %7.1f\n", (int)order[i], power[order[i]]);
    return 0;
}
