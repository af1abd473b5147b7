/*
 * Turns scores written in XML into stereo samples. The constructor collects chords and instruments
 * by name, and Play reads the parts of a sound into timed notes, which Ring adds one by one to a
 * buffer for that part. Each part is then placed between the two sides and given its room, and the
 * finished mix is levelled and trimmed. All parts are read before any is played, because the
 * longest sets the size of the buffers. The noise starts from fixed seeds, so a score sounds the
 * same each time.
 */
#include "Synthesizer.h"

#include "engine/base/Common.h"
#include "engine/base/Text.h"

using namespace engine;

namespace {

constexpr float Turn = 6.2831853f;
constexpr int Rate = Recording::Rate;

// A missing attribute gives the fallback, but one that can't be read is an error. Fail must not
// return, since the number is used right after it.
float Number(const XmlDocument& document, const XmlElement& element, std::string_view name, float fallback) {
    const std::string* text = element.Attribute(name);
    if (!text) return fallback;
    auto number = ReadFloat(*text);
    if (!number) document.Fail(element, "\"" + *text + "\" is no number");
    return float(*number);
}

// "F#4", "Bb3"; 0 for anything else.
float Frequency(std::string_view name) {
    constexpr int Steps[7] = {9, 11, 0, 2, 4, 5, 7};  // a to g
    if (name.size() < 2 || name[0] < 'A' || name[0] > 'G' || !isdigit(uint8_t(name.back()))) return 0;
    int step = Steps[name[0] - 'A'];
    if (name[1] == '#') ++step;
    if (name[1] == 'b') --step;
    // Counts semitones from A4, which has 440 Hz. F#4 is step 6, so 6 - 9 = -3 semitones, about
    // 370 Hz; Bb3 is 10 - 9 - 12 = -11, about 233 Hz.
    return 440 * std::exp2(float(step - 9 + 12 * (name.back() - '4')) / 12);
}

// A room: what is played comes back from eight walls, softer and duller each time.
void AddRoom(const std::vector<float>& in, float amount, std::array<std::vector<float>, 2>& out) {
    constexpr int Lengths[8] = {1557, 1617, 1491, 1422, 1277, 1356, 1188, 1116};
    for (size_t side = 0; side < 2; ++side) {
        std::vector<float> back(in.size());
        for (int length : Lengths) {
            // A ring of past samples, as long as the echo's way. The right side's are 23 samples
            // longer, so the two sides differ and the room sounds wide.
            std::vector<float> wall(size_t(length) + side * 23);
            float dull = 0;
            for (size_t i = 0, at = 0; i < in.size(); ++i, at = at + 1 == wall.size() ? 0 : at + 1) {
                float heard = wall[at];
                // A running average takes off the high tones on each trip round. With the factor
                // 0.82 in the next line the echo dies away instead of growing.
                dull += (heard - dull) * 0.55f;
                wall[at] = in[i] + dull * 0.82f;
                back[i] += heard;
            }
        }
        // Four short delays, one after the other, blur the separate echoes into a denser tail.
        for (int length : {556, 441, 341, 225}) {
            std::vector<float> wall(size_t(length) + side * 23);
            for (size_t i = 0, at = 0; i < back.size(); ++i, at = at + 1 == wall.size() ? 0 : at + 1) {
                float heard = wall[at];
                wall[at] = back[i] + heard * 0.5f;
                back[i] = heard - back[i] * 0.5f;
            }
        }
        // Added to what is already there, so the direct sound stays as it was.
        for (size_t i = 0; i < back.size(); ++i) out[side][i] += back[i] * amount * 0.06f;
    }
}

// The loudest twentieth of a second decides how loud a sound seems.
void Level(Recording& recording, float volume) {
    constexpr size_t Window = Rate / 20;
    // The tiny starting values keep the divisions below from dividing by zero when the recording
    // is silent.
    double sum = 0, loudest = 1e-9;
    float peak = 1e-6f;
    size_t count = recording.sides[0].size();
    auto energy = [&](size_t i) {
        return recording.sides[0][i] * recording.sides[0][i] + recording.sides[1][i] * recording.sides[1][i];
    };
    for (size_t i = 0; i < count; ++i) {
        sum += energy(i);
        // Taking out the sample that leaves the window keeps the sum right without adding up the
        // whole window each time.
        if (i >= Window) sum -= energy(i - Window);
        loudest = std::max(loudest, sum);
        for (auto& side : recording.sides) peak = std::max(peak, std::abs(side[i]));
    }
    // Brings the loudest window to an average level of 0.22 times the volume, unless the peak
    // would then pass 0.85. At a level of 0.11 and a peak of 0.5 the gain would be 2, but 0.85 /
    // 0.5 = 1.7 is taken.
    float gain = volume * 0.22f / float(std::sqrt(loudest / (2 * Window)));
    gain = std::min(gain, 0.85f / peak);
    for (auto& side : recording.sides) {
        for (float& sample : side) sample *= gain;
    }
}

// The end that nobody hears any more would keep the next sound waiting.
void CutSilence(Recording& recording) {
    auto& [left, right] = recording.sides;
    // At least a twenty-fifth of a second is kept, unless the sound was shorter from the start.
    // The same length is then faded down to zero, so that the cut doesn't click.
    size_t last = left.size(), fade = Rate / 25;
    while (last > fade && std::abs(left[last - 1]) + std::abs(right[last - 1]) < 0.004f) --last;
    for (auto* side : {&left, &right}) {
        side->resize(last);
        for (size_t i = 0; i < std::min(fade, last); ++i) (*side)[last - 1 - i] *= float(i) / float(fade);
    }
}

}  // namespace

Synthesizer::Synthesizer(const XmlDocument& document) : document_(document) {
    for (const XmlElement& one : document.root.children) {
        if (one.name == "chord") chords_[one.Get("name")] = Split(one.Get("notes"), " ", true);
        if (one.name != "instrument") continue;
        Instrument& instrument = instruments_[one.Get("name")];
        // The field's present value is the fallback, so an attribute that is left out keeps the
        // default.
        auto number = [&](std::string_view name, float& value) { value = Number(document, one, name, value); };
        number("attack", instrument.attack);
        number("release", instrument.release);
        number("drop", instrument.drop);
        number("air", instrument.air);
        number("airDecay", instrument.airDecay);
        number("airFrom", instrument.airFrom);
        // Must come after airFrom: without an end of its own the noise stays at the pitch where it
        // began.
        instrument.airTo = Number(document, one, "airTo", instrument.airFrom);
        instrument.held = one.Get("held") == "true";
        for (const XmlElement& tone : one.children) {
            instrument.partials.push_back({Number(document, tone, "ratio", 1), Number(document, tone, "level", 1),
                                           Number(document, tone, "decay", 1)});
        }
    }
}

// A rest gives no pitch, "x" gives a single 440, and other words are first looked up as chords,
// then split as notes: "C4+E4" sounds two at once.
std::vector<float> Synthesizer::Pitches(const XmlElement& part, const std::string& word) const {
    if (word == "-") return {};
    if (word == "x") return {440};
    auto chord = chords_.find(word);
    std::vector<float> pitches;
    for (const std::string& name : chord == chords_.end() ? Split(word, "+") : chord->second) {
        pitches.push_back(Frequency(name));
        if (pitches.back() <= 0) document_.Fail(part, "there is no note or chord " + name);
    }
    return pitches;
}

// Places the words one after another. With a beat of half a second, "C4:2:0.5" lasts one second at
// half volume, and beats and volume are 1 where they are left out. Bar lines and line breaks only
// separate words.
std::vector<Synthesizer::Note> Synthesizer::Read(const XmlElement& part, double beat, double& end) const {
    std::vector<Note> notes;
    double at = Number(document_, part, "at", 0) * beat;
    int repeat = int(Number(document_, part, "repeat", 1));
    std::string text = Replace(Replace(part.text, "\n", " "), "|", " ");
    for (int round = 0; round < repeat; ++round) {
        for (const std::string& word : Split(text, " ", true)) {
            auto pieces = Split(word, ":");
            auto beats = pieces.size() > 1 ? ReadFloat(pieces[1]) : 1;
            auto volume = pieces.size() > 2 ? ReadFloat(pieces[2]) : 1;
            if (!beats || !volume) document_.Fail(part, "\"" + word + "\" should be note:beats:volume");
            for (float pitch : Pitches(part, pieces[0])) {
                notes.push_back({at, *beats * beat, pitch, float(*volume)});
            }
            // Moves on once for a word, so the notes of a chord start together and a rest still
            // takes its time. Rests at the end count towards `end` too.
            at += *beats * beat;
        }
    }
    end = std::max(end, at);
    return notes;
}

// Adds one note to `out` as a sum of sine waves, with filtered noise on top if the instrument has
// air. Nothing is written past the end of `out`, and a note that starts beyond it is silent.
void Synthesizer::Ring(const Instrument& instrument, const Note& note, uint32_t seed, std::vector<float>& out) {
    size_t first = size_t(note.at * Rate);
    float length = float(note.length);
    for (const Partial& partial : instrument.partials) {
        // High notes and high tones fade sooner, as they do on strings and bars.
        float decay = partial.decay * std::sqrt(440 / std::max(note.frequency, 110.f));
        // A held tone lasts for the note and its release; a struck one may have died away before
        // that. Pitch shortens the decay: at 1760 Hz it is halved, and below 110 Hz it grows no
        // further than twice.
        float rings = instrument.held ? length + instrument.release : std::min(decay, length + instrument.release);
        // exp(-6.9) is about 0.001, so a struck tone falls to a thousandth of its level in `decay`
        // seconds.
        float fade = std::exp(-6.9f / (decay * Rate)), level = note.volume * partial.level, phase = 0;
        size_t count = std::min(size_t(rings * Rate), out.size() - std::min(out.size(), first));
        for (size_t i = 0; i < count; ++i) {
            float time = float(i) / Rate;
            // The pitch starts `drop` semitones off and settles quickly: a drop of 12 begins an
            // octave higher, and after a tenth of a second about 1 % of the distance is left.
            float fall = instrument.drop != 0 ? std::exp2(instrument.drop / 12 * std::exp(-time * 45)) : 1;
            // The phase is summed up step by step because the pitch changes; computing it from the
            // time would make the wave jump. Wrapping it keeps the float precise.
            phase += Turn * note.frequency * partial.ratio * fall / Rate;
            if (phase > Turn) phase -= Turn;
            float shape = std::min(1.f, time / instrument.attack);
            if (time > length) shape *= std::max(0.f, 1 - (time - length) / instrument.release);
            out[first + i] += std::sin(phase) * level * shape * shape;
            if (!instrument.held) level *= fade;
        }
    }
    if (instrument.air <= 0) return;
    // Noise through a narrow filter that may wander.
    float low = 0, band = 0;
    size_t count = std::min(size_t(instrument.airDecay * Rate), out.size() - std::min(out.size(), first));
    for (size_t i = 0; i < count; ++i) {
        seed = seed * 1664525u + 1013904223u;
        // The upper 24 bits become a number from -1 to just below 1.
        float noise = float(seed >> 8) / 8388608.f - 1, way = float(i) / float(count);
        // Glides by equal ratios: from 500 to 2000 Hz it passes 1000 halfway.
        float pitch = instrument.airFrom * std::pow(instrument.airTo / instrument.airFrom, way);
        // The cap keeps the filter stable at high pitches. `low` must be updated before `band`,
        // which uses its new value.
        float f = 2 * std::sin(Turn / 2 * std::min(pitch / Rate, 0.16f));
        low += f * band;
        band += f * (noise - low - 0.9f * band);
        // The noise fades to nothing over airDecay, however long the note is.
        float shape = std::min(1.f, float(i) / Rate / instrument.attack) * (1 - way) * (1 - way);
        out[first + i] += band * shape * instrument.air * note.volume;
    }
}

Recording Synthesizer::Play(const XmlElement& sound) const {
    Recording recording;
    recording.name = sound.Get("name");
    double beat = 60 / Number(document_, sound, "tempo", 60), end = 0;
    std::vector<std::vector<Note>> parts;
    for (const XmlElement& part : sound.children) parts.push_back(Read(part, beat, end));
    bool loops = sound.Get("loops") == "true";
    // Extra room for what rings on after the last beat. A loop folds it back to its beginning, and
    // other sounds have the silent rest cut off.
    size_t count = size_t(end * Rate), whole = count + size_t(Rate * (loops ? 4 : 1.6));
    for (auto& side : recording.sides) side.resize(whole);
    for (size_t i = 0; i < parts.size(); ++i) {
        const XmlElement& part = sound.children[i];
        auto instrument = instruments_.find(part.Get("play"));
        if (instrument == instruments_.end()) document_.Fail(part, "there is no instrument " + part.Get("play"));
        std::vector<float> played(whole);
        uint32_t seed = 1;
        // Each note gets a seed of its own, or repeated notes would have exactly the same noise.
        for (const Note& note : parts[i]) Ring(instrument->second, note, seed += 77, played);
        float volume = Number(document_, part, "volume", 1), pan = Number(document_, part, "pan", 0);
        for (float& sample : played) sample *= volume;
        for (size_t k = 0; k < whole; ++k) {
            // In the middle both sides get the full volume. A pan of 0.5 halves the left and
            // leaves the right alone.
            recording.sides[0][k] += played[k] * std::min(1.f, 1 - pan);
            recording.sides[1][k] += played[k] * std::min(1.f, 1 + pan);
        }
        // The echoes come from the part before panning, so they fill both sides wherever it
        // stands.
        if (float room = Number(document_, part, "room", 0.25f); room > 0) AddRoom(played, room, recording.sides);
    }
    if (loops) {
        // What still rings at the end goes on at the beginning.
        for (auto& side : recording.sides) {
            for (size_t i = count; i < whole; ++i) side[i - count] += side[i];
            // Back to the exact length of the score, so that the next round starts on the beat.
            side.resize(count);
        }
    }
    // Comes after the folding, which can raise the peaks, and before CutSilence, whose threshold
    // is meant for the final loudness.
    Level(recording, Number(document_, sound, "volume", 1));
    if (!loops) CutSilence(recording);
    return recording;
}
