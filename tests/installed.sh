#!/bin/sh
# Uses an installation, and the source tree, as a host would: tests/installed.sh PREFIX, from a scratch folder.
set -eu
prefix=$1
examples=$(dirname "$0")/../examples
library=$(find "$prefix" -name libkx4.so.1)
solution='x = 0.0909091, y = 0.636364 .* status 0'

export PKG_CONFIG_PATH="${library%/*}/pkgconfig"
cc "$examples"/host/host.c $(pkg-config --cflags --libs kx4) -Wl,-rpath,"$(pkg-config --variable=libdir kx4)" -o host
./host | grep "$solution"

cmake -S "$examples"/host -B by-cmake -G Ninja -DCMAKE_PREFIX_PATH="$prefix" >/dev/null
cmake --build by-cmake >/dev/null
by-cmake/host | grep "$solution"

# A project around the source tree gets the package without its tests, and can link it in the checked build.
cat >CMakeLists.txt <<END
cmake_minimum_required(VERSION 3.25)
project(around CXX)
find_package(GTest REQUIRED)
enable_testing()
add_subdirectory($(realpath "$examples"/..) kx4 EXCLUDE_FROM_ALL)
add_executable(cholesky $(realpath "$examples")/cholesky.cpp)
target_link_libraries(cholesky PRIVATE torvenix)
END
cmake -S . -B around -G Ninja -DKX4_CHECKED=ON >/dev/null
ctest --test-dir around -N | grep 'Total Tests: 0'
cmake --build around >/dev/null
around/cholesky

# The serial BLAS, and no empty entry in the path, which would mean the working directory.
for binary in "$library" "$prefix"/bin/torvenix; do
    readelf -d "$binary" | grep 'RUNPATH.*\[[^:]*openblas-serial\]'
done

"$prefix"/bin/torvenix <"$examples"/convection.answers >screen
grep '2-norm of error' screen
test "$(wc -l <solution)" = 1600

cp "$examples"/fracture.* .
"$prefix"/bin/ldq fracture.ini >/dev/null
grep -q Neighbours fracture.neighbours
