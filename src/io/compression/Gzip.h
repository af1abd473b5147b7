// Packs and unpacks gzip data: one file or one picture, with a checksum, without a name.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/file/Stream.h"

void GzipCompress(engine::Stream& from, engine::Stream& to);
std::vector<uint8_t> GzipCompress(std::span<const uint8_t> bytes);
// Throws FormatError for damaged data.
std::vector<uint8_t> GzipDecompress(std::span<const uint8_t> bytes);
