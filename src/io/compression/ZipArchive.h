// The zip format itself: finds the entries of an archive and where their bytes lie, unpacks them into a folder, and
// writes new archives. The game reads archives through IZipFile, which stands on this.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/file/Stream.h"

class ZipArchive {
public:
    struct Entry {
        std::string name;
        bool isDirectory = false, encrypted = false;
        int32_t method = 0;
        uint32_t crc = 0;
        int64_t compressedSize = 0, uncompressedSize = 0;
        int64_t headerOffset = 0;
    };

    // Reads the list of entries. Throws FormatError for what isn't a zip archive.
    explicit ZipArchive(std::shared_ptr<engine::Stream> stream);

    const std::vector<Entry>& Entries() const { return entries_; }
    // Where the entry's stored bytes begin.
    int64_t DataOffset(const Entry& entry) const;
    std::unique_ptr<engine::Stream> OpenReader(const Entry& entry) const {
        return OpenReader(stream_, entry, DataOffset(entry));
    }
    // Throws FormatError, before anything is read, for entries that can't be what they claim to be.
    static std::unique_ptr<engine::Stream> OpenReader(const std::shared_ptr<engine::Stream>& archive,
                                                      const Entry& entry, int64_t dataOffset);
    // Throws FormatError when the unpacked bytes aren't those that were packed.
    void Extract(const Entry& entry, engine::Stream& to) const;

    // Copies at most `length` bytes in pieces of 32 KB, stops early where the source ends; returns how many.
    static int64_t Copy(engine::Stream& from, engine::Stream& to, int64_t length);
    // The place below `folder` that an entry's name stands for; none when the name would lead out of it.
    static std::optional<std::string> PathInside(const std::string& folder, const std::string& name);
    // Makes the folder or the file of an entry below `folder`; `write` fills the file. A file that was there is
    // replaced; when `write` throws, no part of the new one stays. Names that lead out of the folder write nothing.
    template <class Write>
    static void ExtractInto(const std::string& folder, const std::string& name, bool isDirectory, Write&& write) {
        auto file = PrepareOutput(folder, name, isDirectory);
        if (!file) return;
        try {
            engine::FileStream stream(*file, engine::FileMode::Create);
            write(stream);
            stream.Close();
        } catch (...) {
            RemoveFile(*file);
            throw;
        }
    }

private:
    static std::optional<std::string> PrepareOutput(const std::string& folder, const std::string& name,
                                                    bool isDirectory);
    static void RemoveFile(const std::string& path);

    std::shared_ptr<engine::Stream> stream_;
    std::vector<Entry> entries_;
};

// Writes an archive front to back into a stream that can seek.
class ZipWriter {
public:
    explicit ZipWriter(engine::Stream& to) : to_(to) {}
    // A name ending with "/" is a folder. Files are deflated unless `store` is set.
    void Add(const std::string& name, engine::Stream& content, bool store = false);
    void Add(const std::string& name, const std::vector<uint8_t>& content, bool store = false);
    // The list of entries. Nothing can be added afterwards.
    void Finish();

private:
    engine::Stream& to_;
    std::vector<ZipArchive::Entry> entries_;
};
