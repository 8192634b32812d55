/* Finds what a sample is made of: its spectrum is a mixture of known ones, whose shares can't be negative and add up
   to 1. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { CHANNELS = 80, SUBSTANCES = 4 };

static const char* const names[SUBSTANCES] = {"quartz", "calcite", "gypsum", "halite"};

/* Two peaks for each substance. */
static double spectrum(int substance, int channel)
{
    const double peaks[SUBSTANCES][2] = {{15, 52}, {22, 40}, {28, 66}, {35, 58}};
    const double a = (channel - peaks[substance][0]) / 6.0, b = (channel - peaks[substance][1]) / 4.0;
    return exp(-a * a) + 0.6 * exp(-b * b);
}

int main(void)
{
    const double truth[SUBSTANCES] = {0.55, 0.3, 0.15, 0.0};
    double known[CHANNELS * SUBSTANCES], measured[CHANNELS], noise[CHANNELS];
    g05cbc(4);
    g05fdc(0.0, 0.03, CHANNELS, noise);
    for (int i = 0; i < CHANNELS; ++i) {
        measured[i] = noise[i];
        for (int j = 0; j < SUBSTANCES; ++j) {
            known[i * SUBSTANCES + j] = spectrum(j, i);
            measured[i] += truth[j] * spectrum(j, i);
        }
    }

    /* The bounds of the four shares, then those of their sum. */
    const double sum[SUBSTANCES] = {1, 1, 1, 1}, lower[] = {0, 0, 0, 0, 1}, upper[] = {1, 1, 1, 1, 1};
    double share[SUBSTANCES] = {0.25, 0.25, 0.25, 0.25}, misfit;
    Integer order[SUBSTANCES];
    XelError fail = XEL_ERROR_INIT;
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    e04ncc(CHANNELS, SUBSTANCES, 1, sum, SUBSTANCES, lower, upper, NULL, measured, known, SUBSTANCES, order, share,
           &misfit, &options, NULL, &fail);
    e04xzc(&options, "all", NULL);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }

    puts("A mixture of minerals, from its noisy spectrum");
    for (int j = 0; j < SUBSTANCES; ++j)
        printf("  %-8s %5.1f %%   (%.0f %%)\n", names[j], 100 * share[j], 100 * truth[j]);
    return 0;
}
