#pragma once

#include "serializer/Serializer.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Types with which features describe their settings to the level editor, which has one input for each kind of type. A
// type creates values (EditorValues.h).
namespace Puzzle::AbstractData {

class IValue;
class StructValue;

/// Type of a setting. Types are shared by their values and by types that contain them, so they must be held by a
/// std::shared_ptr.
class IType : public OrderedSerializer::IVersionedData, public std::enable_shared_from_this<IType> {
public:
    /// Returns a new value with default contents.
    std::shared_ptr<IValue> New() { return NewValue(); }

    virtual bool Equals(const IType& other) const = 0;

protected:
    virtual std::shared_ptr<IValue> NewValue() = 0;
};

/// Base class of types without stored properties: all types of one class are equal.
template <class Self>
class PrimitiveType : public OrderedSerializer::DataClass<Self, IType> {
public:
    static const std::shared_ptr<Self>& Instance() {
        static const auto instance = std::make_shared<Self>();
        return instance;
    }

    bool Equals(const IType& other) const final { return typeid(other) == typeid(Self); }
    void Serialize(OrderedSerializer::IOrderedSerializer&) final {}
};

class BoolType final : public PrimitiveType<BoolType> {
public:
    static constexpr std::string_view Guid = "1B6D1DD4-9D4A-4063-879F-53BDAEACD406";

protected:
    std::shared_ptr<IValue> NewValue() override;
};

/// The bounds and the default are those of new values. They are not stored.
class IntType final : public PrimitiveType<IntType> {
public:
    static constexpr std::string_view Guid = "60E3119D-95D5-4F58-88E9-61EEB92C0328";
    const int MinValue = 0, MaxValue = 0, DefaultValue = 0;

    IntType() = default;
    IntType(int min, int max, int defaultValue) : MinValue(min), MaxValue(max), DefaultValue(defaultValue) {}

protected:
    std::shared_ptr<IValue> NewValue() override;
};

/// Unique id. Each new value gets a new one.
class GuidType final : public PrimitiveType<GuidType> {
public:
    static constexpr std::string_view Guid = "3BEB9E72-3B22-4E86-B92A-5B5FA450A1C8";

protected:
    std::shared_ptr<IValue> NewValue() override;
};

/// Type whose value is one of several cases.
class IEnumType : public IType {
public:
    const std::string& TypeName() const { return typeName; }
    virtual std::vector<std::string> CaseNames() const = 0;
    virtual int CaseCount() const = 0;

protected:
    IEnumType() = default;
    explicit IEnumType(std::string typeName) : typeName(std::move(typeName)) {}

    std::string typeName;
};

template <class Self, class Case>
class EnumTypeOf : public OrderedSerializer::DataClass<Self, IEnumType> {
public:
    EnumTypeOf() = default;
    EnumTypeOf(std::string typeName, std::vector<Case> cases)
        : OrderedSerializer::DataClass<Self, IEnumType>(std::move(typeName)), cases(std::move(cases)) {}

    const std::vector<Case>& Cases() const { return cases; }
    int CaseCount() const final { return static_cast<int>(cases.size()); }
    bool Equals(const IType& other) const final;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) final;

protected:
    std::vector<Case> cases;
};

class IntEnumType final : public EnumTypeOf<IntEnumType, int> {
public:
    static constexpr std::string_view Guid = "D3293D22-1D7B-4F2A-8AC6-8E70755098C1";
    using EnumTypeOf::EnumTypeOf;
    std::vector<std::string> CaseNames() const override;

protected:
    std::shared_ptr<IValue> NewValue() override;
};

class StringEnumType final : public EnumTypeOf<StringEnumType, std::string> {
public:
    static constexpr std::string_view Guid = "E3E17904-A617-4E61-8CBE-8169584DCC78";
    using EnumTypeOf::EnumTypeOf;
    std::vector<std::string> CaseNames() const override { return cases; }

protected:
    std::shared_ptr<IValue> NewValue() override;
};

/// Type whose value has one of several types. No two of these may be equal.
class VariantType final : public OrderedSerializer::DataClass<VariantType, IType> {
public:
    static constexpr std::string_view Guid = "33F7C923-B277-42A8-9948-2458F37A9836";

    VariantType() = default;
    explicit VariantType(std::shared_ptr<IType> type, const std::vector<std::shared_ptr<IType>>& others = {});

    /// Throws if there is an equal type already.
    void AddVariant(std::shared_ptr<IType> type);
    const std::vector<std::shared_ptr<IType>>& Variants() const { return variants; }

    /// Returns the index of the first variant that is equal to `type`, or -1.
    int Find(const IType& type) const;

    bool Equals(const IType& other) const override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(variants); }

protected:
    std::shared_ptr<IValue> NewValue() override;

private:
    std::vector<std::shared_ptr<IType>> variants;
};

/// List of values, each of one of the possible types.
class ListType final : public OrderedSerializer::DataClass<ListType, IType> {
public:
    static constexpr std::string_view Guid = "1056E76E-BA38-476C-9839-3CB9FA6C0B7D";

    ListType() = default;
    ListType(std::shared_ptr<IType> elementType, std::string humanName, int capacity)
        : possibleTypes(std::make_shared<VariantType>(std::move(elementType))), possibleTypeNames{std::move(humanName)},
          capacity(capacity) {}

    /// Throws if there is an equal type already.
    ListType& AddElementType(std::shared_ptr<IType> elementType, std::string humanName);

    const VariantType& PossibleTypes() const { return *possibleTypes; }
    const std::vector<std::string>& PossibleTypeNames() const { return possibleTypeNames; }

    /// Maximum number of elements. It is not stored: a list type that was read has no limit.
    int Capasity() const { return capacity; }

    bool Equals(const IType& other) const override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::shared_ptr<IValue> NewValue() override;

private:
    std::shared_ptr<VariantType> possibleTypes = std::make_shared<VariantType>();
    std::vector<std::string> possibleTypeNames;
    int capacity = std::numeric_limits<int>::max();
};

/// Field of a record. The editor shows it if it is visible.
class FieldType final : public OrderedSerializer::DataClass<FieldType, OrderedSerializer::IDataStruct> {
public:
    static constexpr std::string_view Guid = "E2005D7B-A274-45CE-B6C8-8CAF2A9ECCCF";
    std::string Name, HumanName;
    std::shared_ptr<IType> Type;
    bool HumanVisible = true;

    FieldType() = default;
    FieldType(std::string name, std::string humanName, std::shared_ptr<IType> type, bool humanVisible = true)
        : Name(std::move(name)), HumanName(std::move(humanName)), Type(std::move(type)), HumanVisible(humanVisible) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Name, HumanName, Type, HumanVisible); }
};

/// Record with named fields. It may extend another record type.
class StructType final : public OrderedSerializer::DataClass<StructType, IType> {
public:
    static constexpr std::string_view Guid = "AEFA8C52-720B-4146-B2E3-3A23471F1D54";
    using Fields = std::vector<std::shared_ptr<FieldType>>;

    StructType() = default;
    StructType(std::string typeName, std::string humanName, bool humanVisible = true)
        : typeName(std::move(typeName)), humanName(std::move(humanName)), humanVisible(humanVisible) {}
    StructType(std::string typeName, std::string humanName, std::shared_ptr<StructType> baseType)
        : typeName(std::move(typeName)), humanName(std::move(humanName)), baseType(std::move(baseType)) {}

    std::shared_ptr<StructType> Extend(std::string newTypeName, std::string newHumanName);

    /// Throws if this type or its base has a field with that name already.
    StructType& AddField(std::string name, std::string fieldHumanName, std::shared_ptr<IType> type,
                         bool isFieldVisible = true);

    std::shared_ptr<StructValue> New();

    const std::string& TypeName() const { return typeName; }
    const std::string& HumanName() const { return humanName; }
    bool HumanVisible() const { return humanVisible; }
    const std::shared_ptr<StructType>& BaseType() const { return baseType; }

    const Fields& SelfFields() const { return selfFields; }
    /// Returns the type's own fields, then those of its base.
    Fields AllFields() const;

    /// Compares the fields and the names for display, but not `TypeName()`.
    bool Equals(const IType& other) const override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::shared_ptr<IValue> NewValue() override;

private:
    std::string typeName, humanName;
    bool humanVisible = true;
    std::shared_ptr<StructType> baseType;
    Fields selfFields;
};

} // namespace Puzzle::AbstractData
