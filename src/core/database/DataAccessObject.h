// A row that can be written without knowing its class: what the unit of work keeps in its lists.
//
//   class Brand : public Kovrel::Data::Row<Brand> { ... };
//   connection.Insert(row.Mapping(), row.Address());
#pragma once

#include "core/database/SQLite.h"

namespace Kovrel::Data {

class IDataAccessObject {
public:
    virtual ~IDataAccessObject() = default;
    virtual const SQLite::TableMapping& Mapping() const = 0;
    virtual void* Address() = 0;  // the object as its mapping knows it
};

template <class T, class Marker = IDataAccessObject>
class Row : public Marker {
public:
    const SQLite::TableMapping& Mapping() const override { return SQLite::TableMapping::Of<T>(); }
    void* Address() override { return static_cast<T*>(this); }
};

}  // namespace Kovrel::Data
