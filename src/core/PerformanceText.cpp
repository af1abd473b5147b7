/*
 * Gathers frames and unscaled time, and rewrites its line about twice a second.
 */
#include "core/PerformanceText.h"

#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/run/Loop.h"

using namespace engine;

void PerformanceText::Describe(TypeBuilder<PerformanceText>& type) {
    type.Base<Component>();
    FIELDS(Line);
}

void PerformanceText::OnUpdate() {
    ++frames_;
    seconds_ += Time::UnscaledDelta();
    longest_ = std::max(longest_, Time::UnscaledDelta());
    // Past this line seconds_ is at least 0.5, so the division is sound: 30 frames in 0.5 seconds
    // give 60 fps.
    if (seconds_ < 0.5f) return;
    Line->SetText(Format("{0} fps   longest {1} ms   {2} MB", int(std::lround(float(frames_) / seconds_)),
                         int(std::lround(longest_ * 1000)), Device::UsedMemory()));
    frames_ = 0;
    seconds_ = longest_ = 0;
}
