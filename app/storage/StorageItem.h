#pragma once

#include "base/Fields.h"

namespace Dodi {

class StorageManager;

/// A part of the player's progress. Each class of records has a `StorageTypeName`, its name in the saved file, and a
/// `StorageVersion`. When its fields change their meaning, the class becomes a new one with the next version, and the
/// old one stays to be read: see SampleStorage.h.
class StorageItem {
public:
    virtual ~StorageItem() = default;
    virtual void Describe(Base::Fields& fields) = 0;

    /// Takes over what the version before held. False: that can't be done, and the record is lost.
    virtual bool MigrateFormPrevVersion(StorageManager& /*manager*/, const StorageItem& /*previous*/) { return false; }
};

} // namespace Dodi
