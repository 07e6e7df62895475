#pragma once

#include "base/Fields.h"
#include "base/TypeKey.h"

#include <memory>

namespace Modules::Vorrel {

class DataSource;

/// Something that is kept from one run to the next. A data source fills it, stores it and owns it.
class DataModel {
public:
    virtual ~DataModel() = default;
    virtual void Describe(Base::Fields& fields) = 0;
    /// Also for a model that is new because nothing usable was stored.
    virtual void OnAfterLoad() {}
    virtual void OnBeforeSave() {}

    /// None until one has loaded the model.
    Vorrel::DataSource* DataSource() const { return dataSource; }
    bool Save();
    /// Saves the model and lets its source drop it: it is gone then. Does nothing to a model without a source.
    virtual void Close();

private:
    friend class Vorrel::DataSource;
    Vorrel::DataSource* dataSource = nullptr;
};

/// What a data source has to know of the class of its model.
struct DataModelClass {
    Base::TypeKey type;
    std::string_view name;
    std::unique_ptr<DataModel> (*make)();

    template <class T>
    static DataModelClass Of() {
        return {Base::TypeKey::Of<T>(), Base::TypeName<T>(),
                []() -> std::unique_ptr<DataModel> { return std::make_unique<T>(); }};
    }
};

} // namespace Modules::Vorrel
