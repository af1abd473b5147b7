// Texts for those who look for a fault: an error with the device it happened on, and an object with what is in it.
#pragma once

#include <exception>
#include <optional>
#include <string>

#include "core/CallSite.h"
#include "engine/base/Types.h"

namespace CoreExtensions {

struct ObjectDumper {
    // One level deep: members that are lists show as "...", objects as "{ }", and then follow on lines of their own.
    static std::string GetObjectValue(const engine::Value& o);
    template <class T>
    requires engine::DescribedRecord<T>
    static std::string GetObjectValue(const T& o) {
        return GetObjectValue(engine::RecordToValue(engine::TypeOf<T>(), &o));
    }
};

struct ExceptionExtensions {
    static std::string ToLogString(const std::exception& excep, CallSite stackFrame = {},
                                   const engine::Value& AdditionalInfo = {});
};

}  // namespace CoreExtensions
