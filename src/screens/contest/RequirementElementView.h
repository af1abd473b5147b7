// A row of what a look has to show: a picture of it, the words, and in the dress-up screen whether it is met. A tap
// leads to the clothes that would meet it. Contests and careers have their own kinds of it.
#pragma once

#include <array>

#include "data/DataServices.h"
#include "data/FilterTag.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "ui/list/UICollectionView.h"

class FilterElementViewModel;
namespace Kovrel::KVS::DB {
class ColorTag;
}

class RequirementElementViewModel : public UICollectionViewModel {
public:
    static constexpr engine::Color NoColor{0, 1, 1};
    using Filters = std::vector<std::shared_ptr<FilterElementViewModel>>;

    std::string IconPath;           // a picture or a sprite of the main atlas; may be empty
    engine::Color Color = NoColor;  // shown in place of the icon
    bool GreyImage = false;         // the icon is a drawing, and takes the row's grey
    Filters FilterList;             // finds the clothes that would meet it
    bool IsMetRequirement = false;
    bool EnableRequirementCheck = true;  // shows whether it is met
    bool Selectable = true;
    PROPERTY(Highlight, bool)
    std::string FulfillStr;  // "1/3" while it is not met

    const Filters& GetFilterElementList() const { return FilterList; }
    virtual std::string Description() const = 0;
    virtual int RequirementId() const { return 0; }
    virtual void OnTapped() { OnSelected(); }
    virtual void OnSelected() = 0;  // tells the row's owner

protected:
    // Chooses the picture and the filters by what is asked for.
    template <class Requirement>
    void Depict(const Requirement& r) {
        Asked asked{{r.MetaId, r.MetaOrId},       {r.BrandId, r.BrandOrId},     {r.CatSubId, r.CatSubOrId},
                    {r.ProductId, r.ProductOrId}, {r.FeatureId, r.FeatureOrId}, {r.ColorId, r.ColorOrId}};
        if constexpr (requires { r.DealId; }) asked.deal = {r.DealId, r.DealOrId};
        asked.award = r.isaward > 0;
        Depict(asked);
    }
    void CountFulfilled(int count, int quantity);

private:
    using Either = std::array<int, 2>;  // ids; 0: none
    struct Asked {
        Either meta, brand, category, product, feature, color, deal{};
        bool award = false;
    };
    void Depict(const Asked& asked);
    void Add(FilterTag tag, int id, std::string name, const std::string& icon = {}, bool grey = false);
    void AddColor(const DB::ColorTag& color);
    bool chosen_ = false;  // the picture is found
};

class RequirementElementView : public UICollectionView<RequirementElementViewModel> {
    DESCRIBED(RequirementElementView)
public:
    engine::Ref<engine::Text> Message, FulfillText;
    engine::Ref<engine::Image> ImageIcon, ColorIcon;
    engine::Color GreyColor = engine::Color::White;  // of drawings
    engine::Ref<engine::Button> SelectRequirementBtn;
    engine::Ref<engine::SceneObject> TickGroup;
    engine::Ref<engine::Toggle> TickToggle;
    engine::Ref<engine::SceneObject> Missing;       // behind what is still to do; may be none
    engine::Ref<engine::RectTransform> FramePlace;  // the tutorial's frame around it stays off the next row
    float DefaultHeight = 0;                        // of the icon, which keeps its picture's shape
    bool AspectAdjusted = true;                     // the icon has its size

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<RequirementElementViewModel> itemData, int itemIndex) override;
    void SelectBtnC();  // for templates
    void OnLateUpdate() override;

protected:
    void ShowRequirement(RequirementElementViewModel& row);

private:
    void ShowHighlight(bool on);
    void ShowIcon(const RequirementElementViewModel& row);
};
