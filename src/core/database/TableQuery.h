// A query over one table, put together in code:
//
//   auto row = connection->Table<PrefsKeyValue>().Where(Col(&PrefsKeyValue::Key) == key).FirstOrDefault();
//
// Each step returns a changed copy, so one query can be refined in several ways. Nothing runs before the rows, the
// count or the first row are asked for.
#pragma once

#include "core/database/SQLite.h"

namespace SQLite {

// A part of a condition: its SQL text and the values of its "?" in their order.
class Condition {
public:
    // The value stays out of the text and is bound later, so quotes inside it need no escaping.
    Condition(SqlValue value) : sql("?") { arguments.push_back(std::move(value)); }
    Condition(std::string text, std::vector<SqlValue> values) : sql(std::move(text)), arguments(std::move(values)) {}
    // Lets a plain number or text stand in a comparison: C++ applies only one user-defined
    // conversion implicitly, and the way through SqlValue would take two.
    template <class T>
    requires std::is_constructible_v<SqlValue, T> Condition(const T& value) : Condition(SqlValue(value)) {}

    Condition In(const std::vector<SqlValue>& values) const;
    template <class T>
    Condition In(const std::vector<T>& values) const {
        return In(std::vector<SqlValue>(values.begin(), values.end()));
    }
    Condition Like(const Condition& pattern) const { return Join(*this, "like", pattern); }
    // Any function of the database: Call("Length", {Col(&Product::Name)}) > 20.
    static Condition Call(std::string_view name, const std::vector<Condition>& operands);
    // The wildcards are added by the database, so the part can be a column as well as a value.
    // Name contains "ab" becomes ("name" like ('%' || ? || '%')) with "ab" as its value.
    Condition Contains(const Condition& part) const { return Around(part, "('%' || ", " || '%')"); }
    Condition StartsWith(const Condition& part) const { return Around(part, "(", " || '%')"); }
    Condition EndsWith(const Condition& part) const { return Around(part, "('%' || ", ")"); }

    // Comparing with none asks whether there is a value.
    friend Condition operator==(const Condition& a, const Condition& b) { return Compare(a, "=", "is", b); }
    friend Condition operator!=(const Condition& a, const Condition& b) { return Compare(a, "!=", "is not", b); }
    // There is no form for an order against none; the null makes Compare throw when either side is
    // none.
    friend Condition operator<(const Condition& a, const Condition& b) { return Compare(a, "<", nullptr, b); }
    friend Condition operator<=(const Condition& a, const Condition& b) { return Compare(a, "<=", nullptr, b); }
    friend Condition operator>(const Condition& a, const Condition& b) { return Compare(a, ">", nullptr, b); }
    friend Condition operator>=(const Condition& a, const Condition& b) { return Compare(a, ">=", nullptr, b); }
    // Unlike the built-in operator this evaluates both sides, so the right one can't rely on a
    // check made in the left.
    friend Condition operator&&(const Condition& a, const Condition& b) { return Join(a, "and", b); }
    friend Condition operator||(const Condition& a, const Condition& b) { return Join(a, "or", b); }
    friend Condition operator!(const Condition& a) { return {"(not(" + a.sql + "))", a.arguments}; }

    // Has to hold as many "?" as there are arguments, in the same order.
    std::string sql;
    std::vector<SqlValue> arguments;

private:
    static Condition Join(const Condition& a, const std::string& how, const Condition& b);
    static Condition Compare(const Condition& a, const char* how, const char* withNone, const Condition& b);
    Condition Around(const Condition& part, const char* before, const char* after) const;
};

// The column of a member.
template <class T, class M>
Condition Col(M T::*member) {
    // Throws NotSupportedError when the member is no column of its class.
    return {"\"" + TableMapping::ColumnOf(member).Name + "\"", {}};
}

// Collects the clauses and puts them into SQL order only in Text, so the steps can be called in
// any order: Take before Where gives the same statement as Take after it.
template <class T>
class TableQuery {
public:
    explicit TableQuery(SQLiteConnection& connection) : connection_(&connection) {}

    TableQuery Where(const Condition& condition) const {
        // Further calls narrow the result: conditions a and b become (a and b).
        return Changed([&](TableQuery& q) { q.where_ = q.where_ ? *q.where_ && condition : condition; });
    }
    TableQuery Take(int count) const {
        // A later call replaces the count, even with a larger one.
        return Changed([&](TableQuery& q) { q.limit_ = count; });
    }
    TableQuery Skip(int count) const {
        return Changed([&](TableQuery& q) { q.offset_ = count; });
    }
    template <class M>
    TableQuery OrderBy(M T::*member) const {
        // Calls add up: the first one decides the order, later ones only settle ties.
        return Changed([&](TableQuery& q) { q.order_.push_back(Col(member).sql); });
    }
    template <class M>
    TableQuery OrderByDescending(M T::*member) const {
        return Changed([&](TableQuery& q) { q.order_.push_back(Col(member).sql + " desc"); });
    }

    SQLiteConnection::Rows<T> ToList() const { return SQLiteConnection::Collect<T>(Start("*")); }
    DeferredRows<T> Deferred() const { return DeferredRows<T>(Start("*")); }
    int Count() const {
        Statement statement = Start("count(*)");
        // A failed step ends the rows too, so 0 can also mean an error that was only logged.
        return statement.Next() ? int(statement.Values().at(0).ToInt()) : 0;
    }
    // Replaces an earlier Take. The statement lives in a temporary and goes back to the connection
    // as soon as the row is made.
    std::shared_ptr<T> FirstOrDefault() const { return Take(1).Deferred().Next(); }
    std::shared_ptr<T> First() const {
        auto row = FirstOrDefault();
        if (!row) throw engine::InvalidOperationError("Sequence contains no elements");
        return row;
    }
    // Counts from 0 and replaces an earlier Skip; an index past the last row makes First throw.
    std::shared_ptr<T> ElementAt(int index) const { return Skip(index).First(); }

    std::string Text(const std::string& selection = "*") const {
        std::string text = "select " + selection + " from \"" + TableMapping::Of<T>().TableName + "\"";
        if (where_) text += " where " + where_->sql;
        for (size_t i = 0; i < order_.size(); ++i) text += (i == 0 ? " order by " : ", ") + order_[i];
        if (limit_) text += " limit " + std::to_string(*limit_);
        // SQLite takes an offset only after a limit, and -1 stands for no limit: Skip(20) alone
        // ends in "limit -1 offset 20".
        if (offset_) text += (limit_ ? "" : " limit -1 ") + (" offset " + std::to_string(*offset_));
        return text;
    }

private:
    template <class F>
    TableQuery Changed(F&& change) const {
        TableQuery copy = *this;
        change(copy);
        return copy;
    }
    Statement Start(const std::string& selection) const {
        // Limit and offset are written into the text as digits, so the values of the condition are
        // the only ones to bind.
        return connection_->Start(Text(selection),
                                  where_ ? std::span<const SqlValue>(where_->arguments) : std::span<const SqlValue>());
    }

    // Not owned: the connection has to outlive the query and its copies.
    SQLiteConnection* connection_;
    std::optional<Condition> where_;
    std::vector<std::string> order_;
    std::optional<int> limit_, offset_;
};

}  // namespace SQLite
