#!/usr/bin/env bash
# Installs what is missing, builds Purnel and runs its tests. `tools/test.sh sanitize` does the same with the
# sanitizers, which take longer and notice what a passing test may hide.
set -euo pipefail
cd "$(dirname "$0")/.."
preset=${1:-release}
tools/setup.sh
cmake --preset "$preset" >/dev/null
cmake --build --preset "$preset"
ctest --preset "$preset"
