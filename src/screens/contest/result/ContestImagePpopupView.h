// The player's own entry in a contest: the picture that was sent in, and how it did.
#pragma once

#include "data/ContestEntityInfo.h"
#include "screens/contest/result/EntryImagePopup.h"

class ContestImagePpopupViewModel : public EntryImagePopupViewModel {
public:
    std::shared_ptr<ContestEntityInfo> Info;

    void Init(std::shared_ptr<ContestEntityInfo> info);
    std::string Name() const override { return Info ? Info->contest_name : ""; }
    void FindPicture(std::function<void(const std::string&)> found) const override {
        if (Info) found(Info->image_path);
    }
    std::optional<std::string> Result() const override;

protected:
    std::optional<ShownLook> Worn() const override;
};

class ContestImagePpopupView : public UIView<ContestImagePpopupViewModel>, public EntryImagePopup, public IPopupView {
    DESCRIBED(ContestImagePpopupView)
public:
    engine::Ref<engine::Text> Rank;
    void FinishInit() override;
};
