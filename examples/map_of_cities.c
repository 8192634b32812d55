/* Draws a map of cities from nothing but the distances between them. Three cities whose places are known turn it the
   right way round. */
#include <stdio.h>
#include <string.h>
#include <xel.h>

enum { CITIES = 10, KNOWN = 3, WIDTH = 72, HEIGHT = 21 };

static const char* const city[CITIES] = {"Lisbon", "Madrid",     "London", "Paris",  "Rome",
                                         "Athens", "Copenhagen", "Berlin", "Vienna", "Warsaw"};

/* As the crow flies, in km: Madrid from Lisbon, London from both, and so on. */
static const double distance[CITIES * (CITIES - 1) / 2] = {
    502,  1585, 1263, 1453, 1053, 343,  1863, 1364, 1434, 1105, 2852, 2370, 2392, 2096, 1051,
    2477, 2073, 956,  1027, 1531, 2136, 2312, 1869, 932,  877,  1183, 1803, 355,  2298, 1809,
    1235, 1033, 764,  1283, 870,  524,  2759, 2290, 1449, 1367, 1315, 1598, 672,  517,  556,
};

int main(void)
{
    /* Lisbon, Athens and Copenhagen, in km to the east and to the north of Paris. */
    const int known[KNOWN] = {0, 5, 6};
    double there[KNOWN][2] = {{-871, -1127}, {1621, -1209}, {775, 758}};
    double place[CITIES][2], share[2], here[KNOWN][2], fitted[KNOWN][2], turn[2][2], scale, error, errors[KNOWN];
    XelError fail = XEL_ERROR_INIT;

    g03fac(Xel_LargeEigVals, CITIES, distance, 2, &place[0][0], 2, share, &fail);
    if (fail.code == XE_NOERROR) {
        for (int i = 0; i < KNOWN; ++i) memcpy(here[i], place[known[i]], sizeof here[i]);
        g03bcc(Xel_OrigCentroid, Xel_NotLsqScale, KNOWN, 2, &here[0][0], 2, &there[0][0], 2, &fitted[0][0], &turn[0][0],
               2, &scale, &error, errors, &fail);
    }
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }

    char map[HEIGHT][WIDTH + 1];
    memset(map, ' ', sizeof map);
    for (int i = 0; i < CITIES; ++i) {
        /* From Lisbon, whose place on the map is fitted[0]. */
        const double x = place[i][0] - place[0][0], y = place[i][1] - place[0][1];
        const double east = fitted[0][0] + x * turn[0][0] + y * turn[1][0];
        const double north = fitted[0][1] + x * turn[0][1] + y * turn[1][1];
        const int column = (int)((east + 1000) / 48), row = (int)((800 - north) / 100);
        if (row < 0 || row >= HEIGHT || column < 0 || column + 2 + strlen(city[i]) > WIDTH) continue;
        map[row][column] = 'o';
        memcpy(&map[row][column + 2], city[i], strlen(city[i]));
    }
    puts("Cities placed by the distances between them");
    for (int row = 0; row < HEIGHT; ++row) {
        map[row][WIDTH] = '\0';
        puts(map[row]);
    }
    return 0;
}
