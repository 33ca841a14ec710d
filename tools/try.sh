#!/usr/bin/env bash
# Installs what is missing, builds Purnel and sews a drawing from examples/. Any arguments go to CMake.
set -euo pipefail
cd "$(dirname "$0")/.."
tools/setup.sh
cmake --preset release -DPURNEL_WERROR=OFF "$@" >/dev/null
cmake --build --preset release --target purnel
build/release/purnel convert examples/bee.svg -o build/bee.pes -o build/bee.png
echo
echo "build/bee.pes is ready for a Brother or Baby Lock machine, and build/bee.png shows how it will look."
echo "Now a drawing of your own:"
echo "  build/release/purnel convert my-drawing.svg -o my-drawing.pes"
echo "docs/guide.md tells how to prepare it."
