# Functions of ./run and ./test: print progress, install missing packages, and build a preset.

say() { printf '\n== %s\n' "$*"; }

fail() {
    printf '\n%s\n' "$*" >&2
    exit 1
}

packages=(
    clang-19 libclang-rt-19-dev llvm-19 mold ccache cmake ninja-build pkg-config git
    libsdl2-dev libgles-dev libegl-dev libegl1 libgles2 libgl1-mesa-dri libegl-mesa0
    libfreetype-dev libharfbuzz-dev libfribidi-dev libpng-dev libjpeg62-turbo-dev libastcenc-dev libopenal-dev
    libvorbis-dev libbullet-dev libcurl4-openssl-dev libssl-dev zlib1g-dev libzstd-dev libzip-dev
    nlohmann-json3-dev librsvg2-dev libgtest-dev libgmock-dev libbenchmark-dev libnotify-bin
)

install_packages() {
    local missing=() package
    for package in "${packages[@]}"; do
        [ "$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    command -v apt-get >/dev/null ||
        fail "These Debian 12 packages are missing and apt-get is not here to install them: ${missing[*]}"
    say "Installing ${#missing[@]} packages: ${missing[*]}"
    local as_root=()
    [ "$(id -u)" -eq 0 ] || as_root=(sudo)
    "${as_root[@]}" apt-get update -qq &&
        "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
            "${missing[@]}" >/dev/null ||
        fail "The packages could not be installed. Check the network and try: apt-get install ${missing[*]}"
}

# build PRESET [TARGET...]
build() {
    local preset=$1 log
    shift
    log=$(mktemp)
    local joined=()
    [ -d "build/$preset" ] || joined=(-DCMAKE_UNITY_BUILD=ON) # faster for a full build: see cmake/House.cmake
    say "Building ($preset)"
    cmake --preset "$preset" "${joined[@]}" >"$log" 2>&1 || {
        cat "$log" >&2
        fail "CMake could not configure the build: see its output above. 'rm -rf build' removes old settings."
    }
    rm -f "$log"
    local begun result=0
    begun=$(mktemp)
    cmake --build --preset "$preset" ${1:+--target "$@"} || result=1
    # Sources saved during the build may be older than their object files: touch them, or the next build skips them.
    find . -path ./build -prune -o -newer "$begun" -regex '.*\.\(cpp\|h\|inl\)' -exec touch {} +
    rm -f "$begun"
    [ $result -eq 0 ] || fail "The build failed. Fix the first error above, and start again."
}
