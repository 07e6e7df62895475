#pragma once

#include "puzzle/editor/EditorTypes.h"

#include <typeinfo>

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::AbstractData {

class IValue : public OrderedSerializer::IVersionedData {
public:
    virtual std::shared_ptr<IType> Type() const = 0;
};

/// Casts a value to its actual class. Null stays null; throws for any other class.
template <class T>
std::shared_ptr<T> As(const std::shared_ptr<IValue>& value) {
    auto result = std::dynamic_pointer_cast<T>(value);
    if (value && !result) throw std::bad_cast();
    return result;
}

class BoolValue final : public OrderedSerializer::DataClass<BoolValue, IValue> {
public:
    static constexpr std::string_view Guid = "5C68FC4B-6D8A-47CC-9F2E-8BBD72B86D15";
    bool Data = false;

    std::shared_ptr<IType> Type() const override { return BoolType::Instance(); }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(Data); }
};

class IntValue final : public OrderedSerializer::DataClass<IntValue, IValue> {
public:
    static constexpr std::string_view Guid = "C06DB419-C456-4C2E-833F-826E0FB34C6C";

    /// `data` is not limited to the bounds; SetData() is.
    explicit IntValue(int data = 0, int min = std::numeric_limits<int>::min(),
                      int max = std::numeric_limits<int>::max())
        : data(data), min(min), max(max) {}

    int Data() const { return data; }
    void SetData(int value);
    int MinValue() const { return min; }
    int MaxValue() const { return max; }

    std::shared_ptr<IType> Type() const override { return IntType::Instance(); }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(data); }

private:
    int data, min, max;
};

class GuidValue final : public OrderedSerializer::DataClass<GuidValue, IValue> {
public:
    static constexpr std::string_view Guid = "6F269E93-56F3-4212-9CEA-ABB1282D4B98";
    std::string Data;

    GuidValue() = default;
    explicit GuidValue(std::string guid) : Data(std::move(guid)) {}

    std::shared_ptr<IType> Type() const override { return GuidType::Instance(); }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(Data); }
};

/// Chosen case of an enumeration, by its index. -1 means no choice; invalid indices become -1.
class IEnumValue : public IValue {
public:
    virtual std::shared_ptr<IEnumType> EnumType() const = 0;
    int CurrentCase() const { return currentCase; }
    void SetCurrentCase(int index);

    std::shared_ptr<IType> Type() const final { return EnumType(); }

private:
    int currentCase = -1;
};

template <class Self, class TEnumType>
class EnumValueOf : public OrderedSerializer::DataClass<Self, IEnumValue> {
public:
    EnumValueOf() = default;
    explicit EnumValueOf(std::shared_ptr<TEnumType> type) : type(std::move(type)) {}

    std::shared_ptr<IEnumType> EnumType() const final { return type; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) final {
        int index = this->CurrentCase();
        s.AddAny(type, index);
        if (!s.IsWriter()) this->SetCurrentCase(index);
    }

private:
    std::shared_ptr<TEnumType> type;
};

class IntEnumValue final : public EnumValueOf<IntEnumValue, IntEnumType> {
public:
    static constexpr std::string_view Guid = "10B67FEC-B09E-4702-AECE-C65061B4523E";
    using EnumValueOf::EnumValueOf;
};

class StringEnumValue final : public EnumValueOf<StringEnumValue, StringEnumType> {
public:
    static constexpr std::string_view Guid = "9CE1B27E-5D6A-4FCC-B874-3BE580D62BB5";
    using EnumValueOf::EnumValueOf;
};

class ListValue final : public OrderedSerializer::DataClass<ListValue, IValue> {
public:
    static constexpr std::string_view Guid = "4231D763-51BF-42A9-83A2-53D384DABC6D";

    ListValue() = default;
    explicit ListValue(std::shared_ptr<ListType> type) : type(std::move(type)) {}

    int Count() const { return static_cast<int>(elements.size()); }
    const std::vector<std::shared_ptr<IValue>>& Elements() const { return elements; }

    template <class T>
    std::shared_ptr<T> At(int index) const {
        auto element = std::dynamic_pointer_cast<T>(elements.at(static_cast<std::size_t>(index)));
        return element ? element : throw std::bad_cast();
    }

    /// Appends and returns a new value of one of the possible types. Returns null if the list is full.
    template <class T>
    std::shared_ptr<T> AddNew(int variantId) {
        if (IsFull()) return nullptr;
        auto value = As<T>(type->PossibleTypes().Variants().at(static_cast<std::size_t>(variantId))->New());
        elements.push_back(value);
        return value;
    }

    /// Appends a value. Does nothing if the list is full. Throws if the value's type is not allowed.
    void Add(std::shared_ptr<IValue> value);
    void RemoveAt(int index);

    std::shared_ptr<IType> Type() const override { return type; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(type, elements); }

private:
    bool IsFull() const { return !type || Count() >= type->Capasity(); }

    std::shared_ptr<ListType> type;
    std::vector<std::shared_ptr<IValue>> elements;
};

class StructValue final : public OrderedSerializer::DataClass<StructValue, IValue> {
public:
    static constexpr std::string_view Guid = "CD21E803-AECE-4BC0-8030-5B53B7606A65";
    using FieldList = std::vector<std::pair<std::string, std::shared_ptr<IValue>>>;

    StructValue() = default;
    explicit StructValue(std::shared_ptr<StructType> type);

    /// Returns the value of a field of this record or its base. Throws if there is none.
    std::shared_ptr<IValue> GetField(std::string_view name) const;

    /// Returns the record's own fields, then those of its base.
    FieldList Fields() const;
    const std::shared_ptr<StructValue>& BaseValue() const { return baseValue; }

    std::shared_ptr<IType> Type() const override { return type; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

private:
    std::shared_ptr<StructType> type;
    std::shared_ptr<StructValue> baseValue;
    std::vector<std::string> names;
    std::vector<std::shared_ptr<IValue>> values; // one per name
};

/// Returns a field of a record as its actual class. Throws if there is no such field, or if it has another class.
template <class T>
T& Field(const StructValue& record, std::string_view name) {
    return *As<T>(record.GetField(name));
}

class VariantValue final : public OrderedSerializer::DataClass<VariantValue, IValue> {
public:
    static constexpr std::string_view Guid = "00FA337E-89A9-4AEB-A9A4-F1DA1240E747";

    VariantValue() = default;
    explicit VariantValue(std::shared_ptr<VariantType> type) : type(std::move(type)) { SetVariantId(0); }

    int VariantId() const { return variantId; }
    /// Selects a variant and replaces the data by a new value, also if the variant was selected already.
    void SetVariantId(int id);
    const std::shared_ptr<IValue>& Data() const { return data; }

    std::shared_ptr<IType> Type() const override { return type; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(type, variantId, data); }

private:
    std::shared_ptr<VariantType> type;
    int variantId = 0;
    std::shared_ptr<IValue> data;
};

/// Registers all types and values for reading.
void AddEditorClasses(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle::AbstractData
