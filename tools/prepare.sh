# Installs what is missing and builds. Sourced by ./play and ./test; the working directory is the project's.
#
#   build release cellarlight     # a preset, then targets; all if there are none

packages=(
  clang-19 lld-19 cmake ninja-build pkg-config python3
  libsdl2-dev libsdl2-image-dev libsdl2-ttf-dev libsdl2-mixer-dev libbox2d-dev libimgui-dev
  libfmt-dev nlohmann-json3-dev libutfcpp-dev zlib1g-dev libzip-dev libgnutls28-dev nettle-dev libpsl-dev
  libgtest-dev libgmock-dev libbenchmark-dev
  fonts-open-sans fonts-wqy-microhei ca-certificates
)

install_missing() {
  local missing=() package installed
  installed=$(dpkg-query -W -f '${Package} ${Status}\n' "${packages[@]}" "$@" 2>/dev/null || true)
  for package in "${packages[@]}" "$@"; do
    [[ $'\n'$installed$'\n' == *$'\n'"$package install ok installed"$'\n'* ]] || missing+=("$package")
  done
  [ ${#missing[@]} -gt 0 ] || return 0
  # The client library works without libpsl, so a missing one must not stop anybody from playing.
  local is_dispensable=false
  [ "${missing[*]}" != libpsl-dev ] || is_dispensable=true
  if $is_dispensable && [ "$(id -u)" != 0 ]; then return 0; fi

  echo "Installing ${missing[*]}" >&2
  local as_root=()
  if [ "$(id -u)" != 0 ]; then
    as_root=(sudo)
    if ! { command -v sudo && sudo -v; } >/dev/null; then  # asks once
      echo "That needs an administrator: apt-get install ${missing[*]}" >&2
      return 1
    fi
  fi
  # A machine that has just started is often updating its own packages: wait for that.
  local try problem
  for try in {1..12}; do
    problem=$("${as_root[@]}" env LC_ALL=C apt-get update -qq 2>&1) && break
    grep -q 'get lock' <<<"$problem" || { echo "$problem" >&2; break; }
    sleep 10
  done
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
    apt-get install -o DPkg::Lock::Timeout=600 -y --no-install-recommends "${missing[@]}" >&2 || $is_dispensable
}

build() {
  local preset=$1
  shift
  local also=()
  [ "$preset" != sanitize ] || also=(libclang-rt-19-dev)
  install_missing "${also[@]}"
  mkdir -p build
  [ -w ~ ] || export CCACHE_DISABLE=1  # ccache fails where it cannot write
  (
    flock -n 9 || { echo "Waiting for another build to finish" >&2; flock 9; }
    # If the folder has moved since, or was built with older tools, configure from scratch.
    cmake --preset "$preset" >build/configure.log 2>&1 ||
      cmake --preset "$preset" --fresh >build/configure.log 2>&1 || { cat build/configure.log >&2; exit 1; }
    cmake --build "build/$preset" ${1:+--target "$@"} && exit
    # What is built may no longer fit packages that were updated or removed since: then build everything again.
    [ -n "$(find "build/$preset" -name '*.o' ! -newer /var/lib/dpkg/status -print -quit)" ] || exit 1
    echo "Building everything again, because packages have changed" >&2
    rm -rf "build/$preset"
    cmake --preset "$preset" >build/configure.log
    cmake --build "build/$preset" ${1:+--target "$@"}
  ) 9>build/lock
}
