/*
 * Compares the content's height with the last one applied on each update, and resizes only on a
 * change.
 */
#include "ui/list/DynamicScrollActivator.h"

using namespace engine;

void DynamicScrollActivator::Describe(TypeBuilder<DynamicScrollActivator>& type) {
    type.Base<Component>();
    FIELDS(MaxHeight, MinHeight, Content);
}

void DynamicScrollActivator::OnStart() {
    myRectTransform_ = RectTransform::From(*this);
    myScrollRect_ = GetComponent<ScrollRect>();
}

void DynamicScrollActivator::OnUpdate() {
    if (!Content || MaxHeight <= 0) return;
    float height = Content->Height();
    if (height == cachedHeight_) return;
    bool scrolls = height > MaxHeight;
    // With limits 100 and 400, a height of 60 gives 100, 250 stays 250, and 500 gives 400 and
    // scrolls.
    myRectTransform_->SetSizeWithAnchors(Axis::Vertical, scrolls ? MaxHeight : std::max(height, MinHeight));
    myScrollRect_->vertical = scrolls;
    cachedHeight_ = height;
}
