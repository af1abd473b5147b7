/*
 * Turns a requirement's ids into a picture and a list of clothes filters, and shows the result in
 * a list row that is used again for other requirements. Depict looks each id up in the catalogue
 * and passes what it finds to Add, which collects the filters and settles the picture. The view
 * then binds the row in ShowRequirement, and OnLateUpdate sizes the icon once its sprite is there.
 * The two halves meet in IconPath, Color and GreyImage, which must be filled before the row is
 * bound.
 */
#include "screens/contest/RequirementElementView.h"

#include "core/util/ImageExtensions.h"
#include "core/util/ToggleExtensions.h"
#include "data/Category.h"
#include "data/Deal.h"
#include "data/MainUIAtlas.h"
#include "data/Product.h"
#include "screens/dressup/FilterElementViewModel.h"
#include "services/AppDataService.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/effect/UIEffectManager.h"

using namespace engine;

// --- What the row shows of a requirement

// The drawing of the whole group, for as long as the catalogue has no better one.
static std::string GroupPicture(int metaId) {
    switch (metaId) {
        case 1:
            return "Images/2x/MetaCategory/meta_fashion.png";
        case 2:
            return "Images/2x/MetaCategory/meta_beauty.png";
        case 6:
            return "Images/2x/MetaCategory/meta_accessory.png";
        default:
            return "";
    }
}

// The first thing that is found gives the picture.
void RequirementElementViewModel::Add(FilterTag tag, int id, std::string name, const std::string& icon, bool grey) {
    // The filter is added even when the picture is settled, so each id that was found still
    // narrows or widens the search for clothes.
    FilterList.push_back(std::make_shared<FilterElementViewModel>(tag, id, std::move(name)));
    // An empty icon leaves the choice open: a brand without a picture lets a later category give
    // one.
    if (chosen_ || icon.empty()) return;
    chosen_ = true;
    IconPath = icon;
    GreyImage = grey;
}

void RequirementElementViewModel::AddColor(const DB::ColorTag& color) {
    constexpr int White = 8;  // a swatch couldn't show it
    // A colour decides the picture only when it is the first thing found. With a category before
    // it, or as the second of two colours, it adds just its filter.
    if (FilterList.empty()) {
        chosen_ = true;
        if (color.ColorTagId == White) {
            IconPath = "Images/2x/Color/color_white_tag.etc2.pvr";
        } else if (!color.ImagePath().empty()) {
            IconPath = color.ImagePath();
        } else {
            Color = color.Color();
        }
    }
    Add(FilterTag::Color, color.ColorTagId, color.LocaleDisplayName());
}

void RequirementElementViewModel::Depict(const Asked& asked) {
    auto catalogue = Kovrel::KVS::Ask::Catalogue();
    // Only a fallback, so chosen_ stays false and the first real picture replaces it. With meta
    // ids {0, 6} the first is below 1, so 6 gives the accessory drawing.
    IconPath = GroupPicture(asked.meta[0] >= 1 ? asked.meta[0] : asked.meta[1]);
    // Calls `add` with the row of each id that the catalogue knows.
    auto each = [&](const Either& ids, auto find, auto add) {
        // Both alternatives are tried; 0 and ids that the catalogue doesn't know are skipped.
        for (int id : ids) {
            auto row = id > 0 ? find(id) : nullptr;
            if (row) add(*row);
        }
    };
    // The order of these calls is the order of precedence for the picture: deal, group, brand,
    // category, product, feature, then colour.
    each(
        asked.deal, [&](int id) { return catalogue->GetDealTheme(id); },
        [&](auto& deal) { Add(FilterTag::Deal, deal.DealThemeId, deal.Title()); });
    each(
        asked.meta, [&](int id) { return catalogue->GetMetaCategory(id); },
        [&](auto& meta) {
            Add(FilterTag::MetaCategory, meta.MetaCategoryId, meta.LocaleDisplayName(), meta.ImagePath(), true);
        });
    each(
        asked.brand, [&](int id) { return catalogue->GetBrandById(id); },
        [&](auto& brand) { Add(FilterTag::Brand, brand.BrandId, brand.LocaleDisplayName(), brand.BrandImagePath()); });
    each(
        asked.category, [&](int id) { return catalogue->GetCategoryById(id); },
        [&](auto& category) {
            Add(FilterTag::Category, category.CategoryId, category.LocaleDisplayName(), category.CategoryImagePath(),
                true);
        });
    each(
        asked.product, [&](int id) { return catalogue->GetProdcutByProdcutId(id); },
        [&](auto& product) {
            Add(FilterTag::SpecificItem, product.ProductId, product.LocaleName(), product.Thumbnail());
        });
    each(
        asked.feature, [&](int id) { return catalogue->GetFeatureTagById(id); },
        [&](auto& feature) {
            Add(FilterTag::Feature, feature.FeatureTagId, feature.LocaleDisplayName(), feature.FeatureTagThumbnail());
        });
    each(
        asked.color, [&](int id) { return catalogue->GetColorTagById(id); }, [&](auto& color) { AddColor(color); });
    // The award sprite gives way to a picture or swatch found above, but replaces the group's
    // fallback drawing.
    if (asked.award && !chosen_) IconPath = MainUIAtlas::Challenges;
}

void RequirementElementViewModel::CountFulfilled(int count, int quantity) {
    // Reads IsMetRequirement, so that has to be set first. Count 1 of quantity 3 gives "1/3"; a
    // met requirement or a quantity of 0 leaves the text as it was.
    if (!IsMetRequirement && quantity > 0) FulfillStr = std::to_string(count) + "/" + std::to_string(quantity);
}

// --- The row

void RequirementElementView::Describe(TypeBuilder<RequirementElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Message, FulfillText, ImageIcon, ColorIcon, GreyColor, SelectRequirementBtn, TickGroup, TickToggle,
           FramePlace);
    OPTIONAL_FIELDS(Missing);
}

void RequirementElementView::Init() {
    UICollectionView::Init();
    // Measured once, before OnLateUpdate resizes the icon; measuring again later would take a
    // shrunken height for the default.
    if (DefaultHeight == 0) DefaultHeight = ImageIcon->GetRect().Height();
}

void RequirementElementView::SetItemData(std::shared_ptr<RequirementElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (itemData) ShowRequirement(*itemData);
}

void RequirementElementView::ShowRequirement(RequirementElementViewModel& row) {
    SelectRequirementBtn->SetInteractable(row.Selectable);
    OnTap(MEMBER(*this, SelectRequirementBtn), &Model::OnTapped);
    Follow(MEMBER(row, Highlight), &RequirementElementView::ShowHighlight, true);
    // Has to come before the handler below is attached, because that handler reads the group's
    // active state to decide whether to show ticks at all.
    TickGroup->SetActive(row.EnableRequirementCheck);
    Follow(
        MEMBER(row, IsMetRequirement),
        [this](bool met) {
            // Missing is an optional field, hence the null check. It shows only in a row that
            // displays its check and isn't met.
            if (Missing) Missing->SetActive(TickGroup->ActiveSelf() && !met);
            if (!TickGroup->ActiveSelf()) return;
            CoreExtensions::ToggleExtensions::Set(*TickToggle, met, true);
            FulfillText->Owner().SetActive(!met);
        },
        true);
    Message->SetText(row.Description());
    FulfillText->SetText(row.FulfillStr);
    ShowIcon(row);
    // The new picture may have another shape, so OnLateUpdate has to fit the icon again.
    AspectAdjusted = false;
}

// A row that is used again must not keep the frame of the one before.
void RequirementElementView::ShowHighlight(bool on) {
    auto effects = UIEffectManager::Instance;
    if (!effects) return;
    if (on) {
        // The frame belongs to a shared effect manager, so it is taken away only if it is on this
        // row's own FramePlace.
        effects->Highlight(FramePlace, false);
    } else if (effects->IsHightlightTarget(FramePlace)) {
        effects->DisableHighlight(FramePlace);
    }
}

void RequirementElementView::ShowIcon(const RequirementElementViewModel& row) {
    ImageBindAction pictures;
    // The binding to the former picture is released before the sprite is emptied. The empty sprite
    // also tells OnLateUpdate to wait for the new one.
    pictures.OnUnRegister(*ImageIcon);
    ImageIcon->SetSprite(nullptr);
    bool swatch = row.Color != RequirementElementViewModel::NoColor;
    ColorIcon->SetColor(swatch ? row.Color : Color::Clear);
    // A swatch wins over a picture, so a fallback path left in IconPath isn't drawn over the
    // colour.
    if (swatch || row.IconPath.empty()) return ImageIcon->SetColor(Color::Clear);
    ImageIcon->SetColor(row.GreyImage ? GreyColor : Color::White);
    pictures.OnValueChanged(*ImageIcon, row.IconPath);
}

void RequirementElementView::SelectBtnC() {
    // Goes straight to OnSelected, so a row kind's own OnTapped is passed by.
    if (auto row = ViewModel()) row->OnSelected();
}

void RequirementElementView::OnLateUpdate() {
    // Runs on each late update but does its work once per binding, as soon as the sprite is there.
    if (AspectAdjusted || !ViewModel() || !ImageIcon->GetSprite()) return;
    using CoreExtensions::ImageAnchor, CoreExtensions::ImageExtensions::SetNativeSize;
    SetNativeSize(*ImageIcon, ImageAnchor::HEIGHT, DefaultHeight);
    // A brand's name is wide, and the words begin beside it.
    float widest = DefaultHeight * 1.4f;
    // Height is fitted first and width only if that came out too wide. With a default height of 50
    // the limit is 70: a 200 by 100 picture becomes 100 by 50, then 70 by 35.
    if (ImageIcon->GetRect().Width() > widest) SetNativeSize(*ImageIcon, ImageAnchor::WIDTH, widest);
    AspectAdjusted = true;
}
