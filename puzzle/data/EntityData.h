#pragma once

#include "puzzle/data/EntityTypeId.h"
#include "serializer/Serializer.h"

#include <memory>
#include <string_view>
#include <vector>

namespace Puzzle {

/// Stored record of an entity on the board. The feature with the same name creates the entity from it.
class IEntityData : public OrderedSerializer::IVersionedData {
public:
    virtual EntityType Kind() const = 0;

    /// Name of the feature that creates the entity.
    virtual std::string_view TypeId() const = 0;

    Puzzle::EntityTypeId EntityTypeId() const { return {Kind(), std::string(TypeId())}; }

    bool Equals(const IEntityData* other) const;

    /// Does nothing: most records have no fields.
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}

protected:
    /// Compares this record with another one of the same class. By default, they are equal if all their stored fields
    /// are.
    virtual bool EqualsByContent(const IEntityData& other) const { return OrderedSerializer::AreEqual(*this, other); }
};

template <EntityType kind>
class EntityDataOfKind : public IEntityData {
public:
    static constexpr EntityType EntityKind = kind;
    EntityType Kind() const final { return kind; }
};

using IBoardComponentData = EntityDataOfKind<EntityType::BoardComponent>;
using ICellComponentData = EntityDataOfKind<EntityType::CellComponent>;
using ICellObjectComponentData = EntityDataOfKind<EntityType::CellObjectComponent>;
using IBorderComponentData = EntityDataOfKind<EntityType::BorderComponent>;
using IBorderObjectComponentData = EntityDataOfKind<EntityType::BorderObjectComponent>;
using IBorderObjectData = EntityDataOfKind<EntityType::BorderObject>;

class ICellObjectData : public EntityDataOfKind<EntityType::CellObject> {
public:
    /// Returns the records of those components that are stored within this record.
    virtual std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const { return {}; }

    /// Returns the first record of BuildComponents() that is a T, or null.
    template <class T>
    std::shared_ptr<T> TryGetComponent() const {
        for (auto& component : BuildComponents())
            if (auto found = std::dynamic_pointer_cast<T>(component)) return found;
        return nullptr;
    }
};

/// Base class of every concrete record. The record is stored under its `Guid` and belongs to the feature called `Name`:
///
///     /// Stored data of a chip.
///     class ChipData : public CellObjectData<ChipData> {
///     public:
///         static constexpr std::string_view Name = "Chip", Guid = "3C0B0B5E-…";
///         Color color;
///
///         void Serialize(IOrderedSerializer& s) override { s.AddAny(color); }
///     };
template <class Self, std::derived_from<IEntityData> Contract>
class EntityData : public OrderedSerializer::DataClass<Self, Contract> {
public:
    std::string_view TypeId() const override { return Self::Name; }
};

template <class Self, class Contract = IBoardComponentData>
using BoardComponentData = EntityData<Self, Contract>;
template <class Self, class Contract = ICellComponentData>
using CellComponentData = EntityData<Self, Contract>;
template <class Self, class Contract = ICellObjectComponentData>
using CellObjectComponentData = EntityData<Self, Contract>;
template <class Self, class Contract = IBorderComponentData>
using BorderComponentData = EntityData<Self, Contract>;
template <class Self, class Contract = IBorderObjectComponentData>
using BorderObjectComponentData = EntityData<Self, Contract>;
template <class Self, class Contract = ICellObjectData>
using CellObjectData = EntityData<Self, Contract>;
template <class Self, class Contract = IBorderObjectData>
using BorderObjectData = EntityData<Self, Contract>;

} // namespace Puzzle
