# For ./play and ./test: installs what is missing and builds.

cd "$(dirname "${BASH_SOURCE[0]}")/.."
export PATH  # where none is set, bash has one, but keeps it to itself

fail() { echo "$1" >&2; exit 1; }

# The machine's packages that this game is built from and runs with.
install_missing() {
  local missing log as_root=()
  missing=$(comm -23 <(sort tools/packages.txt) <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort -u))
  [ -n "$missing" ] || return 0
  if [ "$(id -u)" != 0 ]; then
    command -v sudo > /dev/null || fail "These packages are missing, and only root can install them: $(echo $missing)"
    as_root=(sudo)
  fi
  log=$(mktemp "${TMPDIR:-/tmp}/street-kitchen-packages.XXXXXX")
  echo "Installing $(wc -w <<< "$missing") packages and what they need. On a new machine that is a download of some 340 MB, and with the game 3 GB of disk ..."
  { "${as_root[@]}" apt-get update && "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
    apt-get install -y --no-install-recommends $missing; } 2>&1 | tee "$log" | show_progress || {
    tail -n 5 "$log" >&2
    fail "The packages could not be installed; $log tells more. Missing: $(echo $missing)"
  }
  rm -f "$log"
}

# Of what apt says, a line for every tenth of the way.
show_progress() {
  awk '/ newly installed/ { total = $1 + $3 }
    total && /^(Get:|Unpacking |Setting up )/ {
      step = /^Get/ ? "downloaded" : "installed"
      tenths = int(++count[step] * 10 / total / (step == "installed" ? 2 : 1))
      if (tenths > shown[step]) { print "  " tenths * 10 "% " step; shown[step] = tenths; fflush() }
    }'
}

# build FOLDER TARGET [CMAKE OPTIONS ...]
build() {
  local folder=$1 target=$2 program
  shift 2
  if [ ! -w . ]; then
    for program in $target; do
      [ -x "$folder/$program" ] || fail "The game isn't built yet, and you can't write to $PWD. Copy it to a folder of your own."
    done
    return 0
  fi
  # A folder that was copied or moved would go on building the old place.
  [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2> /dev/null)" -ef . ] || rm -rf "$folder"
  [ -f "$folder/build.ninja" ] || { echo "Preparing $folder ..."; cmake -S . -B "$folder" -G Ninja -DCMAKE_BUILD_TYPE=RelWithDebInfo \
    -DCMAKE_C_COMPILER=clang-19 -DCMAKE_CXX_COMPILER=clang++-19 "$@" > "$folder.log" 2>&1 || fail "The build could not be prepared; $folder.log tells why."; }
  NINJA_STATUS='[%f/%t] ' cmake --build "$folder" --target $target || fail "The build failed."
}

install_missing
