#!/usr/bin/env bash
# Installs what is missing, builds Purnel and sews a drawing from examples/.
set -euo pipefail
cd "$(dirname "$0")/.."
tools/setup.sh
cmake --preset release >/dev/null
cmake --build --preset release
