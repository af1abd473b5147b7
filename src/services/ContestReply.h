// How the parts of a contest server's answer are read.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/file/Json.h"

// A part of a reply, none when it isn't there. Lists and records may also come as the text that holds them.
inline engine::Value PartOf(const engine::Value& reply, std::string_view name) {
    const engine::Value* part = reply.Map() ? reply.Map()->Find(name) : nullptr;
    if (!part) return {};
    return part->Text() ? engine::TryParseJson(*part->Text()).value_or(engine::Value()) : *part;
}
inline engine::Value PartOf(const std::string& body, std::string_view name) {
    return PartOf(engine::TryParseJson(body).value_or(engine::Value()), name);
}

template <class T>
std::vector<std::shared_ptr<T>> ListOf(const engine::Value& value) {
    std::vector<std::shared_ptr<T>> list;
    if (value.List()) engine::Convert<std::vector<std::shared_ptr<T>>>::From(list, value);
    std::erase(list, nullptr);
    return list;
}
