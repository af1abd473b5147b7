// The bindings on the members of one object, by the member's name. While a change is told, its listeners may add and
// end bindings, their own and those of others: nobody is missed and nobody hears it twice.
#pragma once

#include <functional>
#include <unordered_map>
#include <vector>

#include "core/binding/Member.h"

class INotifyPropertyBase;
struct NotifyBinder;

class BindingTable {
public:
    using Binder = std::shared_ptr<NotifyBinder>;

    void Add(const Binder& binder);
    // Ends all bindings of the listener to that member.
    void Remove(MemberName member, const INotifyPropertyBase* listener);
    // Visits the bindings in the order of adding, also those that are added meanwhile, until `visit` returns false.
    void Each(MemberName member, const std::function<bool(const NotifyBinder&)>& visit);

private:
    struct Entry {
        Binder binder;
        bool removed = false;
        int afterWalk = 0;  // walks up to this depth pass it over
    };
    struct List {
        std::vector<Entry> entries;
        int walks = 0;  // how many are under way, one inside the other
        size_t at = 0;  // where the innermost one is
        bool holes = false;
        void Compact();
    };
    std::unordered_map<MemberName, List, MemberName::Hash> lists_;
};
