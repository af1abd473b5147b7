/*
 * Carries changed values from a notifier to its listeners. Bind and BindAction are called on the
 * notifier and file a binder under the property's name; RegisterBind is called on the listener,
 * which keeps the binder to end it later. OnPropertyChanged walks the entries of one name, and
 * Push hands each the new value. Listeners may bind, unbind or vanish during a walk, so entries
 * are erased only when no walk runs on that list. EndBindings goes the way back, through
 * RemoveBind of each notifier that still exists.
 */
#include "ui/binding/INotifyPropertyBase.h"

#include "engine/base/Common.h"
#include "ui/binding/BindingManager.h"

using namespace engine;

// Entries are only marked while a list is walked, so that nobody is missed when a listener ends bindings, its own or
// those of others.
struct INotifyPropertyBase::Walk {
    // Walks of one list nest when a listener changes the same property again: depth numbers them
    // from 1, and the outer walk gets its position back at the end.
    explicit Walk(BindingList& walked) : list(walked), depth(++walked.walks), outerAt(walked.at) {}
    ~Walk() {
        list.at = outerAt;
        if (--list.walks == 0) Compact(list);
    }
    BindingList& list;
    const int depth;
    const size_t outerAt;
};

void INotifyPropertyBase::Compact(BindingList& list) {
    // afterWalk is set only while holes is true, so without holes there is nothing to reset
    // either.
    if (!list.holes) return;
    std::erase_if(list.entries, [](const Filed& entry) { return entry.removed; });
    for (Filed& entry : list.entries) entry.afterWalk = 0;
    list.holes = false;
}

INotifyPropertyBase::~INotifyPropertyBase() = default;

// obj listens and this object tells. Released is the control whose hooks are taken away in the
// end: the source if a view tells, otherwise the target.
INotifyPropertyBase::Binder INotifyPropertyBase::Bind(INotifyPropertyBase* obj, const Member& propertyExpression,
                                                      const Member& bindTarget) {
    auto binder = std::make_shared<NotifyBinder>();
    binder->SelfClass = obj->Self();
    binder->TargetClass = Self();
    binder->Hash = propertyExpression.Name();
    binder->ListenObj = propertyExpression;
    binder->TargetObject = bindTarget;
    binder->TargetBinding = BindingManager::Instance().Find(bindTarget.Type());
    if (kind_ == Kind::View) {
        binder->Released = propertyExpression;
        binder->ReleasedBinding = BindingManager::Instance().Find(propertyExpression.Type());
        OnPropertyChanged(propertyExpression);
    } else {
        binder->Released = bindTarget;
        binder->ReleasedBinding = binder->TargetBinding;
    }
    return AddToBindingList(std::move(binder));
}

INotifyPropertyBase::Binder INotifyPropertyBase::BindAction(INotifyPropertyBase* obj, const Member& source,
                                                            Action action) {
    auto control = BindingManager::Instance().Find(source.Type());
    if (control) {
        control->BindOnSelfChange(source.Get(), [listener = obj->Self(), action](const Value& value) {
            if (!listener) return;
            auto held = listener->Hold();
            action(value);
        });
        // The action hangs on the control alone, so nothing is filed; RegisterBind of this class
        // throws on that null.
        if (kind_ == Kind::Model) return nullptr;
    }
    auto binder = std::make_shared<NotifyBinder>();
    binder->SelfClass = obj->Self();
    binder->TargetClass = Self();
    binder->Hash = source.Name();
    binder->ListenObj = source;
    binder->Action = std::move(action);
    if (kind_ == Kind::View) {
        binder->Released = source;
        binder->ReleasedBinding = std::move(control);
    }
    return AddToBindingList(std::move(binder));
}

INotifyPropertyBase::Binder INotifyPropertyBase::AddToBindingList(Binder binder) {
    BindingList& list = bindObjectDict_[binder->Hash];
    auto& entries = list.entries;
    // Listeners that went without a word leave their entries behind.
    if (!list.walks && entries.size() == entries.capacity()) {
        std::erase_if(entries, [](const Filed& entry) { return !entry.binder->SelfClass; });
    }
    // A change that is being told reaches new bindings too, but not those of a listener that has heard it and answered
    // by binding itself anew: that would never end.
    Filed filed{binder};
    for (size_t i = 0; list.holes && i <= list.at && i < entries.size(); ++i) {
        // Bound anew inside two nested walks, the entry gets 2: the walks of depth 1 and 2 pass it
        // over, one of depth 3 reaches it.
        if (entries[i].removed && entries[i].binder->SelfClass == binder->SelfClass) filed.afterWalk = list.walks;
    }
    entries.push_back(std::move(filed));
    return binder;
}

INotifyPropertyBase::Binder INotifyPropertyBase::RegisterBind(Binder binder, bool runOnce) {
    if (!binder) throw ArgumentNullError("binder");
    // Kept before the first telling, so that a listener which ends its bindings during it finds
    // this one too.
    registered_.push_back(binder);
    if (runOnce && binder->TargetClass) binder->TargetClass->OnPropertyChanged(binder->ListenObj);
    return binder;
}

void INotifyPropertyBase::OnPropertyChanged(MemberName hash, const Member& propertyExpression) {
    auto found = bindObjectDict_.find(hash);
    if (found == bindObjectDict_.end()) return;
    auto held = Hold();
    Walk walk(found->second);
    auto& entries = walk.list.entries;
    // Goes by index and reads the size anew, since listeners may add entries and so move the
    // storage; the binder is copied below for the same reason.
    for (size_t i = 0; i < entries.size() && propertyExpression; ++i) {
        if (entries[i].removed || entries[i].afterWalk >= walk.depth) continue;
        walk.list.at = i;
        const Binder binder = entries[i].binder;
        if (!binder->SelfClass) {
            entries[i].removed = walk.list.holes = true;
            continue;
        }
        auto listener = binder->SelfClass->Hold();
        Push(*binder, propertyExpression);
    }
}

// A control's handler comes first, then an action; only without both is a plain member set.
void INotifyPropertyBase::Push(const NotifyBinder& binder, const Member& source) {
    if (binder.TargetBinding) {
        binder.TargetBinding->OnValueChanged(binder.TargetObject.Get(), source.Get(), binder.OnValueChangedAction);
    } else if (binder.Action) {
        binder.Action(source.Get());
    } else {
        binder.TargetObject.Set(source.Get());
    }
}

void INotifyPropertyBase::RemoveBind(const Binder& binder) {
    if (binder->ReleasedBinding) binder->ReleasedBinding->OnUnRegister(binder->Released.Get());
    if (auto* listener = binder->SelfClass.Get()) std::erase(listener->registered_, binder);
    auto found = bindObjectDict_.find(binder->Hash);
    if (found == bindObjectDict_.end()) return;
    BindingList& list = found->second;
    // All entries of this listener under the name go, not only this binder's.
    for (Filed& entry : list.entries) {
        if (entry.binder->SelfClass == binder->SelfClass) entry.removed = list.holes = true;
    }
    if (!list.walks) Compact(list);
}

void INotifyPropertyBase::EndBindings(const std::function<void(const NotifyBinder&)>& ended) {
    auto held = Hold();
    // The list is taken out first, since RemoveBind erases from registered_ while this loop runs.
    for (const Binder& binder : std::exchange(registered_, {})) {
        if (auto* notifier = binder->TargetClass.Get()) {
            notifier->RemoveBind(binder);
        } else if (binder->ReleasedBinding) {
            // With the notifier gone there is no entry to take out, but the control may still have
            // its hooks.
            binder->ReleasedBinding->OnUnRegister(binder->Released.Get());
        }
        if (ended) ended(*binder);
    }
}
