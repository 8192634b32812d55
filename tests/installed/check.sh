#!/bin/sh
# Installs the library into a scratch folder and builds programs against it as its users do: C99 through pkg-config,
# C++ through CMake. Arguments: the build folder, the C compiler, the flags of this build, and the emulator that runs its
# programs where the machine can't.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
build=$1 cc=$2 flags=$3 emulator=${4:-}
scratch=$(mktemp -d)
trap 'rm -rf "$scratch"' EXIT

cmake --install "$build" --prefix "$scratch/usr" >/dev/null
library=$(dirname "$(find "$scratch/usr" -name libxelc.so)")
export LD_LIBRARY_PATH="$library" PKG_CONFIG_PATH="$library/pkgconfig"

# shellcheck disable=SC2046,SC2086
"$cc" $flags -std=c99 -pedantic -Wall -Wextra -Werror "$here/client.c" -o "$scratch/client_c" \
    $(pkg-config --cflags --libs xelc)
$emulator "$scratch/client_c"

# Old compilers take the headers, too.
# shellcheck disable=SC2046,SC2086
echo '#include <xel.h>' | "$cc" $flags -std=c90 -pedantic-errors -fsyntax-only $(pkg-config --cflags xelc) -x c -

cmake -S "$here" -B "$scratch/build" -DCMAKE_PREFIX_PATH="$scratch/usr" -DCMAKE_CXX_FLAGS="$flags" \
    -DVERSION="$(pkg-config --modversion xelc)" >/dev/null
cmake --build "$scratch/build" >/dev/null
$emulator "$scratch/build/client_cpp"

# The C program with a library, as much of it as it needs, that was linked with flags for inexact arithmetic. It is part
# of another project, whose build type stays open and whose targets may have any name, and is installed with it.
mkdir "$scratch/parent"
cat >"$scratch/parent/CMakeLists.txt" <<end
cmake_minimum_required(VERSION 3.25)
project(parent C)
add_library(m INTERFACE)
add_subdirectory("$here/../.." xelc)
end
# shellcheck disable=SC2046
cmake -S "$scratch/parent" -B "$scratch/inexact" -DXEL_FOLDERS=random -DCMAKE_BUILD_TYPE= \
    $(sed -nE 's/^(CMAKE_CXX_COMPILER|XEL_32BIT):[^=]*=/-D\1=/p' "$build/CMakeCache.txt") \
    -DCMAKE_SHARED_LINKER_FLAGS="-Ofast -funsafe-math-optimizations" >/dev/null
grep -q '^CMAKE_BUILD_TYPE:[A-Z]*=$' "$scratch/inexact/CMakeCache.txt"
grep -q -e ' -O3 ' "$scratch/inexact/compile_commands.json"
cmake --build "$scratch/inexact" >/dev/null
LD_LIBRARY_PATH="$scratch/inexact/xelc" $emulator "$scratch/client_c"
cmake --install "$scratch/inexact" --prefix "$scratch/with_parent" >/dev/null
cmake -S "$here" -B "$scratch/found" -DCMAKE_PREFIX_PATH="$scratch/with_parent" -DCMAKE_CXX_FLAGS="$flags" >/dev/null

# Every function that the headers declare can be linked.
grep -rhoE '^XEL_API [^;(]*' "$scratch/usr/include" | sed -E 's/\[.*//; s/.*[ *]//' | sort -u >"$scratch/declared"
nm -D --defined-only "$library/libxelc.so" | sed 's/.* //; s/@.*//' | sort -u >"$scratch/defined"
missing=$(comm -23 "$scratch/declared" "$scratch/defined")
if [ -n "$missing" ]; then
    printf 'declared, but not in the library:\n%s\n' "$missing"
    exit 1
fi
