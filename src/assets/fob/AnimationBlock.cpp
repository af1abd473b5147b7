/*
 * Converts animation tracks between the sub-blocks of a file and named curves. Reading goes from
 * DeserializeCore to ReadTrack for each track, which looks up the block's type in Forms to learn
 * which curves it holds and passes them to AddCurve for checks and adjustments. Writing goes the
 * other way: WriteTrack tries the same forms in order and stores what is left as single numbers.
 * Changes made to values on reading, such as the turned texture offsets and the tangents kept as
 * angles, are reversed on writing, so both sides must be changed together.
 */
#include "assets/fob/AnimationBlock.h"

#include "assets/fob/FobLoader.h"
#include "assets/fob/FobWriter.h"
#include "engine/base/Common.h"

using namespace engine;

namespace Kovrel::Fob {

namespace {

using Keys = std::vector<Key>;

// The ways in which curves lie in a track. Combined ones share their times.
struct TrackForm {
    DataSubType type;
    // Combined curves have one key count and rows of a time with one number per curve. Otherwise
    // each curve brings its own count and times, one curve after the other.
    bool combined;
    std::vector<std::string_view> curves;
    bool turns = false;  // in old files these rotations are stored the other way round
};
const std::vector<TrackForm>& Forms() {
    // The order matters to WriteTrack, which takes the first form that fits and removes its
    // curves. Larger forms stand before their parts: with SUBTYPE_TRACK_R first, the rotation
    // would be gone before the form with positions was tried.
    static const std::vector<TrackForm> forms{
        {SUBTYPE_TRACK_PRS,
         true,
         {"pos_x", "pos_y", "pos_z", "rq_x", "rq_y", "rq_z", "rq_w", "scale_x", "scale_y", "scale_z"},
         true},
        {SUBTYPE_TRACK_PR, true, {"pos_x", "pos_y", "pos_z", "rq_x", "rq_y", "rq_z", "rq_w"}, true},
        {SUBTYPE_TRACK_R, true, {"rq_x", "rq_y", "rq_z", "rq_w"}, true},
        {SUBTYPE_TRACK_RXYZ, true, {"rea_x", "rea_y", "rea_z"}},
        {SUBTYPE_TRACK_PC, false, {"pos_x", "pos_y", "pos_z"}},
        {SUBTYPE_TRACK_RC, false, {"rq_x", "rq_y", "rq_z", "rq_w"}},
        {SUBTYPE_TRACK_SC, false, {"scale_x", "scale_y", "scale_z"}},
    };
    return forms;
}

constexpr const char *TrackTag = "AnimationBlockTrack", *CurveTag = "AnimationBlockCurve";

// `values` numbers follow each time; there is room for them before anything is read.
size_t ReadKeyCount(FobReader& reader, size_t values) {
    const int32_t count = reader.Read<int32_t>();
    if (count < 0) throw FormatError("A track has a negative number of keys.");
    // Computed in 64 bits, so a huge count can't wrap round and pass. Ten keys with 3 values need
    // 10 * 4 * 4 = 160 bytes.
    reader.Require(uint64_t(count) * (values + 1) * sizeof(float));
    return size_t(count);
}

// Splits rows into curves: with 7 curves a row has 8 numbers, the time first, and that time is
// copied into the key of every curve. The result has one entry per curve even when there are no
// keys.
std::vector<Keys> ReadCombined(FobReader& reader, size_t curves) {
    const size_t count = ReadKeyCount(reader, curves);
    const std::vector<float> numbers = reader.ReadSingleArray(count * (curves + 1));
    std::vector<Keys> all(curves, Keys(count));
    for (size_t i = 0, at = 0; i < count; ++i) {
        const float time = numbers[at++];
        for (Keys& keys : all) keys[i] = {time, numbers[at++]};
    }
    return all;
}

Keys ReadBezier(FobReader& reader) {
    Keys keys(ReadKeyCount(reader, 3));
    for (Key& key : keys) {
        key.time = reader.Read<float>();
        key.value = reader.Read<float>();
        // The file has slopes and the keys have angles: a slope of 1 becomes about 0.785.
        // WriteTrack takes the tangent to get the slope back.
        key.inTangent = std::atan(reader.Read<float>());
        key.outTangent = std::atan(reader.Read<float>());
    }
    return keys;
}

// Replaces each rotation by its inverse. The four parts must stand next to each other in the form
// as x, y, z, w, and their curves must be equally long, which ReadCombined ensures.
void TurnBack(std::vector<Keys>& curves, const TrackForm& form) {
    // Looked up by name, since positions may come first: the index is 3 with positions and 0 for a
    // rotation alone.
    const size_t x = size_t(std::find(form.curves.begin(), form.curves.end(), "rq_x") - form.curves.begin());
    for (size_t i = 0; i < curves[x].size(); ++i) {
        // The constructor takes w first, while the curves have it last.
        const Quat back = glm::inverse(
            Quat(curves[x + 3][i].value, curves[x][i].value, curves[x + 1][i].value, curves[x + 2][i].value));
        curves[x][i].value = back.x;
        curves[x + 1][i].value = back.y;
        curves[x + 2][i].value = back.z;
        curves[x + 3][i].value = back.w;
    }
}

bool IsTextureOffset(std::string_view curve) {
    return curve == "uOffset" || curve == "vOffset";
}

// Brings one curve into its final shape and puts it into the track. The order counts: a lone key
// is dropped before anything else is checked, and offsets are turned before a lone key is doubled,
// so that both keys get the turned value.
void AddCurve(AnimationBlock::Track& track, const std::string& target, std::string_view name, Keys keys) {
    if (FobLoader::IsTraced()) {
        FobLoader::TaggedTrace(CurveTag, "Curve={0}.{1} keys={2}", target, name, keys.size());
    }
    if (keys.size() == 1 && FobLoader::SkipSingleKeyframeAnimation) {
        FobLoader::TaggedTrace(CurveTag, "Skip single keyframe {0}.{1}", target, name);
        return;
    }
    // A time that is infinite or not a number has no place in the order of keys, so the whole file
    // is refused.
    for (const Key& key : keys) {
        if (!std::isfinite(key.time)) throw FormatError("A key of " + target + " stands at no time.");
    }
    if (IsTextureOffset(name)) {
        // Turns the offset round: 0.25 becomes 0.75. WriteTrack does the same once more, which
        // restores the number of the file.
        for (Key& key : keys) key.value = 1 - key.value;
        FobLoader::TaggedTrace(CurveTag, "Revert UV {0}.{1}", target, name);
    }
    if (keys.size() == 1) {
        // Gives a lone key a second one of the same value, so that the curve has a length: a key
        // at 0 s gets a partner at 0.0015 s.
        keys.push_back({keys[0].time + 0.0015f, keys[0].value});
        FobLoader::TaggedTrace(CurveTag, "Fix single keyframe {0}.{1}", target, name);
    }
    // Several sub-blocks of a track can bring the same curve, for example two forms that both have
    // rq_x. That is an error rather than a replacement.
    if (!track.Add(std::string(name), AnimationCurve(std::move(keys)))) {
        throw FormatError("The curve " + target + "." + std::string(name) + " stands twice.");
    }
}

}  // namespace

void AnimationBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    m_resourceName = reader.ReadString();
    FobLoader::Trace("Resource name={0}", m_resourceName);
    // Read to get past it and for the trace only; how many tracks there are follows from the
    // sub-blocks.
    const uint16_t count = reader.Read<uint16_t>();
    FobLoader::Trace("Number of tracks={0}", count);
    reader.EachSubBlock([&](const BlockHeader& header, FobReader& body) {
        if (header.m_blockType != SUBTYPE_ANIMATION_TRACK) return false;
        ReadTrack(body);
        return true;
    });
}

void AnimationBlock::ReadTrack(FobReader& reader) {
    // Both names end up as one target, so a file with tracks for both has a duplicate, which is
    // reported below.
    const std::string target = Replace(reader.ReadString(), "Bip02", "Bip01");
    const bool toe = target.find("Toe") != std::string::npos;  // shoes move the toes
    Track track;
    reader.EachSubBlock([&](const BlockHeader& header, FobReader& body) {
        // The contents are passed over but the block counts as handled, so a toe's track stays
        // empty.
        if (toe) {
            body.Skip(header.m_blockSize);
            return true;
        }
        if (header.m_blockType == SUBTYPE_TRACK_FLOAT || header.m_blockType == SUBTYPE_TRACK_BFLOAT_UV) {
            Keys keys = header.m_blockType == SUBTYPE_TRACK_FLOAT ? ReadCombined(body, 1)[0] : ReadBezier(body);
            // These blocks don't name their curve; the target does. "mat.uOffset" gives "uOffset",
            // and without a dot the keys are dropped.
            const size_t dot = target.rfind('.');
            if (dot != std::string::npos) AddCurve(track, target, target.substr(dot + 1), std::move(keys));
            return true;
        }
        for (const TrackForm& form : Forms()) {
            if (form.type != header.m_blockType) continue;
            std::vector<Keys> curves;
            if (form.combined) {
                curves = ReadCombined(body, form.curves.size());
                // Only version 1 has these rotations inverted. Forms that aren't combined don't
                // need this in any version.
                if (form.turns && m_version == 1) TurnBack(curves, form);
            } else {
                // Each pass reads a count and its keys, so the curves may differ in length and
                // times.
                for (size_t i = 0; i < form.curves.size(); ++i) curves.push_back(std::move(ReadCombined(body, 1)[0]));
            }
            for (size_t i = 0; i < curves.size(); ++i) {
                AddCurve(track, target, form.curves[i], std::move(curves[i]));
            }
            return true;
        }
        return false;
    });
    // A track can be empty because of a toe or because its lone keys were skipped. Without the
    // flag it is kept, and its target appears in Tracks with no curves.
    if (track.empty() && FobLoader::SkipSingleKeyframeAnimation) return;
    // Unlike a duplicate curve, a duplicate track is only reported, and loading goes on.
    if (!Tracks.Add(target, std::move(track))) {
        FobLoader::Error("Unable to add duplicate track {0}", target);
    } else {
        FobLoader::TaggedTrace(TrackTag, "Track target={0}", target);
    }
}

// Sets the tangents key by key. The forms store just times and values, so of these tangents only
// those of single-number curves reach a written file.
void AnimationBlock::SmoothTangents() {
    for (auto& [target, track] : Tracks) {
        for (auto& [name, curve] : track) {
            for (int i = 0; i < int(curve.Keys().size()); ++i) curve.SmoothTangents(i, 0);
        }
    }
}

void AnimationBlock::SetPoses(const std::string& bone, std::span<const float> times, std::span<const Quat> rotations,
                              std::span<const Vec3> positions) {
    // Checked before Tracks[bone] can make an entry, so a refused call leaves no empty track
    // behind.
    if (rotations.size() != times.size() || (!positions.empty() && positions.size() != times.size())) {
        throw ArgumentError("Each time needs a pose.", "times");
    }
    Track& track = Tracks[bone];
    auto set = [&](const char* name, auto&& value) {
        Keys keys(times.size());
        for (size_t i = 0; i < keys.size(); ++i) keys[i] = {times[i], value(i)};
        // Curves under other names stay: without positions, those set earlier for the bone remain.
        track.Set(name, AnimationCurve(std::move(keys)));
    };
    if (!positions.empty()) {
        set("pos_x", [&](size_t i) { return positions[i].x; });
        set("pos_y", [&](size_t i) { return positions[i].y; });
        set("pos_z", [&](size_t i) { return positions[i].z; });
    }
    set("rq_x", [&](size_t i) { return rotations[i].x; });
    set("rq_y", [&](size_t i) { return rotations[i].y; });
    set("rq_z", [&](size_t i) { return rotations[i].z; });
    set("rq_w", [&](size_t i) { return rotations[i].w; });
}

// Works on its own copy of the track, because curves are removed from it as they are written.
static void WriteTrack(FobWriter& writer, const std::string& target, AnimationBlock::Track track) {
    auto sameTimes = [&](const TrackForm& form) {
        const Keys& first = track.Find(form.curves[0])->Keys();
        return std::all_of(form.curves.begin(), form.curves.end(), [&](std::string_view name) {
            const Keys& keys = track.Find(name)->Keys();
            // With both ends given, lists of different lengths are unequal too. All curves of the
            // form must exist, which the caller tests first.
            return std::equal(keys.begin(), keys.end(), first.begin(), first.end(),
                              [](const Key& a, const Key& b) { return a.time == b.time; });
        });
    };
    writer.WriteString(target);
    for (const TrackForm& form : Forms()) {
        bool whole = std::all_of(form.curves.begin(), form.curves.end(),
                                 [&](std::string_view name) { return track.Contains(name); });
        // When positions and rotation have different times, the form with both is passed over; the
        // rotation then goes out as SUBTYPE_TRACK_R if its own times agree, and the positions as
        // SUBTYPE_TRACK_PC.
        if (!whole || (form.combined && !sameTimes(form))) continue;
        writer.WriteBlock(0, form.type, [&] {
            const size_t count = track.Find(form.curves[0])->Keys().size();
            if (form.combined) writer.WriteCount<int32_t>(count);
            for (size_t i = 0; form.combined && i < count; ++i) {
                writer.Write(track.Find(form.curves[0])->Keys()[i].time);
                for (std::string_view name : form.curves) writer.Write(track.Find(name)->Keys()[i].value);
            }
            for (std::string_view name : form.curves) {
                if (form.combined) continue;
                const Keys& keys = track.Find(name)->Keys();
                writer.WriteCount<int32_t>(keys.size());
                for (const Key& key : keys) writer.Write(key.time), writer.Write(key.value);
            }
        });
        // Otherwise a later, smaller form would write the same curves again, and reading them
        // would fail as duplicates.
        for (std::string_view name : form.curves) track.Remove(name);
    }
    // Whatever fits no form must be a single number. A pos_x without pos_y and pos_z on a bone
    // ends here with an error.
    for (auto& [name, curve] : track) {
        // A single number takes its name from the target.
        if (!target.ends_with("." + name)) throw ArgumentError("The curve " + name + " of " + target + " has no form.");
        // Without tangents two numbers per key are enough instead of four. A curve with no keys
        // counts as flat.
        const bool flat = std::all_of(curve.Keys().begin(), curve.Keys().end(),
                                      [](const Key& key) { return key.inTangent == 0 && key.outTangent == 0; });
        writer.WriteBlock(0, flat ? SUBTYPE_TRACK_FLOAT : SUBTYPE_TRACK_BFLOAT_UV, [&] {
            writer.WriteCount<int32_t>(curve.Keys().size());
            for (const Key& key : curve.Keys()) {
                writer.Write(key.time);
                writer.Write(IsTextureOffset(name) ? 1 - key.value : key.value);
                if (!flat) writer.Write(std::tan(key.inTangent)), writer.Write(std::tan(key.outTangent));
            }
        });
    }
}

void AnimationBlock::SerializeCore(FobWriter& writer) const {
    writer.WriteString(m_resourceName);
    writer.WriteCount<uint16_t>(Tracks.size());
    for (auto& [target, track] : Tracks) {
        // The block's length frames the track, so ReadTrack needs no count of its curves.
        writer.WriteBlock(0, SUBTYPE_ANIMATION_TRACK,
                          [&, &target = target, &track = track] { WriteTrack(writer, target, track); });
    }
}

}  // namespace Kovrel::Fob
