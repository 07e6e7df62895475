/*
 * Implements how the types of editor settings are compared, stored, extended and turned into
 * values. IType::New() ends in the NewValue() of the actual class, where enum, variant, list and
 * record types pass shared ownership of themselves to the value. Equality goes by content, since a
 * type that was read is a different object from the one built in code. Containers compare their
 * parts through AreEqual(), so comparison descends through nested types.
 */
#include "puzzle/editor/EditorTypes.h"

#include "base/Guid.h"
#include "puzzle/editor/EditorValues.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::AbstractData {

namespace {

/// Compares two types. Types that were read from a file may be null.
bool AreEqual(const IType* a, const IType* b) { return a == b || (a && b && a->Equals(*b)); }

// Returns an owning pointer to the type for a value to keep. The cast is unchecked, so T must be
// the actual class. Throws std::bad_weak_ptr if no std::shared_ptr holds the type.
template <class T>
std::shared_ptr<T> Shared(IType& type) {
    return std::static_pointer_cast<T>(type.shared_from_this());
}

} // namespace

std::shared_ptr<IValue> BoolType::NewValue() { return std::make_shared<BoolValue>(); }

std::shared_ptr<IValue> IntType::NewValue() { return std::make_shared<IntValue>(DefaultValue, MinValue, MaxValue); }

std::shared_ptr<IValue> GuidType::NewValue() { return std::make_shared<GuidValue>(Base::NewGuid()); }

template <class Self, class Case>
bool EnumTypeOf<Self, Case>::Equals(const IType& other) const {
    // Both the name and the cases count, and the order of the cases matters because values store
    // an index.
    const auto* same = dynamic_cast<const Self*>(&other);
    return same && same->TypeName() == this->typeName && same->Cases() == cases;
}

template <class Self, class Case>
void EnumTypeOf<Self, Case>::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    // Holds the number of cases when writing. When reading, the stored number replaces it, and the
    // loop appends that many cases.
    int count = CaseCount();
    s.AddAny(this->typeName, count);
    if (!s.IsWriter()) cases.clear();
    for (int i = 0; i < count; ++i) {
        if (!s.IsWriter()) cases.emplace_back();
        s.Add(cases[static_cast<std::size_t>(i)]);
    }
}

// The member functions are defined in this source file, so both versions are instantiated here for
// other sources to link.
template class EnumTypeOf<IntEnumType, int>;
template class EnumTypeOf<StringEnumType, std::string>;

std::vector<std::string> IntEnumType::CaseNames() const {
    std::vector<std::string> names;
    for (int value : cases) names.push_back(std::to_string(value));
    return names;
}

std::shared_ptr<IValue> IntEnumType::NewValue() { return std::make_shared<IntEnumValue>(Shared<IntEnumType>(*this)); }

std::shared_ptr<IValue> StringEnumType::NewValue() {
    return std::make_shared<StringEnumValue>(Shared<StringEnumType>(*this));
}

VariantType::VariantType(std::shared_ptr<IType> type, const std::vector<std::shared_ptr<IType>>& others)
    : variants{std::move(type)} {
    // Goes through AddVariant(), so a duplicate among `others` throws here too.
    for (auto& other : others) AddVariant(other);
}

void VariantType::AddVariant(std::shared_ptr<IType> type) {
    // The type is dereferenced for the search, so it must not be null.
    if (Find(*type) >= 0) throw std::logic_error("The variant type has an equal type already");
    variants.push_back(std::move(type));
}

int VariantType::Find(const IType& type) const {
    for (std::size_t i = 0; i < variants.size(); ++i)
        if (AreEqual(&type, variants[i].get())) return static_cast<int>(i);
    return -1;
}

bool VariantType::Equals(const IType& other) const {
    // Variants are compared in order: bool, int differs from int, bool, as a variant id is a
    // position in this list.
    const auto* same = dynamic_cast<const VariantType*>(&other);
    return same && std::equal(variants.begin(), variants.end(), same->variants.begin(), same->variants.end(),
                              [](auto& a, auto& b) { return AreEqual(a.get(), b.get()); });
}

std::shared_ptr<IValue> VariantType::NewValue() { return std::make_shared<VariantValue>(Shared<VariantType>(*this)); }

ListType& ListType::AddElementType(std::shared_ptr<IType> elementType, std::string humanName) {
    // Must come first: if it throws for a duplicate, no name has been added, and names and types
    // still match by index.
    possibleTypes->AddVariant(std::move(elementType));
    possibleTypeNames.push_back(std::move(humanName));
    return *this;
}

bool ListType::Equals(const IType& other) const {
    const auto* same = dynamic_cast<const ListType*>(&other);
    // Display names and capacity are left out of the comparison.
    return same && possibleTypes->Equals(*same->possibleTypes);
}

void ListType::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(possibleTypes);
    // Reading can leave a null pointer, but PossibleTypes() and Equals() dereference it.
    if (!possibleTypes) possibleTypes = std::make_shared<VariantType>();
    s.AddAny(possibleTypeNames);
}

std::shared_ptr<IValue> ListType::NewValue() { return std::make_shared<ListValue>(Shared<ListType>(*this)); }

std::shared_ptr<StructType> StructType::Extend(std::string newTypeName, std::string newHumanName) {
    // The new type refers to this one instead of copying its fields, so fields added here later
    // also show up in its AllFields().
    return std::make_shared<StructType>(std::move(newTypeName), std::move(newHumanName), Shared<StructType>(*this));
}

StructType& StructType::AddField(std::string name, std::string fieldHumanName, std::shared_ptr<IType> type,
                                 bool isFieldVisible) {
    // Covers the whole base chain: if a base has "Id", adding "Id" here throws as well.
    for (auto& field : AllFields())
        if (field->Name == name) throw std::invalid_argument("There is a field '" + name + "' already");
    selfFields.push_back(
        std::make_shared<FieldType>(std::move(name), std::move(fieldHumanName), std::move(type), isFieldVisible));
    return *this;
}

StructType::Fields StructType::AllFields() const {
    Fields fields = selfFields;
    // Walks from the nearest base to the farthest, so own fields A and base fields B, C give A, B,
    // C.
    for (const StructType* type = baseType.get(); type; type = type->baseType.get())
        fields.insert(fields.end(), type->selfFields.begin(), type->selfFields.end());
    return fields;
}

bool StructType::Equals(const IType& other) const {
    const auto* same = dynamic_cast<const StructType*>(&other);
    return same && humanName == same->humanName && AreEqual(baseType.get(), same->baseType.get()) &&
           std::equal(selfFields.begin(), selfFields.end(), same->selfFields.begin(), same->selfFields.end(),
                      [](auto& a, auto& b) {
                          // Whether a field is visible makes no difference to equality.
                          return a->Name == b->Name && a->HumanName == b->HumanName &&
                                 AreEqual(a->Type.get(), b->Type.get());
                      });
}

void StructType::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(typeName, humanName, baseType, selfFields, humanVisible);
    // Null entries can come from reading. They are dropped because the loops over the fields
    // dereference each one.
    std::erase(selfFields, nullptr);
}

std::shared_ptr<StructValue> StructType::New() { return std::make_shared<StructValue>(Shared<StructType>(*this)); }

std::shared_ptr<IValue> StructType::NewValue() { return New(); }

} // namespace Puzzle::AbstractData
