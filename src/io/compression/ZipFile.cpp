/*
 * Gives the game's archives two interchangeable readers, between which a factory chooses by
 * InflateMethod. Both turn the entries that ZipArchive lists into IZipEntry objects, which share
 * one stream with their file object, and Dispose() closes that stream. The first reader opens and
 * lists at the first call of Entries() and remembers that it was disposed. The second does both in
 * its constructor, so a bad archive already fails in ZipFileFactory::Read. Progress goes out as
 * events around the extraction loops.
 */
#include "io/compression/ZipFile.h"

#include "core/KovrelDebugTrace.h"
#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "io/KeepOpenStream.h"
#include "io/compression/ZipArchive.h"

using engine::Stream;
using Kovrel::KovrelDebugTrace;
using EntryList = std::vector<std::shared_ptr<IZipEntry>>;

// Reads the entries' bytes straight from the archive and inflates them in small pieces. The game's own archives are
// read this way; checksums aren't looked at.
namespace TinyInflater {

class ZipEntry : public IZipEntry {
public:
    // The archive is needed only here, to find where the bytes begin. Afterwards the entry stands
    // on its own copy of the record and its share of the stream, so it can outlive the ZipArchive,
    // which is a local in Entries().
    ZipEntry(std::shared_ptr<Stream> stream, const ZipArchive& archive, const ZipArchive::Entry& entry)
        : ZipStream(std::move(stream)), DataOffset(archive.DataOffset(entry)), entry_(entry) {}

    const std::string& FileName() const override { return entry_.name; }
    bool IsDirectory() const override { return entry_.isDirectory; }
    ::CompressionMethod CompressionMethod() const override { return ::CompressionMethod(entry_.method); }
    int64_t CompressedSize() const override { return entry_.compressedSize; }
    int64_t UncompressedSize() const override { return entry_.uncompressedSize; }

    // The lambda leads to the stream overload below. An error is logged with the entry's name and
    // then passed on, so ExtractAll stops at the first entry that fails.
    void Extract(const std::string& baseDirectory) override {
        try {
            ZipArchive::ExtractInto(baseDirectory, FileName(), IsDirectory(), [this](Stream& file) { Extract(file); });
        } catch (const std::exception& e) {
            KovrelDebugTrace::Error("ZipEntry {0}:{1}", FileName(), e.what());
            throw;
        }
    }
    // UncompressedSize() is the upper bound: bytes that the reader might give beyond it aren't
    // written.
    void Extract(Stream& stream) override { ZipArchive::Copy(*OpenReader(), stream, UncompressedSize()); }

    std::unique_ptr<Stream> OpenReader() override { return ZipArchive::OpenReader(ZipStream, entry_, DataOffset); }

private:
    const std::shared_ptr<Stream> ZipStream;
    const int64_t DataOffset;
    const ZipArchive::Entry entry_;
};

class ZipFile : public IZipFile {
public:
    // Without a stream nothing is opened yet, and fileName is the path for later; with one it
    // serves only as a name. The wrapper takes the Close() of Dispose(), so that the caller's
    // stream stays open.
    ZipFile(const std::string& fileName, std::shared_ptr<Stream> stream) : name_(fileName) {
        if (stream) zipStream_ = std::make_shared<KeepOpenStream>(std::move(stream));
    }
    ~ZipFile() override { Dispose(); }

    const std::string& Name() const override { return name_; }
    int32_t BufferSize() const override { return bufferSize_; }
    void SetBufferSize(int32_t size) override { bufferSize_ = size; }
    void AddExtractProgress(const ProgressHandler& handler) override { extractProgress_.Add(handler); }
    void RemoveExtractProgress(const ProgressHandler& handler) override { extractProgress_.Remove(handler); }

    // Opened and listed at the first use; empty once disposed.
    const EntryList& Entries() override {
        if (disposed_) KovrelDebugTrace::Error("Entries after disposed {0}", name_);
        if (disposed_ || listed_) return entries_;
        // The buffer size counts only up to here, since the stream is opened once. Values below 1,
        // like the initial 0, give 32768 bytes.
        if (!zipStream_)
            zipStream_ = std::make_shared<engine::FileStream>(name_, engine::FileMode::Open,
                                                              bufferSize_ < 1 ? 32768 : size_t(bufferSize_));
        ZipArchive archive(zipStream_);
        // Filled aside and moved in at the end: when listing throws midway, entries_ stays empty
        // and listed_ false, and the next call tries again on the stream already open.
        EntryList entries;
        for (auto& entry : archive.Entries()) entries.push_back(std::make_shared<ZipEntry>(zipStream_, archive, entry));
        entries_ = std::move(entries);
        listed_ = true;
        return entries_;
    }

    void ExtractAll(const std::string& basePath) override {
        if (disposed_) return KovrelDebugTrace::Error("ExtractAll after disposed {0}", name_);
        int32_t n = 0;
        // Raised before the entries are asked for, so the total is sent as 0. Cancel is looked at
        // only in the two events of an entry.
        Raise(ZipProgressEventType::Extracting_BeforeExtractAll, 0, 0);
        // A copy, since a handler may call Dispose(), which clears entries_ while the loop runs.
        const EntryList entries = Entries();
        const int32_t total = int32_t(entries.size());
        for (auto& entry : entries) {
            bool cancel = Raise(ZipProgressEventType::Extracting_BeforeExtractEntry, n, total);
            entry->Extract(basePath);
            n++;
            // With |= this event goes out even if the one before already asked to stop, and either
            // answer counts. Of three entries, a Cancel before the first still unpacks it, reports
            // 1 of 3 and ends the loop; the closing event follows.
            cancel |= Raise(ZipProgressEventType::Extracting_AfterExtractEntry, n, total);
            if (cancel) break;
        }
        Raise(ZipProgressEventType::Extracting_AfterExtractAll, 0, 0);
    }

    // Can be called repeatedly, as the destructor does after an explicit call; the flag lets only
    // the first one through.
    void Dispose() override {
        if (disposed_) return;
        disposed_ = true;
        entries_.clear();
        if (zipStream_) zipStream_->Close();
        zipStream_ = nullptr;
    }

private:
    // Whether a handler asked to stop.
    bool Raise(ZipProgressEventType type, int32_t extracted, int32_t total) {
        // New for each event, so a Cancel doesn't carry over. Handlers get it by reference, which
        // is how their answer comes back.
        ExtractProgressEventArgs args{type, extracted, total};
        extractProgress_(*this, args);
        return args.Cancel;
    }

    std::string name_;
    int32_t bufferSize_ = 0;
    // Null until the first listing when a file is read by name, and again after Dispose().
    std::shared_ptr<Stream> zipStream_;
    EntryList entries_;
    // listed_ tells an archive without entries from one that wasn't read yet; entries_ is empty in
    // both cases.
    bool listed_ = false, disposed_ = false;
    engine::Event<IZipFile&, ExtractProgressEventArgs&> extractProgress_;
};

}  // namespace TinyInflater

// Hands every operation to the archive reader, which also checks what it unpacked.
namespace ZLibAdapter {

class ZipEntry : public IZipEntry {
public:
    // Shares the whole archive, as extraction goes through its methods. That keeps the archive
    // object alive after the file object is gone, though the stream is closed by then.
    ZipEntry(std::shared_ptr<const ZipArchive> archive, const ZipArchive::Entry& entry)
        : archive_(std::move(archive)), entry_(entry) {}

    const std::string& FileName() const override { return entry_.name; }
    bool IsDirectory() const override { return entry_.isDirectory; }
    ::CompressionMethod CompressionMethod() const override { return ::CompressionMethod(entry_.method); }
    int64_t CompressedSize() const override { return entry_.compressedSize; }
    int64_t UncompressedSize() const override { return entry_.uncompressedSize; }
    void Extract(const std::string& baseDirectory) override {
        ZipArchive::ExtractInto(baseDirectory, FileName(), IsDirectory(), [this](Stream& file) { Extract(file); });
    }
    void Extract(Stream& stream) override { archive_->Extract(entry_, stream); }
    std::unique_ptr<Stream> OpenReader() override { return archive_->OpenReader(entry_); }

private:
    const std::shared_ptr<const ZipArchive> archive_;
    const ZipArchive::Entry entry_;
};

class ZipFile : public IZipFile {
public:
    // The archive reads its list from stream_, so that has to be set first. Errors in opening or
    // listing leave the constructor.
    ZipFile(const std::string& fileName, std::shared_ptr<Stream> stream) : name_(fileName) {
        stream_ = stream ? std::make_shared<KeepOpenStream>(std::move(stream))
                         : std::shared_ptr<Stream>(std::make_shared<engine::FileStream>(fileName));
        auto archive = std::make_shared<const ZipArchive>(stream_);
        for (auto& entry : archive->Entries()) entries_.push_back(std::make_shared<ZipEntry>(archive, entry));
    }
    ~ZipFile() override { Dispose(); }

    const std::string& Name() const override { return name_; }
    int32_t BufferSize() const override { return bufferSize_; }
    void SetBufferSize(int32_t size) override { bufferSize_ = size; }
    const EntryList& Entries() override { return entries_; }
    void AddExtractProgress(const ProgressHandler& handler) override { extractProgress_.Add(handler); }
    void RemoveExtractProgress(const ProgressHandler&) override {}

    // The counts say how many entries are done: with two entries the events carry 0 of 2, 1 of 2,
    // 1 of 2 and 2 of 2. An exception from an entry ends the run without the closing event.
    void ExtractAll(const std::string& basePath) override {
        const int32_t total = int32_t(entries_.size());
        Raise(ZipProgressEventType::Extracting_BeforeExtractAll, 0, 0);
        for (int32_t n = 0; n < total; n++) {
            Raise(ZipProgressEventType::Extracting_BeforeExtractEntry, n, total);
            entries_[size_t(n)]->Extract(basePath);
            Raise(ZipProgressEventType::Extracting_AfterExtractEntry, n + 1, total);
        }
        Raise(ZipProgressEventType::Extracting_AfterExtractAll, 0, 0);
    }
    // Runs again from the destructor after an explicit call, so Close() has to bear being called
    // twice. The entries stay listed.
    void Dispose() override { stream_->Close(); }

private:
    void Raise(ZipProgressEventType type, int32_t extracted, int32_t total) {
        ExtractProgressEventArgs args{type, extracted, total};
        extractProgress_(*this, args);
    }

    std::string name_;
    int32_t bufferSize_ = 0;
    std::shared_ptr<Stream> stream_;
    EntryList entries_;
    engine::Event<IZipFile&, ExtractProgressEventArgs&> extractProgress_;
};

}  // namespace ZLibAdapter

std::shared_ptr<IZipFile> ZipFileFactory::Read(InflateMethod inflateMethod, const std::string& fileName,
                                               std::shared_ptr<Stream> stream) {
    switch (inflateMethod) {
        case InflateMethod::TinyInflater:
            return std::make_shared<TinyInflater::ZipFile>(fileName, std::move(stream));
        case InflateMethod::ZLib:
            return std::make_shared<ZLibAdapter::ZipFile>(fileName, std::move(stream));
    }
    // Reached by numbers outside the enum, such as a 2 that was cast to it.
    throw engine::ArgumentError("Not supported inflate method " + std::to_string(int32_t(inflateMethod)),
                                "inflateMethod");
}
