// A drawing made of paths: icons, frames and illustrations. The files are SVG, so any drawing program opens them; what
// we read of it is listed in content/icons/README.md.
#pragma once

#include <string>

#include "engine/base/Math.h"
#include "engine/file/Xml.h"
#include "engine/gpu/PictureFiles.h"

class VectorPicture {
public:
    // Throws FormatError with file, line and reason, also for what we can't draw.
    static VectorPicture Open(const std::string& path);
    // A drawing that was put together or changed by code.
    static VectorPicture From(engine::XmlDocument document);

    engine::Vec2 Size() const { return size_; }  // as the file wants it
    // The attribute "data-border": the edges that stay unstretched, left, bottom, right and top.
    engine::Vec4 Border() const { return border_; }
    // The attribute "data-seconds" makes a film of it.
    float Seconds() const { return seconds_; }
    // In a picture of this size, bottom row first, with smooth edges; of a film at that time.
    engine::Picture Draw(int width, int height, float seconds = 0) const;

private:
    engine::XmlDocument document_;
    engine::Vec2 size_{0}, origin_{0}, extent_{0};  // origin and extent of the "viewBox"
    engine::Vec4 border_{0};
    float seconds_ = 0;
};
