/*
 * Checks the text's preferred width against the room at the start and on each update, and switches
 * the horizontal fit when needed.
 */
#include "ui/widget/ContentSizeFitterEx.h"

using namespace engine;

void ContentSizeFitterEx::Describe(TypeBuilder<ContentSizeFitterEx>& type) {
    type.Base<ContentSizeFitter>();
    FIELDS(RT, WidthOffset, Text);
}

void ContentSizeFitterEx::OnStart() {
    if (!Text) Text = GetComponent<engine::Text>();
    FitText();
}

void ContentSizeFitterEx::FitText() {
    if (!RT) return;
    float width = RT->Width(), room = width - WidthOffset;
    // With RT 300 wide and an offset of 20 the room is 280: a text of 200 fits itself, one of 350
    // is fixed at 280. Once fixed, it is sized again only when the width or offset changes.
    if (Text->PreferredWidth() < room) {
        if (Horizontal() == FitMode::Unconstrained) SetHorizontal(FitMode::Preferred);
    } else if (Horizontal() == FitMode::Preferred) {
        Text->GetRect().SetSizeWithAnchors(Axis::Horizontal, room);
        SetHorizontal(FitMode::Unconstrained);
    } else if (WidthOffset != cacheWidthOffset_ || width != cacheRTWidth_) {
        Text->GetRect().SetSizeWithAnchors(Axis::Horizontal, room);
        cacheWidthOffset_ = WidthOffset;
        cacheRTWidth_ = width;
    }
}
