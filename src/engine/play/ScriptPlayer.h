// Plays the game by itself, from a list of steps that say what a player's finger does: for tests, for pictures of
// screens, and from a terminal. One step a line; blank lines and lines that begin with "#" don't count.
//
//   until HUDView                  waits until an active object of that name is there
//   tap HUDView/ShopToggle         waits until a finger can reach it, and taps its middle
//   drag ProductStoreView 0 400    in units of the canvas, y up
//   type Zoe\n                     into the chosen field; \n is the enter key
//   wait 1.5                       seconds of the game
//   shot shop.png                  the screen as it is now
//
// Where several objects share a name, "Shop/Buy" is the one somewhere below Shop, and "Card[2]" the second Card. A tap
// goes to the first one that nothing covers.
#pragma once

#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/run/Routine.h"

namespace engine {

class SceneObject;

class ScriptPlayer {
public:
    // `name` stands in the messages. Throws FormatError as "name:line: reason".
    ScriptPlayer(std::string_view text, std::string name);
    static ScriptPlayer Open(const std::string& file);

    // Does what is due at the end of a frame; false once nothing is left. What can't be done throws Error as
    // "name:line: reason".
    bool Advance();
    // Runs frames by hand until nothing is left.
    void Run();
    // "name:line" of the step that is being played.
    std::string Place() const;

    double patience = 30;  // seconds that a step waits for its object

    // Active objects that the name or path means, in the order of the scene.
    static std::vector<SceneObject*> FindAll(std::string_view path);
    // A finger reaches one of them now.
    static bool CanTap(std::string_view path);
    // All that a finger can tap now, in the order of the scene, each with a place on the screen where it hits.
    static std::vector<std::pair<SceneObject*, Vec2>> Tappable();
    static void Tap(Vec2 place);  // in two frames

private:
    enum class Kind { Tap, Drag, Type, Wait, Until, Shot };
    struct Line {
        int number;
        Kind kind;
        std::string text;
        Vec2 way{0};
        double seconds = 0;
    };
    static Line Read(std::string_view text, int number);
    Routine Play();
    Routine Touch(const Line& line);
    void Check(double since, const std::string& reason) const;

    std::string name_;
    std::vector<Line> lines_;
    size_t at_ = 0;
    Routine step_;
};

// Writes what the screen shows as a PNG file.
void WriteScreenshot(const std::string& file);

}  // namespace engine
