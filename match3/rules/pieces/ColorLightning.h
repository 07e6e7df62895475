#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/pieces/SpecialPiece.h"

#include <deque>
#include <functional>

namespace Puzzle::Match3 {

class IColorCounterBoardComponent;

class ColorLightningCellObjectData : public CellObjectData<ColorLightningCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorLightning", Guid = "9e957784-1416-4fc3-98b5-342f6667f89c";
};

class ColorLightningCellObjectFeature;

/// Colour lightning. It destroys all pieces of one colour: that of the chip that it is swapped with, or else the most
/// common one. Swapped with another special piece, it first turns the pieces of the colour into such special pieces.
/// Two colour lightnings together explode over the whole board.
class IColorLightningCellObject : public SpecialPiece<ColorLightningCellObjectData> {
public:
    mutable Base::Signal<> BeforeStart, BeforeEnd, EndInfect;
    mutable Base::Signal<const ICellObject& /*chip*/> BeforeInfect;
    mutable Base::Signal<const ICellObject& /*piece*/, const ICellObject& /*chip that it takes the place of*/>
        AfterInfect;
    mutable Base::Signal<> DoubleLightingInfected; // two lightnings were swapped, and the other one does the work

    IColorLightningCellObject(const Origin& origin, const ColorLightningCellObjectFeature& feature);

    Match3::Color Color() const { return processColor ? *processColor : pairColor.value_or(ColorEnum::Red); }
    /// Record of the special piece or chip that the lightning was swapped with, or null.
    const std::shared_ptr<const ICellObjectData>& FusionPairData() const { return pairData; }
    /// Whether the lightning was swapped with another special piece.
    bool IsFusionBonus() const;

    /// Called when the lightning's view has appeared. Calls `playVoice`, unless something covers the lightning, or
    /// another one has spoken shortly before.
    void OnViewSpawned(const std::function<void()>& playVoice) const;

    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnDie() override;
    void OnRelease() override;

private:
    using Pieces = std::vector<ICellObject*>;

    void OnMerged(ICellObject& other, bool isFirstRole);
    void ExchangeWithPair();
    void EndSwap(bool isFirstRole);

    // --- choice of the chips
    Match3::Color GetSelectedColor();
    Match3::Color GetMostColor();
    int CountVisible(Match3::Color color) const;
    Pieces GetChips(Match3::Color color) const;

    // --- destruction of the chips
    void ChooseChips();
    void StartProcess();
    void BlowUpBoard();
    void FinishWithoutChips();
    void InfectNextChip();
    void Infect(ICellObject& chip, int index);
    bool CanReplace(const ICellObject& chip) const;
    void Replace(ICellObject& chip, Cell& cell, int index);
    ICellObject& CreateInfectBooster(int index);
    void AwaitReplacements();
    void DamageChips();
    void SetOff(Pieces pieces, std::int32_t damageId, DamageOnceAoeDamageContext& context);

    const ColorLightningCellObjectFeature& feature;
    IExplosionComponent& explosion;
    IColorCounterBoardComponent* colors = nullptr;

    ICellObject* pair = nullptr;
    std::shared_ptr<const ICellObjectData> pairData;
    std::optional<Match3::Color> pairColor, processColor;

    Time processStart;
    std::deque<ICellObject*> chips; // not handled yet
    Pieces damaged, newPieces;      // chips that will be hit at the end; special pieces that have replaced chips
    int chipIndex = 0, pendingReplacements = 0;
    /// Locks on the colour and its chips; on the cells of the new special pieces; on the player's input while the whole
    /// board explodes.
    std::shared_ptr<ReleasableLock> processLock, infectLock, inputLock;
};

class ColorLightningCellObjectFeature
    : public CellObjectFeature<ColorLightningCellObjectFeature, IColorLightningCellObject> {
public:
    static constexpr std::string_view Guid = "ed060f90-8a9b-4294-8554-3cac25a66079";
    static constexpr Match3::MoveCause MoveCause{"ColorLightning"};

    /// Swap: the lightning was swapped with a chip. Merge: with another special piece.
    ValueRef<DeltaTime> Swap = DeltaTime(200), Merge = DeltaTime(200); // from the swap to the start
    ValueRef<DeltaTime> Before = DeltaTime(250);                       // from the start to the first chip
    ValueRef<DeltaTime> Interval = DeltaTime(60);                      // from chip to chip
    ValueRef<DeltaTime> After = DeltaTime(250);                        // from the last chip until all are hit
    ValueRef<DeltaTime> ReplaceBefore = DeltaTime(400);                // until a chip becomes a special piece
    /// After a swap with a chip: how long nothing falls into the lightning's cell.
    ValueRef<DeltaTime> AfterGravityLock = DeltaTime(333);
    ValueRef<DeltaTime> DoubleExplodeDelay = DeltaTime(150), DoubleExplodeInterval = DeltaTime(20),
                        DoubleShakeDelay = DeltaTime(150), DoubleShakeInterval = DeltaTime(20),
                        DoubleAfter = DeltaTime(100);
    std::vector<Puzzle::EntityTypeId> BonusEntityTypeIdArray; // types of all special pieces

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

/// Marks hits of a colour lightning, since views show another death animation for them.
class ColorLightningDamageCustomData : public IDamageCustomData {
public:
    std::string_view CustomTypeName() const override { return "Lightning"; }
};
/// Marks the hit on the lightning's own cell that must not go on to the objects below the lightning.
class ColorLightningStopPropagationCustomDamageCustomData : public IDamageStopPropagationCustomData {
public:
    std::string_view CustomTypeName() const override { return "LightningStopPropagation"; }
};

class ColorLightningSpawnVoiceCooldownBoardComponentData
    : public BoardComponentData<ColorLightningSpawnVoiceCooldownBoardComponentData> {
public:
    static constexpr std::string_view Name = "ColorLightningSpawnVoiceCooldown",
                                      Guid = "f1e3ed06-4a18-47d3-95b3-c1687eef7ee4";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Keeps colour lightnings that appear together from speaking at the same time. The simulation does not depend on it.
class IColorLightningSpawnVoiceCooldownBoardComponent
    : public BoardComponent<ColorLightningSpawnVoiceCooldownBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    bool isCooldownActive() const { return game.CurrentTime() <= silentTill; }
    void StartCooldown(DeltaTime duration) {
        if (!isCooldownActive()) silentTill = game.CurrentTime() + duration;
    }

private:
    Time silentTill{-1};
};

class ColorLightningSpawnVoiceCooldownBoardComponentFeature
    : public BoardComponentFeature<ColorLightningSpawnVoiceCooldownBoardComponentFeature,
                                   IColorLightningSpawnVoiceCooldownBoardComponent> {
public:
    static constexpr std::string_view Guid = "a03e065d-66b6-4570-96da-fa07d21348b1";
};

} // namespace Puzzle::Match3
