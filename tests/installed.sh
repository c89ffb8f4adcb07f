#!/bin/sh
# Uses an installation as a host would: tests/installed.sh PREFIX, from a folder that may be written to.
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
