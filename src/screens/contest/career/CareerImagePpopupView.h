// The look that the player sent in for a career, and how it did.
#pragma once

#include "data/Career.h"
#include "data/CareerInfo.h"
#include "data/DataServices.h"
#include "screens/contest/result/EntryImagePopup.h"

class CareerImagePpopupViewModel : public EntryImagePopupViewModel {
public:
    std::shared_ptr<CareerInfo> Info;

    void Init(std::shared_ptr<CareerInfo> info);
    std::string Name() const override;
    void FindPicture(std::function<void(const std::string&)> found) const override;
    std::optional<std::string> Result() const override;

protected:
    std::optional<ShownLook> Worn() const override;

private:
    std::shared_ptr<DB::Career> career_;
};

class CareerImagePpopupView : public UIView<CareerImagePpopupViewModel>, public EntryImagePopup, public IPopupView {
    DESCRIBED(CareerImagePpopupView)
public:
    engine::Ref<engine::Text> Score;
    void FinishInit() override;
};
