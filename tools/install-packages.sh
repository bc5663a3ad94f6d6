# Installs what this machine lacks of the lists in $packages, or else of packages.txt.
# Sourced by ./test, ./demo and tools/fuzz.
# shellcheck shell=sh disable=SC2046,SC2086  # the lists are meant to fall apart into words

wanted=$(cat ${packages:-packages.txt})
installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null |
  sed -n 's/^installed //p')
missing=$(echo "$wanted" | grep -vxF "${installed:-none}") || true

if [ -n "$missing" ]; then
  echo "== Installing packages:" $missing
  apt="env DEBIAN_FRONTEND=noninteractive apt-get -qq"
  [ "$(id -u)" = 0 ] || apt="sudo $apt"
  if ! { $apt update && $apt install --yes --no-install-recommends $missing; }; then
    echo "Could not install these Debian packages:" $missing >&2
    exit 1
  fi
fi
