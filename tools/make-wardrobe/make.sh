#!/bin/bash
# For the build: make.sh <program> <project> <assets>. Without the data package the game can still be built and started.
package=$("$2/tools/make-wardrobe/package.sh") || exit 0
exec "$1" make "$2" "$package" "$3"
