#pragma once

#include "base/OrderedMap.h"
#include "sdk/storage/DataSource.h"

namespace Modules::Vorrel {

/// The data sources of an application, by identifier.
class DataSourceHub {
public:
    std::size_t Count() const { return sources.size(); }

    /// A second source with the same identifier is an error.
    DataSource& Add(std::unique_ptr<DataSource> source);
    /// Hands the source over, as it is; none when it is not in here.
    std::unique_ptr<DataSource> Remove(const DataSource& source);

    /// None when there is none.
    DataSource* GetDataSource(std::string_view identifier) const;
    /// One that keeps another class of model is an error.
    template <class T>
    DataSource* GetDataSource(std::string_view identifier = Base::TypeName<T>()) const {
        DataSource* const source = GetDataSource(identifier);
        if (source) source->CheckIs(Base::TypeKey::Of<T>());
        return source;
    }

    /// These go on when one source fails, and answer whether none did. Sources stay in the hub.
    bool SaveAll();
    bool CloseAll(bool save);
    bool DeleteAll();

private:
    template <class Act>
    bool EnumerateSafety(const char* methodName, Act act);

    Base::OrderedMap<std::string, std::unique_ptr<DataSource>> sources;
};

} // namespace Modules::Vorrel
