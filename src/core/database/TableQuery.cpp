/*
 * Builds larger conditions out of smaller ones. Texts are joined and values appended in the same
 * order, so that each "?" meets its own value when the statement is bound by position.
 */
#include "core/database/TableQuery.h"

#include "engine/base/Text.h"

namespace SQLite {

namespace {
std::vector<SqlValue> Both(const Condition& a, const Condition& b) {
    std::vector<SqlValue> values = a.arguments;
    values.insert(values.end(), b.arguments.begin(), b.arguments.end());
    return values;
}
bool IsNone(const Condition& a) {
    return a.sql == "?" && a.arguments[0].IsNone();
}
}  // namespace

Condition Condition::Join(const Condition& a, const std::string& how, const Condition& b) {
    return {"(" + a.sql + " " + how + " " + b.sql + ")", Both(a, b)};
}

Condition Condition::Compare(const Condition& a, const char* how, const char* withNone, const Condition& b) {
    if (!IsNone(a) && !IsNone(b)) return Join(a, how, b);
    if (!withNone) {
        throw engine::NotSupportedError("Cannot compile Null-BinaryExpression with type " + std::string(how));
    }
    // None goes to the right-hand side, so none == column also becomes ("name" is ?).
    return IsNone(b) ? Join(a, withNone, b) : Join(b, withNone, a);
}

Condition Condition::In(const std::vector<SqlValue>& values) const {
    std::string places;
    for (size_t i = 0; i < values.size(); ++i) places += i == 0 ? "?" : ",?";
    // An empty list gives "in ()", which SQLite accepts and which no row matches.
    return Join(*this, "in", {"(" + places + ")", values});
}

Condition Condition::Call(std::string_view name, const std::vector<Condition>& operands) {
    Condition call(engine::ToLower(name) + "(", {});
    for (const Condition& one : operands) {
        // The address, not the content, tells the first operand, so equal operands still get their
        // comma.
        call = {call.sql + (&one == &operands.front() ? "" : ",") + one.sql, Both(call, one)};
    }
    call.sql += ")";
    return call;
}

Condition Condition::Around(const Condition& part, const char* before, const char* after) const {
    return Join(*this, "like", {before + part.sql + after, part.arguments});
}

}  // namespace SQLite
