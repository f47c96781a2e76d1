# What run, test and bench share. They source this file from the top folder of the checkout.

jobs=${VANTREL_JOBS:-$(nproc)}

# Python compiles the game server once for all who start it, also where the machine tells it to keep nothing: that is half
# a second of each start.
export PYTHONDONTWRITEBYTECODE= PYTHONPYCACHEPREFIX=$PWD/build/python

missing_packages() {
    comm -23 <(printf '%s\n' "$@" | sort -u) \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' "$@" 2>/dev/null | sed -n 's/^installed //p' | sort -u)
}

# install_packages NAME...: installs those that are missing, and costs a few milliseconds when none is.
install_packages() {
    local missing
    missing=$(missing_packages "$@")
    [ -n "$missing" ] || return 0
    (
        # Checkouts that are set up at the same time take turns.
        exec 9</var/lib/dpkg
        flock 9
        missing=$(missing_packages "$@")
        [ -n "$missing" ] || exit 0
        echo "Installing Debian packages:" $missing
        as_root=()
        [ "$(id -u)" = 0 ] || as_root=(sudo)
        "${as_root[@]}" apt-get update -qq
        "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
            -o DPkg::Lock::Timeout=600 $missing </dev/null
    )
}

# build PRESET TARGET...: brings the targets up to date in build/PRESET. Whoever builds there at the same time takes turns.
build() {
    local preset=$1
    shift
    install_packages $(sed 's/#.*//' tools/packages)
    mkdir -p build
    (
        flock 9
        # Ninja configures anew by itself when a CMakeLists.txt has changed, but doesn't know the presets.
        if [ ! -f "build/$preset/build.ninja" ] || [ CMakePresets.json -nt "build/$preset/build.ninja" ]; then
            cmake --preset "$preset"
        fi
        ninja -C "build/$preset" -j "$jobs" "$@"
    ) 9>"build/$preset.lock"
}
