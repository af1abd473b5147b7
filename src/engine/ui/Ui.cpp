/*
 * Hands the classes of the interface to the type registry in one call, grouped as placing and
 * clipping, painted things, controls and layout; a new class has to join one of these lists, and
 * its header the includes, to be registered here.
 */
#include "engine/ui/Ui.h"

#include "engine/ui/Button.h"
#include "engine/ui/HoleImage.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LayoutGroups.h"
#include "engine/ui/ListView.h"
#include "engine/ui/PageDots.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/TransitionCover.h"

namespace engine {

void RegisterUiTypes() {
    RegisterTypes<RectTransform, Canvas, CanvasGroup, Mask>();
    RegisterTypes<Image, RawImage, ShineEffect, GrayEffect, Text, HoleImage, TransitionCover>();
    RegisterTypes<Button, Toggle, ToggleGroup, Slider, ProgressBar, InputField, ScrollRect, ListView, PageDots>();
    RegisterTypes<LayoutElement, HorizontalLayoutGroup, VerticalLayoutGroup, GridLayoutGroup, PackingLayoutGroup,
                  ContentSizeFitter, AspectRatioFitter>();
}

}  // namespace engine
