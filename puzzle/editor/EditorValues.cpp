/*
 * Implements the values that the editor types create, and how they stay consistent with those
 * types. A record value mirrors its type: it holds its own fields and a nested value for the base,
 * and lookups pass along that chain. Lists and variants consult their type before they take or
 * create contents.
 */
#include "puzzle/editor/EditorValues.h"

#include "puzzle/tools/EntityEnums.h"
#include "serializer/DataClasses.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::AbstractData {

// With bounds 0 to 5, 9 becomes 5 and -3 becomes 0.
void IntValue::SetData(int value) { data = std::max(min, std::min(max, value)); }

void IEnumValue::SetCurrentCase(int index) {
    // The type must be set before the index, as in EnumValueOf::Serialize(); without a type, every
    // index becomes -1.
    const auto type = EnumType();
    currentCase = type && index >= 0 && index < type->CaseCount() ? index : -1;
}

void ListValue::Add(std::shared_ptr<IValue> value) {
    // A list without a type counts as full, so `type` is not null below.
    if (IsFull()) return;
    const auto valueType = value->Type();
    if (!valueType || type->PossibleTypes().Find(*valueType) < 0) throw std::bad_cast();
    elements.push_back(std::move(value));
}

void ListValue::RemoveAt(int index) {
    // Checks the index and throws std::out_of_range, also for a negative one, before erase(),
    // which checks nothing.
    elements.at(static_cast<std::size_t>(index));
    elements.erase(elements.begin() + index);
}

StructValue::StructValue(std::shared_ptr<StructType> structType) : type(std::move(structType)) {
    if (type->BaseType()) baseValue = type->BaseType()->New();
    for (auto& field : type->SelfFields()) {
        names.push_back(field->Name);
        // A field without a type still gets a null entry, so that names and values match by index.
        values.push_back(field->Type ? field->Type->New() : nullptr);
    }
}

std::shared_ptr<IValue> StructValue::GetField(std::string_view name) const {
    const auto found = std::find(names.begin(), names.end(), name);
    if (found != names.end()) return values[static_cast<std::size_t>(found - names.begin())];
    if (!baseValue) throw std::out_of_range("There is no field '" + std::string(name) + "'");
    return baseValue->GetField(name);
}

StructValue::FieldList StructValue::Fields() const {
    FieldList fields;
    for (std::size_t i = 0; i < names.size(); ++i) fields.emplace_back(names[i], values[i]);
    if (baseValue)
        for (auto& field : baseValue->Fields()) fields.push_back(std::move(field));
    return fields;
}

void StructValue::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(type, baseValue, names, values);
    // GetField() and Fields() use an index from `names` in `values`, so both must have one length
    // after reading; added entries are null.
    values.resize(names.size());
}

void VariantValue::SetVariantId(int id) {
    // An invalid id throws here, before either the data or the id has changed.
    data = type->Variants().at(static_cast<std::size_t>(id))->New();
    variantId = id;
}

void AddEditorClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<BoolType, IntType, GuidType, IntEnumType, StringEnumType, VariantType, ListType, FieldType, StructType,
                BoolValue, IntValue, GuidValue, IntEnumValue, StringEnumValue, ListValue, StructValue, VariantValue>();
    classes.Add<CellObjectEnumValueType, CellObjectEnumValue, BorderObjectEnumValueType, BorderObjectEnumValue,
                CellObjectGroupEnumValueType, CellObjectGroupEnumValue>();
}

} // namespace Puzzle::AbstractData
