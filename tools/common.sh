# Functions for the scripts run, test and bench/run. They source this file in the top folder of the checkout.

jobs=${VANTREL_JOBS:-$(nproc)}

# Lets Python keep the compiled game server, even if the machine's settings forbid it. This saves half a second at each
# start of the server.
export PYTHONDONTWRITEBYTECODE= PYTHONPYCACHEPREFIX=$PWD/build/python

missing_packages() {
    comm -23 <(printf '%s\n' "$@" | sort -u) \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' "$@" 2>/dev/null | sed -n 's/^installed //p' | sort -u)
}

# install_packages NAME...: installs the packages that are missing. This takes a few milliseconds if none is.
install_packages() {
    command -v dpkg-query >/dev/null || return 0  # not a Debian system
    local missing
    missing=$(missing_packages "$@")
    [ -n "$missing" ] || return 0
    (
        # Only one checkout installs packages at a time.
        exec 9</var/lib/dpkg
        flock 9
        missing=$(missing_packages "$@")
        [ -n "$missing" ] || exit 0
        echo "Installing Debian packages:" $missing
        as_root=()
        [ "$(id -u)" = 0 ] || as_root=(sudo)
        install="apt-get install --no-install-recommends $(echo $missing)"
        # If the update fails, perhaps only one of many package sources is gone. So try to install the packages anyway.
        "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
            sh -c "apt-get update -qq; $install -y -qq --no-remove -o DPkg::Lock::Timeout=600" </dev/null || {
            echo "Install the packages as root:"
            echo "apt-get update; $install"
            echo "Then call $0 again as $(id -un)."
            exit 1
        } >&2
    )
}

# is_configured PRESET: returns true if build/PRESET has the current settings. CMakeLists.txt adds -Werror in CI only.
is_configured() {
    local file=build/$1/build.ninja is_strict=
    if [ ! -f "$file" ] || [ CMakePresets.json -nt "$file" ]; then return 1; fi
    # The file contains absolute paths, which are wrong after the checkout was moved or copied.
    grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "build/$1/CMakeCache.txt" || return 1
    if grep -q -- -Werror "$file"; then is_strict=yes; fi
    [ "$is_strict" = "${CI+yes}" ]
}

# build PRESET TARGET...: builds the targets in build/PRESET. Only one build at a time runs in this folder.
build() {
    local preset=$1 packages
    shift
    if [ -n "${SUDO_UID:-}" ] && [ ! -O . ]; then
        echo "Call this command without sudo. Otherwise, its files would belong to root." >&2
        exit 1
    fi
    packages=$(sed 's/#.*//' tools/packages)
    install_packages $packages
    mkdir -p build
    (
        flock -n 9 || { echo "Waiting for another build in this folder"; flock 9; }
        # Ninja runs CMake again by itself if a CMakeLists.txt has changed, but not if other settings have.
        if ! is_configured "$preset"; then
            command -v dpkg-query >/dev/null ||
                echo "This isn't a Debian system. The build needs the programs and libraries of these Debian packages:" $packages
            # These files contain former paths. If CMake fails, the next call must run it again.
            rm -f "build/$preset/CMakeCache.txt" "build/$preset/build.ninja"
            cmake --preset "$preset"
        fi
        ninja -C "build/$preset" -j "$jobs" "$@"
    ) 9>"build/$preset.lock"
}
