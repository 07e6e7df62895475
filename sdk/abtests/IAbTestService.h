#pragma once

#include "base/TypeKey.h"

namespace Modules::General {

/// Provides the configs of A/B tests. If no such service is registered, defaults are used.
class IAbTestService {
public:
    virtual ~IAbTestService() = default;

    /// Returns null if there is no config of this class.
    template <class Record>
    const Record* GetTestData() const {
        return static_cast<const Record*>(FindTestData(Base::TypeKey::Of<Record>()));
    }

protected:
    virtual const void* FindTestData(Base::TypeKey record) const = 0;
};

} // namespace Modules::General
