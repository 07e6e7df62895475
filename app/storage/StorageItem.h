#pragma once

#include "base/Fields.h"

namespace Dodi {

class StorageManager;

/// Record of the save: a part of the player's progress. Each class of records has a `StorageTypeName`, its name in the
/// file, and a `StorageVersion`. When the meaning of its fields changes, a new class with the next version is added,
/// and the old one stays, so that old saves can be read: see SampleStorage.h.
class StorageItem {
public:
    virtual ~StorageItem() = default;
    virtual void Describe(Base::Fields& fields) = 0;

    /// Takes over the data of the previous version. Returns false if that is impossible: the record is lost then.
    virtual bool MigrateFormPrevVersion(StorageManager& /*manager*/, const StorageItem& /*previous*/) { return false; }
};

} // namespace Dodi
