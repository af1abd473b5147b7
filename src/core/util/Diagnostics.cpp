#include "core/util/Diagnostics.h"

#include "core/SystemInfo.h"
#include "engine/base/Text.h"

using engine::Value;

namespace CoreExtensions {

namespace {
constexpr const char *End = "\r\n", *Indent = "   ";

class Dump {
public:
    std::string text;

    void Write(const Value& value, int level, const std::string& name) {
        if (auto* list = value.List()) {
            for (const Value& one : *list) {
                if (one.List()) {
                    Line(level, name + "...");
                } else {
                    Write(one, level, name);
                }
            }
        } else if (auto* members = value.Map()) {
            WriteMembers(*members, level, name);
        } else {
            Line(level, name + Simple(value));
        }
    }

private:
    void WriteMembers(const engine::ValueMap& members, int level, const std::string& name) {
        std::string line;
        for (auto& [member, value] : members) {
            if (!line.empty()) {
                line += "  ";
                while ((size_t(level) * 2 + name.size() + line.size()) % 8 != 0) line += ' ';
            }
            line += member + "=" + (value.List() ? "..." : value.Map() ? "{ }" : Simple(value));
        }
        Line(level, name + line);
        if (level > 0) return;
        for (auto& [member, value] : members) {
            if (value.List() || value.Map()) Write(value, level + 1, member + ": ");
        }
    }
    static std::string Simple(const Value& value) { return value.IsNone() ? "null" : value.ToText(); }
    void Line(int level, const std::string& content) { text += std::string(size_t(level) * 2, ' ') + content + End; }
};

std::string TypeName(const std::exception& error) {
    return engine::ReadableTypeName(typeid(error).name());
}
}  // namespace

std::string ObjectDumper::GetObjectValue(const Value& o) {
    Dump dump;
    dump.Write(o, 0, "");
    return dump.text;
}

std::string ExceptionExtensions::ToLogString(const std::exception& excep, CallSite stackFrame,
                                             const Value& AdditionalInfo) {
    std::string text;
    auto line = [&](std::initializer_list<std::string_view> parts) {
        for (std::string_view part : parts) text += part;
        text += End;
    };
    CallSite::Parts at = stackFrame.Split();
    line({"Exception Location:"});
    line({Indent, "Namespace: ", at.Namespace});
    line({Indent, "Class Name: ", at.Type});
    line({Indent, "Method Name: ", at.Method});
    line({"Exception Information:"});
    line({Indent, "Message: ", excep.what()});
    line({Indent, "Source: ", TypeName(excep), End});
    line({"Stack Trace: ", End, " ", stackFrame.Text(), End});
    try {
        std::rethrow_if_nested(excep);
    } catch (const std::exception& inner) {
        line({Indent, End, "Inner Exception Info:"});
        line({Indent, Indent, "Message: ", inner.what()});
        line({Indent, Indent, "Source: ", TypeName(inner)});
        line({Indent, Indent, "Stack Trace: "});
    } catch (...) {
    }
    if (!AdditionalInfo.IsNone()) {
        line({"Additional Object Info"});
        line({Indent, ObjectDumper::GetObjectValue(AdditionalInfo)});
    }
    using Kovrel::SystemInfo;
    line({"Device Info:"});
    line({Indent, "Device OS: ", SystemInfo::OperatingSystem(), " "});
    line({Indent, "Device Model: ", SystemInfo::DeviceModel(), " "});
    line({Indent, "Device Type: ", engine::EnumText(SystemInfo::DeviceType()), " "});
    line({Indent, "Device Name: ", SystemInfo::DeviceName(), " "});
    line({Indent, "Device ID: ", engine::Device::UniqueIdentifier(), " "});
    line({Indent, "Device Memory: ", std::to_string(SystemInfo::SystemMemorySize()), " "});
    return text;
}

}  // namespace CoreExtensions
