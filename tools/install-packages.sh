# Installs what packages.txt lists and this machine lacks. Sourced by ./test and ./demo.

missing=""
for package in $(cat packages.txt); do
  state=$(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null) || true
  [ "$state" = installed ] || missing="$missing $package"
done

if [ -n "$missing" ]; then
  echo "== Installing packages:$missing"
  as_root=""
  [ "$(id -u)" = 0 ] || as_root=sudo
  export DEBIAN_FRONTEND=noninteractive
  # shellcheck disable=SC2086  # the list is meant to fall apart into words
  if ! { $as_root apt-get -qq update &&
         $as_root apt-get -qq install --yes --no-install-recommends $missing; }; then
    echo "Could not install these Debian packages:$missing" >&2
    exit 1
  fi
fi
