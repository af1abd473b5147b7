// Writes character files: the makers of the wardrobe fill blocks and add them in the order in which they refer to each
// other, with the hierarchy or the animation last.
//
//   FobWriter fob;
//   HierarchyBlock tree;
//   auto root = tree.Add(fob.Add(bone), nullptr);
//   tree.Add(fob.Add(arm), root);
//   fob.Add(tree);
//   archive.AddFob("dress.fob", fob.Bytes());
#pragma once

#include "assets/fob/BlockResource.h"

namespace Kovrel::Fob {

class FobWriter {
public:
    FobWriter();

    // Gives the block the next free id and writes it. What refers to the block takes the id from here.
    uint16_t Add(BlockResource& block);
    const std::vector<uint8_t>& Bytes() const { return bytes_; }

    // For the bodies of blocks.
    template <class T>
    void Write(T value) {
        static_assert(std::is_arithmetic_v<T>);
        Append(&value, sizeof value);
    }
    template <class T>
    void WriteArray(const std::vector<T>& values) {
        static_assert(std::is_trivially_copyable_v<T>);
        Append(values.data(), values.size() * sizeof(T));
    }
    void WriteString(std::string_view text);
    void WriteVector3(const engine::Vec3& v);
    void WriteRgb(const engine::Color& color);
    void WriteRgba(const engine::Color& color);
    void WriteTransform(const engine::Vec3& position, const engine::Quat& rotation, const engine::Vec3& scale);
    void WriteParameters(const Parameters& parameters);
    // A count in `T`; throws ArgumentError when the format has no room for it.
    template <class T>
    void WriteCount(size_t count) {
        if (count > std::numeric_limits<T>::max()) throw TooLong(count);
        Write(T(count));
    }
    // A header, and the body that `write` adds.
    template <class F>
    void WriteBlock(uint16_t id, uint16_t type, F&& write) {
        Write(id);
        Write(type);
        Write(uint32_t(0));
        size_t start = bytes_.size();
        write();
        uint32_t size = uint32_t(bytes_.size() - start);
        memcpy(bytes_.data() + start - sizeof size, &size, sizeof size);
    }

private:
    static engine::ArgumentError TooLong(size_t count);
    void Append(const void* from, size_t count) {
        auto* bytes = static_cast<const uint8_t*>(from);
        bytes_.insert(bytes_.end(), bytes, bytes + count);
    }

    std::vector<uint8_t> bytes_;
    uint16_t next_ = 0;
};

}  // namespace Kovrel::Fob
