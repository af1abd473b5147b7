// Which member of a class is which column of its table. Made once per class from its description:
//
//   void Brand::Describe(TypeBuilder<Brand>& type) {
//       type.Table("brand");
//       KEY(BrandId);
//       COLUMNS(DisplayName, Order);                 columns display_name and order
//       COLUMN(IAPId, "iap_id");                     where the name doesn't follow from the member's
//   }
//
// A text member is std::string when missing and empty mean the same to the game: both are stored as none, except in the
// key. Where they differ it is std::optional<std::string>.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Types.h"

namespace SQLite {

class TableMapping {
public:
    enum class Kind { Text, MissingText, Int, Int64, Flag, Float, Double, Date, Bytes, Other };
    struct Column {
        std::string Name, PropertyName;
        const engine::MemberInfo* member;
        Kind kind;
        const char* sqlType;  // null for dates and texts, whose type depends on more
        size_t offset;        // of the member inside the object
        bool IsPK, IsAutoInc;
    };

    template <class T>
    static const TableMapping& Of() {
        static const TableMapping mapping = [] {
            T sample{};
            return TableMapping(engine::TypeOf<T>(), &sample);
        }();
        return mapping;
    }

    std::string TableName;
    std::vector<Column> Columns;
    const Column* PK = nullptr;
    std::string GetByPrimaryKeySql;
    std::string insertSql, updateSql, deleteSql;  // `insertSql` without its first word

    // The column of a member, for queries made in code.
    template <class T, class M>
    static const Column& ColumnOf(M T::*member) {
        static const T sample{};
        const TableMapping& mapping = Of<T>();
        return mapping.At(
            size_t(reinterpret_cast<const char*>(&(sample.*member)) - reinterpret_cast<const char*>(&sample)));
    }

    TableMapping(const TableMapping&) = delete;

private:
    TableMapping(const engine::TypeInfo& type, void* sample);
    const Column& At(size_t offset) const;
};

// "TattooUILabel" -> "tattoo_u_i_label".
std::string ColumnName(std::string_view member);

// Inside Describe(type).
#define KEY(Name) type.template Field<&Described::Name>(#Name, {.column = ::SQLite::ColumnName(#Name), .key = true})
#define COLUMNS(...) ENGINE_FOR_EACH(DATA_COLUMN, __VA_ARGS__)(void) type
#define DATA_COLUMN(Name) type.template Field<&Described::Name>(#Name, {.column = ::SQLite::ColumnName(#Name)});
#define INDEXED_COLUMNS(...) ENGINE_FOR_EACH(DATA_INDEXED_COLUMN, __VA_ARGS__)(void) type
#define DATA_INDEXED_COLUMN(Name) \
    type.template Field<&Described::Name>(#Name, {.column = ::SQLite::ColumnName(#Name), .indexed = true});
#define COLUMN(Name, columnName, ...) \
    type.template Field<&Described::Name>(#Name, {.column = columnName __VA_OPT__(, ) __VA_ARGS__})

}  // namespace SQLite
