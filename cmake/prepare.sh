# Sourced by ./test and ./run: installs what Debian 12 lacks, then builds.
packages="g++ cmake ninja-build ccache pkg-config qt6-base-dev libqt6sql6-sqlite libcurl4-openssl-dev
libssl-dev zlib1g-dev libzip-dev libsqlite3-dev libgumbo-dev fonts-dejavu-core
python3-aiosmtpd python3-pyftpdlib openssl curl xdg-utils"
missing=$(for package in $packages; do
    dpkg -s "$package" 2>/dev/null | grep -q '^Status: .* installed$' || echo "$package"
done)
if [ -n "$missing" ]; then
    echo "Installing" $missing
    if [ "$(id -u)" = 0 ]; then as_root=; else as_root=sudo; fi
    $as_root apt-get update -qq
    DEBIAN_FRONTEND=noninteractive $as_root apt-get install -y -qq --no-install-recommends $missing >/dev/null
fi

cmake --preset default >/dev/null
cmake --build --preset default
