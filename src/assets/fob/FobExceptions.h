// What is wrong with a character file. FobLoader lets these pass to its caller as they are; anything else that goes
// wrong while it reads arrives as a plain FobLoaderException that holds the cause.
#pragma once

#include <exception>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"

namespace Kovrel::Fob {

struct FobLoaderException : engine::Error {
    explicit FobLoaderException(const std::string& message = {}, std::exception_ptr inner = nullptr)
        : Error(message), innerException(std::move(inner)) {}
    std::exception_ptr innerException;
};

// A block or an array is longer than what is left of the file.
struct NotEnoughDataException : FobLoaderException {
    using FobLoaderException::FobLoaderException;
};
// A block without a body would be read for ever.
struct StreamNotProceedException : FobLoaderException {
    StreamNotProceedException(int64_t position, int64_t start, const std::string& block)
        : FobLoaderException(engine::Format("Stream not proceed curPos={0} <= startPos={1}, block resource was {2}",
                                            position, start, block)) {}
};
struct UnknownBlockTypeException : FobLoaderException {
    UnknownBlockTypeException(int32_t block, uint16_t type)
        : FobLoaderException(engine::Format("blockId={0}, blockType={1}", block, type)) {}
};
struct UnknownSubBlockTypeException : FobLoaderException {
    // The block around it is filled in by who reads that block.
    UnknownSubBlockTypeException(int32_t subBlock, uint16_t subType, int32_t block = 0, int32_t type = 0)
        : FobLoaderException(engine::Format("blockId={0}, blockType={1}, subBlockId={2}, subBlockType={3}", block, type,
                                            subBlock, subType)),
          BlockId(block),
          BlockType(type),
          SubBlockId(subBlock),
          SubBlockType(subType) {}
    int32_t BlockId, BlockType, SubBlockId;
    uint16_t SubBlockType;
};
struct DuplicateBlockException : FobLoaderException {
    explicit DuplicateBlockException(int32_t block) : FobLoaderException(engine::Format("blockId={0}", block)) {}
};
struct JunkAreaException : FobLoaderException {
    using FobLoaderException::FobLoaderException;
};
struct MissingTopLevelBlockException : FobLoaderException {
    using FobLoaderException::FobLoaderException;
};
struct MissingLinkReferenceException : FobLoaderException {
    using FobLoaderException::FobLoaderException;
};

}  // namespace Kovrel::Fob
