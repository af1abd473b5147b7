// A player's profile of 100 KB: our mapping to and from records against the library's own tree, which knows no records.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "engine/file/Json.h"

using namespace engine;

namespace {
// Times the same JSON text read and written in two ways: into described records through the
// engine, and as a generic nlohmann tree. Sample builds one profile on first use, and ToJson turns
// it into the text that the reading benchmarks prepare before their loops. ReadValue parses with
// the engine but fills no records, so its distance from ReadRecords shows what the mapping adds.
// Rates count bytes of JSON text.
struct Entry {
    DESCRIBED(Entry)
    int64_t RecordId = 0;
    std::string UserName, ImagePath;
    std::optional<std::string> Rank;
    double Score = 0;
    bool Rewarded = false;
    std::vector<int> Worn;
};
void Entry::Describe(TypeBuilder<Entry>& type) {
    FIELDS(RecordId, UserName, ImagePath, Rank, Score, Rewarded, Worn);
}
struct Profile {
    DESCRIBED(Profile)
    std::string UserId;
    std::vector<Entry> Entries;
};
void Profile::Describe(TypeBuilder<Profile>& type) {
    FIELDS(UserId, Entries);
}

const Profile& Sample() {
    static const Profile sample = [] {
        Profile profile{"player", {}};
        for (int i = 0; i < 700; ++i) {
            // For i = 3 the entry has id 100003, score 9.75, no reward and the list 3, 4, 5, 4711.
            // The name holds a two-byte UTF-8 letter, so the strings aren't pure ASCII; the space
            // after it ends the hex escape.
            profile.Entries.push_back({100'000 + i,
                                       "Zo\xC3\xAB " + std::to_string(i),
                                       "Images/2x/Contest/" + std::to_string(i) + ".jpg",
                                       "12",
                                       3.25 * i,
                                       i % 2 == 0,
                                       {i, i + 1, i + 2, 4711}});
        }
        return profile;
    }();
    return sample;
}
}  // namespace

static void ReadWithLibrary(benchmark::State& state) {
    std::string text = ToJson(Sample());
    for (auto _ : state) benchmark::DoNotOptimize(nlohmann::json::parse(text));
    state.SetBytesProcessed(state.iterations() * int64_t(text.size()));
}
BENCHMARK(ReadWithLibrary)->Unit(benchmark::kMicrosecond);

static void ReadValue(benchmark::State& state) {
    std::string text = ToJson(Sample());
    for (auto _ : state) benchmark::DoNotOptimize(ParseJson(text));
    state.SetBytesProcessed(state.iterations() * int64_t(text.size()));
}
BENCHMARK(ReadValue)->Unit(benchmark::kMicrosecond);

static void ReadRecords(benchmark::State& state) {
    std::string text = ToJson(Sample());
    for (auto _ : state) {
        auto profile = FromJson<Profile>(text);
        // A failed parse or a lost entry is reported as an error instead of passing as a fast run.
        if (!profile || profile->Entries.size() != Sample().Entries.size()) state.SkipWithError("the profile is wrong");
    }
    state.SetBytesProcessed(state.iterations() * int64_t(text.size()));
}
BENCHMARK(ReadRecords)->Unit(benchmark::kMicrosecond);

static void WriteWithLibrary(benchmark::State& state) {
    // The tree comes from the engine's own output, so both writers put out the same data.
    auto tree = nlohmann::json::parse(ToJson(Sample()));
    size_t size = 0;
    for (auto _ : state) size = tree.dump().size();
    state.SetBytesProcessed(state.iterations() * int64_t(size));
}
BENCHMARK(WriteWithLibrary)->Unit(benchmark::kMicrosecond);

static void WriteRecords(benchmark::State& state) {
    size_t size = 0;
    for (auto _ : state) size = ToJson(Sample()).size();
    state.SetBytesProcessed(state.iterations() * int64_t(size));
}
BENCHMARK(WriteRecords)->Unit(benchmark::kMicrosecond);
