#pragma once

#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/matching/MatchPatterns.h"
#include "match3/rules/matching/ReshuffleUtils.h"
#include "puzzle/values/ValueRef.h"

namespace Puzzle::Match3 {

class IGuideBoardComponent;
class IStabilityBoardComponent;
class MatchBoardComponent;

class JesterCapBoosterBoardComponentData : public BoardComponentData<JesterCapBoosterBoardComponentData> {
public:
    static constexpr std::string_view Name = "JesterCapBooster", Guid = "631B25DD-CE21-43FF-A866-9DB6D7E8B0DF";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Reorders the pieces to the player's advantage: matches come about at once, moves are left for afterwards, and
/// special pieces lie where they hit most. The player is asked before.
class IJesterCapBoosterBoardComponent : public Booster<JesterCapBoosterBoardComponentData> {
public:
    mutable Base::Signal<> Selected, Activated; // the player is to be asked; has agreed
    /// What is going to happen, and how long it takes.
    mutable Base::Signal<const PieceShuffle::Plan&, DeltaTime> Shuffled;

    IJesterCapBoosterBoardComponent(const Origin& origin, const class JesterCapBoosterBoardComponentFeature& feature)
        : Booster(origin), feature(feature) {}

    InGameBoosterType BoosterType() const override { return InGameBoosterType::Shuffle; }

    /// The answer of the player.
    void ActivateBooster();
    void CancelBooster() { Finish(false); }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    void Reshuffle();
    void InsertPatterns(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan);
    void InsertTutorialPatterns(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan);
    void MoveBonuses(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan);

    const JesterCapBoosterBoardComponentFeature& feature;
    const MatchBoardComponent* match = nullptr;
    const IGuideBoardComponent* guide = nullptr;
    IStabilityBoardComponent* stability = nullptr;
    std::vector<MatchHintInfo> wholeMatches;
    std::vector<const MatchHintInfo*> hintPatterns, autoMatchPatterns;
    PieceShuffle shuffle;
    bool isActivated = false;         // until the booster has done its work
    bool isTutorialInProcess = false; // there was a step of a guide since the last time
};

class JesterCapBoosterBoardComponentFeature
    : public BoardComponentFeature<JesterCapBoosterBoardComponentFeature, IJesterCapBoosterBoardComponent> {
public:
    static constexpr std::string_view Guid = "6C112230-4FE6-4C0C-BC37-42EDC7CA0601";
    ValueRef<Fixed> ActivationTime = Fixed(500), PreShuffleAnimationTime = Fixed(500); // in whole milliseconds
    ValueRef<DeltaTime> AnimationDelay = DeltaTime(1000);                              // until the pieces have arrived
    std::vector<EntityTypeId> BonusTypes;

    // A match, or a move, is put in for every so many pieces with a colour
    int ChipsForAutoMatch = 10, AutoMatchesMax = 3;
    int ChipsForHint = 8, HintsMax = 4;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        BoardComponentFeature::Serialize(s);
        s.AddAny(ActivationTime);
    }
};

/// The answer of the player.
class ActivateJesterCapBoosterCommand : public Command<ActivateJesterCapBoosterCommand> {
public:
    static constexpr std::string_view FeatureName = "JesterCapCommand", Guid = "83D6CB18-99C1-4092-A7E4-9041CDEBE7AB",
                                      FeatureGuid = "974173F5-885E-4135-B193-A2492A3898B2";
    bool IsSuccess = false;

    explicit ActivateJesterCapBoosterCommand(bool isSuccess = false) : IsSuccess(isSuccess) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(IsSuccess); }
    void Execute(Game& game) const;
};

} // namespace Puzzle::Match3
