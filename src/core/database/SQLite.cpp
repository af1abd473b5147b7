/*
 * Runs SQL through SQLite, moves rows between tables and objects by way of a TableMapping, and
 * keeps count of nested transactions. A connection and its statements share one Shared object with
 * the database handle, the transaction depth and the idle compiled statements. A statement takes a
 * compiled one from there or has it prepared, is bound, then stepped with Next or Run, and hands
 * it back when destroyed. A row reached with Next has to be copied out with Fill or Values before
 * the next step.
 */
#include "core/database/SQLite.h"

#include <sqlite3.h>

#include <atomic>
#include <thread>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace SQLite {

using engine::DateTime;
using engine::Value;
using Kind = TableMapping::Kind;
using Column = TableMapping::Column;

// The array index is SQLite's primary result code, so 19 gives Constraint and the order must not
// change. Row and Done lie far beyond the array and are tested first; a code with no entry, such
// as 27, comes out as its digits.
std::string ResultName(Result result) {
    static constexpr const char* Names[] = {"OK",
                                            "Error",
                                            "Internal",
                                            "Perm",
                                            "Abort",
                                            "Busy",
                                            "Locked",
                                            "NoMem",
                                            "ReadOnly",
                                            "Interrupt",
                                            "IOError",
                                            "Corrupt",
                                            "NotFound",
                                            "Full",
                                            "CannotOpen",
                                            "LockErr",
                                            "Empty",
                                            "SchemaChngd",
                                            "TooBig",
                                            "Constraint",
                                            "Mismatch",
                                            "Misuse",
                                            "NotImplementedLFS",
                                            "AccessDenied",
                                            "Format",
                                            "Range",
                                            "NonDBFile"};
    if (result == Result::Row) return "Row";
    if (result == Result::Done) return "Done";
    return size_t(result) < std::size(Names) ? Names[size_t(result)] : std::to_string(int(result));
}

SqlValue::SqlValue(const Value& value) {
    if (auto* flag = value.Flag()) {
        data = int64_t(*flag);
    } else if (auto* number = value.Int()) {
        data = *number;
    } else if (auto* number = value.Float()) {
        data = *number;
    } else if (auto* text = value.Text()) {
        data = *text;
    } else if (!value.IsNone()) {
        throw engine::NotSupportedError("Cannot store type: " + std::string(value.List()  ? "list"
                                                                            : value.Map() ? "map"
                                                                                          : "object"));
    }
}

namespace {
// Another thread's call on the same connection would replace what the last one left behind: its error message, its
// number of changed rows. While rows are read the lock is held once for a row in place of once for each cell.
struct ConnectionLock {
    // Without serialized threading sqlite3_db_mutex gives null, and entering a null mutex does
    // nothing. Otherwise the mutex is recursive, so a second ConnectionLock on the same thread
    // passes through.
    explicit ConnectionLock(sqlite3* database) : mutex(database ? sqlite3_db_mutex(database) : nullptr) {
        sqlite3_mutex_enter(mutex);
    }
    explicit ConnectionLock(sqlite3_stmt* statement) : ConnectionLock(sqlite3_db_handle(statement)) {}
    ~ConnectionLock() { sqlite3_mutex_leave(mutex); }
    ConnectionLock(const ConnectionLock&) = delete;
    ConnectionLock& operator=(const ConnectionLock&) = delete;
    sqlite3_mutex* mutex;
};
}  // namespace

// A statement with the columns of the class that was filled from it last.
struct Statement::Compiled {
    std::string text;
    sqlite3_stmt* handle = nullptr;
    const TableMapping* mapping = nullptr;
    std::vector<const Column*> columns;
    int prepared = 0;  // how often SQLite had compiled it anew when the columns were matched

    ~Compiled() { sqlite3_finalize(handle); }
};

// What the connection and its running statements share.
struct Statement::Shared {
    static constexpr size_t Kept = 96;

    sqlite3* handle = nullptr;
    bool ticks = false;
    std::atomic<bool> trace = false;
    std::atomic<int> depth = 0;  // of transactions
    std::mutex lock;
    std::vector<std::unique_ptr<Compiled>> idle;  // the one used last at the end

    // The newest idle statements are searched first. A match is taken out of the list, so two
    // walks over the same text at one time use two handles and don't share a cursor or bindings.
    std::unique_ptr<Compiled> Take(std::string_view text) {
        std::unique_lock hold(lock);
        if (!handle) throw SQLiteException(Result::Error, "Cannot create commands from unopened database");
        for (size_t i = idle.size(); i-- > 0;) {
            if (idle[i]->text != text) continue;
            auto found = std::move(idle[i]);
            idle.erase(idle.begin() + std::ptrdiff_t(i));
            return found;
        }
        auto made = std::make_unique<Compiled>();
        made->text = text;
        // Held until the message is read, so that another thread's failure can't replace it. The
        // order here, first the lock of Shared and then SQLite's mutex, is the one to keep.
        ConnectionLock message(handle);
        int result = sqlite3_prepare_v2(handle, text.data(), int(text.size()), &made->handle, nullptr);
        // The low byte is the primary code: an extended 2067 & 0xff is 19, Constraint.
        if (result != SQLITE_OK) throw SQLiteException(Result(result & 0xff), sqlite3_errmsg(handle));
        return made;
    }
    void GiveBack(std::unique_ptr<Compiled> compiled) {
        // Resetting keeps the bindings, so they are cleared too: the next user must not inherit
        // values, and text bound with SQLITE_STATIC still points into a row that may be gone.
        sqlite3_reset(compiled->handle);
        sqlite3_clear_bindings(compiled->handle);
        std::unique_ptr<Compiled> oldest;
        std::lock_guard hold(lock);
        if (!handle) return;
        idle.push_back(std::move(compiled));
        if (idle.size() > Kept) {
            oldest = std::move(idle.front());
            idle.erase(idle.begin());
        }
    }
};

// connection_ must be declared ahead of compiled_, since Take is called through it. SQLite counts
// parameters from 1. If a Bind throws, the destructor doesn't run, and the compiled statement is
// finalized instead of going back to the idle ones.
Statement::Statement(std::shared_ptr<Shared> connection, std::string_view text, std::span<const SqlValue> arguments)
    : connection_(std::move(connection)), compiled_(connection_->Take(text)) {
    int position = 0;
    for (const SqlValue& argument : arguments) Bind(++position, argument);
}

Statement::Statement(Statement&&) noexcept = default;

Statement::~Statement() {
    if (compiled_) connection_->GiveBack(std::move(compiled_));
}

namespace {
std::string TextOf(const SqlValue& value) {
    if (auto* number = std::get_if<int64_t>(&value.data)) return std::to_string(*number);
    if (auto* number = std::get_if<double>(&value.data)) return engine::NumberText(*number);
    if (auto* text = std::get_if<std::string>(&value.data)) return *text;
    if (auto* date = std::get_if<DateTime>(&value.data)) return date->ToText();
    auto* bytes = std::get_if<SqlValue::Bytes>(&value.data);
    return bytes ? std::to_string(bytes->size()) + " bytes" : "";
}
}  // namespace

void Statement::Trace(const char* kind) {
    // begun_ is set even while tracing is off, so a statement is logged at most once, before its
    // first step, however many rows Next reads.
    if (std::exchange(begun_, true) || !connection_->trace) return;
    engine::Log::Line(engine::Format("TID:{0}, Depth:{1}, {2}:{3}{4}",
                                     int64_t(std::hash<std::thread::id>()(std::this_thread::get_id())),
                                     int(connection_->depth), kind, compiled_->text, traced_));
}

void Statement::Bind(int position, const SqlValue& value) {
    if (connection_->trace) traced_ += engine::Format("\n  {0}: {1}", position - 1, TextOf(value));
    sqlite3_stmt* to = compiled_->handle;
    int result = SQLITE_OK;
    if (value.IsNone()) {
        result = sqlite3_bind_null(to, position);
    } else if (auto* number = std::get_if<int64_t>(&value.data)) {
        result = sqlite3_bind_int64(to, position, *number);
    } else if (auto* number = std::get_if<double>(&value.data)) {
        result = sqlite3_bind_double(to, position, *number);
    } else if (auto* text = std::get_if<std::string>(&value.data)) {
        result = sqlite3_bind_text(to, position, text->data(), int(text->size()), SQLITE_TRANSIENT);
    } else if (auto* date = std::get_if<DateTime>(&value.data)) {
        if (connection_->ticks) {
            result = sqlite3_bind_int64(to, position, date->Ticks());
        } else {
            std::string text = date->ToText();
            result = sqlite3_bind_text(to, position, text.data(), int(text.size()), SQLITE_TRANSIENT);
        }
    } else {
        auto& bytes = std::get<SqlValue::Bytes>(value.data);
        // An empty vector may have a null data pointer, which sqlite3_bind_blob would turn into
        // NULL; a zeroblob of length 0 stays an empty blob.
        result = bytes.empty() ? sqlite3_bind_zeroblob(to, position, 0)
                               : sqlite3_bind_blob(to, position, bytes.data(), int(bytes.size()), SQLITE_TRANSIENT);
    }
    if (result != SQLITE_OK) throw SQLiteException(Result(result & 0xff), sqlite3_errmsg(sqlite3_db_handle(to)));
}

// The member is found by its byte offset, so row must point at the object as the mapping describes
// it, not at another base of it. Text, Int and Float go to SQLite without an SqlValue, except
// while tracing, when they take the path that records them.
void Statement::Bind(int position, const Column& column, const void* row) {
    const char* member = static_cast<const char*>(row) + column.offset;
    if (column.kind == Kind::Text) {
        auto& text = *reinterpret_cast<const std::string*>(member);
        // Empty text is stored as NULL, and Fill reads NULL back as empty text. A key keeps its
        // empty text, as a key column is declared not null.
        if (text.empty() && !column.IsPK) return Bind(position, SqlValue());
        if (connection_->trace) return Bind(position, text);
        // SQLITE_STATIC means no copy: the row's string has to stay alive and unchanged until the
        // statement has run. Insert and Update bind and run within one call.
        sqlite3_bind_text(compiled_->handle, position, text.data(), int(text.size()), SQLITE_STATIC);
    } else if (column.kind == Kind::Int && !connection_->trace) {
        sqlite3_bind_int(compiled_->handle, position, *reinterpret_cast<const int32_t*>(member));
    } else if (column.kind == Kind::Float && !connection_->trace) {
        sqlite3_bind_double(compiled_->handle, position, *reinterpret_cast<const float*>(member));
    } else if (column.kind == Kind::Date) {
        Bind(position, *reinterpret_cast<const DateTime*>(member));
    } else if (column.kind == Kind::Bytes) {
        Bind(position, *reinterpret_cast<const SqlValue::Bytes*>(member));
    } else {
        Bind(position, column.member->get(row));
    }
}

bool Statement::Next(const char* tracedAs) {
    // After the reset below, another sqlite3_step would start the query over from the first row,
    // so ended_ answers instead.
    if (ended_) return false;
    Trace(tracedAs);
    std::string problem;
    {
        ConnectionLock hold(compiled_->handle);
        int result = sqlite3_step(compiled_->handle);
        if (result == SQLITE_ROW) return true;
        if (result != SQLITE_DONE) {
            problem = ResultName(Result(result & 0xff)) + ", " + sqlite3_errmsg(sqlite3_db_handle(compiled_->handle));
        }
        sqlite3_reset(compiled_->handle);  // lets go of the file at once
    }
    ended_ = true;
    // A failed step is logged and not thrown: the caller gets the same false as at the end of the
    // rows and keeps those it has read.
    if (!problem.empty()) {
        engine::Log::Error("Reading rows ended early: " + problem + " (" + compiled_->text + ")");
    }
    return false;
}

int Statement::Run() {
    Trace("ExecuteNonQuery");
    sqlite3* database = sqlite3_db_handle(compiled_->handle);
    // Held from the step until the count or the message is read, since both belong to the
    // connection and not to the statement.
    ConnectionLock hold(database);
    int result = sqlite3_step(compiled_->handle);
    if (result == SQLITE_DONE) return sqlite3_changes(database);
    throw SQLiteException(Result(result & 0xff), sqlite3_errmsg(database));
}

// Names are compared exactly. A result column that no mapped column has, or whose member is
// written only or has no setter, gets null and is skipped by Fill. The pointers lead into
// mapping.Columns, so the mapping must stay in place while the statement is kept.
void Statement::Match(const TableMapping& mapping) {
    Compiled& one = *compiled_;
    one.mapping = &mapping;
    one.prepared = sqlite3_stmt_status(one.handle, SQLITE_STMTSTATUS_REPREPARE, 0);
    one.columns.clear();
    for (int i = 0, count = sqlite3_column_count(one.handle); i < count; ++i) {
        const char* name = sqlite3_column_name(one.handle, i);
        const Column* match = nullptr;
        for (const Column& column : mapping.Columns) {
            if (name && column.Name == name && column.member->set && !column.member->marks.writtenOnly) match = &column;
        }
        one.columns.push_back(match);
    }
}

namespace {
std::string_view TextOf(sqlite3_value* value) {
    // The text is asked for before the length, because this call may convert the value, and the
    // byte count then fits the converted form.
    auto* text = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return text ? std::string_view(text, size_t(sqlite3_value_bytes(value))) : std::string_view();
}

Value ValueOf(sqlite3_value* value) {
    switch (sqlite3_value_type(value)) {
        case SQLITE_INTEGER:
            return int64_t(sqlite3_value_int64(value));
        case SQLITE_FLOAT:
            return sqlite3_value_double(value);
        case SQLITE_NULL:
            return {};
        case SQLITE_BLOB: {
            auto* bytes = static_cast<const char*>(sqlite3_value_blob(value));
            return std::string(bytes ? bytes : "", size_t(sqlite3_value_bytes(value)));
        }
        default:
            return std::string(TextOf(value));
    }
}
}  // namespace

void Statement::Fill(const TableMapping& mapping, void* row) {
    Compiled& one = *compiled_;
    // SQLite compiles a statement anew when the schema has changed, which can alter the columns of
    // a select *. A changed counter or another mapping therefore calls for a new match; otherwise
    // the matched columns serve for row after row.
    if (one.mapping != &mapping || one.prepared != sqlite3_stmt_status(one.handle, SQLITE_STMTSTATUS_REPREPARE, 0)) {
        Match(mapping);
    }
    // sqlite3_column_value gives an unprotected value, which may be read only while the
    // connection's mutex is held.
    ConnectionLock hold(one.handle);
    for (size_t i = 0; i < one.columns.size(); ++i) {
        const Column* column = one.columns[i];
        if (!column) continue;
        sqlite3_value* value = sqlite3_column_value(one.handle, int(i));
        char* member = static_cast<char*>(row) + column->offset;
        switch (column->kind) {
            case Kind::Text:
                reinterpret_cast<std::string*>(member)->assign(TextOf(value));
                break;
            case Kind::MissingText: {
                auto& text = *reinterpret_cast<std::optional<std::string>*>(member);
                if (sqlite3_value_type(value) == SQLITE_NULL) {
                    text.reset();
                } else {
                    text = TextOf(value);
                }
                break;
            }
            case Kind::Int:
                *reinterpret_cast<int32_t*>(member) = sqlite3_value_int(value);
                break;
            case Kind::Int64:
                *reinterpret_cast<int64_t*>(member) = sqlite3_value_int64(value);
                break;
            // Only a stored 1 reads as true; 0, NULL and 2 read as false.
            case Kind::Flag:
                *reinterpret_cast<bool*>(member) = sqlite3_value_int(value) == 1;
                break;
            case Kind::Float:
                *reinterpret_cast<float*>(member) = float(sqlite3_value_double(value));
                break;
            case Kind::Double:
                *reinterpret_cast<double*>(member) = sqlite3_value_double(value);
                break;
            case Kind::Date: {
                std::string_view text = TextOf(value);
                // Text that reads as a number is taken as ticks, the rest as a written date, so
                // rows from either storage setting can be read. If neither works, the member keeps
                // the value it had.
                auto ticks = engine::ReadInt(text);
                auto date = ticks ? DateTime::FromTicks(*ticks) : DateTime::TryParse(text);
                if (date) *reinterpret_cast<DateTime*>(member) = *date;
                break;
            }
            case Kind::Bytes: {
                auto* bytes = static_cast<const uint8_t*>(sqlite3_value_blob(value));
                size_t count = size_t(sqlite3_value_bytes(value));
                reinterpret_cast<SqlValue::Bytes*>(member)->assign(bytes, bytes + (bytes ? count : 0));
                break;
            }
            case Kind::Other:
                column->member->set(row, ValueOf(value));
                break;
        }
    }
}

std::vector<Value> Statement::Values() const {
    ConnectionLock hold(compiled_->handle);
    std::vector<Value> values;
    for (int i = 0, count = sqlite3_column_count(compiled_->handle); i < count; ++i) {
        values.push_back(ValueOf(sqlite3_column_value(compiled_->handle, i)));
    }
    return values;
}

SQLiteConnection::SQLiteConnection(const std::string& path, bool storeDateTimeAsTicks)
    : SQLiteConnection(path, SQLiteOpenFlags::ReadWrite | SQLiteOpenFlags::Create, storeDateTimeAsTicks) {}

SQLiteConnection::SQLiteConnection(const std::string& path, int flags, bool storeDateTimeAsTicks)
    : path_(path), shared_(std::make_shared<Statement::Shared>()) {
    int result = sqlite3_open_v2(path.c_str(), &shared_->handle, flags, nullptr);
    if (result != SQLITE_OK) {
        // sqlite3_open_v2 usually hands out a handle even when it fails, and it has to be closed
        // all the same.
        sqlite3_close(std::exchange(shared_->handle, nullptr));
        throw SQLiteException(Result(result & 0xff),
                              "Could not open database file: " + path + " (" + ResultName(Result(result & 0xff)) + ")");
    }
    shared_->ticks = storeDateTimeAsTicks;
    sqlite3_busy_timeout(shared_->handle, 100);
}

SQLiteConnection::~SQLiteConnection() {
    engine::Guarded([this] { Close(); });
}

sqlite3* SQLiteConnection::Handle() const {
    return shared_->handle;
}
bool SQLiteConnection::StoreDateTimeAsTicks() const {
    return shared_->ticks;
}
void SQLiteConnection::SetTrace(bool trace) {
    shared_->trace = trace;
}
bool SQLiteConnection::Trace() const {
    return shared_->trace;
}
int SQLiteConnection::TransactionDepth() const {
    return shared_->depth;
}

void SQLiteConnection::Close() {
    std::vector<std::unique_ptr<Statement::Compiled>> idle;
    sqlite3* handle;
    {
        // Handle and idle statements are taken out under one lock, so from here on Take throws,
        // GiveBack keeps nothing, and a second Close returns early.
        std::lock_guard hold(shared_->lock);
        handle = std::exchange(shared_->handle, nullptr);
        idle.swap(shared_->idle);
    }
    if (!handle) return;
    // sqlite3_close refuses while statements are not finalized, so the idle ones go first; one
    // that is still in use makes it fail.
    idle.clear();
    shared_->depth = 0;
    int result = sqlite3_close(handle);
    if (result == SQLITE_OK) return;
    SQLiteException failure(Result(result & 0xff), sqlite3_errmsg(handle));
    sqlite3_close_v2(handle);  // the file is let go when the last walk over its rows ends
    throw failure;
}

Statement SQLiteConnection::Start(std::string_view text, std::span<const SqlValue> arguments) {
    return Statement(shared_, text, arguments);
}

std::vector<std::vector<Value>> SQLiteConnection::Query(std::string_view text,
                                                        std::initializer_list<SqlValue> arguments) {
    std::vector<std::vector<Value>> rows;
    Statement statement = Start(text, arguments);
    while (statement.Next("ExecuteQuery")) rows.push_back(statement.Values());
    return rows;
}

int SQLiteConnection::Run(Statement statement) {
    if (!TimeExecution) return statement.Run();
    auto start = std::chrono::steady_clock::now();
    int count = statement.Run();
    std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
    // Sums up only executions made while TimeExecution is on. A run of 0.0123 s is logged as 12
    // ms, as the cast drops the fraction.
    executionSeconds_ += took.count();
    engine::Log::Line(
        engine::Format("Finished in {0} ms ({1:0.0} s total)", int64_t(took.count() * 1000), executionSeconds_));
    return count;
}

namespace {
std::string Declaration(const Column& column, bool ticks) {
    const engine::MemberMarks& marks = column.member->marks;
    // A type set on the column goes first. With ticks on, a date column becomes bigint, which
    // matches the integer that Bind writes.
    std::string type = column.sqlType ? column.sqlType
                       : *column.member->valueType->type == typeid(DateTime)
                           ? (ticks ? "bigint" : "datetime")
                           : "varchar(" + std::to_string(marks.maxLength) + ")";
    std::string text = "\"" + column.Name + "\" " + type + " ";
    if (column.IsPK) text += "primary key ";
    // SQLite accepts autoincrement only after primary key, so the parts keep this order: "Id"
    // integer primary key autoincrement not null.
    if (column.IsAutoInc) text += "autoincrement ";
    if (column.IsPK) text += "not null ";
    if (!marks.collation.empty()) text += "collate " + marks.collation + " ";
    return text;
}
}  // namespace

int SQLiteConnection::CreateTable(const TableMapping& mapping) {
    std::vector<std::string> declarations;
    for (const Column& column : mapping.Columns) declarations.push_back(Declaration(column, shared_->ticks));
    std::string table = "\"" + mapping.TableName + "\"";
    int count = Execute("create table if not exists " + table + "(\n" + engine::Join(declarations, ",\n") + ")");

    std::vector<std::string> present;
    // Field 1 of table_info is the column's name. A table just created has them all, so only an
    // older table gets columns added, each with the declaration at the same index.
    for (auto& column : Query("pragma table_info(" + table + ")")) present.push_back(column.at(1).ToText());
    for (size_t i = 0; i < mapping.Columns.size(); ++i) {
        bool known = std::any_of(present.begin(), present.end(), [&](const std::string& name) {
            return engine::EqualsIgnoreCase(name, mapping.Columns[i].Name);
        });
        if (!known) count += Execute("alter table " + table + " add column " + declarations[i]);
    }

    struct Index {
        bool unique;
        std::vector<std::string> columns;
    };
    engine::OrderedMap<std::string, Index> indexes;
    for (const Column& column : mapping.Columns) {
        const engine::MemberMarks& marks = column.member->marks;
        if (!marks.indexed && !marks.unique) continue;
        // Columns that name the same index are joined in it in mapping order and must agree on
        // unique. Without a name, column Name of table Brand gets an index of its own, Brand_Name.
        std::string name = marks.index.empty() ? mapping.TableName + "_" + column.Name : marks.index;
        indexes.Add(name, {marks.unique, {}});
        if (indexes[name].unique != marks.unique) {
            throw engine::Error("All the columns in an index must have the same value for their Unique property");
        }
        indexes[name].columns.push_back(column.Name);
    }
    for (auto& [name, index] : indexes) {
        count += Execute("create " + std::string(index.unique ? "unique " : "") + "index if not exists \"" + name +
                         "\" on " + table + "(\"" + engine::Join(index.columns, "\",\"") + "\")");
    }
    return count;
}

namespace {
[[noreturn]] void FailWithoutKey(const char* what, const TableMapping& mapping) {
    throw engine::NotSupportedError(what + mapping.TableName + ": it has no PK");
}
}  // namespace

// No space is added behind extra. Placeholders are bound in mapping order without the
// auto-increment column: with Id, Name and Age, Name is 1 and Age is 2, and insertSql must list
// them the same way.
int SQLiteConnection::Insert(const TableMapping& mapping, void* row, std::string_view extra) {
    Statement statement = Start("insert " + std::string(extra) + mapping.insertSql, {});
    int position = 0;
    const Column* assigned = nullptr;
    for (const Column& column : mapping.Columns) {
        if (column.IsAutoInc) {
            assigned = &column;
        } else {
            statement.Bind(++position, column, row);
        }
    }
    // Keeps another thread's insert from changing the row id between the run and the read. It is
    // declared after the statement so that the mutex is released before the statement goes back:
    // GiveBack takes the lock of Shared, and Take holds that lock while it waits for this mutex,
    // so the reverse could block both threads for good.
    ConnectionLock hold(shared_->handle);
    int count = statement.Run();
    if (assigned) assigned->member->set(row, int64_t(sqlite3_last_insert_rowid(shared_->handle)));
    return count;
}

int SQLiteConnection::Update(const TableMapping& mapping, const void* row) {
    if (!mapping.PK) FailWithoutKey("Cannot update ", mapping);
    Statement statement = Start(mapping.updateSql, {});
    int position = 0;
    for (const Column& column : mapping.Columns) {
        if (!column.IsPK) statement.Bind(++position, column, row);
    }
    statement.Bind(++position, *mapping.PK, row);
    return statement.Run();
}

int SQLiteConnection::Delete(const TableMapping& mapping, const void* row) {
    return DeleteKey(mapping, mapping.PK ? SqlValue(mapping.PK->member->get(row)) : SqlValue());
}

int SQLiteConnection::DeleteKey(const TableMapping& mapping, const SqlValue& key) {
    if (!mapping.PK) FailWithoutKey("Cannot delete ", mapping);
    return Execute(mapping.deleteSql, key);
}

// After a failure SQLite itself knows whether the transaction is still there.
void SQLiteConnection::SettleDepth(int depthWhileOpen) {
    // sqlite3_get_autocommit is 0 inside a transaction. A busy commit thus leaves the depth as it
    // was, while a rollback by SQLite itself or a closed connection sets it to 0.
    shared_->depth = shared_->handle && !sqlite3_get_autocommit(shared_->handle) ? depthWhileOpen : 0;
}

void SQLiteConnection::BeginTransaction() {
    int none = 0;
    // The exchange claims depth 0 in one step, so of two threads just one sends begin. An open
    // savepoint counts as a transaction too and makes this throw.
    if (!shared_->depth.compare_exchange_strong(none, 1)) {
        throw engine::InvalidOperationError("Cannot begin a transaction while already in a transaction.");
    }
    try {
        Execute("begin transaction");
    } catch (...) {
        SettleDepth(1);
        throw;
    }
}

void SQLiteConnection::Commit() {
    int depth = shared_->depth;
    if (depth == 0) return;
    try {
        Execute("commit");
        shared_->depth = 0;
    } catch (...) {
        SettleDepth(depth);
        throw;
    }
}

void SQLiteConnection::Rollback() {
    int depth = shared_->depth;
    if (depth == 0) return;
    SettleDepth(depth);
    if (shared_->depth == 0) return;  // SQLite has rolled back by itself, as it does on a full disk
    try {
        Execute("rollback");
        shared_->depth = 0;
    } catch (...) {
        SettleDepth(depth);
        throw;
    }
}

std::string SQLiteConnection::SaveTransactionPoint() {
    // At depth 2 the point is named S0D2 and the depth becomes 3. At depth 0 the savepoint itself
    // opens the transaction in SQLite.
    int outer = shared_->depth++;
    std::string name = "S0D" + std::to_string(outer);
    try {
        Execute("savepoint " + name);
    } catch (...) {
        SettleDepth(outer);
        throw;
    }
    return name;
}

int SQLiteConnection::DepthOf(const std::string& savePoint) const {
    size_t mark = savePoint.find('D', 2);
    auto depth = mark == std::string::npos ? std::nullopt : engine::ReadInt(savePoint.substr(mark + 1));
    // S0D2 is read as 2 and is valid only while the depth is above 2; after its release the depth
    // is 2 or less, and the name is refused until a new point takes it.
    if (!depth || *depth < 0 || *depth >= shared_->depth) {
        throw engine::ArgumentError(
            "savePoint is not valid, and should be the result of a call to SaveTransactionPoint.");
    }
    return int(*depth);
}

void SQLiteConnection::Release(const std::string& savePoint) {
    int outer = DepthOf(savePoint);
    Execute("release " + savePoint);
    // Points opened later inside this one end with it: releasing S0D0 while S0D1 is open takes the
    // depth from 2 to 0, and SQLite commits with that outermost release.
    shared_->depth = outer;
}

// SQLite keeps the place itself after going back to it, and with the outermost one the transaction.
void SQLiteConnection::RollbackTo(const std::string& savePoint) {
    if (savePoint.empty()) return Rollback();
    int outer = DepthOf(savePoint);
    Execute("rollback to " + savePoint);
    Execute("release " + savePoint);
    shared_->depth = outer;
}

// A failure at any level rolls back the whole transaction, the work of outer levels included. The
// exception therefore has to go on to them: an outer action that swallowed it would reach Release
// with depth 0, and DepthOf would throw. The Rollback of an outer level finds depth 0 and returns.
void SQLiteConnection::RunInTransaction(const std::function<void()>& action) {
    try {
        std::string savePoint = SaveTransactionPoint();
        action();
        Release(savePoint);
    } catch (...) {
        engine::Guarded([this] { Rollback(); });
        throw;
    }
}

}  // namespace SQLite
