#!/usr/bin/env bash
# Installs what is missing, builds Purnel and runs its tests: once as it is shipped and once with the
# sanitizers, which notice what a passing test may hide.
set -euo pipefail
cd "$(dirname "$0")/.."
tools/setup.sh
for preset in release sanitize; do
  cmake --preset "$preset" >/dev/null
  cmake --build --preset "$preset"
  ctest --preset "$preset"
done
