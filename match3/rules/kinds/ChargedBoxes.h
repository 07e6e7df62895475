#pragma once

#include "match3/rules/mechanisms/FilledBox.h"

#include <functional>

// Boxes of two by two cells that hold coloured items: the dynamite box and the fridge. Hits take items out of the box,
// and goals count these items.
namespace Puzzle::Match3 {

class IExplosionComponent;

/// Damage rule of a charged box: explosions hurt it, and so do matches beside it if `canDamage` accepts their colour.
class ColorHandlerDamageApplicator : public DamageApplicatorOf<ColorHandlerDamageApplicator> {
public:
    static constexpr std::string_view Guid = "E57C6CAF-9C74-4384-8BFB-D54DFDB10EC5";
    using CanDamage = std::function<bool(Color)>;

    ColorHandlerDamageApplicator() = default;
    explicit ColorHandlerDamageApplicator(CanDamage canDamage) : canDamage(std::move(canDamage)) {}
    DamageResult Apply(std::int32_t& health, Damage& damage) override;
    /// Throws, since the callback can't be stored.
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void AddState(StateDigest&) const override {} // by default, this would call Serialize()

private:
    CanDamage canDamage;
    DamageIdSet taken;
};

template <class Self>
class ChargedBoxData : public CellObjectData<Self> {
public:
    std::vector<Color> Colors; // of each item; colourless: chosen when the level begins

    explicit ChargedBoxData(std::vector<Color> colors = {}) : Colors(std::move(colors)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Colors); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Base of the dynamite box and the fridge. An explosion takes out an item of any colour, a match beside the box only
/// items of its own colour.
class IChargedBox : public IElement, public IGoalSource {
public:
    mutable Base::Signal<Color, int /*left*/> Damaged;
    mutable Base::Signal<> ColorsUpdated;

    /// Colours of the items that are left in the box.
    const std::vector<Color>& Colors() const { return colors; }
    /// Record that goals count for each item.
    const ICellObjectData& Content() const { return *content; }
    int GoalYield() const override { return static_cast<int>(colors.size()); }
    /// Replaces all items. Called by the editor.
    void UpdateColors(std::vector<Color> newColors);

    void AddState(StateDigest& digest) const override;

protected:
    using IElement::IElement;
    void SetUp(std::int32_t health, std::vector<Color> newColors, std::shared_ptr<ICellObjectData> newContent);
    void OnInit() override;

private:
    void TakeOut(const Damage& damage);

    std::vector<Color> colors;
    std::shared_ptr<ICellObjectData> content;
};

// --- the dynamite box

class DynamiteBarrelCellObjectData : public CellObjectData<DynamiteBarrelCellObjectData> {
public:
    static constexpr std::string_view Name = "DynamiteBarrel", Guid = "90A137BD-55D2-4616-B47C-394C4C0052A6";
};

using IDynamiteBarrelCellObject = EntityOf<IGoalToken, DynamiteBarrelCellObjectData>;

class DynamiteBarrelCellObjectFeature
    : public CellObjectFeature<DynamiteBarrelCellObjectFeature, IDynamiteBarrelCellObject> {
public:
    static constexpr std::string_view Guid = "229F2184-55CB-4FF0-A1D3-07C30D0BAF4D";
};

class DynamiteBoxCellObjectData : public ChargedBoxData<DynamiteBoxCellObjectData> {
public:
    static constexpr std::string_view Name = "DynamiteBox", Guid = "324987D2-CC76-492F-A9A0-8C05894135C7";
    using ChargedBoxData::ChargedBoxData;
};

class DynamiteBoxCellObjectFeature;

/// Box of dynamite barrels. When it is empty, it explodes and hits the whole board.
class IDynamiteBoxCellObject : public EntityOf<IChargedBox, DynamiteBoxCellObjectData> {
public:
    mutable Base::Signal<DeltaTime /*until the first cell is hit*/> Explode;

    IDynamiteBoxCellObject(const Origin& origin, const DynamiteBoxCellObjectFeature& feature);
    void OnTick(DeltaTime dt) override;

protected:
    void OnDie() override;

private:
    const DynamiteBoxCellObjectFeature& feature;
    IExplosionComponent& explosion;
};

class DynamiteBoxCellObjectFeature : public CellObjectFeature<DynamiteBoxCellObjectFeature, IDynamiteBoxCellObject> {
public:
    static constexpr std::string_view Guid = "24062DB6-DA61-4C1E-A3D7-7177C70F91EA";
    static constexpr int ExplosionRadius = 20; // in cells; the boards of levels are smaller
    std::int32_t MaxHealth = 8;
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(1000); // how long its cell stays closed after the last hit
    ValueRef<DeltaTime> ExplodeDelay = DeltaTime(100), ExplodeInterval = DeltaTime(20);
    ValueRef<DeltaTime> ShakeDelay = DeltaTime(100), ShakeInterval = DeltaTime(20);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(MaxHealth, ReleaseTime);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckObjectState(const IDynamiteBoxCellObject& box, ProblemList& reporter) const override;
};

// --- the fridge

class SodaCellObjectData : public CellObjectData<SodaCellObjectData> {
public:
    static constexpr std::string_view Name = "Soda", Guid = "A917AA24-AD43-42F3-AC98-F6F3CEF414F4";
};

using ISodaCellObject = EntityOf<IGoalToken, SodaCellObjectData>;

class SodaCellObjectFeature : public CellObjectFeature<SodaCellObjectFeature, ISodaCellObject> {
public:
    static constexpr std::string_view Guid = "276591F1-BE80-47FC-9E05-52B3D05B3ABE";

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

class FridgeCellObjectData : public ChargedBoxData<FridgeCellObjectData> {
public:
    static constexpr std::string_view Name = "Fridge", Guid = "ECF3C4C6-5A0D-44F2-A71A-468E0A6961B2";
    using ChargedBoxData::ChargedBoxData;

protected:
    bool EqualsByContent(const IEntityData& other) const override {
        return Colors == static_cast<const FridgeCellObjectData&>(other).Colors;
    }
};

class FridgeCellObjectFeature;

/// Box with one drink in each of its four cells.
class IFridgeCellObject : public EntityOf<IChargedBox, FridgeCellObjectData> {
public:
    IFridgeCellObject(const Origin& origin, const FridgeCellObjectFeature& feature);
};

class FridgeCellObjectFeature : public CellObjectFeature<FridgeCellObjectFeature, IFridgeCellObject> {
public:
    static constexpr std::string_view Guid = "DCC68C7C-DC0D-44DC-91E7-CFD5148DE754";
    std::int32_t MaxHealth = 4;
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333); // how long nothing falls into its cells after its death

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(MaxHealth, ReleaseTime);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckObjectState(const IFridgeCellObject& box, ProblemList& reporter) const override;
};

} // namespace Puzzle::Match3
