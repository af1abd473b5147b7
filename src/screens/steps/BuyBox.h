// What the panels beside the dress-up screen share: the box that offers to buy the rest of the look, and their slide.
#pragma once

#include "engine/run/Tween.h"
#include "engine/ui/Text.h"
#include "screens/steps/WornProducts.h"

class BaseView;

struct BuyBoxControls {
    engine::Ref<engine::Text> Title, Msg, BuyText, NoText, CoinText, GemText;  // NoText may be none
    engine::Ref<engine::SceneObject> CoinContainer, GemContainer;
};
// Does nothing when everything is the player's.
void FillBuyBox(const WornProducts::List& products, const BuyBoxControls& box);

// Leaves out `parts`, one after the other, until the panel leaves the headline over the avatar in sight. Returns how
// much higher it could be.
float FitPanel(engine::RectTransform& panel, std::initializer_list<engine::SceneObject*> parts);

// 1: beside the dress-up screen's grid; 0: outside of the screen.
engine::Tween SlideTo(const engine::Ref<engine::RectTransform>& panel, float pivot, engine::Ease ease);
// The panel leaves by its slide and closes. Nothing in it reacts any more.
void SlideAway(BaseView& view, const engine::Ref<engine::RectTransform>& panel, engine::Ease ease);
