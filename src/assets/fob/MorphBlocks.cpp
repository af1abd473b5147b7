#include "assets/fob/MorphBlocks.h"

#include "assets/fob/FobWriter.h"
#include "engine/base/Common.h"

using namespace engine;

namespace Kovrel::Fob {

static MorphShape ReadShape(FobReader& reader) {
    return std::make_shared<std::vector<Vec3>>(reader.ReadVector3Array(reader.Read<uint16_t>()));
}
static void WriteShape(FobWriter& writer, const MorphShape& shape) {
    if (!shape) throw ArgumentError("The shape has no points.", "shape");
    writer.WriteCount<uint16_t>(shape->size());
    writer.WriteArray(*shape);
}

void MorphChannelBlock::AddTarget(float percentage, std::vector<Vec3> points) {
    targetPercentageArray.push_back(percentage);
    targetArray.push_back(std::make_shared<std::vector<Vec3>>(std::move(points)));
    referenceArray.emplace_back();
}
void MorphChannelBlock::AddTarget(float percentage, const std::string& shapeName) {
    targetPercentageArray.push_back(percentage);
    targetArray.emplace_back();
    referenceArray.emplace_back(shapeName);
    isReference = true;
}

void MorphChannelBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    m_resourceName = reader.ReadString();
    channelName = reader.ReadString();
    const size_t count = reader.Read<uint8_t>();
    targetPercentageArray.resize(count);
    targetArray.resize(count);
    referenceArray.resize(count);
    size_t next = 0;
    reader.EachSubBlock([&](const BlockHeader& header, FobReader& body) {
        const bool shared = header.m_blockType == SUBTYPE_MORPH_TARGET_REFERENCE;
        if (!shared && header.m_blockType != SUBTYPE_MORPH_TARGET) return false;
        if (next == count) throw FormatError("The channel " + channelName + " has more targets than it says.");
        targetPercentageArray[next] = body.Read<float>();
        if (shared) {
            referenceArray[next] = body.ReadString();
            isReference = true;
        } else {
            targetArray[next] = ReadShape(body);
        }
        ++next;
        return true;
    });
}

void MorphChannelBlock::SerializeCore(FobWriter& writer) const {
    writer.WriteString(m_resourceName);
    writer.WriteString(channelName);
    writer.WriteCount<uint8_t>(targetArray.size());
    for (size_t i = 0; i < targetArray.size(); ++i) {
        writer.WriteBlock(0, isReference ? SUBTYPE_MORPH_TARGET_REFERENCE : SUBTYPE_MORPH_TARGET, [&] {
            writer.Write(targetPercentageArray.at(i));
            if (isReference) {
                // Readers take no channel that mixes both kinds.
                if (!referenceArray.at(i)) throw ArgumentError("A target of " + channelName + " has no name.");
                writer.WriteString(*referenceArray[i]);
            } else {
                WriteShape(writer, targetArray[i]);
            }
        });
    }
}

void MorphChannelReferenceBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    m_resourceName = reader.ReadString();
    vertexArray = ReadShape(reader);
}
void MorphChannelReferenceBlock::SerializeCore(FobWriter& writer) const {
    writer.WriteString(m_resourceName);
    WriteShape(writer, vertexArray);
}

}  // namespace Kovrel::Fob
