/*
 * Turns the description of a class into the columns and statement texts that its table needs. The
 * constructor walks the members once, finds the storage kind and SQL type of each column by its
 * C++ type, and builds the texts from the finished column list. The order of that list decides
 * which value belongs to which "?", so binding a row has to follow it.
 */
#include "core/database/TableMapping.h"

#include "engine/base/DateTime.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"

namespace SQLite {

namespace {
using Kind = TableMapping::Kind;
struct ColumnType {
    const std::type_info& type;
    Kind kind;
    const char* sql;
};
const ColumnType ColumnTypes[] = {
    {typeid(std::string), Kind::Text, nullptr},
    {typeid(std::optional<std::string>), Kind::MissingText, nullptr},
    {typeid(int32_t), Kind::Int, "integer"},
    {typeid(bool), Kind::Flag, "integer"},
    {typeid(float), Kind::Float, "float"},
    {typeid(double), Kind::Double, "float"},
    {typeid(int64_t), Kind::Int64, "bigint"},
    {typeid(engine::DateTime), Kind::Date, nullptr},
    {typeid(std::vector<uint8_t>), Kind::Bytes, "blob"},
    {typeid(uint32_t), Kind::Other, "bigint"},
    {typeid(uint16_t), Kind::Other, "integer"},
    {typeid(int16_t), Kind::Other, "integer"},
    {typeid(uint8_t), Kind::Other, "integer"},
    {typeid(int8_t), Kind::Other, "integer"},
    {typeid(std::optional<int32_t>), Kind::Other, "integer"},
    {typeid(std::optional<int64_t>), Kind::Other, "bigint"},
    {typeid(std::optional<bool>), Kind::Other, "integer"},
    {typeid(std::optional<double>), Kind::Other, "float"},
};

ColumnType TypeFor(const engine::MemberInfo& member) {
    // Enums are asked for first, since the list below has no entry for them.
    if (member.valueType->isEnum) return {*member.valueType->type, Kind::Other, "integer"};
    for (const ColumnType& one : ColumnTypes) {
        // A property with behaviour is always filled through its setter.
        if (one.type == *member.valueType->type) return {one.type, member.address ? one.kind : Kind::Other, one.sql};
    }
    throw engine::NotSupportedError("Don't know about " + engine::ReadableTypeName(member.valueType->type->name()));
}
}  // namespace

TableMapping::TableMapping(const engine::TypeInfo& type, void* sample)
    : TableName(type.table.empty() ? type.name : type.table) {
    for (const engine::MemberInfo& member : type.members) {
        if (member.marks.column.empty()) continue;
        ColumnType columnType = TypeFor(member);
        // Distance from the start of the object, measured on the sample and valid for each object
        // of the class. A property has no address and gets 0.
        size_t offset =
            member.address ? size_t(static_cast<char*>(member.address(sample)) - static_cast<char*>(sample)) : 0;
        Columns.push_back({member.marks.column, member.name, &member, columnType.kind, columnType.sql, offset,
                           member.marks.key, member.marks.autoIncrement});
    }
    std::string names, places, changes;
    for (const Column& column : Columns) {
        std::string quoted = "\"" + column.Name + "\"";
        // Points into Columns, so it is set only once the list is complete: growing the list could
        // move its elements and leave the pointer dangling.
        if (column.IsPK) PK = &column;
        // The database gives out these numbers itself.
        if (!column.IsAutoInc) {
            names += (names.empty() ? "" : ",") + quoted;
            places += places.empty() ? "?" : ",?";
        }
        if (!column.IsPK) changes += (changes.empty() ? "" : ",") + quoted + " = ? ";
    }
    // A table "item" with columns name and price beside an automatic id gives: into
    // "item"("name","price") values (?,?). With nothing but automatic columns there is no name to
    // list, hence the default values.
    insertSql = names.empty() ? " into \"" + TableName + "\" default values"
                              : " into \"" + TableName + "\"(" + names + ") values (" + places + ")";
    if (PK) {
        std::string where = " where \"" + PK->Name + "\" = ?";
        GetByPrimaryKeySql = "select * from \"" + TableName + "\"" + where;
        // The key's "?" comes after those of the changed columns, so its value is bound last.
        updateSql = "update \"" + TableName + "\" set " + changes + where;
        deleteSql = "delete from \"" + TableName + "\"" + where;
    } else {
        GetByPrimaryKeySql = "select * from \"" + TableName + "\" limit 1";
    }
}

const TableMapping::Column& TableMapping::At(size_t offset) const {
    for (const Column& column : Columns) {
        // Properties carry offset 0 as well and would otherwise be mistaken for a member at the
        // start of the object.
        if (column.member->address && column.offset == offset) return column;
    }
    throw engine::NotSupportedError("The member is no column of " + TableName);
}

std::string ColumnName(std::string_view member) {
    std::string name;
    for (char c : member) {
        bool capital = c >= 'A' && c <= 'Z';
        // Each capital but a leading one starts a new word: DisplayName becomes display_name, but
        // IAPId becomes i_a_p_id.
        if (capital && !name.empty()) name += '_';
        name += capital ? char(c + 32) : c;
    }
    return name;
}

}  // namespace SQLite
