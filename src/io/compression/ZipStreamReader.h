// Reads a zip archive from front to back in one go, without the list at its end and without moving back. So what stands
// before a damage can still be used. Character archives are read this way.
//
//   ZipStreamReader zip(stream);
//   while (zip.Next()) if (wanted(zip.Name())) use(zip.Read());
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/file/Stream.h"

class ZipStreamReader {
public:
    explicit ZipStreamReader(engine::Stream& stream) : stream_(stream), buffer_(BufferSize) {}

    // Goes on to the next entry, in the order stored; false after the last one. An entry that wasn't read is passed
    // over. Throws FormatError where the archive is damaged or cut off.
    bool Next();
    const std::string& Name() const { return name_; }  // as stored, with "/" between folders
    // All of the entry, unpacked. Throws FormatError unless these are the bytes that were packed.
    std::vector<uint8_t> Read();

private:
    static constexpr uint32_t LocalHeader = 0x04034b50, CentralHeader = 0x02014b50, EndRecord = 0x06054b50,
                              TrailerMark = 0x08074b50;
    static constexpr uint16_t Encrypted = 1, SizesAfterData = 8;  // flags
    static constexpr uint16_t Stored = 0, Deflated = 8;           // methods
    static constexpr size_t BufferSize = 65536;
    static constexpr size_t MostUnpacked = 64 << 20;  // the avatar's largest picture has a few megabytes
    bool Fill();                                      // false at the end of the stream
    void Take(void* to, size_t count);
    void Skip(int64_t count);
    template <class T>
    T Number();
    std::vector<uint8_t> Inflate();
    void ReadTrailer();
    [[noreturn]] void Fail(const char* reason) const;

    engine::Stream& stream_;
    std::vector<uint8_t> buffer_;
    size_t at_ = 0, end_ = 0;  // what is left in the buffer
    std::string name_;
    uint16_t flags_ = 0, method_ = 0;
    uint32_t crc_ = 0, packedSize_ = 0, size_ = 0;
    bool pending_ = false;  // the entry's bytes are still to come
};
