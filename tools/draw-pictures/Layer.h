// A sheet of pixels that drawings are painted on and laid over each other. Colours are multiplied by their alpha.
#pragma once

#include <algorithm>
#include <vector>

#include "engine/base/Math.h"

struct Layer {
    int width, height;
    std::vector<engine::Vec4> pixels;
    // What has been drawn on; everything around is clear.
    int left, top, right = 0, bottom = 0;

    Layer(int w, int h) : width(w), height(h), pixels(size_t(w) * size_t(h), engine::Vec4(0)), left(w), top(h) {}
    engine::Vec4* Row(int y) { return &pixels[size_t(y) * size_t(width)]; }
    void Use(int x0, int y0, int x1, int y1) {
        left = std::max(0, std::min(left, x0)), top = std::max(0, std::min(top, y0));
        right = std::min(width, std::max(right, x1)), bottom = std::min(height, std::max(bottom, y1));
    }
};

enum class Blend { Normal, Multiply, Screen };
void Lay(engine::Vec4& below, const engine::Vec4& above, Blend blend);

void Blur(Layer& layer, float radius);
