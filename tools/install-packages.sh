# Installs what packages.txt lists and this machine lacks. Sourced by ./test and ./demo.
# shellcheck shell=sh disable=SC2046,SC2086  # the lists are meant to fall apart into words

missing=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $(cat packages.txt) 2>/dev/null |
  sed -n 's/^installed //p' | grep -vxFf - packages.txt) || true

if [ -n "$missing" ]; then
  echo "== Installing packages:" $missing
  apt="env DEBIAN_FRONTEND=noninteractive apt-get -qq"
  [ "$(id -u)" = 0 ] || apt="sudo $apt"
  if ! { $apt update && $apt install --yes --no-install-recommends $missing; }; then
    echo "Could not install these Debian packages:" $missing >&2
    exit 1
  fi
fi
