// Reads one character file (a member of an efa archive) into its blocks. The importer walks them in the order of the
// file and builds the figure. Several files may be read at once, each by a loader of its own.
#pragma once

#include "assets/fob/BlockResource.h"
#include "engine/base/SharedEvent.h"
#include "engine/file/Stream.h"

namespace Kovrel::Fob {

class AnimationBlock;
class HierarchyBlock;
struct HierarchyNode;
class MaterialBlock;
class MeshBlock;
class SkinBindingBlock;
class TransformObjectBlock;
class VisualObjectBlock;

class FobLoader {
public:
    template <class T>
    using BlockMap = engine::OrderedMap<int32_t, std::shared_ptr<T>>;

    std::string Filename;  // the name in the archive
    bool SmoothAnimationTangents = false;
    BlockMap<BlockResource> blockMap;  // all of them
    BlockMap<MeshBlock> meshBlockMap;
    BlockMap<MaterialBlock> matBlockMap;
    BlockMap<VisualObjectBlock> voBlockMap;
    BlockMap<TransformObjectBlock> toBlockMap;
    BlockMap<SkinBindingBlock> skinbindBlockMap;
    uint16_t skinBindID = 0xFFFF;  // the latest
    std::shared_ptr<AnimationBlock> AnimBlock;
    int32_t version = 1;

    FobLoader();
    const std::shared_ptr<HierarchyBlock>& rootHierarchy() const { return rootHierarchy_; }
    bool isAnimation() const { return AnimBlock != nullptr; }

    // From where the stream stands to its end. Throws FobLoaderException; the loader is then of no use.
    void Parse(engine::Stream& stream);
    void Parse(std::span<const uint8_t> bytes);

    // What is forgiven. Nothing changes these while files are read.
    inline static bool SkipSingleKeyframeAnimation = true;
    inline static bool SkipUnknownBlockType = true;
    inline static bool SkipJunkArea = true;
    inline static bool SkipDuplicateBlock = false;
    inline static bool SkipCheckTopLevelBlock = false;
    inline static bool SkipCheckLinkReference = false;

    // A developer may listen to what is found in a file: tag, format and its arguments.
    using Report = engine::SharedEvent<const std::string&, const std::string&, const std::vector<engine::Value>&>;
    inline static Report TraceFunction, WarningFunction, ErrorFunction;
    static bool IsTraced() { return TraceFunction.IsHeard(); }
    template <class... Args>
    static void TaggedTrace(const char* tag, const char* format, const Args&... args) {
        if (TraceFunction.IsHeard()) TraceFunction(tag, format, {engine::Value(args)...});
    }
    template <class... Args>
    static void TaggedWarning(const char* tag, const char* format, const Args&... args) {
        if (WarningFunction.IsHeard()) WarningFunction(tag, format, {engine::Value(args)...});
    }
    template <class... Args>
    static void TaggedError(const char* tag, const char* format, const Args&... args) {
        if (ErrorFunction.IsHeard()) ErrorFunction(tag, format, {engine::Value(args)...});
    }
    template <class... Args>
    static void Trace(const char* format, const Args&... args) {
        TaggedTrace("FobLoader", format, args...);
    }
    template <class... Args>
    static void Warning(const char* format, const Args&... args) {
        TaggedWarning("FobLoader", format, args...);
    }
    template <class... Args>
    static void Error(const char* format, const Args&... args) {
        TaggedError("FobLoader", format, args...);
    }

private:
    void ParseBlocks(std::span<const uint8_t> bytes);
    static std::shared_ptr<BlockResource> DeserializeContent(FobReader& reader, int32_t version,
                                                             const BlockHeader& header);
    void ProcessBlock(const std::shared_ptr<BlockResource>& block);
    void Precalculate();

    std::shared_ptr<HierarchyBlock> rootHierarchy_;
};

}  // namespace Kovrel::Fob
