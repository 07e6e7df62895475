#pragma once

#include "base/TypeKey.h"

namespace Modules::General {

/// Hands out the records of the A/B tests. While no such service is registered, everybody works with a default record.
class IAbTestService {
public:
    virtual ~IAbTestService() = default;

    template <class Record>
    const Record* GetTestData() const {
        return static_cast<const Record*>(FindTestData(Base::TypeKey::Of<Record>()));
    }

protected:
    virtual const void* FindTestData(Base::TypeKey record) const = 0;
};

} // namespace Modules::General
