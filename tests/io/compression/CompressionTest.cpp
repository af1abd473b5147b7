#include <zlib.h>

#include <fstream>
#include <random>

#include "engine/base/Errors.h"
#include "io/compression/Gzip.h"
#include "io/compression/InflaterInputStream.h"
#include "io/compression/ZipArchive.h"
#include "io/compression/ZipFile.h"
#include "support/Testing.h"

using namespace engine;
using Bytes = std::vector<uint8_t>;
namespace fs = std::filesystem;

namespace {

Bytes Pattern(size_t size, uint32_t seed) {
    std::mt19937 random(seed);
    Bytes bytes(size);
    for (size_t i = 0; i < size; i++)
        bytes[i] = i > 300 && random() % 8 ? bytes[i - 1 - random() % 300] : uint8_t(random());
    return bytes;
}

Bytes Zlib(const Bytes& bytes) {
    uLongf size = compressBound(uLong(bytes.size()));
    Bytes packed(size);
    compress2(packed.data(), &size, bytes.data(), uLong(bytes.size()), 6);
    packed.resize(size);
    return packed;
}

std::shared_ptr<MemoryStream> Archive(std::initializer_list<std::pair<const char*, Bytes>> files, bool store = false) {
    auto stream = std::make_shared<MemoryStream>();
    ZipWriter writer(*stream);
    for (auto& [name, content] : files) writer.Add(name, content, store);
    writer.Finish();
    return stream;
}

Bytes FileBytes(const fs::path& path) {
    return FileStream(path.string()).ReadToEnd();
}

}  // namespace

TEST(Inflater, ReadsTheSameBytesInAnyPieces) {
    const Bytes plain = Pattern(200000, 1), packed = Zlib(plain);
    for (size_t piece : {size_t(1), size_t(777), size_t(300000)}) {
        auto source = std::make_shared<MemoryStream>(packed);
        InflaterInputStream stream(source, int64_t(packed.size()), int64_t(plain.size()), false);
        EXPECT_EQ(stream.Length(), 200000);
        Bytes all(plain.size() + piece);
        size_t done = 0;
        while (size_t got = stream.Read(all.data() + done, piece)) done += got;
        all.resize(done);
        EXPECT_TRUE(all == plain) << piece;
        EXPECT_EQ(stream.Position(), 200000);
        EXPECT_THROW(stream.SetPosition(0), NotImplementedError);
    }
}

// Every way of packing, whole and damaged, in pieces of any size: the same bytes as from zlib, or a failure like there.
TEST(Inflater, AgreesWithZlib) {
    std::mt19937 random(9);
    const int rounds = getenv("MUTATIONS") ? atoi(getenv("MUTATIONS")) : 1000;
    Bytes packed, ours, theirs(300000);
    for (int i = 0; i < rounds; i++) {
        if (i % 20 == 0) {
            Bytes plain = Pattern(random() % (i % 100 ? 5000 : 200000), random());
            if (random() % 3 == 0)
                for (auto& byte : plain) byte = uint8_t(byte * byte >> 9);  // few values, with long and short codes
            z_stream zlib{};
            deflateInit2(&zlib, int(random() % 10), Z_DEFLATED, 15, 1 + int(random() % 9), int(random() % 5));
            packed.resize(deflateBound(&zlib, uLong(plain.size())));
            zlib.next_in = plain.data(), zlib.avail_in = uInt(plain.size());
            zlib.next_out = packed.data(), zlib.avail_out = uInt(packed.size());
            ASSERT_EQ(deflate(&zlib, Z_FINISH), Z_STREAM_END);
            packed.resize(zlib.total_out);
            deflateEnd(&zlib);
        }
        Bytes bytes = packed;
        for (int n = i % 20 == 0 ? 0 : int(random() % 3); n-- > 0;)
            bytes[random() % (random() % 2 ? std::min<size_t>(bytes.size(), 60) : bytes.size())] = uint8_t(random());
        if (i % 20 == 1) bytes.resize(random() % bytes.size());

        uLongf size = uLongf(theirs.size());
        const int result = uncompress(theirs.data(), &size, bytes.data(), uLong(bytes.size()));
        if (result == Z_BUF_ERROR && size == theirs.size()) continue;
        struct Source {
            const Bytes& bytes;
            Bytes& out;
            size_t at, piece;
        } source{bytes, ours, 0, 1 + random() % (i % 2 ? 50 : 32768)};
        ours.clear();
        InflaterInputStreamState state(
            [](void* buffer, int32_t wanted, void* handle, int32_t* written, int32_t* more) {
                auto& from = *static_cast<Source*>(handle);
                const size_t n = std::min({size_t(wanted), from.piece, from.bytes.size() - from.at});
                std::copy_n(from.bytes.begin() + int64_t(from.at), n, static_cast<uint8_t*>(buffer));
                from.at += n;
                *written = int32_t(n);
                *more = from.at < from.bytes.size();
                return 1;
            },
            32768,
            [](const void* buffer, int32_t ready, void* handle) {
                auto* from = static_cast<const uint8_t*>(buffer);
                auto& out = static_cast<Source*>(handle)->out;
                out.insert(out.end(), from, from + ready);
                return 1;
            },
            1 + int32_t(random() % 32768), &source, false);
        TinyInflaterStatus status;
        while (int32_t(status = state.Step()) > 0) {
        }
        ASSERT_EQ(status == TinyInflaterStatus::Done, result == Z_OK) << i << ": " << result << NameOf(status);
        ASSERT_TRUE(result != Z_OK || ours == Bytes(theirs.begin(), theirs.begin() + int64_t(size))) << i;
    }
}

TEST(Inflater, CutOffAndDamagedDataFailsAfterWhatWasGood) {
    const Bytes plain = Pattern(100000, 2), packed = Zlib(plain);
    Bytes cut(packed.begin(), packed.begin() + int64_t(packed.size() / 2)), wrong = packed;
    wrong.back() ^= 1;
    for (auto& bytes : {cut, wrong}) {
        // The archive promises more bytes than the file has.
        InflaterInputStream stream(std::make_shared<MemoryStream>(bytes), int64_t(packed.size()), 100000, false);
        Bytes piece(1000), all;
        EXPECT_THROW(while (size_t got = stream.Read(piece.data(), piece.size()))
                         all.insert(all.end(), piece.begin(), piece.begin() + int64_t(got)),
                     TinflUnsupportedException);
        EXPECT_GT(all.size(), 30000u);
        EXPECT_TRUE(std::equal(all.begin(), all.end(), plain.begin()));
        EXPECT_EQ(stream.Read(piece.data(), 1), 0u);
    }
}

TEST(Zip, BothReadersGiveTheSameEntries) {
    const Bytes big = Pattern(90000, 3);
    for (bool store : {false, true}) {
        auto stream = Archive({{"a/", {}}, {"a/big.bin", big}, {"empty", {}}}, store);
        for (auto method : {InflateMethod::TinyInflater, InflateMethod::ZLib}) {
            auto zip = ZipFileFactory::Read(method, "x.zip", stream);
            ASSERT_EQ(zip->Entries().size(), 3u);
            EXPECT_TRUE(zip->Entries()[0]->IsDirectory());
            auto& entry = *zip->Entries()[1];
            EXPECT_EQ(entry.FileName(), "a/big.bin");
            EXPECT_EQ(entry.CompressionMethod(), store ? CompressionMethod::None : CompressionMethod::Deflate);
            auto reader = entry.OpenReader();
            Bytes all(size_t(reader->Length()));
            EXPECT_EQ(reader->ReadFully(all.data(), all.size()), big.size());
            EXPECT_TRUE(all == big);
            MemoryStream copy;
            entry.Extract(copy);
            EXPECT_TRUE(copy.Bytes() == big);
            zip->Dispose();
            stream->SetPosition(0);
            EXPECT_EQ(stream->Read(all.data(), 4), 4u) << "the caller's stream stays open";
        }
    }
    EXPECT_THROW(
        try { ZipFileFactory::Read(InflateMethod(2), "x"); } catch (ArgumentError& e) {
            EXPECT_STREQ(e.what(), "Not supported inflate method 2");
            EXPECT_EQ(e.name, "inflateMethod");
            throw;
        },
        ArgumentError);
}

TEST(Zip, ExtractsBelowTheFolderOnly) {
    for (auto method : {InflateMethod::TinyInflater, InflateMethod::ZLib}) {
        TestFolder folder;
        fs::path base = folder.Path() / "in";
        fs::create_directories(base);
        std::ofstream(base / "old.txt") << "old";
        fs::permissions(base / "old.txt", fs::perms::owner_read);
        std::ofstream(folder.Path() / "outside.txt") << "mine";
        fs::create_symlink(folder.Path() / "outside.txt", base / "link.txt");
        auto stream = Archive({{"/rooted.txt", {1}},
                               {"../climbs.txt", {2}},
                               {"a/../../climbs.txt", {2}},
                               {"a/b/deep.txt", {3}},
                               {"..", {4}},
                               {"//climbs.txt", {2}},
                               {"old.txt", {5}},
                               {"link.txt", {6}},
                               {"dir/", {}}});
        ZipFileFactory::Read(method, "x.zip", stream)->ExtractAll(base.string());
        EXPECT_EQ(FileBytes(base / "rooted.txt"), Bytes{1});
        EXPECT_EQ(FileBytes(base / "a/b/deep.txt"), Bytes{3});
        EXPECT_EQ(FileBytes(base / "old.txt"), Bytes{5});
        EXPECT_EQ(FileBytes(base / "link.txt"), Bytes{6});
        EXPECT_EQ(FileBytes(folder.Path() / "outside.txt").size(), 4u);
        EXPECT_TRUE(fs::is_directory(base / "dir"));
        EXPECT_FALSE(fs::exists(folder.Path() / "climbs.txt"));
        EXPECT_FALSE(fs::exists("/climbs.txt"));
    }
}

TEST(Zip, ExtractionReportsAndStops) {
    TestFolder folder;
    auto zip = ZipFileFactory::Read(InflateMethod::TinyInflater, "x", Archive({{"1", {1}}, {"2", {2}}, {"3", {3}}}));
    std::string seen;
    zip->AddExtractProgress([&](IZipFile& sender, ExtractProgressEventArgs& args) {
        EXPECT_EQ(&sender, zip.get());
        seen += std::to_string(int(args.EventType)) + ":" + std::to_string(args.EntriesExtracted) + "/" +
                std::to_string(args.EntriesTotal) + " ";
        args.Cancel =
            args.EventType == ZipProgressEventType::Extracting_BeforeExtractEntry && args.EntriesExtracted == 1;
    });
    zip->ExtractAll(folder.Path().string());
    EXPECT_EQ(seen, "21:0/0 17:0/3 18:1/3 17:1/3 18:2/3 22:0/0 ");
    EXPECT_TRUE(fs::exists(folder.Path() / "2"));
    EXPECT_FALSE(fs::exists(folder.Path() / "3"));
}

// In the list of entries: flags at 8, method at 10, packed size at 20, unpacked size at 24.
TEST(Zip, WhatCantBeReadIsRefusedByName) {
    const Bytes good = Archive({{"a.bin", Pattern(5000, 5)}}, true)->Bytes();
    const std::string mark = "PK\x01\x02";
    const size_t list = size_t(std::search(good.begin(), good.end(), mark.begin(), mark.end()) - good.begin());
    const struct {
        size_t at;
        uint8_t value;
        const char* reason;
    } cases[] = {{8, 1, "a.bin is encrypted."},
                 {10, 12, "a.bin is packed in an unknown way: 12"},
                 {24, 0xff, "a.bin has two sizes."},
                 {22, 0xff, "a.bin is cut off."}};
    for (auto& one : cases) {
        Bytes bytes = good;
        bytes[list + one.at] = one.value;
        for (auto method : {InflateMethod::TinyInflater, InflateMethod::ZLib}) {
            auto zip = ZipFileFactory::Read(method, "x", std::make_shared<MemoryStream>(bytes));
            try {
                zip->Entries()[0]->OpenReader();
                ADD_FAILURE() << one.reason;
            } catch (const FormatError& e) {
                EXPECT_EQ(e.what(), std::string("The zip archive's ") + one.reason);
            }
        }
    }
    // Ten megabytes behind a promise of ten bytes.
    const Bytes packed = Zlib(Bytes(10'000'000));
    InflaterInputStream bomb(std::make_shared<MemoryStream>(packed), int64_t(packed.size()), 10, false);
    EXPECT_THROW(bomb.ReadToEnd(), TinflUnsupportedException);
}

TEST(Zip, DamagedEntryLeavesNoFile) {
    TestFolder folder;
    auto bytes = Archive({{"a.bin", Pattern(50000, 4)}})->Bytes();
    for (size_t i = 2000; i < 2100; i++) bytes[i] = 0xff;
    for (auto method : {InflateMethod::TinyInflater, InflateMethod::ZLib}) {
        auto zip = ZipFileFactory::Read(method, "x", std::make_shared<MemoryStream>(bytes));
        EXPECT_THROW(zip->ExtractAll(folder.Path().string()), Error);
        EXPECT_TRUE(fs::is_empty(folder.Path()));
    }
    // Unpacks without a complaint, but isn't what was packed.
    bytes = Archive({{"a.bin", Pattern(50000, 4)}})->Bytes();
    const std::string_view all(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    bytes[all.rfind("PK\1\2") + 16] ^= 1;
    auto zip = ZipFileFactory::Read(InflateMethod::ZLib, "x", std::make_shared<MemoryStream>(bytes));
    EXPECT_THROW(zip->ExtractAll(folder.Path().string()), FormatError);
}

TEST(Zip, AFileAndAFolderOfOneNameAreAnError) {
    TestFolder folder;
    auto zip = ZipFileFactory::Read(InflateMethod::ZLib, "x", Archive({{"a", Pattern(9, 1)}, {"a/b", Pattern(9, 2)}}));
    EXPECT_THROW(zip->ExtractAll(folder.Path().string()), IoError);
}

// Whatever a damaged archive says, reading it ends with an error or with bytes.
TEST(Zip, DamagedArchivesNeverHarm) {
    const Bytes good = Archive({{"a/b.txt", Pattern(300, 5)}, {"c", Pattern(100, 6)}})->Bytes();
    std::mt19937 random(7);
    int rounds = getenv("MUTATIONS") ? atoi(getenv("MUTATIONS")) : 2000;
    for (int i = 0; i < rounds; i++) {
        Bytes bytes = good;
        if (random() % 4 == 0) bytes.resize(random() % bytes.size());
        for (uint32_t n = random() % 6; n-- > 0 && !bytes.empty();)
            bytes[random() % 3 ? bytes.size() - 1 - random() % std::min<size_t>(bytes.size(), 130)
                               : random() % bytes.size()] = random() % 2 ? uint8_t(random()) : 0xff;
        try {
            auto zip = ZipFileFactory::Read(i % 2 ? InflateMethod::ZLib : InflateMethod::TinyInflater, "x",
                                            std::make_shared<MemoryStream>(bytes));
            for (auto& entry : zip->Entries()) {
                auto reader = entry->OpenReader();
                Bytes piece(1000);
                for (int reads = 0; reads < 100 && reader->Read(piece.data(), piece.size()); reads++) {
                }
            }
        } catch (const Error&) {
        }
    }
}

TEST(Gzip, GivesBackWhatItPacked) {
    const Bytes plain = Pattern(70000, 8);
    Bytes packed = GzipCompress(plain);
    EXPECT_LT(packed.size(), plain.size());
    EXPECT_TRUE(GzipDecompress(packed) == plain);
    packed.resize(packed.size() / 2);
    EXPECT_THROW(GzipDecompress(packed), FormatError);
}
