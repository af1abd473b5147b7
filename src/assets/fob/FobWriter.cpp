/*
 * Builds the bytes of a character file in memory, block after block. Add numbers a block, writes
 * its header and has the block write its own body back through this writer; WriteBlock fills in
 * the size once the body stands. Bodies nest further blocks in the same way.
 */
#include "assets/fob/FobWriter.h"

#include "engine/base/Common.h"

using namespace engine;

namespace Kovrel::Fob {

FobWriter::FobWriter() {
    // The version takes id 0, so a caller's first block gets 1.
    VersionBlock version;
    version.m_version = 2;
    Add(version);
}

uint16_t FobWriter::Add(BlockResource& block) {
    // Ids run from 0 to 65534; stopping here keeps next_ from wrapping round and giving an id
    // twice.
    if (next_ == 0xFFFF) throw ArgumentError("A character file has at most 65535 blocks.", "block");
    block.m_blockID = next_++;
    WriteBlock(block.m_blockID, uint16_t(block.m_blockType()), [&] { block.SerializeCore(*this); });
    return block.m_blockID;
}

ArgumentError FobWriter::TooLong(size_t count) {
    return ArgumentError("A character file has no room for " + std::to_string(count) + " of these.", "count");
}

void FobWriter::WriteString(std::string_view text) {
    // Seven bits to a byte, lowest first, with the top bit set while more follow: 300 becomes 0xAC
    // 0x02. An empty text is one zero byte.
    size_t length = text.size();
    for (; length >= 0x80; length >>= 7) Write(uint8_t(length | 0x80));
    Write(uint8_t(length));
    Append(text.data(), text.size());
}
void FobWriter::WriteVector3(const Vec3& v) {
    Append(&v, sizeof v);
}
void FobWriter::WriteRgb(const Color& c) {
    WriteVector3({c.r, c.g, c.b});
}
void FobWriter::WriteRgba(const Color& c) {
    Append(&c, sizeof c);
}
void FobWriter::WriteTransform(const Vec3& position, const Quat& rotation, const Vec3& scale) {
    WriteVector3(position);
    WriteVector3({rotation.x, rotation.y, rotation.z});
    Write(rotation.w);
    WriteVector3(scale);
}

// No count is written, so a reader must take the end from the size of the surrounding block.
void FobWriter::WriteParameters(const Parameters& parameters) {
    // In the order of the variant.
    static constexpr ParamDataType Types[] = {
        ParamDataType::TYPE_STRING, ParamDataType::TYPE_U8,  ParamDataType::TYPE_FLOAT,
        ParamDataType::TYPE_S8,     ParamDataType::TYPE_U16, ParamDataType::TYPE_S16,
        ParamDataType::TYPE_U32,    ParamDataType::TYPE_S32, ParamDataType::TYPE_VECTOR,
    };
    for (auto& [name, parameter] : parameters) {
        WriteString(name);
        // The variant's index picks the type, so Types must change along with the variant.
        Write(uint8_t(Types[parameter.index()]));
        std::visit(
            [&](const auto& value) {
                using T = std::decay_t<decltype(value)>;
                if constexpr (std::is_same_v<T, std::string>) {
                    WriteString(value);
                } else if constexpr (std::is_same_v<T, std::vector<float>>) {
                    WriteCount<uint16_t>(value.size());
                    WriteArray(value);
                } else {
                    Write(value);
                }
            },
            parameter);
    }
}

}  // namespace Kovrel::Fob
