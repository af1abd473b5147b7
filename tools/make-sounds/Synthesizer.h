// Plays the scores of content/sounds/sounds.xml: small instruments made of ringing tones and rushing air, in a room.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "engine/file/Xml.h"

struct Recording {
    static constexpr int Rate = 44100;
    std::string name;
    std::array<std::vector<float>, 2> sides;  // left and right, -1 to 1
};

class Synthesizer {
public:
    // The instruments and chords of the file. Throws FormatError where it can't be read.
    explicit Synthesizer(const engine::XmlDocument& document);
    Recording Play(const engine::XmlElement& sound) const;

private:
    // One tone of an instrument: how high above the note, how loud, and how many seconds until it has faded.
    struct Partial {
        float ratio, level, decay;
    };
    struct Instrument {
        std::vector<Partial> partials;
        float attack = 0.002f, release = 0.1f, drop = 0;  // seconds; semitones that a note falls while it begins
        float air = 0, airDecay = 0.05f, airFrom = 2000, airTo = 2000;  // its level, seconds and pitches in Hz
        bool held = false;                                              // sounds as long as the note is
    };
    struct Note {
        double at, length;  // seconds
        float frequency, volume;
    };
    std::vector<Note> Read(const engine::XmlElement& part, double beat, double& end) const;
    std::vector<float> Pitches(const engine::XmlElement& part, const std::string& word) const;
    static void Ring(const Instrument& instrument, const Note& note, uint32_t seed, std::vector<float>& out);

    const engine::XmlDocument& document_;
    std::map<std::string, Instrument> instruments_;
    std::map<std::string, std::vector<std::string>> chords_;
};
