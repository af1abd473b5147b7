// The classes that every concrete view derives from:
//
//   class PopupView : public UIView<PopupViewModel>, public IPopupView { ... };
//
// The view makes its view-model when it wakes, tells it when it is shown and passes the game's ticks on.
#pragma once

#include "engine/ui/RectTransform.h"
#include "ui/view/BaseView.h"

// What views share whatever their view-model is.
class ViewBase : public BaseView {
public:
    void FinishInit() override;
    void OnGameUpdate() override;
    void OnCreated() override;
    void OnStart() override { FinishInit(); }

protected:
    virtual std::shared_ptr<BaseViewModel> MakeViewModel() const = 0;
    static std::shared_ptr<Kovrel::KVS::Localization::LocalizationService> LocalizationService();
    static const ::GlobalNamingText& GlobalNamingText();
    [[noreturn]] void ThrowOtherViewModel() const;
};

template <class TViewModel>
class View : public ViewBase {
public:
    using Model = TViewModel;
    // None after the view has closed; throws when a list gave it a view-model of another kind.
    std::shared_ptr<TViewModel> ViewModel() const {
        auto base = BaseView::ViewModel();
        if constexpr (std::is_same_v<TViewModel, BaseViewModel>) {
            return base;
        } else {
            auto typed = std::dynamic_pointer_cast<TViewModel>(base);
            if (base && !typed) ThrowOtherViewModel();
            return typed;
        }
    }

protected:
    std::shared_ptr<BaseViewModel> MakeViewModel() const override { return std::make_shared<TViewModel>(); }
};

template <class TViewModel>
class UIView : public View<TViewModel> {
public:
    engine::RectTransform& RectTransform() const { return static_cast<engine::RectTransform&>(this->GetTransform()); }
};
