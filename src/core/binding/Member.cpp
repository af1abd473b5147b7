/*
 * Resolves name texts to shared strings behind a mutex, and reads or writes a member through its
 * site's function pointers only while the owner still lives.
 */
#include "core/binding/Member.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"

using namespace engine;

MemberName::MemberName(std::string_view text) {
    static std::mutex mutex;
    static std::unordered_set<std::string, TextHash, std::equal_to<>> names;
    std::lock_guard lock(mutex);
    auto known = names.find(text);
    // Elements of an unordered_set stay where they are when it rehashes, so the pointer kept here
    // stays valid.
    text_ = &*(known != names.end() ? known : names.emplace(text).first);
}

const std::string& MemberName::Text() const {
    static const std::string none;
    return text_ ? *text_ : none;
}

Value Member::Get() const {
    return living_.Get() ? site_->get(owner_) : Value();
}

void Member::Set(const Value& value) const {
    if (!living_.Get()) return;
    if (!site_->set) throw InvalidOperationError("The member '" + site_->name.Text() + "' can't be written.");
    if (!site_->set(owner_, value)) throw FormatError("The value doesn't fit the member '" + site_->name.Text() + "'.");
}
