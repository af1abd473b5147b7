// A garment's archive: reading it beside copying and unpacking the same bytes, and beside zlib and libpng on its
// members.
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <zlib.h>

#include "../../tests/assets/SampleFigure.h"
#include "../../tests/io/imaging/SamplePictures.h"
#include "assets/efa/archive/EfaBundle.h"
#include "assets/efa/archive/EfaWriter.h"
#include "assets/fob/FobLoader.h"

using engine::MemoryStream;
using sample::Bytes;

// Memory stays with the program between the rounds: fresh pages cost more than the reading on some virtual machines.
static const bool MemoryIsKept = mallopt(M_TRIM_THRESHOLD, 1 << 30) && mallopt(M_MMAP_THRESHOLD, 1 << 30);

// --- The character file: 14,641 points, 28,800 triangles, four morph targets

static const Bytes& Fob() {
    // A grid of 120 by 120 cells has 121 x 121 = 14,641 points and 120 x 120 x 2 = 28,800
    // triangles. The bytes are made at the first call and kept, so the benchmarks share one copy
    // and the reference stays valid until the program ends.
    static const Bytes fob = sample::Figure(120, 120).Write();
    return fob;
}
static void PerByte(benchmark::State& state, size_t size) {
    // Called after the loop, when the count of rounds is final. The size is widened before the
    // product, which can pass 32 bits.
    state.SetBytesProcessed(state.iterations() * int64_t(size));
}

static void FobCopied(benchmark::State& state) {
    for (auto _ : state) {
        Bytes copy(Fob());
        benchmark::DoNotOptimize(copy.data());
    }
    PerByte(state, Fob().size());
}
static void FobInflated(benchmark::State& state) {
    // compressBound gives the largest size that zlib can need for this input, so the packing can't
    // run out of room.
    Bytes packed(compressBound(Fob().size())), out(Fob().size());
    // compress reads the capacity from this variable and writes the packed length back, which the
    // loop then passes on as the length of the input.
    uLongf size = packed.size();
    compress(packed.data(), &size, Fob().data(), Fob().size());
    for (auto _ : state) {
        // Set anew in each round, because uncompress takes it as the room in the output and
        // overwrites it with the length it wrote.
        uLongf got = out.size();
        uncompress(out.data(), &got, packed.data(), size);
        benchmark::DoNotOptimize(out.data());
    }
    PerByte(state, Fob().size());
}
static void FobParsed(benchmark::State& state) {
    for (auto _ : state) {
        // A new loader for each round, so no round finds the meshes of the one before. Its
        // destruction is timed too.
        Kovrel::Fob::FobLoader fob;
        fob.Parse(Fob());
        benchmark::DoNotOptimize(fob.meshBlockMap.begin()->second->tangentArray.data());
    }
    PerByte(state, Fob().size());
}
BENCHMARK(FobCopied)->Unit(benchmark::kMicrosecond);
BENCHMARK(FobInflated)->Unit(benchmark::kMicrosecond);
BENCHMARK(FobParsed)->Unit(benchmark::kMicrosecond);

// --- The archive: that file and a picture of 1024 x 1024

static const Bytes& Png() {
    static const Bytes png = sample::Png(1024, 1024, sample::Cloth(1024, 1024), {});
    return png;
}
static const Bytes& Archive() {
    // The lambda runs once. Finish has to come before the bytes are taken, since it completes what
    // the writer puts into the stream.
    static const Bytes archive = [] {
        MemoryStream file;
        Kovrel::Efa::EfaWriter efa(file);
        efa.Add("dress.fob", Fob());
        efa.Add("cloth.png", Png());
        efa.AddDefinition("<asset/>");
        efa.Finish();
        return file.Bytes();
    }();
    return archive;
}

static void ArchivePlain(benchmark::State& state) {
    Bytes packed(compressBound(Fob().size())), out(Fob().size());
    uLongf size = packed.size();
    compress(packed.data(), &size, Fob().data(), Fob().size());
    // Fetched before the loop, so that drawing and packing the picture stays out of the measured
    // time.
    const Bytes& png = Png();
    for (auto _ : state) {
        uLongf got = out.size();
        uncompress(out.data(), &got, packed.data(), size);
        benchmark::DoNotOptimize(sample::ReadWithLibpng(png).data());
    }
    state.SetItemsProcessed(state.iterations());
}
static void ArchiveRead(benchmark::State& state) {
    for (auto _ : state) {
        // The pointer gets a deleter that does nothing: the static archive owns the bytes, and the
        // stream reads them without a copy of the whole file. A normal deleter would free a static
        // object.
        MemoryStream stream(std::shared_ptr<const Bytes>(&Archive(), [](const Bytes*) {}));
        Kovrel::Efa::EfaBundle bundle("dress.efa");
        bundle.Preload(stream);
        // Without this check a failed read would pass for a very fast one.
        if (!bundle.Complete || !MemoryIsKept) state.SkipWithError("the archive isn't read");
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(ArchivePlain)->Unit(benchmark::kMillisecond)->UseRealTime();
// Runs with 1, 2, 4 and 8 threads. They share just the constant bytes, as each round makes its own
// stream and bundle.
BENCHMARK(ArchiveRead)->Unit(benchmark::kMillisecond)->ThreadRange(1, 8)->UseRealTime();
