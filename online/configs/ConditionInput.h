#pragma once

#include "base/DateTime.h"
#include "base/Fields.h"

#include <map>
#include <string>

namespace ZephOnline {

/// Value that describes the player, as a text for the server.
struct DataItem {
    std::string Name; // in lower case
    std::string Type; // "System." and Int32, Int64, Single, Boolean, String or DateTime
    std::string Value;

    // Values that cannot be converted are 0, false or the first date.
    std::int64_t AsInt() const;
    float AsFloat() const;
    bool AsBool() const;
    Base::DateTime AsDateTime() const { return Base::DateTime(AsInt(), Base::DateKind::Utc); }

    void Describe(Base::Fields& f) { FIELDS(f, Name, Type, Value); }
};

/// Values that describe the player, for conditions on the server. Names are not case-sensitive. Adding a name again
/// replaces its value.
class ConditionInput {
public:
    /// Accepts int, std::int64_t, float, bool, std::string and DateTime. Ignores other types.
    template <class T>
    void AddItem(std::string_view name, const T& value) {
        Add(name, Base::fieldType<T>, &value);
    }
    /// Adds each field of a record.
    template <class Record>
    void AddData(const Record& record) {
        Base::FieldVisitor visitor(
            [this](const char* name, void* field, const Base::FieldType& type, auto&) { Add(name, type, field); });
        const_cast<Record&>(record).Describe(visitor);
    }

    const DataItem* Get(std::string_view name) const;

    void Describe(Base::Fields& f) { f("data", data); }

private:
    struct Data {
        std::map<std::string, DataItem> items;
        void Describe(Base::Fields& f) { FIELDS(f, items); }
    };

    void Add(std::string_view name, const Base::FieldType& type, const void* value);

    Data data;
};

} // namespace ZephOnline
