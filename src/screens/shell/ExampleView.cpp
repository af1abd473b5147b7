#include "screens/shell/ExampleView.h"

#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "ui/widget/MainUIAtlas.h"

void ExampleView::Describe(engine::TypeBuilder<ExampleView>& type) {
    type.Base<UIView<BaseViewModel>>();
    FIELDS(Title, CloseBtn, Products);
}

void ExampleView::FinishInit() {
    UIView::FinishInit();
    Title->SetText(GlobalNamingText().Shop());
    RegisterBind(Bind(this, MEMBER(*this, CloseBtn), [this] { ViewModel()->Close(); }), false);
    std::vector<std::shared_ptr<ProfileInfoElementViewModel>> rows;
    for (auto& product : ServiceManager::Instance()->AppDataService->GetProducts(0, 10, {})) {
        rows.push_back(std::make_shared<ProfileInfoElementViewModel>(MainUIAtlas::CategoryDresses,
                                                                     product->LocaleName(), product->Season));
    }
    rows_.InitListView(*Products, "ProfileInfoElementView", rows);
}
