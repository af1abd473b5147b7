// An empty screen for tests of what stands on it, with the fingers that touch it.
#pragma once

#include "engine/run/Loop.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Ui.h"
#include "support/Testing.h"

struct ScreenTest : testing::Test {
    ScreenTest() {
        engine::RegisterUiTypes();
        canvas = &engine::SceneObject::CreateWith<engine::RectTransform>("Canvas").AddComponent<engine::Canvas>();
    }
    ~ScreenTest() override {
        engine::Loop::Reset();
        engine::Pointers::Reset();
    }
    // A rectangle by its lower left corner and size, in canvas units.
    engine::RectTransform& Box(const char* name, engine::Rect area, engine::RectTransform* parent = nullptr) {
        auto& object =
            engine::SceneObject::CreateWith<engine::RectTransform>(name, parent ? parent : &canvas->GetRect());
        auto& rect = engine::RectOf(object);
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0, 0});
        rect.SetSizeDelta(area.Size());
        rect.SetAnchoredPosition(area.Position());
        return rect;
    }
    template <class T>
    T& Control(const char* name, engine::Rect area, engine::RectTransform* parent = nullptr) {
        engine::SceneObject& object = Box(name, area, parent).Owner();
        object.AddComponent<engine::Image>();
        return object.AddComponent<T>();
    }
    static void Tap(engine::Vec2 position) {
        engine::Pointers::Down(1, position);
        engine::Pointers::Up(1, position);
    }
    engine::Ref<engine::Canvas> canvas;
};
