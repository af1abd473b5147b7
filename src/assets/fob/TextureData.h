// The picture behind a bitmap layer of a material. Layers ask for its size; whoever composes them brings a class of his
// own that knows the pixels.
#pragma once

#include <vector>

#include "engine/base/Math.h"

namespace Kovrel::Fob {

class TextureData {
public:
    virtual ~TextureData() = default;  // a class that holds something calls Dispose(false) in its own
    virtual void Dispose() { Dispose(true); }
    virtual int32_t Width() const { return width_; }
    virtual int32_t Height() const { return height_; }
    virtual void Decompress() = 0;
    virtual bool HasUncompressedData() const = 0;
    virtual std::vector<engine::Color> GetUncompressedData() = 0;
    virtual void Destroy() = 0;

protected:
    virtual void SetWidth(int32_t width) { width_ = width; }
    virtual void SetHeight(int32_t height) { height_ = height; }
    virtual void Dispose(bool /*disposing*/) {
        if (disposed) return;
        Destroy();
        disposed = true;
    }
    bool disposed = false;

private:
    int32_t width_ = 0, height_ = 0;
};

}  // namespace Kovrel::Fob
