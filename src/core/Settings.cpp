#include "core/Settings.h"

#include <mutex>

#include "core/ProjectPath.h"
#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"

using namespace engine;

namespace {
std::recursive_mutex lock;
std::string openFile;
Value content;

// ":12", where the member stands in the file.
std::string LineOf(std::string_view section, const std::string& member) {
    std::string text = Files::ReadText(openFile);
    size_t at = text.find("\"" + std::string(section) + "\"");
    if (!member.empty()) at = text.find("\"" + member + "\"", at);
    return at == std::string::npos ? ""
                                   : ":" + std::to_string(1 + std::count(text.begin(), text.begin() + long(at), '\n'));
}
}  // namespace

void Settings::Open(const std::string& file) {
    Value read = ReadJsonFile(file);
    if (!read.Map()) throw FormatError(file + ": the settings must be an object with one member for each section");
    std::lock_guard hold(lock);
    openFile = file;
    content = std::move(read);
}

void Settings::Fill(std::string_view section, const TypeInfo& type, void* record) {
    std::lock_guard hold(lock);
    if (openFile.empty()) Open(ProjectPath::DataPath() + "/settings.json");
    const Value* found = content.Map()->Find(section);
    if (!found) return;
    auto fail = [&](const std::string& member, const std::string& reason) {
        throw FormatError(openFile + LineOf(section, member) + ": section \"" + std::string(section) + "\": " + reason);
    };
    if (!found->Map()) fail("", "must be an object");
    for (auto& [name, value] : *found->Map()) {
        if (!type.Set(record, name, value)) fail(name, "\"" + name + "\" is unknown or has a value that does not fit");
    }
}
