/*
 * Puts together the compound values of a character file, such as texts, vectors, transforms and
 * parameter lists, from single reads. Each read moves the place that all windows share, so the
 * order of the calls is the layout of the file. Parameters are read until the window ends.
 */
#include "assets/fob/FobReader.h"

#include "assets/fob/FobLoader.h"
#include "engine/base/Common.h"

using namespace engine;

namespace Kovrel::Fob {

std::string FobReader::ReadString() {
    uint64_t length = 0;
    // The length comes in groups of 7 bits, lowest first; a byte of 0x80 or more says that another
    // follows. 0xAC 0x02 gives 44 + (2 << 7) = 300. Five bytes are the most, and they can exceed
    // 32 bits, hence the 64-bit sum.
    for (int shift = 0;; shift += 7) {
        if (shift > 28) throw FormatError("The length of a text is damaged.");
        uint8_t byte = Read<uint8_t>();
        length |= uint64_t(byte & 0x7F) << shift;
        if (byte < 0x80) break;
    }
    // Asked before the string is made, so that a damaged length doesn't claim memory.
    if (Left() < length) throw FormatError("Unable to read beyond the end of the stream.");
    return std::string(reinterpret_cast<const char*>(Take(size_t(length))), size_t(length));
}

// Each number is read by itself, since the order of a constructor's arguments isn't fixed.
Vec2 FobReader::ReadVector2() {
    float x = Read<float>(), y = Read<float>();
    return {x, y};
}
Vec3 FobReader::ReadVector3() {
    float x = Read<float>(), y = Read<float>(), z = Read<float>();
    return {x, y, z};
}
Quat FobReader::ReadQuaternion() {
    float x = Read<float>(), y = Read<float>(), z = Read<float>(), w = Read<float>();
    // The file has w last, the constructor takes it first.
    return Quat(w, x, y, z);
}
Color FobReader::ReadRgb() {
    Vec3 c = ReadVector3();
    return {c.x, c.y, c.z};
}
Color FobReader::ReadRgba() {
    Color color = ReadRgb();
    color.a = Read<float>();
    return color;
}

void FobReader::ReadTransform(int32_t version, Vec3& position, Quat& rotation, Vec3& scale) {
    position = ReadVector3();
    rotation = ReadQuaternion();
    // Version 1 takes 28 bytes and version 2 takes 40, so a wrong version would shift whatever is
    // read next.
    scale = version < 2 ? Vec3(1) : ReadVector3();
}

static std::string TextOf(const Parameter& parameter) {
    return std::visit(
        [](const auto& value) {
            using T = std::decay_t<decltype(value)>;
            if constexpr (std::is_same_v<T, std::string>) {
                return value;
            } else if constexpr (std::is_same_v<T, std::vector<float>>) {
                return std::to_string(value.size()) + " numbers";
            } else {
                return Value(value).ToText();
            }
        },
        parameter);
}

// The type in the file fixes the type held in the variant, and Find accepts no other: a TYPE_S16
// can't be fetched as int32_t.
static std::optional<Parameter> ReadParameter(FobReader& reader, uint8_t type) {
    switch (ParamDataType(type)) {
        case ParamDataType::TYPE_STRING:
            return reader.ReadString();
        case ParamDataType::TYPE_BOOL:
        case ParamDataType::TYPE_U8:
            return reader.Read<uint8_t>();
        case ParamDataType::TYPE_FLOAT:
            return reader.Read<float>();
        case ParamDataType::TYPE_S8:
            return reader.Read<int8_t>();
        case ParamDataType::TYPE_U16:
            return reader.Read<uint16_t>();
        case ParamDataType::TYPE_S16:
            return reader.Read<int16_t>();
        case ParamDataType::TYPE_U32:
            return reader.Read<uint32_t>();
        case ParamDataType::TYPE_S32:
            return reader.Read<int32_t>();
        case ParamDataType::TYPE_VECTOR:
            // A 16-bit count, then the floats: three numbers take 2 + 12 = 14 bytes.
            return reader.ReadSingleArray(reader.Read<uint16_t>());
    }
    return std::nullopt;
}

Parameters FobReader::ReadParameters() {
    Parameters parameters;
    while (RemainingLength() > 0) {
        FobLoader::Trace("remaining length={0}", RemainingLength());
        const std::string name = ReadString();
        const uint8_t type = Read<uint8_t>();
        auto value = ReadParameter(*this, type);
        if (!value) {
            FobLoader::Warning("{0} Unknown parameter type: {1}", name, type);
            continue;
        }
        // Asked first, so that the text is made only when someone listens.
        if (FobLoader::IsTraced()) FobLoader::Trace("{0}={1}", name, TextOf(*value));
        if (!parameters.Add(name, std::move(*value))) throw FormatError("The parameter " + name + " stands twice.");
    }
    return parameters;
}

BlockHeader FobReader::DeserializeHeader() {
    BlockHeader header;
    header.m_blockID = Read<uint16_t>();
    header.m_blockType = Read<uint16_t>();
    header.m_blockSize = Read<uint32_t>();
    return header;
}

void FobReader::SkipUnknown(const BlockHeader& header) {
    if (!FobLoader::SkipUnknownBlockType) {
        throw UnknownSubBlockTypeException(header.m_resourceID(), header.m_blockType);
    }
    // Counts from the shared place, so a callback of EachSubBlock must not have read from the body
    // when it answers false.
    Skip(header.m_blockSize);
}

}  // namespace Kovrel::Fob
