#!/usr/bin/env bash
# Installs the Debian packages that Purnel is built with, if any is missing.
set -euo pipefail

packages=(
  g++ cmake ninja-build pkg-config clang-format
  libexpat1-dev libicu-dev zlib1g-dev libbz2-dev
  libpolyclipping-dev libcairo2-dev libpng-dev
  libjpeg-dev libwebp-dev libgif-dev libtiff-dev
  libharfbuzz-dev libfontconfig-dev fonts-liberation
  nlohmann-json3-dev libfmt-dev
  curl util-linux
  libssl-dev openssl iproute2
  libsystemd-dev dbus-daemon
  libgtest-dev libbenchmark-dev
)

missing=()
for package in "${packages[@]}"; do
  status=$(dpkg-query --show --showformat='${db:Status-Status}' "$package" 2>/dev/null || true)
  [[ $status == installed ]] || missing+=("$package")
done
[[ ${#missing[@]} -eq 0 ]] && exit 0

as_root=()
if [[ $(id -u) -ne 0 ]]; then
  as_root=(sudo)
  if ! command -v sudo >/dev/null; then
    echo "Packages are missing, and there is no sudo to install them. Become root with \"su -\", run this, and try again:"
    echo "  apt-get update && apt-get install --no-install-recommends ${missing[*]}"
    exit 1
  fi >&2
fi
echo "Installing ${missing[*]}"
"${as_root[@]}" apt-get update -qq
"${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
