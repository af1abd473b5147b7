/*
 * Fills a small screen with the shop title, a close button and a product list. FinishInit builds
 * one row model per product and gives them all to the list handler.
 */
#include "screens/shell/ExampleView.h"

#include "data/MainUIAtlas.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"

void ExampleView::Describe(engine::TypeBuilder<ExampleView>& type) {
    type.Base<UIView<BaseViewModel>>();
    FIELDS(Title, CloseBtn, Products);
}

void ExampleView::FinishInit() {
    UIView::FinishInit();
    Title->SetText(GlobalNamingText().Shop());
    OnTap(MEMBER(*this, CloseBtn), &Model::Close);
    std::vector<std::shared_ptr<ProfileInfoElementViewModel>> rows;
    // Each row gets the same dresses icon, whatever the product's own category is.
    for (auto& product : ServiceManager::Instance()->AppDataService->GetProducts(0, 10, {})) {
        rows.push_back(std::make_shared<ProfileInfoElementViewModel>(MainUIAtlas::CategoryDresses,
                                                                     product->LocaleName(), product->Season));
    }
    rows_.InitListView(*Products, "ProfileInfoElementView", rows);
}
