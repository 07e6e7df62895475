#pragma once

#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/movement/Move.h"
#include "puzzle/values/ValueRef.h"

namespace Puzzle::Match3 {

class GloveBoosterBoardComponentData : public BoardComponentData<GloveBoosterBoardComponentData> {
public:
    static constexpr std::string_view Name = "GlovesBooster", Guid = "823570CB-3B99-46E1-9ECD-CA27FD9FDE71";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Only exists because recordings may contain it; no rule executes it, so Game::Action() throws. To use the booster,
/// the player selects it and then two cells.
class GloveBoosterCommand : public Command<GloveBoosterCommand> {
public:
    static constexpr std::string_view FeatureName = "GlovesBooster", Guid = "9D1DFC58-B400-4986-8AD2-9AA956BEDCCA";
    CellPosition From, To;

    explicit GloveBoosterCommand(CellPosition from = {}, CellPosition to = {}) : From(from), To(to) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(From, To); }
};

/// Booster that swaps two neighbouring pieces, even if this makes no match.
class IGloveBoosterBoardComponent : public Booster<GloveBoosterBoardComponentData> {
public:
    static constexpr Match3::MoveCause MoveCause{"glove"};
    mutable Base::Signal<CellPosition /*from*/, CellPosition /*to*/> BoosterActivated;

    IGloveBoosterBoardComponent(const Origin& origin, const class GloveBoosterBoardComponentFeature& feature)
        : Booster(origin), feature(feature) {}

    InGameBoosterType BoosterType() const override { return InGameBoosterType::Move; }
    void ActivateBooster(CellPosition from, CellPosition to);

private:
    void Exchange(CellPosition from, CellPosition to);

    const GloveBoosterBoardComponentFeature& feature;
};

class GloveBoosterBoardComponentFeature
    : public BoardComponentFeature<GloveBoosterBoardComponentFeature, IGloveBoosterBoardComponent> {
public:
    static constexpr std::string_view Guid = "135676F3-8491-40FF-95B4-57EA8C2C7F8E";
    ValueRef<Fixed> SwapTime = Fixed(1);              // seconds
    ValueRef<Fixed> DelayBeforeSwapTime = Fixed(333); // milliseconds, without fractions

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        BoardComponentFeature::Serialize(s);
        s.AddAny(SwapTime, DelayBeforeSwapTime);
    }
};

} // namespace Puzzle::Match3
