// The way into every database file of the game: catalogue, languages, preferences and bundle lists are SQLite files,
// and each table is a described class whose objects are its rows.
//
//   auto shoes = connection->Query<Product>("select * from product where category_id = ?", Category::ShoesId);
//
// Statements stay compiled inside the connection, so a look-up that runs for every cell of a list costs little.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "core/database/TableMapping.h"
#include "engine/base/DateTime.h"
#include "engine/base/Errors.h"
#include "engine/base/Value.h"

struct sqlite3;
struct sqlite3_stmt;

namespace SQLite {

enum class Result {
    OK = 0,
    Error,
    Internal,
    Perm,
    Abort,
    Busy,
    Locked,
    NoMem,
    ReadOnly,
    Interrupt,
    IOError,
    Corrupt,
    NotFound,
    Full,
    CannotOpen,
    LockErr,
    Empty,
    SchemaChngd,
    TooBig,
    Constraint,
    Mismatch,
    Misuse,
    NotImplementedLFS,
    AccessDenied,
    Format,
    Range,
    NonDBFile,
    Row = 100,
    Done = 101
};
std::string ResultName(Result result);

struct SQLiteException : engine::Error {
    SQLiteException(SQLite::Result result, const std::string& message) : Error(message), Result(result) {}
    SQLite::Result Result;
};

// How a file is opened; values can be added up.
struct SQLiteOpenFlags {
    static constexpr int ReadOnly = 1, ReadWrite = 2, Create = 4, NoMutex = 0x8000, FullMutex = 0x10000,
                         SharedCache = 0x20000, PrivateCache = 0x40000, ProtectionComplete = 0x100000,
                         ProtectionCompleteUnlessOpen = 0x200000,
                         ProtectionCompleteUntilFirstUserAuthentication = 0x300000, ProtectionNone = 0x400000;
};

// What can stand for a "?" in a statement.
class SqlValue {
public:
    using Bytes = std::vector<uint8_t>;
    SqlValue(std::nullptr_t = nullptr) {}
    template <class N>
    requires std::is_arithmetic_v<N> SqlValue(N number) {
        if constexpr (std::is_floating_point_v<N>) {
            data = double(number);
        } else {
            data = int64_t(number);
        }
    }
    template <class E>
    requires std::is_enum_v<E> SqlValue(E e) : data(int64_t(e)) {}
    SqlValue(std::string text) : data(std::move(text)) {}
    SqlValue(std::string_view text) : data(std::string(text)) {}
    SqlValue(const char* text) : data(std::string(text)) {}
    SqlValue(engine::DateTime date) : data(date) {}
    SqlValue(Bytes bytes) : data(std::move(bytes)) {}
    SqlValue(const engine::Value& value);  // throws NotSupportedError for lists, maps and objects
    template <class T>
    SqlValue(const std::optional<T>& value) {
        if (value) *this = SqlValue(*value);
    }

    bool IsNone() const { return data.index() == 0; }
    std::variant<std::monostate, int64_t, double, std::string, engine::DateTime, Bytes> data;
};

// A running statement. It is on loan from its connection and goes back when the object ends, also while an error is on
// its way; a connection that was closed in the meantime doesn't get it back.
class Statement {
public:
    struct Compiled;
    struct Shared;

    Statement(std::shared_ptr<Shared> connection, std::string_view text, std::span<const SqlValue> arguments);
    Statement(Statement&&) noexcept;
    ~Statement();

    // Steps to the next row. A failure ends the rows like their end does; it is logged.
    bool Next(const char* tracedAs = "ExecuteDeferredQuery");
    // Fills an object of the mapped class from the current row. Columns that the class doesn't know are skipped,
    // members that the row doesn't have keep their value.
    void Fill(const TableMapping& mapping, void* row);
    std::vector<engine::Value> Values() const;

    void Bind(int position, const SqlValue& value);
    // The column's member of an object, which has to stay as it is until the statement has run.
    void Bind(int position, const TableMapping::Column& column, const void* row);
    // For statements without rows: runs to the end and returns how many rows the last write changed.
    int Run();

private:
    void Match(const TableMapping& mapping);
    void Trace(const char* kind);

    std::shared_ptr<Shared> connection_;
    std::unique_ptr<Compiled> compiled_;
    std::string traced_;  // its values
    bool begun_ = false, ended_ = false;
};

// Rows made one at a time while the caller walks them, once.
template <class T>
class DeferredRows {
public:
    explicit DeferredRows(Statement statement) : statement_(std::move(statement)) {}
    struct End {};
    class Iterator {
    public:
        explicit Iterator(DeferredRows& rows) : rows_(&rows) { ++*this; }
        const std::shared_ptr<T>& operator*() const { return row_; }
        Iterator& operator++() {
            row_ = rows_->Next();
            return *this;
        }
        friend bool operator==(const Iterator& at, End) { return !at.row_; }

    private:
        DeferredRows* rows_;
        std::shared_ptr<T> row_;
    };
    Iterator begin() { return Iterator(*this); }
    End end() { return {}; }
    std::shared_ptr<T> Next() {
        if (!statement_.Next()) return nullptr;
        auto row = std::make_shared<T>();
        statement_.Fill(TableMapping::Of<T>(), row.get());
        return row;
    }

private:
    Statement statement_;
};

template <class T>
class TableQuery;

class SQLiteConnection {
public:
    template <class T>
    using Rows = std::vector<std::shared_ptr<T>>;

    // Without flags the file is created when it is missing.
    explicit SQLiteConnection(const std::string& path, bool storeDateTimeAsTicks = false);
    SQLiteConnection(const std::string& path, int flags, bool storeDateTimeAsTicks);
    ~SQLiteConnection();
    SQLiteConnection(const SQLiteConnection&) = delete;
    SQLiteConnection& operator=(const SQLiteConnection&) = delete;

    sqlite3* Handle() const;
    const std::string& DatabasePath() const { return path_; }
    bool StoreDateTimeAsTicks() const;
    // For developers, off at first: each statement that runs goes to the log; so does how long each Execute takes.
    void SetTrace(bool trace);
    bool Trace() const;
    bool TimeExecution = false;
    // Throws when a walk over rows is unfinished; the connection is closed all the same.
    void Close();

    template <class T, class... Args>
    Rows<T> Query(std::string_view text, const Args&... arguments) {
        return Collect<T>(Start(text, {SqlValue(arguments)...}));
    }
    // The first row, or none.
    template <class T, class... Args>
    std::shared_ptr<T> QueryFirst(std::string_view text, const Args&... arguments) {
        return DeferredRows<T>(Start(text, {SqlValue(arguments)...})).Next();
    }
    template <class T, class... Args>
    DeferredRows<T> DeferredQuery(std::string_view text, const Args&... arguments) {
        return DeferredRows<T>(Start(text, {SqlValue(arguments)...}));
    }
    std::vector<std::vector<engine::Value>> Query(std::string_view text,
                                                  std::initializer_list<SqlValue> arguments = {});
    // For statements without rows: how many rows the last write of this connection changed.
    template <class... Args>
    int Execute(std::string_view text, const Args&... arguments) {
        return Run(Start(text, {SqlValue(arguments)...}));
    }
    // The first column of the first row; none when there is no row.
    template <class... Args>
    engine::Value ExecuteScalar(std::string_view text, const Args&... arguments) {
        Statement statement = Start(text, {SqlValue(arguments)...});
        return statement.Next("ExecuteScalar") ? statement.Values().at(0) : engine::Value();
    }
    Statement Start(std::string_view text, std::initializer_list<SqlValue> arguments) {
        return Start(text, std::span(arguments.begin(), arguments.size()));
    }
    Statement Start(std::string_view text, std::span<const SqlValue> arguments);
    template <class T>
    static Rows<T> Collect(Statement statement) {
        Rows<T> rows;
        const TableMapping& mapping = TableMapping::Of<T>();
        while (statement.Next()) {
            rows.push_back(std::make_shared<T>());
            statement.Fill(mapping, rows.back().get());
        }
        return rows;
    }

    // A query put together in code, see TableQuery.h.
    template <class T>
    TableQuery<T> Table() {
        return TableQuery<T>(*this);
    }
    // The row of a key, or none; Get throws in place of none.
    template <class T>
    std::shared_ptr<T> Find(const SqlValue& key) {
        return QueryFirst<T>(TableMapping::Of<T>().GetByPrimaryKeySql, key);
    }
    template <class T>
    std::shared_ptr<T> Get(const SqlValue& key) {
        auto row = Find<T>(key);
        if (!row) throw engine::InvalidOperationError("Sequence contains no elements");
        return row;
    }

    // Makes the table when it is missing and adds the columns and indexes that it lacks; never takes anything away.
    template <class T>
    int CreateTable() {
        return CreateTable(TableMapping::Of<T>());
    }
    template <class T>
    int DropTable() {
        return Execute("drop table if exists \"" + TableMapping::Of<T>().TableName + "\"");
    }
    int CreateTable(const TableMapping& mapping);

    // `extra` goes between "insert" and "into": "OR REPLACE". Each returns the number of rows written.
    template <class T>
    int Insert(T& row, std::string_view extra = {}) {
        return Insert(TableMapping::Of<T>(), &row, extra);
    }
    template <class T>
    int InsertAll(const Rows<T>& rows, bool beginTransaction = true) {
        int count = 0;
        auto insert = [&] {
            for (auto& row : rows) count += Insert(*row);
        };
        beginTransaction ? RunInTransaction(insert) : insert();
        return count;
    }
    template <class T>
    int Update(const T& row) {
        return Update(TableMapping::Of<T>(), &row);
    }
    template <class T>
    int Delete(const T& row) {
        return Delete(TableMapping::Of<T>(), &row);
    }
    template <class T>
    int Delete(const SqlValue& key) {
        return DeleteKey(TableMapping::Of<T>(), key);
    }
    template <class T>
    int DeleteAll() {
        return Execute("delete from \"" + TableMapping::Of<T>().TableName + "\"");
    }
    int Insert(const TableMapping& mapping, void* row, std::string_view extra = {});
    int Update(const TableMapping& mapping, const void* row);
    int Delete(const TableMapping& mapping, const void* row);
    int DeleteKey(const TableMapping& mapping, const SqlValue& key);

    // A transaction belongs to the connection. One that could not be committed stays open and can be committed again or
    // rolled back.
    void BeginTransaction();
    void Commit();
    void Rollback();
    bool IsInTransaction() const { return TransactionDepth() > 0; }
    int TransactionDepth() const;
    // All or nothing: whatever leaves `action` rolls everything back, an outer transaction included.
    void RunInTransaction(const std::function<void()>& action);
    // A place to come back to. Releasing one keeps what was done since, as far as the transactions around it are
    // committed; going back undoes it. Both end the place and those after it. Back to "" is a Rollback.
    std::string SaveTransactionPoint();
    void Release(const std::string& savePoint);
    void RollbackTo(const std::string& savePoint);

private:
    int Run(Statement statement);
    void SettleDepth(int depthWhileOpen);
    int DepthOf(const std::string& savePoint) const;

    std::string path_;
    std::shared_ptr<Statement::Shared> shared_;
    double executionSeconds_ = 0;
};
using ISQLiteConnection = SQLiteConnection;

}  // namespace SQLite

#include "core/database/TableQuery.h"
