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
    static LaterService<Kovrel::KVS::Localization::LocalizationService> LocalizationService();
    static const ::GlobalNamingText& GlobalNamingText();
    [[noreturn]] void ThrowOtherViewModel() const;

    // What a control does when it is tapped: a method of the view or of its view-model, or anything that can be called.
    //   OnTap(MEMBER(*this, CloseBtn), &Model::OnCloseBtnClicked);
    template <class M, class F>
    void OnTap(const MemberOf<M>& control, F action) {
        React(*this, control, std::move(action), false);
    }
    // Shows what a view-model, a service or a record announces. The reaction is a control or another member that takes
    // the value, or as for a tap, with the value or without. With `now` it shows what is there already, too.
    //   Follow(MEMBER(model, Title), MEMBER(*this, Title), true);
    template <class M, class F>
    void Follow(const MemberOf<M>& member, F reaction, bool now = false) {
        INotifyPropertyBase* source = member.Notifier();
        if (!source) throw engine::ArgumentNullError("member");
        React(*source, member, std::move(reaction), now);
    }

private:
    template <class M, class F>
    void React(INotifyPropertyBase& source, const MemberOf<M>& member, F reaction, bool now) {
        if constexpr (std::is_member_function_pointer_v<F>) {
            RegisterBind(BindMethod(source, member, reaction), now);
        } else {
            RegisterBind(source.Bind(this, member, std::move(reaction)), now);
        }
    }
    template <class M, class C, class R, class... Args>
    Binder BindMethod(INotifyPropertyBase& source, const MemberOf<M>& member, R (C::*method)(Args...)) {
        if constexpr (std::is_base_of_v<engine::Component, C>) {
            return source.Bind(static_cast<C*>(this), member, method);
        } else {
            return source.Bind(this, member, [this, method] {
                if (auto model = std::dynamic_pointer_cast<C>(ViewModel())) ((*model).*method)();
            });
        }
    }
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
