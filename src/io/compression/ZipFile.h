// One face for the zip archives of the game, whichever reader stands behind it. The readers of character assets list
// the entries and read them as streams.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Action.h"
#include "engine/file/Stream.h"

enum class InflateMethod : int32_t { ZLib = 0, TinyInflater = 1 };
enum class CompressionMethod : int32_t { None = 0, Deflate = 8 };

enum class ZipProgressEventType : int32_t {
    Adding_Started,
    Adding_AfterAddEntry,
    Adding_Completed,
    Reading_Started,
    Reading_BeforeReadEntry,
    Reading_AfterReadEntry,
    Reading_Completed,
    Reading_ArchiveBytesRead,
    Saving_Started,
    Saving_BeforeWriteEntry,
    Saving_AfterWriteEntry,
    Saving_Completed,
    Saving_AfterSaveTempArchive,
    Saving_BeforeRenameTempArchive,
    Saving_AfterRenameTempArchive,
    Saving_AfterCompileSelfExtractor,
    Saving_EntryBytesRead,
    Extracting_BeforeExtractEntry,
    Extracting_AfterExtractEntry,
    Extracting_ExtractEntryWouldOverwrite,
    Extracting_EntryBytesWritten,
    Extracting_BeforeExtractAll,
    Extracting_AfterExtractAll,
    Error_Saving,
};

struct ExtractProgressEventArgs {
    ZipProgressEventType EventType{};
    int32_t EntriesExtracted = 0, EntriesTotal = 0;
    bool Cancel = false;  // set by a handler to stop after the entry at hand
};

class IZipEntry {
public:
    virtual ~IZipEntry() = default;
    virtual const std::string& FileName() const = 0;  // as stored, with "/" between folders
    virtual bool IsDirectory() const = 0;
    virtual ::CompressionMethod CompressionMethod() const = 0;
    virtual int64_t CompressedSize() const = 0;
    virtual int64_t UncompressedSize() const = 0;
    // Replaces an existing file. A name that leads out of the folder writes nothing.
    virtual void Extract(const std::string& baseDirectory) = 0;
    virtual void Extract(engine::Stream& stream) = 0;
    // One reader of an archive may be in use at a time.
    virtual std::unique_ptr<engine::Stream> OpenReader() = 0;
};

class IZipFile {
public:
    using ProgressHandler = engine::Action<IZipFile&, ExtractProgressEventArgs&>;

    virtual ~IZipFile() = default;
    virtual const std::string& Name() const = 0;
    virtual int32_t BufferSize() const = 0;
    virtual void SetBufferSize(int32_t size) = 0;
    virtual const std::vector<std::shared_ptr<IZipEntry>>& Entries() = 0;
    virtual void AddExtractProgress(const ProgressHandler& handler) = 0;
    virtual void RemoveExtractProgress(const ProgressHandler& handler) = 0;
    virtual void ExtractAll(const std::string& basePath) = 0;
    virtual void Dispose() = 0;
};

class ZipFileFactory {
public:
    // Over the file of that name, or over a stream, which stays open when the archive is disposed.
    static std::shared_ptr<IZipFile> Read(InflateMethod inflateMethod, const std::string& fileName,
                                          std::shared_ptr<engine::Stream> stream = nullptr);
};
