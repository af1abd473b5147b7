#include "core/binding/BindingTable.h"

#include "core/binding/INotifyPropertyBase.h"
#include "engine/base/Common.h"

void BindingTable::Add(const Binder& binder) {
    List& list = lists_[binder->Hash];
    auto& entries = list.entries;
    const INotifyPropertyBase* listener = binder->SelfClass;
    // Listeners that went without a word leave their entries behind.
    if (!list.walks && entries.size() == entries.capacity()) {
        std::erase_if(entries, [](const Entry& entry) { return !entry.binder->SelfClass; });
    }
    // A change that is being told reaches new bindings too, but not those of a listener that has heard it and answered
    // by binding itself anew: that would never end.
    Entry added{binder};
    for (size_t i = 0; list.holes && i <= list.at && i < entries.size(); ++i) {
        if (entries[i].removed && entries[i].binder->SelfClass == listener) added.afterWalk = list.walks;
    }
    entries.push_back(std::move(added));
}

void BindingTable::Remove(MemberName member, const INotifyPropertyBase* listener) {
    auto found = lists_.find(member);
    if (found == lists_.end()) return;
    List& list = found->second;
    for (Entry& entry : list.entries) {
        if (entry.binder->SelfClass == listener) entry.removed = list.holes = true;
    }
    if (!list.walks) list.Compact();
}

void BindingTable::List::Compact() {
    if (!holes) return;
    std::erase_if(entries, [](const Entry& entry) { return entry.removed; });
    for (Entry& entry : entries) entry.afterWalk = 0;
    holes = false;
}

void BindingTable::Each(MemberName member, const std::function<bool(const NotifyBinder&)>& visit) {
    auto found = lists_.find(member);
    if (found == lists_.end()) return;
    // Also ends the walk when a listener throws.
    struct Walk {
        List& list;
        const size_t outerAt = list.at;
        const int depth = ++list.walks;
        ~Walk() {
            list.at = outerAt;
            if (--list.walks == 0) list.Compact();
        }
    } walk{found->second};
    auto& entries = walk.list.entries;
    for (size_t i = 0; i < entries.size(); ++i) {
        if (entries[i].removed || entries[i].afterWalk >= walk.depth) continue;
        walk.list.at = i;
        if (!visit(*entries[i].binder)) return;  // it stays in the list, at least as removed, until the walk is over
    }
}
