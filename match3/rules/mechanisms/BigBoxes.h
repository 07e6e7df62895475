/*
 * Declares two families of boxes. Safe and piñata share the SafeBox templates and differ only in
 * identity and editor hint, while the sandcastle has its own data and feature because it also
 * spawns objects. In both, the data holds the health, the feature holds the timing, and the
 * constructor of the cell object combines them into components.
 */
#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/spawning/SpawnAfterDie.h"

// Blockers of two by two cells that stand still until they break.
namespace Puzzle::Match3 {

template <class Self>
class SafeBoxData : public HealthData<Self> {
public:
    explicit SafeBoxData(std::int32_t health = 5) : HealthData<Self>(health) {}

protected:
    // The argument is not looked at, so a box with health 5 and one with health 2 count as equal
    // in content.
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Box that only explosions damage. An explosion counts once, no matter how many cells of the box it reaches.
class ISafeBox : public IElement {
protected:
    using IElement::IElement;
    // Health comes as an argument because this class has no data type of its own. SafeBox calls
    // this from its constructor, once its typed data can be reached.
    void SetUp(std::int32_t health, const ValueRef<DeltaTime>& releaseTime);
};

template <class TData>
class SafeBox : public EntityOf<ISafeBox, TData> {
public:
    // Any type with a ReleaseTime will do for the feature. This avoids naming SafeBoxFeature,
    // whose base class already names SafeBox.
    SafeBox(const Origin& origin, const auto& feature) : EntityOf<ISafeBox, TData>(origin) {
        this->SetUp(this->Data().Health, feature.ReleaseTime);
    }
};

template <class Self, class TData>
class SafeBoxFeature : public CellObjectFeature<Self, SafeBox<TData>> {
public:
    std::int32_t MaxHealth = 5;                       // of boxes that the editor places
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333); // how long nothing falls into its cells after its death

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature<Self, SafeBox<TData>>::Serialize(s);
        s.AddAny(ReleaseTime);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        return {MasterTool(this->EntityType(), std::make_shared<TData>(MaxHealth), std::string(Self::EditorHint))};
    }
};

class SafeBoxCellObjectData : public SafeBoxData<SafeBoxCellObjectData> {
public:
    static constexpr std::string_view Name = "SafeBox", Guid = "632098AC-CF2F-475B-B702-74354ECE4A03";
    using SafeBoxData::SafeBoxData;
};
class SafeBoxCellObjectFeature : public SafeBoxFeature<SafeBoxCellObjectFeature, SafeBoxCellObjectData> {
public:
    static constexpr std::string_view Guid = "B39A211D-17F9-42B9-A967-14CB110623AE", EditorHint = "Сейф";
};

class PinataCellObjectData : public SafeBoxData<PinataCellObjectData> {
public:
    static constexpr std::string_view Name = "Pinata", Guid = "A643CE3B-DC84-4A85-B014-59F046721506";
    using SafeBoxData::SafeBoxData;
};
class PinataCellObjectFeature : public SafeBoxFeature<PinataCellObjectFeature, PinataCellObjectData> {
public:
    static constexpr std::string_view Guid = "52861679-C3B1-41BF-A427-40EACABD7DEB", EditorHint = "Пиньята";
};

class SandcastleCellObjectData : public CellObjectData<SandcastleCellObjectData> {
public:
    static constexpr std::string_view Name = "Sandcastle", Guid = "9DA5FC55-6860-4D98-A712-4F16D1D75F1C";
    std::int32_t MaxHealth;
    // Null by default.
    std::shared_ptr<ICellObjectData> CellObjectPattern; // object that it leaves behind

    explicit SandcastleCellObjectData(std::int32_t maxHealth = 5, std::shared_ptr<ICellObjectData> pattern = nullptr)
        : MaxHealth(maxHealth), CellObjectPattern(std::move(pattern)) {}

    // Describes the same two parts, health and spawning, that the constructor of
    // ISandcastleCellObject adds, so the two places have to stay in step.
    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override {
        return {HealthRecord(MaxHealth), std::make_shared<SpawnAfterDieCellObjectComponentData>(CellObjectPattern)};
    }
    // Serialize compares the version of the stored data with 1 to know whether the old list of
    // offsets is there. A further change of layout needs a higher number and another such branch.
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class SandcastleCellObjectFeature;

/// Box that leaves objects in its cells and around them when it is destroyed.
class ISandcastleCellObject : public Element<SandcastleCellObjectData> {
public:
    ISandcastleCellObject(const Origin& origin, const SandcastleCellObjectFeature& feature);
};

// Being a SpawnPattern as well, the feature passes itself to the spawn component of each box, so
// one set of delays and offsets serves all sandcastles built from it.
class SandcastleCellObjectFeature : public CellObjectFeature<SandcastleCellObjectFeature, ISandcastleCellObject>,
                                    public SpawnPattern {
public:
    static constexpr std::string_view Guid = "AD23CB8B-E9F3-46B1-B4FD-A86AC96D5E85";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333);

    // Values of boxes that the editor places.
    std::int32_t MaxHealth = 5;
    // The editor tool puts this same pointer into the data it makes, not a copy, so a change to
    // the object is seen through both.
    std::shared_ptr<ICellObjectData> CellObjectPattern;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
