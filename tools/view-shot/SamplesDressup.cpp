#include "character/CharacterManager.h"
#include "data/Category.h"
#include "data/Product.h"
#include "screens/dressup/DressupView.h"
#include "screens/dressup/FilterView.h"
#include "screens/dressup/UserEquipmentView.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Samples.h"

static DressupViewModel& OpenDressup() {
    Open<DressupBackgroundView>();
    CharacterManager::Instance->ShowCharacter(true);
    Open<DressupView>([](DressupViewModel& dressup) {
        auto& catalogue = *ServiceManager::Instance()->AppDataService;
        auto group = std::make_shared<BasicHeaderViewModel>();
        group->Title = "Category";
        for (auto& c : catalogue.GetCategory(1)) {
            auto icon = std::make_shared<BasicIconElementViewModel>();
            icon->Id = c->CategoryId;
            icon->ItemName = c->LocaleDisplayName();
            icon->IconName = c->CategoryImagePath();
            group->Items.push_back(icon);
        }
        static auto keep = group;
        keep = group;
        dressup.CategoryHeaderVMList = {group};
        for (auto& p : catalogue.GetProducts(0, 40, {{FilterTag::Category, 1}})) {
            auto cell = std::make_shared<DressupElementViewModel>();
            cell->SetProduct(p);
            dressup.ProductVMList.push_back(cell);
        }
        dressup.ProductTitle = "Dresses";
        dressup.Init();
    });
    return *UIViewController::Instance()->GetView<DressupView>()->ViewModel();
}

void AddDressupSamples(ViewSampleMap& samples) {
    samples["DressupView"] = [] { OpenDressup(); };
    samples["DressupView.products"] = [] {
        auto& dressup = OpenDressup();
        GameManager::Instance->DelayFrame(
            4, [&dressup] { dressup.SetSelectSubProductTab(SubProductTab::SubTabDressupObject); });
    };
    samples["FilterView"] = [] {
        auto& dressup = OpenDressup();
        OpenInside<FilterView>(*dressup.View, [](FilterViewModel& panel) { panel.Init({}); });
    };
    samples["UserEquipmentView"] = [] {
        auto& dressup = OpenDressup();
        auto opened = [&](UserEquipmentView&, UserEquipmentViewModel& panel) { panel.Init(&dressup, nullptr); };
        UIViewController::Instance()->LoadView<UserEquipmentView, UserEquipmentViewModel>(
            opened, dressup.View, dynamic_cast<DressupView&>(*dressup.View).RightPanelContainer);
    };
}
