/*
 * Shows one icon with its name in a list and passes taps on to its view-model. SetItemData fills
 * the element anew for each item: it clears the old highlight, binds the new one, then the
 * picture, the selection and the button. For category icons on the dress-up screen it also follows
 * the flag that frames them.
 */
#include "ui/widget/BasicIconElementView.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/widget/CategoryHighlightViewModel.h"

using namespace engine;

void BasicIconElementViewModel::OnButtonClicked() {
    Guarded([this] { OnBtnClicked(*this); });
}

void BasicIconElementView::Describe(TypeBuilder<BasicIconElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Name, Icon, Btn, HighlightTarget, ImageAnchor, DefaultLengthTarget, SelectedImage);
}

void BasicIconElementView::Init() {
    UICollectionView::Init();
    // Measured once, before any picture is fitted, so later pictures do not change the measure.
    // Anchored by HEIGHT, a target 120 wide and 80 high gives 80.
    const engine::RectTransform& measured = DefaultLengthTarget ? *DefaultLengthTarget : Icon->GetRect();
    DefaultLength = ImageAnchor == CoreExtensions::ImageAnchor::HEIGHT ? measured.Height() : measured.Width();
}

void BasicIconElementView::SetItemData(std::shared_ptr<BasicIconElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    // OnDisabled comes here without an item: the base class is told, and the name, picture and
    // index are not touched here.
    if (!itemData) return;
    // Goes before the new flag is followed, since the old and the new highlight share one target.
    RemoveHighlight();
    BindHighlight(*itemData);
    Index = itemIndex;
    Name->SetText(itemData->ItemName);
    ShowIcon(*itemData);
    Follow(
        MEMBER(*itemData, Selected),
        [this](bool selected) {
            if (SelectedImage) SelectedImage->Owner().SetActive(selected);
        },
        true);
    OnTap(MEMBER(*this, Btn), &BasicIconElementView::OnClicked);
}

void BasicIconElementView::ShowIcon(BasicIconElementViewModel& icon) {
    IconPath = icon.IconName;
    auto fit = [this](const Value& image, const Value&) {
        CoreExtensions::ImageExtensions::SetNativeSize(**Held<Ref<Image>>(image), ImageAnchor, DefaultLength);
    };
    // Nothing is seen of the element shown before, nor a blank, until the picture is there.
    for (Image* image : {Icon.Get(), SelectedImage.Get()}) {
        if (!image) continue;
        image->SetSprite(nullptr);
        image->SetAlpha(0);
    }
    // The second one announces the name to both.
    if (SelectedImage) {
        RegisterBind(icon.Bind(this, MEMBER(icon, IconName), MEMBER(*this, SelectedImage)), fit, false);
    }
    RegisterBind(icon.Bind(this, MEMBER(icon, IconName), MEMBER(*this, Icon)), fit, true);
}

// The dress-up screen's flag for the category; none for the categories that the tutorial passes over.
static std::optional<MemberOf<bool>> HighlightFlag(CategoryHighlightViewModel& screen, int categoryId) {
    switch (categoryId) {
        case 1:
            return MEMBER(screen, HighlightDressCategory);
        case 5:
            return MEMBER(screen, HighlightShoeCategory);
        case 17:
            return MEMBER(screen, HighlightHairCategory);
        case 19:
            return MEMBER(screen, HighlightPoseCategory);
        default:
            return {};
    }
}

void BasicIconElementView::BindHighlight(const BasicIconElementViewModel& icon) {
    auto* screen = dynamic_cast<CategoryHighlightViewModel*>(icon.ParentViewModel.Get());
    // Only category icons whose parent is such a screen go on. Id 5 then follows
    // HighlightShoeCategory, while Id 2 has no flag and stays unbound.
    if (icon.Tag != FilterTag::Category || !screen) return;
    auto flag = HighlightFlag(*screen, icon.Id);
    if (!flag) return;
    Follow(*flag, [this](bool on) {
        // A flag that falls does nothing here; the frame goes with a tap, with the next item or
        // when the element is destroyed.
        if (on) UIEffectManager::Instance->Highlight(HighlightTarget, false);
    });
}

void BasicIconElementView::RemoveHighlight() {
    auto effects = UIEffectManager::Instance;
    // Asks first whether this element's target is the one highlighted, so as not to take the frame
    // from another.
    if (effects && effects->IsHightlightTarget(HighlightTarget)) effects->DisableHighlight(HighlightTarget);
}

void BasicIconElementView::OnClicked() {
    // Held in a local, so the view-model outlives its own click even if the listener empties this
    // element.
    auto icon = ViewModel();
    UIEffectManager::Instance->DisableHighlight();
    icon->OnButtonClicked();
}

void BasicIconElementView::OnDisabled() {
    SetItemData(nullptr, -1);
}
void BasicIconElementView::OnDestroyed() {
    RemoveHighlight();
    UICollectionView::OnDestroyed();
}
