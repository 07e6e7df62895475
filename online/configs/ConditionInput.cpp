/*
 * Keeps values as texts with a type name under lower-case names, and converts such texts back. The
 * templates in the header pass each value as an untyped pointer with its field type, by which Add
 * picks the conversion.
 */
#include "online/configs/ConditionInput.h"

#include "base/Text.h"

namespace ZephOnline {

std::int64_t DataItem::AsInt() const { return Base::ParseNumber<std::int64_t>(Value).value_or(0); }
float DataItem::AsFloat() const { return Base::ParseNumber<float>(Value).value_or(0); }
bool DataItem::AsBool() const { return Base::EqualIgnoringCase(Value, "true"); }

void ConditionInput::Add(std::string_view name, const Base::FieldType& type, const void* value) {
    DataItem item{Base::Lower(name), {}, {}};
    // Types are recognised by the address of their fieldType object, so a type must match exactly;
    // an enum, for instance, is ignored. The casts below rely on this match.
    if (&type == &Base::fieldType<int>) {
        item.Type = "System.Int32";
        item.Value = std::to_string(*static_cast<const int*>(value));
    } else if (&type == &Base::fieldType<std::int64_t>) {
        item.Type = "System.Int64";
        item.Value = std::to_string(*static_cast<const std::int64_t*>(value));
    } else if (&type == &Base::fieldType<float>) {
        item.Type = "System.Single";
        item.Value = Base::ToText(*static_cast<const float*>(value));
    } else if (&type == &Base::fieldType<bool>) {
        item.Type = "System.Boolean";
        item.Value = *static_cast<const bool*>(value) ? "true" : "false";
    } else if (&type == &Base::fieldType<std::string>) {
        item.Type = "System.String";
        item.Value = *static_cast<const std::string*>(value);
    } else if (&type == &Base::fieldType<Base::DateTime>) {
        item.Type = "System.DateTime";
        // Ticks are written as a whole number because AsDateTime reads them back through AsInt.
        // The date's kind is not kept.
        item.Value = std::to_string(static_cast<const Base::DateTime*>(value)->Ticks());
    } else {
        return;
    }
    data.items[item.Name] = std::move(item);
}

const DataItem* ConditionInput::Get(std::string_view name) const {
    const auto found = data.items.find(Base::Lower(name));
    // The pointer leads into the map. It stays valid when other names are added, and adding the
    // same name changes the item behind it.
    return found == data.items.end() ? nullptr : &found->second;
}

} // namespace ZephOnline
