/*
 * Models a setting as an index into a list of allowed records. The type object holds the list, the
 * value object holds a shared pointer to its type and the selected index, and Data() looks the
 * record up at each call. SetData goes the other way: it has the type search for an equal record
 * and stores the index found. Concrete pairs of classes pass themselves as template arguments, so
 * that a type can create its value and a value its default type.
 */
#pragma once

#include "puzzle/data/CellObjectGroupData.h"
#include "puzzle/editor/EditorValues.h"

#include <memory>
#include <vector>

// Settings of features that are a choice among objects of the board. The level editor shows them as pictures.
namespace Puzzle::AbstractData {

/// Type whose value is one record out of a list.
template <class Self, class TValue, class Record>
class EntityEnumType : public OrderedSerializer::DataClass<Self, IType> {
public:
    using Records = std::vector<std::shared_ptr<Record>>;

    EntityEnumType() = default;
    explicit EntityEnumType(Records variants) : variants(std::move(variants)) {}

    const Records& Variants() const { return variants; }

    /// Returns the index of the first variant that is equal to `data`, or -1.
    int Find(const IEntityData& data) const {
        // Null variants are skipped but still counted: in {null, A, B}, a record equal to B gives
        // 2.
        for (std::size_t i = 0; i < variants.size(); ++i)
            if (variants[i] && variants[i]->Equals(&data)) return static_cast<int>(i);
        return -1;
    }

    bool Equals(const IType& other) const final;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(variants); }

protected:
    // Defined in the source file, because creating a TValue needs its full class, and the value
    // classes are only declared when the types are defined.
    std::shared_ptr<IValue> NewValue() final;

private:
    Records variants;
};

template <class Self, class TType>
class EntityEnumValue : public OrderedSerializer::DataClass<Self, IValue> {
public:
    EntityEnumValue() = default;
    explicit EntityEnumValue(std::shared_ptr<TType> type) : type(std::move(type)) {}

    const auto& Variants() const { return type->Variants(); }
    // at() throws std::out_of_range for an index outside the list, so also for the initial 0 when
    // there are no variants.
    const auto& Data() const { return Variants().at(static_cast<std::size_t>(selected)); }

    /// Selects the variant that is equal to `data`. If there is none, calls OnUnknown(), which may throw, and changes
    /// nothing.
    void SetData(const IEntityData& data) {
        const int found = type->Find(data);
        if (found < 0)
            OnUnknown();
        else
            selected = found;
    }

    std::shared_ptr<IType> Type() const final { return type; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) final {
        s.AddAny(type, selected);
        // A null type is replaced by an empty one, since Variants() and SetData() use the pointer
        // unchecked.
        if (!type) type = std::make_shared<TType>();
    }

protected:
    // By default an unknown record is ignored silently and the old selection stays, as for groups,
    // which don't override this.
    virtual void OnUnknown() const {}

    std::shared_ptr<TType> type = std::make_shared<TType>();

private:
    // Position in the list, not an identity: with variants in another order, the same number
    // selects another record.
    int selected = 0;
};

class BorderObjectEnumValue;
class CellObjectEnumValue;
class CellObjectGroupEnumValue;

class CellObjectEnumValueType final
    : public EntityEnumType<CellObjectEnumValueType, CellObjectEnumValue, ICellObjectData> {
public:
    static constexpr std::string_view Guid = "CCF11C36-32EC-4064-8583-9D2748672831";
    using EntityEnumType::EntityEnumType;
};

class CellObjectEnumValue final : public EntityEnumValue<CellObjectEnumValue, CellObjectEnumValueType> {
public:
    static constexpr std::string_view Guid = "EFC673E6-560D-4363-B8F9-2761D51CDA62";
    using EntityEnumValue::EntityEnumValue;

protected:
    void OnUnknown() const override;
};

class BorderObjectEnumValueType final
    : public EntityEnumType<BorderObjectEnumValueType, BorderObjectEnumValue, IBorderObjectData> {
public:
    static constexpr std::string_view Guid = "05CCB63C-7FDB-4191-BCF1-42B7DE3B1147";
    using EntityEnumType::EntityEnumType;
};

class BorderObjectEnumValue final : public EntityEnumValue<BorderObjectEnumValue, BorderObjectEnumValueType> {
public:
    static constexpr std::string_view Guid = "BF4F686D-FEEC-4221-8F84-CB20F5856405";
    using EntityEnumValue::EntityEnumValue;

protected:
    void OnUnknown() const override;
};

class CellObjectGroupEnumValueType final
    : public EntityEnumType<CellObjectGroupEnumValueType, CellObjectGroupEnumValue, CellObjectGroupData> {
public:
    static constexpr std::string_view Guid = "DBAB6BE1-1A3B-45A2-8957-F9A357459412";

    // Has to be spelled out, as the other constructor suppresses the implicit one and
    // EntityEnumValue creates its type without arguments.
    CellObjectGroupEnumValueType() = default;
    CellObjectGroupEnumValueType(bool isComposite, Records variants)
        : EntityEnumType(std::move(variants)), isComposite(isComposite) {}

    /// For the editor's picker only. Ignored when types are compared.
    bool IsComposite() const { return isComposite; }

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(isComposite);
        // Without this call the variants would be left out, as this override replaces that of the
        // base.
        EntityEnumType::Serialize(s);
    }

private:
    bool isComposite = false;
};

class CellObjectGroupEnumValue final : public EntityEnumValue<CellObjectGroupEnumValue, CellObjectGroupEnumValueType> {
public:
    static constexpr std::string_view Guid = "9AE34CE7-570C-48F2-BDA0-280EF3BC3F2E";
    using EntityEnumValue::EntityEnumValue;
    bool IsComposite() const { return type->IsComposite(); }
};

} // namespace Puzzle::AbstractData
