# Sourced by ./play, ./test and the level tools: installs missing packages and defines build().

cd "$(dirname "${BASH_SOURCE[0]}")/.."
export PATH  # if PATH is not set, bash uses a default, but does not pass it to other programs

fail() { echo "$1" >&2; exit 1; }

# Installs the packages listed in packages.txt that are missing, with sudo if necessary.
install_missing() {
  local missing log as_root=()
  missing=$(comm -23 <(sort tools/packages.txt) <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort -u))
  [ -n "$missing" ] || return 0
  if [ "$(id -u)" != 0 ]; then
    command -v sudo > /dev/null || fail "These packages are missing, and there is no sudo to install them. Install them as root: $(echo $missing)"
    as_root=(sudo)
  fi
  log=$(mktemp "${TMPDIR:-/tmp}/street-kitchen-packages.XXXXXX")
  echo "Installing $(wc -w <<< "$missing") packages and their dependencies. On a new machine this downloads about 340 MB; with the game it takes 3 GB of disk space ..."
  { "${as_root[@]}" apt-get update && "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
    apt-get install -y --no-install-recommends $missing; } 2>&1 | tee "$log" | show_progress || {
    tail -n 5 "$log" >&2
    fail "apt-get could not install the packages; see $log. Missing: $(echo $missing)"
  }
  rm -f "$log"
}

# Reduces apt-get's output to one line for every 10 % downloaded or installed.
show_progress() {
  awk '/ newly installed/ { total = $1 + $3 }
    total && /^(Get:|Unpacking |Setting up )/ {
      step = /^Get/ ? "downloaded" : "installed"
      tenths = int(++count[step] * 10 / total / (step == "installed" ? 2 : 1))
      if (tenths > shown[step]) { print "  " tenths * 10 "% " step; shown[step] = tenths; fflush() }
    }'
}

# build FOLDER "TARGET ..." [CMAKE OPTION ...]: configures the folder if it is new, and builds the targets.
build() {
  local folder=$1 target=$2 program
  shift 2
  if [ ! -w . ]; then
    for program in $target; do
      [ -x "$folder/$program" ] || fail "The game is not built yet, and $PWD is not writable. Copy the project to a folder that you can write to."
    done
    return 0
  fi
  # A build folder that was copied or moved still builds the sources of its old location, so it is deleted.
  [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2> /dev/null)" -ef . ] || rm -rf "$folder"
  [ -f "$folder/build.ninja" ] || { echo "Configuring $folder ..."; cmake -S . -B "$folder" -G Ninja -DCMAKE_BUILD_TYPE=RelWithDebInfo \
    -DCMAKE_C_COMPILER=clang-19 -DCMAKE_CXX_COMPILER=clang++-19 "$@" > "$folder.log" 2>&1 || fail "CMake could not configure $folder; see $folder.log."; }
  NINJA_STATUS='[%f/%t] ' cmake --build "$folder" --target $target || fail "The build failed. Correct the errors above."
}

install_missing
