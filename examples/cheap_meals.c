/* What is the cheapest food that keeps a person going for a day? First as a linear program, which also tells what each
   need costs, then in whole portions. */
#include <stdio.h>
#include <xel.h>

enum { FOODS = 8, NEEDS = 5 };

/* A portion is 100 g. */
static const char* const food[FOODS] = {"oats", "lentils", "potatoes", "milk", "eggs", "broccoli", "oranges", "oil"};
static const double price[FOODS] = {0.15, 0.35, 0.15, 0.11, 0.40, 0.45, 0.25, 0.30};

static const char* const need[NEEDS] = {"energy, kcal", "protein, g", "iron, mg", "vitamin C, mg", "calcium, mg"};
static const double content[NEEDS][FOODS] = {
    {370, 350, 77, 64, 150, 34, 47, 880}, {13, 24, 2, 3.4, 12.5, 2.8, 0.9, 0}, {4.2, 7, 0.8, 0, 1.8, 0.9, 0.1, 0},
    {0, 4, 12, 1, 0, 60, 50, 0},          {50, 35, 10, 120, 56, 47, 40, 0},
};

int main(void)
{
    /* At most four portions of anything; enough of everything, but not too much energy. */
    double least[FOODS + NEEDS] = {0}, most[FOODS + NEEDS];
    const double enough[NEEDS] = {2200, 75, 18, 95, 800};
    for (int j = 0; j < FOODS; ++j) most[j] = 4;
    for (int i = 0; i < NEEDS; ++i) {
        least[FOODS + i] = enough[i];
        most[FOODS + i] = i == 0 ? 2500 : 1e20; /* as good as infinite */
    }

    double portions[FOODS] = {0}, cost;
    XelError fail = XEL_ERROR_INIT;
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    e04mfc(FOODS, NEEDS, &content[0][0], FOODS, least, most, price, portions, &cost, &options, NULL, &fail);
    if (fail.code != XE_NOERROR) return 1;
    printf("A day costs %.2f. A hundredth more of each need adds:\n", cost);
    for (int i = 0; i < NEEDS; ++i) printf("  %-15s%.4f\n", need[i], options.lambda[FOODS + i] * enough[i] / 100);
    e04xzc(&options, "all", &fail);

    Boolean is_whole[FOODS];
    for (int j = 0; j < FOODS; ++j) is_whole[j] = TRUE;
    Xel_IP_Options whole;
    h02xxc(&whole);
    whole.list = FALSE;
    whole.print_level = Xel_NoPrint;
    h02bbc(FOODS, NEEDS, &content[0][0], FOODS, least, most, is_whole, price, NULL, 0, NULL, portions, &cost, &whole,
           NULL, &fail);
    if (fail.code != XE_NOERROR) return 1;
    printf("\nIn whole portions it is %.2f:\n", cost);
    for (int j = 0; j < FOODS; ++j)
        if (portions[j] > 0.5) printf("  %.0f of %s\n", portions[j], food[j]);
    h02xzc(&whole, "all", &fail);
    return 0;
}
