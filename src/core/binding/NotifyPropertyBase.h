// The base of view-models, services and the records of the player's data: a screen that shows one of their members
// follows its changes by itself.
//
//   class PopupViewModel : public BaseViewModel {
//   public:
//       PROPERTY(Title, std::string)      a field, and SetTitle(...), which tells everybody who is bound to it
//   };
#pragma once

#include "core/binding/INotifyPropertyBase.h"

class NotifyPropertyBase : public INotifyPropertyBase,
                           public engine::Living,
                           public std::enable_shared_from_this<NotifyPropertyBase> {
public:
    NotifyPropertyBase() : INotifyPropertyBase(false) {}

protected:
    engine::Ref<INotifyPropertyBase> RefToThis() override { return {this, *this}; }
    std::shared_ptr<void> HoldThis() override { return weak_from_this().lock(); }
};

#define PROPERTY(Name, ...)                     \
    __VA_ARGS__ Name{};                         \
    void Set##Name(__VA_ARGS__ value) {         \
        Name = std::move(value);                \
        OnPropertyChanged(MEMBER(*this, Name)); \
    }
