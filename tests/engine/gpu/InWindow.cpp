// With IN_WINDOW=1 every test of this folder runs in a real window, with the same pictures.
#include <stdlib.h>

#include "engine/device/Window.h"
#include "engine/gpu/Graphics.h"
#include "engine/run/Loop.h"
#include "support/Testing.h"

using namespace engine;

namespace {

class InWindow : public testing::Environment {
public:
    void SetUp() override {
        if (!getenv("IN_WINDOW")) return;
        Window::Open("Pictures", 320, 240, Graphics::WindowFlags());
        Graphics::Init({Window::NativeHandle()});
        ASSERT_EQ(Graphics::Width(), 320);
        Loop::Step(0.01);
    }
    void TearDown() override {
        if (!getenv("IN_WINDOW")) return;
        Graphics::Present();
        Graphics::Shutdown();
        Window::Close();
    }
};
const auto* const inWindow = testing::AddGlobalTestEnvironment(new InWindow);

}  // namespace
