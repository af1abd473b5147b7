// Pictures, archives and kept files: ours beside the well-known library or the plain way, on the same input.
#include <benchmark/benchmark.h>
#include <zlib.h>

#include <filesystem>
#include <fstream>
#include <map>

#include "../../tests/io/imaging/PlainAlpha.h"
#include "../../tests/io/imaging/SamplePictures.h"
#include "../../tests/support/ScriptedServer.h"
#include "engine/file/Files.h"
#include "engine/gpu/BlockDecoder.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "engine/scene/SceneObject.h"
#include "io/ResourcesManager.h"
#include "io/compression/InflaterInputStream.h"
#include "io/imaging/ETC1Encoder.h"
#include "io/imaging/ETCTranscoder.h"
#include "io/imaging/TextureDecoder.h"

using namespace engine;
using sample::Bytes;

// Measures decoding PNG files, inflating, transcoding and encoding texture blocks, and loading
// kept files, for the most part beside a known library or a plain version on the same input.
// Pictures are 1024 by 1024, made by sample::Cloth or derived from it, and prepared before the
// timed loops. Several benchmarks also compare the engine's result with the plain one after timing
// and report an error if they differ. The last pair reads the same 200 files directly and through
// ResourcesManager, where only the main thread's own work counts as time.
static constexpr int Side = 1024;
static constexpr double Pixels = double(Side) * Side;

static void PixelsPerSecond(benchmark::State& state, const char* picture) {
    state.SetLabel(picture);
    // The counter is multiplied by the iterations and divided by the time, so it holds only if
    // each iteration handles exactly one picture, here 1.048576 megapixels.
    state.counters["MP/s"] = benchmark::Counter(Pixels / 1e6, benchmark::Counter::kIsIterationInvariantRate);
}

// --- PNG files

enum Picture { Cloth, ClothRgb, Drawing, Palette };
// Indexed by the values of Picture, so both must keep the same order.
static constexpr const char* PictureNames[] = {"cloth", "cloth without alpha", "drawing", "palette"};

// A product's picture with and without alpha, a drawing with flat colours, and the same in few colours.
static const Bytes& PngFile(int64_t kind) {
    // Keeps each file after its first use, so repeated runs of a benchmark don't build it again.
    // References into a std::map stay valid when other kinds are added, so callers may hold on to
    // theirs.
    static std::map<int64_t, Bytes> files;
    Bytes& file = files[kind];
    if (!file.empty()) return file;
    Bytes rgba = sample::Cloth(Side, Side);
    if (kind == Cloth) return file = sample::Png(Side, Side, rgba, {});
    Bytes rows;
    for (int y = 0; y < Side; y++)
        for (int x = 0; x < Side; x++) {
            const uint8_t* p = &rgba[size_t(y * Side + x) * 4];
            // Diagonal bands numbered 0 to 4, plus 7 inside a circle of radius 300 around (500,
            // 400). At the centre 12 + 7 = 19 gives band 4, so the wave is 11, its highest value.
            const int wave = (x / 40 + y / 56) % 5 + ((x - 500) * (x - 500) + (y - 400) * (y - 400) < 90000 ? 7 : 0);
            if (kind == ClothRgb) rows.insert(rows.end(), p, p + 3);
            if (kind == Drawing)
                rows.insert(rows.end(), {uint8_t(wave * 20), uint8_t(250 - wave * 17), uint8_t(x / 8), 255});
            // Sixteen indices for each wave, of which the cloth's red picks one of the first four.
            // The highest is 11 * 16 + 3 = 179, within the 256 colours of the palette, which takes
            // three bytes each from the cloth's first 768.
            if (kind == Palette) rows.push_back(uint8_t(wave * 16 + p[0] / 64));
        }
    if (kind == ClothRgb) return file = sample::Png(Side, Side, rows, {.color = PNG_COLOR_TYPE_RGB});
    if (kind == Drawing) return file = sample::Png(Side, Side, rows, {});
    return file = sample::Png(Side, Side, rows,
                              {.color = PNG_COLOR_TYPE_PALETTE,
                               .filters = PNG_FILTER_NONE,
                               .palette = Bytes(rgba.begin(), rgba.begin() + 768)});
}

static void PngLibpng(benchmark::State& state) {
    const Bytes& file = PngFile(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(sample::ReadWithLibpng(file).data());
    PixelsPerSecond(state, PictureNames[state.range(0)]);
}
static void PngOurs(benchmark::State& state) {
    const auto file = std::make_shared<const Bytes>(PngFile(state.range(0)));
    for (auto _ : state) {
        // Each round gets a new decoder and stream, but they share the file's bytes, so the file
        // isn't copied in the loop.
        auto decoder = TextureDecoder::Create(std::make_shared<MemoryStream>(file));
        decoder->Decode();
        benchmark::DoNotOptimize(decoder->GetTextureData(0, 0)->data());
    }
    auto decoder = TextureDecoder::Create(std::make_shared<MemoryStream>(file));
    decoder->Decode();
    // Compares all pixels with libpng's once, outside the time, so a fast but wrong decoder is
    // noticed.
    if (*decoder->GetTextureData(0, 0) != sample::ReadWithLibpng(*file)) state.SkipWithError("the pictures differ");
    PixelsPerSecond(state, PictureNames[state.range(0)]);
}
// Runs from the first to the last value of Picture, so a new kind has to lie between them or
// become the end of the range.
BENCHMARK(PngLibpng)->DenseRange(Cloth, Palette)->Unit(benchmark::kMillisecond);
BENCHMARK(PngOurs)->DenseRange(Cloth, Palette)->Unit(benchmark::kMillisecond);

// --- Entries of archives, read in pieces

static const Bytes& Packed() {
    static const Bytes packed = [] {
        const Bytes plain = sample::Cloth(Side, Side);
        // compressBound gives the most that can be needed; compress2 then writes the true length
        // back into size, and the buffer is cut to it.
        uLongf size = compressBound(uLong(plain.size()));
        Bytes bytes(size);
        compress2(bytes.data(), &size, plain.data(), uLong(plain.size()), 6);
        bytes.resize(size);
        return bytes;
    }();
    return packed;
}

static void InflateZlib(benchmark::State& state) {
    const Bytes& packed = Packed();
    Bytes in(32768), out(32768);
    int64_t total = 0;
    for (auto _ : state) {
        z_stream zlib{};
        inflateInit(&zlib);
        size_t at = 0;
        // Ends at the end of the stream or at an error, as both return something other than Z_OK.
        // Input is refilled only when it has run out, so each call goes on where the last one
        // stopped.
        for (int result = Z_OK; result == Z_OK;) {
            if (zlib.avail_in == 0) {
                const size_t n = std::min(in.size(), packed.size() - at);
                memcpy(in.data(), &packed[at], n);
                at += n;
                zlib.next_in = in.data(), zlib.avail_in = uInt(n);
            }
            zlib.next_out = out.data(), zlib.avail_out = uInt(out.size());
            result = inflate(&zlib, Z_NO_FLUSH);
            // Counts unpacked bytes, the part of the buffer that this call filled, so the rate
            // compares with that of InflateOurs.
            total += int64_t(out.size() - zlib.avail_out);
        }
        inflateEnd(&zlib);
    }
    state.SetBytesProcessed(total);
}
static void InflateOurs(benchmark::State& state) {
    const auto packed = std::make_shared<const Bytes>(Packed());
    Bytes out(32768);
    int64_t total = 0;
    for (auto _ : state) {
        // The unpacked size is 1024 * 1024 * 4 = 4,194,304 bytes, taken out in pieces of 32,768
        // until Read returns 0.
        InflaterInputStream stream(std::make_shared<MemoryStream>(packed), int64_t(packed->size()), int64_t(Pixels) * 4,
                                   false);
        while (size_t got = stream.Read(out.data(), out.size())) total += int64_t(got);
    }
    state.SetBytesProcessed(total);
}
BENCHMARK(InflateZlib)->Unit(benchmark::kMillisecond);
BENCHMARK(InflateOurs)->Unit(benchmark::kMillisecond);

// --- Clothes with alpha

// Cut-out clothes are mostly opaque or clear; lace is neither anywhere.
enum Alpha { CutOut, Lace };
static constexpr const char* AlphaNames[] = {"cut-out", "lace"};

static Bytes AlphaBlocks(int64_t kind) {
    Bytes cloth = sample::Cloth(Side, Side);
    // Copies red into alpha, so that the transparency varies as much as the cloth's pattern.
    if (kind == Lace)
        for (size_t i = 0; i < cloth.size(); i += 4) cloth[i + 3] = cloth[i];
    return ETC1Encoder::EncodeETC1Alpha(cloth, Side, Side);
}

static void AlphaPlainly(benchmark::State& state) {
    const Bytes alpha = AlphaBlocks(state.range(0));
    // Each block of 4 by 4 pixels grows from 8 bytes to 16: first the alpha, then the colour. The
    // input block at 24 fills the bytes from 48 to 63.
    Bytes blocks(alpha.size() * 2);
    for (auto _ : state)
        for (size_t at = 0; at < alpha.size(); at += 8) {
            uint8_t pixels[64], values[16];
            DecodeEtc1Block(&alpha[at], pixels);
            // The alpha picture is stored as a colour block, and its green channel serves as the
            // value here.
            for (int i = 0; i < 16; i++) values[i] = pixels[i * 4 + 1];
            EncodeAlphaPlainly(values, &blocks[at * 2]);
            memcpy(&blocks[at * 2 + 8], &alpha[at], 8);
        }
    // The same blocks go in as colour and as alpha, as in the loop above, so the results must
    // agree byte for byte.
    if (blocks != ETCTranscoder::TranscodeCombine(alpha, alpha)) state.SkipWithError("the bytes differ");
    PixelsPerSecond(state, AlphaNames[state.range(0)]);
}
static void AlphaOurs(benchmark::State& state) {
    const Bytes alpha = AlphaBlocks(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(ETCTranscoder::TranscodeCombine(alpha, alpha).data());
    PixelsPerSecond(state, AlphaNames[state.range(0)]);
}
BENCHMARK(AlphaPlainly)->DenseRange(CutOut, Lace)->Unit(benchmark::kMillisecond);
BENCHMARK(AlphaOurs)->DenseRange(CutOut, Lace)->Unit(benchmark::kMillisecond);

static void Etc1Encode(benchmark::State& state) {
    const Bytes cloth = sample::Cloth(Side, Side);
    Bytes blocks, back(cloth.size());
    for (auto _ : state) blocks = ETC1Encoder::EncodeETC1(cloth, Side, Side);
    // Decodes the last result outside the time and reports how close it is to the cloth, since
    // speed alone says little about an encoder.
    DecodeBlocks(TextureFormat::ETC_RGB4, Side, Side, blocks, back.data());
    state.counters["PSNR"] = sample::Psnr(cloth, back);
    PixelsPerSecond(state, "cloth");
}
BENCHMARK(Etc1Encode)->Unit(benchmark::kMillisecond);

// --- Files that the loader has kept

struct KeptFiles {
    static constexpr int Count = 200;
    std::string folder = (std::filesystem::temp_directory_path() / "kovrel-bench-io").string();
    KeptFiles() {
        // Fills file i with the byte i, which fits as there are only 200. Together they hold
        // 12,000,000 bytes.
        for (int i = 0; i < Count; i++) Files::Write(Path(i), Bytes(60000, uint8_t(i)));
    }
    ~KeptFiles() { std::filesystem::remove_all(folder); }
    // The relative name serves twice: after the folder as the file's path, and as the name by
    // which ResourcesManager is asked for it.
    std::string Name(int i) const { return "Images/" + std::to_string(i) + ".pvr"; }
    std::string Path(int i) const { return folder + "/" + Name(i); }
};

static void KeptOpenAndRead(benchmark::State& state) {
    KeptFiles files;
    Bytes bytes(60000);
    for (auto _ : state)
        for (int i = 0; i < KeptFiles::Count; i++) {
            std::ifstream file(files.Path(i), std::ios::binary);
            file.read(reinterpret_cast<char*>(bytes.data()), 60000);
        }
    state.SetItemsProcessed(state.iterations() * KeptFiles::Count);
}
// The time of the main thread; files are opened on the pool.
static void KeptOurs(benchmark::State& state) {
    KeptFiles files;
    // Atomic because the server's handler raises it while the benchmark's loop reads it.
    std::atomic<int> asked = 0;
    ScriptedServer server([&](auto& client, auto&, auto&) {
        // The status for "unchanged", which carries no body, so the bytes have to come from the
        // kept file.
        client.Answer("304 Not Modified", "", "");
        ++asked;
        return true;
    });
    auto& resources = SceneObject::Create("Resources").AddComponent<ResourcesManager>();
    resources.SourcePath = server.Url("/");
    // The same folder that KeptFiles has filled, so all 200 names are there before the first
    // request.
    resources.SavePath = files.folder + "/";
    Bytes bytes(60000);
    using Clock = std::chrono::steady_clock;
    double whole = 0;
    for (auto _ : state) {
        int done = 0;
        asked = 0;
        Clock::duration busy{};
        // Adds up only the time spent inside the work it is given; the sleeps between two calls
        // don't count.
        auto onMain = [&](auto&& work) {
            const auto start = Clock::now();
            work();
            busy += Clock::now() - start;
        };
        const auto start = Clock::now();
        onMain([&] {
            for (int i = 0; i < KeptFiles::Count; i++)
                resources.Load(files.Name(i), [&](bool, auto&, auto& stream) {
                    // Counts a file only if all 60,000 bytes could be read. The callback writes to
                    // locals of this round, which is why the loop below waits for all 200.
                    done += stream->ReadFully(bytes.data(), bytes.size()) == bytes.size();
                });
        });
        while (done < KeptFiles::Count) {
            std::this_thread::sleep_for(std::chrono::microseconds(100));
            onMain(RunPosted);
        }
        // The whole span from the first request to the last file, waiting included. It is reported
        // as a counter beside the main thread's time.
        whole += std::chrono::duration<double, std::milli>(Clock::now() - start).count();
        // Hands over the main thread's time in seconds, which takes effect because the benchmark
        // is registered with UseManualTime.
        state.SetIterationTime(std::chrono::duration<double>(busy).count());
        // The questions to the host run behind the player's back.
        while (asked < KeptFiles::Count) Loop::Step(0.016);
    }
    state.counters["ms until all are there"] = whole / double(state.iterations());
    state.SetItemsProcessed(state.iterations() * KeptFiles::Count);
    Loop::Reset();
}
BENCHMARK(KeptOpenAndRead)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(KeptOurs)->UseManualTime()->Unit(benchmark::kMillisecond);
