#pragma once

#include "base/DateTime.h"
#include "base/Fields.h"

#include <map>
#include <string>

namespace ZephOnline {

/// Something that is known of a player. It travels to the server as text.
struct DataItem {
    std::string Name; // in small letters
    std::string Type; // "System." and Int32, Int64, Single, Boolean, String or DateTime
    std::string Value;

    // What cannot be read so is 0, false or the first date.
    std::int64_t AsInt() const;
    float AsFloat() const;
    bool AsBool() const;
    Base::DateTime AsDateTime() const { return Base::DateTime(AsInt(), Base::DateKind::Utc); }

    void Describe(Base::Fields& f) { FIELDS(f, Name, Type, Value); }
};

/// All that conditions may ask about a player. Letter case does not matter in names; a new value replaces the old one.
class ConditionInput {
public:
    /// Numbers, truth values, texts and dates; anything else is left out.
    template <class T>
    void AddItem(std::string_view name, const T& value) {
        Add(name, Base::fieldType<T>, &value);
    }
    /// Each field of a record.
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
