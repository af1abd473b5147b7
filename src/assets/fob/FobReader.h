// Walks over the bytes of a character file. Each block reads its body through a window that knows where the body ends;
// all windows move the one place in the file, and a block that reads past its own end is stopped by the file's end
// only.
#pragma once

#include <bit>
#include <cstring>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "assets/fob/FobExceptions.h"
#include "engine/base/Math.h"
#include "engine/base/OrderedMap.h"

namespace Kovrel::Fob {

static_assert(std::endian::native == std::endian::little, "Character files are read as they lie in memory.");

struct BlockHeader {
    static constexpr size_t Size = 8;
    uint16_t m_blockID = 0, m_blockType = 0;
    uint32_t m_blockSize = 0;
    int32_t m_resourceID() const { return m_blockID == 0xFFFF ? -1 : m_blockID; }
};

enum class ParamDataType : uint8_t {
    TYPE_STRING = 1,
    TYPE_BOOL,
    TYPE_FLOAT,
    TYPE_U8,
    TYPE_S8,
    TYPE_U16,
    TYPE_S16,
    TYPE_U32,
    TYPE_S32,
    TYPE_VECTOR,
};
// Flags are bytes.
using Parameter =
    std::variant<std::string, uint8_t, float, int8_t, uint16_t, int16_t, uint32_t, int32_t, std::vector<float>>;
using Parameters = engine::OrderedMap<std::string, Parameter>;
// The value of that name, or null when there is none. One of another type is a damaged file.
template <class T>
const T* Find(const Parameters& parameters, std::string_view name) {
    const Parameter* found = parameters.Find(name);
    if (!found) return nullptr;
    if (auto* value = std::get_if<T>(found)) return value;
    throw engine::FormatError("The parameter " + std::string(name) + " has a wrong type.");
}

class FobReader {
public:
    // The place in a file, shared by all readers of it.
    struct File {
        std::span<const uint8_t> bytes;
        int64_t position = 0;
    };
    explicit FobReader(File& file) : FobReader(file, int64_t(file.bytes.size()) - file.position) {}

    FobReader GetLimitedReader(int64_t length) const { return {file_, length}; }
    int64_t Position() const { return file_.position; }  // in the file
    int64_t RemainingLength() const { return start_ + length_ - file_.position; }
    bool HasNextBlockResource() const { return RemainingLength() >= int64_t(BlockHeader::Size); }
    // May lead past the end; the next read then fails.
    void Skip(int64_t length) { file_.position += length; }
    // Throws NotEnoughDataException unless the file still has so many bytes: asked before room is made for a count
    // that the file names.
    void Require(uint64_t bytes) const {
        if (Left() < bytes) throw NotEnoughDataException();
    }

    template <class T>
    T Read() {
        static_assert(std::is_arithmetic_v<T>);
        if (Left() < sizeof(T)) throw engine::FormatError("Unable to read beyond the end of the stream.");
        T value;
        memcpy(&value, Take(sizeof(T)), sizeof(T));
        return value;
    }
    // `count` elements that lie in the file as they do in memory.
    template <class T>
    std::vector<T> ReadArray(size_t count) {
        static_assert(std::is_trivially_copyable_v<T>);
        Require(uint64_t(count) * sizeof(T));
        std::vector<T> values(count);
        if (count) memcpy(static_cast<void*>(values.data()), Take(count * sizeof(T)), count * sizeof(T));
        return values;
    }
    std::vector<float> ReadSingleArray(size_t count) { return ReadArray<float>(count); }
    std::vector<uint16_t> ReadUInt16Array(size_t count) { return ReadArray<uint16_t>(count); }
    std::vector<engine::Vec2> ReadVector2Array(size_t count) { return ReadArray<engine::Vec2>(count); }
    std::vector<engine::Vec3> ReadVector3Array(size_t count) { return ReadArray<engine::Vec3>(count); }

    std::string ReadString();
    engine::Vec2 ReadVector2();
    engine::Vec3 ReadVector3();
    engine::Quat ReadQuaternion();
    engine::Color ReadRgb();
    engine::Color ReadRgba();
    // Files before version 2 have no scale.
    void ReadTransform(int32_t version, engine::Vec3& position, engine::Quat& rotation, engine::Vec3& scale);
    Parameters ReadParameters();
    BlockHeader DeserializeHeader();

    // Calls `read(header, reader)` for each part of the body; it answers whether it knows the part's type. Others are
    // skipped, or throw when FobLoader is strict.
    template <class F>
    void EachSubBlock(F&& read) {
        while (HasNextBlockResource()) {
            BlockHeader header = DeserializeHeader();
            FobReader body = GetLimitedReader(header.m_blockSize);
            if (!read(header, body)) SkipUnknown(header);
        }
    }
    void SkipUnknown(const BlockHeader& header);

private:
    FobReader(File& file, int64_t length) : file_(file), start_(file.position), length_(length) {}
    uint64_t Left() const { return uint64_t(std::max<int64_t>(0, int64_t(file_.bytes.size()) - file_.position)); }
    const uint8_t* Take(size_t count) {
        const uint8_t* at = file_.bytes.data() + file_.position;
        file_.position += int64_t(count);
        return at;
    }

    File& file_;
    int64_t start_, length_;
};

}  // namespace Kovrel::Fob
