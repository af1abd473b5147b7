// Marks a screen that is neither a popup nor a main one. It opens like a view without a marker.
#pragma once

struct INormalView {
    virtual ~INormalView() = default;
};
