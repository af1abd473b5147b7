// The outline of a shape in a drawing, and how drawings write it: "M4 8l12 3z".
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"

using Mat3 = glm::mat3;  // moves, turns and stretches points
inline engine::Vec2 Apply(const Mat3& m, engine::Vec2 p) {
    return engine::Vec2(m * engine::Vec3(p, 1));
}

// Reads the numbers of paths, transforms and lists, which are parted by blanks, commas, signs or nothing.
struct Numbers {
    std::string_view text;
    size_t at = 0;

    bool End();
    std::optional<float> Next();
    std::optional<float> Flag();  // 0 or 1, which may stick to what follows
    std::vector<float> All();
};

// Lines and cubic curves. A line is a curve whose control points lie on its ends.
struct Contour {
    engine::Vec2 start{0};
    struct Piece {
        engine::Vec2 control1, control2, end;
        bool line;
    };
    std::vector<Piece> pieces;
    bool closed = false;
    engine::Vec2 End() const { return pieces.empty() ? start : pieces.back().end; }
};

class Path {
public:
    std::vector<Contour> contours;

    void MoveTo(engine::Vec2 p) { contours.push_back({p, {}, false}); }
    void LineTo(engine::Vec2 p) { Current().pieces.push_back({Current().End(), p, p, true}); }
    void CurveTo(engine::Vec2 a, engine::Vec2 b, engine::Vec2 p) { Current().pieces.push_back({a, b, p, false}); }
    void Close() {
        if (!contours.empty()) contours.back().closed = true;
    }
    engine::Vec2 At() const {
        if (contours.empty()) return engine::Vec2(0);
        return contours.back().closed ? contours.back().start : contours.back().End();
    }
    void ArcTo(engine::Vec2 radii, float turn, bool large, bool sweep, engine::Vec2 to);
    bool Read(std::string_view text);
    void AddEllipse(engine::Vec2 center, engine::Vec2 radii);
    void AddRectangle(engine::Vec2 corner, engine::Vec2 size, engine::Vec2 radii);
    Path Moved(const Mat3& transform) const;
    // Only every other piece of these lengths.
    Path Dashed(const std::vector<float>& dashes) const;

private:
    Contour& Current() {
        if (contours.back().closed) MoveTo(contours.back().start);
        return contours.back();
    }
};
