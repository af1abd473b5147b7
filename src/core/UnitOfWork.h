// How rows write themselves: directly, through the connection that is current, or together with others in one
// transaction when a unit of work collects them.
//
//   using Rows = Kovrel::Data::IDataAccessObjectExtensionMethods;
//   Rows::SetConnection(connection);
//   Rows::Create(std::make_shared<Brand>(...));
//
// The rows of the catalogue and the languages have a context of their own, and so have the player's preferences.
#pragma once

#include <mutex>

#include "core/UIThreadDispatcher.h"
#include "core/database/DataAccessObject.h"
#include "engine/base/Text.h"

namespace Kovrel {

// A connection that others own, and single rows written through it. False when nothing was written: the connection is
// gone, or there is no such row.
class RowWriter {
public:
    using ConnectionPtr = std::shared_ptr<SQLite::ISQLiteConnection>;
    ConnectionPtr Connection() const { return connection_.lock(); }
    void SetConnection(const ConnectionPtr& connection) { connection_ = connection; }

    template <class Dao>
    bool Insert(Dao& dao) const {
        auto connection = Connection();
        return connection && connection->Insert(dao.Mapping(), dao.Address()) > 0;
    }
    template <class Dao>
    bool Update(Dao& dao) const {
        auto connection = Connection();
        return connection && connection->Update(dao.Mapping(), dao.Address()) > 0;
    }
    template <class Dao>
    bool Delete(Dao& dao) const {
        auto connection = Connection();
        return connection && connection->Delete(dao.Mapping(), dao.Address()) > 0;
    }

private:
    std::weak_ptr<SQLite::ISQLiteConnection> connection_;
};

template <class Dao>
class UnitOfWorkInterface {
public:
    using Ptr = std::shared_ptr<Dao>;
    virtual ~UnitOfWorkInterface() = default;
    virtual void MarkDirty(const Ptr& entity) = 0;
    virtual void MarkNew(const Ptr& entity) = 0;
    virtual void MarkDeleted(const Ptr& entity) = 0;
    virtual void Commit() = 0;
    virtual void Rollback() = 0;
};

template <class Dao>
class CollectingUnitOfWork : public UnitOfWorkInterface<Dao> {
public:
    using Ptr = std::shared_ptr<Dao>;

    RowWriter::ConnectionPtr Connection() const { return writer_.Connection(); }
    void SetConnection(const RowWriter::ConnectionPtr& connection) {
        std::lock_guard hold(lock_);
        writer_.SetConnection(connection);
    }
    bool Insert(Dao& dao) { return writer_.Insert(dao); }
    bool Update(Dao& dao) { return writer_.Update(dao); }
    bool Delete(Dao& dao) { return writer_.Delete(dao); }

    void MarkNew(const Ptr& entity) override {
        std::lock_guard hold(lock_);
        if (auto* marked = marks_.Find(entity.get())) {
            Refuse(marked->mark == Mark::Deleted ? "attempt to re-create {0}, already removed"
                                                 : "attempt to create {0}, already exist",
                   *entity);
        }
        marks_.Set(entity.get(), {entity, Mark::New});
    }
    void MarkDirty(const Ptr& entity) override {
        std::lock_guard hold(lock_);
        auto* marked = marks_.Find(entity.get());
        if (marked && marked->mark == Mark::Deleted) Refuse("attempt to update {0} after deleted", *entity);
        if (!marked) marks_.Set(entity.get(), {entity, Mark::Dirty});
    }
    void MarkDeleted(const Ptr& entity) override {
        std::lock_guard hold(lock_);
        auto* marked = marks_.Find(entity.get());
        if (marked && marked->mark == Mark::Deleted) Refuse("attempt to delete {0} after deleted", *entity);
        if (marked && marked->mark == Mark::New) {
            marks_.Remove(entity.get());  // it was never written
        } else {
            marks_.Set(entity.get(), {entity, Mark::Deleted});
        }
    }
    // New rows first, then changed and deleted ones, all or nothing: after a failure every mark is still there.
    void Commit() override {
        std::lock_guard hold(lock_);
        if (marks_.empty()) return;
        auto connection = Connection();
        if (!connection) throw engine::InvalidOperationError("There is no connection to write to");
        connection->RunInTransaction([&] {
            for (Mark mark : {Mark::New, Mark::Dirty, Mark::Deleted}) {
                for (auto& [row, marked] : marks_) {
                    if (marked.mark != mark) continue;
                    if (mark == Mark::New) Insert(*row);
                    if (mark == Mark::Dirty) Update(*row);
                    if (mark == Mark::Deleted) Delete(*row);
                }
            }
        });
        marks_.clear();
    }
    void Rollback() override { throw engine::NotImplementedError("Rollback"); }

private:
    enum class Mark { New, Dirty, Deleted };
    struct Marked {
        Ptr row;
        Mark mark;
    };
    [[noreturn]] static void Refuse(std::string_view message, const Dao& dao) {
        throw engine::InvalidOperationError(engine::Format(message, engine::ReadableTypeName(typeid(dao).name())));
    }

    RowWriter writer_;
    std::recursive_mutex lock_;
    engine::OrderedMap<Dao*, Marked> marks_;
};

// The current connection and unit of work of one family of rows. Both belong to others; without them nothing is
// written.
template <class Dao>
class DataAccessExtensions {
public:
    using Ptr = std::shared_ptr<Dao>;
    using UnitPtr = std::shared_ptr<UnitOfWorkInterface<Dao>>;
    using PropertyChanged = std::function<void(const Ptr& row, const std::string& property)>;
    static constexpr const char* WrongExpressionMessage =
        "Wrong expression\nshould be called with expression like\n() => PropertyName";

    static UnitPtr UnitOfWork() { return unitOfWork_.lock(); }
    static void SetUnitOfWork(const UnitPtr& unit) { unitOfWork_ = unit; }
    static RowWriter::ConnectionPtr Connection() { return writer_.Connection(); }
    static void SetConnection(const RowWriter::ConnectionPtr& connection) { writer_.SetConnection(connection); }

    // Creating commits all that the unit of work holds; the other two wait for its next commit.
    static void Create(const Ptr& dao) {
        if (auto unit = UnitOfWork()) {
            unit->MarkNew(dao);
            unit->Commit();
        } else {
            Insert(*dao);
        }
    }
    static void Save(const Ptr& dao) {
        if (auto unit = UnitOfWork()) return unit->MarkDirty(dao);
        Update(*dao);
    }
    static void Remove(const Ptr& dao) {
        if (auto unit = UnitOfWork()) return unit->MarkDeleted(dao);
        Delete(*dao);
    }
    static bool Insert(Dao& dao) { return writer_.Insert(dao); }
    static bool Update(Dao& dao) { return writer_.Update(dao); }
    static bool Delete(Dao& dao) { return writer_.Delete(dao); }

    // The listener hears it on the main thread: at once when the change came from there.
    static void RaisePropertyChanged(const Ptr& dao, const std::string& property, const PropertyChanged& changed) {
        if (changed) InvokeOnMainThread(dao, [dao, property, changed] { changed(dao, property); });
    }
    static void InvokeOnMainThread(const Ptr& /*dao*/, std::function<void()> action) {
        UIThreadDispatcher::InvokeOrEnqueueOnMainThread(std::move(action));
    }
    template <class T, class M>
    static void RaisePropertyChanged(const std::shared_ptr<T>& dao, M T::*property, const PropertyChanged& changed) {
        RaisePropertyChanged(dao, GetPropertyName(property), changed);
    }
    // As the class describes it; ArgumentError for a member that it doesn't describe.
    template <class T, class M>
    static std::string GetPropertyName(M T::*property) {
        static T sample{};
        for (const engine::MemberInfo& member : engine::TypeOf<T>().members) {
            if (member.address && member.address(&sample) == &(sample.*property)) return member.name;
        }
        throw engine::ArgumentError(WrongExpressionMessage, "expression");
    }

private:
    inline static std::weak_ptr<UnitOfWorkInterface<Dao>> unitOfWork_;
    inline static RowWriter writer_;
};

namespace Data {
using IUnitOfWork = UnitOfWorkInterface<IDataAccessObject>;
using UnitOfWork = CollectingUnitOfWork<IDataAccessObject>;
using IDataAccessObjectExtensionMethods = DataAccessExtensions<IDataAccessObject>;
}  // namespace Data

namespace IO {
class IDataAccessObject : public Data::IDataAccessObject {};
template <class T>
using Row = Data::Row<T, IDataAccessObject>;
using IUnitOfWork = UnitOfWorkInterface<IDataAccessObject>;
using UnitOfWork = CollectingUnitOfWork<IDataAccessObject>;
using IDataAccessObjectExtensionMethods = DataAccessExtensions<IDataAccessObject>;
}  // namespace IO

}  // namespace Kovrel
