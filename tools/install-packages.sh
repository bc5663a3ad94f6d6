# Installs what this machine lacks of the lists in $packages, or else of packages.txt.
# Sourced by ./test, ./demo and tools/fuzz.
# shellcheck shell=sh disable=SC2046,SC2086  # the lists are meant to fall apart into words

# A new machine is often busy installing its updates: this waits for them. apt-get tells only of errors.
apt_get() {
  waiting=
  until said=$($as_root env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get -qq "$@" 2>&1); do
    case $said in
      *"Could not get lock"*) ;;
      *) echo "$said" >&2; return 1 ;;
    esac
    [ -n "$waiting" ] || echo "== Waiting for another program that installs packages"
    waiting=yes
    sleep 2
  done
}

wanted=$(cat ${packages:-packages.txt})
installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null |
  sed -n 's/^installed //p')
missing=$(echo "$wanted" | grep -vxF "${installed:-none}") || true

if [ -n "$missing" ]; then
  echo "== Installing packages:" $missing
  as_root=
  [ "$(id -u)" = 0 ] || as_root=sudo
  if ! { apt_get update && apt_get install --yes --no-install-recommends $missing; }; then
    echo "Could not install these Debian packages:" $missing >&2
    exit 1
  fi
fi
