/*
 * Declares pieces that lose health to hits, together with the data that holds their state and the
 * features that offer them in the level editor. For each kind, a data class and an object type
 * meet in a feature. The object's constructor reads Health from its data and hands it to SetUp(),
 * while GetEditorActions() creates new data for the editor. Breakable and Nut supply that
 * constructor for whole families; the log and the box have object classes of their own, which take
 * their feature by reference.
 */
#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"
#include "match3/rules/objectives/GoalSource.h"

#include <string>

// Breakable pieces: they fall like chips and break after some hits.
namespace Puzzle::Match3 {

// Holds what doesn't depend on the data type, so that SetUp() exists once and not once for each
// TData. The constructor is protected, because pieces are made through Breakable.
class IBreakable : public IElement {
protected:
    explicit IBreakable(const Origin& origin) : IElement(origin, /*priority*/ 1) {}
    void SetUp(std::int32_t health, const ValueRef<DeltaTime>& releaseTime);
};

template <class TData>
class Breakable : public EntityOf<IBreakable, TData> {
public:
    // `feature` has a deduced type because BreakableFeature names this class in its base clause,
    // before the concrete feature is complete. It has to have a ReleaseTime member.
    Breakable(const Origin& origin, const auto& feature) : EntityOf<IBreakable, TData>(origin) {
        // Runs here and not in the constructor of IBreakable, since Data() belongs to the EntityOf
        // layer, which isn't built yet at that point. `this->` is needed because both names come
        // from a base that depends on TData.
        this->SetUp(this->Data().Health, feature.ReleaseTime);
    }
};

// Self is the concrete feature. Its MaxHealth and EditorHint must be public and static, because
// the editor actions below read them from a base class that is no friend.
template <class Self, class TData>
class BreakableFeature : public CellObjectFeature<Self, Breakable<TData>> {
public:
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333); // nothing falls into its cell for this time after it broke

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature<Self, Breakable<TData>>::Serialize(s);
        s.AddAny(ReleaseTime);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        // New data starts at full health, such as 2 for the vase. The hint is a string_view, which
        // converts to std::string only explicitly.
        return {std::make_shared<OnOffCellObjectFeatureControl>(
            this->EntityType(), std::make_shared<TData>(Self::MaxHealth), std::string(Self::EditorHint))};
    }
};

/// For elements that a click in the level editor restores to full health if they are there already.
template <class Self, class TData>
class MendableFeature : public BreakableFeature<Self, TData> {
protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        // Ignores what is in the cell and makes fresh data: an oyster with 1 of 3 health left gets
        // 3 again. The parameter pack may be empty, so the same lambda also makes the first data
        // below.
        const auto intact = [](auto&...) { return std::make_shared<TData>(Self::MaxHealth); };
        return {std::make_shared<GeneralCellObjectFeatureControl<TData>>(
            this->EntityType(), intact(), std::string(Self::EditorHint), intact, [](auto&) { return nullptr; })};
    }
};

// The inherited constructors are needed by the editor actions, which build the data from a health
// value.
class EggCellObjectData : public RenewedHealthData<EggCellObjectData, 1> {
public:
    static constexpr std::string_view Name = "Egg", Guid = "62DF43E3-CBF4-44F2-974A-E9E23F1C00EF";
    using RenewedHealthData::RenewedHealthData;
};
class EggCellObjectFeature : public BreakableFeature<EggCellObjectFeature, EggCellObjectData> {
public:
    static constexpr std::string_view Guid = "7965B8E3-0A16-4DD1-A79F-186B0C58E50D", EditorHint = "Мешочек";
    // Goes to the editor tool. The piece itself takes its health from its data, so the two can
    // differ.
    static constexpr int MaxHealth = 1;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        // Replaces the on/off control of BreakableFeature, so the health and the hint have to be
        // passed here again.
        return {HealthTool<EggCellObjectData>(EntityType(), MaxHealth, std::string(EditorHint))};
    }
};

class OysterCellObjectData : public RenewedHealthData<OysterCellObjectData, 1> {
public:
    static constexpr std::string_view Name = "Oyster", Guid = "D68FD39E-3BF6-4D75-9CD3-F30ABCFECC79";
    using RenewedHealthData::RenewedHealthData;
};
class OysterCellObjectFeature : public MendableFeature<OysterCellObjectFeature, OysterCellObjectData> {
public:
    static constexpr std::string_view Guid = "EC6637FC-AF9A-4669-95CF-6366BC475771", EditorHint = "Ракушка";
    static constexpr int MaxHealth = 3;
};

class ScrollBottleCellObjectData : public RenewedHealthData<ScrollBottleCellObjectData, 1> {
public:
    static constexpr std::string_view Name = "ScrollBottle", Guid = "14D17AFE-326E-4824-B0BA-408F035CA1E2";
    using RenewedHealthData::RenewedHealthData;
};
class ScrollBottleCellObjectFeature
    : public MendableFeature<ScrollBottleCellObjectFeature, ScrollBottleCellObjectData> {
public:
    static constexpr std::string_view Guid = "FB4FAACE-3839-42CB-8279-CCC5EB3806BA", EditorHint = "Бутылка (карта)";
    static constexpr int MaxHealth = 2;
};

class VaseCellObjectData : public RenewedHealthData<VaseCellObjectData, 1> {
public:
    static constexpr std::string_view Name = "Vase", Guid = "E783FFEF-CAF8-43C9-A060-59606C53669E";
    using RenewedHealthData::RenewedHealthData;
};
class VaseCellObjectFeature : public BreakableFeature<VaseCellObjectFeature, VaseCellObjectData> {
public:
    static constexpr std::string_view Guid = "6F1DD7AF-E155-45E1-949E-8C77BEB3BA36", EditorHint = "Ваза";
    static constexpr int MaxHealth = 2;
};

class WatermelonCellObjectData : public RenewedHealthData<WatermelonCellObjectData, 1> {
public:
    static constexpr std::string_view Name = "Watermelon", Guid = "C6096BD8-3049-497C-BDF9-2DCFD969B210";
    using RenewedHealthData::RenewedHealthData;
};
class WatermelonCellObjectFeature : public BreakableFeature<WatermelonCellObjectFeature, WatermelonCellObjectData> {
public:
    static constexpr std::string_view Guid = "79DC7030-2E21-457C-90F5-C718DAA8BAC0", EditorHint = "Пумбель сюрприз";
    static constexpr int MaxHealth = 2;
};

// Nuts fall like chips, and only explosions damage them.

class INut : public IElement {
protected:
    explicit INut(const Origin& origin) : IElement(origin) {}
    void SetUp(std::int32_t health);
};

template <class TData>
class Nut : public EntityOf<INut, TData> {
public:
    // Takes no feature, because a nut has no setting beyond the health in its data.
    explicit Nut(const Origin& origin) : EntityOf<INut, TData>(origin) { this->SetUp(this->Data().Health); }
};

class NutCellObjectData : public HealthData<NutCellObjectData> {
public:
    static constexpr std::string_view Name = "Nut", Guid = "23D5CE6B-CAC2-48F6-A939-F1F4E644ACAD";
    using HealthData::HealthData;
};
class NutCellObjectFeature : public CellObjectFeature<NutCellObjectFeature, Nut<NutCellObjectData>> {
public:
    static constexpr std::string_view Guid = "986D566D-97D1-48CC-AA87-C6772A41EEE6";

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        return {HealthTool<NutCellObjectData>(EntityType(), 1, "Свинка")};
    }
};

class Nut2CellObjectData : public HealthData<Nut2CellObjectData> {
public:
    static constexpr std::string_view Name = "Nut2", Guid = "831EB249-F1F9-4CDC-885B-6F9181DC075E";
    using HealthData::HealthData;
};
// Shares its behaviour with the first nut through the Nut template. The data type differs, so the
// game can tell the two apart.
class Nut2CellObjectFeature : public CellObjectFeature<Nut2CellObjectFeature, Nut<Nut2CellObjectData>> {
public:
    static constexpr std::string_view Guid = "0394641C-88FE-4354-B6BD-1FF6F9A49322";
};

class WoodLogCellObjectData : public HealthData<WoodLogCellObjectData> {
public:
    static constexpr std::string_view Name = "WoodLog", Guid = "a55e6b8d-a2c6-4cd0-92f4-8b0ca61de4e6";
    using HealthData::HealthData;
};

// Declared early because the log's constructor takes its feature, while the feature names the log
// in its base clause.
class WoodLogCellObjectFeature;

/// Wood log. An explosion or match costs it only one point of health, even if the match touches several sides of the
/// log.
class IWoodLogCellObject : public Element<WoodLogCellObjectData> {
public:
    IWoodLogCellObject(const Origin& origin, const WoodLogCellObjectFeature& feature);
};

class WoodLogCellObjectFeature : public CellObjectFeature<WoodLogCellObjectFeature, IWoodLogCellObject> {
public:
    static constexpr std::string_view Guid = "70e44932-92bd-47c6-b8db-50550b670d1a";
    // An ordinary member and not a constant as in the breakable features above, so each feature
    // object can hold its own value.
    int MaxHealth = 3;
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333);

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

class BoxWithGemCellObjectData : public HealthData<BoxWithGemCellObjectData> {
public:
    static constexpr std::string_view Name = "BoxWithGem", Guid = "083D4E23-1119-4C70-9FE6-2E47E8A824BD";
    static constexpr int MaxHealth = 2; // levels can't change it

    // The constructors of HealthData are not inherited here, so a box can't be built with a health
    // other than 2.
    BoxWithGemCellObjectData() : HealthData(MaxHealth) {}
};

class BoxWithGemCellObjectFeature;

/// Box with a gem. Only an explosion can crack it; after that, matches damage it, too.
class IBoxWithGemCellObject : public Element<BoxWithGemCellObjectData>, public IGoalSource {
public:
    IBoxWithGemCellObject(const Origin& origin, const BoxWithGemCellObjectFeature& feature);

    // A box counts once, whatever health it had or lost.
    int GoalYield() const override { return 1; }
};

class BoxWithGemCellObjectFeature : public CellObjectFeature<BoxWithGemCellObjectFeature, IBoxWithGemCellObject> {
public:
    static constexpr std::string_view Guid = "BD4F839E-13E6-46B3-AABE-45FF7CD695E4";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
