// A typeface by name, with the ones that stand in for letters it doesn't have. The style sheet names them all; texts
// hold them, and the language of the player decides which one that is.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Ref.h"

namespace engine {

struct Face;  // one opened font file

class Font : public Asset {
public:
    // `files` are names of font files, the first one that has a letter gives it: "NotoSans-Bold.ttf",
    // "NotoSansCJK-Bold.ttc#Noto Sans CJK TC". They are looked for beside the game's content, then on the system.
    Font(std::string fontName, const std::vector<std::string>& files, std::string boldName = {});
    // A font of the style sheet; none when it has no such name.
    static std::shared_ptr<Font> ByName(std::string_view name);
    static void Add(std::shared_ptr<Font> font);
    static void AddFolder(const std::string& folder);  // where font files are looked for first

    // The heavier sister for marked words; itself where there is none.
    std::shared_ptr<Font> Bold() const;
    const std::vector<std::shared_ptr<Face>>& Faces() const { return faces_; }
    // Shares of the font size: from the baseline to the top and bottom of a line.
    float Ascent() const { return ascent_; }
    float Descent() const { return descent_; }

private:
    void Free() override { faces_.clear(); }
    std::vector<std::shared_ptr<Face>> faces_;
    std::string boldName_;
    float ascent_ = 0.95f, descent_ = 0.25f;
};

}  // namespace engine
